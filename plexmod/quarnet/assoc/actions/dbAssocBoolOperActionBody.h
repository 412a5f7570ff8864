// dbAssocBoolOperActionBody.h
//
// The action that repeats a union, an intersection or a subtraction when an operand changes. The operands are two sets of entities.
// A union or an intersection combines each set into its first entity; a subtraction unites the first set and subtracts the second
// from it. All operands except the very first are hidden, not erased, because the next evaluation needs them.
#pragma once

#include "assocActionBody.h"
#include "assocClass.h"

class VxDbImpAssocBoolOperActionBody;

class QUARNET_API VxDbAssocBoolOperActionBody : public VxDbAssocActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocBoolOperActionBody, VxDbAssocActionBody, VxDbImpAssocBoolOperActionBody)
public:
  // `operands` is an array of two sets. InvalidInput, with nothing hidden, if they cannot be combined.
  Velt::ErrorStatus setup(VxDb::BoolOperType operation, const VxArray<VxDbObjectId>* operands);
  Velt::ErrorStatus getDependencySets(VxArray<VxDbObjectId>* sets) const;
  Velt::ErrorStatus getEntitySets(VxArray<VxDbObjectId>* sets) const;   // null for an operand that no longer exists
  VxDb::BoolOperType boolOperType() const;
  bool hasChanged(const VxDbObjectId& entity) const;   // true for targets, false for tools

  // InvalidInput if the first set is empty. After other failures, the action no longer exists, but operands may stay hidden.
  static Velt::ErrorStatus createAndPostToDatabase(VxDb::BoolOperType operation, const VxArray<VxDbObjectId>* operands,
                                                   VxDbObjectId& action, VxDbObjectId& body);
};
