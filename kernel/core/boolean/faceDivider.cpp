#include "faceDivider.h"

#include "../shape/pcurves.h"
#include "../shape/shapes.h"
#include "../tolerances.h"
#include "bisection.h"

#include <BOPAlgo_BuilderFace.hxx>
#include <BOPTools_AlgoTools.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <NCollection_DataMap.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfOrientedShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopoDS_Wire.hxx>

#include <algorithm>
#include <cmath>
#include <vector>

namespace kel {

namespace {

// An edge in the parameters of a face, which are scaled to lengths as far as possible.
struct Line
{
  TopoDS_Edge edge;
  TopoDS_Vertex from, to;
  Handle(Geom2d_Curve) curve;
  double first, last;   // parameters at `from` and `to`
  gp_XY scale;

  gp_XY at(double share) const
  {
    const gp_Pnt2d point = curve->Value(first + (last - first) * share);
    return {point.X() * scale.X(), point.Y() * scale.Y()};
  }
  double endAt(bool isStart) const { return isStart ? first : last; }
  // Returns the angle of the direction from one end to the point of the line at this distance.
  double angleAt(bool isStart, double distance) const
  {
    const gp_XY end = at(isStart ? 0 : 1);
    const auto from = [&](double share) { return at(isStart ? share : 1 - share) - end; };
    double high = 1;
    while (high > kSamePlace && from(high / 2).Modulus() > distance)
      high /= 2;
    const auto isNear = [&](double share) { return from(share).Modulus() < distance; };
    const gp_XY way = from(bisected(0, high, isNear, 30).second);
    return std::atan2(way.Y(), way.X());
  }
  double length() const { return std::max((at(1) - at(0)).Modulus(), (at(0.5) - at(0)).Modulus()); }
};

struct LineEnd
{
  size_t line;
  bool isStart;
  double angle = 0;
};

// A vertex at one place in the parameters of the face, and the lines that end there.
struct Corner
{
  TopoDS_Vertex vertex;
  gp_XY place;
  double spread = 0;             // largest distance between these ends
  std::vector<LineEnd> ends;     // counter-clockwise
  double narrowest = 2 * M_PI;   // smallest angle between two lines close to the vertex
};

class FaceDivider : public BOPAlgo_BuilderFace
{
public:
  // `lines` are oriented edges: borders of the face once, all others in both directions.
  FaceDivider(const TopoDS_Face& face, const std::vector<TopoDS_Shape>& lines)
  {
    SetFace(face);
    SetShapes(listOf(lines));
    const BRepAdaptor_Surface ground(face, false);
    const gp_XY scale(1 / ground.UResolution(1), 1 / ground.VResolution(1));
    for (const TopoDS_Shape& shape : lines)
    {
      Line line;
      line.edge = TopoDS::Edge(shape);
      line.from = TopExp::FirstVertex(line.edge, true);
      line.to = TopExp::LastVertex(line.edge, true);
      line.curve = BRep_Tool::CurveOnSurface(line.edge, face, line.first, line.last);
      line.scale = scale;
      if (line.edge.Orientation() == TopAbs_REVERSED)
        std::swap(line.first, line.last);
      m_lines.push_back(line);
    }
  }

  // True if lines leave a vertex in nearly the same direction.
  bool hasTouches() const
  {
    constexpr double kNarrow = 0.01;
    const std::vector<Corner> all = corners();
    return std::any_of(all.begin(), all.end(), [](const Corner& corner) { return corner.narrowest < kNarrow; });
  }

  // True if a vertex has two places in the parameters of the face although no seam ends there.
  bool isPinched() const
  {
    TopTools_MapOfShape ofSeam, met;
    for (const Line& line : m_lines)
      if (BRep_Tool::IsClosed(line.edge, myFace))
        ofSeam.Unite(mapOf({line.from, line.to}));
    const std::vector<Corner> all = corners();
    return std::any_of(all.begin(), all.end(), [&](const Corner& corner) {
      return !ofSeam.Contains(corner.vertex) && !met.Add(corner.vertex);
    });
  }

