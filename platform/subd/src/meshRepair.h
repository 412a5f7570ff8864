// meshRepair.h
//
// Repairs face lists that come from other programs.
#pragma once

#include "topology.h"

// Returns the list without repeated corners and without duplicate faces; a face and its reverse are duplicates as well.
// Reverses faces so that all of a connected piece have the orientation of its first one. `repairs` returns the number
// of changes.
VxArray<int> sdRepairedFaces(int vertexCount, const VxArray<int>& faceList, unsigned& repairs);
