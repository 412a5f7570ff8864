/*
 * Keeps records of binary fields, the schemas that describe them and the set of records that
 * belongs to one object. A schema is drafted in an editor and becomes known to the manager on
 * commit; records are then created from it and attached to a set. The bytes are reached by opening
 * a record, which counts readers and writers, and each opened view checks the record's state
 * before it changes anything. Field indices come from the schema's layout and select the same
 * position in the record.
 */
#include "dbDataStore.h"

#include "dsRecord.h"

#include <algorithm>

IVxDsBase::~IVxDsBase() = default;
IVxDsSchemaEditor::~IVxDsSchemaEditor() = default;

// --- records

namespace {
// A view of one record's fields. It holds a reference to the record but no bytes and no mode of
// its own: whether it may write is asked of the record at each call.
class OpenedData final : public IVxDsData
{
public:
  explicit OpenedData(VxDsRecord* record) : m_record(VxDsPtr<VxDsRecord>::share(record)) {}

  const VxDsLayout* layout() const override { return &m_record->schema()->layout(); }
  bool isEmpty() const override { return m_record->isEmptyMarked; }
  Velt::ErrorStatus setEmpty(bool empty) override
  {
    if (!m_record->isWritable())
      return Velt::NotOpenForWrite;
    m_record->isEmptyMarked = empty;
    return Velt::Ok;
  }
  UInt64 blobSize(const VxDsFieldRef& field) const override { return isBlob(field) ? stored(field).size() : 0; }
  Velt::ErrorStatus read(const VxDsFieldRef& field, void* buffer, UInt64 count, UInt64 position,
                         UInt64& got) const override
  {
    // Set before the checks, so a failed read reports zero bytes.
    got = 0;
    if (!isBlob(field))
      return Velt::OutOfRange;
    const StoredBytes& bytes = stored(field);
    // With 10 bytes stored, 5 bytes asked for at position 8 give 2, and a read at position 12
    // gives 0. Testing the position first keeps the unsigned subtraction from wrapping round.
    const UInt64 available = position < bytes.size() ? std::min(count, bytes.size() - position) : 0;
    // A position past the end is moved to the end, where zero bytes are read.
    const auto status = bytes.read(std::min(position, bytes.size()), buffer, available);
    if (!status)
      got = available;
    return status;
  }
  Velt::ErrorStatus write(const VxDsFieldRef& field, const void* buffer, UInt64 count, UInt64 position) override
  {
    const auto status = checkWrite(field);
    // The index was checked by checkWrite(), so it can be cast, and the non-const field() makes
    // room for it.
    return status ? status : m_record->field(static_cast<size_t>(field.index)).write(position, buffer, count);
  }
  Velt::ErrorStatus setSize(const VxDsFieldRef& field, UInt64 size) override
  {
    const auto status = checkWrite(field);
    return status ? status : m_record->field(static_cast<size_t>(field.index)).resize(size);
  }

private:
  bool isBlob(const VxDsFieldRef& field) const
  {
    const auto& properties = m_record->schema()->properties();
    // The sign is tested before the cast, because -1, which fieldIndex() returns for an unknown
    // name, would become a huge index.
    return field.index >= 0 && static_cast<size_t>(field.index) < properties.size() &&
           properties[static_cast<size_t>(field.index)].type == VxDsSchema::kBlob;
  }
  Velt::ErrorStatus checkWrite(const VxDsFieldRef& field) const
  {
    // A record that is not writable is reported first, even if the field is wrong as well.
    return !m_record->isWritable() ? Velt::NotOpenForWrite : !isBlob(field) ? Velt::OutOfRange : Velt::Ok;
  }
  const StoredBytes& stored(const VxDsFieldRef& field) const
  {
    // The const overload is chosen on purpose: the other one would enlarge the record during a
    // read.
    return std::as_const(*m_record).field(static_cast<size_t>(field.index));
  }

  VxDsPtr<VxDsRecord> m_record;
};
}   // namespace

// Mode 1 counts as a reader and mode 2 as a writer; other modes are refused. A successful call is
// to be matched by one close().
Velt::ErrorStatus VxDsRecord::openData(int mode, IVxDsData*& data)
{
  data = nullptr;
  if (mode != 1 && mode != 2)
    return Velt::InvalidInput;
  // All fields are verified before anything is counted, so a record with damaged bytes stays
  // unopened.
  for (const StoredBytes& bytes : m_fields)
    if (const auto status = bytes.verify())
      return status;
  data = new OpenedData(this);
  ++(mode == 1 ? m_readers : m_writers);
  return Velt::Ok;
}

