// dbAssocTrimmingBodyActionParam.h
//
// A surface that trims another, as an input of an action: a face, and which side of it stays.
#pragma once

#include "dbAssocFaceActionParam.h"

class VxDbImpAssocTrimmingBodyActionParam;
class VxDbSurfaceTrimInfo;

class QUARNET_API VxDbAssocTrimmingBodyActionParam : public VxDbAssocFaceActionParam
{
  QUARNET_ASSOC_CLASS(VxDbAssocTrimmingBodyActionParam, VxDbAssocFaceActionParam, VxDbImpAssocTrimmingBodyActionParam)
public:
  // Uses the entity to which `trim` refers, never a body that it holds.
  virtual Velt::ErrorStatus setTrimInfo(const VxDbSurfaceTrimInfo* trim);
  // Leaves `trim` as it is if the parameter is empty. The body of a constant still belongs to the parameter.
  virtual Velt::ErrorStatus getTrimInfo(VxDbSurfaceTrimInfo& trim) const;
};
