// What a body's tree looks like, and what stays of it when the body changes.
#include "kernelTest.h"

#include "attribs.h"
#include "kelBase.h"

#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <TColgp_HArray1OfPnt.hxx>

using namespace kel;
using namespace kel::test;

namespace {

TopoDS_Shape cylinderAcross(double turn)
{
  // An upright cylinder, drilled sideways; `turn` puts the hole off or on its seam.
  const TopoDS_Shape upright = BRepPrimAPI_MakeCylinder(5, 20).Shape();
  // A cylinder made without a given axis system has its seam on the X side, so turn = 0 drills
  // through the seam and a quarter turn passes it by.
  const gp_Ax2 side(gp_Pnt(0, 0, 10), gp_Dir(std::cos(turn), std::sin(turn), 0));
  // The drill starts 10 before the axis and is 20 long, so it sticks out on both sides of the
  // cylinder of radius 5.
  const TopoDS_Shape hole = BRepPrimAPI_MakeCylinder(gp_Ax2(side.Location().Translated(gp_Vec(side.Direction()) * -10),
                                                            side.Direction()), 2, 20).Shape();
  return boolean('c', upright, hole).shape;
}

// A drop: round below, a kink on top, one closed edge.
TopoDS_Shape drop()
{
  // The array counts from 1. The first and last points coincide, but the spline is not periodic,
  // so its ends meet at (0, 4) without a common tangent, which makes the kink.
  Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, 5);
  const double xy[5][2] = {{0, 4}, {-2, 0}, {0, -2}, {2, 0}, {0, 4}};
  for (int i = 0; i < 5; i++)
    points->SetValue(i + 1, gp_Pnt(xy[i][0], xy[i][1], 0));
  GeomAPI_Interpolate spline(points, false, 1e-7);
  spline.Perform();
  const TopoDS_Wire wire = BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(spline.Curve()).Edge()).Wire();
  return BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(wire).Face(), gp_Vec(0, 0, 3)).Shape();
}

// The numbers are filled in by position, so the table below depends on the order of these members.
struct Count { const char* name; TopoDS_Shape shape; size_t faces, loops, coedges, edges, vertices; };

}  // namespace

// Seams and poles exist in the shapes but must not show up in the tree: a sphere is one face with
// no loop, edge or vertex.
TEST(Tree, HidesSeamsAndPoles)
{
  const TopoDS_Shape plate = BRepPrimAPI_MakeBox(10, 10, 2).Shape();
  const TopoDS_Shape drill = BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(5, 5, -1), gp::DZ()), 2, 4).Shape();
  // Each edge has two coedges in all rows. For the box with a hole, the hole adds one face, two
  // rims with a vertex each, and four loops: one on top, one below and two on its wall. On the
  // seam, one more edge and vertex are expected because the seam divides the rim it crosses.
  const Count cases[] = {
    {"box", BRepPrimAPI_MakeBox(1, 2, 3).Shape(), 6, 6, 24, 12, 8},
    {"cylinder", BRepPrimAPI_MakeCylinder(1, 2).Shape(), 3, 4, 4, 2, 2},
    {"pointed cone", BRepPrimAPI_MakeCone(2, 0, 3).Shape(), 2, 2, 2, 1, 1},
    {"sphere", BRepPrimAPI_MakeSphere(2).Shape(), 1, 0, 0, 0, 0},
    {"torus", BRepPrimAPI_MakeTorus(5, 1).Shape(), 1, 0, 0, 0, 0},
    {"cylinder drilled off the seam", cylinderAcross(M_PI / 2), 4, 8, 8, 4, 4},
    {"cylinder drilled on the seam", cylinderAcross(0), 4, 8, 10, 5, 5},
    {"box with a round hole", boolean('c', plate, drill).shape, 7, 10, 28, 14, 10},
    {"drop", drop(), 3, 3, 6, 3, 2},  // the kink is a real edge with both coedges on one face
  };
  for (const Count& c : cases) {
    SCOPED_TRACE(c.name);
    const BodyPtr body = bodyFrom(c.shape);
    // Stops here on failure, since the counts below dereference the body.
    ASSERT_TRUE(body);
    EXPECT_EQ(body->faces.size(), c.faces);
    EXPECT_EQ(body->loops.size(), c.loops);
    EXPECT_EQ(body->coedges.size(), c.coedges);
    EXPECT_EQ(body->edges.size(), c.edges);
    EXPECT_EQ(body->vertices.size(), c.vertices);
  }
}
