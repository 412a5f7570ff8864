// dbAssocKelBodyActionParam.h
//
// A kernel body as an input of an action: that of an entity, as it is whenever somebody asks, or a constant copy that the
// parameter owns, files and moves with the action.
#pragma once

#include "assocClass.h"
#include "assocParams.h"

class VxDbImpAssocKelBodyActionParam;

class QUARNET_API VxDbAssocKelBodyActionParam : public VxDbAssocActionParam
{
  QUARNET_ASSOC_CLASS(VxDbAssocKelBodyActionParam, VxDbAssocActionParam, VxDbImpAssocKelBodyActionParam)
public:
  // Without a copy the body itself is taken. After a failure the parameter is as it was, and the body the caller's.
  virtual Velt::ErrorStatus setBody(BODY* body, bool makeCopy);
  virtual Velt::ErrorStatus setBody(const VxDbObjectId& entity, bool reads, bool writes, int order);
  // An entity outside all drawings gives a constant.
  virtual Velt::ErrorStatus setBody(VxDbEntity* entity, bool reads, bool writes, int order);
  // Null when there is none. A copy is the caller's; anything else is good until the entity or the parameter changes.
  virtual BODY* body(bool makeCopy) const;
  Velt::ErrorStatus getDependentOnCompoundObject(VxDbCompoundObjectId& object) const;   // NullId for a constant
};
