// copiedTogether.h
//
// When the copies of entities get an action of their own.
#pragma once

class VxDbAssocActionBody;
class VxDbIdMapping;

// Whether every entity that the action reads or writes is being copied, with the actions that edit it afterwards. A copy of
// anything less would act on originals, or on shapes that the action does not know. What is only read may also be mapped
// onto an entity that is there already.
bool isCopiedWithAllEntities(const VxDbAssocActionBody& body, const VxDbIdMapping& mapping);
