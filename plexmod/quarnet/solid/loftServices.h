// loftServices.h
//
// What the host asks of lofts, for marks of its own: of a lofted surface, of a loft in the history of a solid, or of a solid
// that begins with one. The last comes out as an id, null for a surface. Other objects are refused with WrongKind.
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

// The step that all begins with, opened; NoObject for a solid without a history.
QUARNET_API Velt::ErrorStatus vxdbGetNodeFromSolid(VxDb3dSolid* solid, VxDbShHistoryNode*& node, VxDb::OpenMode mode);

// The planes in which angles show how the loft leaves its first section, and how it comes to its last.
QUARNET_API Velt::ErrorStatus vxdbGetDraftAnglePlanes(const VxDbObject* loft, const VxGeVector3d& direction,
                                                      VxGePlane& start, VxGePlane& end, VxDbObjectId& id);
QUARNET_API Velt::ErrorStatus vxdbGetDraftAnglePlanes(const VxDbFullSubentPath& step, const VxGeVector3d& direction,
                                                      VxGePlane& start, VxGePlane& end, VxDbObjectId& id);

// Beside the loft, near a section, where a menu does not cover it.
QUARNET_API Velt::ErrorStatus vxdbGetMenuGripPosition(const VxDbObject* loft, const VxGeVector3d& viewDir,
                                                      double viewUnit, VxGePoint3d& position, VxDbObjectId& id);
QUARNET_API Velt::ErrorStatus vxdbGetMenuGripPosition(const VxDbFullSubentPath& step, const VxGeVector3d& viewDir,
                                                      double viewUnit, VxGePoint3d& position, VxDbObjectId& id);
