#include "dbSectionManager.h"

#include "dbClone.h"
#include "dbDatabase.h"
#include "dbImpSection.h"
#include "dbImpSectionManager.h"
#include "dbStub.h"
#include "hostHelpers.h"

#include <algorithm>
#include <cwchar>
#include <vector>

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbSectionManager, VxDbImpSectionManager)

// --- the list

VxDbObjectIdArray VxDbImpSectionManager::sections() const
{
  VxDbObjectIdArray living;
  for (const VxDbObjectId& id : m_sections)
    if (!id.isEffectivelyErased())
      living.append(id);
  return living;
}

void VxDbImpSectionManager::append(const VxDbObjectId& section)
{
  beginChange();
  m_sections.append(section);
}

void VxDbImpSectionManager::removeErased()
{
  const VxDbObjectIdArray living = sections();
  if (living.length() != m_sections.length())
    change(m_sections, living);
}

// Undo and copies need the list also while a drawing's file does not get it.
void VxDbImpSectionManager::listFields(VxDbFields& fields)
{
  constexpr int firstTrustedRelease = 25;
  const bool isFile = fields.filerType() == VxDb::kFileFiler;
  fields.beginClass(L"VxDbSectionManager");
  fields.value(70, m_needsRebuild);
  VxDbObjectIdArray listed = isFile ? sections() : m_sections;
  if (!m_needsRebuild || !isFile)
    fields.objects(90, 330, listed);
  else
    listed.removeAll();
  if (!fields.isReading())
    return;
  m_needsRebuild = m_needsRebuild || (isFile && fields.dwgVersion() < firstTrustedRelease);
  m_sections = listed;
  if (m_needsRebuild && isFile)
    m_sections.removeAll();
}

void VxDbImpSectionManager::rebuild()
{
  change(m_sections, VxDbObjectIdArray());
  for (VxDbHandleTableIterator all(database()); !all.done(); all.step())
  {
    const VxRxClass* const kind = all.id().objectClass();
    VxDbObject* section = nullptr;
    if (!kind || !kind->isDerivedFrom(VxDbSection::desc()) || all.id().isEffectivelyErased() ||
        vxdbForceOpenObjectOnLockedLayer(section, all.id(), VxDbSection::desc()))
      continue;
    self()->registerSection(static_cast<VxDbSection*>(section));
    section->close();
  }
  m_needsRebuild = false;
}

// --- names

namespace {

// A section that cannot be opened has no say.
template<class Visit>
void forEachSection(const VxDbImpSectionManager& manager, const Visit& visit)
{
  for (const VxDbObjectId& id : manager.sections())
    if (const VxDbObjectPointer<VxDbSection> section(id); section && visit(*section.object()))
      return;
}

using Names = std::vector<VxString>;

Names takenNames(const VxDbImpSectionManager& manager, const VxDbObjectId& except)
{
  Names names;
  forEachSection(manager, [&](const VxDbSection& section) {
    if (section.objectId() != except)
      names.emplace_back(section.getName());
    return false;
  });
  return names;
}

bool isTaken(const Names& names, const VxString& name)
{
  return std::any_of(names.begin(), names.end(), [&](const VxString& one) { return !one.compareNoCase(name); });
}

// Takes "(5)" off the end of a name. The first number to try otherwise is 2.
int splitNumber(VxString& base)
{
  constexpr int firstNumber = 2;
  const wchar_t* const text = base;
  const wchar_t* const open = std::wcschr(text, L'(');
  const wchar_t* const close = std::wcschr(text, L')');
  if (!open || !close || close <= open + 1 || close[1])
    return firstNumber;
  errno = 0;
  const long number = std::wcstol(open + 1, nullptr, 10);
  if (errno || number <= 0 || number > INT32_MAX)
    return firstNumber;
  base = base.left(int(open - text)).trim();
  return int(number);
}

// The number in a name that is the base with " (5)" behind it; 0 in any other.
int numberBehind(const VxString& base, const VxString& name)
{
  constexpr int open = 2, mostDigits = 5;   // characters of " ("
  const int digits = name.length() - base.length() - open - 1;
  if (digits < 1 || digits > mostDigits)
    return 0;
  const wchar_t* next = name.c_str() + base.length();
  if (next[0] != L' ' || next[1] != L'(' || next[open] == L'0' || next[open + digits] != L')')
    return 0;
  int number = 0;
  for (next += open; *next != L')'; ++next)
  {
    if (*next < L'0' || *next > L'9')
      return 0;
    number = 10 * number + (*next - L'0');
  }
  return name.left(base.length()).compareNoCase(base) ? 0 : number;
}

ErrorStatus uniqueName(const Names& taken, const wchar_t* baseName, VxString& name)
{
  constexpr int usualName = 9251, lastNumber = 10000;
  name.setEmpty();
  VxString base = VxString(baseName && *baseName ? baseName : loadResourceString(usualName).c_str()).trim();
  int number = splitNumber(base);
  if (!isTaken(taken, base))
  {
    name = base;
    return Velt::Ok;
  }
  std::vector<bool> used(lastNumber + 1);
  for (const VxString& one : taken)
    if (const int of = numberBehind(base, one); of > 0 && of <= lastNumber)
      used[size_t(of)] = true;
  while (number <= lastNumber && used[size_t(number)])
    ++number;
  if (number > lastNumber)
    return Velt::SizeOutOfRange;
  name = VxString::format(L"%s (%d)", base, number);
  return Velt::Ok;
}

}   // namespace

