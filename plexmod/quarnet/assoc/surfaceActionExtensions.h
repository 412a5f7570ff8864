// surfaceActionExtensions.h
//
// The extension by which the host copies entities with a kernel body for a drag, and a callback for all evaluations.
#pragma once

#include "assocDrag.h"
#include "moduleClass.h"

// Makes the copies on which actions work during a drag. The copy of an entity that is edited in place has the state
// before the edits. Each copy knows its original.
class VxDbAssocKelBasedEntityDragPE : public VxDbAssocEntityDragPE
{
  QUARNET_CLASS(VxDbAssocKelBasedEntityDragPE);

public:
  VxDbEntity* makeEntityCloneForDragging(VxDbEntity* entity) override;
};

// Registers a callback for all evaluations. Surfaces that were mirrored without their inputs lose their actions, which
// would undo that. An evaluation with actions on bodies is cancelled if there is no kernel.
void watchEvaluations();
