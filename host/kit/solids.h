// solids.h
//
// The solids of a drawing, and their volume.
//
//   for (const VxDbObjectId& id : solidsIn(drawing))
//     std::printf("%.1f\n", volumeOf(*VxDbObjectPointer<VxDb3dSolid>(id)));
#pragma once

#include "dbTypes.h"

#include <vector>

class VxDb3dSolid;
class VxDbDatabase;

std::vector<VxDbObjectId> solidsIn(VxDbDatabase& drawing);   // in its model space, but not in blocks
double volumeOf(const VxDb3dSolid& solid);                   // 0 if the solid is empty; see also getMassProp
