// sectionFill.h
//
// The hatch of a cut face.
#pragma once

#include "dbEntity.h"

class VxDbSectionSettings;

// Appends the hatch of a region, as the settings describe it for their current section type, or for the live section. It lies on
// the given plane, or on that of the region if `plane` is null. If cut faces are not hatched, nothing is appended, which is no
// failure. HatchTooDense if the hatch would have far too many lines.
Velt::ErrorStatus createSectionFillHatch(VxDbEntity* region, const VxDbSectionSettings* settings,
                                         const VxGePlane* plane, bool live, VxArray<VxDbEntity*>& hatches);
