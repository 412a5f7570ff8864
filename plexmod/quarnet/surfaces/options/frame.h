// frame.h
//
// A coordinate system taken apart: a place and its three axes.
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
  static Frame ofUser();   // what the user works in; the world's outside a drawing

  VxGeMatrix3d matrix() const
  {
    VxGeMatrix3d made;
    made.setCoordSystem(origin, x, y, z);
    return made;
  }
  // Carries this one to the other.
  VxGeMatrix3d moveTo(const Frame& to) const
  {
    return VxGeMatrix3d().setToAlignCoordSys(origin, x, y, z, to.origin, to.x, to.y, to.z);
  }
};
