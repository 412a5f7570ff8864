// dbReactor.h
//
// Notification of changes to one object. A reactor is attached to the object by pointer (VxDbObject::addReactor), or it
// is an object of the same database that implements asReactor() and is attached by id; then it is filed with the
// object.
//
// Reactors are notified at the end of a write session, in the order in which they were added, and once for each kind of
// notice, however much has changed.
#pragma once

#include "dbObject.h"

class VxDbObjectReactor
{
public:
  enum Notice { kModified = 1, kErased = 2, kCopied = 3, kUnErased = 4 };

  virtual ~VxDbObjectReactor();
  // byUndo: undo or redo changed the object. `other` is the copy when the object was copied.
  virtual void notify(int what, bool byUndo, VxDbObject* source, VxDbObject* other);
};

// Notifies all reactors of the object. A reactor may remove itself or others meanwhile.
void vxdbNotifyReactors(int what, VxDbObject* source, VxDbObject* other = nullptr);

// Called by the public transformBy of entities before anything moves; null takes it away.
void vxdbSetTransformHook(void (*hook)(class VxDbEntity* entity, const class VxGeMatrix3d& matrix));
