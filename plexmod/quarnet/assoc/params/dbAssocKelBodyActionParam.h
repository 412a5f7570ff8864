// dbAssocKelBodyActionParam.h
//
// A kernel body as an input of an action: the present body of an entity, or a constant copy, which the parameter owns and files,
// and which moves with the action.
#pragma once

#include "assocClass.h"
#include "assocParams.h"

class VxDbImpAssocKelBodyActionParam;

class QUARNET_API VxDbAssocKelBodyActionParam : public VxDbAssocActionParam
{
  QUARNET_ASSOC_CLASS(VxDbAssocKelBodyActionParam, VxDbAssocActionParam, VxDbImpAssocKelBodyActionParam)
public:
  // Without makeCopy the parameter takes ownership. On failure it is unchanged, and the body still belongs to the caller.
  virtual Velt::ErrorStatus setBody(BODY* body, bool makeCopy);
  virtual Velt::ErrorStatus setBody(const VxDbObjectId& entity, bool reads, bool writes, int order);
  // The body of an entity that is in no drawing is stored as a constant.
  virtual Velt::ErrorStatus setBody(VxDbEntity* entity, bool reads, bool writes, int order);
  // Null if there is no body. With makeCopy, the result belongs to the caller; otherwise, it is valid until the entity or the
  // parameter changes.
  virtual BODY* body(bool makeCopy) const;
  Velt::ErrorStatus getDependentOnCompoundObject(VxDbCompoundObjectId& object) const;   // NullId for a constant
};
