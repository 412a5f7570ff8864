/*
 * Makes a stub for each handle of an opened drawing and builds the object only when load() is
 * called for its id. load() tries the record's own class first and then a proxy that keeps the
 * data. For both, take() runs the reader through fill() and leaves the stub either with a finished
 * object or ready for another try, and revive() can then exchange a proxy for the real object.
 * makePlaces() has to run first, because the record numbers that it puts into the stubs are
 * indexes into the file's object list. For binary files, fill() gets its bytes from copyRecord()
 * and checks them before a reader sees them.
 */
#include "openedDrawing.h"

#include "dbDatabase.h"
#include "dbImpObject.h"
#include "dbUndo.h"
#include "proxyRecord.h"
#include "recordReferences.h"

#include <algorithm>

namespace {
// Limit for the nesting of objects that open each other while they are read, so that a file cannot exhaust the stack.
// Objects in a longer chain stay unread until they are opened again.
constexpr int kDeepest = 200;
}   // namespace

OpenedDrawing* OpenedDrawing::of(const VxDbDatabase* database)
{
  // The cast gives null when the record source is of another kind, so callers must expect null for
  // a database that was not opened from a file.
  return database ? dynamic_cast<OpenedDrawing*>(database->recordSource()) : nullptr;
}

bool vxdbiDSLoadFailed(const VxDbDatabase* database)
{
  const OpenedDrawing* drawing = OpenedDrawing::of(database);
  return drawing && drawing->dataStoreFailed();
}

void OpenedDrawing::noteDamagedDataStore(std::shared_ptr<const OpenedFile> file)
{
  m_dataStoreFailed = true;
  m_fileWithUnreadData = std::move(file);
}

// Works in three passes. All stubs must exist before the owners are looked up, because an owner
// may come later in the file than what it owns, and the owners must be complete before circles can
// be found.
void OpenedDrawing::makePlaces(const std::vector<Row>& rows)
{
  VxDbHandleTable& table = m_database.handleTable();
  table.reserveRoom(rows.size());
  std::vector<VxDbStub*> stubs;
  stubs.reserve(rows.size());
  std::map<const StoredClass*, VxRxClass*> classes;
  for (const Row& row : rows)
  {
    // The runtime class is looked up once for each stored class and not again for every row that
    // uses it.
    VxRxClass*& cls = classes[row.cls];
    if (!cls)
      cls = vxdbRuntimeClass(*row.cls);
    VxDbStub* stub = table.insert(row.handle);
    stubs.push_back(stub);
    if (stub->record != VxDbStub::kNoRecord)
      continue;   // a handle that the file has twice: the first one counts
    stub->record = UInt32(stubs.size() - 1);
    stub->objectClass = cls;
  }

  Row last;   // the row before, which often has the same owner
  VxDbStub* owner = nullptr;
  for (size_t i = 0; i < rows.size(); ++i)
  {
    if (rows[i].owner != last.owner)
      owner = table.find(rows[i].owner);
    last = rows[i];
    // Only the row that gave the stub its record number may set the owner, so a repeated handle
    // cannot change it.
    if (stubs[i]->record == i)
      stubs[i]->owner = owner;
  }

  std::vector<UInt32> walk(rows.size(), 0);   // number of the walk that visited this record; 0: none
  // Follows the owners from each record until it meets one that was visited before. If this same
  // walk visited it, the link closes a circle and is cut: with A owned by B and B by A, the walk
  // from A marks both, and B loses its owner. A record from an earlier walk needs no cut, as its
  // chain is known to end. Each record is visited once, so long chains cost no extra time.
  for (UInt32 i = 0; i < rows.size(); ++i)
    for (VxDbStub* stub = stubs[i]; stub && !walk[stub->record]; stub = stub->owner)
    {
      walk[stub->record] = i + 1;
      if (stub->owner && walk[stub->owner->record] == i + 1)
        stub->owner = nullptr;
    }
}

Velt::ErrorStatus OpenedDrawing::load(const VxDbObjectId& id)
{
  VxDbStub& stub = *id.stub();
  const UInt32 record = stub.record;
  // The object is being read further up the call stack and something that it reads needs its id.
  // It gets the id now, although it is incomplete; starting a second reader would produce a second
  // object for the same handle.
  const auto half = m_halfRead.find(record);
  if (half != m_halfRead.end())
  {
    half->second->imp()->attachToStub(&stub);
    return Velt::Ok;
  }

  // The stub has not been touched yet, so a later call with less nesting can still read the
  // record.
  if (m_depth == kDeepest)
    return Velt::BadRecord;
  struct Level
  {
    explicit Level(int& depth) : m_depth(++depth) {}
    ~Level() { --m_depth; }
    int& m_depth;
  } level(m_depth);
  VxDbDisableUndoRecordingHelper quiet(&m_database);
  const StoredClass& cls = classOf(record);
  // Text has no direct way into an object here: it is first read into a proxy, which revive() then
  // turns into the object.
  VxDbObject* object = cls.isText ? nullptr : vxdbMakeObject(cls);
  if (object && take(stub, record, object))
  {
    revive(stub);
    return Velt::Ok;
  }
  // The first attempt has deleted its object and restored the stub, so the same record can be read
  // again, now as a proxy. A record with a wrong checksum fails here too, because fill() checks it
  // for both.
  if (!take(stub, record, vxdbMakeProxy(proxyClassOf(record))))
    return Velt::BadRecord;
  if (cls.isText)
    revive(stub);
  return Velt::Ok;
}

