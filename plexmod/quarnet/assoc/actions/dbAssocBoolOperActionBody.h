// dbAssocBoolOperActionBody.h
//
// Keeps a union, an intersection or a subtraction. Its operands are two sets of entities: a union or an intersection works
// within each set, into its first entity; a subtraction unites the first set and takes the second from it. All operands but
// the very first are hidden, since they are still needed.
#pragma once

#include "assocActionBody.h"
#include "assocClass.h"

class VxDbImpAssocBoolOperActionBody;

class QUARNET_API VxDbAssocBoolOperActionBody : public VxDbAssocActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocBoolOperActionBody, VxDbAssocActionBody, VxDbImpAssocBoolOperActionBody)
public:
  // The operands come as an array of two sets. InvalidInput for those that do not combine: then nothing is hidden.
  Velt::ErrorStatus setup(VxDb::BoolOperType operation, const VxArray<VxDbObjectId>* operands);
  Velt::ErrorStatus getDependencySets(VxArray<VxDbObjectId>* sets) const;
  Velt::ErrorStatus getEntitySets(VxArray<VxDbObjectId>* sets) const;   // null for an operand that is gone
  VxDb::BoolOperType boolOperType() const;
  bool hasChanged(const VxDbObjectId& entity) const;   // others it only uses

  // InvalidInput without a first entity. A failure leaves nothing behind but hidden operands.
  static Velt::ErrorStatus createAndPostToDatabase(VxDb::BoolOperType operation, const VxArray<VxDbObjectId>* operands,
                                                   VxDbObjectId& action, VxDbObjectId& body);
};
