/*
 * Holds the sizes of cylinders and cones over a circle or an ellipse. Both share one build, which
 * makes a frustum from the height, the two base radii and the top radius along x; the top radius
 * along y is not stored but follows from the proportions of the base. Setting the radius along x
 * goes through private virtual functions, by which a cylinder keeps its top equal to its base and
 * a cone keeps a top of its own. Setters store sizes unchecked; areSizesValid tests them.
 */
#include "dbShCylinder.h"

#include "dbImpShPrimitive.h"
#include "kelSolid.h"

#include <algorithm>

using Velt::ErrorStatus;

class VxDbImpShCylinder : public VxDbImpShShape
{
public:
  using VxDbImpShShape::VxDbImpShShape;

  double m_height = 0;
  double m_xRadius = 0;
  double m_yRadius = 0;
  double m_topXRadius = 0;   // equal to m_xRadius for a cylinder
  bool m_isShownElliptical = false;

  ErrorStatus setXRadius(double radius)
  {
    assertWriteEnabled();
    putXRadius(radius);
    return Velt::Ok;
  }
  ErrorStatus setAxisRadius(bool isMajor, double radius)
  {
    assertWriteEnabled();
    // With radii 5 along x and 3 along y, the major radius is the one along x; with 3 and 5 it is
    // the one along y. For equal radii the comparison is false, so major goes to y and minor to x.
    if (isMajor == (m_xRadius > m_yRadius))
      putAxisXRadius(radius);
    else
      m_yRadius = radius;
    return Velt::Ok;
  }
  bool isCylindrical() const
  {
    // Compares the direction of the side with the axis instead of the two radii: radii 5 and 3 at
    // height 10 give about (0.20, 0, 0.98), which is not upright. The same difference weighs less
    // on a taller body.
    return VxGeVector3d(m_xRadius - m_topXRadius, 0, m_height).normal().isEqualTo(VxGeVector3d::kZAxis);
  }
  bool isElliptical() const { return std::abs(m_xRadius - m_yRadius) > VxGeContext::gTol.equalPoint(); }

  ShapeGrips grips(double gripLength) const override
  {
    return gripsOfCylinder(m_height, m_xRadius, m_yRadius, m_topXRadius, hasTop(), gripLength);
  }
  std::unique_ptr<ShPrimitiveAppData> newGripData() const override { return std::make_unique<ConeAppData>(); }

protected:
  void listFields(VxDbFields& fields) override
  {
    VxDbImpShShape::listFields(fields);
    fields.beginClass(L"VxDbShCylinder");
    listFormatVersion(fields);
    fields.required(40, m_height);
    fields.required(41, m_xRadius);
    fields.required(42, m_yRadius);
    fields.required(43, m_topXRadius);
    if (isWithinSession(fields))
      fields.value(290, m_isShownElliptical);
  }
  Listing listing() const override
  {
    Listing listing{StepText::Cylinder, {{StepText::Radius, m_xRadius}}, m_height / 2, !isElliptical()};
    if (isElliptical())
      listing.sizes = {{StepText::MajorRadius, std::max(m_xRadius, m_yRadius)},
                       {StepText::MinorRadius, std::min(m_xRadius, m_yRadius)}};
    listing.sizes.emplace_back(StepText::Height, m_height);
    return listing;
  }
  Lengths lengths() override { return {&m_height, &m_xRadius, &m_yRadius, &m_topXRadius}; }
  bool areSizesValid(double tolerance) override
  {
    // The top may be exactly zero, which is the point of a cone; the other sizes must exceed the
    // tolerance.
    return m_height > tolerance && m_xRadius > tolerance && m_yRadius > tolerance && m_topXRadius >= 0;
  }
  ErrorStatus build(BODY*& body) const override
  {
    return VxModeler::VxApp::frustum(m_height, m_xRadius, m_yRadius, m_topXRadius, body);
  }

private:
  virtual bool hasTop() const { return false; }   // true if the top has a size of its own
  virtual void putXRadius(double radius) { m_xRadius = m_topXRadius = radius; }
  virtual void putAxisXRadius(double radius) { putXRadius(radius); }
};

class VxDbImpShCone : public VxDbImpShCylinder
{
public:
  using VxDbImpShCylinder::VxDbImpShCylinder;

