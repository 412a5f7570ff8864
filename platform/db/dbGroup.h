// dbGroup.h
//
// Entities that are picked together. A group is an entry of the drawing's group dictionary and lists its members; an
// entity may be in several. Members know their groups as persistent reactors.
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
  void allEntityIds(VxArray<VxDbObjectId>& entities) const;   // living ones, in the order of joining
};