// Turns one existing reader into a writer, so the total number of opens stays the same and one
// close() still ends it. returnToRead() is the way back.
Velt::ErrorStatus VxDsRecord::getWriteAccess(IVxDsData*& data)
{
  data = nullptr;
  if (m_readers == 0)
    return Velt::NotOpen;
  data = new OpenedData(this);
  --m_readers;
  ++m_writers;
  return Velt::Ok;
}

Velt::ErrorStatus VxDsRecord::returnToRead()
{
  if (m_writers == 0)
    return Velt::NotOpenForWrite;
  --m_writers;
  ++m_readers;
  return Velt::Ok;
}

// Gives up a writer before a reader, and does nothing on a record that is not open.
void VxDsRecord::close()
{
  if (m_writers > 0)
    --m_writers;
  else if (m_readers > 0)
    --m_readers;
}

// The copy starts without the open counts and the attachment of its source, so it can go into
// another set.
VxDsRecord* VxDsRecord::copy() const
{
  auto* copy = new VxDsRecord(m_schema);
  copy->m_fields = m_fields;
  copy->isEmptyMarked = isEmptyMarked;
  return copy;
}

// A record may have fewer slots than its schema has fields, for a slot is made at the first write.
// A missing one reads as a shared, default-made value.
const StoredBytes& VxDsRecord::field(size_t index) const
{
  static const StoredBytes none;
  return index < m_fields.size() ? m_fields[index] : none;
}

StoredBytes& VxDsRecord::field(size_t index)
{
  // Growing the vector moves its elements, so a reference from an earlier call must not be kept
  // across this one.
  if (index >= m_fields.size())
    m_fields.resize(index + 1);
  return m_fields[index];
}

// --- schemas

int VxDsLayout::fieldIndex(const wchar_t* name) const
{
  const auto found = std::find(m_names.begin(), m_names.end(), name);
  return found == m_names.end() ? -1 : static_cast<int>(found - m_names.begin());
}

VxDsSchema::VxDsSchema(const wchar_t* name) : m_name(name)
{}

IVxDsRecord* VxDsSchema::createRecord() const
{
  return new VxDsRecord(this);
}

void VxDsSchema::add(const Property& property)
{
  // The first definition of a name wins; a later one with another type or other flags is ignored.
  if (m_layout.fieldIndex(property.name) >= 0)
    return;
  // Both lists grow together, so an index found in the layout also fits the properties.
  m_properties.push_back(property);
  m_layout.m_names.push_back(property.name);
}

// Collects a schema in a private draft, so the manager knows nothing of it before commit().
class VxDsSchemaEditor final : public IVxDsSchemaEditor
{
public:
  VxDsSchemaEditor(VxDsSchemaManager& manager, const wchar_t* name) : m_manager(manager), m_draft(name) {}

  Velt::ErrorStatus addProperty(const wchar_t* name, int type, int flags) override
  {
    if (!name || !*name)
      return Velt::InvalidInput;
    if (m_draft.layout().fieldIndex(name) >= 0)
      return Velt::AlreadyExists;
    m_draft.add({name, type, flags});
    return Velt::Ok;
  }
  Velt::ErrorStatus treatAsObjectDataAttribute() override { return set(m_draft.m_objectData); }
  Velt::ErrorStatus treatAsLegacyAttribute() override { return set(m_draft.m_legacy); }
  Velt::ErrorStatus addObjectIdProperty() override { return set(m_draft.m_objectId); }
  Velt::ErrorStatus commit(VxDsSchema*& schema) override
  {
    // Asked again here, because the name may have been committed since the editor was made. The
    // same check refuses a second commit.
    VxDsSchema* known = m_manager.find(m_draft.name());
    if (known && known->m_committed)
      return Velt::AlreadyExists;
    // Records of an opened drawing may use the schema already, so the object and the order of its fields must stay.
    schema = m_manager.findOrAdopt(m_draft.name(), m_draft.properties());
    // Findings from an opened drawing supply only the fields, so the attributes are taken from the
    // draft.
    schema->m_objectData = m_draft.m_objectData;
    schema->m_legacy = m_draft.m_legacy;
    schema->m_objectId = m_draft.m_objectId;
    schema->m_committed = true;
    return Velt::Ok;
  }

private:
  static Velt::ErrorStatus set(bool& flag)
  {
    flag = true;
    return Velt::Ok;
  }

  VxDsSchemaManager& m_manager;
  VxDsSchema m_draft;
};

