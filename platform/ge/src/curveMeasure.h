// curveMeasure.h
//
// Measurements that several kinds of curves share.
#pragma once

#include "geCurveBase.h"

namespace vxge {
// Ends no farther apart than this make a curve closed, so that its parameter may continue beyond the joint: the
// kernel's curves close no better.
constexpr VxGeTol kJointTolerance(1e-6);

// Arc length by quadrature, between two parameters of a stretch on which the curve is smooth.
double smoothLength(const VxGeCurve3d& curve, double from, double to, double tol);

// The plane of points that all keep to one. Points on a line have one, too: some plane through the line.
bool planeThrough(const VxGePoint3dArray& points, double tol, VxGePlane& plane);
}   // namespace vxge
