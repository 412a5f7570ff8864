// dbImpAssocTrimmingBodyActionParam.h
//
// The implementation class of a parameter that holds a trimming surface.
#pragma once

#include "dbImpAssocFaceActionParam.h"

class VxDbSurfaceTrimInfo;

class VxDbImpAssocTrimmingBodyActionParam : public VxDbImpAssocFaceActionParam
{
public:
  using VxDbImpAssocFaceActionParam::VxDbImpAssocFaceActionParam;

  virtual Velt::ErrorStatus setTrimInfo(const VxDbSurfaceTrimInfo* trim);
  virtual Velt::ErrorStatus getTrimInfo(VxDbSurfaceTrimInfo& trim) const;

protected:
  void listFields(VxDbFields& fields) override;

private:
  Int32 m_relation = 0;
};