ErrorStatus VxDbSectionManager::getUniqueSectionName(const wchar_t* baseName, VxString& name) const
{
  return uniqueName(takenNames(*imp(), VxDbObjectId()), baseName, name);
}

ErrorStatus VxDbSectionManager::addSection(VxDbSection* section, const wchar_t* name, bool makeUnique, bool addToList)
{
  if (!section)
    return Velt::InvalidInput;
  if (!section->isWriteEnabled())
    return Velt::NotOpenForWrite;
  const VxDbObjectId id = section->objectId();
  const bool isListed = imp()->contains(id);
  VxString chosen = name;
  if (!id.isNull() && (isListed || addToList))
  {
    const Names taken = takenNames(*imp(), id);
    chosen = chosen.trim();
    const bool isOthers = isTaken(taken, chosen);
    if (isOthers && !chosen.isEmpty() && !makeUnique)
      return Velt::NameTaken;
    if (isOthers || chosen.isEmpty())
      if (const ErrorStatus status = uniqueName(taken, name, chosen))
        return status;
    if (chosen.isEmpty())
      return Velt::NullOutput;
    if (!isListed)
      imp()->append(id);
  }
  if (chosen != section->getName())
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

namespace {

ErrorStatus openSection(const VxDbObjectId& id, VxDbSection*& section, VxDb::OpenMode mode)
{
  return vxdbOpenObject(section, id, mode);
}

}   // namespace

ErrorStatus VxDbSectionManager::getSection(const wchar_t* name, VxDbObjectId& id) const
{
  id.setNull();
  if (!name)
    return Velt::InvalidInput;
  forEachSection(*imp(), [&](const VxDbSection& section) {
    const bool isFound = !vxWcsicmp(section.getName(), name);
    if (isFound)
      id = section.objectId();
    return isFound;
  });
  return id.isNull() ? Velt::NotFound : Velt::Ok;
}

ErrorStatus VxDbSectionManager::getSection(const wchar_t* name, VxDbSection*& section, VxDb::OpenMode mode) const
{
  section = nullptr;
  VxDbObjectId id;
  const ErrorStatus status = getSection(name, id);
  return status ? status : openSection(id, section, mode);
}

ErrorStatus VxDbSectionManager::getLiveSection(VxDbObjectId& id) const
{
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
  return status ? status : openSection(id, section, mode);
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
  if (!enable)
    return section->imp()->enableLiveSection(false);
  for (const VxDbObjectId& id : imp()->sections())
  {
    VxDbObject* other = nullptr;
    if (id == section->objectId())
      section->imp()->enableLiveSection(true);
    else if (!vxdbForceOpenObjectOnLockedLayer(other, id, VxDbSection::desc()))
    {
      static_cast<VxDbSection*>(other)->imp()->setLive(false);
      other->close();
    }
  }
  return Velt::Ok;
}

// Copies are named anew, and a copy of the live section is not live.
ErrorStatus VxDbSectionManager::sectionsCloned(const VxDbIdMapping& mapping)
{
  VxDbObjectId live;
  getLiveSection(live);
  for (VxDbIdMappingIterator pairs(mapping); !pairs.done(); pairs.next())
  {
    VxDbIdPair pair;
    if (!pairs.getMap(pair))
      return Velt::SizeOutOfRange;
    const VxRxClass* const kind = pair.value().objectClass();
    VxDbObject* copy = nullptr;
    if (!pair.isCloned() || !kind || !kind->isDerivedFrom(VxDbSection::desc()) ||
        vxdbForceOpenObjectOnLockedLayer(copy, pair.value(), VxDbSection::desc()))
      continue;
    auto* const section = static_cast<VxDbSection*>(copy);
    addSection(section, VxString(section->getName()), true, true);
    if (section->isLiveSectionEnabled() && section->objectId() != live)
      section->imp()->setLive(false);
    copy->close();
  }
  return Velt::Ok;
}

// --- one after the other

ErrorStatus VxDbSectionManager::newIterator(VxDbSectionManagerIterator*& iterator) const
{
  iterator = new VxDbSectionManagerIterator(this);
  return Velt::Ok;
}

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

void VxDbSectionManagerIterator::skipErased()
{
  while (!done() && m_sections[m_next].isEffectivelyErased())
    ++m_next;
}

ErrorStatus VxDbSectionManagerIterator::getSection(VxDbObjectId& id) const
{
  id = done() ? VxDbObjectId() : m_sections[m_next];
  return Velt::Ok;
}

ErrorStatus VxDbSectionManagerIterator::getSection(VxDbSection*& section, VxDb::OpenMode mode) const
{
  section = nullptr;
  return done() ? Velt::NotFound : openSection(m_sections[m_next], section, mode);
}
