/*
 * Writes a drawing as tagged text and reads such text back. The writer collects objects, classes
 * and records in memory; finish then emits them section by section, so it has to come after the
 * last add call. The reader loads the whole text, cuts it into entries at group 0 and keeps views
 * into it instead of copies. It settles the release first, then classes, objects and the data
 * store, because later steps look up what earlier ones stored. Objects get their data afterwards,
 * in fill, until forgetText drops the text.
 */
#include "textDrawing.h"

#include "dbDatabase.h"
#include "dbDxfText.h"
#include "proxyRecord.h"
#include "replacingFile.h"
#include "vxText.h"

#include <algorithm>
#include <charconv>

namespace {
// finish writes the release under these two names, readRelease looks for them, and open takes them
// out again before the header is applied.
const wchar_t* kVersionName = L"drawingVersion";
const wchar_t* kMaintenanceName = L"maintenanceVersion";

bool sameClass(const StoredClass& a, const StoredClass& b)
{
  return a.name == b.name && a.isEntity == b.isEntity;
}
}   // namespace

// --- writing

// Returns the name of a class in the file: its DXF name, or its own name if it has none or another class uses it
// already.
const VxString& TextDrawingWriter::nameOf(const StoredClass& cls)
{
  // emplace leaves an existing entry alone. If class A has taken the DXF name X and class B asks
  // for X too, B is stored under B, and a later call for B finds that entry again. The returned
  // key stays valid, as nothing is removed from the map.
  const auto [known, isNew] = m_classes.emplace(cls.dxfName.isEmpty() ? cls.name : cls.dxfName, cls);
  if (isNew || sameClass(known->second, cls))
    return known->first;
  return m_classes.emplace(cls.name, cls).first->first;
}

void TextDrawingWriter::addObject(UInt64 handle, const StoredClass& cls, std::string groups)
{
  // nameOf also enters the class in m_classes, so finish knows the classes of the added objects
  // when it writes the CLASSES section.
  m_objects[handle] = {nameOf(cls), std::move(groups)};
}

void TextDrawingWriter::addRecord(UInt64 object, const VxDsRecord& record)
{
  const VxDsSchema& schema = *record.schema();
  // Keeps a pointer, so the schema must live until finish has run. The first schema with a given
  // name stays.
  m_schemas.emplace(schema.name(), &schema);
  // Records go to a text of their own, because the schemas have to precede them in the file and
  // more schemas may come with later records.
  VxDbDxfTextWriter out(&m_database, m_records, m_version, m_maintenance);
  out.writeItem(0, L"RECORD");
  out.writeItem(5, VxDbHandle(object));
  out.writeItem(1, schema.name());
  out.writeItem(290, record.isEmptyMarked);
  for (size_t i = 0; i < schema.properties().size(); ++i)
  {
    const StoredBytes& field = record.field(i);
    std::vector<UInt8> bytes(field.size());
    // An error does not end the record. It is kept in m_status, and finish returns it.
    if (const auto status = field.read(0, bytes.data(), bytes.size()))
      m_status = status;
    out.writeItem(2, schema.properties()[i].name);
    VxDbDxfUtils::writeChunks(&out, bytes);
  }
  if (out.filerStatus())
    m_status = out.filerStatus();
}

