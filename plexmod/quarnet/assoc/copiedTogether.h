// copiedTogether.h
//
// Decides whether an action is copied together with its entities.
#pragma once

class VxDbAssocActionBody;
class VxDbIdMapping;

// True if every entity that the action reads or writes is being copied, together with the actions that edit it afterwards.
// Otherwise a copy of the action would work on originals, or on shapes for which it was not made. An entity that is only read may
// also be mapped to an existing one.
bool isCopiedWithAllEntities(const VxDbAssocActionBody& body, const VxDbIdMapping& mapping);
