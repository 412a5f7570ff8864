/*
 * Maintains a list of section ids and a table of their names that is built from it on demand.
 * Sections enter through addSection, which settles the name against the table and only then
 * appends the id; registerSection, rebuild and sectionsCloned all lead there. Ids of erased
 * sections can stay in m_sections, so readers go through sections(), which filters them out. Being
 * live is stored in the sections themselves, so finding or changing the live one means opening
 * them.
 */
#include "dbSectionManager.h"

#include "dbClone.h"
#include "dbDatabase.h"
#include "dbFiler.h"
#include "dbImpSection.h"
#include "dbImpSectionManager.h"
#include "dbStub.h"
#include "openedOnAnyLayer.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbSectionManager, VxDbImpSectionManager)

// --- the list

VxDbObjectIdArray VxDbImpSectionManager::sections() const
{
  // Filters at each call instead of shortening m_sections, so a section whose erasure is undone
  // reappears at its old place.
  VxDbObjectIdArray living;
  for (const VxDbObjectId& id : m_sections)
    if (!id.isEffectivelyErased())
      living.append(id);
  return living;
}

// The undo log gets only the new section. With an image of the whole list for each section, the time would grow with
// the square of their number.
void VxDbImpSectionManager::append(const VxDbObjectId& section)
{
  recordLast(true, section);
  m_sections.append(section);
}

void VxDbImpSectionManager::recordLast(bool isAppended, const VxDbObjectId& section)
{
  assertWriteEnabled(false, true);
  if (VxDbDwgFiler* const record = undoFiler())
  {
    record->writeAddress(VxDbSectionManager::desc());
    record->writeBool(isAppended);
    record->writeSoftPointerId(section);
  }
}

// Reverses one record of recordLast and writes the opposite record, so that the reversal can
// itself be undone. Only the last entry can be taken back: if the list ends in another id, the
// list stays as it is and the result is InvalidInput.
ErrorStatus VxDbImpSectionManager::applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass)
{
  if (recordClass != VxDbSectionManager::desc())
    return VxDbImpFieldsObject::applyPartialUndo(filer, recordClass);
  bool wasAppended = false;
  VxDbObjectId section;
  filer->readBool(wasAppended);
  if (const ErrorStatus status = filer->readSoftPointerId(section))
    return status;
  // names() builds the table again when this differs from nameReadCount.
  m_namesAsOf = 0;
  if (!wasAppended)
    append(section);
  else if (!m_sections.isEmpty() && m_sections.last() == section)
  {
    recordLast(false, section);
    m_sections.removeAt(m_sections.length() - 1);
  }
  else
    return Velt::InvalidInput;
  return Velt::Ok;
}

void VxDbImpSectionManager::removeErased()
{
  const VxDbObjectIdArray living = sections();
  // sections() only leaves entries out, so equal lengths mean equal lists and nothing needs to be
  // changed.
  if (living.length() == m_sections.length())
    return;
  change(m_sections, living);
  m_names.forgetNumbers();
}

// Undo and copies always get the list. A file gets it only if it is up to date, since otherwise it is rebuilt after
// reading.
void VxDbImpSectionManager::listFields(VxDbFields& fields)
{
  constexpr int kFirstTrustedRelease = 25;
  const bool isFile = fields.filerType() == VxDb::kFileFiler;
  fields.beginClass(L"VxDbSectionManager");
  fields.value(70, m_needsRebuild);
  // Undo and copies get the erased entries too, so the list keeps its full order there.
  VxDbObjectIdArray listed = isFile ? sections() : m_sections;
  // The flag has been transferred just before, so on reading it already tells whether a list
  // follows in the file.
  if (!m_needsRebuild || !isFile)
    fields.objects(90, 330, listed);
  else
    listed.removeAll();
  if (!fields.isReading())
    return;
  // A file of version 24 with the flag off still has its list read, to keep the filer in step.
  // Then the flag is set and the list is emptied below.
  m_needsRebuild = m_needsRebuild || (isFile && fields.dwgVersion() < kFirstTrustedRelease);
  m_sections = listed;
  m_namesAsOf = 0;
  if (m_needsRebuild && isFile)
    m_sections.removeAll();
}

