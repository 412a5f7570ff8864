/*
 * Holds an engine whose content comes from the drawing when the object is read, and goes back
 * through the same listFields on writing. Only when a file is written for a version below 30 does
 * the stream get other data: the solid entries of the drawing's naming manager, in the version of
 * the engine held here. The object is found and created under one fixed key.
 */
#include "dbPersSubentManager.h"

#include "dbAssocPersSubentManager.h"
#include "dbAssocPersSubentManagerReactor.h"
#include "dbImpAssocPersSubentManager.h"
#include "dbImpPersSubentManager.h"
#include "dbOpen.h"
#include "kernel/kernelRuntime.h"
#include "namedManager.h"

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbPersSubentManager, VxDbImpPersSubentManager)

namespace {

constexpr const wchar_t* kKey = L"VELT_PERSUBENTMGR";

// While it lives, the engine writes data of the given version.
class EngineVersion
{
public:
  EngineVersion(PersSubentNaming::PersSubentManager& engine, unsigned version)
    : m_engine(engine), m_before(engine.version())
  {
    engine.setVersion(version);
  }
  ~EngineVersion() { m_engine.setVersion(m_before); }
  EngineVersion(const EngineVersion&) = delete;
  EngineVersion& operator=(const EngineVersion&) = delete;

private:
  PersSubentNaming::PersSubentManager& m_engine;
  unsigned m_before = 0;
};

}   // namespace

void VxDbPersSubentManager::createIfItDoesNotExist(VxDbDatabase* database)
{
  VxDbObjectId id;
  // Any status other than NotFound, including success, leaves the drawing as it is, so an existing
  // object is not replaced.
  if (findNamedManager(database, kKey, id) == Velt::NotFound)
    makeNamedManager(database, kKey, desc());
}

VxDbObjectId VxDbPersSubentManager::getInstanceFromDatabase(const VxDbDatabase* database)
{
  VxDbObjectId id;
  // With associative persistence off, the result is a null id even if the drawing has the object.
  if (!associativePersistenceIsOff())
    findNamedManager(const_cast<VxDbDatabase*>(database), kKey, id);
  return id;
}

VxDbImpPersSubentManager::VxDbImpPersSubentManager(VxDbObject* self) : VxDbImpFieldsObject(self), m_engine(2)
{
  if (associativePersistenceIsOff())
    return;
  modelerStart();
  VxDbAssocPersSubentManagerReactor::attach();
}

// Writes the steps of solids' histories, which earlier releases expect in this object. False if the drawing has no
// naming manager.
bool VxDbImpPersSubentManager::writeOfNamingManager(PersSubentNaming::OutputStream& stream)
{
  const VxDbObjectPointer<VxDbAssocPersSubentManager> manager(
    VxDbAssocPersSubentManager::getInstanceFromDatabase(database(), false));
  if (!manager)
    return false;
  VxDbImpAssocPersSubentManager& names = *manager->imp();
  // The version is only lent: the manager's engine gets its own back on return, or its later
  // writes would use the wrong one.
  const EngineVersion version(names.engine(), m_engine.version());
  // With true, an id passes only if it is in solidIds: of 4 and 5, the set {4, 9} lets through 4.
  SolidIdFilter solidIds(names.solidIds(), true);
  names.engine().write(&stream, &solidIds);
  return true;
}

void VxDbImpPersSubentManager::listFields(VxDbFields& fields)
{
  if (!fields.beginClass(L"VxDbPersSubentManager"))
    return;
  if (fields.isReading())
  {
    // Refused before the engine sees the stream, so its content stays untouched.
    if (associativePersistenceIsOff())
      return fields.refuse(Velt::UnknownVersion);
    NamingInputStream stream(fields);
    m_engine.read(&stream);
    if (stream.isFailed())
      fields.refuse(Velt::ForeignGroup);
    return;
  }
  constexpr int kFirstWithNamingManager = 30;
  // Version 29 in a file filer qualifies, 30 does not. Other filers always get this object's own
  // engine.
  const bool isForEarlierRelease =
    fields.filerType() == VxDb::kFileFiler && fields.dwgVersion() < kFirstWithNamingManager;
  NamingOutputStream stream(fields);
  // When writeOfNamingManager returns false it has written nothing yet, so the own engine's data
  // can follow in the same stream.
  if (!isForEarlierRelease || !writeOfNamingManager(stream))
    m_engine.write(&stream);
}
