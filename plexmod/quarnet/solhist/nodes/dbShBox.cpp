/*
 * Holds the three sizes of a box and hands them to the kernel to build the body; the public class
 * reaches them through the macros at the end.
 */
#include "dbShBox.h"

#include "dbImpShPrimitive.h"
#include "kelSolid.h"

class VxDbImpShBox : public VxDbImpShShape
{
public:
  using VxDbImpShShape::VxDbImpShShape;

  double m_length = 0;
  double m_width = 0;
  double m_height = 0;

  ShapeGrips grips(double gripLength) const override { return gripsOfBox(m_length, m_width, m_height, 0, gripLength); }
  std::unique_ptr<ShPrimitiveAppData> newGripData() const override { return std::make_unique<BoxAppData>(); }

protected:
  void listFields(VxDbFields& fields) override
  {
    VxDbImpShShape::listFields(fields);
    fields.beginClass(L"VxDbShBox");
    listFormatVersion(fields);
    fields.required(40, m_length);
    fields.required(41, m_width);
    fields.required(42, m_height);
  }
  Listing listing() const override
  {
    // The box is centred on the node's origin, so half the height, 5 for a height of 10, is the
    // distance from there to its base.
    return {StepText::Box,
            {{StepText::Length, m_length}, {StepText::Width, m_width}, {StepText::Height, m_height}},
            m_height / 2};
  }
  // Addresses, not values, so that the caller can also change the sizes in place.
  Lengths lengths() override { return {&m_length, &m_width, &m_height}; }
  Velt::ErrorStatus build(BODY*& body) const override
  {
    return VxModeler::VxApp::box(m_length, m_width, m_height, body);
  }
};

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShBox, VxDbImpShBox)

QUARNET_FIELD(double, VxDbShBox, length, setLength, m_length)
QUARNET_FIELD(double, VxDbShBox, width, setWidth, m_width)
QUARNET_FIELD(double, VxDbShBox, height, setHeight, m_height)
