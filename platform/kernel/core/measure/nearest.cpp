/*
 * Finds the place nearest to a point, on a curve with its parameter or on any shape with its
 * distance.
 */
#include "nearest.h"
#include "../tolerances.h"
#include "relocation.h"
#include "shape/shapes.h"

#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <Extrema_ExtPC.hxx>
#include <Precision.hxx>

namespace kel {

CurvePlace nearestOn(const BRepAdaptor_Curve& curve, const gp_Pnt& point)
{
  const double first = curve.FirstParameter(), last = curve.LastParameter();
  // The search below finds feet of perpendiculars, which the nearest place need not be at an end.
  // So both ends are candidates too, and remain if the search fails.
  CurvePlace nearest{first, curve.Value(first), 0};
  nearest.distance = nearest.point.Distance(point);
  const auto consider = [&](double t, const gp_Pnt& place) {
    const double distance = place.Distance(point);
    const double gain = nearest.distance - distance;
    // Among places equally near within kArrived the smaller parameter wins, so a closed curve
    // answers with its start, not its end.
    if (gain > kArrived || (gain > -kArrived && t < nearest.t))
      nearest = {t, place, distance};
  };
  consider(last, curve.Value(last));
  const Extrema_ExtPC feet(point, curve, first, last);
  if (feet.IsDone())
    for (int i = 1; i <= feet.NbExt(); i++)
      consider(feet.Point(i).Parameter(), feet.Point(i).Value());
  return nearest;
}

std::optional<ShapePlace> nearestOn(const TopoDS_Shape& shape, const gp_Pnt& point)
{
  if (shape.IsNull())
    return {};
  // On small curves the engine overlooks the very place.
  constexpr double kSmall = 1, kGrowth = 1024;
  gp_Trsf growth;
  // Point and shape grow together, and the result is shrunk again: a distance of 0.01 is searched
  // as 10.24. Growing by a power of two keeps the digits.
  if (sizeOf(shape) < kSmall)
    growth.SetScaleFactor(kGrowth);
  BRepExtrema_DistShapeShape search(BRepBuilderAPI_MakeVertex(point.Transformed(growth)).Vertex(),
                                    growth.Form() == gp_Identity ? shape : Relocation(growth)(shape));
  if (!search.IsDone() || search.NbSolution() < 1)
    return {};
  return ShapePlace{search.PointOnShape2(1).Transformed(growth.Inverted()), search.Value() / growth.ScaleFactor()};
}

}   // namespace kel
