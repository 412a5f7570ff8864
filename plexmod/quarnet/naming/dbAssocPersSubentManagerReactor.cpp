/*
 * Passes database events on to the naming code through one reactor for the process. A deep clone
 * is entered in m_clonings when it begins and leaves it when it ends or is aborted; meanwhile
 * isCloning makes the manager refuse to delete steps. At a normal end the copies get new ids,
 * unless cloning is disabled or naming is off.
 */
#include "dbAssocPersSubentManagerReactor.h"

#include "clonedObjects.h"
#include "dbAssocPersSubentManager.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbPersSubentManager.h"
#include "hostHelpers.h"

namespace {

bool attached = false;
bool cloningDisabled = false;

VxDbAssocPersSubentManagerReactor& theReactor()
{
  // Never destroyed, so the event source cannot be left with a dangling pointer while the process
  // exits.
  static auto& reactor = *new VxDbAssocPersSubentManagerReactor;
  return reactor;
}

}   // namespace

void VxDbAssocPersSubentManagerReactor::attach()
{
  // Every manager that is constructed while naming is on calls this, so the flag prevents a second
  // registration.
  if (!attached)
    VxDbEventImp::vxDbEventObj()->addReactor(&theReactor());
  attached = true;
}

void VxDbAssocPersSubentManagerReactor::detach()
{
  if (attached)
    VxDbEventImp::vxDbEventObj()->removeReactor(&theReactor());
  attached = false;
}

bool VxDbAssocPersSubentManagerReactor::isAttached()
{
  return attached;
}

bool VxDbAssocPersSubentManagerReactor::isCloning()
{
  return !theReactor().m_clonings.empty();
}

// Remembering the earlier value lets disablers be nested, provided they end in reverse order.
VxDbAssocPersSubentManagerReactor::DeepCloningDisabler::DeepCloningDisabler(bool disable) : m_before(cloningDisabled)
{
  cloningDisabled = disable;
}

VxDbAssocPersSubentManagerReactor::DeepCloningDisabler::~DeepCloningDisabler()
{
  cloningDisabled = m_before;
}

// Marks the manager of earlier releases as changed, so that it is written together with the data that these releases
// expect in it.
void VxDbAssocPersSubentManagerReactor::databaseSaving(VxDbDatabase* database)
{
  VxDbObjectPointer<VxDbPersSubentManager> manager(VxDbPersSubentManager::getInstanceFromDatabase(database),
                                                   VxDb::kForWrite);
  if (manager)
    manager->assertWriteEnabled(false, true);   // there is nothing to undo
}

void VxDbAssocPersSubentManagerReactor::drawingOpened(VxDbDatabase* database)
{
  VxDbAssocPersSubentManager::fileReadCompleted(database, false);
}

void VxDbAssocPersSubentManagerReactor::dxfReadComplete(VxDbDatabase* database)
{
  VxDbAssocPersSubentManager::fileReadCompleted(database, false);
}

// Names are only valid together with their manager, so all objects have to be copied by cloning.
void VxDbAssocPersSubentManagerReactor::wblockNotice(VxDbDatabase* database)
{
  if (VxDbAssocPersSubentManager::hasManager(database))
    database->forceWblockDatabaseCopy();
}

void VxDbAssocPersSubentManagerReactor::deepCloneBegins(VxDbDatabase*, VxDbIdMapping& mapping)
{
  if (!cloningDisabled)
    m_clonings.insert(&mapping);
}

void VxDbAssocPersSubentManagerReactor::deepCloneAborted(VxDbIdMapping& mapping)
{
  m_clonings.erase(&mapping);
}

void VxDbAssocPersSubentManagerReactor::deepCloneEnds(VxDbIdMapping& mapping)
{
  // The mapping stays registered until the new ids are given, so no step is deleted while copies
  // still refer to the originals' steps. Erasing a mapping that was never entered does no harm.
  if (!cloningDisabled && !associativePersistenceIsOff())
    giveClonesNewIds(mapping);
  m_clonings.erase(&mapping);
}
