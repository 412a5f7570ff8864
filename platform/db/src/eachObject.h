// eachObject.h
//
// Work on all objects of a database. The objects may replace each other, add new ones and open anything meanwhile:
// everything goes by a copied list of ids.
#pragma once

#include "dbDatabase.h"
#include "dbImpObject.h"
#include "dbOpen.h"

// All living objects. What an erased object owns is gone with it.
inline std::vector<VxDbObjectId> vxdbAllObjects(VxDbDatabase& database)
{
  std::vector<VxDbObjectId> ids;
  for (VxDbHandleTableIterator walk(&database); !walk.done(); walk.step())
    if (!walk.id().isEffectivelyErased())
      ids.push_back(walk.id());
  return ids;
}

// Gives back an open that the object was given under the id. It may have another place by now, or have handed over
// its place together with the open.
inline void vxdbCloseWhereItIs(VxDbObject* object, const VxDbObjectId& id)
{
  VxDbObject* const holder = object->objectId().isNull() ? id.stub()->object : object;
  if (holder)
    holder->close();
}

// Opens one object after the other for read. Returns the first error, which may be that of opening, and the object that
// it belongs to.
template<class Work>
Velt::ErrorStatus vxdbForEach(const std::vector<VxDbObjectId>& ids, Work work, VxDbObjectId* failedObject = nullptr)
{
  Velt::ErrorStatus first = Velt::Ok;
  for (const VxDbObjectId& id : ids)
  {
    if (id.isErased())
      continue;
    VxDbObject* object = nullptr;
    Velt::ErrorStatus status = vxdbOpenObject(object, id, VxDb::kForRead);
    if (!status)
    {
      status = work(*object);
      vxdbCloseWhereItIs(object, id);
    }
    if (!status || first)
      continue;
    first = status;
    if (failedObject)
      *failedObject = id;
  }
  return first;
}
