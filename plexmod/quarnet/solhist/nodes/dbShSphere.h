// dbShSphere.h
//
// A sphere around the node's origin.
#pragma once

#include "dbShPrimitive.h"

class VxDbImpShSphere;

class QUARNET_API VxDbShSphere : public VxDbShPrimitive
{
  QUARNET_CLASS_WITH_IMP(VxDbShSphere, VxDbShPrimitive, VxDbImpShSphere)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  // Both accessors come from one QUARNET_FIELD line and work on the m_radius that build passes to
  // the modeler.
  double radius() const;
  Velt::ErrorStatus setRadius(double radius);
};
