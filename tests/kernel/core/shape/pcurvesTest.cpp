// Tests that pcurves are found for curves on a surface, also where its parametrisation is very uneven.
#include "../kernelTest.h"

#include "shape/pcurves.h"
#include "spans.h"

#include <GeomAPI_IntSS.hxx>
#include <Geom_BezierCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Plane.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <TColgp_Array1OfPnt.hxx>

using namespace kel;

// A bowl that is cut just beside its apex, and a long wall over a spline whose first two control points coincide
// without forming an apex.
TEST(EdgeOnSurface, closeToApexesAndCoincidingControlPoints)
{
  const Handle(Geom_Circle) circle = new Geom_Circle(gp_Ax2({}, -gp::DY(), gp::DX()), 40);
  const Handle(Geom_Surface) bowl = new Geom_SurfaceOfRevolution(new Geom_TrimmedCurve(circle, 0.3, M_PI_2), gp::OZ());
  TColgp_Array1OfPnt poles(1, 4);
  poles(3) = {5000, 3000, 0};
  poles(4) = {9000, 0, 0};
  const Handle(Geom_Surface) wall = new Geom_SurfaceOfLinearExtrusion(new Geom_BezierCurve(poles), gp::DZ());
  const struct
  {
    Handle(Geom_Surface) surface, cutPart;
    gp_Pln plane;
  } cases[] = {{bowl, bowl, {{1e-6, 0, 0}, gp::DX()}},
               {wall, new Geom_RectangularTrimmedSurface(wall, -3e4, 3e4, false), {poles(4), {1, 0, 1}}}};
  for (const auto& [surface, cutPart, plane] : cases)
  {
    const GeomAPI_IntSS cut(cutPart, new Geom_Plane(plane), Precision::Confusion());
    ASSERT_GT(cut.NbLines(), 0);
    for (int i = 1; i <= cut.NbLines(); ++i)
    {
      const Handle(Geom_Curve) curve = cut.Line(i);
      const double first = curve->FirstParameter(), last = curve->LastParameter();
      const Handle(Geom2d_Curve) flat = projectedPcurve(surface, curve, first, last);
      ASSERT_FALSE(flat.IsNull());
      EXPECT_LT(gapAlong(curve, flat, surface, eachDivided({first, last}, 500)), 1e-4);
    }
  }
}
