#include "faceDivider.h"

#include "../shape/edgeOnSurface.h"
#include "../shape/shapes.h"
#include "../tolerances.h"
#include "halving.h"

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

// On the surface, in units of length as far as a plane can have them.
struct Line
{
  TopoDS_Edge edge;
  TopoDS_Vertex from, to;
  Handle(Geom2d_Curve) curve;
  double first, last;   // the way it runs
  gp_XY scale;

  gp_XY at(double share) const
  {
    const gp_Pnt2d point = curve->Value(first + (last - first) * share);
    return {point.X() * scale.X(), point.Y() * scale.Y()};
  }
  double endAt(bool isStart) const { return isStart ? first : last; }
  // The direction to where it is so far from its end.
  double angleAt(bool isStart, double distance) const
  {
    const gp_XY end = at(isStart ? 0 : 1);
    const auto from = [&](double share) { return at(isStart ? share : 1 - share) - end; };
    double high = 1;
    while (high > kSamePlace && from(high / 2).Modulus() > distance)
      high /= 2;
    const auto isNear = [&](double share) { return from(share).Modulus() < distance; };
    const gp_XY way = from(halved(0, high, isNear, 30).second);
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

// Where lines come together.
struct Corner
{
  TopoDS_Vertex vertex;
  gp_XY place;
  double spread = 0;             // how far other ends are from there
  std::vector<LineEnd> ends;     // counter-clockwise
  double narrowest = 2 * M_PI;   // angle between neighbours, nearly in the corner
};

class FaceDivider : public BOPAlgo_BuilderFace
{
public:
  // The lines with their directions: borders of the face once, all others in both.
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

  // Whether some leave a corner the same way.
  bool hasTouches() const
  {
    constexpr double kNarrow = 0.01;
    const std::vector<Corner> all = corners();
    return std::any_of(all.begin(), all.end(), [](const Corner& corner) { return corner.narrowest < kNarrow; });
  }

  // Whether a corner has two places though no seam ends there.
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

  // Widens corners in which lines would count as apart. On some surfaces the engine takes a hundredth of a length for a
  // parameter. False when there was nothing to do.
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

  // None when the lines enclose something else than the face.
  std::vector<TopoDS_Shape> pieces()
  {
    Perform();
    // Lines that lead nowhere are left to others.
    return myShapesToAvoid.IsEmpty() ? std::vector<TopoDS_Shape>{Areas().begin(), Areas().end()}
                                     : std::vector<TopoDS_Shape>();
  }

protected:
  // Pieces lie to the left of their borders. So from each end the way goes on by the next line clockwise. Where it comes through
  // one corner again, it has gone around a loop.
  void PerformLoops(const Message_ProgressRange&) override
  {
    constexpr size_t kNone = size_t(-1);
    std::vector<size_t> next(m_lines.size(), kNone), start(m_lines.size(), kNone);
    const std::vector<Corner> all = corners();
    for (size_t index = 0; index < all.size(); index++)
    {
      const std::vector<LineEnd>& ends = all[index].ends;
      for (size_t i = 0, count = ends.size(); i < count; i++)
        if (ends[i].isStart)
          start[ends[i].line] = index;
        else
          for (size_t k = 1; k < count && next[ends[i].line] == kNone; k++)
            if (const LineEnd& end = ends[(i + count - k) % count]; end.isStart && !areTwins(end, ends[i]))
              next[ends[i].line] = end.line;
    }

    std::vector<bool> isUsed(m_lines.size());
    for (size_t first = 0; first < m_lines.size(); first++)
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
  // Whether they are of one line that runs both ways.
  bool areTwins(const LineEnd& one, const LineEnd& other) const
  {
    return one.isStart != other.isStart && m_lines[one.line].edge.IsSame(m_lines[other.line].edge) &&
           m_lines[one.line].endAt(one.isStart) == m_lines[other.line].endAt(other.isStart);
  }

  std::vector<Corner> corners() const
  {
    std::vector<Corner> corners;
    for (size_t i = 0; i < m_lines.size(); i++)
      for (const bool isStart : {true, false})
      {
        const Line& line = m_lines[i];
        const TopoDS_Vertex& vertex = isStart ? line.from : line.to;
        const gp_XY place = line.at(isStart ? 0 : 1);
        // On the two sides of a seam one vertex has two places.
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
    // The nearest distance at which it is clear.
    constexpr double kShares[] = {1e-3, 1e-2, 0.05, 0.2, 0.5};
    for (const double share : kShares)
    {
      for (LineEnd& end : corner.ends)
        end.angle = m_lines[end.line].angleAt(end.isStart, share * reach);
      std::sort(corner.ends.begin(), corner.ends.end(), [](const auto& a, const auto& b) { return a.angle < b.angle; });
      double narrowest = 2 * M_PI;
      for (size_t i = 0; i < corner.ends.size(); i++)
        for (size_t k = i + 1; k < corner.ends.size(); k++)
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
    // A tip encloses nothing by itself: the piece that it belongs to has lost it. Cones and balls do without.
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

Edges edgesOf(const BOPDS_DS& meetings, const BOPDS_IndexedMapOfPaveBlock& blocks)
{
  Edges edges;
  for (int i = 1; i <= blocks.Extent(); i++)
    if (blocks(i)->HasEdge())
      edges.push_back(TopoDS::Edge(meetings.Shape(blocks(i)->Edge()).Oriented(TopAbs_FORWARD)));
  return edges;
}

// The pieces of a face on which lines touch or were apart in a corner; none of others.
std::vector<TopoDS_Shape> dividedAnew(int index, BOPDS_DS& meetings, const Handle(IntTools_Context) & context,
                                      const TopTools_DataMapOfShapeListOfShape& images, bool mayWiden)
{
  const TopoDS_Face face = TopoDS::Face(meetings.Shape(index).Oriented(TopAbs_FORWARD));
  // Where lines are drawn, earlier ones that end within the face stay. Solids that are combined lose them.
  const TopTools_ListOfShape& all = meetings.Arguments();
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
  // Borders that ran along each other are one line now, there and back, and the face has no width there: so end walls
  // between a rib and a round that just reaches it.
  TopTools_MapOfOrientedShape borders;
  for (const TopoDS_Shape& line : lines)
    borders.Add(line);
  const auto rest = std::remove_if(lines.begin(), lines.end(), [&](const TopoDS_Shape& line) {
    return !isDrawnOn && line.Orientation() <= TopAbs_REVERSED && borders.Contains(line.Reversed()) &&
           !BRep_Tool::IsClosed(TopoDS::Edge(line), face);
  });
  const bool hadSlit = rest != lines.end();
  lines.erase(rest, lines.end());
  const BOPDS_FaceInfo& drawn = meetings.FaceInfo(index);
  for (const BOPDS_IndexedMapOfPaveBlock* const blocks : {&drawn.PaveBlocksIn(), &drawn.PaveBlocksSc()})
    for (const TopoDS_Edge& edge : edgesOf(meetings, *blocks))
      for (const TopAbs_Orientation way : {TopAbs_FORWARD, TopAbs_REVERSED})
        lines.push_back(edge.Oriented(way));

  FaceDivider divider(face, lines);
  const bool wasApart = mayWiden && divider.holdTogether([&](const TopoDS_Vertex& corner) {
    return meetings.Index(corner) >= meetings.NbSourceShapes();
  });
  if (!hadSlit && !wasApart && !divider.hasTouches() && !divider.isPinched())
    return {};
  const std::vector<TopoDS_Shape> pieces = divider.pieces();
  const auto isBroken = [](const TopoDS_Shape& piece) { return !(areaOf(piece) > 0); };
  const double whole = areaOf(face);
  return std::any_of(pieces.begin(), pieces.end(), isBroken) ||
             !(std::abs(areaOf(compoundOf(pieces)) - whole) < kSamePlace * whole)
           ? std::vector<TopoDS_Shape>()
           : pieces;
}

struct End
{
  TopoDS_Vertex corner;
  gp_Pnt2d place;
};

// Of an edge on a face; none when it has no place there.
std::vector<End> endsOf(const TopoDS_Edge& edge, const TopoDS_Face& face)
{
  double first = 0, last = 0;
  const Handle(Geom2d_Curve) path = BRep_Tool::CurveOnSurface(edge, face, first, last);
  if (path.IsNull())
    return {};
  return {{TopExp::FirstVertex(edge), path->Value(first)}, {TopExp::LastVertex(edge), path->Value(last)}};
}

// Where the corners of a round face lie on its surface. Those on its seam have two places.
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

  // The rounds that bring the most ends to where their corners are; none when they are there.
  gp_Vec2d roundsTo(const std::vector<End>& ends) const
  {
    gp_Vec2d best;
    int most = countAtCorners(ends, best);
    for (const auto& [corner, place] : ends)
      if (const std::vector<gp_Pnt2d>* const places = m_places.Seek(corner))
        for (const gp_Pnt2d& there : *places)
          if (const gp_Vec2d rounds = roundsBetween(m_surface, place, there); countAtCorners(ends, rounds) > most)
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
               return roundsBetween(m_surface, end.place.Translated(rounds), there).Magnitude() == 0;
             });
    }));
  }

  Handle(Geom_Surface) m_surface;
  NCollection_DataMap<TopoDS_Shape, std::vector<gp_Pnt2d>, TopTools_ShapeMapHasher> m_places;
};

// From the borders inwards. Lines that no way leads to stay where they are.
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

void divideTouchedFaces(BOPDS_DS& meetings, const Handle(IntTools_Context) & context,
                        TopTools_DataMapOfShapeListOfShape& images, bool mayWiden)
{
  for (int index = 0; index < meetings.NbSourceShapes(); index++)
    if (meetings.Shape(index).ShapeType() == TopAbs_FACE && meetings.HasFaceInfo(index))
      if (TopTools_ListOfShape* const made = images.ChangeSeek(meetings.Shape(index)))
      {
        const std::vector<TopoDS_Shape> pieces = dividedAnew(index, meetings, context, images, mayWiden);
        if (pieces.empty())
          continue;
        made->Clear();   // of some the engine has made none
        for (const TopoDS_Shape& piece : pieces)
          made->Append(piece.Oriented(meetings.Shape(index).Orientation()));
      }
}

void layOnOneRound(BOPDS_DS& meetings)
{
  for (int index = 0; index < meetings.NbSourceShapes(); index++)
  {
    if (meetings.Shape(index).ShapeType() != TopAbs_FACE || !meetings.HasFaceInfo(index))
      continue;
    const TopoDS_Face face = TopoDS::Face(meetings.Shape(index).Oriented(TopAbs_FORWARD));
    const BRepAdaptor_Surface surface(face, false);
    if (const BOPDS_FaceInfo& drawn = meetings.FaceInfo(index); surface.IsUPeriodic() || surface.IsVPeriodic())
      layLines(face, edgesOf(meetings, drawn.PaveBlocksOn()), edgesOf(meetings, drawn.PaveBlocksSc()));
  }
}

}   // namespace kel
