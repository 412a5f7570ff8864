// surfaceActionExtensions.h
//
// What the host's framework asks the module about entities with a kernel body.
#pragma once

#include "assocDrag.h"
#include "moduleClass.h"

// In a drag the actions work on copies. An entity that is edited in place starts from its state before the edits. Each
// copy knows the object that it stands for.
class VxDbAssocKelBasedEntityDragPE : public VxDbAssocEntityDragPE
{
  QUARNET_CLASS(VxDbAssocKelBasedEntityDragPE);

public:
  VxDbEntity* makeEntityCloneForDragging(VxDbEntity* entity) override;
};

// Surfaces that were mirrored without what they are made from lose their actions, which would take them back. Without a
// kernel a pass with actions on bodies waits as a whole.
void watchEvaluations();
