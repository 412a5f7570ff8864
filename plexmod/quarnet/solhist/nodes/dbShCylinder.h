// dbShCylinder.h
//
// A cylinder over a circle or an ellipse, with its centre at the node's origin and its axis along the node's z axis. The top of a
// cone has its own size, down to a point, but the proportions of the base.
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
  Velt::ErrorStatus setXRadius(double radius);   // a cylinder also gets this radius at the top
  double yRadius() const;
  Velt::ErrorStatus setYRadius(double radius);
  bool isCylindrical() const;
  bool isElliptical() const;
  // True for an elliptical base, and for a circular one that palettes are to show with two radii. Copies keep this
  // setting, drawings do not.
  bool isShownElliptical() const;
  Velt::ErrorStatus setShownElliptical(bool elliptical);
  // If both radii are the same, setMajorRadius changes the one along y, and setMinorRadius the one along x.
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
  Velt::ErrorStatus setBaseRadius(double radius);   // makes the base a circle
  double topXRadius() const;
  Velt::ErrorStatus setTopXRadius(double radius);
  // Radii of the top, in the directions of the major and minor radius of the base.
  double topMajorRadius() const;
  Velt::ErrorStatus setTopMajorRadius(double radius);
  double topMinorRadius() const;
  Velt::ErrorStatus setTopMinorRadius(double radius);
};
