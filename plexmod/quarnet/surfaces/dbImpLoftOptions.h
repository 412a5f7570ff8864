// dbImpLoftOptions.h
//
// The settings of a loft. Periodic ones are closed, and ruled ones are never periodic; the setters of the public class
// see to it (dbLoftOptions.h).
#pragma once

#include "dbLoftOptions.h"

struct VxDbImpLoftOptions
{
  double draftStart = M_PI_2, draftEnd = M_PI_2;
  double draftStartMag = 0, draftEndMag = 0;
  bool arcLengthParam = false;
  bool noTwist = true;
  bool alignDirection = true;
  bool simplify = true;
  bool closed = false;
  bool periodic = false;   // smooth where the ends meet
  bool solid = false;
  bool ruled = false;
  bool virtualGuide = true;
  VxDbLoftOptions::NormalOption normal = VxDbLoftOptions::kNoNormal;
};
