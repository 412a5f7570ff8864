#include "dome.h"

#include "spans.h"
#include "wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <GeomAPI_PointsToBSplineSurface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <TColgp_Array2OfPnt.hxx>

#include <algorithm>

namespace kel {

Handle(Geom_Surface) domeOver(const TopoDS_Wire& outline, const Footprint& footprint, const Rise& rise)
{
  constexpr int kSteps = 16;
  double reach = 1.6;
  for (const TopoDS_Edge& edge : edgesAlong(outline))
  {
    const BRepAdaptor_Curve curve(edge);
    for (const double param : alongSpans(curve, kSteps))
      reach = std::max(reach, 1.3 * footprint.at(curve.Value(param)).Modulus());
  }
  // A part of a ball, laid out from its top so that it has neither seam nor pole.
  const double lean = rise.lean;
  TColgp_Array2OfPnt points(1, kSteps + 1, 1, kSteps + 1);
  for (int i = 0; i <= kSteps; i++)
    for (int j = 0; j <= kSteps; j++)
    {
      const double x = reach * (2.0 * i / kSteps - 1), y = reach * (2.0 * j / kSteps - 1);
      const double far = x * x + y * y, shrink = 1 + lean * lean * far, wide = (1 + lean * lean) / shrink;
      points(i + 1, j + 1) = footprint.axes.Location().Translated(
        gp_Vec(footprint.axes.XDirection()) * (x * wide * footprint.length) +
        gp_Vec(footprint.axes.YDirection()) * (y * wide * footprint.width) +
        gp_Vec(footprint.axes.Direction()) * (lean * (1 - far) / shrink * rise.height));
    }
  GeomAPI_PointsToBSplineSurface through;
  through.Interpolate(points);
  return Handle(Geom_Surface)(through.Surface());
}

}   // namespace kel
