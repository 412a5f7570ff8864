// Lines through surfaces without a formula: every crossing is found, however long the surface is.
#include "shape/lineSearch.h"

#include "../surf/profiles.h"
#include "shape/shapes.h"
#include "surf/revolve.h"
#include "surf/sweep.h"

#include <BRep_Tool.hxx>
#include <Geom_Surface.hxx>

using namespace kel;
using namespace kel::test;

TEST(LineSearch, FindsEveryCrossing)
{
  // A tube that winds around an axis as a spline, and one that is turned about it.
  std::vector<gp_Pnt> points;
  // Gives 12 · 16 + 1 = 193 points on a helix of radius 10. It rises by 3 a turn, more than the
  // tube's thickness of 2, so neighbouring turns stay apart.
  constexpr int kTurns = 12, kSteps = 16;
  for (int i = 0; i <= kTurns * kSteps; i++)
  {
    const double angle = 2 * pi * i / kSteps;
    points.emplace_back(10 * std::cos(angle), 10 * std::sin(angle), 3. * i / kSteps);
  }
  const Handle(Geom_BSplineCurve) winding = spline(3, points);
  const TopoDS_Shape path = wireOf({edgeAlong(winding, winding->FirstParameter(), winding->LastParameter())}).shape;
  const Outcome coil = guarded("sweep", [&] {
    // The circle stands across the path at its start: there the helix moves by 2π · 10 along y for
    // every 3 along z.
    return sweep(circle(1, gp_Ax2({10, 0, 0}, gp_Dir(0, 20 * pi, 3))), path, {}, true);
  });
  ASSERT_EQ(coil.status, Velt::Ok) << coil.why;
  const Handle(Geom_BSplineCurve) wave = spline(3, {{3, 0, 0}, {6, 0, 2}, {1, 0, 4}, {6, 0, 6}, {1, 0, 8}, {4, 0, 10}});
  const TopoDS_Shape outline = wireOf({edgeAlong(wave, wave->FirstParameter(), wave->LastParameter())}).shape;
  const Outcome vase = guarded("revolve", [&] { return revolve(outline, gp_Ax1(), 2 * pi, false); });
  ASSERT_EQ(vase.status, Velt::Ok) << vase.why;

  // The line near x = -9.9 enters and leaves the tube once a turn, hence 2 · 12 = 24. The one near
  // the axis meets nothing, as the tube comes no closer than about 9. Along the vase at 3.5 the
  // outline passes that radius five times on its way 3, 6, 1, 6, 1, 4.
  const struct
  {
    const char* name;
    const Outcome& body;
    gp_Lin line;
    size_t crossings;
  } cases[] = {
    {"up through all turns", coil, {{-9.9, 0.1, 0}, {0.001, 0.002, 1}}, 2 * kTurns},
    {"past them", coil, {{0.1, 0.1, 0}, {0.001, 0.002, 1}}, 0},
    {"across the vase", vase, {{0.1, 0.2, 5}, {1, 0.1, 0.01}}, 2},
    {"along its side", vase, {{3.5, 0.1, 0}, {0.001, 0.002, 1}}, 5},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    const TopoDS_Face face = TopoDS::Face(entitiesOf(c.body.shape, TopAbs_FACE).front());
    const std::vector<LineSearch::Place> places = LineSearch(face).along(c.line);
    EXPECT_EQ(places.size(), c.crossings);
    // The right number could still be made up of wrong places, so the point at t on the line and
    // the one at u, v on the surface must agree.
    for (const LineSearch::Place& place : places)
    {
      const gp_Pnt point = c.line.Location().Translated(gp_Vec(c.line.Direction()) * place.t);
      EXPECT_LT(BRep_Tool::Surface(face)->Value(place.u, place.v).Distance(point), 1e-6);
    }
  }
}
