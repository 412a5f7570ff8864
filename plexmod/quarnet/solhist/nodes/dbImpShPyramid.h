// dbImpShPyramid.h
//
// The implementation class of a pyramid over a regular polygon, whose axis is the node's z axis. Radii are measured to the corners.
// The type only tells palettes which radius to show: that of the circle around the polygon, or of the one inside.
#pragma once

#include "dbImpShPrimitive.h"

class VxDbImpShPyramid : public VxDbImpShShape
{
public:
  enum PyramidType : Int32 { kCircumscribed = 0, kInscribed = 1 };

  using VxDbImpShShape::VxDbImpShShape;

  double m_height = 0;
  Int32 m_sides = 0;
  double m_radius = 0;
  double m_topRadius = 0;
  PyramidType m_type = kCircumscribed;   // not stored in files

  ShapeGrips grips(double gripLength) const override
  {
    return gripsOfPyramid(m_height, m_sides, m_radius, m_topRadius, gripLength);
  }
  std::unique_ptr<ShPrimitiveAppData> newGripData() const override { return std::make_unique<PyramidAppData>(); }

protected:
  void listFields(VxDbFields& fields) override;
  Listing listing() const override;
  Lengths lengths() override { return {&m_height, &m_radius, &m_topRadius}; }
  bool areSizesValid(double tolerance) override;
  Velt::ErrorStatus build(BODY*& body) const override;
};
