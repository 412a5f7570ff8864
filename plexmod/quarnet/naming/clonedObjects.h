// clonedObjects.h
//
// Called at the end of a deep clone: the copies get ids of their own in place of those that they have from their
// originals.
#pragma once

class VxDbIdMapping;

void giveClonesNewIds(const VxDbIdMapping& mapping);
