// dbImpRevolveOptions.h
//
// The data of VxDbRevolveOptions, and the check of a profile for a revolution.
#pragma once

#include "dbRevolveOptions.h"

class VxDbFields;

// What the check of a profile finds.
struct RevolveProfileShape
{
  bool isClosed = false;
  bool endsOnAxis = false;   // true for an open profile that the axis closes
  bool isPlanar = false;
};

struct VxDbImpRevolveOptions
{
  // These have no effect on the shape. They are only stored.
  double draftAngle = 0, startDraftDist = 0, endDraftDist = 0, twistAngle = 0;
  bool solid = false;
  bool closeToAxis = false;

  // InvalidInput, with a message if displayErrorMessages is set, if the profile cannot be revolved about the axis.
  static Velt::ErrorStatus checkRevolveCurve(const VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                             const VxGeVector3d& axis, RevolveProfileShape& shape,
                                             bool displayErrorMessages);

  void listFields(VxDbFields& fields);   // within the record of the owner
};