Velt::ErrorStatus TextDrawingWriter::finish(ReplacingFile& file, const HeaderEntries& header)
{
  std::string text;
  VxDbDxfTextWriter out(&m_database, text, m_version, m_maintenance);
  const auto begin = [&](const wchar_t* section) {
    out.writeItem(0, L"SECTION");
    out.writeItem(2, section);
  };
  const auto end = [&] {
    out.writeItem(0, L"ENDSEC");
    file.write(text);
    text.clear();
  };

  begin(L"HEADER");
  // These must be Int16, since readRelease ignores values of another type.
  vxdbHeaderOut(out, {{kVersionName, Int16(m_version)}, {kMaintenanceName, Int16(m_maintenance)}});
  vxdbHeaderOut(out, header);
  end();

  begin(L"CLASSES");
  for (const auto& [name, cls] : m_classes)
  {
    out.writeItem(0, L"CLASS");
    // This is the key of the map and not cls.dxfName, because objects carry this name in group 0
    // and the reader finds their class by it.
    out.writeItem(1, name);
    out.writeItem(2, cls.name);
    out.writeItem(3, cls.application);
    out.writeInt32(90, cls.proxyFlags);
    out.writeBool(290, cls.isEntity);
  }
  end();

  begin(L"OBJECTS");
  for (const auto& [handle, object] : m_objects)
  {
    out.writeItem(0, object.name);
    out.writeItem(5, VxDbHandle(handle));
    // The writer's text has to go out before the object's finished groups, or the groups would
    // precede their own name and handle.
    file.write(text);
    text.clear();
    file.write(object.groups);
  }
  end();

  begin(L"DATASTORE");
  for (const auto& [name, schema] : m_schemas)
  {
    out.writeItem(0, L"SCHEMA");
    out.writeItem(1, name);
    for (const VxDsSchema::Property& property : schema->properties())
    {
      out.writeItem(2, property.name);
      out.writeInt32(90, property.type);
      out.writeInt32(91, property.flags);
    }
  }
  // Schemas go out first: readStored rejects a record whose schema it cannot find by name.
  file.write(text);
  text.clear();
  file.write(m_records);
  end();

  out.writeItem(0, L"EOF");
  file.write(text);
  return m_status ? m_status : out.filerStatus();
}

// --- reading

Velt::ErrorStatus OpenedText::open(const wchar_t* path, VxDbDatabase& database, std::unique_ptr<OpenedText>& drawing)
{
  const auto file = OpenedFile::open(path);
  if (!file)
    return Velt::CannotOpenFile;
  drawing.reset(new OpenedText(database));
  // Entries and objects hold views into m_text, so it must not change until forgetText.
  drawing->m_text.resize(file->size());
  std::map<std::string, std::vector<Entry>> sections;
  if (!file->read(0, drawing->m_text.data(), drawing->m_text.size()) || !drawing->split(sections) ||
      !sections.count("OBJECTS"))
    return Velt::BadRecord;

  // The subscript makes an empty list for a missing section. Without HEADER, readRelease fails;
  // without CLASSES, classByName fills the gap; without DATASTORE there is nothing to read.
  if (!drawing->readRelease(sections["HEADER"]))
    return Velt::BadRecord;
  drawing->readClasses(sections["CLASSES"]);
  if (!drawing->readPlaces(sections["OBJECTS"]))
    return Velt::BadRecord;
  // Damage here is noted but does not stop the opening, unlike a bad object entry.
  if (!drawing->readDataStore(sections["DATASTORE"]))
    drawing->noteDamagedDataStore(file);
  // The header is read a second time, now that m_release holds the release of the file instead of
  // the default.
  HeaderEntries header = drawing->readHeader(sections["HEADER"]);
  header.erase(std::remove_if(
                 header.begin(), header.end(),
                 [](const HeaderEntry& entry) { return entry.name == kVersionName || entry.name == kMaintenanceName; }),
               header.end());
  drawing->m_unknownHeader = vxdbApplyHeader(database, header);
  return Velt::Ok;
}

HeaderEntries OpenedText::readHeader(const std::vector<Entry>& entries) const
{
  HeaderEntries header;
  for (const Entry& entry : entries)
  {
    VxDbDxfTextReader reader(&m_database, entry.groups, m_release.version, m_release.maintenance);
    reader.readInvalidAsText();
    for (HeaderEntry& value : vxdbHeaderIn(reader))
      header.push_back(std::move(value));
  }
  return header;
}

// Reads the release that wrote the drawing. False if it is missing, because the records cannot be understood without
// it.
bool OpenedText::readRelease(const std::vector<Entry>& entries)
{
  // -1 marks a value as not found, so that a maintenance version of 0 is accepted.
  Release found{-1, -1};
  for (const HeaderEntry& value : readHeader(entries))
    if (const Int16* number = std::get_if<Int16>(&value.value))
    {
      if (value.name == kVersionName)
        found.version = *number;
      else if (value.name == kMaintenanceName)
        found.maintenance = *number;
    }
  m_release = found;
  return found.version >= 0 && found.maintenance >= 0;
}

