/*
 * Implements the wedge step from the three edge lengths of the box that it halves. The signs of
 * the lengths are kept and reach the modeler, where they decide which way the wedge points.
 */
#include "dbShWedge.h"

#include "dbImpShPrimitive.h"
#include "kelSolid.h"

class VxDbImpShWedge : public VxDbImpShShape
{
public:
  using VxDbImpShShape::VxDbImpShShape;

  double m_length = 0;
  double m_width = 0;
  double m_height = 0;

  ShapeGrips grips(double gripLength) const override
  {
    // The box grips are reused, with the x of the upper edge as an extra argument: a length of 10
    // gives -5.
    return gripsOfBox(m_length, m_width, m_height, -m_length / 2, gripLength);
  }
  std::unique_ptr<ShPrimitiveAppData> newGripData() const override { return std::make_unique<BoxAppData>(); }

protected:
  void listFields(VxDbFields& fields) override
  {
    VxDbImpShShape::listFields(fields);
    fields.beginClass(L"VxDbShWedge");
    listFormatVersion(fields);
    fields.required(40, m_length);
    fields.required(41, m_width);
    fields.required(42, m_height);
  }
  Listing listing() const override
  {
    return {StepText::Wedge,
            {{StepText::Length, m_length}, {StepText::Width, m_width}, {StepText::Height, m_height}},
            m_height / 2};
  }
  Lengths lengths() override { return {&m_length, &m_width, &m_height}; }
  // Negative lengths are allowed, and mirror the wedge.
  bool areSizesValid(double tolerance) override
  {
    // Each length is checked by magnitude, because a flat box has no volume to cut in half: -4
    // passes, 0 does not.
    return std::abs(m_length) > tolerance && std::abs(m_width) > tolerance && std::abs(m_height) > tolerance;
  }
  Velt::ErrorStatus build(BODY*& body) const override
  {
    return VxModeler::VxApp::wedge(m_length, m_width, m_height, body);
  }
};

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShWedge, VxDbImpShWedge)

QUARNET_FIELD(double, VxDbShWedge, xLength, setXLength, m_length)
QUARNET_FIELD(double, VxDbShWedge, yLength, setYLength, m_width)
QUARNET_FIELD(double, VxDbShWedge, zLength, setZLength, m_height)
