/*
 * Keeps an ellipse as center, normal, major axis vector, radius ratio and two angles, with an arc
 * built from these values beside them. Setters of a single value read the stored definition and
 * pass it on, with the one change, to setDefinition, which checks the values together. Transforms
 * and grip moves first produce an arc, and setShape turns that arc back into a definition. The arc
 * is derived data: whatever writes m_definition must call build afterwards, because geometry and
 * transforms read m_arc.
 */
#include "dbFields.h"
#include "dbImpEllipse.h"
#include "fieldAccess.h"
#include "geMatrix.h"

namespace {
constexpr double kWholeTurn = 6.283185307179586;

VxDbImpEllipse& impOf(const VxDbEllipse* ellipse)
{
  return *static_cast<VxDbImpEllipse*>(ellipse->imp());
}
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbEllipse, VxDbImpEllipse)

VxDbEllipse::VxDbEllipse()
{
  makeImp<VxDbImpEllipse>(this);
}

VxDbEllipse::VxDbEllipse(const VxGePoint3d& center, const VxGeVector3d& unitNormal, const VxGeVector3d& majorAxis,
                         double radiusRatio, double startAngle, double endAngle)
  : VxDbEllipse()
{
  set(center, unitNormal, majorAxis, radiusRatio, startAngle, endAngle);
}

Velt::ErrorStatus VxDbEllipse::set(const VxGePoint3d& center, const VxGeVector3d& unitNormal,
                                   const VxGeVector3d& majorAxis, double radiusRatio, double startAngle,
                                   double endAngle)
{
  return impOf(this).setDefinition(center, unitNormal, majorAxis, radiusRatio, startAngle, endAngle);
}

VxGePoint3d VxDbEllipse::center() const
{
  return impOf(this).definition().center;
}

Velt::ErrorStatus VxDbEllipse::setCenter(const VxGePoint3d& center)
{
  const auto& d = impOf(this).definition();
  return set(center, d.normal, d.majorAxis, d.radiusRatio, d.startAngle, d.endAngle);
}

VxGeVector3d VxDbEllipse::normal() const
{
  return impOf(this).definition().normal;
}

VxGeVector3d VxDbEllipse::majorAxis() const
{
  return impOf(this).definition().majorAxis;
}

VxGeVector3d VxDbEllipse::minorAxis() const
{
  const auto& d = impOf(this).definition();
  // The stored normal has unit length and is perpendicular to the major axis, so the cross product
  // is as long as the major axis. Normal (0,0,1), axis (4,0,0) and ratio 0.5 give (0,2,0).
  return d.normal.crossProduct(d.majorAxis) * d.radiusRatio;
}

double VxDbEllipse::majorRadius() const
{
  return majorAxis().length();
}

double VxDbEllipse::minorRadius() const
{
  return majorRadius() * radiusRatio();
}

double VxDbEllipse::radiusRatio() const
{
  return impOf(this).definition().radiusRatio;
}

double VxDbEllipse::startAngle() const
{
  return impOf(this).definition().startAngle;
}

Velt::ErrorStatus VxDbEllipse::setStartAngle(double angle)
{
  const auto& d = impOf(this).definition();
  return set(d.center, d.normal, d.majorAxis, d.radiusRatio, angle, d.endAngle);
}

double VxDbEllipse::endAngle() const
{
  return impOf(this).definition().endAngle;
}

Velt::ErrorStatus VxDbEllipse::setEndAngle(double angle)
{
  const auto& d = impOf(this).definition();
  return set(d.center, d.normal, d.majorAxis, d.radiusRatio, d.startAngle, angle);
}

// --- the implementation

VxDbImpEllipse::VxDbImpEllipse(VxDbEntity* self) : VxDbImpCurve(self)
{
  // Builds the arc at once, so that it matches the default definition before any setter runs.
  build();
}

