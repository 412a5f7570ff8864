/*
 * Maps names to objects that the dictionary usually owns, and gives an object its extension
 * dictionary. The entries live in the implementation object, where entering a null id under a name
 * clears that name. Erased objects can stay listed, so counting and iterating skip them. Replacing
 * or removing an entry also erases the old object if this dictionary owns it.
 */
#include "dbDictionary.h"

#include "dbDatabase.h"
#include "dbImpNamedObjects.h"

VXDB_DEFINE_CLASS_WITH_IMP(VxDbDictionary, VxDbImpNamedObjects)

VxDbDictionary::VxDbDictionary()
{
  makeImp<VxDbImpNamedObjects>(this);
}

namespace {
// The cast holds because the constructor installs this kind of implementation.
VxDbImpNamedObjects& entriesOf(const VxDbDictionary* dictionary)
{
  return static_cast<VxDbImpNamedObjects&>(*dictionary->imp());
}
}   // namespace

Velt::ErrorStatus VxDbDictionary::getAt(const wchar_t* name, VxDbObjectId& id) const
{
  assertReadEnabled();
  id = entriesOf(this).find(name);
  return id.isNull() ? Velt::NotFound : Velt::Ok;
}

Velt::ErrorStatus VxDbDictionary::getAt(const wchar_t* name, VxDbObject*& object, VxDb::OpenMode mode) const
{
  VxDbObjectId id;
  object = nullptr;
  const Velt::ErrorStatus status = getAt(name, id);
  return status ? status : vxdbOpenObject(object, id, mode);
}

bool VxDbDictionary::has(const wchar_t* name) const
{
  VxDbObjectId id;
  return getAt(name, id) == Velt::Ok;
}

// Searches all entries one by one and returns the first match; the name is emptied if there is
// none.
Velt::ErrorStatus VxDbDictionary::nameAt(const VxDbObjectId& id, VxString& name) const
{
  assertReadEnabled();
  for (const auto& entry : entriesOf(this).entries())
    if (entry.second == id)
    {
      name = entry.first;
      return Velt::Ok;
    }
  name.setEmpty();
  return Velt::NotFound;
}

int VxDbDictionary::numEntries() const
{
  int count = 0;
  for (const auto& entry : entriesOf(this).entries())
    count += !entry.second.isErased();
  return count;
}

VxDbDictionaryIterator* VxDbDictionary::newIterator() const
{
  assertReadEnabled();
  // The iterator gets its own list, so later changes to the dictionary do not disturb it.
  std::vector<std::pair<VxString, VxDbObjectId>> living;
  for (const auto& entry : entriesOf(this).entries())
    if (!entry.second.isErased())
      living.emplace_back(entry.first, entry.second);
  return new VxDbDictionaryIterator(std::move(living));
}

// Enters the object under the name, displacing what stood there. An object that this dictionary
// already holds is renamed: one entered as A and set at B loses the entry A.
Velt::ErrorStatus VxDbDictionary::setAt(const wchar_t* name, VxDbObject* object, VxDbObjectId& id)
{
  id.setNull();
  if (!name || !*name)
    return Velt::InvalidInput;
  VxDbImpNamedObjects& entries = entriesOf(this);
  VxString otherName;   // of an object that is entered already
  if (object && !object->objectId().isNull() && object->ownerId() == objectId())
    nameAt(object->objectId(), otherName);

  // Stays open to the end of the method, so the erase can be taken back if the new object is
  // refused.
  VxDbObjectPointer<VxDbObject> replaced;
  const VxDbObjectId before = entries.find(name);
  // Only an object owned by this dictionary is erased, and not when it is the very object being
  // set again.
  if (isWriteEnabled() && object && before.ownerId() == objectId() && before != object->objectId())
  {
    if (const Velt::ErrorStatus status = replaced.open(before, VxDb::kForWrite))
      return status;
    if (const Velt::ErrorStatus status = replaced->erase())
      return status;
  }
  if (const Velt::ErrorStatus status = vxdbAdopt(entries, object, id))
  {
    if (replaced)
      replaced->erase(false);
    return status;
  }
  // Cleared before the new entry is made. If both names are equal, the next line restores the
  // entry; the other order would lose it.
  if (!otherName.isEmpty())
    entries.enter(otherName, VxDbObjectId());
  entries.enter(name, id);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbDictionary::remove(const wchar_t* name)
{
  if (!isWriteEnabled())
    return Velt::NotOpenForWrite;
  VxDbObjectId id;
  if (const Velt::ErrorStatus status = getAt(name, id))
    return status;
  // An entry whose object cannot be opened for writing stays in place, and the caller gets the
  // reason.
  VxDbObjectPointer<VxDbObject> object(id, VxDb::kForWrite);
  if (object.status())
    return object.status();
  // Do not erase an object that belongs to another owner: a damaged dictionary may list such objects.
  if (object->ownerId() == objectId())
    if (const Velt::ErrorStatus status = object->erase())
      return status;
  // Last, so a failed erase leaves the entry as it was.
  entriesOf(this).enter(name, VxDbObjectId());
  return Velt::Ok;
}

// --- the dictionary of one object

Velt::ErrorStatus VxDbObject::createExtensionDictionary()
{
  const VxDbObjectId present = extensionDictionary();
  // An erased extension dictionary does not count as present and may be replaced by a new one.
  if (!present.isNull() && !present.isErased())
    return Velt::AlreadyExists;
  auto* dictionary = new VxDbDictionary;
  VxDbObjectId id;
  Velt::ErrorStatus status = vxdbAdopt(*m_imp, dictionary, id);
  if (status == Velt::Ok)
    status = m_imp->setExtensionDictionary(id);
  vxdbCloseOrDelete(dictionary);   // last, so that both changes are undone together
  return status;
}
