#include "occluders.h"

#include "shape/shapes.h"
#include "spans.h"
#include "tolerances.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

// True if a spline surface or the like is seen edge-on everywhere, as the tips of a helical gear's teeth are along its
// axis.
static bool isSeenEndOn(const TopoDS_Face& face, const gp_Dir& toViewer)
{
  // Samples in each span. They must not lie at its quarters, the only places where a twisted oval column is parallel to
  // its axis.
  constexpr int kLooks = 5;
  const BRepAdaptor_Surface surface(face);
  if (surface.GetType() <= GeomAbs_Torus)
    return false;
  for (const double u : eachDivided(spansOf(surface, true), kLooks))
    for (const double v : eachDivided(spansOf(surface, false), kLooks))
    {
      const auto [point, du, dv] = tangentPlaneAt(surface, u, v);
      const gp_Vec normal = du.Crossed(dv);
      if (std::abs(normal.Dot(toViewer)) > kParallel * normal.Magnitude())
        return false;
    }
  return true;
}

void Occluders::add(const TopoDS_Face& face)
{
  // Such a face hides nothing, and to intersect it with lines along it would take long.
  if (isSeenEndOn(face, m_view.toViewer()))
    return;
  const Bnd_Box box = boxOf(face);
  if (box.IsVoid() || box.IsOpen())
    return;
  const std::vector<TopoDS_Shape> loops = entitiesOf(face, TopAbs_WIRE);
  if (loops.size() < 2 || BRepAdaptor_Surface(face, false).GetType() != GeomAbs_Plane)
  {
    m_screens.push_back(screenOf(face));
    return;
  }
  const TopoDS_Shape ground = face.Oriented(TopAbs_FORWARD);
  const TopoDS_Wire around = BRepTools::OuterWire(TopoDS::Face(ground));
  const auto within = [&](const TopoDS_Shape& loop) {
    TopoDS_Shape part = ground.EmptyCopied();
    BRep_Builder().Add(part, loop);
    return screenOf(TopoDS::Face(part));
  };
  Screen screen = within(around);
  for (TopExp_Explorer loop(ground, TopAbs_WIRE); loop.More(); loop.Next())
    if (!loop.Current().IsSame(around))
      screen.holes.push_back(within(loop.Current().Reversed()));
  m_screens.push_back(std::move(screen));
}

Occluders::Screen Occluders::screenOf(const TopoDS_Face& face) const
{
  const Bnd_Box box = boxOf(face);
  Screen screen{face, {}, -INFINITY, nullptr, {}};
  const gp_Pnt low = box.CornerMin(), high = box.CornerMax();
  for (int corner = 0; corner < 8; ++corner)
  {
    const gp_Pnt point(corner & 1 ? low.X() : high.X(), corner & 2 ? low.Y() : high.Y(),
                       corner & 4 ? low.Z() : high.Z());
    screen.outline.Add(m_view.project(point));
    screen.top = std::max(screen.top, m_view.height(point));
  }
  return screen;
}

bool Occluders::hides(Screen& screen, const gp_Pnt& point, const gp_Pnt2d& seen, double height) const
{
  if (screen.top < height || screen.outline.IsOut(seen))
    return false;
  if (!screen.target)
    screen.target = std::make_unique<FaceTarget>(screen.face, false);
  return !screen.target->hits(gp_Lin(point, m_view.toViewer()), 0, screen.top - height + 1).empty() &&
         std::none_of(screen.holes.begin(), screen.holes.end(),
                      [&](Screen& hole) { return hides(hole, point, seen, height); });
}

bool Occluders::isHidden(const gp_Pnt& point)
{
  const gp_Pnt2d seen = m_view.project(point);
  const double height = m_view.height(point);
  return std::any_of(m_screens.begin(), m_screens.end(),
                     [&](Screen& screen) { return hides(screen, point, seen, height); });
}

}   // namespace kel
