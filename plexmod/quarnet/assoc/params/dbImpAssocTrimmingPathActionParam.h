// dbImpAssocTrimmingPathActionParam.h
//
// The working half of a parameter that holds a trimming curve.
#pragma once

#include "dbAssocTrimmingPathActionParam.h"

class VxDbImpAssocTrimmingPathActionParam : public VxDbImpAssocPathActionParam
{
public:
  using VxDbImpAssocPathActionParam::VxDbImpAssocPathActionParam;

  virtual Velt::ErrorStatus setTrimInfo(const VxDbSurfaceTrimInfo* trim);
  virtual Velt::ErrorStatus getTrimInfo(VxArray<VxDbSurfaceTrimInfo>& trims) const;

  Velt::ErrorStatus transformConstantGeometry(const VxGeMatrix3d& matrix) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  VxGeVector3d m_projection;
  Int32 m_relation = 0;
};
