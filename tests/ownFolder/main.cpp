/*
 * Prints the area of a 2 by 3 by 4 box, measured in area.cpp: 52.
 */
#include "solid/db3dSolid.h"

#include <cstdio>

static_assert(__cplusplus >= 202002L);

double areaOf(const VxDb3dSolid& solid);

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDb3dSolid box;
  box.createBox(2, 3, 4);
  std::printf("area %.0f\n", areaOf(box));
  return 0;
}
