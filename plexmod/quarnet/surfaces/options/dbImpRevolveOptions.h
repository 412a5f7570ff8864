// dbImpRevolveOptions.h
//
// How a profile is turned about an axis.
#pragma once

#include "dbRevolveOptions.h"

class VxDbFields;

// What the check of a profile finds.
struct RevolveProfileShape
{
  bool isClosed = false;
  bool endsOnAxis = false;   // of an open profile, which the axis closes
  bool isPlanar = false;
};

struct VxDbImpRevolveOptions
{
  double draftAngle = 0, startDraftDist = 0, endDraftDist = 0, twistAngle = 0;   // kept for their callers
  bool solid = false;
  bool closeToAxis = false;

  // InvalidInput for what cannot be turned about the axis, with a message when asked for.
  static Velt::ErrorStatus checkRevolveCurve(const VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                             const VxGeVector3d& axis, RevolveProfileShape& shape,
                                             bool displayErrorMessages);

  void listFields(VxDbFields& fields);   // within the record of what was made
};
