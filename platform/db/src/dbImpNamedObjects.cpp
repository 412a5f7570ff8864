/*
 * Keeps objects under names in a map that ignores case, and makes changes undoable entry by entry.
 * vxdbAdopt gives an object its owner and id, and enter then puts that id under a name. Both enter
 * and its undo action go through exchange, which swaps one entry with the map, so running it again
 * reverses it. listFields carries the whole map to and from a filer.
 */
#include "dbImpNamedObjects.h"

#include "dbDatabase.h"
#include "dbUndoLog.h"

// All checks come before the first change, so a refused object keeps its owner. An object already
// in this database only changes its owner.
Velt::ErrorStatus vxdbAdopt(VxDbImpObject& owner, VxDbObject* object, VxDbObjectId& id)
{
  id.setNull();
  if (!object)
    return Velt::NullOutput;
  if (!owner.database())
    return Velt::NotInDatabase;
  if (!owner.self()->isWriteEnabled())
    return Velt::NotOpenForWrite;
  if (object->database() && object->database() != owner.database())
    return Velt::InvalidInput;
  const VxDbObjectId before = object->ownerId();
  object->setOwnerId(owner.objectId());   // first, so that it knows its owner when it joins the database
  if (!object->database())
    if (const Velt::ErrorStatus status = owner.database()->addVxDbObject(object))
    {
      object->setOwnerId(before);
      return status;
    }
  id = object->objectId();
  return Velt::Ok;
}

VxDbObjectId VxDbImpNamedObjects::find(const wchar_t* name) const
{
  const auto found = m_entries.find(name ? name : L"");
  return found == m_entries.end() || found->second.isErased() ? VxDbObjectId() : found->second;
}

bool VxDbImpNamedObjects::isAnonymous(const wchar_t* name)
{
  return name[0] == L'*' && (name[1] == L'U' || name[1] == L'u') && name[2] >= L'0' && name[2] <= L'9';
}

VxString VxDbImpNamedObjects::nextAnonymousName() const
{
  // With three entries the first try is "*U3"; the number rises while the name is taken. Erased
  // objects still have entries, so their names are not given out again.
  size_t number = m_entries.size();
  while (m_entries.count(VxString::format(L"*U%zu", number)))
    ++number;
  return VxString::format(L"*U%zu", number);
}

void VxDbImpNamedObjects::enter(const wchar_t* name, const VxDbObjectId& id)
{
  // Checks access and marks the object as modified, but takes no full image.
  assertWriteEnabled(false, true);
  VxString otherName = name;
  VxDbObjectId otherId = id;
  exchange(otherName, otherId);
  if (!isResident())
    return;
  // Record one entry instead of the whole list, so that small changes of a large table stay cheap.
  database()->undoLog().recordExchange(
    [place = stub(), otherName, otherId]() mutable {
      // The object is fetched through its stub at the time of undo, since the stub may hold
      // another object by then.
      auto& names = static_cast<VxDbImpNamedObjects&>(*place->object->imp());
      names.assertWriteEnabled(false, true);
      names.exchange(otherName, otherId);
    },
    {stub()});
}

// Enters the given entry and returns the one that it replaces. A null id means that there is none.
void VxDbImpNamedObjects::exchange(VxString& name, VxDbObjectId& id)
{
  const auto found = m_entries.find(name);
  VxString nameBefore = name;
  VxDbObjectId idBefore;
  if (found != m_entries.end())
  {
    // The old spelling is returned with the id. If "WALLS" replaces "Walls", undo brings back
    // "Walls". The old entry must be erased first, as emplace would keep it.
    nameBefore = found->first;
    idBefore = found->second;
    m_entries.erase(found);
  }
  if (!id.isNull())
    m_entries.emplace(name, id);
  name = nameBefore;
  id = idBefore;
}

void VxDbImpNamedObjects::listFields(VxDbFields& fields)
{
  struct Item
  {
    VxString name;
    VxDbObjectId id;
  };
  VxArray<Item> items;
  // Undo images include erased objects, so that their names survive an undo; other filers leave
  // them out.
  for (const auto& [name, id] : m_entries)
    if (!fields.isReading() && (fields.filerType() == VxDb::kUndoFiler || !id.isErased()))
      items.append({name, id});
  fields.beginClass(self()->isA()->name());
  fields.list(90, items, [&](Item& item) {
    fields.value(3, item.name);
    fields.value(360, item.id);
  });
  if (!fields.isReading())
    return;
  // The map is replaced, not merged. Of two names that differ only in case, the first one read
  // stays.
  m_entries.clear();
  for (const Item& item : items)
    if (!item.id.isNull())
      m_entries.emplace(item.name, item.id);
}
