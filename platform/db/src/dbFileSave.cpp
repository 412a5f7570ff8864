// Saving drawings. For the current release the drawing is written as it is. For an earlier one a copy is made and
// converted, so that the open drawing never changes.

#include "dbDatabase.h"
#include "dbDxfText.h"
#include "dbEvent.h"
#include "dbFile.h"
#include "dbUndo.h"
#include "drawingCopy.h"
#include "eachObject.h"
#include "proxyRecord.h"
#include "recordReferences.h"
#include "replacingFile.h"
#include "textDrawing.h"
#include "vxStatusOf.h"
#include "vxText.h"

#include <unordered_map>
#include <unordered_set>

namespace {
constexpr VxDb::VxDbDwgVersion kOldestVersion = 19;
constexpr VxDb::VxDbDwgVersion kFirstWithDataStore = 30;
constexpr int kMostRounds = 16;   // of rewriting objects that changed while others were written

// Returns the last maintenance version of a release. Readers need it, because some records changed within a release.
int maintenanceOf(VxDb::VxDbDwgVersion version)
{
  switch (version)
  {
  case 26: return 12;
  case 29: return 226;
  case VxDb::kCurrentDwgVersion: return VxDb::kCurrentMaintenanceVersion;
  default: return 0;
  }
}

// Collects the stubs of the objects that change during its life.
class Changes
{
public:
  // The database keeps the address of the list. Therefore the object must not be copied, and the
  // destructor has to unregister it.
  explicit Changes(VxDbDatabase& database) : m_database(database) { database.collectChanges(&stubs); }
  ~Changes() { m_database.collectChanges(nullptr); }
  Changes(const Changes&) = delete;
  Changes& operator=(const Changes&) = delete;

  std::vector<VxDbStub*> stubs;

private:
  VxDbDatabase& m_database;
};

// Changes that hooks and writers make in this scope are neither recorded for undo nor reported to reactors.
class UnrecordedScope
{
public:
  // Borrows the mark that is also set while a drawing is read. The earlier state is restored
  // rather than cleared, so a scope inside another one does not end it too early.
  explicit UnrecordedScope(VxDbDatabase& database) : m_database(database), m_before(database.isReading())
  {
    database.setReading(true);
  }
  ~UnrecordedScope() { m_database.setReading(m_before); }
  UnrecordedScope(const UnrecordedScope&) = delete;
  UnrecordedScope& operator=(const UnrecordedScope&) = delete;

private:
  VxDbDatabase& m_database;
  bool m_before = false;
};

// A drawing file that is being written, binary or text.
class FileFormat
{
public:
  FileFormat(VxDbDatabase& database, VxDb::VxDbDwgVersion version) : m_database(database), m_version(version) {}
  virtual ~FileFormat() = default;

  // Lets an object prepare itself for the release. This must be done for all objects before
  // write(), which only stores what it finds.
  virtual Velt::ErrorStatus decompose(VxDbImpObject& object) = 0;
  virtual Velt::ErrorStatus addObject(VxDbStub& stub) = 0;
  virtual void addRecord(UInt64 handle, const VxDsRecord& record) = 0;
  virtual Velt::ErrorStatus finish(const HeaderEntries& header) = 0;

  // If an object cannot be written, returns it in `failedObject`.
  Velt::ErrorStatus write(VxDbObjectId& failedObject);

protected:
  int maintenance() const { return maintenanceOf(m_version); }
  // A proxy keeps the class it was stored with. Its class in this program would say nothing about
  // the object it stands for.
  StoredClass classOf(const VxDbObject& object) const
  {
    const VxDbProxyRecord* proxy = vxdbProxyRecord(&object);
    return proxy ? proxy->cls : vxdbStoredClass(object.isA(), m_version, maintenance());
  }

