// loftServices.h
//
// Data by which the host places its own handles on a loft: a lofted surface, a loft in the history of a solid, or a solid whose
// history begins with a loft. `id` returns the step's object id, null for a surface. Other objects are refused with WrongKind.
#pragma once

#include "dbTypes.h"
#include "geBase.h"
#include "quarnetApi.h"
#include "veltStatus.h"

class VxDb3dSolid;
class VxDbFullSubentPath;
class VxDbObject;
class VxDbShHistoryNode;
class VxGePlane;

// Opens the shape from which the solid's history starts. NoObject if the solid has no history.
QUARNET_API Velt::ErrorStatus vxdbGetNodeFromSolid(VxDb3dSolid* solid, VxDbShHistoryNode*& node, VxDb::OpenMode mode);

// Returns the planes in which the host shows the draft angles at the first and at the last section.
QUARNET_API Velt::ErrorStatus vxdbGetDraftAnglePlanes(const VxDbObject* loft, const VxGeVector3d& direction,
                                                      VxGePlane& start, VxGePlane& end, VxDbObjectId& id);
QUARNET_API Velt::ErrorStatus vxdbGetDraftAnglePlanes(const VxDbFullSubentPath& step, const VxGeVector3d& direction,
                                                      VxGePlane& start, VxGePlane& end, VxDbObjectId& id);

// Returns a position for a menu: beside the loft and near a section, where the menu does not cover the loft.
QUARNET_API Velt::ErrorStatus vxdbGetMenuGripPosition(const VxDbObject* loft, const VxGeVector3d& viewDir,
                                                      double viewUnit, VxGePoint3d& position, VxDbObjectId& id);
QUARNET_API Velt::ErrorStatus vxdbGetMenuGripPosition(const VxDbFullSubentPath& step, const VxGeVector3d& viewDir,
                                                      double viewUnit, VxGePoint3d& position, VxDbObjectId& id);
