// dbShCylinder.h
//
// A cylinder over a circle or an ellipse, its axis along the node's z axis, its middle at the node's origin. A cone has a
// top of its own, similar to the base, down to a point.
#pragma once

#include "dbShPrimitive.h"

class VxDbImpShCone;
class VxDbImpShCylinder;

class QUARNET_API VxDbShCylinder : public VxDbShPrimitive
{
  QUARNET_CLASS_WITH_IMP(VxDbShCylinder, VxDbShPrimitive, VxDbImpShCylinder)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  double height() const;
  Velt::ErrorStatus setHeight(double height);
  double xRadius() const;
  Velt::ErrorStatus setXRadius(double radius);   // of a cylinder also at the top
  double yRadius() const;
  Velt::ErrorStatus setYRadius(double radius);
  bool isCylindrical() const;
  bool isElliptical() const;
  // Also while the radii are still the same, for somebody who is about to give it two. Not filed.
  bool isShownElliptical() const;
  Velt::ErrorStatus setShownElliptical(bool elliptical);
  // Of a circular base, the major radius is the one along y.
  double majorRadius() const;
  Velt::ErrorStatus setMajorRadius(double radius);
  double minorRadius() const;
  Velt::ErrorStatus setMinorRadius(double radius);
};

class QUARNET_API VxDbShCone : public VxDbShCylinder
{
  QUARNET_CLASS_WITH_IMP(VxDbShCone, VxDbShCylinder, VxDbImpShCone)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  double baseRadius() const;
  Velt::ErrorStatus setBaseRadius(double radius);   // which makes the base a circle
  double topXRadius() const;
  Velt::ErrorStatus setTopXRadius(double radius);
  // At the top, along the axes of the base's major and minor radius.
  double topMajorRadius() const;
  Velt::ErrorStatus setTopMajorRadius(double radius);
  double topMinorRadius() const;
  Velt::ErrorStatus setTopMinorRadius(double radius);
};