  VxDbDatabase& m_database;
  VxDb::VxDbDwgVersion m_version = 0;

private:
  Velt::ErrorStatus writeObjects(VxDbObjectId& failedObject);
  void writeRecords();
};

class BinaryFormat final : public FileFormat
{
public:
  BinaryFormat(VxDbDatabase& database, VxDb::VxDbDwgVersion version, ReplacingFile& file)
    : FileFormat(database, version), m_writer(file, version, maintenance())
  {}

  Velt::ErrorStatus decompose(VxDbImpObject& object) override
  {
    // Nothing written here is kept. The filer only tells the object which release to prepare for.
    VxDbMemoryDwgFiler filer(&m_database);
    filer.setDwgVersion(m_version, maintenance());
    return object.preDwgToVersion(&filer);
  }

  Velt::ErrorStatus addObject(VxDbStub& stub) override
  {
    StoredObject stored;
    stored.handle = stub.handle;
    stored.owner = stub.owner ? UInt64(stub.owner->handle) : 0;
    // A record that nobody has read yet is copied from its file as it is.
    auto* source = stub.object ? nullptr : dynamic_cast<OpenedBinary*>(m_database.recordSource());
    // Null if the object is already in memory, or if the drawing does not come from a binary file.
    // Such objects are written through dwgOut() below.
    if (source)
    {
      StoredObject there;
      std::vector<UInt8> bytes;
      if (const auto status = source->copyRecord(stub.record, there, bytes))
        return status;
      const StoredClass& cls = source->classOf(stub.record);
      stored.cls = numberOf(&cls, [&] { return cls; });
      // Flags and range describe the copied bytes, so they must come from the old record too.
      // Handle and owner come from the stub.
      stored.flags = there.flags;
      stored.range = there.range;
      m_writer.addObject(stored, bytes, true);
      return Velt::Ok;
    }

    VxDbObjectOpenGuard object(VxDbObjectId(&stub), VxDb::kForRead);
    if (object.openStatus())
      return object.openStatus();
    RecordFiler filer(&m_database);
    filer.setDwgVersion(m_version, maintenance());
    if (const auto status = object->dwgOut(&filer))
      return status;
    const VxDbProxyRecord* proxy = vxdbProxyRecord(object.object());
    // Objects whose application name differs from that of VxDbObject itself belong to a module.
    const bool isOfModule = !proxy && vxCompare(object->isA()->appName(), VxDbObject::desc()->appName()) != 0;
    // Has to follow dwgOut(), because only then does the filer hold what the object refers to.
    if (isOfModule)
      filer.listReferences();
    // Proxies are told apart by their stored class, because isA() does not give the class they
    // stand for.
    const void* const key = proxy ? static_cast<const void*>(&proxy->cls) : object->isA();
    stored.cls = numberOf(key, [&] { return classOf(*object.object()); });
    stored.flags = object->imp()->xData() ? StoredObject::hasExtendedData : 0;
    // The flag must agree with the bytes. Objects of modules had their references listed above,
    // while a proxy from a binary record gets the flag without that call and relies on what its
    // record holds.
    if (isOfModule || (proxy && !proxy->cls.isText))
      stored.flags |= StoredObject::listsReferences;
    m_writer.addObject(stored, filer.buffer().bytes());
    return filer.filerStatus();
  }

  void addRecord(UInt64 handle, const VxDsRecord& record) override { m_writer.addRecord(handle, record); }

  Velt::ErrorStatus finish(const HeaderEntries& header) override
  {
    VxDbMemoryDwgFiler filer(&m_database);
    vxdbHeaderOut(filer, header);
    m_writer.finish(filer.buffer());
    return filer.filerStatus();
  }

private:
  // Calls `makeClass` only for new classes, because nearly all objects are of a class that has a number already.
  template<class MakeClass>
  UInt32 numberOf(const void* key, MakeClass makeClass)
  {
    // The key is an address, not the content of a class, which makes the lookup cheap. What it
    // points to must therefore stay in place as long as this format lives.
    const auto known = m_classNumbers.find(key);
    return known != m_classNumbers.end() ? known->second
                                         : m_classNumbers.emplace(key, m_writer.classNumber(makeClass())).first->second;
  }

