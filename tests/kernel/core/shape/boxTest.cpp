// The bounding box of a face must contain all of it, because rays and booleans ignore whatever lies outside the box.
#include "../kernelTest.h"

#include "shape/shapes.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <Geom_BSplineCurve.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopoDS.hxx>

#include <cmath>

using namespace kel;

// Samples the face on a grid in its parameters and counts the points that its box leaves out. The
// many narrow waves make it likely that a box derived from too few points cuts off a crest.
TEST(Box, holdsExtrudedAndRevolvedWaves)
{
  constexpr int kWaves = 30;
  const Handle(TColgp_HArray1OfPnt) nodes = new TColgp_HArray1OfPnt(1, 2 * kWaves);
  for (int i = 0; i < 2 * kWaves; ++i)
  {
    // The nodes alternate between the radii 50 and 40, 6 degrees apart, around the point (100, 0,
    // 0).
    const double angle = i * M_PI / kWaves, radius = i % 2 ? 40 : 50;
    nodes->SetValue(i + 1, gp_Pnt(100 + radius * std::cos(angle), radius * std::sin(angle), 0));
  }
  GeomAPI_Interpolate spline(nodes, true, 1e-7);
  spline.Perform();
  const TopoDS_Edge wave = BRepBuilderAPI_MakeEdge(spline.Curve());
  // The axis lies in the plane of the wave but passes about 99.5 from its centre, so the revolved
  // face does not cross itself.
  const gp_Ax1 axis(gp_Pnt(), gp_Dir(0.1, 1, 0));
  for (const TopoDS_Shape& wall :
       {BRepPrimAPI_MakePrism(wave, gp_Vec(3, 2, 40)).Shape(), BRepPrimAPI_MakeRevol(wave, axis, 2.).Shape()})
  {
    const BRepAdaptor_Surface surface(TopoDS::Face(wall));
    const Bnd_Box box = boxOf(wall);
    constexpr int kLooks = 300;
    int outside = 0;
    for (int i = 0; i <= kLooks; ++i)
      for (int j = 0; j <= kLooks; ++j)
        outside += box.IsOut(surface.Value(
          surface.FirstUParameter() + (surface.LastUParameter() - surface.FirstUParameter()) * i / kLooks,
          surface.FirstVParameter() + (surface.LastVParameter() - surface.FirstVParameter()) * j / kLooks));
    EXPECT_EQ(outside, 0);
  }
}
