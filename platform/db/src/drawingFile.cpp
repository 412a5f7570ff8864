/*
 * Writes and reads the drawing file: a start block with a directory, followed by tagged sections.
 * The writer takes objects first, then data store records, and finish() adds the tables and fills
 * in the start block. Ranges are relative to their section in the file and become file offsets
 * when read. Reading goes from the start block to the classes, then the objects, which refer to
 * classes by number, then the header. Damage there refuses the drawing, while damage in the data
 * store only sets dataStoreFailed.
 */
#include "drawingFile.h"

#include "dsRecord.h"
#include "replacingFile.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <tuple>

namespace {
// Reader::start refuses files with another number, so it must change whenever the layout of a
// table or of the start block does.
constexpr UInt32 kLayoutRevision = 1;
constexpr size_t kMostSchemas = 256;   // of all drawings that one session opens
constexpr size_t kMostProperties = 256;

// readRange must read the same fields in the same order; the same holds for the two functions for
// stored classes.
void writeRange(VxDbDwgFiler& filer, const StoredRange& range)
{
  filer.writeUInt64(range.offset);
  filer.writeUInt64(range.length);
  filer.writeUInt32(range.checksum);
}

void readRange(VxDbDwgFiler& filer, StoredRange& range)
{
  filer.readUInt64(range.offset);
  filer.readUInt64(range.length);
  filer.readUInt32(range.checksum);
}

bool isAtEnd(const VxDbMemoryDwgFiler& filer)
{
  // A position beyond the end also counts as the end, so loops over a table cannot run on.
  return filer.tell() >= Int64(filer.byteCount());
}
}   // namespace

// Orders classes by all their stored fields, so two that differ in just one, such as the version,
// get separate numbers in the file. The keys are tuples of references, which avoids copying the
// strings.
bool operator<(const StoredClass& a, const StoredClass& b)
{
  const auto key = [](const StoredClass& c) {
    return std::tie(c.name, c.dxfName, c.application, c.proxyFlags, c.isEntity, c.isText, c.version, c.maintenance);
  };
  return key(a) < key(b);
}

// Finds or extends a schema of the session, or returns null if that would exceed the limits.
// Schemas are shared by the drawings of a session, so without limits a single file could fill the
// manager.
VxDsSchema* vxdbAdoptSchema(const VxString& name, const std::vector<VxDsSchema::Property>& properties)
{
  VxDsSchemaManager& manager = *VxDbDs::getVxDsSchemaManager();
  const VxDsSchema* known = manager.find(name);
  // The sum is an upper bound, since properties known already are counted twice: 200 known and 60
  // given are refused, whichever of them are the same. The limit on schemas does not stop one that
  // is already known.
  if ((known ? known->properties().size() : 0) + properties.size() > kMostProperties ||
      (!known && manager.count() >= kMostSchemas))
    return nullptr;
  return manager.findOrAdopt(name, properties);
}

void vxdbStoredClassOut(VxDbDwgFiler& filer, const StoredClass& cls)
{
  filer.writeString(cls.name);
  filer.writeString(cls.dxfName);
  filer.writeString(cls.application);
  filer.writeInt32(cls.proxyFlags);
  filer.writeBool(cls.isEntity);
  filer.writeBool(cls.isText);
  filer.writeInt32(cls.version);
  filer.writeInt32(cls.maintenance);
}

void vxdbStoredClassIn(VxDbDwgFiler& filer, StoredClass& cls)
{
  filer.readString(cls.name);
  filer.readString(cls.dxfName);
  filer.readString(cls.application);
  filer.readInt32(cls.proxyFlags);
  filer.readBool(cls.isEntity);
  filer.readBool(cls.isText);
  filer.readInt32(cls.version);
  filer.readInt32(cls.maintenance);
}

// --- writing