void VxDbImpEllipse::build()
{
  const Definition& d = m_definition;
  const double major = d.majorAxis.length();
  // The radii are passed separately from the axis vectors, and the ratio enters only there: an
  // axis of length 4 with ratio 0.5 gives radii 4 and 2.
  m_arc = VxGeEllipArc3d(d.center, d.majorAxis, d.normal.crossProduct(d.majorAxis), major, major * d.radiusRatio,
                         d.startAngle, d.endAngle);
}

Velt::ErrorStatus VxDbImpEllipse::setDefinition(const VxGePoint3d& center, const VxGeVector3d& normal,
                                                const VxGeVector3d& majorAxis, double radiusRatio, double startAngle,
                                                double endAngle)
{
  constexpr double kRounding = 1e-10;
  const double length = majorAxis.length();
  // The negated comparisons also refuse NaN. A ratio may exceed 1 by rounding only; it is then
  // stored as exactly 1.
  if (normal.isZeroLength() || !(length > 0.0) || !std::isfinite(length) ||
      !normal.isPerpendicularTo(majorAxis, VxGeTol(kRounding, 1e-6)) || !(radiusRatio > 0.0) ||
      !(radiusRatio <= 1.0 + kRounding) || !std::isfinite(startAngle) || !std::isfinite(endAngle))
    return Velt::InvalidInput;
  // Called after the checks and before the first write, so refused input leaves the definition and
  // the arc as they were.
  beginChange();
  // The new value is complete before it is assigned. This matters because extend and reverseCurve
  // pass references into m_definition itself.
  m_definition = {center, normal.normal(), majorAxis, std::min(radiusRatio, 1.0), startAngle, endAngle};
  build();
  return Velt::Ok;
}

std::unique_ptr<VxGeCurve3d> VxDbImpEllipse::geometry() const
{
  // The caller owns the copy and gets null when the arc is not valid.
  return std::unique_ptr<VxGeCurve3d>(m_arc.isValid() ? m_arc.copy() : nullptr);
}

std::unique_ptr<VxGeCurve3d> VxDbImpEllipse::extendedGeometry() const
{
  auto whole = std::make_unique<VxGeEllipArc3d>(m_arc);
  whole->setAngles(0.0, kWholeTurn);
  return whole->isValid() ? std::move(whole) : nullptr;
}

Velt::ErrorStatus VxDbImpEllipse::extend(double param)
{
  VxGeInterval range;
  // A parameter already inside the range is refused, since this method only lengthens the curve.
  if (!getRange(range) || !std::isfinite(param) || range.contains(param))
    return Velt::InvalidInput;
  // Only the side nearer to the parameter moves: with the range 0 to 1, a parameter of 2 gives 0
  // to 2, and -1 gives -1 to 1.
  const double start = std::min(param, range.lowerBound()), end = std::max(param, range.upperBound());
  const auto& d = m_definition;
  return end - start <= kWholeTurn ? setDefinition(d.center, d.normal, d.majorAxis, d.radiusRatio, start, end)
                                   : Velt::InvalidInput;
}

// About the opposite normal every angle has the opposite sign.
Velt::ErrorStatus VxDbImpEllipse::reverseCurve()
{
  const auto& d = m_definition;
  // The angles also trade places to stay ascending: 0 to 1 becomes -1 to 0, so the old end is the
  // new start.
  return setDefinition(d.center, -d.normal, d.majorAxis, d.radiusRatio, -d.endAngle, -d.startAngle);
}

void VxDbImpEllipse::listFields(VxDbFields& fields)
{
  fields.beginClass(L"VxDbEllipse");
  fields.value(10, m_definition.center);
  fields.value(11, m_definition.majorAxis);
  fields.value(210, m_definition.normal);
  fields.value(40, m_definition.radiusRatio);
  fields.value(41, m_definition.startAngle);
  fields.value(42, m_definition.endAngle);
  // Reading fills the members directly and bypasses setDefinition, so the arc has to be rebuilt
  // here.
  if (fields.isReading())
    build();
}

