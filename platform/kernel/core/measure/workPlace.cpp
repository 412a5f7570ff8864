#include "workPlace.h"

#include "magnifier.h"

#include <Precision.hxx>
#include <ShapeFix_ShapeTolerance.hxx>

#include <cmath>

namespace kel {

gp_Trsf toWorkPlace(const Bnd_Box& box)
{
  gp_Trsf move, resize;
  if (box.IsVoid() || box.IsOpen())
    return move;
  move.SetTranslation(gp_Vec((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / -2));
  if (const double size = std::sqrt(box.SquareExtent()); size > Precision::Confusion())
    resize.SetScaleFactor(std::exp2(std::round(std::log2(kWorkSize / size))));   // no digit changes
  return resize * move;
}

void sharpen(const TopoDS_Shape& copy, const gp_Trsf& toWork)
{
  constexpr double kVague = 1e-4;   // what remains of true gaps
  constexpr double kMuch = 100;     // beyond it all tolerances are vague
  if (toWork.ScaleFactor() > kMuch)
    findTolerancesAnew(copy);
  else if (toWork.ScaleFactor() > 1)   // otherwise the copy shares its edges with the body
    ShapeFix_ShapeTolerance().LimitTolerance(copy, Precision::Confusion(), kVague);
}

}   // namespace kel
