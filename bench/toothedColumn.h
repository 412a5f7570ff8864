// A body with any number of faces.
#pragma once

#include "kelSurf.h"

#include <cmath>

// Returns a column with a toothed outline: one face for each side, the bottom and the top.
inline BODY* toothedColumn(int faces)
{
  const int sides = faces - 2;
  VxArray<VxGePoint3d> outline;
  for (int i = 0; i <= sides; ++i)
  {
    const double angle = 2 * M_PI * (i % sides) / sides, radius = i % 2 ? 90 : 100;
    outline.append(VxGePoint3d(radius * std::cos(angle), radius * std::sin(angle), 0));
  }
  BODY *sheet = VxModeler::Create::planarSheet(outline, false), *body = nullptr;
  VxModeler::VxApp::extrudeEntity(sheet, VxModeler::SweepParams(), {0, 0, 10}, true, body);
  return body;
}
