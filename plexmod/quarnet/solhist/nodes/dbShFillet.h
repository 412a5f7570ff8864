// dbShFillet.h
//
// Edges rounded, each with a radius and with setbacks at its ends.
#pragma once

#include "dbImpShBlend.h"

class VxDbImpShFillet;

class QUARNET_API VxDbShFillet : public VxDbShHistoryNode
{
  QUARNET_CLASS_WITH_IMP(VxDbShFillet, VxDbShHistoryNode, VxDbImpShFillet)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  Velt::ErrorStatus setEdges(BODY* body, const VxArray<EDGE*>& edges);
  int numEdges() const;
  // One for each edge, in their order.
  Velt::ErrorStatus setRadiuses(const VxArray<double>& radii);
  Velt::ErrorStatus getRadiuses(VxArray<double>& radii) const;
  Velt::ErrorStatus setStartSetbacks(const VxArray<double>& setbacks);
  Velt::ErrorStatus setEndSetbacks(const VxArray<double>& setbacks);
  // The same for all. Velt::ValuesDiffer when they are not the same; NotApplicable without edges.
  Velt::ErrorStatus setRadius(double radius);
  Velt::ErrorStatus getRadius(double& radius) const;

  Velt::ErrorStatus connectOperand(VxDbEvalNodeId node);
  Velt::ErrorStatus getFilletHandleData(int edge, VxGePoint3d& point, VxGeVector3d& first, VxGeVector3d& second) const;
};

class VxDbImpShFillet : public VxDbImpShBlend
{
public:
  using VxDbImpShBlend::VxDbImpShBlend;
  using Values = VxArray<double>;

  const Values& radii() const { return m_radii; }
  Velt::ErrorStatus setValues(Values VxDbImpShFillet::*field, const Values& values);
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override;

  Values m_radii, m_startSetbacks, m_endSetbacks;

protected:
  void listFields(VxDbFields& fields) override;
  Velt::ErrorStatus apply(const ShOperand& operand) override;
};
