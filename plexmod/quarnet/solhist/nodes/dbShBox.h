// dbShBox.h
//
// A box around the node's origin, its edges along the node's axes. Setters accept any number; sizes are checked when the history is
// evaluated.
#pragma once

#include "dbShPrimitive.h"

class VxDbImpShBox;

class QUARNET_API VxDbShBox : public VxDbShPrimitive
{
  QUARNET_CLASS_WITH_IMP(VxDbShBox, VxDbShPrimitive, VxDbImpShBox)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  double length() const;   // along x
  Velt::ErrorStatus setLength(double length);
  double width() const;   // along y
  Velt::ErrorStatus setWidth(double width);
  double height() const;   // along z
  Velt::ErrorStatus setHeight(double height);
};
