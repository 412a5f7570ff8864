// arraySubEntity.h
//
// An item of an associative array as an object with members: its offset, scale and rotation relative to its regular
// place in the array. The item is found by its id in the action that controls the array. The functions return NullId if
// the entity has no such action, and NullOutput if the action has no such item.
#pragma once

#include "partOfEntity.h"

class VxDbArraySubEntity : public VxDbGeneralSubEntity
{
  QUARNET_CLASS(VxDbArraySubEntity);

public:
  using VxDbGeneralSubEntity::VxDbGeneralSubEntity;
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  // The colour of the block reference that displays the item. If that is "by block", the array's colour is returned.
  Velt::ErrorStatus getColor(VxCmColor& color) const override;
  Velt::ErrorStatus setColor(const VxCmColor& color) override;
};
