// curveMeasure.h
//
// Measurements that several kinds of curves share.
#pragma once

#include "geCurveBase.h"

namespace vxge {
// A curve whose ends are no farther apart than this is closed, so its parameter may continue beyond the end. The
// kernel's curves close no more exactly.
constexpr VxGeTol kJointTolerance(1e-6);

// Arc length by quadrature, between two parameters of a stretch on which the curve is smooth.
double smoothLength(const VxGeCurve3d& curve, double from, double to, double tol);

// Returns the plane of points that all lie in one. For points on a line it is any plane through the line.
bool planeThrough(const VxGePoint3dArray& points, double tol, VxGePlane& plane);
}   // namespace vxge