// Fills the object and leaves it in the stub. False if that fails: then the object is deleted.
bool OpenedDrawing::take(VxDbStub& stub, UInt32 record, VxDbObject* object)
{
  // Saved because the reader and the attaching or detaching below may change the stub.
  VxDbStub* const owner = stub.owner;
  VxRxClass* const objectClass = stub.objectClass;
  object->imp()->setFlags(VxDbImpObject::kReading);
  for (const auto& dsRecord : recordsOf(stub.handle))
    object->imp()->attachVxDsRecord(dsRecord.get());
  if (hasIdWhileRead())
    object->imp()->attachToStub(&stub);
  else
    m_halfRead[record] = object;

  bool good = false;
  try
  {
    good = fill(*object, record);
  }
  catch (const std::exception&)   // memory, or whatever a module throws at damaged data
  {}
  m_halfRead.erase(record);

  // The reader may have caused another object to take over the stub. That one is kept and counts
  // as success, since load() would otherwise put a proxy in its place.
  if (stub.object && stub.object != object)   // another object has replaced it while it was read
  {
    stub.object->imp()->setFlags(VxDbImpObject::kReading, false);
    delete object;
    good = true;
  }
  else if (good)
  {
    // An object without id while read may have got it already through m_halfRead; otherwise it is
    // attached now.
    if (!stub.object)
      object->imp()->attachToStub(&stub);
    object->imp()->setFlags(VxDbImpObject::kReading, false);
  }
  else
  {
    object->imp()->detachFromStub();
    delete object;
    // Points the stub to its data in the file again, which the next attempt needs.
    stub.record = record;
    stub.objectClass = objectClass;
  }
  stub.owner = owner;   // keep the owner that makePlaces has checked
  return good;
}

// A proxy that was stored as such becomes the object itself once its class is known.
void OpenedDrawing::revive(VxDbStub& stub)
{
  VxDbObject* proxy = stub.object;
  VxDbObject* object = vxdbProxyRecord(proxy) ? vxdbReviveProxy(proxy, &m_database) : nullptr;
  if (!object)
    return;
  // Must be noted before the proxy is deleted, because the class belongs to the proxy's record.
  if (const StoredClass& cls = vxdbProxyRecord(proxy)->cls; cls.isText)
    m_revivedTexts[stub.handle] = {cls.version, cls.maintenance};
  VxDbStub* const owner = stub.owner;
  proxy->imp()->detachFromStub();
  delete proxy;
  for (const auto& dsRecord : recordsOf(stub.handle))
    object->imp()->attachVxDsRecord(dsRecord.get());
  object->imp()->attachToStub(&stub);
  stub.owner = owner;
}

const OpenedDrawing::Release* OpenedDrawing::releaseOfText(UInt64 handle) const
{
  const auto found = m_revivedTexts.find(handle);
  return found == m_revivedTexts.end() ? nullptr : &found->second;
}

// --- binary files

OpenedBinary::OpenedBinary(VxDbDatabase& database, DrawingFile drawing)
  : OpenedDrawing(database), m_drawing(std::move(drawing))
{
  if (m_drawing.dataStoreFailed)
    noteDamagedDataStore(m_drawing.file);
  // recordsOf() does a binary search by handle and needs this order. The sort is stable so that
  // several records of one object keep their order from the file.
  std::stable_sort(m_drawing.records.begin(), m_drawing.records.end(),
                   [](const StoredDsRecord& a, const StoredDsRecord& b) { return a.object < b.object; });
  // The rows must have the order of m_drawing.objects, because classOf() and copyRecord() use the
  // record number as an index into it.
  std::vector<Row> rows;
  rows.reserve(m_drawing.objects.size());
  for (const StoredObject& object : m_drawing.objects)
    rows.push_back({object.handle, object.owner, &m_drawing.classes[object.cls]});
  makePlaces(rows);

  VxDbMemoryDwgFiler header(&database);
  header.buffer() = std::move(m_drawing.header);
  m_unknownHeader = vxdbApplyHeader(database, vxdbHeaderIn(header));
}