namespace {

bool isSection(const VxDbObjectId& id)
{
  const VxRxClass* const kind = id.objectClass();
  return kind && kind->isDerivedFrom(VxDbSection::desc());
}

}   // namespace

// Lists the sections in the order in which the handle table yields them. Because the list is
// emptied first, the name table starts empty as well and fills as sections are registered; of two
// sections with the same name, the later one gets a number.
void VxDbImpSectionManager::rebuild()
{
  change(m_sections, VxDbObjectIdArray());
  m_namesAsOf = 0;
  for (VxDbHandleTableIterator all(database()); !all.done(); all.step())
  {
    if (!isSection(all.id()) || all.id().isEffectivelyErased())
      continue;
    if (const OpenedOnAnyLayer<VxDbSection> section(all.id()); section)
      self()->registerSection(section.object());
  }
  m_needsRebuild = false;
}

// --- names

namespace {

// Visits the sections until `visit` returns true. Those that cannot be opened are skipped.
template<class Visit>
void forEachSection(const VxDbImpSectionManager& manager, const Visit& visit)
{
  for (const VxDbObjectId& id : manager.sections())
    if (const VxDbObjectPointer<VxDbSection> section(id); section && visit(*section.object()))
      return;
}

}   // namespace

SectionNames& VxDbImpSectionManager::names() const
{
  if (m_namesAsOf == VxDbImpSection::nameReadCount)
    return m_names;
  m_names = SectionNames();
  // The count is noted before any section is opened. If it advances while the sections are being
  // visited, the next call builds the table again.
  m_namesAsOf = VxDbImpSection::nameReadCount;
  forEachSection(*this, [&](const VxDbSection& section) {
    m_names.add(section.getName(), section.objectId());
    return false;
  });
  return m_names;
}

ErrorStatus VxDbSectionManager::getUniqueSectionName(const wchar_t* baseName, VxString& name) const
{
  return imp()->names().getUnique(baseName, name);
}

// Outside a database, or for a section that is neither listed nor to be listed, the name is stored
// without any check. Otherwise it is trimmed and looked up. If another section is called Wall, a
// second Wall becomes something like Wall (2) with makeUnique, and gets NameTaken without it. An
// empty name also leads to getUnique, whatever makeUnique says.
ErrorStatus VxDbSectionManager::addSection(VxDbSection* section, const wchar_t* name, bool makeUnique, bool addToList)
{
  if (!section)
    return Velt::InvalidInput;
  if (!section->isWriteEnabled())
    return Velt::NotOpenForWrite;
  const VxDbObjectId id = section->objectId();
  const bool isListed = imp()->contains(id);
  const VxString before = section->getName();
  VxString chosen = name;
  if (!id.isNull() && (isListed || addToList))
  {
    SectionNames& names = imp()->names();
    names.remove(before, id);   // the section may keep its present name
    chosen = chosen.trim();
    const bool isOthers = !chosen.isEmpty() && !names.find(chosen).isNull();
    ErrorStatus status = isOthers && !makeUnique ? Velt::NameTaken : Velt::Ok;
    if (!status && (isOthers || chosen.isEmpty()))
      status = names.getUnique(name, chosen);
    if (!status && chosen.isEmpty())
      status = Velt::NullOutput;
    // On failure a listed section must return to the table under its former name, which was
    // removed above. An unlisted one stays out.
    if (!status || isListed)
      names.add(status ? before : chosen, id);
    if (status)
      return status;
    if (!isListed)
      imp()->append(id);
  }
  if (chosen != before)
    section->imp()->keepName(chosen);
  return Velt::Ok;
}

ErrorStatus VxDbSectionManager::registerSection(VxDbSection* section)
{
  if (!section || section->objectId().isNull())
    return Velt::InvalidInput;
  if (!imp()->contains(section->objectId()))
    addSection(section, VxString(section->getName()), true, true);
  return Velt::Ok;
}

// --- finding sections

ErrorStatus VxDbSectionManager::getSection(const wchar_t* name, VxDbObjectId& id) const
{
  id = name ? imp()->names().find(name) : VxDbObjectId();
  return !name ? Velt::InvalidInput : id.isNull() ? Velt::NotFound : Velt::Ok;
}