Velt::ErrorStatus VxDsSchemaManager::newSchema(const wchar_t* name, IVxDsSchemaEditor*& editor)
{
  editor = nullptr;
  if (!name || !*name)
    return Velt::InvalidInput;
  const VxDsSchema* known = find(name);
  if (known && known->m_committed)
    return Velt::AlreadyExists;
  // There is one editor at a time: this destroys the previous one, and pointers to it must no
  // longer be used.
  m_editor = std::make_unique<VxDsSchemaEditor>(*this, name);
  editor = m_editor.get();
  return Velt::Ok;
}

VxDsSchema* VxDsSchemaManager::find(const wchar_t* name) const
{
  for (const auto& schema : m_schemas)
    if (schema->name() == name)
      return schema.get();
  return nullptr;
}

// Adds missing fields behind those already known. A schema with A and B that is given B and C ends
// as A, B, C, so the indices of A and B stay valid.
VxDsSchema* VxDsSchemaManager::findOrAdopt(const wchar_t* name, const std::vector<VxDsSchema::Property>& properties)
{
  VxDsSchema* schema = find(name);
  if (!schema)
  {
    // Schemas are held by pointer, so their addresses survive the growth of the list.
    m_schemas.push_back(std::make_unique<VxDsSchema>(name));
    schema = m_schemas.back().get();
  }
  for (const VxDsSchema::Property& property : properties)
    schema->add(property);
  return schema;
}

namespace VxDbDs {
VxDsSchemaManager* getVxDsSchemaManager()
{
  // Created at the first call and deliberately not destroyed, so schemas remain usable by records
  // that are released during program exit.
  static VxDsSchemaManager& manager = *new VxDsSchemaManager;
  return &manager;
}
Velt::ErrorStatus setSchemaTreatedAsObjectDataAttribute(IVxDsSchemaEditor* editor)
{
  return editor ? editor->treatAsObjectDataAttribute() : Velt::InvalidInput;
}
Velt::ErrorStatus setSchemaTreatedAsLegacyAttribute(IVxDsSchemaEditor* editor)
{
  return editor ? editor->treatAsLegacyAttribute() : Velt::InvalidInput;
}
Velt::ErrorStatus addVxDbObjectIdPropertyToSchema(IVxDsSchemaEditor* editor)
{
  return editor ? editor->addObjectIdProperty() : Velt::InvalidInput;
}
}   // namespace VxDbDs

// --- the records of one object

VxDsRecordSet::VxDsRecordSet() = default;

// Others may still share the records, and without this those would go on counting as attached.
VxDsRecordSet::~VxDsRecordSet()
{
  for (const auto& record : m_records)
    record->setAttached(false);
}

// Returns a list of its own, so a caller may attach or detach records while walking through it.
std::vector<VxDsPtr<IVxDsRecord>> VxDsRecordSet::all() const
{
  std::vector<VxDsPtr<IVxDsRecord>> records;
  for (const auto& record : m_records)
    records.push_back(VxDsPtr<IVxDsRecord>::share(record.get()));
  return records;
}

std::vector<VxDsPtr<IVxDsRecord>> VxDsRecordSet::ofSchema(const wchar_t* schema) const
{
  auto records = all();
  records.erase(
    std::remove_if(records.begin(), records.end(), [&](const auto& r) { return r->schema()->name() != schema; }),
    records.end());
  return records;
}

Velt::ErrorStatus VxDsRecordSet::attach(IVxDsRecord* record)
{
  // Null and records of another implementation both end as null here and are refused.
  auto* own = dynamic_cast<VxDsRecord*>(record);
  if (!own)
    return Velt::InvalidInput;
  // A record that is already attached is refused, which keeps it from being listed in two sets.
  if (!own->isNull())
    return Velt::AlreadyInDatabase;
  own->setAttached(true);
  m_records.push_back(VxDsPtr<VxDsRecord>::share(own));
  return Velt::Ok;
}

Velt::ErrorStatus VxDsRecordSet::detach(IVxDsRecord* record)
{
  const auto found = std::find_if(m_records.begin(), m_records.end(), [&](const auto& r) { return r.get() == record; });
  if (found == m_records.end())
    return Velt::NotFound;
  (*found)->setAttached(false);
  m_records.erase(found);
  return Velt::Ok;
}

Velt::ErrorStatus VxDsRecordSet::copyFrom(const VxDsRecordSet& source)
{
  // Bytes that still lie in a file are shared with it, not read.
  std::vector<VxDsPtr<VxDsRecord>> copies;
  for (const auto& record : source.m_records)
    copies.emplace_back(record->copy());
  // Attached only after all copies exist. The loop above therefore does not walk a list that is
  // growing, even when the source is this set.
  for (auto& copy : copies)
  {
    copy->setAttached(true);
    m_records.push_back(std::move(copy));
  }
  return Velt::Ok;
}
