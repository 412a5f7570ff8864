// dbImpShFillet.h
//
// The implementation class of a fillet.
#pragma once

#include "dbImpShBlend.h"
#include "dbShFillet.h"

// Adds three lists of numbers to the edges of the blend: radii, and setbacks for start and end.
class VxDbImpShFillet : public VxDbImpShBlend
{
public:
  using VxDbImpShBlend::VxDbImpShBlend;
  using Values = VxArray<double>;

  const Values& radii() const { return m_radii; }
  // `field` selects which of the three lists is replaced.
  Velt::ErrorStatus setValues(Values VxDbImpShFillet::*field, const Values& values);
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override;

  Values m_radii, m_startSetbacks, m_endSetbacks;

protected:
  void listFields(VxDbFields& fields) override;
  Velt::ErrorStatus apply(const ShOperand& operand) override;
};