  // Increases the tolerance of vertices whose lines would otherwise count as apart. This happens on surfaces for which the engine
  // cannot convert a distance into parameters, and simply takes a hundredth of it. False if there was nothing to do.
  template<class Test>
  bool holdTogether(const Test& mayChange)
  {
    constexpr double kMargin = 1.5;
    bool hasChanged = false;
    for (const Corner& corner : corners())
      if (const double needed = kMargin * corner.spread;
          needed > BRep_Tool::Tolerance(corner.vertex) && mayChange(corner.vertex))
      {
        BRep_Builder().UpdateVertex(corner.vertex, needed);
        hasChanged = true;
      }
    return hasChanged;
  }

  // Returns the pieces of the face. Empty if some lines do not bound any piece: the face then stays as the engine has divided it.
  std::vector<TopoDS_Shape> pieces()
  {
    Perform();
    return myShapesToAvoid.IsEmpty() ? std::vector<TopoDS_Shape>{Areas().begin(), Areas().end()}
                                     : std::vector<TopoDS_Shape>();
  }

protected:
  // Pieces lie to the left of their borders, so each line continues in the next line clockwise at its end. When the path reaches a
  // vertex again, it has closed a loop.
  void PerformLoops(const Message_ProgressRange&) override
  {
    constexpr size_t kNone = size_t(-1);
    std::vector<size_t> next(m_lines.size(), kNone), start(m_lines.size(), kNone);
    const std::vector<Corner> all = corners();
    for (size_t index = 0; index < all.size(); ++index)
    {
      const std::vector<LineEnd>& ends = all[index].ends;
      for (size_t i = 0, count = ends.size(); i < count; ++i)
        if (ends[i].isStart)
          start[ends[i].line] = index;
        else
          for (size_t k = 1; k < count && next[ends[i].line] == kNone; ++k)
            if (const LineEnd& end = ends[(i + count - k) % count]; end.isStart && !areTwins(end, ends[i]))
              next[ends[i].line] = end.line;
    }

    std::vector<bool> isUsed(m_lines.size());
    for (size_t first = 0; first < m_lines.size(); ++first)
    {
      std::vector<size_t> way;
      for (size_t line = first; line != kNone; line = next[line])
      {
        const auto before =
          std::find_if(way.begin(), way.end(), [&](size_t passed) { return start[passed] == start[line]; });
        if (before != way.end())
        {
          addLoop({before, way.end()});
          way.erase(before, way.end());
        }
        if (isUsed[line])
          break;
        isUsed[line] = true;
        way.push_back(line);
      }
    }
  }

private:
  // True if both are the same end of one edge, which is listed in both directions.
  bool areTwins(const LineEnd& one, const LineEnd& other) const
  {
    return one.isStart != other.isStart && m_lines[one.line].edge.IsSame(m_lines[other.line].edge) &&
           m_lines[one.line].endAt(one.isStart) == m_lines[other.line].endAt(other.isStart);
  }

  std::vector<Corner> corners() const
  {
    std::vector<Corner> corners;
    for (size_t i = 0; i < m_lines.size(); ++i)
      for (const bool isStart : {true, false})
      {
        const Line& line = m_lines[i];
        const TopoDS_Vertex& vertex = isStart ? line.from : line.to;
        const gp_XY place = line.at(isStart ? 0 : 1);
        // A vertex on a seam has two places, one on each side.
        const auto known = std::find_if(corners.begin(), corners.end(), [&](const Corner& corner) {
          return corner.vertex.IsSame(vertex) &&
                 (corner.place - place).Modulus() < kMeetingShare * (line.scale.X() + line.scale.Y());
        });
        const bool isNew = known == corners.end();
        Corner& corner = isNew ? corners.emplace_back() : *known;
        corner.vertex = vertex;
        corner.spread = isNew ? 0 : std::max(corner.spread, (corner.place - place).Modulus());
        corner.place = place;
        corner.ends.push_back({i, isStart});
      }
    for (Corner& corner : corners)
      sortEnds(corner);
    return corners;
  }

