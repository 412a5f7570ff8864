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
  // dependency is created all the same.
  virtual Velt::ErrorStatus setFaceRef(const VxDbFaceRef& face, bool reads, bool writes, int order);
  // Several when the face was split since, none when it is gone.
  virtual Velt::ErrorStatus getFaceRef(VxArray<VxDbFaceRef>& faces) const;
  // Gives the face another shape, if its entity allows that. NothingToOffer for a constant, which is removed.
  virtual Velt::ErrorStatus setFaceSubentityGeometry(const VxGeSurface* surface);
  Velt::ErrorStatus getDependentOnCompoundObject(VxDbCompoundObjectId& object) const;
};