DrawingFileWriter::DrawingFileWriter(ReplacingFile& file, VxDb::VxDbDwgVersion version, int maintenance)
  : m_file(file), m_version(version), m_maintenance(maintenance)
{
  // Reserves room for the start block, which finish() overwrites at the very end. Until then its
  // revision is zero, so an unfinished file is refused by the reader.
  const FileStart room = {};
  m_file.write(&room, sizeof room);
  m_sectionStart = m_file.position();
}

UInt32 DrawingFileWriter::classNumber(const StoredClass& cls)
{
  // The size is taken before the insertion, so numbers run from 0 in the order of first use. The
  // list keeps that order for the CLAS section, where the position of a class is its number.
  const auto [place, isNew] = m_classes.emplace(cls, UInt32(m_classes.size()));
  if (isNew)
    m_classesInOrder.push_back(&place->first);
  return place->second;
}

void DrawingFileWriter::addObject(StoredObject object, const std::vector<UInt8>& bytes, bool isCopy)
{
  // A copy keeps the checksum it was stored with. A new one would match bytes that had been
  // damaged before, and hide the damage.
  const UInt32 checksum = isCopy ? object.range.checksum : vxdbChecksum(bytes.data(), bytes.size());
  object.range = {m_file.position() - m_sectionStart, bytes.size(), checksum};
  m_file.write(bytes.data(), bytes.size());
  // The hint makes insertion cheap when handles arrive in ascending order. If a handle comes
  // again, its row is replaced, and the bytes written earlier stay in the section unused.
  m_objects.insert_or_assign(m_objects.end(), object.handle, object);
}

void DrawingFileWriter::closeSection(const char* tag)
{
  // The section covers what has been written since the last one ended. The checksum stays 0 for
  // OBJS and BLOB, whose objects and fields have checksums of their own; addSection fills it in
  // for the tables.
  Section section = {{tag[0], tag[1], tag[2], tag[3]}, {m_sectionStart, m_file.position() - m_sectionStart, 0}};
  m_sections.push_back(section);
  m_sectionStart = m_file.position();
}

void DrawingFileWriter::addSection(const char* tag, const VxDbMemoryBuffer& content)
{
  m_file.write(content.bytes().data(), content.length());
  closeSection(tag);
  m_sections.back().range.checksum = vxdbChecksum(content.bytes().data(), content.length());
}

void DrawingFileWriter::endObjects()
{
  // OBJS is the first section, so an empty list means that it is still open. Calling this again
  // does nothing. Once it is closed, no object may be added, because its offset would count from a
  // later section.
  if (m_sections.empty())
    closeSection("OBJS");
}

// Copies data into the open section block by block, so that large fields need little memory:
// 150000 bytes go in blocks of 65536, 65536 and 18928. The checksum is carried from one block to
// the next.
StoredRange DrawingFileWriter::append(const StoredBytes& bytes)
{
  StoredRange range = {m_file.position() - m_sectionStart, bytes.size(), 0};
  std::array<UInt8, 65536> block;
  for (UInt64 at = 0; at < range.length;)
  {
    const UInt64 count = std::min<UInt64>(block.size(), range.length - at);
    if (bytes.read(at, block.data(), count))
    {
      m_file.fail();   // the source cannot be read any more: fail, otherwise its data would be lost
      break;
    }
    range.checksum = vxdbChecksum(block.data(), count, range.checksum);
    m_file.write(block.data(), count);
    at += count;
  }
  if (bytes.isInFile())
    range.checksum = bytes.storedChecksum();   // keep the old checksum, so that damage is still noticed
  return range;
}

