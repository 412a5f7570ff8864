// dbShPyramid.h
//
// A pyramid or a truncated pyramid over a regular polygon. The middle of its axis is at the node's origin.
#pragma once

#include "dbShPrimitive.h"

class VxDbImpShPyramid;

class QUARNET_API VxDbShPyramid : public VxDbShPrimitive
{
  QUARNET_CLASS_WITH_IMP(VxDbShPyramid, VxDbShPrimitive, VxDbImpShPyramid)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  double height() const;
  Velt::ErrorStatus setHeight(double height);
  int sides() const;
  Velt::ErrorStatus setSides(int sides);
  double radius() const;   // to the corners
  Velt::ErrorStatus setRadius(double radius);
  double topRadius() const;
  Velt::ErrorStatus setTopRadius(double radius);
};
