// dbShTorus.h
//
// A torus around the node's z axis. With a negative major radius it is a lemon: the inner part of a torus whose tube
// reaches beyond the axis.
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
