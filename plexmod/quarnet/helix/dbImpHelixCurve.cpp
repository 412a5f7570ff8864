// The operations that a helix has as a curve. A helix that is moved, cut or reversed remains a helix.

#include "dbImpHelix.h"
#include "geMatrix.h"
#include "hostHelpers.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

constexpr int kCenterSnap = 3;

// Returns the factor by which the matrix scales lengths. Ignores rounding errors of rotations, which would otherwise push a helix
// with 500 turns over the limit.
double scaleOf(const VxGeMatrix3d& matrix)
{
  const double scale = xformDbl(matrix, 1.0);
  return std::fabs(scale - 1.0) < 1e-12 ? 1.0 : scale;
}

void applyTo(VxDbHelixData& data, const VxGeMatrix3d& matrix)
{
  data.lastDirection = matrix * data.startDirection();
  data.axisPoint = matrix * data.axisPoint;
  data.startPoint = matrix * data.startPoint;
  data.axisVector = (matrix * data.axisVector).normal();
  data.topRadius *= scaleOf(matrix);
  if (matrix.det() < 0.0)
    data.twist = !data.twist;
}

}   // namespace

ErrorStatus VxDbImpHelix::transformBy(const VxGeMatrix3d& matrix)
{
  if (associativePersistenceIsOff())
  {
    const ErrorStatus status = VxDbImpSpline::transformBy(matrix);   // moves the curve itself, by any matrix
    if (status)
      return status;
    applyTo(m_data, matrix);
    m_data.turnHeight *= scaleOf(matrix);
    return Velt::Ok;
  }
  VxDbHelixData changed = edited();
  if (!matrix.isUniScaledOrtho())
    return Velt::NotApplicable;
  applyTo(changed, matrix);
  // Scale turn height or turns according to the constraint, as setHeight does. A flat helix keeps its turns.
  if (changed.turnHeightFollows())
    changed.turnHeight *= scaleOf(matrix);
  else if (changed.turnsFollowHeight() && std::fabs(changed.turnHeight) > m_tolerance)
    changed.turns *= scaleOf(matrix);
  if (changed.turns != turns() && !changed.hasUsableTurns())
    return Velt::InvalidInput;
  if (const ErrorStatus status = apply(changed))
    return status;
  setFlags(kTransformed);
  return xData() ? xDataTransformBy(matrix) : Velt::Ok;
}

ErrorStatus VxDbImpHelix::explode(VxDbVoidPtrArray& entities)
{
  VxDbSpline* const spline = makeSplineCopy();
  if (!spline)
    return Velt::KernelFailure;
  entities.append(spline);
  return Velt::Ok;
}

// --- cutting

ErrorStatus VxDbImpHelix::getSplitCurves(const VxGePoint3dArray& points, VxDbVoidPtrArray& curves)
{
  VxArray<double> params;
  for (const VxGePoint3d& point : points)
  {
    double param = NAN;
    const ErrorStatus status = static_cast<VxDbHelix*>(self())->getParamAtPoint(point, param);
    if (std::isnan(param))
      return status ? status : Velt::InvalidInput;
    params.append(param);   // for a point beside the curve, the parameter of the nearest point on it
  }
  return getSplitCurves(params, curves);
}

ErrorStatus VxDbImpHelix::getSplitCurves(const VxArray<double>& params, VxDbVoidPtrArray& curves)
{
  if (isCurvePtrNull())
    return Velt::NotApplicable;
  VxArray<double> cuts;
  VxGeHelix helix;
  if (!getCuts(params, cuts))
    return Velt::InvalidInput;
  if (const ErrorStatus status = getExactHelix(helix))
    return status;

  // Returns where a cut lies on the exact helix, from 0 to 1. A curve that was saved by another program may have a different
  // parametrisation, so this is computed from the height of the point, unless the helix is flat.
  const auto fractionAt = [&](double param) {
    const double rise = height();
    if (std::fabs(rise) <= m_tolerance)
      return (param - cuts.first()) / (cuts.last() - cuts.first());
    const double reached = (curve()->evalPoint(param) - axisPoint()).dotProduct(axisVector());
    return std::min(std::max(reached / rise, 0.0), 1.0);
  };

  std::vector<std::unique_ptr<VxDbHelix>> pieces;
  for (int i = 0; i + 1 < cuts.length(); ++i)
  {
    const double from = i == 0 ? 0.0 : fractionAt(cuts[i]);
    const double to = i + 2 == cuts.length() ? 1.0 : fractionAt(cuts[i + 1]);
    VxDbHelixData part = m_data;
    part.axisPoint += axisVector() * (height() * from);
    part.startPoint = helix.evalPoint(from);
    part.topRadius = baseRadius() + (topRadius() - baseRadius()) * to;
    part.turns = turns() * (to - from);

    pieces.emplace_back(VxDbHelix::cast(self()->clone()));
    if (!pieces.back())
      return Velt::OutOfMemory;
    if (const ErrorStatus status = pieces.back()->imp()->apply(part))
      return status;
  }
  for (auto& piece : pieces)
    curves.append(piece.release());
  return Velt::Ok;
}

// --- the rest

ErrorStatus VxDbImpHelix::reverseCurve()
{
  VxDbHelixData changed = edited();
  VxGePoint3d end;
  if (isCurvePtrNull() || !curve()->hasEndPoint(end))
    return Velt::NotApplicable;
  if (const ErrorStatus status = VxDbImpSpline::reverseCurve())
    return status;
  changed.lastDirection = changed.startDirection().rotateBy(changed.angle(), changed.axisVector);
  changed.axisPoint = m_data.topCenter();
  changed.startPoint = end;
  changed.topRadius = baseRadius();
  changed.axisVector.negate();
  m_data = changed;
  return Velt::Ok;
}

ErrorStatus VxDbImpHelix::intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                        const VxGePlane* projectionPlane, Int64 thisMarker, Int64 otherMarker)
{
  if (other != self() || projectionPlane)
    return VxDbImpSpline::intersectWith(other, type, points, projectionPlane, thisMarker, otherMarker);
  points.removeAll();   // a helix never meets itself
  return Velt::Ok;
}

ErrorStatus VxDbImpHelix::getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick, const VxGePoint3d& last,
                                         const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                         const VxGeMatrix3d& insertion)
{
  const ErrorStatus status = VxDbImpSpline::getOsnapPoints(mode, marker, pick, last, view, points, geomIds, insertion);
  if (status || mode != kCenterSnap)
    return status;
  points.append(insertion * axisPoint());
  points.append(insertion * m_data.topCenter());
  return Velt::Ok;
}