void DrawingFileWriter::addRecord(UInt64 object, const VxDsRecord& record)
{
  endObjects();
  // Schemas are numbered in the same way as classes, by first use.
  const auto [schema, isNew] = m_schemas.emplace(record.schema(), UInt32(m_schemas.size()));
  if (isNew)
    m_schemasInOrder.push_back(record.schema());
  // The number of fields is written with the row, so that the row can be read without knowing the
  // schema as it was at that moment.
  const auto fields = UInt32(record.schema()->properties().size());
  m_recordRows.writeUInt64(object);
  m_recordRows.writeUInt32(schema->second);
  m_recordRows.writeBool(record.isEmptyMarked);
  m_recordRows.writeUInt32(fields);
  // The data go straight into the file, while the row with their ranges is collected in memory
  // until finish() writes it.
  for (UInt32 i = 0; i < fields; ++i)
    writeRange(m_recordRows, append(record.field(i)));
}

void DrawingFileWriter::finish(const VxDbMemoryBuffer& header)
{
  endObjects();
  // Written even when there are no records, because the reader takes a missing BLOB section for
  // damage.
  closeSection("BLOB");

  VxDbMemoryDwgFiler classes;
  for (const StoredClass* cls : m_classesInOrder)
    vxdbStoredClassOut(classes, *cls);
  VxDbMemoryDwgFiler schemas;
  for (const VxDsSchema* schema : m_schemasInOrder)
  {
    schemas.writeString(schema->name());
    schemas.writeUInt32(UInt32(schema->properties().size()));
    for (const VxDsSchema::Property& property : schema->properties())
    {
      schemas.writeString(property.name);
      schemas.writeInt32(property.type);
      schemas.writeInt32(property.flags);
    }
  }
  VxDbMemoryDwgFiler objects;
  for (const auto& [handle, object] : m_objects)
  {
    objects.writeUInt64(handle);
    objects.writeUInt64(object.owner);
    objects.writeUInt32(object.cls);
    objects.writeUInt8(object.flags);
    writeRange(objects, object.range);
  }
  // A table that could not be completed must make the whole file fail, or a drawing with missing
  // rows would replace the old one.
  if (classes.filerStatus() || schemas.filerStatus() || objects.filerStatus() || m_recordRows.filerStatus())
    m_file.fail();
  // The reader finds sections by tag, so their order here is free. With OBJS and BLOB there are
  // seven, and the directory must have room for them.
  addSection("CLAS", classes.buffer());
  addSection("OMAP", objects.buffer());
  addSection("HEAD", header);
  addSection("DSSC", schemas.buffer());
  addSection("DSRC", m_recordRows.buffer());

  FileStart start = {};
  std::memcpy(start.magic, FileStart::kDrawingMagic, sizeof start.magic);
  start.revision = kLayoutRevision;
  start.version = UInt32(m_version);
  start.maintenance = UInt32(m_maintenance);
  for (size_t i = 0; i < m_sections.size(); ++i)
  {
    const Section& section = m_sections[i];
    FileStart::Section& row = start.directory[i];
    std::memcpy(row.tag, section.tag, sizeof row.tag);
    row.checksum = section.range.checksum;
    row.offset = section.range.offset;
    row.length = section.range.length;
  }
  // The checksum covers the directory alone; the tables are guarded by the checksums in their
  // rows.
  start.checksum = vxdbChecksum(&start.directory, sizeof start.directory);
  m_file.overwrite(0, &start, sizeof start);
}

// --- reading

namespace {
class Reader
{
public:
  explicit Reader(DrawingFile& drawing) : m_drawing(drawing) {}

  bool start()
  {
    // The order matters: nothing in m_start means anything before the read has succeeded. The
    // bounds on the versions keep the later conversion to int from changing them.
    return m_drawing.file->read(0, &m_start, sizeof m_start) &&
           std::memcmp(m_start.magic, FileStart::kDrawingMagic, sizeof m_start.magic) == 0 &&
           m_start.revision == kLayoutRevision &&
           m_start.checksum == vxdbChecksum(&m_start.directory, sizeof m_start.directory) &&
           m_start.version <= INT16_MAX && m_start.maintenance <= INT16_MAX;
  }
  const FileStart& fileStart() const { return m_start; }

