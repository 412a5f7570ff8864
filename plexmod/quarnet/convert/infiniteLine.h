// infiniteLine.h
//
// Cuts rays and construction lines to the extents of their drawing, for operations that need end points.
#pragma once

#include "geBase.h"

class VxDbEntity;

// False for any other entity, for a line within a block, and without a drawing.
bool clipToDrawing(const VxDbEntity* line, VxGePoint3d& start, VxGePoint3d& end);
