// dbAssocTrimmingPathActionParam.h
//
// A curve that trims a surface, as an input of an action, with its projection and the side that stays.
#pragma once

#include "assocClass.h"
#include "assocParams.h"

class VxDbImpAssocTrimmingPathActionParam;
class VxDbSurfaceTrimInfo;

class QUARNET_API VxDbAssocTrimmingPathActionParam : public VxDbAssocPathActionParam
{
  QUARNET_ASSOC_CLASS(VxDbAssocTrimmingPathActionParam, VxDbAssocPathActionParam, VxDbImpAssocTrimmingPathActionParam)
public:
  // The tool must be an entity: kernel bodies are not kept.
  virtual Velt::ErrorStatus setTrimInfo(const VxDbSurfaceTrimInfo* trim);
  // Appends one record for each present edge.
  virtual Velt::ErrorStatus getTrimInfo(VxArray<VxDbSurfaceTrimInfo>& trims) const;
};