  ErrorStatus setBaseRadius(double radius)
  {
    assertWriteEnabled();
    m_xRadius = m_yRadius = radius;
    return Velt::Ok;
  }
  // Returns the major or minor radius of the base, relative to the one along x.
  double stretch(bool isMajor) const
  {
    // With radii 4 along x and 6 along y, the major factor is 6 / 4 = 1.5 and the minor one 1. If
    // either radius is not positive the result is 1, so setTopRadius can divide by it.
    const bool isAlongY = m_xRadius > 0 && (isMajor ? m_yRadius > m_xRadius : m_yRadius < m_xRadius);
    return isAlongY && m_yRadius > 0 ? m_yRadius / m_xRadius : 1;
  }
  ErrorStatus setTopRadius(bool isMajor, double radius)
  {
    assertWriteEnabled();
    // With a factor of 1.5, a top major radius of 3 is stored as 2 along x.
    m_topXRadius = radius / stretch(isMajor);
    return Velt::Ok;
  }

protected:
  void listFields(VxDbFields& fields) override
  {
    VxDbImpShCylinder::listFields(fields);
    // A cone adds no fields of its own, so the class name alone tells its record from that of a
    // cylinder, and a record without it is refused.
    if (!fields.beginClass(L"VxDbShCone"))
      fields.refuse(Velt::MissingGroup);
  }
  Listing listing() const override
  {
    Listing listing{StepText::Cone, {{StepText::BaseRadius, m_xRadius}}, m_height / 2, !isElliptical()};
    if (isElliptical())
      listing.sizes = {{StepText::BaseMajorRadius, std::max(m_xRadius, m_yRadius)},
                       {StepText::BaseMinorRadius, std::min(m_xRadius, m_yRadius)}};
    listing.sizes.emplace_back(isElliptical() ? StepText::TopMajorRadius : StepText::TopRadius,
                               m_topXRadius * stretch(true));
    listing.sizes.emplace_back(StepText::Height, m_height);
    return listing;
  }

private:
  bool hasTop() const override { return true; }
  void putXRadius(double radius) override { m_xRadius = radius; }
  // The radius of the top along x changes in proportion, so that the one along y stays.
  void putAxisXRadius(double radius) override
  {
    // Base radii 4 and 6 with a top of 2 along x give 3 along y. Changing 4 to 8 makes the top 4
    // along x, and 4 * 6 / 8 is still 3. This needs the old radius, which is therefore overwritten
    // last.
    if (m_xRadius > 0)
      m_topXRadius *= radius / m_xRadius;
    m_xRadius = radius;
  }
};

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShCylinder, VxDbImpShCylinder)

QUARNET_FIELD(double, VxDbShCylinder, height, setHeight, m_height)
QUARNET_FORWARD(double VxDbShCylinder::xRadius() const, m_xRadius)
QUARNET_FORWARD(ErrorStatus VxDbShCylinder::setXRadius(double radius), setXRadius(radius))
QUARNET_FIELD(double, VxDbShCylinder, yRadius, setYRadius, m_yRadius)
QUARNET_FORWARD(bool VxDbShCylinder::isCylindrical() const, isCylindrical())
QUARNET_FORWARD(bool VxDbShCylinder::isElliptical() const, isElliptical())
QUARNET_FORWARD(bool VxDbShCylinder::isShownElliptical() const, isElliptical() || imp()->m_isShownElliptical)
QUARNET_FORWARD(ErrorStatus VxDbShCylinder::setShownElliptical(bool elliptical),
                change(imp()->m_isShownElliptical, elliptical))
QUARNET_FORWARD(ErrorStatus VxDbShCylinder::setMajorRadius(double radius), setAxisRadius(true, radius))
QUARNET_FORWARD(ErrorStatus VxDbShCylinder::setMinorRadius(double radius), setAxisRadius(false, radius))

double VxDbShCylinder::majorRadius() const
{
  // Worked out anew from both radii: with 5 along x and 3 along y, setMajorRadius(2) makes x 2,
  // and the major radius is then 3.
  return std::max(xRadius(), yRadius());
}
double VxDbShCylinder::minorRadius() const
{
  return std::min(xRadius(), yRadius());
}

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShCone, VxDbImpShCone)

QUARNET_FORWARD(double VxDbShCone::baseRadius() const, m_xRadius)
QUARNET_FORWARD(ErrorStatus VxDbShCone::setBaseRadius(double radius), setBaseRadius(radius))
QUARNET_FIELD(double, VxDbShCone, topXRadius, setTopXRadius, m_topXRadius)
QUARNET_FORWARD(double VxDbShCone::topMajorRadius() const, m_topXRadius* imp()->stretch(true))
QUARNET_FORWARD(ErrorStatus VxDbShCone::setTopMajorRadius(double radius), setTopRadius(true, radius))
QUARNET_FORWARD(double VxDbShCone::topMinorRadius() const, m_topXRadius* imp()->stretch(false))
QUARNET_FORWARD(ErrorStatus VxDbShCone::setTopMinorRadius(double radius), setTopRadius(false, radius))
