#include "pick.h"

#include <IntCurvesFace_ShapeIntersector.hxx>
#include <Precision.hxx>
#include <gp_Lin.hxx>

#include <cmath>
#include <limits>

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
  double nearest = std::numeric_limits<double>::infinity();
  for (int i = 1; hits.IsDone() && i <= hits.NbPnt(); i++)
    if (const double distance = std::abs(hits.WParameter(i)); distance < nearest)
    {
      nearest = distance;
      found = hits.Pnt(i);
    }
  return found;
}

}   // namespace kel
