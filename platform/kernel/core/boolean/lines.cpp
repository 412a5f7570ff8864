/*
 * Counts how often a straight line is inside each of two bodies by summing what changes at the
 * faces it passes. The constructor gathers the faces into sides, one for a face that both bodies
 * share, each with its change for either body. `along` lets `cross` collect the crossings of sides
 * whose box the line meets, sorts them by their place on the line and adds them up. Surfaces and
 * searches are made when first needed and stay in the side for later lines.
 */
#include "lines.h"

#include "../shape/places.h"

#include <BOPDS_DS.hxx>
#include <IntAna_IntConicQuad.hxx>
#include <IntAna_IntLinTorus.hxx>
#include <IntAna_Quadric.hxx>
#include <IntTools_Context.hxx>
#include <IntTools_FClass2d.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <gp_Pln.hxx>

#include <algorithm>

namespace kel {

Lines::Lines(const TopoDS_Shape& blank, const TopoDS_Shape& tool, const BOPAlgo_Builder& engine) : m_engine(engine)
{
  add(blank, 0);
  add(tool, 1);
}

std::vector<Stretch> Lines::along(const gp_Lin& line)
{
  std::vector<std::pair<double, Filled>> crossings;
  for (Side& side : m_sides)
    if (side.box.meets(line))
      cross(side, line, crossings);
  std::sort(crossings.begin(), crossings.end(), [](const auto& a, const auto& b) { return a.first < b.first; });

  // A blank from 0 to 10 and a tool from 4 to 14 give the stretches 0 to 4 with {1, 0}, 4 to 10
  // with {1, 1} and 10 to 14 with {0, 1}.
  std::vector<Stretch> stretches;
  Filled filled{};
  for (size_t i = 0; i < crossings.size(); i++)
  {
    for (size_t body = 0; body < filled.size(); body++)
      filled[body] += crossings[i].second[body];
    // Crossings closer than this are one place: their changes are summed, but the counts between
    // them are neither checked nor handed out.
    if (i + 1 < crossings.size() && crossings[i + 1].first - crossings[i].first > Precision::Confusion())
    {
      if (filled[0] < 0 || filled[0] > 1 || filled[1] < 0 || filled[1] > 1)
        return {};
      stretches.push_back({crossings[i].first, crossings[i + 1].first, filled});
    }
  }
  // Behind the last crossing the line has to be outside both bodies. A sum left over means that a
  // crossing is lacking or one too many.
  return filled[0] == 0 && filled[1] == 0 ? stretches : std::vector<Stretch>();
}

void Lines::add(const TopoDS_Shape& body, size_t which)
{
  const BOPDS_DS& known = *const_cast<BOPAlgo_Builder&>(m_engine).PDS();
  for (TopExp_Explorer walk(body, TopAbs_FACE); walk.More(); walk.Next())
  {
    const TopAbs_Orientation orientation = walk.Current().Orientation();
    if (orientation != TopAbs_FORWARD && orientation != TopAbs_REVERSED)
      continue;
    int* position = m_positions.ChangeSeek(walk.Current());
    if (!position)
    {
      const int index = known.Index(walk.Current());
      position = m_positions.Bound(walk.Current(), int(m_sides.size()));
      m_sides.push_back({TopoDS::Face(walk.Current().Oriented(TopAbs_FORWARD)),
                         Box(index >= 0 ? known.ShapeInfo(index).Box() : boxOf(walk.Current())),
                         {},
                         nullptr,
                         nullptr});
    }
    // The map ignores orientation, so a face that the blank has forward and the tool reversed ends
    // as one side with {1, -1}. One that a body has both ways round adds up to 0.
    m_sides[size_t(*position)].change[which] += orientation == TopAbs_FORWARD ? 1 : -1;
  }
}

// Adds where the line passes the side, and what it enters or leaves there: by formula on planes and round surfaces, by a search
// on others. What lies beyond the borders of the face does not count.
void Lines::cross(Side& side, const gp_Lin& line, std::vector<std::pair<double, Filled>>& crossings)
{
  if (!side.surface)
    side.surface = std::make_shared<BRepAdaptor_Surface>(side.face, false);
  const BRepAdaptor_Surface& surface = *side.surface;
  const auto pass = [&](double t, double u, double v) {
    gp_Pnt point;
    gp_Vec du, dv;
    surface.D1(u, v, point, du, dv);
    // The cross product is the normal of the forward face, with the matter behind it. Against it
    // the line enters and the change holds as it is; otherwise all signs turn.
    const int sign = du.Crossed(dv).Dot(line.Direction()) < 0 ? 1 : -1;
    Filled change = side.change;
    for (int& one : change)
      one *= sign;
    crossings.emplace_back(t, change);
  };
  const auto meet = [&](double t) {
    const gp_Pnt point = line.Location().Translated(gp_Vec(line.Direction()) * t);
    const gp_Pnt2d foot = footOn(surface, point);
    // The formulas take surfaces as endless, so the face decides. A place right on its border is
    // not counted either, which can leave the sums in `along` uneven.
    if (m_engine.Context()->FClass2d(side.face).Perform(foot) == TopAbs_IN)
      pass(t, foot.X(), foot.Y());
  };
  const auto meetQuadric = [&](const IntAna_Quadric& quadric) {
    const IntAna_IntConicQuad meeting(line, quadric);
    if (meeting.IsDone() && !meeting.IsInQuadric() && !meeting.IsParallel())
      for (int i = 1; i <= meeting.NbPoints(); i++)
        meet(meeting.ParamOnConic(i));
  };
  switch (surface.GetType())
  {
  case GeomAbs_Plane: {
    const gp_Pln plane = surface.Plane();
    const gp_Dir normal = plane.Axis().Direction();
    // With the plane at height 5 and a line that starts at height 1 and rises 0.5 per unit, t is 4
    // / 0.5 = 8. A parallel line has no such place.
    if (const double speed = normal.Dot(line.Direction()); speed != 0)
      meet(gp_Vec(line.Location(), plane.Location()).Dot(normal) / speed);
    break;
  }
  case GeomAbs_Cylinder: meetQuadric(surface.Cylinder()); break;
  case GeomAbs_Cone: meetQuadric(surface.Cone()); break;
  case GeomAbs_Sphere: meetQuadric(surface.Sphere()); break;
  case GeomAbs_Torus: {
    const IntAna_IntLinTorus meeting(line, surface.Torus());
    for (int i = 1; meeting.IsDone() && i <= meeting.NbPoints(); i++)
      meet(meeting.ParamOnLine(i));
    break;
  }
  default:
    if (!side.search)
      side.search = std::make_shared<LineSearch>(side.face);
    for (const LinePlace& place : side.search->along(line))
      if (m_engine.Context()->FClass2d(side.face).Perform({place.u, place.v}) == TopAbs_IN)
        pass(place.t, place.u, place.v);
  }
}

}   // namespace kel