  DrawingFileWriter m_writer;
  std::unordered_map<const void*, UInt32> m_classNumbers;
};

class TextFormat final : public FileFormat
{
public:
  TextFormat(VxDbDatabase& database, VxDb::VxDbDwgVersion version, ReplacingFile& file)
    : FileFormat(database, version), m_file(file), m_writer(database, version, maintenance())
  {}

  Velt::ErrorStatus decompose(VxDbImpObject& object) override
  {
    // The text is thrown away; the hook only needs a filer with the right release.
    std::string nowhere;
    VxDbDxfTextWriter filer(&m_database, nowhere, m_version, maintenance());
    return object.preDxfToVersion(&filer);
  }

  Velt::ErrorStatus addObject(VxDbStub& stub) override
  {
    // Unlike in the binary format, there is no shortcut for unread records: each object is opened
    // and writes its own groups.
    VxDbObjectOpenGuard object(VxDbObjectId(&stub), VxDb::kForRead);
    if (object.openStatus())
      return object.openStatus();
    std::string groups;
    VxDbDxfTextWriter filer(&m_database, groups, m_version, maintenance());
    if (const auto status = object->dxfOut(&filer))
      return status;
    const VxDbProxyRecord* proxy = vxdbProxyRecord(object.object());
    // A proxy that is not plain in this release is written under its own proxy class instead of
    // the class it stands for.
    const bool isPlain = proxy && proxy->isPlainIn(m_version, maintenance());
    m_writer.addObject(stub.handle, isPlain ? proxy->cls : vxdbStoredClass(object->isA(), m_version, maintenance()),
                       std::move(groups));
    return filer.filerStatus();
  }

