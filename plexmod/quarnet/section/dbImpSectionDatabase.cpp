// The objects of the drawing with which a section works: its settings, the section manager, and the styles of the live section.

#include "dbBlockReference.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbImpSection.h"
#include "dbImpSectionManager.h"
#include "dbSectionSettings.h"
#include "dbStub.h"
#include "dbSymbolTables.h"
#include "hostHelpers.h"
#include "sectionStyles.h"
#include "sectionableKinds.h"

#include <vector>

using Velt::ErrorStatus;

ErrorStatus VxDbImpSection::openSectionManager(VxDbSectionManager*& manager, VxDb::OpenMode mode) const
{
  manager = nullptr;
  if (!isResident())
    return Velt::NotInDatabase;
  const ErrorStatus status = database()->getSectionManager(manager, mode, true);
  return status || manager ? status : Velt::NullOutput;
}

ErrorStatus VxDbImpSection::getSettings(VxDbSectionSettings*& settings, VxDb::OpenMode mode) const
{
  settings = nullptr;
  VxDbObject* object = nullptr;
  if (const ErrorStatus status = m_settings.openObjectOfRef(object, mode))
    return status;
  settings = VxDbSectionSettings::cast(object);
  if (settings)
    return Velt::Ok;
  object->close();
  return Velt::WrongKind;
}

// Lists the section in its manager, and adds its settings, visual style and layer to the drawing.
void VxDbImpSection::connectToStub(VxDbStub* stub, bool flag)
{
  VxDbFiledByList::connectToStub(stub, flag);
  removeCollinearVertices();
  VxDbSectionManager* manager = nullptr;
  if (!openSectionManager(manager, VxDb::kForWrite))
  {
    manager->registerSection(self());
    manager->close();
  }
  if (auto* const settings = VxDbSectionSettings::cast(m_settings.object()))
  {
    VxDbObjectId id;
    m_settings.set(settings, false);
    if (!database()->addVxDbObject(settings, id))
    {
      settings->setOwnerId(objectId());
      settings->close();
    }
    m_settings.set(id);
  }
  indicatorVisualStyle();
  VxDbObjectId layer;
  if (database() == workingDatabase())
    VxDbSymbolUtilities::makeDefpointsLayer(database(), layer);
}

// Updates the list of the section manager. During an undo, the list is restored by itself.
ErrorStatus VxDbImpSection::subClose()
{
  const ErrorStatus status = VxDbFiledByList::subClose();
  if (!isResident() || !self()->isWriteEnabled() || database()->isReading())
    return status;
  VxDbSectionManager* manager = nullptr;
  if (!isCurrentlyUndoing() && !openSectionManager(manager, VxDb::kForWrite))
  {
    if (isErasing())
      manager->imp()->removeErased();
    else
      manager->registerSection(self());
    manager->close();
  }
  if (isLive() || isUndoing())
    queueSectionablesForRegen();
  return status;
}

// Copies the settings as well, because two sections never share them.
VxDbObject* VxDbImpSection::clone()
{
  auto* const copy = VxDbSection::cast(VxDbFiledByList::clone());
  VxDbSectionSettings *from = nullptr, *to = nullptr;
  if (!copy || getSettings(from, VxDb::kForRead))
    return copy;
  if (!copy->getSettings(to, VxDb::kForWrite))
    to->copyFrom(from);
  if (isResident())
    from->close();
  return copy;
}

// --- the live section

void VxDbImpSection::setLive(bool live)
{
  if (isLive() != live)
    change(m_sectionFlags, live ? m_sectionFlags | kLive : m_sectionFlags & ~kLive);
}

ErrorStatus VxDbImpSection::enableLiveSection(bool enable)
{
  setLive(enable);
  if (!enable)
    return Velt::Ok;
  int face = 50, edge = 50, fill = 0;
  VxDbSectionSettings* settings = nullptr;
  if (!getSettings(settings, VxDb::kForRead))
  {
    constexpr auto kLive = VxDbSectionSettings::kLiveSection;
    face = settings->faceTransparency(kLive, VxDbSectionSettings::kForegroundLines);
    edge = settings->edgeTransparency(kLive, VxDbSectionSettings::kForegroundLines);
    fill = settings->faceTransparency(kLive, VxDbSectionSettings::kIntersectionFill);
    settings->close();
  }
  VxDbDatabase* const drawing = ownOrWorkingDatabase(this);
  setSectionVisualStyle(drawing, kLiveForegroundStyle, face, edge);
  setSectionVisualStyle(drawing, kLivePreviewStyle, face, edge);
  setSectionVisualStyle(drawing, kLiveFillStyle, fill, kUnchangedTransparency);
  return Velt::Ok;
}

// The class and the owner are known from the id, so hardly any object has to be opened. Objects that have not been loaded were
// never drawn, so those of unknown classes are skipped.
ErrorStatus VxDbImpSection::queueSectionablesForRegen() const
{
  if (!isResident())
    return Velt::NotInDatabase;
  const SectionableKinds kinds;
  std::vector<VxDbObjectId> ids;
  for (VxDbHandleTableIterator all(database()); !all.done(); all.step())
  {
    const VxDbObjectId id = all.id();
    const VxRxClass* const kind = id.objectClass();
    if (!kind || id.isErased() || id.ownerId().objectClass() != VxDbBlockTableRecord::desc())
      continue;
    if (kinds.has(kind) || kind->isDerivedFrom(VxDbBlockReference::desc()))
      ids.push_back(id);
    else if (id.isResident())
      if (const VxDbObjectPointer<VxDbEntity> entity(id); entity && vxdbIsObjectSectionable(entity.object()))
        ids.push_back(id);
  }
  vxdbQueueForRegen(ids.data(), int(ids.size()));
  return Velt::Ok;
}