  void sortEnds(Corner& corner) const
  {
    double reach = INFINITY;
    for (const LineEnd& end : corner.ends)
      reach = std::min(reach, m_lines[end.line].length());
    // Sort by the directions at the smallest distance at which they can be told apart.
    constexpr double kShares[] = {1e-3, 1e-2, 0.05, 0.2, 0.5};
    for (const double share : kShares)
    {
      for (LineEnd& end : corner.ends)
        end.angle = m_lines[end.line].angleAt(end.isStart, share * reach);
      std::sort(corner.ends.begin(), corner.ends.end(), [](const auto& a, const auto& b) { return a.angle < b.angle; });
      double narrowest = 2 * M_PI;
      for (size_t i = 0; i < corner.ends.size(); ++i)
        for (size_t k = i + 1; k < corner.ends.size(); ++k)
          if (!areTwins(corner.ends[i], corner.ends[k]))
          {
            const double between = corner.ends[k].angle - corner.ends[i].angle;
            narrowest = std::min({narrowest, between, 2 * M_PI - between});
          }
      if (share == kShares[0])
        corner.narrowest = narrowest;
      if (narrowest * share * reach > 10 * kSamePlace)
        return;
    }
  }

  void addLoop(const std::vector<size_t>& lines)
  {
    // A degenerate edge bounds nothing by itself: the piece to which it belongs was closed without it. On cones and spheres the
    // piece is valid all the same.
    if (const TopoDS_Edge& first = m_lines[lines[0]].edge; lines.size() == 1 && BRep_Tool::Degenerated(first) &&
                                                           BRepAdaptor_Surface(myFace, false).GetType() > GeomAbs_Torus)
    {
      myShapesToAvoid.Add(first);
      return;
    }
    const BRep_Builder builder;
    TopoDS_Wire loop;
    builder.MakeWire(loop);
    for (const size_t line : lines)
      builder.Add(loop, m_lines[line].edge);
    loop.Closed(true);
    myLoops.Append(loop);
  }

