// Places along a curve that are close enough to tell what it does. A spline may do something else in each of its spans,
// so a fixed number for a whole curve is never enough.
#pragma once

#include <Adaptor3d_Curve.hxx>

#include <vector>

namespace kel {

// Rising parameters from the curve's start to its end: those where its spans meet, and between them so many that each
// span is divided into `steps` even pieces. A straight line has only its ends.
std::vector<double> alongSpans(const Adaptor3d_Curve& curve, int steps);

}   // namespace kel
