// The reactors of an object, and its extension dictionary.

#include "dbDatabase.h"
#include "dbImpObjectExtras.h"
#include "dbOpen.h"
#include "dbReactor.h"
#include "dbUndoLog.h"

VxDbObjectReactor::~VxDbObjectReactor() = default;

void VxDbObjectReactor::notify(int, bool, VxDbObject*, VxDbObject*)
{}

// The list may be changed however the object is open, so it has an undo record of its own. The record refers to the
// stub, because the list stays there when another object takes the stub.
Velt::ErrorStatus VxDbImpObject::changeReactors(const VxArray<VxDbObjectId>& changed)
{
  if (m_stub)
    m_stub->database->undoLog().recordExchange([stub = m_stub, other = persistentReactors()]() mutable {
      std::swap(stub->object->imp()->extras().persistentReactors, other);
    });
  extras().persistentReactors = changed;
  return Velt::Ok;
}

const VxArray<VxDbObjectId>& VxDbImpObject::persistentReactors() const
{
  static const VxArray<VxDbObjectId>& none = *new VxArray<VxDbObjectId>;
  return m_extras ? m_extras->persistentReactors : none;
}

Velt::ErrorStatus VxDbObject::addPersistentReactor(const VxDbObjectId& id)
{
  if (id.isNull())
    return Velt::NullId;
  VxArray<VxDbObjectId> list = m_imp->persistentReactors();
  if (list.contains(id))
    return Velt::Ok;
  list.append(id);
  return m_imp->changeReactors(list);
}

Velt::ErrorStatus VxDbObject::removePersistentReactor(const VxDbObjectId& id)
{
  VxArray<VxDbObjectId> list = m_imp->persistentReactors();
  const int place = list.find(id);
  if (place < 0)
    return Velt::NotFound;
  list.removeAt(place);
  return m_imp->changeReactors(list);
}

void VxDbObject::addReactor(VxDbObjectReactor* reactor)
{
  if (reactor && !m_imp->extras().reactors.contains(reactor))
    m_imp->extras().reactors.append(reactor);
}

void VxDbObject::removeReactor(VxDbObjectReactor* reactor)
{
  if (m_imp->m_extras)
    m_imp->m_extras->reactors.removeAt(m_imp->m_extras->reactors.find(reactor));
}

void VxDbObject::reactors(VxArray<VxDbObjectId>& persistent, VxArray<VxDbObjectReactor*>& transient) const
{
  persistent = m_imp->persistentReactors();
  transient = m_imp->m_extras ? m_imp->m_extras->reactors : VxArray<VxDbObjectReactor*>();
}

void vxdbNotifyReactors(int what, VxDbObject* source, VxDbObject* other)
{
  const bool byUndo = source->imp()->isUndoing();
  VxArray<VxDbObjectId> persistent;
  VxArray<VxDbObjectReactor*> transient;
  source->reactors(persistent, transient);
  for (const VxDbObjectId& id : persistent)
  {
    VxDbObjectPointer<VxDbObject> listener(id, VxDb::kForNotify);
    if (VxDbObjectReactor* reactor = listener ? listener->asReactor() : nullptr)
      reactor->notify(what, byUndo, source, other);
  }
  for (VxDbObjectReactor* reactor : transient)
  {
    VxArray<VxDbObjectReactor*> present;
    source->reactors(persistent, present);
    if (present.contains(reactor))
      reactor->notify(what, byUndo, source, other);
  }
}

VxDbObjectId VxDbImpObject::extensionDictionary() const
{
  return m_extras ? m_extras->extensionDictionary : VxDbObjectId();
}

Velt::ErrorStatus VxDbImpObject::setExtensionDictionary(const VxDbObjectId& id)
{
  assertWriteEnabled();
  extras().extensionDictionary = id;
  return Velt::Ok;
}

VxDbObjectId VxDbObject::extensionDictionary() const
{
  return m_imp->extensionDictionary();
}
