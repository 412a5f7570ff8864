// bodyMerging.h
//
// Combines bodies of entities in the body of the first one, so that its remaining faces keep their addresses. All faces keep their
// colours and materials. If the kernel refuses, all entities stay as they were.
#pragma once

#include "dbColor.h"
#include "dbImpModelerGeometry.h"
#include "kernel/kelOwner.h"

#include <functional>

// The colour and material that new entities of a drawing get, and that the result of a combination takes.
struct CurrentLook
{
  // They come from the entity's drawing, else from the working one, else from the entity itself. With isKept, they are always the
  // entity's own, for a body that an action rebuilds.
  explicit CurrentLook(const VxDbImpEntity& entity, bool isKept = false);
  // Sets them on an entity. Its faces and the steps of its history keep their own.
  void giveTo(VxDbImpModelerGeometry& entity) const;

  VxCmColor color;
  VxDbObjectId material;
};

// Gives the colour and material of the entity to all faces of the body that have none of their own, if the receiver of the body has
// other ones. So the faces look as before.
void giveLookToFaces(BODY* body, const VxDbImpEntity& entity, const CurrentLook& receiver);

// Puts the result of the combination into the blank, which takes the current colour and material of the drawing. The tool is empty
// afterwards. Either body may be null, and `combine` may replace it by null or by another body.
using CombineFunction = std::function<Velt::ErrorStatus(BODY*& blank, BODY*& tool)>;
Velt::ErrorStatus combineBodies(VxDbImpModelerGeometry& blank, VxDbImpModelerGeometry& tool,
                                const CombineFunction& combine);

// Returns the volume that two bodies have in common as a new body. Null if there is none.
Velt::ErrorStatus intersectBodyCopies(const BODY* first, const BODY* second, KelOwner<BODY>& common);
