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
  // The tool is the entity that the record names; a body that it holds does not count.
  virtual Velt::ErrorStatus setTrimInfo(const VxDbSurfaceTrimInfo* trim);
  // A record that the parameter has nothing for stays as it was. A constant's body is still the parameter's.
  virtual Velt::ErrorStatus getTrimInfo(VxDbSurfaceTrimInfo& trim) const;
};
