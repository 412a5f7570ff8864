// frame.h
//
// A coordinate system as a value: its origin and its three axes.
#pragma once

#include "geMatrix.h"

struct Frame
{
  VxGePoint3d origin;
  VxGeVector3d x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};

  Frame() = default;
  explicit Frame(const VxGeMatrix3d& matrix) { matrix.getCoordSystem(origin, x, y, z); }
  Frame(const VxGePoint3d& place, const VxGeVector3d& xAxis, const VxGeVector3d& zAxis)
    : origin(place), x(xAxis), y(zAxis.crossProduct(xAxis)), z(zAxis)
  {}
  static Frame ofUser();   // the user's coordinate system, or that of the world if there is no drawing

  VxGeMatrix3d matrix() const
  {
    VxGeMatrix3d made;
    made.setCoordSystem(origin, x, y, z);
    return made;
  }
  // Returns the transformation from this coordinate system to another.
  VxGeMatrix3d moveTo(const Frame& to) const
  {
    return VxGeMatrix3d().setToAlignCoordSys(origin, x, y, z, to.origin, to.x, to.y, to.z);
  }
};
