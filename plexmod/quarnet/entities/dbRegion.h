// dbRegion.h
//
// A flat area as the rest of the host sees it. Its body is reached through dbImpModelerGeometry.h.
#pragma once

#include "dbEntity.h"

class VxDbRegion : public VxDbEntity
{
};
