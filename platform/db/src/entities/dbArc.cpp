// Circles and arcs. Both count their angles from normal.perpVector(), counter-clockwise about the normal.

#include "dbFields.h"
#include "dbImpCurve.h"
#include "fieldAccess.h"
#include "geCurve.h"
#include "geMatrix.h"

namespace {
VxDbImpCircle& impOf(const VxDbCircle* circle)
{
  return *static_cast<VxDbImpCircle*>(circle->imp());
}
VxDbImpArc& impOf(const VxDbArc* arc)
{
  return *static_cast<VxDbImpArc*>(arc->imp());
}
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbCircle, VxDbImpCircle)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbArc, VxDbImpArc)

// --- circle

VxDbCircle::VxDbCircle()
{
  makeImp<VxDbImpCircle>(this);
}

// If setDefinition refuses the values, the circle stays as the default constructor made it.
VxDbCircle::VxDbCircle(const VxGePoint3d& center, const VxGeVector3d& normal, double radius) : VxDbCircle()
{
  impOf(this).setDefinition(center, radius, normal);
}

VXDB_EXTRUSION(VxDbCircle)

VxGePoint3d VxDbCircle::center() const
{
  return impOf(this).center();
}

Velt::ErrorStatus VxDbCircle::setCenter(const VxGePoint3d& center)
{
  return impOf(this).setCenter(center);
}

double VxDbCircle::radius() const
{
  return impOf(this).radius();
}

Velt::ErrorStatus VxDbCircle::setRadius(double radius)
{
  return impOf(this).setRadius(radius);
}

