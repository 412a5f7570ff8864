#include "workPlace.h"

#include <Precision.hxx>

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

}   // namespace kel
