// eachObject.h
//
// Functions that work on all objects of a database. They go through a copied list of ids, so objects may be opened,
// added and replaced meanwhile.
#pragma once

#include "dbDatabase.h"
#include "dbImpObject.h"
#include "dbOpen.h"

// Returns the objects that are not erased, neither themselves nor through one of their owners.
inline std::vector<VxDbObjectId> vxdbAllObjects(VxDbDatabase& database)
{
  std::vector<VxDbObjectId> ids;
  for (VxDbHandleTableIterator walk(&database); !walk.done(); walk.step())
    if (!walk.id().isEffectivelyErased())
      ids.push_back(walk.id());
  return ids;
}

// Closes an object that was opened under this id. Meanwhile it may have got another id, or another object may have
// taken over its id together with the open.
inline void vxdbCloseWhereItIs(VxDbObject* object, const VxDbObjectId& id)
{
  VxDbObject* const holder = object->objectId().isNull() ? id.stub()->object : object;
  if (holder)
    holder->close();
}

// Opens one object after the other for read and calls `work`. Returns the first error, which may come from opening, and
// the id of the object that caused it.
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
