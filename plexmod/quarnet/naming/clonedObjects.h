// clonedObjects.h
//
// At the end of a cloning: every copy gets ids of its own for the names that it has from its original.
#pragma once

class VxDbIdMapping;

void giveClonesTheirOwnNames(const VxDbIdMapping& mapping);
