// db3dSolid.h
//
// A solid as the rest of the host sees it. Its body is reached through dbImpModelerGeometry.h.
#pragma once

#include "dbEntity.h"

class VxDb3dSolid : public VxDbEntity
{
};
