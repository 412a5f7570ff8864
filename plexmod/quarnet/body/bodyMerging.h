// bodyMerging.h
//
// Bodies of entities combined into one. It happens on copies: the entities are told only when it has worked, so a
// refusal of the kernel leaves them as they were.
#pragma once

#include "dbColor.h"
#include "dbImpModelerGeometry.h"
#include "kernel/kelOwner.h"

// How new entities of a drawing look: what the result of a combination takes.
struct CurrentLook
{
  // Of the entity's drawing, else the working one, else the entity itself.
  explicit CurrentLook(const VxDbImpEntity& entity);
  void giveTo(VxDbImpEntity& entity) const;   // its faces keep their own looks

  VxCmColor color;
  VxDbObjectId material;
};

// Faces without a look of their own get the one that they have on the entity, where the receiver's is another.
void keepLook(BODY* body, const VxDbImpEntity& entity, const CurrentLook& receiver);

// A copy that keeps the look. Null for an empty entity.
KelOwner<BODY> copyWithLook(VxDbImpModelerGeometry& entity, const CurrentLook& receiver);

// The volume that two bodies have in common, as a new one; null when there is none.
Velt::ErrorStatus intersectBodyCopies(const BODY* first, const BODY* second, KelOwner<BODY>& common);
