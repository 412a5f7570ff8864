// clonedObjects.h
//
// Gives copied objects new ids of the naming manager, instead of those of their originals. Called at the end of a deep
// clone.
#pragma once

class VxDbIdMapping;

void giveClonesNewIds(const VxDbIdMapping& mapping);
