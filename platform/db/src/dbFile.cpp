#include "dbFile.h"

#include "dbDatabase.h"
#include "eachObject.h"
#include "vxText.h"

#include <algorithm>

// --- audits

void VxDbAuditInfo::printError(const VxDbObject* object, const wchar_t* name, const wchar_t* value,
                               const wchar_t* validation, const wchar_t* defaultValue)
{
  const VxString handle = object ? object->objectId().handle().toString() : VxString();
  aprintf(L"%s(%s) %s %s %s %s\n", object ? object->isA()->name() : L"", handle, name, value, validation, defaultValue);
}

Velt::ErrorStatus VxDbDatabase::audit(VxDbAuditInfo* info)
{
  if (!info)
    return Velt::InvalidInput;
  for (int pass = 1; pass <= 2; ++pass)
  {
    info->setPass(pass);
    for (const VxDbObjectId& id : vxdbAllObjects(*this))
    {
      if (id.isErased())
        continue;
      VxDbObject* object = nullptr;
      const auto status = info->fixErrors() ? vxdbOpenObjectOnLockedLayerForWrite(object, id, VxDbObject::desc())
                                            : vxdbOpenObject(object, id, VxDb::kForRead);
      if (status == Velt::BadRecord)
        info->errorsFound(pass == 1 ? 1 : 0);
      if (!object)
        continue;
      object->imp()->audit(info);
      vxdbCloseWhereItIs(object, id);
    }
  }
  return info->numErrors() == 0                  ? Velt::Ok
         : info->numFixes() >= info->numErrors() ? Velt::AllErrorsFixed
                                                 : Velt::ErrorsLeft;
}

// --- decomposition

VxDbDecompositionReactor::~VxDbDecompositionReactor() = default;
void VxDbDecompositionReactor::decompositionBegins(VxDbDatabase*)
{}
void VxDbDecompositionReactor::objectsDecomposed(VxDbDatabase*)
{}
void VxDbDecompositionReactor::decompositionOver(VxDbDatabase*)
{}

VxDbDecompositionManager* vxdbGetDecompositionManager()
{
  static VxDbDecompositionManager& manager = *new VxDbDecompositionManager;
  return &manager;
}

void VxDbDecompositionManager::addReactor(VxDbDecompositionReactor* reactor)
{
  if (reactor && std::find(m_reactors.begin(), m_reactors.end(), reactor) == m_reactors.end())
    m_reactors.push_back(reactor);
}

void VxDbDecompositionManager::removeReactor(VxDbDecompositionReactor* reactor)
{
  m_reactors.erase(std::remove(m_reactors.begin(), m_reactors.end(), reactor), m_reactors.end());
}

void VxDbDecompositionManager::notify(void (VxDbDecompositionReactor::*notification)(VxDbDatabase*),
                                      VxDbDatabase* scratch)
{
  for (VxDbDecompositionReactor* reactor : std::vector<VxDbDecompositionReactor*>(m_reactors))
    if (std::find(m_reactors.begin(), m_reactors.end(), reactor) != m_reactors.end())
      (reactor->*notification)(scratch);
}

// --- ids

Velt::ErrorStatus DbUtil::validateId(const VxDbObjectId& id, const VxRxClass* cls, int flags)
{
  constexpr int refuseErased = 8;
  if (id.isNull())
    return Velt::NullId;
  if (!id.isValid())
    return Velt::NoDatabase;
  if (cls && (!id.objectClass() || !id.objectClass()->isDerivedFrom(cls)))
    return Velt::WrongClass;
  return flags & refuseErased && id.isErased() ? Velt::Erased : Velt::Ok;
}
