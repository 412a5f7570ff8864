/*
 * Implements the torus step from two stored radii, which are filed, listed, checked and passed to
 * the modeler. The major radius keeps its sign throughout, because the sign tells an ordinary
 * torus from a lemon.
 */
#include "dbShTorus.h"

#include "dbImpShPrimitive.h"
#include "kelSolid.h"

class VxDbImpShTorus : public VxDbImpShShape
{
public:
  using VxDbImpShShape::VxDbImpShShape;

  double m_majorRadius = 0;
  double m_minorRadius = 0;

  ShapeGrips grips(double) const override { return gripsOfTorus(m_majorRadius, m_minorRadius); }
  std::unique_ptr<ShPrimitiveAppData> newGripData() const override { return std::make_unique<TorusAppData>(); }

protected:
  void listFields(VxDbFields& fields) override
  {
    VxDbImpShShape::listFields(fields);
    fields.beginClass(L"VxDbShTorus");
    listFormatVersion(fields);
    fields.required(40, m_majorRadius);
    fields.required(41, m_minorRadius);
  }
  Listing listing() const override
  {
    return {StepText::Torus,
            {{StepText::TorusMajorRadius, m_majorRadius}, {StepText::TorusMinorRadius, m_minorRadius}},
            0,
            true};
  }
  Lengths lengths() override { return {&m_majorRadius, &m_minorRadius}; }
  bool areSizesValid(double tolerance) override
  {
    const double reach = std::abs(m_majorRadius);
    // A positive major radius may be smaller than the minor one. A negative one must be smaller in
    // magnitude, or nothing of the lemon is left: -3 with a tube of 5 is accepted, -5 with 5 is
    // refused.
    return m_minorRadius > tolerance && reach > tolerance && (m_majorRadius > 0 || reach + tolerance < m_minorRadius);
  }
  Velt::ErrorStatus build(BODY*& body) const override
  {
    return VxModeler::VxApp::torus(VxGePoint3d::kOrigin, m_majorRadius, m_minorRadius, body);
  }
};

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShTorus, VxDbImpShTorus)

QUARNET_FIELD(double, VxDbShTorus, majorRadius, setMajorRadius, m_majorRadius)
QUARNET_FIELD(double, VxDbShTorus, minorRadius, setMinorRadius, m_minorRadius)
