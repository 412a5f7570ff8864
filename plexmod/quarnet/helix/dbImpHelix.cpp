/*
 * Keeps the parameters of a helix consistent and derives its spline from them. Setters that affect
 * the geometry take a copy from edited, adjust it and hand it to apply, which stores it, rebuilds
 * an existing curve and restores the old parameters if that fails. rebuildCurve asks the kernel
 * for the exact helix and approximates it by a NURBS curve. Between beginCreateHelixScope and
 * endCreateHelixScope, rebuilding is put off so that several changes cost one rebuild.
 */
#include "dbImpHelix.h"

#include "geMatrix.h"
#include "gePlane.h"
#include "kelEntities.h"
#include "kernel/gatewayGeometry.h"
#include "kernel/kernelRuntime.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

// Defines the tolerance of the curve: the largest distance between a circle with the larger radius and a regular
// polygon inside it with this many sides.
constexpr double kPolygonSides = 55.0;

// One test of the sum is enough, because infinity and NaN survive addition, and opposite
// infinities give NaN. Finite values whose sum overflows are refused too.
bool isFinite(const VxDbHelixData& data)
{
  const VxGeVector3d all = data.axisPoint.asVector() + data.startPoint.asVector() + data.axisVector;
  return std::isfinite(all.x + all.y + all.z + data.topRadius + data.height());
}

}   // namespace

// Describes the same curve with the axis reversed. The twist has to change as well, because a
// rotation looks opposite from the other end: a turn height of -2 along Z, counter-clockwise,
// becomes 2 along -Z, clockwise.
void VxDbHelixData::makeTurnHeightPositive()
{
  if (!(turnHeight < 0.0))
    return;
  turnHeight = -turnHeight;
  axisVector.negate();
  twist = !twist;
}

// With a base radius of 0, the two points give no direction. The remembered one is then made
// perpendicular to the present axis, and an arbitrary perpendicular serves if nothing is left of
// it.
VxGeVector3d VxDbHelixData::startDirection() const
{
  if (startPoint != axisPoint)
    return (startPoint - axisPoint).normal();
  const VxGeVector3d last = lastDirection.orthoProject(axisVector);
  return last.isZeroLength() ? axisVector.perpVector() : last.normal();
}

// Tells whether the points and the axis alone lead to the start direction, without lastDirection.
bool VxDbHelixData::definesStartDirection() const
{
  return startPoint != axisPoint || startDirection().isEqualTo(axisVector.perpVector());
}

// With the axis along Z through the origin, a start point (3, 0, 2) becomes (3, 0, 0). A point
// already on the plane is left alone, so it gathers no rounding errors.
void VxDbHelixData::moveStartToBasePlane()
{
  const VxGePlane base(axisPoint, axisVector);
  if (!base.isOn(startPoint))
    startPoint = startPoint.orthoProject(base);
}

VxDbImpHelix::VxDbImpHelix(VxDbEntity* self) : VxDbImpSpline(self)
{
  kernelReady();   // otherwise resabs would return a default and not the kernel's resolution
  m_tolerance = VxDbKel::resabs();
}

// --- changes

VxDbHelixData VxDbImpHelix::edited()
{
  beginChange();
  // Remembers the direction while it can still be derived. After setBaseRadius(0), a later
  // setBaseRadius(5) can then put the start point back on the same side.
  if (m_data.startPoint != m_data.axisPoint)
    m_data.lastDirection = m_data.startDirection();
  return m_data;
}

ErrorStatus VxDbImpHelix::apply(const VxDbHelixData& changed)
{
  if (!isFinite(changed))
    return Velt::InvalidInput;
  const VxDbHelixData before = m_data;
  // rebuildCurve reads m_data, so the new values must be in place before the call. In an open
  // scope it returns Ok at once, and endCreateHelixScope reports the real result.
  m_data = changed;
  const ErrorStatus status = isCurvePtrNull() ? Velt::Ok : rebuildCurve();
  if (status)
    m_data = before;
  return status;
}

ErrorStatus VxDbImpHelix::setAxisPoint(const VxGePoint3d& point, bool moveStartPoint)
{
  VxDbHelixData changed = edited();
  // Must precede the new axis point, since the shift is measured from the old one.
  if (moveStartPoint)
    changed.startPoint += point - changed.axisPoint;
  changed.axisPoint = point;
  changed.moveStartToBasePlane();
  return apply(changed);
}

