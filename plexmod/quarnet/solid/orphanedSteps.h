// orphanedSteps.h
//
// Steps of histories whose solids no longer exist.
#pragma once

#include "quarnetApi.h"

class VxDbDatabase;

// Deletes the step ids that no solid of the drawing uses any more, and returns their number. If a solid, history or step cannot be
// read, nothing is deleted: its ids would seem unused.
QUARNET_API int vxdbiPurgeOrphanedSolidHistory(VxDbDatabase* drawing);
