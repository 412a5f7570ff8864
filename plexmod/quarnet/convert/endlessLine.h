// endlessLine.h
//
// Rays and construction lines as the piece that crosses the extents of their drawing, for operations that need ends.
#pragma once

#include "geBase.h"

class VxDbEntity;

// False for any other entity, for one that lies in a block, and without a drawing.
bool clipToDrawing(const VxDbEntity* line, VxGePoint3d& start, VxGePoint3d& end);
