/*
 * Implements the sphere step around one stored radius: the same m_radius is filed, listed, given
 * to the grips and passed to the modeler, which centres the sphere on the origin.
 */
#include "dbShSphere.h"

#include "dbImpShPrimitive.h"
#include "kelSolid.h"

class VxDbImpShSphere : public VxDbImpShShape
{
public:
  using VxDbImpShShape::VxDbImpShShape;

  double m_radius = 0;

  ShapeGrips grips(double) const override { return gripsOfSphere(m_radius); }

protected:
  void listFields(VxDbFields& fields) override
  {
    VxDbImpShShape::listFields(fields);
    fields.beginClass(L"VxDbShSphere");
    listFormatVersion(fields);
    fields.required(40, m_radius);
  }
  Listing listing() const override { return {StepText::Sphere, {{StepText::Radius, m_radius}}, 0, true, 0, false}; }
  // Gives out the address of the radius, so the caller can change it in place.
  Lengths lengths() override { return {&m_radius}; }
  Velt::ErrorStatus build(BODY*& body) const override
  {
    return VxModeler::VxApp::sphere(VxGePoint3d::kOrigin, m_radius, body);
  }
};

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShSphere, VxDbImpShSphere)

QUARNET_FIELD(double, VxDbShSphere, radius, setRadius, m_radius)
