/*
 * Gathers the naming ids met while a drawing is read, and lets the manager drop the unused ones at
 * the end. The reading functions pass ids on only if they come from a file, and objects that
 * report themselves are remembered so that they can be asked again. Everything goes through the
 * collector of the database, which is no longer found once it is closed. fileReadCompleted ends
 * the process, and ids read after it are not collected.
 */
#include "dbAssocFileReadPersIdsCollector.h"

#include "dbAssocPersSubentManager.h"
#include "dbAssocPersSubentManagerReactor.h"
#include "dbDatabase.h"
#include "dbFields.h"
#include "dbImpAssocPersSubentManager.h"
#include "dbOpen.h"
#include "namesOnObjects.h"

using Velt::ErrorStatus;
using Manager = VxDbAssocPersSubentManager;

// --- the collector

VxDbAssocFileReadPersIdsCollector* VxDbAssocFileReadPersIdsCollector::of(VxDbDatabase* database)
{
  auto* const collector = database ? database->imp()->getAssocFileReadPersIdsCollector() : nullptr;
  return collector && !collector->m_closed ? collector : nullptr;
}

void VxDbAssocFileReadPersIdsCollector::add(UInt32 id)
{
  // 0 stands for no id.
  if (id == 0)
    return;
  // fileReadCompleted purges only if the reactor is attached, so it is attached with the first id
  // that is collected.
  VxDbAssocPersSubentManagerReactor::attach();
  m_ids.push_back(id);
}

void VxDbAssocFileReadPersIdsCollector::addUsedIds(const VxDbObject* object, const VxString& application)
{
  VxArray<UInt32> ids;
  Manager::getUsedIdsAtObject(object, ids, application);
  for (const UInt32 id : ids)
    add(id);
}

void VxDbAssocFileReadPersIdsCollector::addIdsOf(const VxDbObject* object)
{
  addUsedIds(object, VxString());
  addUsedIds(object, kStepIdApplication);
  // Only objects that can be opened again by their id are remembered for the second round.
  if (!object->objectId().isNull() && !object->objectId().isErased())
    m_objects.push_back(object->objectId());
}

void VxDbAssocFileReadPersIdsCollector::addIdsOfReportedObjects()
{
  // addIdsOf appends to m_objects, so the loop must run over a separate list. The entries it adds
  // again are dropped at the end.
  std::vector<VxDbObjectId> reported;
  reported.swap(m_objects);
  for (const VxDbObjectId& id : reported)
    if (const VxDbObjectPointer<VxDbObject> object(id); object)
      addIdsOf(object.object());
  m_objects.clear();
}

void VxDbAssocFileReadPersIdsCollector::close()
{
  *this = {};
  // The assignment above also resets this flag, so it has to be set afterwards.
  m_closed = true;
}

// --- what the manager offers to readers

void Manager::addToFileReadIdCollector(VxDbDatabase* database, UInt32 id)
{
  auto* const collector = VxDbAssocFileReadPersIdsCollector::of(database);
  if (collector && !associativePersistenceIsOff())
    collector->add(id);
}

void Manager::notifyAboutReadId(VxDbDatabase* database, VxDbDwgFiler* filer, UInt32 id)
{
  // Filers that serve other purposes, such as undo or copying, do not show what the file uses.
  if (filer && filer->filerType() == VxDb::kFileFiler)
    addToFileReadIdCollector(database, id);
}

void Manager::notifyAboutReadId(VxDbDatabase* database, VxDbDxfFiler* filer, UInt32 id)
{
  if (filer && filer->filerType() == VxDb::kFileFiler)
    addToFileReadIdCollector(database ? database : filer->database(), id);
}

void Manager::notifyAboutReadId(VxDbDatabase* database, const VxDbFields& fields, UInt32 id)
{
  if (fields.isReading() && fields.filerType() == VxDb::kFileFiler)
    addToFileReadIdCollector(database, id);
}

UInt32 Manager::readId(VxDbDatabase* database, VxDbDwgFiler* filer)
{
  UInt32 id = 0;
  if (filer->readUInt32(id))
    return 0;
  notifyAboutReadId(database, filer, id);
  return id;
}

UInt32 Manager::readId(VxDbDatabase* database, VxDbDxfFiler* filer, const resbuf* group)
{
  resbuf read;
  if (!group && VxDbDxfUtils::readResBuf(filer, 90, read))
    return 0;
  // The group holds a signed number, so an id above 2147483647 arrives as a negative one and the
  // cast restores it: -1 becomes 4294967295. A group of another type gives 0 and is not reported.
  const Int32* const id = (group ? group : &read)->get<Int32>();
  if (id)
    notifyAboutReadId(database, filer, UInt32(*id));
  return id ? UInt32(*id) : 0;
}

ErrorStatus Manager::writeId(VxDbDwgFiler* filer, UInt32 id)
{
  return filer->writeUInt32(id);
}

ErrorStatus Manager::writeId(VxDbDxfFiler* filer, short groupCode, UInt32 id)
{
  return filer->writeUInt32(groupCode, id);
}

void Manager::notifyAboutObjectWithUsedIdsDuringFileOpen(VxDbDatabase* database, const VxDbObject* object)
{
  auto* const collector = VxDbAssocFileReadPersIdsCollector::of(database);
  if (collector && object && !associativePersistenceIsOff())
    collector->addIdsOf(object);
}

namespace {

// True if the drawing contains objects that could not be read, so that the ids which they use are unknown.
bool hasProxies(const VxDbDatabase& database)
{
  return database.classCount(vxrxFindVxRxClass(L"VxDbProxyObject")) > 0 ||
         database.classCount(vxrxFindVxRxClass(L"VxDbProxyEntity")) > 0;
}

}   // namespace

ErrorStatus Manager::fileReadCompleted(VxDbDatabase* database, bool purge)
{
  if (associativePersistenceIsOff() || !database)
    return Velt::Ok;
  // This is done even if no ids are being collected.
  recomposeAfterFileRead(database);
  auto* const collector = VxDbAssocFileReadPersIdsCollector::of(database);
  if (!collector)
    return Velt::Ok;
  // Ids may be purged only if all their users are known, which proxies rule out. Drawings that
  // serve as external references are left as they are, too.
  if (purge && VxDbAssocPersSubentManagerReactor::isAttached() && database->xrefBlockId().isNull() &&
      !hasProxies(*database))
  {
    // This must come before the purge, or ids given to objects after their report would count as
    // unused.
    collector->addIdsOfReportedObjects();
    const VxDbObjectPointer<Manager> manager(getInstanceFromDatabase(database, false), VxDb::kForWrite);
    if (manager)
      manager->imp()->purgeIdsUnusedByFile();
  }
  // The collector is closed even if nothing was purged.
  collector->close();
  return Velt::Ok;
}
