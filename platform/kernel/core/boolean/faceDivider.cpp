#include "faceDivider.h"

#include "../shape/shapes.h"
#include "../tolerances.h"
#include "halving.h"

#include <BOPDS_DS.hxx>
#include <BOPTools_AlgoTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopoDS_Wire.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

// On the surface, in units of length as far as a plane can have them.
struct FaceDivider::Line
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

struct FaceDivider::End
{
  size_t line;
  bool isStart;
  double angle = 0;
};

// Where lines come together.
struct FaceDivider::Corner
{
  TopoDS_Vertex vertex;
  gp_XY place;
  double spread = 0;             // how far other ends are from there
  std::vector<End> ends;         // counter-clockwise
  double narrowest = 2 * M_PI;   // angle between neighbours, nearly in the corner
};

FaceDivider::FaceDivider(const TopoDS_Face& face, const std::vector<TopoDS_Shape>& lines) : m_ground(face, false)
{
  SetFace(face);
  SetShapes(listOf(lines));
  const gp_XY scale(1 / m_ground.UResolution(1), 1 / m_ground.VResolution(1));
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

FaceDivider::~FaceDivider() = default;

bool FaceDivider::areTwins(const End& one, const End& other) const
{
  return one.isStart != other.isStart && m_lines[one.line].edge.IsSame(m_lines[other.line].edge) &&
         m_lines[one.line].endAt(one.isStart) == m_lines[other.line].endAt(other.isStart);
}

std::vector<FaceDivider::Corner> FaceDivider::corners() const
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
  {
    double reach = INFINITY;
    for (const End& end : corner.ends)
      reach = std::min(reach, m_lines[end.line].length());
    // The nearest distance at which it is clear.
    constexpr double kShares[] = {1e-3, 1e-2, 0.05, 0.2, 0.5};
    for (const double share : kShares)
    {
      for (End& end : corner.ends)
        end.angle = m_lines[end.line].angleAt(end.isStart, share * reach);
      std::sort(corner.ends.begin(), corner.ends.end(), [](const End& a, const End& b) { return a.angle < b.angle; });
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
        break;
    }
  }
  return corners;
}

bool FaceDivider::hasTouches() const
{
  constexpr double kNarrow = 0.01;
  const std::vector<Corner> all = corners();
  return std::any_of(all.begin(), all.end(), [](const Corner& corner) { return corner.narrowest < kNarrow; });
}

bool FaceDivider::isPinched() const
{
  TopTools_MapOfShape ofSeam, met;
  for (const Line& line : m_lines)
    if (BRep_Tool::IsClosed(line.edge, myFace))
      ofSeam.Unite(mapOf({line.from, line.to}));
  const std::vector<Corner> all = corners();
  return std::any_of(all.begin(), all.end(),
                     [&](const Corner& corner) { return !ofSeam.Contains(corner.vertex) && !met.Add(corner.vertex); });
}

bool FaceDivider::holdTogether(const std::function<bool(const TopoDS_Vertex&)>& mayChange)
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

// Pieces lie to the left of their borders. So from each end the way goes on by the next line clockwise. Where it comes through
// one corner again, it has gone around a loop.
void FaceDivider::PerformLoops(const Message_ProgressRange&)
{
  constexpr size_t kNone = size_t(-1);
  std::vector<size_t> next(m_lines.size(), kNone), start(m_lines.size(), kNone);
  const std::vector<Corner> all = corners();
  for (size_t index = 0; index < all.size(); index++)
  {
    const std::vector<End>& ends = all[index].ends;
    for (size_t i = 0, count = ends.size(); i < count; i++)
      if (ends[i].isStart)
        start[ends[i].line] = index;
      else
        for (size_t k = 1; k < count && next[ends[i].line] == kNone; k++)
          if (const End& end = ends[(i + count - k) % count]; end.isStart && !areTwins(end, ends[i]))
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

void FaceDivider::addLoop(const std::vector<size_t>& lines)
{
  const BRep_Builder builder;
  TopoDS_Wire loop;
  builder.MakeWire(loop);
  for (const size_t line : lines)
    builder.Add(loop, m_lines[line].edge);
  loop.Closed(true);
  myLoops.Append(loop);
}

std::vector<TopoDS_Shape> FaceDivider::pieces()
{
  Perform();
  // Lines that lead nowhere are left to others.
  return myShapesToAvoid.IsEmpty() ? std::vector<TopoDS_Shape>{Areas().begin(), Areas().end()}
                                   : std::vector<TopoDS_Shape>();
}

namespace {

// The pieces of a face on which lines touch or were apart in a corner; none of others.
std::vector<TopoDS_Shape> dividedAnew(int index, BOPDS_DS& meetings, const Handle(IntTools_Context) & context,
                                      const TopTools_DataMapOfShapeListOfShape& images, bool mayWiden)
{
  const TopoDS_Face face = TopoDS::Face(meetings.Shape(index).Oriented(TopAbs_FORWARD));
  std::vector<TopoDS_Shape> lines;
  for (TopExp_Explorer walk(face, TopAbs_EDGE); walk.More(); walk.Next())
  {
    const TopoDS_Edge& border = TopoDS::Edge(walk.Current());
    const TopTools_ListOfShape* const parts = images.Seek(border);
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
  const BOPDS_FaceInfo& drawn = meetings.FaceInfo(index);
  for (const BOPDS_IndexedMapOfPaveBlock* const blocks : {&drawn.PaveBlocksIn(), &drawn.PaveBlocksSc()})
    for (int i = 1; i <= blocks->Extent(); i++)
      if ((*blocks)(i)->HasEdge())
        for (const TopAbs_Orientation way : {TopAbs_FORWARD, TopAbs_REVERSED})
          lines.push_back(meetings.Shape((*blocks)(i)->Edge()).Oriented(way));

  FaceDivider divider(face, lines);
  const bool wasApart = mayWiden && divider.holdTogether([&](const TopoDS_Vertex& corner) {
    return meetings.Index(corner) >= meetings.NbSourceShapes();
  });
  if (!wasApart && !divider.hasTouches() && !divider.isPinched())
    return {};
  const std::vector<TopoDS_Shape> pieces = divider.pieces();
  const auto isBroken = [](const TopoDS_Shape& piece) { return !(areaOf(piece) > 0); };
  const double whole = areaOf(face);
  return std::any_of(pieces.begin(), pieces.end(), isBroken) ||
             !(std::abs(areaOf(compoundOf(pieces)) - whole) < kSamePlace * whole)
           ? std::vector<TopoDS_Shape>()
           : pieces;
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

}   // namespace kel
