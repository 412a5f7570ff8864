// sectionFill.h
//
// The hatch of a cut face.
#pragma once

#include "dbEntity.h"

class VxDbSectionSettings;

// Of a region, as the settings have it for their current section type or for the live section; on the plane, when there is
// one, else on the region's own. Nothing, and no failure, where cut faces are not hatched. HatchTooDense for a hatch
// far too dense.
Velt::ErrorStatus createSectionFillHatch(VxDbEntity* region, const VxDbSectionSettings* settings,
                                         const VxGePlane* plane, bool live, VxArray<VxDbEntity*>& hatches);