// Everything is checked before the first member changes, the normal on a copy of the extrusion, so
// a refused call leaves the circle as it was. Radius 0 is accepted.
Velt::ErrorStatus VxDbImpCircle::setDefinition(const VxGePoint3d& center, double radius, const VxGeVector3d& normal)
{
  VxDbExtrusion changed = m_extrusion;
  // Written as a negated comparison so that it catches NaN as well, for which `radius < 0.0` would
  // be false.
  if (!(radius >= 0.0) || !std::isfinite(radius) || !changed.setNormal(normal))
    return Velt::InvalidInput;
  beginChange();
  m_center = center;
  m_radius = radius;
  m_extrusion = changed;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpCircle::setRadius(double radius)
{
  return setDefinition(m_center, radius, m_extrusion.normal);
}

std::unique_ptr<VxGeCurve3d> VxDbImpCircle::geometry() const
{
  auto circle = std::make_unique<VxGeCircArc3d>(m_center, m_extrusion.normal, m_radius);
  return circle->isValid() ? std::move(circle) : nullptr;
}

// Reverses the normal, and with it the direction of the circle. The thickness changes its sign, so that the extrusion
// stays where it is.
Velt::ErrorStatus VxDbImpCircle::reverseCurve()
{
  beginChange();
  m_extrusion.normal.negate();
  m_extrusion.thickness = -m_extrusion.thickness;
  return Velt::Ok;
}

// Leaves beginClass to the caller, because arcs list the same fields under their own class.
void VxDbImpCircle::listCircle(VxDbFields& fields)
{
  fields.value(10, m_center);
  fields.value(40, m_radius);
  m_extrusion.listFields(fields);
}

void VxDbImpCircle::listFields(VxDbFields& fields)
{
  fields.beginClass(L"VxDbCircle");
  listCircle(fields);
}

Velt::ErrorStatus VxDbImpCircle::applyMatrix(const VxGeMatrix3d& matrix)
{
  // Other matrices could turn the circle into an ellipse. The test comes before any change, and
  // the arc's applyMatrix counts on that when it passes the error on.
  if (!matrix.isUniScaledOrtho())
    return Velt::NotUniform;
  m_center.transformBy(matrix);
  m_radius *= matrix.scale();
  m_extrusion.applyMatrix(matrix);
  return Velt::Ok;
}

void VxDbImpCircle::getGrips(VxArray<Grip>& grips) const
{
  // `x` has the length of the radius and is perpendicular to the unit normal, so `y` gets the same
  // length. The grips are the center and then the four quarter points, counter-clockwise from
  // angle 0.
  const VxGeVector3d x = m_extrusion.normal.perpVector() * m_radius;
  const VxGeVector3d y = m_extrusion.normal.crossProduct(x);
  grips.append({m_center, GripRole::whole});
  for (const VxGeVector3d& axis : {x, y, -x, -y})
    grips.append({m_center + axis, GripRole::size});
}

Velt::ErrorStatus VxDbImpCircle::moveGrip(int index, const VxGeVector3d& offset)
{
  VxArray<Grip> grips;
  getGrips(grips);
  // The new radius is the distance of the moved grip from the center, measured in the plane of the
  // circle. With the center at the origin and normal Z, moving the grip at (2, 0, 0) by (1, 0, 4)
  // gives radius 3.
  const VxGeVector3d spoke = grips[index].point + offset - m_center;
  return setRadius(spoke.orthoProject(m_extrusion.normal).length());
}

// --- arc

VxDbArc::VxDbArc()
{
  makeImp<VxDbImpArc>(this);
}

VxDbArc::VxDbArc(const VxGePoint3d& center, double radius, double startAngle, double endAngle)
  : VxDbArc(center, VxGeVector3d::kZAxis, radius, startAngle, endAngle)
{}

VxDbArc::VxDbArc(const VxGePoint3d& center, const VxGeVector3d& normal, double radius, double startAngle,
                 double endAngle)
  : VxDbArc()
{
  impOf(this).setDefinition(center, radius, normal);
  impOf(this).setAngles(startAngle, endAngle);
}

VXDB_EXTRUSION(VxDbArc)

VxGePoint3d VxDbArc::center() const
{
  return impOf(this).center();
}

Velt::ErrorStatus VxDbArc::setCenter(const VxGePoint3d& center)
{
  return impOf(this).setCenter(center);
}

double VxDbArc::radius() const
{
  return impOf(this).radius();
}

Velt::ErrorStatus VxDbArc::setRadius(double radius)
{
  return impOf(this).setRadius(radius);
}

double VxDbArc::startAngle() const
{
  return impOf(this).startAngle();
}

Velt::ErrorStatus VxDbArc::setStartAngle(double angle)
{
  return impOf(this).setAngles(angle, impOf(this).endAngle());
}

double VxDbArc::endAngle() const
{
  return impOf(this).endAngle();
}

Velt::ErrorStatus VxDbArc::setEndAngle(double angle)
{
  return impOf(this).setAngles(impOf(this).startAngle(), angle);
}

// The angles are stored as given, without being reduced to one turn, and the end may be smaller
// than the start. Both are checked first, so that neither changes alone.
Velt::ErrorStatus VxDbImpArc::setAngles(double start, double end)
{
  if (!std::isfinite(start) || !std::isfinite(end))
    return Velt::InvalidInput;
  beginChange();
  m_start = start;
  m_end = end;
  return Velt::Ok;
}

// Null if the values make no valid arc, so callers have to test the result.
std::unique_ptr<VxGeCurve3d> VxDbImpArc::geometry() const
{
  const VxGeVector3d normal = m_extrusion.normal;
  auto arc = std::make_unique<VxGeCircArc3d>(m_center, normal, normal.perpVector(), m_radius, m_start, m_end);
  return arc->isValid() ? std::move(arc) : nullptr;
}

// Lets the arc begin at the direction of `start` and run counter-clockwise by `turn` radians. The
// angle is measured with the current center and normal, so callers must set these first. A start
// at a quarter turn with a `turn` of pi gives the angles pi/2 and 3 pi/2.
void VxDbImpArc::runFrom(const VxGePoint3d& start, double turn)
{
  const VxGeVector3d& normal = m_extrusion.normal;
  m_start = normal.perpVector().angleTo(start - m_center, normal);
  m_end = m_start + turn;
}

Velt::ErrorStatus VxDbImpArc::extend(double param)
{
  VxGeInterval range;
  if (!getRange(range) || !std::isfinite(param) || range.contains(param))
    return Velt::InvalidInput;
  // The parameter is an angle and replaces the end on whose side it lies. An arc from 0 to pi/2
  // becomes 0 to pi with the parameter pi, and -1 to pi/2 with -1. The parameter 7 is refused, as
  // the arc would exceed a full turn.
  const double start = std::min(param, range.lowerBound()), end = std::max(param, range.upperBound());
  return end - start <= 2.0 * M_PI ? setAngles(start, end) : Velt::InvalidInput;
}

Velt::ErrorStatus VxDbImpArc::reverseCurve()
{
  // Taken before the normal is flipped, because the old end point is needed afterwards.
  const auto arc = geometry();
  if (!arc)
    return Velt::NotApplicable;
  VxGeInterval range;
  arc->getInterval(range);
  // Flipping the normal also changes the axis that angles count from, so both are computed anew. A
  // quarter arc about Z then begins at its old end and runs a quarter turn about -Z, over the same
  // points.
  VxDbImpCircle::reverseCurve();
  runFrom(arc->evalPoint(range.upperBound()), range.length());
  return Velt::Ok;
}

void VxDbImpArc::listFields(VxDbFields& fields)
{
  fields.beginClass(L"VxDbArc");
  listCircle(fields);
  fields.value(50, m_start);
  fields.value(51, m_end);
}

Velt::ErrorStatus VxDbImpArc::applyMatrix(const VxGeMatrix3d& matrix)
{
  // Has to be built before the base class moves the center and normal, as the new angles come from
  // the old end points.
  const auto arc = geometry();
  if (const Velt::ErrorStatus status = VxDbImpCircle::applyMatrix(matrix))
    return status;
  // Without valid geometry there are no end points to carry over, so the angles stay as they are.
  if (!arc)
    return Velt::Ok;
  // Example: a quarter arc about Z from (1, 0) to (0, 1), mirrored in x, covers (0, 1) to (-1, 0).
  // Counter-clockwise it begins at (0, 1), the image of the old end.
  VxGeInterval range;
  arc->getInterval(range);
  // Arcs always run counter-clockwise, so a mirrored one starts where the old one ended.
  runFrom(matrix * arc->evalPoint(matrix.det() < 0 ? range.upperBound() : range.lowerBound()), range.length());
  return Velt::Ok;
}

// moveGrip relies on this order: the first three grips are the start, middle and end that define
// the new arc. An invalid arc has no grips.
void VxDbImpArc::getGrips(VxArray<Grip>& grips) const
{
  const auto arc = geometry();
  if (!arc)
    return;
  VxGeInterval range;
  arc->getInterval(range);
  grips.append({arc->evalPoint(range.lowerBound()), GripRole::vertex});
  grips.append({arc->evalPoint(0.5 * (range.lowerBound() + range.upperBound())), GripRole::size});
  grips.append({arc->evalPoint(range.upperBound()), GripRole::vertex});
  grips.append({m_center, GripRole::whole});
}

// The new arc goes through the moved point and the two others, and stays in its plane.
Velt::ErrorStatus VxDbImpArc::moveGrip(int index, const VxGeVector3d& offset)
{
  VxArray<Grip> grips;
  getGrips(grips);
  grips[index].point += offset.orthoProject(m_extrusion.normal);
  VxGeCircArc3d arc;
  // Fails if the three points lie on one line. Nothing has been changed up to here.
  if (!arc.set(grips[0].point, grips[1].point, grips[2].point))
    return Velt::InvalidInput;
  // Center and radius come before runFrom, which measures from the new center.
  m_center = arc.center();
  m_radius = arc.radius();
  // Dragging the middle across the chord reverses the sense of the three points, while the arc
  // keeps its normal. With ends (1, 0) and (-1, 0) and the middle moved from (0, 1) to (0, -1),
  // the points run clockwise about Z, so the arc has to start at the third grip, (-1, 0), to pass
  // through (0, -1).
  runFrom(grips[arc.normal().dotProduct(m_extrusion.normal) < 0 ? 2 : 0].point, arc.endAng() - arc.startAng());
  return Velt::Ok;
}
