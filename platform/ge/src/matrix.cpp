/*
 * Implements affine 4x4 matrices, with quaternions and scales that convert to them. Columns 0 to 2
 * hold the images of the axes and column 3 the translation, so in a product the right matrix acts
 * first. Most builders start from the default identity and fill in columns through setCoordSystem
 * or setTranslation, which return the matrix for chaining. Inversion and the checks on the axes
 * work on columns divided by their size, so that scale does not distort them.
 */
#include "geMatrix.h"

#include <algorithm>

#include "gePlane.h"

const VxGeMatrix3d VxGeMatrix3d::kIdentity{};

VxGeMatrix3d VxGeMatrix3d::operator*(const VxGeMatrix3d& right) const
{
  VxGeMatrix3d product;
  for (int row = 0; row < 4; ++row)
  {
    for (int col = 0; col < 4; ++col)
    {
      double sum = 0;
      for (int i = 0; i < 4; ++i)
        sum += entry[row][i] * right.entry[i][col];
      product.entry[row][col] = sum;
    }
  }
  return product;
}

bool VxGeMatrix3d::isEqualTo(const VxGeMatrix3d& matrix, const VxGeTol& tol) const
{
  for (int i = 0; i < 3; ++i)
  {
    if (!column(i).isEqualTo(matrix.column(i), tol))
      return false;
  }
  // The translations are compared as points rather than as vectors, unlike the axes. Of the last
  // row only the corner entry is compared, and exactly.
  return (VxGePoint3d() + translation()).isEqualTo(VxGePoint3d() + matrix.translation(), tol) &&
         entry[3][3] == matrix.entry[3][3];
}

VxGeMatrix3d VxGeMatrix3d::inverse() const
{
  VxGeMatrix3d result;
  // A singular matrix yields sixteen zeros, including the corner entry, which a regular inverse
  // has as 1.
  if (isSingular())
  {
    std::fill(&result.entry[0][0], &result.entry[0][0] + 16, 0.0);
    return result;
  }
  // The rows of the inverse are the cross products of the columns over the determinant. With unit columns neither
  // a tiny nor a huge scale leaves the range of doubles.
  VxGeVector3d unit[3];
  double length[3];
  for (int i = 0; i < 3; ++i)
  {
    length[i] = column(i).length();
    unit[i] = column(i) / length[i];
  }
  const double volume = unit[0].dotProduct(unit[1].crossProduct(unit[2]));
  for (int i = 0; i < 3; ++i)
  {
    // For a uniform scale of 2 with translation (4,0,0), row 0 is (1,0,0) / 1 / 2 = (0.5,0,0), and
    // its translation entry becomes -0.5 * 4 = -2. The last row of the source is not read.
    const VxGeVector3d row = unit[(i + 1) % 3].crossProduct(unit[(i + 2) % 3]) / volume / length[i];
    for (int col = 0; col < 3; ++col)
      result.entry[i][col] = row[col];
    result.entry[i][3] = -row.dotProduct(translation());
  }
  return result;
}

bool VxGeMatrix3d::isSingular(const VxGeTol& tol) const
{
  const VxGeVector3d x = column(0), y = column(1), z = column(2);
  const double lengths[] = {x.length(), y.length(), z.length()};
  // The volume of the unit columns depends only on the angles between them, so a uniform scale of
  // 1e-9 is not singular, while nearly coplanar axes are.
  const double volume = (x / lengths[0]).dotProduct((y / lengths[1]).crossProduct(z / lengths[2]));
  return !(std::fabs(volume) > tol.equalVector());   // also true if a length is zero or not a number
}

double VxGeMatrix3d::det() const
{
  return column(0).dotProduct(column(1).crossProduct(column(2)));
}

bool VxGeMatrix3d::isUniScaledOrtho(const VxGeTol& tol) const
{
  const double size = scale();
  if (!(size > 0) || !std::isfinite(size) || !std::isfinite(translation().length()))
    return false;
  VxGeVector3d axis[3];
  for (int i = 0; i < 3; ++i)
    axis[i] = column(i) / size;
  // The lower limit leaves room for rounding even when the caller passes a zero tolerance.
  const double allowed = std::max(tol.equalVector(), 1e-14);
  for (int i = 0; i < 3; ++i)
  {
    // Going round with (i + 1) % 3 covers the pairs 0-1, 1-2 and 2-0. Handedness is not tested, so
    // a mirrored matrix passes.
    if (!(std::fabs(axis[i].length() - 1) <= allowed) || !(std::fabs(axis[i].dotProduct(axis[(i + 1) % 3])) <= allowed))
      return false;
  }
  return true;
}

VxGeMatrix3d& VxGeMatrix3d::setTranslation(const VxGeVector3d& vector)
{
  for (int i = 0; i < 3; ++i)
    entry[i][3] = vector[i];
  return *this;
}

void VxGeMatrix3d::getCoordSystem(VxGePoint3d& origin, VxGeVector3d& xAxis, VxGeVector3d& yAxis,
                                  VxGeVector3d& zAxis) const
{
  origin = VxGePoint3d() + translation();
  xAxis = column(0);
  yAxis = column(1);
  zAxis = column(2);
}

VxGeMatrix3d& VxGeMatrix3d::setCoordSystem(const VxGePoint3d& origin, const VxGeVector3d& xAxis,
                                           const VxGeVector3d& yAxis, const VxGeVector3d& zAxis)
{
  // Starting from a fresh matrix resets the last row to 0, 0, 0, 1. The axes are stored as given,
  // with any scale or shear.
  VxGeMatrix3d result;
  for (int i = 0; i < 3; ++i)
  {
    result.entry[i][0] = xAxis[i];
    result.entry[i][1] = yAxis[i];
    result.entry[i][2] = zAxis[i];
    result.entry[i][3] = origin[i];
  }
  return *this = result;
}

