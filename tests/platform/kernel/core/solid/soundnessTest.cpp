/*
 * Checks that flawOf judges a plate alike whether or not it is given the sound plate it was made
 * from. A round face with 49 holes is built and must have no flaw, then each case adds one more
 * hole to a copy and compares both verdicts with the expected one.
 */
#include "solid/soundness.h"

#include "solid/shapes.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRep_Builder.hxx>
#include <Geom_Plane.hxx>
#include <TopoDS.hxx>
#include <gp_Circ.hxx>

#include <gtest/gtest.h>

namespace kel {
namespace {

TopoDS_Shape circle(double x, double y, double radius)
{
  const gp_Circ curve(gp_Ax2(gp_Pnt(x, y, 0), gp::DZ()), radius);
  return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(curve).Edge()).Wire();
}

// What is known of a plate with many holes must not hide what one more hole does to it.
TEST(Soundness, OneMoreHoleInAPlateWithMany)
{
  const Handle(Geom_Plane) plane = new Geom_Plane(gp::XOY());
  TopoDS_Face plate = BRepBuilderAPI_MakeFace(plane, TopoDS::Wire(circle(0, 0, 100)), true).Face();
  const BRep_Builder builder;
  // A 7 by 7 grid with spacing 10: i = 0 lies at (-30, -30) and i = 48 at (30, 30). Holes are
  // reversed because an inner boundary runs against the outer one.
  for (int i = 0; i < 49; i++)
    builder.Add(plate, circle(10 * (i % 7 - 3), 10 * (i / 7 - 3), 2).Reversed());
  ASSERT_EQ(flawOf(plate, {}), "");

  // Holes have radius 2, so centres must be more than 4 apart: (5, 5) is 7.07 from its nearest
  // neighbours, while (3, 0) is only 3 from the middle hole. The last case reaches x = 102, beyond
  // the outline at 100.
  const struct
  {
    const char* name;
    double x, y, radius;
    bool sound;
  } cases[] = {
    {"clear of all", 5, 5, 2, true},      {"crosses a hole", 3, 0, 2, false},       {"inside a hole", 20, 20, 1, false},
    {"around a hole", -30, 30, 4, false}, {"crosses the outline", 99, 0, 3, false},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    // The copy has the same surface but no wires, so the plate stays as it was for the next case.
    TopoDS_Shape drilled = plate.EmptyCopied();
    for (const TopoDS_Shape& wire : entitiesOf(plate, TopAbs_WIRE))
      builder.Add(drilled, wire);
    builder.Add(drilled, circle(c.x, c.y, c.radius).Reversed());
    EXPECT_EQ(flawOf(drilled, {plate}).empty(), c.sound);
    EXPECT_EQ(flawOf(drilled, {}).empty(), c.sound);
  }
}

}   // namespace
}   // namespace kel
