// dbImpAssocTrimmingPathActionParam.h
//
// The implementation class of a parameter that holds a trimming curve.
#pragma once

#include "dbAssocTrimmingPathActionParam.h"

class VxDbImpAssocTrimmingPathActionParam : public VxDbImpAssocPathActionParam
{
public:
  using VxDbImpAssocPathActionParam::VxDbImpAssocPathActionParam;

  virtual Velt::ErrorStatus setTrimInfo(const VxDbSurfaceTrimInfo* trim);
  virtual Velt::ErrorStatus getTrimInfo(VxArray<VxDbSurfaceTrimInfo>& trims) const;

  void setRelation(Int32 relation);   // for a reversed curve, which still trims the same part

  Velt::ErrorStatus transformConstantGeometry(const VxGeMatrix3d& matrix) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  VxGeVector3d m_projection;
  Int32 m_relation = 0;
};