// Splits the text into its entries, by section. False if the text is damaged or its end is missing.
bool OpenedText::split(std::map<std::string, std::vector<Entry>>& sections) const
{
  VxDbDxfLines lines{m_text};
  std::vector<Entry>* section = nullptr;
  Entry entry;
  size_t start = 0;
  int code = 0;
  std::string_view value;
  for (;;)
  {
    // The position before the group is read, which is where the groups of the previous entry end.
    const size_t here = lines.position;
    if (!lines.next(code, value))
      return false;
    if (code != 0)
      continue;
    if (section)
    {
      entry.groups = std::string_view(m_text).substr(start, here - start);
      section->push_back(entry);
    }
    if (value == "EOF")
      return true;
    if (value == "ENDSEC")
      section = nullptr;
    else if (value == "SECTION")
    {
      if (!lines.next(code, value) || code != 2)
        return false;
      // A section that occurs twice goes on with the same list. value is now the section's name,
      // so the first entry bears that name and holds what precedes the first group 0; for a HEADER
      // written by finish this is the whole content.
      section = &sections[std::string(value)];
    }
    entry.name = value;
    start = lines.position;
  }
}

void OpenedText::readClasses(const std::vector<Entry>& entries)
{
  for (const Entry& entry : entries)
  {
    VxDbDxfTextReader reader(&m_database, entry.groups, m_release.version, m_release.maintenance);
    StoredClass cls;
    if (VxDbDxfUtils::readString(&reader, cls.dxfName, 1) || VxDbDxfUtils::readString(&reader, cls.name, 2))
      continue;
    VxDbDxfUtils::readString(&reader, cls.application, 3);
    VxDbDxfUtils::readInt(&reader, cls.proxyFlags, 90);
    VxDbDxfUtils::readBool(&reader, cls.isEntity, 290);
    m_classes.emplace(cls.dxfName, cls);
  }
}

const StoredClass* OpenedText::classByName(const VxString& name)
{
  // Map elements stay where they are, so the returned pointer, which objects keep, survives later
  // insertions.
  const auto [known, isNew] = m_classes.emplace(name, StoredClass());
  StoredClass& cls = known->second;
  if (isNew)
  {
    // Of a file that does not list its classes.
    cls.name = cls.dxfName = name;
    if (const VxRxClass* runtime = vxrxFindClassByDxfName(name))
      cls = vxdbStoredClass(runtime, m_release.version, m_release.maintenance);
  }
  return &cls;
}

bool OpenedText::readPlaces(const std::vector<Entry>& entries)
{
  std::vector<Row> rows;
  for (const Entry& entry : entries)
  {
    if (entry.name == "OBJECTS")   // the beginning of the section, not an object
      continue;
    Object object;
    VxDbDxfLines lines{entry.groups};
    int code = 0;
    std::string_view value;
    // The handle must be the first group, in hexadecimal, not 0 and at most half of the UInt64
    // range. A single bad handle makes open fail.
    if (!lines.next(code, value) || code != 5 ||
        std::from_chars(value.data(), value.data() + value.size(), object.handle, 16).ec != std::errc() ||
        object.handle == 0 || object.handle > UINT64_MAX / 2)
      return false;
    // Taken before the search for the owner moves on, so that fill also gets the groups which the
    // search passes over.
    object.groups = entry.groups.substr(lines.position);
    // The owner is the first reference outside of the braces.
    bool inBraces = false;
    // Any other group outside braces ends the search and leaves the owner 0. With 102 {X, 330 A,
    // 102 }, 330 1F, the reference A is passed over and the owner becomes 1F.
    while (!object.owner && lines.next(code, value) && (code == 102 || code == 330 || inBraces))
    {
      if (code == 102)
        inBraces = value.substr(0, 1) == "{";
      else if (code == 330 && !inBraces)
      {
        std::from_chars(value.data(), value.data() + value.size(), object.owner, 16);
        break;
      }
    }
    object.cls = classByName(vxFromUtf8(entry.name.data(), entry.name.size()));
    rows.push_back({object.handle, object.owner, object.cls});
    m_objects.push_back(object);
  }
  makePlaces(rows);
  return true;
}

