// dbShWedge.h
//
// The half of a box around the node's origin that lies below the plane from its upper edge at -x to its lower edge at
// +x.
#pragma once

#include "dbShPrimitive.h"

class VxDbImpShWedge;

class QUARNET_API VxDbShWedge : public VxDbShPrimitive
{
  QUARNET_CLASS_WITH_IMP(VxDbShWedge, VxDbShPrimitive, VxDbImpShWedge)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  double xLength() const;
  Velt::ErrorStatus setXLength(double length);
  double yLength() const;
  Velt::ErrorStatus setYLength(double length);
  double zLength() const;
  Velt::ErrorStatus setZLength(double length);
};