std::vector<VxDbObjectId> OpenedBinary::objectsToReadAtOnce(bool withExtendedData) const
{
  // Objects of this library's own classes may be read later, because reading them affects nothing else. Modules collect
  // names, complete histories and rebuild objects while theirs are read; some of that depends on extended data of any
  // object.
  const VxRxClass* own = VxDbObject::desc();
  std::vector<bool> waits;
  for (const StoredClass& cls : m_drawing.classes)
  {
    const VxRxClass* known = vxdbRuntimeClass(cls);
    waits.push_back(vxCompare(known->appName(), own->appName()) == 0);
  }
  std::vector<VxDbObjectId> ids;
  for (const StoredObject& object : m_drawing.objects)
    if (!waits[object.cls] || (withExtendedData && object.flags & StoredObject::hasExtendedData))
      ids.push_back(VxDbObjectId(m_database.handleTable().find(object.handle)));
  return ids;
}

bool OpenedBinary::hasTexts() const
{
  // Looks at the classes only, so a text class counts even if no object uses it.
  return std::any_of(m_drawing.classes.begin(), m_drawing.classes.end(),
                     [](const StoredClass& cls) { return cls.isText; });
}

std::vector<VxDsPtr<VxDsRecord>> OpenedBinary::recordsOf(UInt64 handle)
{
  std::vector<VxDsPtr<VxDsRecord>> records;
  auto stored = std::lower_bound(m_drawing.records.begin(), m_drawing.records.end(), handle,
                                 [](const StoredDsRecord& r, UInt64 h) { return r.object < h; });
  for (; stored != m_drawing.records.end() && stored->object == handle; ++stored)
  {
    records.emplace_back(new VxDsRecord(stored->schema));
    records.back()->isEmptyMarked = stored->isEmptyMarked;
    for (size_t i = 0; i < stored->fields.size(); ++i)
    {
      const StoredRange& range = stored->fields[i];
      // Refers to the range in the file without reading it. Empty fields keep their default value.
      if (range.length > 0)
        records.back()->field(i) = StoredBytes(m_drawing.file, range.offset, range.length, range.checksum);
    }
  }
  return records;
}

Velt::ErrorStatus OpenedBinary::copyRecord(UInt32 record, StoredObject& object, std::vector<UInt8>& bytes)
{
  constexpr UInt64 kPieceSize = 1 << 18;
  object = m_drawing.objects[record];
  const auto [offset, length, checksum] = object.range;
  // Reads a new piece only if the record is not completely inside the last one. With a record of
  // 300 bytes at 1000 in a large file, the piece covers 1000 to 263144, and the next record at
  // 1300 is copied from memory. A piece ends at the end of the file at the latest, and a record
  // longer than 256 KiB gets a piece of its own length.
  if (offset < m_pieceOffset || offset + length > m_pieceOffset + m_piece.size())
  {
    m_piece.resize(std::max(length, std::min(kPieceSize, m_drawing.file->size() - offset)));
    m_pieceOffset = offset;
    if (!m_drawing.file->read(offset, m_piece.data(), m_piece.size()))
    {
      // A failed read may have left part of its bytes here, which the next call must not take for
      // the contents of the file.
      m_piece.clear();
      return Velt::BadRecord;
    }
  }
  const auto start = m_piece.begin() + std::ptrdiff_t(offset - m_pieceOffset);
  bytes.assign(start, start + std::ptrdiff_t(length));
  return Velt::Ok;
}

bool OpenedBinary::fill(VxDbObject& object, UInt32 record)
{
  const StoredClass& cls = classOf(record);
  StoredObject stored;
  std::vector<UInt8> bytes;
  if (copyRecord(record, stored, bytes) || vxdbChecksum(bytes.data(), bytes.size()) != stored.range.checksum)
    return false;
  const bool listsReferences = stored.flags & StoredObject::listsReferences;
  // An ordinary reader must not see the list of references behind its data, while a proxy expects
  // one. If the file has none, the proxy gets the mark for unknown references instead; text needs
  // neither.
  if (!vxdbProxyRecord(&object))
  {
    if (listsReferences)
      vxdbCutReferenceList(bytes);
  }
  else if (!listsReferences && !cls.isText)
    vxdbAddMissingList(bytes);
  VxDbMemoryDwgFiler filer(&m_database);
  filer.buffer() = VxDbMemoryBuffer(std::move(bytes));
  // The class's own release counts here, which can differ from that of the drawing.
  filer.setDwgVersion(cls.version, cls.maintenance);
  const auto status = object.dwgIn(&filer);
  return !vxdbNeedsProxy(status, filer.filerStatus());
}