  std::vector<Line> m_lines;
};

using Edges = std::vector<TopoDS_Edge>;

Edges edgesOf(const BOPDS_DS& intersection, const BOPDS_IndexedMapOfPaveBlock& blocks)
{
  Edges edges;
  for (int i = 1; i <= blocks.Extent(); ++i)
    if (blocks(i)->HasEdge())
      edges.push_back(TopoDS::Edge(intersection.Shape(blocks(i)->Edge()).Oriented(TopAbs_FORWARD)));
  return edges;
}

// Returns the pieces of a face on which curves touch at a vertex or missed it. Empty for other faces, and if the pieces do not add
// up to the face.
std::vector<TopoDS_Shape> dividedAnew(int index, BOPDS_DS& intersection, const Handle(IntTools_Context) & context,
                                      const TopTools_DataMapOfShapeListOfShape& images, bool mayIncreaseTolerances)
{
  const TopoDS_Face face = TopoDS::Face(intersection.Shape(index).Oriented(TopAbs_FORWARD));
  // An imprint keeps older lines that end within the face. Booleans of solids remove them.
  const TopTools_ListOfShape& all = intersection.Arguments();
  const bool isDrawnOn =
    std::any_of(all.begin(), all.end(), [](const TopoDS_Shape& one) { return one.ShapeType() == TopAbs_EDGE; });
  std::vector<TopoDS_Shape> lines;
  for (TopExp_Explorer walk(face, TopAbs_EDGE); walk.More(); walk.Next())
  {
    const TopoDS_Edge& border = TopoDS::Edge(walk.Current());
    const TopTools_ListOfShape* const parts = images.Seek(border);
    if (isDrawnOn && border.Orientation() == TopAbs_INTERNAL)
    {
      for (const TopoDS_Shape& part : parts ? *parts : listOf({border}))
        for (const TopAbs_Orientation way : {TopAbs_FORWARD, TopAbs_REVERSED})
          lines.push_back(part.Oriented(way));
      continue;
    }
    if (!parts)
      lines.push_back(border);
    else
      for (const TopoDS_Shape& part : *parts)
      {
        const TopoDS_Shape same = part.Oriented(border.Orientation());
        const bool isTurned =
          !BRep_Tool::Degenerated(border) && BOPTools_AlgoTools::IsSplitToReverse(same, border, context);
        lines.push_back(isTurned ? same.Reversed() : same);
      }
  }
  // Two borders that ran along each other may have become one edge, listed in both directions. The face has no width there, so
  // leave the edge out. Side faces between a rib and a fillet that just reaches it end like this.
  TopTools_MapOfOrientedShape borders;
  for (const TopoDS_Shape& line : lines)
    borders.Add(line);
  const auto rest = std::remove_if(lines.begin(), lines.end(), [&](const TopoDS_Shape& line) {
    return !isDrawnOn && line.Orientation() <= TopAbs_REVERSED && borders.Contains(line.Reversed()) &&
           !BRep_Tool::IsClosed(TopoDS::Edge(line), face);
  });
  const bool hadSlit = rest != lines.end();
  lines.erase(rest, lines.end());
  const BOPDS_FaceInfo& drawn = intersection.FaceInfo(index);
  for (const BOPDS_IndexedMapOfPaveBlock* const blocks : {&drawn.PaveBlocksIn(), &drawn.PaveBlocksSc()})
    for (const TopoDS_Edge& edge : edgesOf(intersection, *blocks))
      for (const TopAbs_Orientation way : {TopAbs_FORWARD, TopAbs_REVERSED})
        lines.push_back(edge.Oriented(way));

  FaceDivider divider(face, lines);
  const bool wasApart = mayIncreaseTolerances && divider.holdTogether([&](const TopoDS_Vertex& corner) {
    return intersection.Index(corner) >= intersection.NbSourceShapes();
  });
  if (!hadSlit && !wasApart && !divider.hasTouches() && !divider.isPinched())
    return {};
  const std::vector<TopoDS_Shape> pieces = divider.pieces();
  double sum = 0;
  for (const TopoDS_Shape& piece : pieces)
  {
    const double area = areaOf(piece);
    if (!(area > 0))
      return {};
    sum += area;
  }
  const double whole = areaOf(face);
  return std::abs(sum - whole) < kSamePlace * whole ? pieces : std::vector<TopoDS_Shape>();
}

struct End
{
  TopoDS_Vertex corner;
  gp_Pnt2d place;
};

// Returns the ends of an edge in the parameters of a face; empty if it has no pcurve there.
std::vector<End> endsOf(const TopoDS_Edge& edge, const TopoDS_Face& face)
{
  double first = 0, last = 0;
  const Handle(Geom2d_Curve) path = BRep_Tool::CurveOnSurface(edge, face, first, last);
  if (path.IsNull())
    return {};
  return {{TopExp::FirstVertex(edge), path->Value(first)}, {TopExp::LastVertex(edge), path->Value(last)}};
}

// The vertices of a face on a periodic surface, by their parameters. A vertex on the seam has two places.
class CornerPlaces
{
public:
  explicit CornerPlaces(const TopoDS_Face& face) : m_surface(BRep_Tool::Surface(face)) {}

  void add(const std::vector<End>& ends)
  {
    for (const auto& [corner, place] : ends)
    {
      if (!m_places.IsBound(corner))
        m_places.Bind(corner, {});
      m_places.ChangeFind(corner).push_back(place);
    }
  }

  bool knowsAny(const std::vector<End>& ends) const
  {
    return std::any_of(ends.begin(), ends.end(), [&](const End& end) { return m_places.IsBound(end.corner); });
  }

