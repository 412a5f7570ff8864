// geMatrix.h
//
// Transformations of space. A matrix acts on column vectors (`M * p`), its translation is in column 3, and it is saved
// row by row. All matrices are affine: the last row is 0 0 0 1. The only exception is the zero matrix, which is
// returned as the inverse of a singular matrix and is itself singular.
#pragma once

#include "geBase.h"

class VxGeMatrix3d
{
public:
  static const VxGeMatrix3d kIdentity;

  double entry[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

  double operator()(int row, int column) const { return entry[row][column]; }
  double& operator()(int row, int column) { return entry[row][column]; }

  VxGeMatrix3d operator*(const VxGeMatrix3d& right) const;
  VxGeMatrix3d& preMultBy(const VxGeMatrix3d& left) { return *this = left * *this; }
  VxGeMatrix3d& postMultBy(const VxGeMatrix3d& right) { return *this = *this * right; }
  bool isEqualTo(const VxGeMatrix3d& matrix, const VxGeTol& tol = VxGeContext::gTol) const;
  bool operator==(const VxGeMatrix3d& matrix) const { return isEqualTo(matrix); }
  bool operator!=(const VxGeMatrix3d& matrix) const { return !isEqualTo(matrix); }

  VxGeMatrix3d inverse() const;   // the zero matrix when `isSingular`
  // True if the matrix flattens space. Only the directions of its axes are compared, so a small scale does not make it
  // singular.
  bool isSingular(const VxGeTol& tol = VxGeContext::gTol) const;
  double det() const;   // negative for mirrorings
  // True if the matrix only rotates, mirrors, moves and scales all directions equally, so that circles stay circles.
  bool isUniScaledOrtho(const VxGeTol& tol = VxGeContext::gTol) const;
  double scale() const { return column(0).length(); }

  VxGeVector3d translation() const { return column(3); }
  VxGeMatrix3d& setTranslation(const VxGeVector3d& vector);
  // The columns as they stand: neither normalised nor made orthogonal.
  void getCoordSystem(VxGePoint3d& origin, VxGeVector3d& xAxis, VxGeVector3d& yAxis, VxGeVector3d& zAxis) const;
  VxGeMatrix3d& setCoordSystem(const VxGePoint3d& origin, const VxGeVector3d& xAxis, const VxGeVector3d& yAxis,
                               const VxGeVector3d& zAxis);

  static VxGeMatrix3d translation(const VxGeVector3d& vector);
  static VxGeMatrix3d rotation(double angle, const VxGeVector3d& axis,
                               const VxGePoint3d& centre = VxGePoint3d::kOrigin);   // identity for a zero axis
  static VxGeMatrix3d scaling(double factor, const VxGePoint3d& centre = VxGePoint3d::kOrigin);
  static VxGeMatrix3d mirroring(const VxGePlane& plane);
  static VxGeMatrix3d planeToWorld(const VxGePlane& plane);   // its columns are the plane's axes, normal and origin

  VxGeMatrix3d& setToIdentity() { return *this = VxGeMatrix3d(); }
  VxGeMatrix3d& setToTranslation(const VxGeVector3d& vector) { return *this = translation(vector); }
  VxGeMatrix3d& setToRotation(double angle, const VxGeVector3d& axis, const VxGePoint3d& centre = VxGePoint3d::kOrigin)
  {
    return *this = rotation(angle, axis, centre);
  }
  VxGeMatrix3d& setToScaling(double factor, const VxGePoint3d& centre = VxGePoint3d::kOrigin)
  {
    return *this = scaling(factor, centre);
  }
  // Carries the first coordinate system to the second.
  VxGeMatrix3d& setToAlignCoordSys(const VxGePoint3d& fromOrigin, const VxGeVector3d& fromX, const VxGeVector3d& fromY,
                                   const VxGeVector3d& fromZ, const VxGePoint3d& toOrigin, const VxGeVector3d& toX,
                                   const VxGeVector3d& toY, const VxGeVector3d& toZ);

private:
  VxGeVector3d column(int i) const { return {entry[0][i], entry[1][i], entry[2][i]}; }
};

inline VxGePoint3d operator*(const VxGeMatrix3d& m, const VxGePoint3d& p)
{
  const auto& e = m.entry;
  return {e[0][0] * p.x + e[0][1] * p.y + e[0][2] * p.z + e[0][3],
          e[1][0] * p.x + e[1][1] * p.y + e[1][2] * p.z + e[1][3],
          e[2][0] * p.x + e[2][1] * p.y + e[2][2] * p.z + e[2][3]};
}

inline VxGeVector3d operator*(const VxGeMatrix3d& m, const VxGeVector3d& v)
{
  const auto& e = m.entry;
  return {e[0][0] * v.x + e[0][1] * v.y + e[0][2] * v.z, e[1][0] * v.x + e[1][1] * v.y + e[1][2] * v.z,
          e[2][0] * v.x + e[2][1] * v.y + e[2][2] * v.z};
}

// A rotation. The axis may have any length; a zero axis gives no rotation.
class VxGeQuaternion
{
public:
  VxGeQuaternion() = default;
  VxGeQuaternion(double angle, const VxGeVector3d& axis);
  VxGeMatrix3d getMatrix() const;

private:
  double m_w = 1.0;
  VxGeVector3d m_v;
};

// The scale factors along the three axes of a matrix. If the matrix mirrors, all three are negative, so that the matrix
// without them is a proper rotation.
class VxGeScale3d
{
public:
  double sx = 1.0;
  double sy = 1.0;
  double sz = 1.0;

  explicit VxGeScale3d(double x = 1.0, double y = 1.0, double z = 1.0) : sx(x), sy(y), sz(z) {}

  VxGeScale3d& extractScale(const VxGeMatrix3d& matrix);
  // Extracts the factors and removes them from the matrix. An axis of length zero stays as it is.
  VxGeScale3d& removeScale(VxGeMatrix3d& matrix);
  VxGeMatrix3d getMatrix() const;
  VxGeScale3d inverse() const;   // 0 for a factor of 0
};