ErrorStatus VxDbImpHelix::setStartPoint(const VxGePoint3d& point)
{
  VxDbHelixData changed = edited();
  changed.startPoint = point;
  changed.moveStartToBasePlane();
  return apply(changed);
}

ErrorStatus VxDbImpHelix::setAxisVector(const VxGeVector3d& vector)
{
  VxDbHelixData changed = edited();
  // Written as a negation so that NaN is refused as well.
  if (!(vector.length() >= m_tolerance))
    return Velt::InvalidInput;
  changed.axisVector = vector.normal();
  changed.moveStartToBasePlane();
  return apply(changed);
}

ErrorStatus VxDbImpHelix::setHeight(double height)
{
  VxDbHelixData changed = edited();
  changed.makeTurnHeightPositive();
  const double size = std::fabs(height);
  // With a turn height of 2 and 5 turns, a height of 20 gives 10 turns here, or a turn height of 4
  // in the other case. The lower limit prevents a division by zero.
  if (changed.turnsFollowHeight())
    changed.turns = size / std::max(changed.turnHeight, m_tolerance);
  else if (changed.turnHeightFollows())
    changed.turnHeight = size / std::max(changed.turns, m_tolerance);
  if (!changed.hasUsableTurns())
    return Velt::InvalidInput;
  // The twist stays, unlike in makeTurnHeightPositive, so the helix keeps its handedness and rises
  // to the other side.
  if (height < 0.0)
    changed.axisVector.negate();
  return apply(changed);
}

ErrorStatus VxDbImpHelix::setBaseRadius(double radius)
{
  VxDbHelixData changed = edited();
  if (!(radius >= 0.0))
    return Velt::InvalidInput;
  changed.startPoint = changed.axisPoint + changed.startDirection() * radius;
  return apply(changed);
}

ErrorStatus VxDbImpHelix::setTopRadius(double radius)
{
  VxDbHelixData changed = edited();
  if (!(radius >= 0.0))
    return Velt::InvalidInput;
  changed.topRadius = radius;
  return apply(changed);
}

ErrorStatus VxDbImpHelix::setTurns(double turns)
{
  VxDbHelixData changed = edited();
  changed.makeTurnHeightPositive();
  if (changed.turnHeightFollows() && turns > m_tolerance)
    changed.turnHeight = changed.height() / turns;
  // Set after the turn height, because height() has to give the old height above. For a height of
  // 20, going from 5 to 10 turns halves the turn height from 4 to 2.
  changed.turns = turns;
  return changed.hasUsableTurns() ? apply(changed) : Velt::InvalidInput;
}

ErrorStatus VxDbImpHelix::setTurnHeight(double height)
{
  VxDbHelixData changed = edited();
  if (!(height >= 0.0))
    return Velt::InvalidInput;
  changed.makeTurnHeightPositive();
  if (changed.turnsFollowTurnHeight())
    changed.turns = changed.height() / std::max(height, m_tolerance);
  changed.turnHeight = height;
  return changed.hasUsableTurns() ? apply(changed) : Velt::InvalidInput;
}

ErrorStatus VxDbImpHelix::setTwist(bool twist)
{
  VxDbHelixData changed = edited();
  changed.twist = twist;
  return apply(changed);
}

ErrorStatus VxDbImpHelix::setConstrain(VxDbHelix::ConstrainType constrain)
{
  if (constrain > VxDbHelix::kHeight)
    return Velt::InvalidInput;
  // Bypasses apply, as the choice affects later setters and not the present curve.
  beginChange();
  m_data.constrain = constrain;
  return Velt::Ok;
}

// --- what follows from the parameters

double VxDbImpHelix::turnSlope() const
{
  const double rise = std::fabs(height()) > m_tolerance ? height() : m_tolerance;
  return std::atan((topRadius() - baseRadius()) / rise);
}

double VxDbImpHelix::totalLength() const
{
  VxGeHelix helix;
  VxGeInterval interval;
  if (getExactHelix(helix) || !helix.getInterval(interval))
    return 0.0;
  return helix.length(interval.lowerBound(), interval.upperBound());
}