// Goes on after a damaged entry, so that only one object loses its data.
bool OpenedText::readDataStore(const std::vector<Entry>& entries)
{
  bool isWhole = true;
  // readStored stands on the left of && so that it runs even after a failure.
  for (const Entry& entry : entries)
    isWhole = readStored(entry) && isWhole;
  return isWhole;
}

bool OpenedText::readStored(const Entry& entry)
{
  VxDbDxfTextReader reader(&m_database, entry.groups, m_release.version, m_release.maintenance);
  VxString name;
  VxString field;
  if (entry.name == "SCHEMA")
  {
    std::vector<VxDsSchema::Property> properties;
    VxDbDxfUtils::readString(&reader, name, 1);
    while (!VxDbDxfUtils::readString(&reader, field, 2))
    {
      VxDsSchema::Property property;
      property.name = field;
      VxDbDxfUtils::readInt(&reader, property.type, 90);
      VxDbDxfUtils::readInt(&reader, property.flags, 91);
      properties.push_back(property);
    }
    if (reader.filerStatus() || !vxdbAdoptSchema(name, properties))
      return false;
  }
  else if (entry.name == "RECORD")
  {
    resbuf handle;
    VxDbDxfUtils::readResBuf(&reader, 5, handle);
    VxDbDxfUtils::readString(&reader, name, 1);
    const VxDsSchema* schema = VxDbDs::getVxDsSchemaManager()->find(name);
    if (reader.filerStatus() || !handle.get<VxResHandle>() || !schema)
      return false;
    VxDsPtr<VxDsRecord> record(new VxDsRecord(schema));
    VxDbDxfUtils::readBool(&reader, record->isEmptyMarked, 290);
    while (!VxDbDxfUtils::readString(&reader, field, 2))
    {
      std::vector<UInt8> bytes;
      const int index = schema->layout().fieldIndex(field);
      // index is negative for a field that the schema does not have; such a record is dropped as a
      // whole.
      if (VxDbDxfUtils::readChunks(&reader, bytes) || index < 0 ||
          record->field(size_t(index)).write(0, bytes.data(), bytes.size()))
        return false;
    }
    if (reader.filerStatus())
      return false;
    m_records[handle.get<VxResHandle>()->number].push_back(std::move(record));
  }
  return true;
}

std::vector<VxDsPtr<VxDsRecord>> OpenedText::recordsOf(UInt64 handle)
{
  const auto found = m_records.find(handle);
  return found == m_records.end() ? std::vector<VxDsPtr<VxDsRecord>>() : found->second;
}

StoredClass OpenedText::proxyClassOf(UInt32 record) const
{
  StoredClass cls = classOf(record);
  cls.isText = true;
  cls.version = m_release.version;
  cls.maintenance = m_release.maintenance;
  return cls;
}

// Reads the object from the text of its entry, and returns false if the outcome calls for a proxy
// instead. It needs the text, so it must run before forgetText.
bool OpenedText::fill(VxDbObject& object, UInt32 record)
{
  VxDbDxfTextReader reader(&m_database, m_objects[record].groups, m_release.version, m_release.maintenance);
  if (vxdbProxyRecord(&object))
    reader.readInvalidAsText();
  const auto status = object.dxfIn(&reader);
  return !vxdbNeedsProxy(status, reader.filerStatus());
}

const OpenedDrawing::Release* OpenedText::releaseOfText(UInt64 handle) const
{
  const Release* const own = OpenedDrawing::releaseOfText(handle);
  return own ? own : &m_release;
}

void OpenedText::forgetText()
{
  // Clearing alone may keep the memory. The objects go as well, because their groups point into
  // this text; classOf and fill have no record to work with afterwards.
  m_text.clear();
  m_text.shrink_to_fit();
  m_objects.clear();
  m_records.clear();
}
