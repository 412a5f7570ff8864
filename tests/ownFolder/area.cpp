/*
 * Returns the area of a solid, or 0 if getArea sets none.
 */
#include "solid/db3dSolid.h"

double areaOf(const VxDb3dSolid& solid)
{
  double area = 0;
  solid.getArea(area);
  return area;
}
