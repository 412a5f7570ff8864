// arraySubEntity.h
//
// One item of an associative array as an object: how it is moved, scaled and turned against its place in the array. The
// array's action knows the item by the id; an entity without such an action answers NullId, one without the item
// NullOutput.
#pragma once

#include "partOfEntity.h"

class VxDbArraySubEntity : public VxDbGeneralSubEntity
{
  QUARNET_CLASS(VxDbArraySubEntity);

public:
  using VxDbGeneralSubEntity::VxDbGeneralSubEntity;
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  // Of the block reference that stands for the item. One "by block" shows the array's colour.
  Velt::ErrorStatus getColor(VxCmColor& color) const override;
  Velt::ErrorStatus setColor(const VxCmColor& color) override;
};