  // A section that reaches beyond the end of the file is treated as missing, so callers may rely
  // on the range of a row they get.
  const FileStart::Section* find(const char* tag) const
  {
    for (const FileStart::Section& row : m_start.directory)
      if (std::memcmp(row.tag, tag, sizeof row.tag) == 0 && m_drawing.file->holds(row.offset, row.length))
        return &row;
    return nullptr;
  }

  // Returns the content of a section, in which a single wrong bit is repaired. False if it is missing or more damaged; damaged
  // bytes are returned all the same.
  bool content(const char* tag, VxDbMemoryBuffer& content) const
  {
    const FileStart::Section* row = find(tag);
    // Checked before memory is allocated; together with find() this keeps the buffer no larger
    // than the file.
    if (!row || row->length > UINT32_MAX)
      return false;
    std::vector<UInt8> bytes(row->length);
    if (!m_drawing.file->read(row->offset, bytes.data(), bytes.size()))
      return false;
    // The search for a wrong bit runs only if the checksum does not match.
    const bool isWhole =
      vxdbChecksum(bytes.data(), bytes.size()) == row->checksum || vxdbRepairBit(bytes, row->checksum);
    content = VxDbMemoryBuffer(std::move(bytes));
    return isWhole;
  }

  bool classes()
  {
    VxDbMemoryDwgFiler filer;
    if (!content("CLAS", filer.buffer()))
      return false;
    while (!isAtEnd(filer) && !filer.filerStatus())
    {
      StoredClass cls;
      vxdbStoredClassIn(filer, cls);
      m_drawing.classes.push_back(std::move(cls));
    }
    return !filer.filerStatus();
  }

  bool objects()
  {
    VxDbMemoryDwgFiler filer;
    const FileStart::Section* bytes = find("OBJS");
    if (!bytes || !content("OMAP", filer.buffer()))
      return false;
    // Merely saves reallocations; the loop decides how many rows there are.
    m_drawing.objects.reserve(filer.byteCount() / kStoredObjectSize);
    while (!isAtEnd(filer))
    {
      // One bad row refuses the whole table. The class number is checked against the classes read
      // before, so classes() must have run, and moveInto turns the range into a place in the file.
      StoredObject object;
      filer.readUInt64(object.handle);
      filer.readUInt64(object.owner);
      filer.readUInt32(object.cls);
      filer.readUInt8(object.flags);
      readRange(filer, object.range);
      // The highest handles are left to new objects.
      if (filer.filerStatus() || object.handle == 0 || object.handle > UINT64_MAX / 2 ||
          object.cls >= m_drawing.classes.size() || object.range.length > UINT32_MAX || !moveInto(*bytes, object.range))
        return false;
      m_drawing.objects.push_back(object);
    }
    return true;
  }

