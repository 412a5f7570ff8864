// dbAssocFaceActionParam.h
//
// A face as an input of an action: one of an entity, found again by its name whenever somebody asks, or a constant body
// that stands for it.
#pragma once

#include "assocClass.h"
#include "assocParams.h"

class VxDbImpAssocFaceActionParam;

class QUARNET_API VxDbAssocFaceActionParam : public VxDbAssocActionParam
{
  QUARNET_ASSOC_CLASS(VxDbAssocFaceActionParam, VxDbAssocActionParam, VxDbImpAssocFaceActionParam)
public:
  // Without a part the whole entity is meant. WrongSubentType for a part that is no face: the dependency is made all
  // the same.
  virtual Velt::ErrorStatus setFaceRef(const VxDbFaceRef& face, bool reads, bool writes, int order);
  // Several when the face was split since, none when it is gone.
  virtual Velt::ErrorStatus getFaceRef(VxArray<VxDbFaceRef>& faces) const;
  // Another shape for the face, where its entity allows that. NothingToOffer for a constant, which is empty afterwards.
  virtual Velt::ErrorStatus setFaceSubentityGeometry(const VxGeSurface* surface);
  Velt::ErrorStatus getDependentOnCompoundObject(VxDbCompoundObjectId& object) const;
};
