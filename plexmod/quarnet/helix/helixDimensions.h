// helixDimensions.h
//
// The dimensions beside the grips of a helix: one that shows a size while the pointer rests on a grip, two that take
// values while it is dragged. The helix keeps their records, the host everything else.
#pragma once

#include "dbImpHelix.h"
#include "gripHelixAppData.h"

class VxDbDimData;

// Callbacks of the grips.
void addHoverDimensions(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& dimensions);
void addEditDimensions(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& dimensions);

// After a drag of one grip by the offset.
void updateDimensions(const VxDbImpHelix& helix, const VxDbHelixData& before, const VxGripHelixAppData& grip,
                      const VxGeVector3d& offset);
