/*
 * Divides each smooth interval of a curve into even steps.
 */
#include "spans.h"

#include <TColStd_Array1OfReal.hxx>

namespace kel {

std::vector<double> alongSpans(const Adaptor3d_Curve& curve, int steps)
{
  if (curve.GetType() == GeomAbs_Line)
    return {curve.FirstParameter(), curve.LastParameter()};
  TColStd_Array1OfReal bounds(1, curve.NbIntervals(GeomAbs_CN) + 1);
  curve.Intervals(bounds, GeomAbs_CN);
  std::vector<double> params;
  // The end of a span is left to the next: bounds 0, 2, 6 and two steps give 0, 1, 2, 4, 6.
  for (int span = 1; span < bounds.Length(); span++)
    for (int i = 0; i < steps; i++)
      params.push_back(bounds(span) + (bounds(span + 1) - bounds(span)) * i / steps);
  params.push_back(bounds.Last());
  return params;
}

}   // namespace kel