Velt::ErrorStatus VxDbImpEllipse::applyMatrix(const VxGeMatrix3d& matrix)
{
  // The arc is transformed as a curve because a matrix with uneven scale or shear need not keep
  // the two axes perpendicular. An image that is null or not an arc ends in Degenerate.
  const std::unique_ptr<VxGeCurve3d> image(m_arc.affineImage(matrix));
  const auto* arc = dynamic_cast<const VxGeArcEnt3d*>(image.get());
  return arc ? setShape(*arc, matrix * m_definition.normal) : Velt::Degenerate;
}

Velt::ErrorStatus VxDbImpEllipse::setShape(const VxGeArcEnt3d& arc, const VxGeVector3d& side)
{
  // Take the axes from two points of the curve, the longer one first.
  const std::unique_ptr<VxGeArcEnt3d> whole(static_cast<VxGeArcEnt3d*>(arc.copy()));
  double start = arc.startAng(), end = arc.endAng();
  whole->setAngles(0.0, kWholeTurn);
  // The points at zero and at a quarter turn are the ends of the two axes. They are read from the
  // whole curve because the arc itself may not reach them.
  VxGeVector3d major = whole->evalPoint(0.0) - arc.center(), minor = whole->evalPoint(0.5 * M_PI) - arc.center();
  // The small margin keeps the axes of a near circle from being exchanged through rounding alone.
  if (minor.length() > major.length() * (1.0 + 1e-12))
  {
    std::swap(major, minor);
    minor.negate();
    // The former quarter turn is now angle zero, so both angles drop by that amount: 1.571 to
    // 3.142 becomes 0 to 1.571.
    start -= 0.5 * M_PI;
    end -= 0.5 * M_PI;
  }
  VxGeVector3d normal = arc.normal();
  // The side chooses between the two opposite normals; turning the normal mirrors the angles as in
  // reverseCurve.
  if (normal.dotProduct(side) < 0)
  {
    normal.negate();
    std::swap(start, end);
    start = -start;
    end = -end;
  }
  return setDefinition(arc.center(), normal, major, std::min(1.0, minor.length() / major.length()), start, end);
}

void VxDbImpEllipse::getGrips(VxArray<Grip>& grips) const
{
  const Definition& d = m_definition;
  const VxGeVector3d minor = d.normal.crossProduct(d.majorAxis) * d.radiusRatio;
  grips.append({d.center, GripRole::whole});
  // moveGrip relies on this order: 1 and 3 are the ends of the major axis, 2 and 4 those of the
  // minor one.
  for (const VxGeVector3d& axis : {d.majorAxis, minor, -d.majorAxis, -minor})
    grips.append({d.center + axis, GripRole::size});
}

// The radius of the axis becomes the distance of the moved point; both axes keep their directions.
Velt::ErrorStatus VxDbImpEllipse::moveGrip(int index, const VxGeVector3d& offset)
{
  VxArray<Grip> grips;
  getGrips(grips);
  const Definition& d = m_definition;
  const VxGeVector3d x = d.majorAxis.normal(VxGeTol(0, 0));
  // Projecting along the normal drops any movement out of the plane of the ellipse.
  const double radius = (grips[index].point + offset - d.center).orthoProject(d.normal).length();
  const double major = index % 2 == 1 ? radius : d.majorAxis.length();
  const double minor = index % 2 == 0 ? radius : d.majorAxis.length() * d.radiusRatio;
  const VxGeEllipArc3d arc(d.center, x, d.normal.crossProduct(x), major, minor, d.startAngle, d.endAngle);
  // The dragged minor radius may now be the longer one, and setShape then exchanges the axes.
  // Radii 4 and 2 with grip 2 pulled to distance 6 end as major radius 6 and ratio 0.667.
  return arc.isValid() ? setShape(arc, d.normal) : Velt::InvalidInput;
}
