/*
 * Stores and files the one thing the base manager knows, the name of the external object. The
 * public class forwards both name functions to its implementation object, which refuses an empty
 * name before the stored one is touched.
 */
#include "dbAssocExternalPersSubentIdManager.h"

using Velt::ErrorStatus;
using Manager = VxDbAssocExternalPersSubentIdManager;
using Imp = VxDbImpAssocExternalPersSubentIdManager;

QUARNET_DEFINE_CLASS(VxDbAssocExternalPersSubentIdManager)
QUARNET_DEFINE_ASSOC_CONSTRUCTOR(VxDbAssocExternalPersSubentIdManager, Imp)
QUARNET_FORWARD(const VxString& Manager::externalObjectName() const, externalObjectName())
QUARNET_FORWARD(ErrorStatus Manager::setExternalObjectName(const VxString& name), setExternalObjectName(name))

void* Manager::operator new(size_t size)
{
  // Passes the size of Imp along with that of the object; such a block must go back through
  // vxFreeWithImp, as operator delete does.
  return vxAllocWithImp(size, sizeof(Imp));
}

ErrorStatus Imp::setExternalObjectName(const VxString& name)
{
  return name.isEmpty() ? Velt::InvalidInput : change(m_name, name);
}

void Imp::listFields(VxDbFields& fields)
{
  if (!fields.beginClass(L"VxDbAssocExternalPersSubentIdManager"))
    return;
  fields.version(90, UInt16(0));
  fields.required(1, m_name);
}