ErrorStatus VxDbSectionManager::getSection(const wchar_t* name, VxDbSection*& section, VxDb::OpenMode mode) const
{
  section = nullptr;
  VxDbObjectId id;
  const ErrorStatus status = getSection(name, id);
  return status ? status : vxdbOpenObject(section, id, mode);
}

ErrorStatus VxDbSectionManager::getLiveSection(VxDbObjectId& id) const
{
  // Cleared first, because the visitor stops the search as soon as the id is set.
  id.setNull();
  forEachSection(*imp(), [&](const VxDbSection& section) {
    if (section.isLiveSectionEnabled())
      id = section.objectId();
    return !id.isNull();
  });
  return id.isNull() ? Velt::NotFound : Velt::Ok;
}

ErrorStatus VxDbSectionManager::getLiveSection(VxDbSection*& section, VxDb::OpenMode mode) const
{
  section = nullptr;
  VxDbObjectId id;
  const ErrorStatus status = getLiveSection(id);
  return status ? status : vxdbOpenObject(section, id, mode);
}

int VxDbSectionManager::numSections() const
{
  return imp()->sections().length();
}

// --- the live one

ErrorStatus VxDbSectionManager::setLiveSection(VxDbSection* section, bool enable)
{
  if (!section || !section->isWriteEnabled())
    return Velt::NotOpenForWrite;
  // Switching off concerns this section alone, so the others are not opened.
  if (!enable)
    return section->imp()->enableLiveSection(false);
  // With A, B and C listed and B passed, B goes through enableLiveSection(true), while A and C
  // only have their live state cleared.
  for (const VxDbObjectId& id : imp()->sections())
    if (id == section->objectId())
      section->imp()->enableLiveSection(true);
    else if (const OpenedOnAnyLayer<VxDbSection> other(id); other)
      other->imp()->setLive(false);
  return Velt::Ok;
}

// Gives copies new names. A copy of the live section is not live.
ErrorStatus VxDbSectionManager::sectionsCloned(const VxDbIdMapping& mapping)
{
  VxDbObjectId live;
  // Must come before the loop: copies carry the live state of their source, and once listed they
  // could be found here instead of the original.
  getLiveSection(live);
  for (VxDbIdMappingIterator pairs(mapping); !pairs.done(); pairs.next())
  {
    VxDbIdPair pair;
    if (!pairs.getMap(pair))
      return Velt::SizeOutOfRange;
    // Pairs that are not copied sections pass a null id and are skipped by the test below.
    const OpenedOnAnyLayer<VxDbSection> copy(pair.isCloned() && isSection(pair.value()) ? pair.value()
                                                                                        : VxDbObjectId());
    if (!copy)
      continue;
    addSection(copy.object(), VxString(copy->getName()), true, true);
    if (copy->isLiveSectionEnabled() && copy->objectId() != live)
      copy->imp()->setLive(false);
  }
  return Velt::Ok;
}

// --- iterator

ErrorStatus VxDbSectionManager::newIterator(VxDbSectionManagerIterator*& iterator) const
{
  iterator = new VxDbSectionManagerIterator(this);
  return Velt::Ok;
}

// Takes a copy of the list, so sections added later are not visited. Without a manager the copy is
// empty and done() is true at once.
VxDbSectionManagerIterator::VxDbSectionManagerIterator(const VxDbSectionManager* manager)
{
  if (manager)
    m_sections = manager->imp()->sections();
}

void VxDbSectionManagerIterator::start()
{
  m_next = 0;
  skipErased();
}

void VxDbSectionManagerIterator::step()
{
  ++m_next;
  skipErased();
}

// Runs only on start and step. A section erased while the iterator stands on it is still returned
// by getSection.
void VxDbSectionManagerIterator::skipErased()
{
  while (!done() && m_sections[m_next].isEffectivelyErased())
    ++m_next;
}

ErrorStatus VxDbSectionManagerIterator::getSection(VxDbObjectId& id) const
{
  // At the end this gives a null id with Ok, whereas the other overload returns NotFound.
  id = done() ? VxDbObjectId() : m_sections[m_next];
  return Velt::Ok;
}

ErrorStatus VxDbSectionManagerIterator::getSection(VxDbSection*& section, VxDb::OpenMode mode) const
{
  section = nullptr;
  return done() ? Velt::NotFound : vxdbOpenObject(section, m_sections[m_next], mode);
}
