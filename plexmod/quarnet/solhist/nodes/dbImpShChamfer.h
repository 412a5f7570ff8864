// dbImpShChamfer.h
//
// The implementation class of a chamfer.
#pragma once

#include "dbImpShBlend.h"
#include "dbShChamfer.h"

// Adds two distances and a base face to the edges of the blend; the face is kept by its persistent
// name, like the edges.
class VxDbImpShChamfer : public VxDbImpShBlend
{
public:
  using VxDbImpShBlend::VxDbImpShBlend;

  Velt::ErrorStatus setFace(BODY* body, FACE* face);
  Velt::ErrorStatus setDistance(double VxDbImpShChamfer::*field, double distance);
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override;

  double m_baseDistance = 0.0;
  double m_otherDistance = 0.0;

protected:
  void listFields(VxDbFields& fields) override;
  Velt::ErrorStatus apply(const ShOperand& operand) override;
  VxArray<PartId*> partIds() override;
  // Unless this is 0, getHandleData() passes over bodies that lack the face.
  PartId baseFace() const override { return m_face; }

private:
  PartId m_face = 0;
};