ErrorStatus VxDbImpHelix::getExactHelix(VxGeHelix& helix) const
{
  if (!isFinite(m_data) || !m_data.hasUsableTurns() || !kernelReady())
    return Velt::KernelFailure;
  VxModeler::HelixParams params;
  params.axisPoint = m_data.axisPoint;
  params.startPoint = m_data.startPoint;
  params.axisVector = m_data.axisVector;
  params.height = height();
  params.topRadius = m_data.topRadius;
  params.turns = m_data.turns;
  params.twist = m_data.twist;
  if (VxModeler::KelUtils::getGelibHelix(params, helix))
    return Velt::KernelFailure;
  // Without a start radius the kernel is given no direction, so its helix is turned about the axis
  // from the default perpendicular to the start direction.
  if (m_data.startPoint == m_data.axisPoint)
  {
    const double turned = m_data.axisVector.perpVector().angleTo(m_data.startDirection(), m_data.axisVector);
    helix.transformBy(VxGeMatrix3d::rotation(turned, m_data.axisVector, m_data.axisPoint));
  }
  return Velt::Ok;
}

double VxDbImpHelix::curveTolerance() const
{
  // About 0.0016 times the larger radius, so 0.16 for a radius of 100.
  return std::max(baseRadius(), topRadius()) * (1.0 - std::cos(M_PI / kPolygonSides));
}

ErrorStatus VxDbImpHelix::getHelixOfCurve(VxGeHelix& helix) const
{
  constexpr int kPlaces = 16;
  VxGeInterval interval;
  if (const ErrorStatus status = getExactHelix(helix))
    return status;
  if (isCurvePtrNull() || !curve()->getInterval(interval))
    return Velt::KernelFailure;
  // Compares 17 places at equal shares of both parameter ranges, ends included. One place outside
  // the tolerance is enough to reject the curve.
  for (int i = 0; i <= kPlaces; ++i)
  {
    const double share = double(i) / kPlaces;
    const VxGePoint3d point = curve()->evalPoint(interval.lowerBound() + share * interval.length());
    if (!(point.distanceTo(helix.evalPoint(share)) <= curveTolerance()))
      return Velt::KernelFailure;
  }
  return Velt::Ok;
}

void VxDbImpHelix::takeDirectionFromCurve()
{
  VxGePoint3d end;
  if (m_data.startPoint != m_data.axisPoint || isCurvePtrNull() || !curve()->hasEndPoint(end))
    return;
  // The end of the curve still shows the direction that a start point on the axis has lost. After
  // 2.25 turns it is a quarter turn past the start, so turning it back by the whole angle gives
  // the start direction. An end point off the top circle is ignored.
  const VxGeVector3d out = end - m_data.topCenter();
  const double closeness = 1e-6 * (1 + m_data.topRadius);
  if (std::fabs(out.dotProduct(m_data.axisVector)) <= closeness &&
      std::fabs(out.length() - m_data.topRadius) <= closeness)
    m_data.lastDirection = VxGeVector3d(out).rotateBy(-m_data.angle(), m_data.axisVector);
}

ErrorStatus VxDbImpHelix::rebuildCurve()
{
  if (m_openScopes > 0)
  {
    m_isRebuildPending = true;
    return Velt::Ok;
  }
  VxGeHelix helix;
  if (const ErrorStatus status = getExactHelix(helix))
    return status;
  auto curve = std::make_unique<VxGeNurbCurve3d>(helix, curveTolerance());
  if (!curve->isValid())
    return Velt::KernelFailure;
  // Replaces the curve after the last check, so a failure above leaves the old one in place.
  // release hands over the ownership.
  setCurvePtr(curve.release(), true);
  return Velt::Ok;
}

void VxDbImpHelix::beginCreateHelixScope()
{
  ++m_openScopes;
}

ErrorStatus VxDbImpHelix::endCreateHelixScope()
{
  // Scopes can be nested, and the outermost end does the rebuild if one was requested. The count
  // must be 0 by then, or rebuildCurve would put it off again. An end without a beginning does
  // nothing.
  if (m_openScopes == 0 || --m_openScopes > 0 || !m_isRebuildPending)
    return Velt::Ok;
  m_isRebuildPending = false;
  return rebuildCurve();
}
