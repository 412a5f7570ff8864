// Short functions that make the curves for these tests.
#pragma once

#include <gtest/gtest.h>

#include <memory>

#include "geCurve.h"
#include "geEntities.h"
#include "geMatrix.h"

namespace shapes {
// Builds the curves that the tests use as shared pointers, so that tables can hold them and reuse
// them. The makers work in the plane z = 0 unless points say otherwise, and the functions that
// take a curve copy or approximate it and leave it unchanged.
constexpr double kPi = 3.14159265358979323846;
using Curve = std::shared_ptr<VxGeCurve3d>;

inline VxGePoint3dArray pointsOf(std::initializer_list<VxGePoint3d> list)
{
  VxGePoint3dArray points;
  for (const VxGePoint3d& point : list)
    points.append(point);
  return points;
}

inline Curve seg(const VxGePoint3d& p, const VxGePoint3d& q)
{
  return std::make_shared<VxGeLineSeg3d>(p, q);
}
// Angles count counterclockwise from the x axis.
inline Curve arc(const VxGePoint3d& centre, double radius, double start = 0, double end = 2 * kPi)
{
  return std::make_shared<VxGeCircArc3d>(centre, VxGeVector3d(0, 0, 1), VxGeVector3d(1, 0, 0), radius, start, end);
}
inline Curve ellipse(double a, double b, double start = 0, double end = 2 * kPi)
{
  return std::make_shared<VxGeEllipArc3d>(VxGePoint3d(), VxGeVector3d(1, 0, 0), VxGeVector3d(0, 1, 0), a, b, start,
                                          end);
}
// A polyline, closed if the last point repeats the first.
inline Curve chain(std::initializer_list<VxGePoint3d> points)
{
  return std::make_shared<VxGeCompositeCurve3d>(pointsOf(points));
}
inline Curve chainOf(std::initializer_list<Curve> curves)
{
  VxArray<VxGeCurve3d*> pieces;
  VxArray<int> flags;
  for (const Curve& curve : curves)
  {
    // The composite curve takes over what has flag 1, so it gets copies and not the shared curves.
    pieces.append(curve->copy());
    flags.append(1);
  }
  return std::make_shared<VxGeCompositeCurve3d>(pieces, flags);
}
inline Curve spline(const Curve& curve)
{
  return std::make_shared<VxGeNurbCurve3d>(*curve, 1e-9);
}
inline Curve bezier(std::initializer_list<VxGePoint3d> points)
{
  VxGeKnotVector knots;
  // n points get n zeros and n ones, which with degree n - 1 is a single Bezier piece: four points
  // give 0 0 0 0 1 1 1 1.
  for (size_t i = 0; i < 2 * points.size(); ++i)
    knots.append(i < points.size() ? 0 : 1);
  return std::make_shared<VxGeNurbCurve3d>(static_cast<int>(points.size()) - 1, knots, pointsOf(points));
}
inline Curve moved(const Curve& curve, const VxGeMatrix3d& matrix)
{
  Curve result(curve->copy());
  // Reports a refused transformation but still returns the copy.
  EXPECT_TRUE(result->transformBy(matrix));
  return result;
}
}   // namespace shapes
