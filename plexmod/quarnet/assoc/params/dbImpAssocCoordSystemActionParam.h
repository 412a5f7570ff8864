// dbImpAssocCoordSystemActionParam.h
//
// The implementation class of a parameter that holds a coordinate system. The references are parameters of its own, whose number
// and kind say how the system is found.
#pragma once

#include "assocParams.h"

class VxDbImpAssocCoordSystemActionParam : public VxDbImpAssocCompoundActionParam
{
public:
  using VxDbImpAssocCompoundActionParam::VxDbImpAssocCompoundActionParam;

  virtual Velt::ErrorStatus getCoordSystem(VxGeMatrix3d& matrix) const;
  virtual Velt::ErrorStatus evaluateCoordSystem(VxGeMatrix3d& matrix, bool& changed);
  virtual Velt::ErrorStatus setCoordSystem(const VxDbCoordSystemRef& reference);

  Velt::ErrorStatus transformConstantGeometry(const VxGeMatrix3d& matrix) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  Velt::ErrorStatus tieTo(const VxDbObjectId& object);
  Velt::ErrorStatus tieTo(const VxDbSubentRef& part);

  VxGeMatrix3d m_reference;   // coordinate system of the reference when it was set
  VxGeMatrix3d m_lastEvaluated;
  VxGeMatrix3d m_objectBefore;   // coordinate system of the object when m_reference was set
};
