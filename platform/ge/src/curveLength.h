// curveLength.h
//
// Arc length by quadrature, for every curve without a formula.
#pragma once

#include "geCurveBase.h"

namespace vxge
{
// Between two parameters of a stretch on which the curve is smooth.
double smoothLength(const VxGeCurve3d& curve, double from, double to, double tol);
} // namespace vxge
