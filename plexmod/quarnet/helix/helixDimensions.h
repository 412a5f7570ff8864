// helixDimensions.h
//
// The dimensions that are shown at the grips of a helix: one that displays a size while the pointer rests on a grip,
// and two that accept typed values while the grip is dragged. The helix owns their records, the host everything else.
#pragma once

#include "dbImpHelix.h"
#include "gripHelixAppData.h"

class VxDbDimData;

// Callbacks of the grips.
void addHoverDimensions(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& dimensions);
void addEditDimensions(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& dimensions);

// Updates the dimensions after one grip has been dragged by the offset.
void updateDimensions(const VxDbImpHelix& helix, const VxDbHelixData& before, const VxGripHelixAppData& grip,
                      const VxGeVector3d& offset);
