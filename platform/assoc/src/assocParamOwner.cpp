/*
 * Keeps the ordered list of parameters for an action or another parameter, which is reached
 * through m_owner. Adding a parameter also makes m_owner its database owner, and owns relies on
 * that link.
 */
#include "assocParams.h"
#include "dbDatabase.h"
#include "writeAccess.h"

using Velt::ErrorStatus;

// An index of -1 appends and returns the place used: with 3 parameters it becomes 3. Values from 0
// to 3 insert there.
ErrorStatus VxDbImpAssocActionParamOwner::addParam(const VxDbObjectId& id, int& index)
{
  const VxDbObjectPointer<VxDbAssocActionParam> param(id, VxDb::kForWrite);
  if (!param)
    return param.status();
  if (index < -1 || index > m_params.length())
    return Velt::OutOfRange;
  if (m_params.contains(id))
    return Velt::AlreadyExists;
  const VxDbAssocWriteAccess writing(*m_owner.self());
  if (index < 0)
    index = m_params.length();
  m_params.insertAt(index, id);
  return param->setOwnerId(m_owner.objectId());
}

ErrorStatus VxDbImpAssocActionParamOwner::addParam(const VxString& name, VxRxClass* paramClass, VxDbObjectId& id,
                                                   int& index)
{
  id.setNull();
  index = -1;
  if (!m_owner.database())
    return Velt::NotInDatabase;
  VxRxObject* made = paramClass ? paramClass->create() : nullptr;
  auto* param = VxDbAssocActionParam::cast(made);
  if (!param)
  {
    delete made;
    return Velt::WrongClass;
  }
  param->setName(name);
  m_owner.database()->addVxDbObject(param, id);
  // Closed first, because addParam opens it again for writing.
  param->close();
  return addParam(id, index);
}

ErrorStatus VxDbImpAssocActionParamOwner::removeParam(const VxDbObjectId& id, bool alsoErase)
{
  const int place = m_params.find(id);
  if (place < 0)
    return Velt::NotFound;
  if (alsoErase)
    if (const VxDbObjectPointer<VxDbObject> param(id, VxDb::kForWrite); param)
      param->erase();   // while it is still listed, because it has to remove its dependencies from the action
  const VxDbAssocWriteAccess writing(*m_owner.self());
  m_params.removeAt(place);
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocActionParamOwner::removeAllParams(bool alsoErase)
{
  // Ends because each call shortens the list, even if the parameter cannot be opened.
  while (!m_params.isEmpty())
    removeParam(m_params.last(), alsoErase);
  return Velt::Ok;
}

VxDbObjectId VxDbImpAssocActionParamOwner::paramAtName(const VxString& name, int index) const
{
  // The index counts only parameters with this name, so 1 finds the second of them. A negative
  // index finds none.
  for (const VxDbObjectId& id : m_params)
    if (const VxDbObjectPointer<VxDbAssocActionParam> param(id); param && param->name() == name && index-- == 0)
      return id;
  return VxDbObjectId();
}

VxDbObjectId VxDbImpAssocActionParamOwner::paramAtIndex(int index) const
{
  return index >= 0 && index < m_params.length() ? m_params[index] : VxDbObjectId();
}

// The parameter must name this owner directly, and the chain above must end in a null id within
// 100 steps, so a circular chain gives false instead of an endless loop.
bool VxDbImpAssocActionParamOwner::owns(const VxDbObjectId& param) const
{
  constexpr int kDeepest = 100;
  VxDbObjectId above = m_owner.objectId();
  if (param.ownerId() != above)
    return false;
  for (int depth = 0; depth < kDeepest; ++depth, above = above.ownerId())
    if (above.isNull())
      return true;
  return false;
}

// Leaves the ids in the list, unlike removeAllParams.
void VxDbImpAssocActionParamOwner::eraseParams()
{
  for (const VxDbObjectId& id : m_params)
    if (const VxDbObjectPointer<VxDbObject> param(id, VxDb::kForWrite); param)
      param->erase();
}

void VxDbImpAssocActionParamOwner::listParams(VxDbFields& fields)
{
  fields.objects(90, 360, m_params);
}