VxGeMatrix3d VxGeMatrix3d::translation(const VxGeVector3d& vector)
{
  return VxGeMatrix3d().setTranslation(vector);
}

VxGeMatrix3d VxGeMatrix3d::rotation(double angle, const VxGeVector3d& axis, const VxGePoint3d& centre)
{
  VxGeMatrix3d result = VxGeQuaternion(angle, axis).getMatrix();
  // Keeps the centre fixed. For a half turn about z around (1,0,0), the rotation alone takes the
  // centre to (-1,0,0), so the translation is (2,0,0).
  return result.setTranslation(centre.asVector() - result * centre.asVector());
}

VxGeMatrix3d VxGeMatrix3d::scaling(double factor, const VxGePoint3d& centre)
{
  // Factor 3 about x = 2 needs the translation 2 * (1 - 3) = -4, because 3 * 2 - 4 is 2 again.
  return VxGeScale3d(factor, factor, factor).getMatrix().setTranslation(centre.asVector() * (1 - factor));
}

VxGeMatrix3d VxGeMatrix3d::mirroring(const VxGePlane& plane)
{
  // The mirror image of the world's origin is the translation, and the images of the axes are the
  // columns.
  const VxGePoint3d origin = VxGePoint3d().mirror(plane);
  return VxGeMatrix3d().setCoordSystem(origin, VxGeVector3d(1, 0, 0).mirror(plane.normal()),
                                       VxGeVector3d(0, 1, 0).mirror(plane.normal()),
                                       VxGeVector3d(0, 0, 1).mirror(plane.normal()));
}

VxGeMatrix3d VxGeMatrix3d::planeToWorld(const VxGePlane& plane)
{
  VxGePoint3d origin;
  VxGeVector3d axis1, axis2;
  plane.getCoordSystem(origin, axis1, axis2);
  return VxGeMatrix3d().setCoordSystem(origin, axis1, axis2, plane.normal());
}

VxGeMatrix3d& VxGeMatrix3d::setToAlignCoordSys(const VxGePoint3d& fromOrigin, const VxGeVector3d& fromX,
                                               const VxGeVector3d& fromY, const VxGeVector3d& fromZ,
                                               const VxGePoint3d& toOrigin, const VxGeVector3d& toX,
                                               const VxGeVector3d& toY, const VxGeVector3d& toZ)
{
  const VxGeMatrix3d from = VxGeMatrix3d().setCoordSystem(fromOrigin, fromX, fromY, fromZ);
  const VxGeMatrix3d to = VxGeMatrix3d().setCoordSystem(toOrigin, toX, toY, toZ);
  // The inverse turns a world point into coordinates of the first system, and the other matrix
  // places the same coordinates in the second. If the first system is singular, the result is all
  // zeros.
  return *this = to * from.inverse();
}

VxGeQuaternion::VxGeQuaternion(double angle, const VxGeVector3d& axis)
{
  const VxGeVector3d unit = axis.normal();
  // A zero axis defines no rotation, so m_w and m_v then keep their initial values.
  if (unit.lengthSqrd() > 0)
  {
    m_w = std::cos(angle / 2);
    m_v = unit * std::sin(angle / 2);
  }
}

VxGeMatrix3d VxGeQuaternion::getMatrix() const
{
  const auto turned = [&](const VxGeVector3d& v) {
    // Needs a unit quaternion. For a quarter turn about z and v = (1,0,0), side is about
    // (0,1.414,0); the sum is (1,0,0) + (0,1,0) + (-1,0,0) = (0,1,0).
    const VxGeVector3d side = m_v.crossProduct(v) * 2.0;
    return v + side * m_w + m_v.crossProduct(side);
  };
  return VxGeMatrix3d().setCoordSystem(VxGePoint3d(), turned({1, 0, 0}), turned({0, 1, 0}), turned({0, 0, 1}));
}

VxGeScale3d& VxGeScale3d::extractScale(const VxGeMatrix3d& matrix)
{
  VxGePoint3d origin;
  VxGeVector3d x, y, z;
  matrix.getCoordSystem(origin, x, y, z);
  // A mirroring matrix gets three negative factors, because three sign changes flip the
  // handedness: the diagonal 2, 3, -4 gives -2, -3, -4.
  const double sign = matrix.det() < 0 ? -1 : 1;
  return *this = VxGeScale3d(sign * x.length(), sign * y.length(), sign * z.length());
}

VxGeScale3d& VxGeScale3d::removeScale(VxGeMatrix3d& matrix)
{
  extractScale(matrix);
  VxGePoint3d origin;
  VxGeVector3d x, y, z;
  matrix.getCoordSystem(origin, x, y, z);
  const auto without = [](const VxGeVector3d& axis, double factor) { return factor != 0 ? axis / factor : axis; };
  // Dividing by signed factors leaves right-handed unit axes, though a shear remains. A zero axis
  // stays zero. Multiplying the stripped matrix by getMatrix() on its right restores the axes.
  matrix.setCoordSystem(origin, without(x, sx), without(y, sy), without(z, sz));
  return *this;
}

VxGeMatrix3d VxGeScale3d::getMatrix() const
{
  return VxGeMatrix3d().setCoordSystem(VxGePoint3d(), {sx, 0, 0}, {0, sy, 0}, {0, 0, sz});
}

VxGeScale3d VxGeScale3d::inverse() const
{
  // A zero factor stays zero instead of becoming infinite.
  const auto reciprocal = [](double factor) { return factor != 0 ? 1 / factor : 0.0; };
  return VxGeScale3d(reciprocal(sx), reciprocal(sy), reciprocal(sz));
}
