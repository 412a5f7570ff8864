// dbGroup.h
//
// Entities that are selected together. A group is an entry of the drawing's group dictionary and lists its members; an
// entity may be in several. Each group is a persistent reactor of its members.
#pragma once

#include "dbObject.h"

class VxDbGroup : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbGroup)
public:
  VxDbGroup();

  // The group must be in the database. Velt::AlreadyExists, NotFound.
  Velt::ErrorStatus append(const VxDbObjectId& entity);
  Velt::ErrorStatus remove(const VxDbObjectId& entity);
  bool has(const VxDbObjectId& entity) const;
  // Without erased ones, in the order in which they were added.
  void allEntityIds(VxArray<VxDbObjectId>& entities) const;
};
