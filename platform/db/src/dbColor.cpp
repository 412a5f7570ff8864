#include "dbColor.h"

Velt::ErrorStatus VxCmColor::setColorIndex(UInt16 index)
{
  if (index > VxCmEntityColor::kIndexByLayer)
    return Velt::OutOfRange;
  *this = fromIndex(index);
  return Velt::Ok;
}
