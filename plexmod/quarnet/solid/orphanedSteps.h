// orphanedSteps.h
//
// Steps of histories whose solids are gone.
#pragma once

#include "quarnetApi.h"

class VxDbDatabase;

// Deletes the step ids that no solid of the drawing uses any more, and answers their number. While any solid, history or
// step cannot be read, nothing is deleted: its ids would be missed.
QUARNET_API int vxdbiPurgeOrphanedSolidHistory(VxDbDatabase* drawing);
