// bodyMerging.h
//
// Bodies of entities combined into one, where the first of them is: what is left of its faces keeps its address. Faces look
// afterwards as they did before. A refusal of the kernel leaves all entities as they were.
#pragma once

#include "dbColor.h"
#include "dbImpModelerGeometry.h"
#include "kernel/kelOwner.h"

#include <functional>

// How new entities of a drawing look: what the result of a combination takes.
struct CurrentLook
{
  // Of the entity's drawing, else the working one, else the entity itself. `isKept`: the last, for what is made anew.
  explicit CurrentLook(const VxDbImpEntity& entity, bool isKept = false);
  // Its faces keep their own looks, and so do the steps of a history.
  void giveTo(VxDbImpModelerGeometry& entity) const;

  VxCmColor color;
  VxDbObjectId material;
};

// Faces without a look of their own get the one that they have on the entity, where the receiver's is another.
void keepLook(BODY* body, const VxDbImpEntity& entity, const CurrentLook& receiver);

// The blank gets what the boolean leaves in its body, and the current look of the drawing; the tool is empty afterwards.
// Either body may be null; `combine` may put null or another one in its place.
using BodyCombination = std::function<Velt::ErrorStatus(BODY*& blank, BODY*& tool)>;
Velt::ErrorStatus combineBodies(VxDbImpModelerGeometry& blank, VxDbImpModelerGeometry& tool,
                                const BodyCombination& combine);

// The volume that two bodies have in common, as a new one; null when there is none.
Velt::ErrorStatus intersectBodyCopies(const BODY* first, const BODY* second, KelOwner<BODY>& common);
