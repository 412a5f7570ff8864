// dbAssocFaceActionParam.h
//
// A face as an input of an action: a face of an entity, which is found by its name at each call, or a face of a
// constant body.
#pragma once

#include "assocClass.h"
#include "assocParams.h"

class VxDbImpAssocFaceActionParam;

class QUARNET_API VxDbAssocFaceActionParam : public VxDbAssocActionParam
{
  QUARNET_ASSOC_CLASS(VxDbAssocFaceActionParam, VxDbAssocActionParam, VxDbImpAssocFaceActionParam)
public:
  // A reference without a sub-entity means the whole entity. WrongSubentType if the sub-entity is not a face; the
  // dependency is still created.
  virtual Velt::ErrorStatus setFaceRef(const VxDbFaceRef& face, bool reads, bool writes, int order);
  // Returns several faces if the face was split, and none if it no longer exists.
  virtual Velt::ErrorStatus getFaceRef(VxArray<VxDbFaceRef>& faces) const;
  // Gives the face another shape, if its entity allows that. A constant face is removed instead, with the status
  // NothingToOffer.
  virtual Velt::ErrorStatus setFaceSubentityGeometry(const VxGeSurface* surface);
  Velt::ErrorStatus getDependentOnCompoundObject(VxDbCompoundObjectId& object) const;
};