  // Returns the shift by whole periods that brings the most ends to their vertices; zero if they are there already.
  gp_Vec2d roundsTo(const std::vector<End>& ends) const
  {
    gp_Vec2d best;
    int most = countAtCorners(ends, best);
    for (const auto& [corner, place] : ends)
      if (const std::vector<gp_Pnt2d>* const places = m_places.Seek(corner))
        for (const gp_Pnt2d& there : *places)
          if (const gp_Vec2d rounds = periodsBetween(m_surface, place, there); countAtCorners(ends, rounds) > most)
          {
            best = rounds;
            most = countAtCorners(ends, rounds);
          }
    return best;
  }

private:
  int countAtCorners(const std::vector<End>& ends, const gp_Vec2d& rounds) const
  {
    return int(std::count_if(ends.begin(), ends.end(), [&](const End& end) {
      const std::vector<gp_Pnt2d>* const places = m_places.Seek(end.corner);
      return places && std::any_of(places->begin(), places->end(), [&](const gp_Pnt2d& there) {
               return periodsBetween(m_surface, end.place.Translated(rounds), there).Magnitude() == 0;
             });
    }));
  }

  Handle(Geom_Surface) m_surface;
  NCollection_DataMap<TopoDS_Shape, std::vector<gp_Pnt2d>, TopTools_ShapeMapHasher> m_places;
};

// Shifts lines by whole periods to the borders and lines that they meet, from the borders inwards. Lines that are not connected
// with a border stay where they are.
void layLines(const TopoDS_Face& face, const Edges& borders, Edges lines)
{
  CornerPlaces corners(face);
  for (const TopoDS_Edge& border : borders)
  {
    corners.add(endsOf(border, face));
    if (BRep_Tool::IsClosed(border, face))
      corners.add(endsOf(TopoDS::Edge(border.Reversed()), face));
  }
  const auto isReached = [&](const TopoDS_Edge& line) { return corners.knowsAny(endsOf(line, face)); };
  for (auto line = std::find_if(lines.begin(), lines.end(), isReached); line != lines.end();
       line = std::find_if(lines.begin(), lines.end(), isReached))
  {
    if (const gp_Vec2d rounds = corners.roundsTo(endsOf(*line, face)); rounds.Magnitude() > 0)
    {
      double first = 0, last = 0;
      const Handle(Geom2d_Curve) path = BRep_Tool::CurveOnSurface(*line, face, first, last);
      BRep_Builder().UpdateEdge(*line, Handle(Geom2d_Curve)::DownCast(path->Translated(rounds)), face,
                                BRep_Tool::Tolerance(*line));
    }
    corners.add(endsOf(*line, face));
    lines.erase(line);
  }
}

}   // namespace

void divideTouchedFaces(BOPDS_DS& intersection, const Handle(IntTools_Context) & context,
                        TopTools_DataMapOfShapeListOfShape& images, bool mayIncreaseTolerances)
{
  for (int index = 0; index < intersection.NbSourceShapes(); ++index)
    if (intersection.Shape(index).ShapeType() == TopAbs_FACE && intersection.HasFaceInfo(index))
      if (TopTools_ListOfShape* const made = images.ChangeSeek(intersection.Shape(index)))
      {
        const std::vector<TopoDS_Shape> pieces =
          dividedAnew(index, intersection, context, images, mayIncreaseTolerances);
        if (pieces.empty())
          continue;
        made->Clear();   // may be empty already: the engine can lose a whole face
        for (const TopoDS_Shape& piece : pieces)
          made->Append(piece.Oriented(intersection.Shape(index).Orientation()));
      }
}

void shiftToCommonPeriod(BOPDS_DS& intersection)
{
  for (int index = 0; index < intersection.NbSourceShapes(); ++index)
  {
    if (intersection.Shape(index).ShapeType() != TopAbs_FACE || !intersection.HasFaceInfo(index))
      continue;
    const TopoDS_Face face = TopoDS::Face(intersection.Shape(index).Oriented(TopAbs_FORWARD));
    const BRepAdaptor_Surface surface(face, false);
    if (const BOPDS_FaceInfo& drawn = intersection.FaceInfo(index); surface.IsUPeriodic() || surface.IsVPeriodic())
      layLines(face, edgesOf(intersection, drawn.PaveBlocksOn()), edgesOf(intersection, drawn.PaveBlocksSc()));
  }
}

}   // namespace kel
