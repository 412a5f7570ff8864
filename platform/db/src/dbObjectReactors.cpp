// Who wants to hear of an object's changes.

#include "dbImpObjectExtras.h"

namespace
{
template<class T> void addOnce(VxArray<T>& list, const T& value)
{
  if (!list.contains(value))
    list.append(value);
}
}

Velt::ErrorStatus VxDbObject::addPersistentReactor(const VxDbObjectId& id)
{
  if (id.isNull())
    return Velt::NullId;
  addOnce(m_imp->extras().persistentReactors, id);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbObject::removePersistentReactor(const VxDbObjectId& id)
{
  if (m_imp->m_extras)
  {
    VxArray<VxDbObjectId>& list = m_imp->m_extras->persistentReactors;
    list.removeAt(list.find(id));
  }
  return Velt::Ok;
}

void VxDbObject::addReactor(VxDbObjectReactor* reactor)
{
  if (reactor)
    addOnce(m_imp->extras().reactors, reactor);
}

void VxDbObject::removeReactor(VxDbObjectReactor* reactor)
{
  if (m_imp->m_extras)
  {
    VxArray<VxDbObjectReactor*>& list = m_imp->m_extras->reactors;
    list.removeAt(list.find(reactor));
  }
}

void VxDbObject::reactors(VxArray<VxDbObjectId>& persistent, VxArray<VxDbObjectReactor*>& transient) const
{
  persistent.removeAll();
  transient.removeAll();
  if (m_imp->m_extras)
  {
    persistent = m_imp->m_extras->persistentReactors;
    transient = m_imp->m_extras->reactors;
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
