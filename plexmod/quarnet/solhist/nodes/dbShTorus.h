// dbShTorus.h
//
// A torus around the node's z axis. A negative major radius is the lemon that a circle across the axis turns into.
#pragma once

#include "dbShPrimitive.h"

class VxDbImpShTorus;

class QUARNET_API VxDbShTorus : public VxDbShPrimitive
{
  QUARNET_CLASS_WITH_IMP(VxDbShTorus, VxDbShPrimitive, VxDbImpShTorus)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  double majorRadius() const;   // from the centre to the middle of the tube
  Velt::ErrorStatus setMajorRadius(double radius);
  double minorRadius() const;   // of the tube
  Velt::ErrorStatus setMinorRadius(double radius);
};
