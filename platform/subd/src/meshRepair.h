// meshRepair.h
//
// Mends face lists that come from other programs.
#pragma once

#include "topology.h"

// The list without corners that repeat their neighbour and without double faces (a face and its reverse count as the
// same), the faces of each connected piece turned to agree with its first one. Counts every change.
VxArray<int> sdRepairedFaces(int vertexCount, const VxArray<int>& faceList, unsigned& repairs);
