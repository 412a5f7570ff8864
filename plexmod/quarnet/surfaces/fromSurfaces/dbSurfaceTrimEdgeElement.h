// dbSurfaceTrimEdgeElement.h
//
// One trim of a surface as palettes list it: the action that made it, and whether the trim still follows that action.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

class VxRxMemberCollectionBuilder;

enum MaintainAssociativityTypeEnum : Int32 { kMaintainAssocYes = 0, kMaintainAssocRemove = 1, kMaintainAssocNo = 2 };

struct QUARNET_API VxDbSurfaceTrimEdgeElement
{
  VxDbObjectId objectId;
  MaintainAssociativityTypeEnum associativity = kMaintainAssocYes;

  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  // True if both are the same trim, whatever its associativity.
  bool operator==(const VxDbSurfaceTrimEdgeElement& other) const { return objectId == other.objectId; }
};
