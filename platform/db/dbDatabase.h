// dbDatabase.h
//
// A drawing: its objects, each under a handle, the settings in its header, and its undo log. It owns every object that
// was added to it, until the database itself is deleted.
//
// Objects are found through the named-objects dictionary and the symbol tables, or by their id.
#pragma once

#include "dbHeader.h"
#include "dbImpDatabase.h"
#include "dbStub.h"
#include "rxObject.h"

#include <memory>

class VxDbAuditInfo;
class VxDbIdMapping;
class VxDbObject;
class VxDbUndoLog;
struct VxDbGlobals;

class VxDbDatabase : public VxRxObject, public VxDbHeader
{
public:
  // With `buildDefaults` the database has what every drawing has: dictionaries, symbol tables, model and paper space.
  // Code that reads a drawing starts from an empty database.
  explicit VxDbDatabase(bool buildDefaults = true);
  ~VxDbDatabase() override;

  static VxRxClass* desc();
  VxRxClass* isA() const override;

  VxDbHeader* header() { return this; }
  VxDbImpDatabase* imp() { return &m_imp; }
  VxDbHandleTable& handleTable() { return m_handles; }
  VxDbGlobals* globals();   // state of the open drawing that is not saved

  // --- objects

  // The object gets its id at once and stays open for write. It has no owner until a dictionary, table or block takes
  // it. Velt::AlreadyInDatabase, NullOutput.
  Velt::ErrorStatus addVxDbObject(VxDbObject* object);
  Velt::ErrorStatus addVxDbObject(VxDbObject* object, VxDbObjectId& id);
  // Finds erased objects too. With `create`, reserves an id without an object for an unknown handle, so that a reader
  // can refer to an object before it exists.
  Velt::ErrorStatus getVxDbObjectId(VxDbObjectId& id, bool create, const VxDbHandle& handle, UInt32 = 0);
  int classCount(const VxRxClass* cls) const;   // living objects of exactly this class

  // --- well-known objects; null in an empty database

  VxDbObjectId namedObjectsDictionaryId() const { return m_known.namedObjects; }
  VxDbObjectId blockTableId() const { return m_known.blocks; }
  VxDbObjectId layerTableId() const { return m_known.layers; }
  VxDbObjectId linetypeTableId() const { return m_known.linetypes; }
  VxDbObjectId regAppTableId() const { return m_known.applications; }
  VxDbObjectId materialDictionaryId() const { return m_known.materials; }
  VxDbObjectId visualStyleDictionaryId() const { return m_known.visualStyles; }
  VxDbObjectId plotStyleNameDictionaryId() const { return m_known.plotStyles; }
  VxDbObjectId groupDictionaryId() const { return m_known.groups; }
  VxDbObjectId modelSpaceId() const { return m_known.modelSpace; }
  VxDbObjectId paperSpaceId() const { return m_known.paperSpace; }
  VxDbObjectId currentSpaceId() const { return tilemode() ? modelSpaceId() : paperSpaceId(); }
  VxDbObjectId xrefBlockId() const { return m_known.xrefBlock; }   // not null in a drawing opened as a reference
  void setXrefBlockId(const VxDbObjectId& id) { m_known.xrefBlock = id; }

  struct KnownObjects
  {
    VxDbObjectId namedObjects, blocks, layers, linetypes, applications, materials, visualStyles, plotStyles, groups;
    VxDbObjectId modelSpace, paperSpace, xrefBlock;
  };
  KnownObjects& knownObjects() { return m_known; }   // for code that builds or reads the drawing

  Velt::ErrorStatus getSectionManager(VxDbSectionManager*& manager, VxDb::OpenMode mode, bool create = false)
  {
    return m_imp.getSectionManager(manager, mode, create);
  }

  // --- files (dbFile.h). Drawings can only be read into an empty database, VxDbDatabase(false): AlreadyInDatabase for any other,
  // BadRecord for a file that is no drawing or too damaged.

  Velt::ErrorStatus saveDrawing(const wchar_t* path, VxDb::VxDbDwgVersion version = VxDb::kCurrentDwgVersion);
  Velt::ErrorStatus readDrawing(const wchar_t* path);
  Velt::ErrorStatus saveDxf(const wchar_t* path, VxDb::VxDbDwgVersion version = VxDb::kCurrentDwgVersion);
  Velt::ErrorStatus readDxf(const wchar_t* path);
  Velt::ErrorStatus audit(VxDbAuditInfo* info);

  struct FileVersions
  {
    int original = VxDb::kCurrentDwgVersion;
    int originalMaintenance = VxDb::kCurrentMaintenanceVersion;
    int lastSavedAs = 0;
  };
  int originalFileVersion() const { return m_versions.original; }
  int originalFileMaintenanceVersion() const { return m_versions.originalMaintenance; }
  int lastSavedAsVersion() const { return m_versions.lastSavedAs; }   // 0: never saved
  FileVersions& fileVersions() { return m_versions; }
  // The path of the binary drawing file that this database was read from; empty otherwise.
  const VxString& fileName() const { return m_fileName; }

  // Sets the source from which an object is read when it is first opened.
  void setRecordSource(std::unique_ptr<VxDbRecordSource> source);
  VxDbRecordSource* recordSource() const { return m_recordSource.get(); }

  // --- cloning (dbClone.h)

  Velt::ErrorStatus deepClone(const VxArray<VxDbObjectId>& ids, const VxDbObjectId& newOwner, VxDbIdMapping& mapping);
  Velt::ErrorStatus wblock(VxDbDatabase*& out, const VxArray<VxDbObjectId>& ids);
  Velt::ErrorStatus wblock(VxDbDatabase*& out);
  Velt::ErrorStatus insert(const VxArray<VxDbObjectId>& idsOfOtherDatabase);
  // No effect: a wblock always clones here.
  void forceWblockDatabaseCopy() {}

  // --- for the library itself

  VxDbUndoLog& undoLog() { return *m_undo; }
  // True while objects are read from a file or prepared for saving, and always for a scratch database. Then changes are
  // not recorded for undo, reactors are not notified, and entities on locked layers can be changed.
  bool isReading() const { return m_reading; }
  void setReading(bool reading) { m_reading = reading; }
  // Computes the extents of model and paper space anew, because closing entities only enlarges them. A space with
  // entities that have not been read yet keeps its extents: saving must not read them.
  void recomputeExtents();
  // While a list is set, it receives the stubs of all changed objects. This is for saving: writing one object may
  // change others that have been written already.
  void collectChanges(std::vector<VxDbStub*>* changed) { m_changed = changed; }
  void noteChange(VxDbStub* stub)
  {
    if (m_changed)
      m_changed->push_back(stub);
  }

private:
  void buildDefaults();

  VxDbImpDatabase m_imp;
  VxDbHandleTable m_handles;
  std::unique_ptr<VxDbUndoLog> m_undo;
  std::shared_ptr<VxDbGlobals> m_globals;
  std::unique_ptr<VxDbRecordSource> m_recordSource;
  KnownObjects m_known;
  FileVersions m_versions;
  VxString m_fileName;
  bool m_reading = false;
  std::vector<VxDbStub*>* m_changed = nullptr;
};