  // False if something is missing or damaged. The records that were read can still be used, because the data of every
  // field have a checksum of their own.
  bool dataStore()
  {
    VxDbMemoryDwgFiler schemas;
    VxDbMemoryDwgFiler records;
    const FileStart::Section* blobs = find("BLOB");
    if (!blobs || !content("DSSC", schemas.buffer()))
      return false;
    // Damaged rows are still read for what they yield, but damaged schemas end the function above,
    // because records refer to them by position.
    bool isWhole = content("DSRC", records.buffer());
    std::vector<VxDsSchema*> known;
    while (!isAtEnd(schemas))
    {
      VxString name;
      UInt32 count = 0;
      std::vector<VxDsSchema::Property> properties;
      schemas.readString(name);
      schemas.readUInt32(count);
      // The count comes from the file, so the loop also ends at the first failed read and a huge
      // count does no harm.
      for (UInt32 i = 0; i < count && !schemas.filerStatus(); ++i)
      {
        VxDsSchema::Property property;
        schemas.readString(property.name);
        schemas.readInt32(property.type);
        schemas.readInt32(property.flags);
        properties.push_back(std::move(property));
      }
      // Null stands for a schema that could not be read or that exceeds the limits. Later schemas
      // could not keep their numbers without it, so reading ends.
      known.push_back(schemas.filerStatus() ? nullptr : vxdbAdoptSchema(name, properties));
      if (!known.back())
        return false;
      // Kept parallel to `known`: the schema as the file describes it, beside the one that the
      // session uses.
      m_fieldNames.push_back(std::move(properties));
    }
    while (!isAtEnd(records))
    {
      StoredDsRecord record;
      UInt32 schema = 0;
      UInt32 count = 0;
      records.readUInt64(record.object);
      records.readUInt32(schema);
      records.readBool(record.isEmptyMarked);
      records.readUInt32(count);
      // Fields are looked up by position among the properties in the file, so a row may have fewer
      // fields than these but not more.
      if (records.filerStatus() || schema >= known.size() || count > m_fieldNames[schema].size())
        return false;
      record.schema = known[schema];
      // Sized for the session's schema, which may have properties this file lacks; their ranges
      // stay empty. If the file lists A, B and the session B, A, the first range goes to index 1.
      record.fields.resize(record.schema->properties().size());
      for (UInt32 i = 0; i < count; ++i)
      {
        StoredRange range;
        readRange(records, range);
        if (records.filerStatus())
          return false;
        // A range outside the section costs this field alone; the rest of the record is kept.
        if (!moveInto(*blobs, range))
        {
          isWhole = false;
          range = StoredRange();
        }
        // If the schema was known before, its fields may have another order.
        record.fields[size_t(record.schema->layout().fieldIndex(m_fieldNames[schema][i].name))] = range;
      }
      m_drawing.records.push_back(std::move(record));
    }
    return isWhole;
  }

private:
  static bool moveInto(const FileStart::Section& section, StoredRange& range)
  {
    // Compares by subtraction, because offset plus length could overflow. In a section of 100
    // bytes, offset 90 with length 20 fails, since only 10 bytes are left.
    if (range.offset > section.length || range.length > section.length - range.offset)
      return false;
    range.offset += section.offset;
    return true;
  }

  DrawingFile& m_drawing;
  FileStart m_start = {};
  std::vector<std::vector<VxDsSchema::Property>> m_fieldNames;
};

// Drops records that claim the same object and schema: one of them is damaged, and nobody can tell which.
void dropDoubtful(std::vector<StoredDsRecord>& records)
{
  // Counting is finished before anything is removed, so that all the claimants go and not just the
  // later ones.
  std::map<std::pair<UInt64, const VxDsSchema*>, int> claims;
  for (const StoredDsRecord& record : records)
    ++claims[{record.object, record.schema}];
  records.erase(std::remove_if(records.begin(), records.end(),
                               [&](const StoredDsRecord& record) {
                                 return claims[{record.object, record.schema}] > 1;
                               }),
                records.end());
}
}   // namespace

Velt::ErrorStatus DrawingFile::open(const wchar_t* path, DrawingFile& drawing)
{
  // Nothing from an earlier use of `drawing` may remain if opening fails.
  drawing = DrawingFile();
  const auto file = OpenedFile::open(path);
  if (!file)
    return Velt::CannotOpenFile;
  file->holdInMemory();
  drawing.file = file;
  Reader reader(drawing);
  // The header must be whole or repaired: content() returns false for worse damage, although it
  // has filled the buffer.
  if (!reader.start() || !reader.classes() || !reader.objects() || !reader.content("HEAD", drawing.header))
    return Velt::BadRecord;
  drawing.version = int(reader.fileStart().version);
  drawing.maintenance = int(reader.fileStart().maintenance);
  drawing.dataStoreFailed = !reader.dataStore();
  // In a store that was read without damage, records are left as they are.
  if (drawing.dataStoreFailed)
    dropDoubtful(drawing.records);
  return Velt::Ok;
}