  void addRecord(UInt64 handle, const VxDsRecord& record) override { m_writer.addRecord(handle, record); }
  // The writer sees the file only here. Until then all objects and records are held by the writer.
  Velt::ErrorStatus finish(const HeaderEntries& header) override { return m_writer.finish(m_file, header); }

private:
  ReplacingFile& m_file;
  TextDrawingWriter m_writer;
};

// The order matters. Writing objects may still add or change objects, so the data records and the
// header are taken afterwards, when the database has settled.
Velt::ErrorStatus FileFormat::write(VxDbObjectId& failedObject)
{
  if (const auto status = writeObjects(failedObject))
    return status;
  writeRecords();
  HeaderEntries header = vxdbHeaderOf(m_database);
  // Header entries that were not understood on opening are passed on, so that saving does not lose
  // them.
  if (const OpenedDrawing* drawing = OpenedDrawing::of(&m_database))
    header.insert(header.end(), drawing->unknownHeader().begin(), drawing->unknownHeader().end());
  return finish(header);
}

// Writes all objects. Writing one may add others or change some that are already written, so this is repeated until
// nothing changes any more.
Velt::ErrorStatus FileFormat::writeObjects(VxDbObjectId& failedObject)
{
  std::unordered_set<VxDbStub*> written;
  Changes changes(m_database);
  bool isComplete = false;
  // The limit keeps objects that change each other from prolonging this forever.
  for (int round = 0; !isComplete && round < kMostRounds; ++round)
  {
    isComplete = true;
    // The list is emptied before the round, so that changes made during it count for the next one.
    // If writing A changes B, which is already written, the next round takes B out of the set and
    // writes it again. A further round then finds nothing to do and ends the loop.
    for (VxDbStub* stub : std::exchange(changes.stubs, {}))
      written.erase(stub);
    for (const VxDbObjectId& id : vxdbAllObjects(m_database))
    {
      VxDbStub& stub = *id.stub();
      // A stub with neither an object nor a record only reserves a handle, so there is nothing to
      // write.
      const bool isPlace = !stub.object && stub.record == VxDbStub::kNoRecord;
      // The insertion must stay last in the condition, so that skipped stubs are not marked as
      // written.
      if (isPlace || id.isErased() || !written.insert(&stub).second)
        continue;
      isComplete = false;
      if (const auto status = addObject(stub))
      {
        failedObject = id;
        return status;
      }
    }
  }
  return Velt::Ok;
}

// Writes the records of the data store. In releases without a data store, the objects themselves hold these data.
// Proxies are the exception, because nothing could convert them.
void FileFormat::writeRecords()
{
  OpenedDrawing* source = OpenedDrawing::of(&m_database);
  for (const VxDbObjectId& id : vxdbAllObjects(m_database))
  {
    const VxDbStub& stub = *id.stub();
    if (m_version < kFirstWithDataStore && !(stub.object && vxdbProxyRecord(stub.object)))
      continue;
    // Objects in memory supply their own records, which may have changed since opening. Only for
    // unread ones does the opened drawing supply them.
    if (const VxDsRecordSet* records = stub.object ? stub.object->imp()->dsRecords() : nullptr)
      for (const auto& record : records->records())
        addRecord(stub.handle, *record);
    if (!stub.object && stub.record != VxDbStub::kNoRecord && source)
      for (const auto& record : source->recordsOf(stub.handle))
        addRecord(stub.handle, *record);
  }
}

// Converts one object of the copy for the earlier release.
Velt::ErrorStatus decomposeObject(VxDbObject& object, FileFormat& format, VxDb::VxDbDwgVersion version)
{
  VxDbImpObject& imp = *object.imp();
  if (const auto status = format.decompose(imp))
    return status;
  if (version >= 26 && version <= 29 && imp.trevokRoundTripCode(nullptr, nullptr, nullptr) != 0)
    imp.prepareTrevokRoundTrip(nullptr, nullptr, nullptr);
  // Noted before the conversion, which may put another object in this place. Comparing the stub
  // with the object afterwards reveals that.
  const VxDbObjectId place = object.objectId();
  const auto status = imp.decomposeForEarlierRelease(version);
  // NotApplicable is no failure here; the object still goes through decomposeForSave() below.
  if (status && status != Velt::NotApplicable)
    return status;
  if (place.stub()->object != &object)
    return Velt::Ok;   // its replacement was made for this release

  VxDbObject* replacement = nullptr;
  VxDbObjectId replacementId;
  bool exchangeXData = false;
  // There are three outcomes: no replacement at all, a new object that is not in the database yet,
  // or one that already has an id.
  if (const auto failure = imp.decomposeForSave(version, replacement, replacementId, exchangeXData))
    return failure;
  if (!replacement && replacementId.isNull())
    return Velt::Ok;
  if (const auto failure = object.upgradeOpen())
    return failure;
  // A new object has no id of its own and simply takes over that of the old one.
  if (replacement && replacement->objectId().isNull())
    return object.handOverTo(replacement, exchangeXData, true);
  if (replacementId.isNull())
    replacementId = replacement->objectId();
  // The replacement is already in the database, so the two exchange ids and existing references
  // lead to the replacement. The old object is erased under the other id, but not if the exchange
  // failed.
  const auto swapped = object.swapIdWith(replacementId, exchangeXData, true);
  return swapped ? swapped : object.erase();
}

Velt::ErrorStatus decomposeAll(VxDbDatabase& copy, FileFormat& format, VxDb::VxDbDwgVersion version,
                               VxDbObjectId& failedObject)
{
  VxDbDecompositionManager& manager = *vxdbGetDecompositionManager();
  manager.notify(&VxDbDecompositionReactor::decompositionBegins, &copy);
  const auto status = vxdbForEach(
    vxdbAllObjects(copy), [&](VxDbObject& object) { return decomposeObject(object, format, version); }, &failedObject);
  // Sent even after a failure, so that reactors can end what they started at decompositionBegins.
  manager.notify(&VxDbDecompositionReactor::objectsDecomposed, &copy);
  manager.notify(&VxDbDecompositionReactor::decompositionOver, &copy);
  return status;
}

// Runs the hooks of the current release. Records that nobody has read yet are as the last save prepared them.
Velt::ErrorStatus prepare(VxDbDatabase& database, VxDbObjectId& failedObject)
{
  std::vector<VxDbObjectId> ids = vxdbAllObjects(database);
  // Opening unread objects just for the hooks would load the whole drawing, and BinaryFormat could
  // no longer copy their records as they are.
  ids.erase(std::remove_if(ids.begin(), ids.end(), [](const VxDbObjectId& id) { return !id.isResident(); }), ids.end());
  const auto status = vxdbForEach(
    ids,
    [](VxDbObject& object) {
      bool changed = false;
      return object.imp()->preDecomposeToCurrentVersion(changed);
    },
    &failedObject);
  // Comes after the hooks, because these may change objects.
  database.recomputeExtents();
  return status;
}

void reportFailedObject(const VxDbObjectId& id, Velt::ErrorStatus status)
{
  const VxRxClass* const cls = id.objectClass();
  aprintf(L"%s(%s) keeps the drawing from being saved: %s\n", cls ? cls->name() : L"", id.handle().toString(),
          veltErrorStatusText(status));
}

template<class SomeFormat>
Velt::ErrorStatus save(VxDbDatabase& database, const wchar_t* path, VxDb::VxDbDwgVersion version)
{
  if (version < kOldestVersion || version > VxDb::kCurrentDwgVersion)
    return Velt::InvalidInput;
  // Writing over this file would destroy the only source of the data that could not be read. An
  // audit that fixes errors clears the mark and thereby allows it.
  if (OpenedDrawing* const source = OpenedDrawing::of(&database);
      source && source->fileWithUnreadData() && source->fileWithUnreadData()->isAt(path))
  {
    aprintf(L"%s has data that could not be read. Save elsewhere, or let an audit mend the drawing.\n", path);
    return Velt::BadRecord;
  }
  // Everything is written through this object, and commit() is reached only if all steps before it
  // succeeded.
  ReplacingFile file;
  if (const auto status = file.open(path))
    return status;

  VxDbDisableUndoRecordingHelper noUndo(&database);
  Velt::ErrorStatus status = Velt::Ok;
  VxDbObjectId failedObject;
  // Declared out here because a failed id may belong to the copy, which must still exist when the
  // object is reported.
  std::unique_ptr<VxDbDatabase> copy;
  if (version == VxDb::kCurrentDwgVersion)
  {
    // Sent before the unrecorded scope begins, so that changes made by listeners still reach
    // reactors.
    VxDbEventImp::vxDbEventObj()->send(&VxRxEventReactor::databaseSaving, &database);
    UnrecordedScope unrecorded(database);
    SomeFormat format(database, version, file);
    if (!(status = prepare(database, failedObject)))
      status = format.write(failedObject);
  }
  else if (!(status = DrawingCopy::copy(database, copy, failedObject)))
  {
    // All work is done on the copy. Hooks and replacements do not touch the open drawing.
    SomeFormat format(*copy, version, file);
    if (!(status = decomposeAll(*copy, format, version, failedObject)))
      status = format.write(failedObject);
  }
  if (!failedObject.isNull())
    reportFailedObject(failedObject, status);
  if (!status)
    status = file.commit();
  // Recorded in the open drawing, even if a copy was written, and only once the file is in place.
  if (!status)
    database.fileVersions().lastSavedAs = version;
  return status;
}
}   // namespace

Velt::ErrorStatus VxDbDatabase::saveDrawing(const wchar_t* path, VxDb::VxDbDwgVersion version)
{
  return vxStatusOf([&] { return save<BinaryFormat>(*this, path, version); });
}

// Shares save() with saveDrawing(), so refusals, conversion and commit are the same and only the
// format differs.
Velt::ErrorStatus VxDbDatabase::saveDxf(const wchar_t* path, VxDb::VxDbDwgVersion version)
{
  return vxStatusOf([&] { return save<TextFormat>(*this, path, version); });
}
