/*
 * Finds, creates and opens the section manager, which a drawing keeps in its named objects
 * dictionary under one fixed key. Calls that need the manager go through open, which asks
 * getSectionManagerId for the id and then opens the object in the wanted mode. The host itself has
 * no state, and a method that opens the manager for its own use closes it before it returns.
 */
#include "sectionHost.h"

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "section/dbImpSection.h"
#include "section/dbImpSectionManager.h"

namespace {

using Velt::ErrorStatus;

constexpr wchar_t kManagerName[] = L"VELT_SECTION_MANAGER";

class VxDbSectionHost final : public IVxDbSectionHost
{
public:
  ErrorStatus sectionsCloned(VxDbDatabase* database, VxDbIdMapping& mapping) override
  {
    // open is called with create set, so a drawing without sections has to leave here or it would
    // get a manager it does not need.
    if (!database || !hasSections(*database))
      return Velt::Ok;
    VxDbSectionManager* manager = nullptr;
    if (const ErrorStatus status = open(database, manager, VxDb::kForWrite, true))
      return status;
    manager->sectionsCloned(mapping);
    return manager->close();
  }

  ErrorStatus getSectionManager(VxDbDatabase* database, VxDbSectionManager*& manager, VxDb::OpenMode mode,
                                bool create) override
  {
    return open(database, manager, mode, create);
  }

  void getSectionManagerId(VxDbObjectId& id, VxDbDatabase* database, bool create) override
  {
    id.setNull();
    VxDbObjectPointer<VxDbDictionary> named(database ? database->namedObjectsDictionaryId() : VxDbObjectId());
    // A status is true when it is an error, so !getAt means that the entry exists. The dictionary
    // is upgraded for writing only if the entry is missing and may be created.
    if (!named || !named->getAt(kManagerName, id) || !create || named.upgrade())
      return;
    VxDbObject* manager = new VxDbSectionManager;
    named->setAt(kManagerName, manager, id);
    // If setAt has failed, the new manager belongs to no database and must be deleted instead of
    // closed.
    vxdbCloseOrDelete(manager);
  }

  void rebuildSectionManager(VxDbDatabase* database, bool create) override
  {
    VxDbSectionManager* manager = nullptr;
    // An existing manager is opened in any case, but a new one is made only for a drawing that has
    // sections.
    if (!database || open(database, manager, VxDb::kForWrite, create && hasSections(*database)))
      return;
    if (manager->imp()->needsRebuild())
      manager->imp()->rebuild();
    manager->close();
  }

  void rebuildSectionManagerIfFlagged(VxDbDatabase* database) override { rebuildSectionManager(database, false); }

  ErrorStatus layerChanged(VxDbDatabase* database, const VxDbObjectId& layer) override
  {
    VxDbSectionManager* manager = nullptr;
    if (const ErrorStatus status = open(database, manager, VxDb::kForRead, false))
      return status;
    VxDbObjectId live;
    manager->getLiveSection(live);
    // The manager is closed before the section is opened. Its closing status is the result only if
    // there is no live section to open.
    const ErrorStatus closed = manager->close();
    VxDbObjectPointer<VxDbSection> section(live);
    if (!section)
      return closed;
    const VxDbWriteAccessGuard access(section.object(), section->layerId() == layer, true);
    if (!access.status())
      section->recordGraphicsModified();
    return Velt::Ok;
  }

  VxRxClass* sectionClass() override { return VxDbSection::desc(); }

private:
  static bool hasSections(const VxDbDatabase& database) { return database.classCount(VxDbSection::desc()) > 0; }

  ErrorStatus open(VxDbDatabase* database, VxDbSectionManager*& manager, VxDb::OpenMode mode, bool create)
  {
    manager = nullptr;
    if (!database)
      return Velt::NullOutput;
    VxDbObjectId id;
    getSectionManagerId(id, database, create);
    // getSectionManagerId returns no status, so a null id is the only sign that there is no
    // manager.
    return id.isNull() ? Velt::NotFound : vxdbOpenObject(manager, id, mode);
  }
};

}   // namespace

IVxDbSectionHost& sectionHost()
{
  // It is never deleted, because drawings may outlive the static objects of the module.
  static auto& host = *new VxDbSectionHost;
  return host;
}
