/*
 * Casts a line through the picked point, both ways along the view, and keeps the hit that lies
 * nearest to that point.
 */
#include "pick.h"

#include "tolerances.h"

#include <IntCurvesFace_ShapeIntersector.hxx>
#include <Precision.hxx>
#include <gp_Lin.hxx>

#include <cmath>

namespace kel {

std::optional<gp_Pnt> seenAt(const TopoDS_Shape& sheet, const gp_Pnt& pick, const gp_Vec& view)
{
  const double length = view.Magnitude();
  if (length < Precision::Confusion() || !std::isfinite(length + pick.XYZ().Modulus()))
    return {};   // the intersector would search for ever
  IntCurvesFace_ShapeIntersector hits;
  hits.Load(sheet, Precision::Confusion());
  hits.Perform(gp_Lin(pick, gp_Dir(view)), -Precision::Infinite(), Precision::Infinite());
  std::optional<gp_Pnt> found;
  double place = 0;   // along the line of sight
  for (int i = 1; hits.IsDone() && i <= hits.NbPnt(); i++)
  {
    const double here = hits.WParameter(i), farther = std::abs(here) - std::abs(place);
    // Positive parameters lie towards the viewer. With hits at -3 and 3 the distances tie, and 3
    // wins whichever of them comes first.
    if (!found || farther < -kSamePlace || (farther < kSamePlace && here > place))
    {
      place = here;
      found = hits.Pnt(i);
    }
  }
  return found;
}

}   // namespace kel
