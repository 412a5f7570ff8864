// dbImpObject.h
//
// The implementation of a database object. A class overrides here what the database calls: filing, closing, erasing,
// copying, undo, audit, and the conversion for earlier releases.
//
// State bits tell subClose, the last thing that runs in every open, what happened since the object was opened. They
// are cleared right after it.
#pragma once

#include "dbObject.h"

#include <memory>
#include <vector>

class IVxDsRecord;
class VxDbAuditInfo;
class VxDbIdMapping;
class VxDsRecordSet;
template<class T>
class VxDsPtr;

class VxDbImpObject : public VxGiImpDrawable, public VxHeapOperators
{
public:
  explicit VxDbImpObject(VxDbObject* self);
  virtual ~VxDbImpObject();
  VxDbImpObject(const VxDbImpObject&) = delete;
  VxDbImpObject& operator=(const VxDbImpObject&) = delete;

  VxDbObject* self() const { return m_self; }
  VxDbStub* stub() const { return m_stub; }
  bool isResident() const { return m_stub != nullptr; }   // in a database
  VxDbObjectId objectId() const { return VxDbObjectId(m_stub); }
  VxDbObjectId ownerId() const;
  VxDbDatabase* database() const;

  // --- state

  enum State : UInt32 {
    kGeometryModified = 1u << 3,
    kColorModified = 1u << 4,
    kLayerModified = 1u << 5,   // or the visibility
    kXDataModified = 1u << 6,
    kTransformed = 1u << 8,
    kGraphicsModified = kGeometryModified | kColorModified | kLayerModified | kXDataModified | kTransformed,
    kWriteSession = 1u << 10,
    kInOwnersBlock = 1u << 14,
    kNotifyOnly = 1u << 20,
    kUndoing = 1u << 22,
    kModified = 1u << 23,
    kErasing = 1u << 24,
    kUnErasing = 1u << 25,
    kReading = 1u << 26
  };
  UInt32 flags() const { return m_flags; }
  void setFlags(UInt32 bits, bool on = true) { m_flags = on ? m_flags | bits : m_flags & ~bits; }

  bool isGraphicsModified() const { return m_flags & kGraphicsModified; }
  bool isWriteSession() const { return m_flags & kWriteSession; }
  bool isNotifyOnly() const { return m_flags & kNotifyOnly; }
  bool isUndoing() const { return m_flags & kUndoing; }
  bool isModified() const { return m_flags & kModified; }
  bool isErasing() const { return m_flags & kErasing; }
  bool isUnErasing() const { return m_flags & kUnErasing; }
  bool isReading() const { return m_flags & kReading; }
  // True while the object is being closed at the end of a write session in which it was changed, except by undo.
  bool isModifyingWriteClose() const
  {
    return (m_flags & (kWriteSession | kModified | kNotifyOnly | kUndoing)) == (kWriteSession | kModified);
  }

  // --- opens and undo

  // Must be called before every change. autoUndo: the first such call in a write session puts the whole object into the
  // undo log. A caller that writes a partial record instead passes false, true. Ends the process if the object is in a
  // database and not open for write.
  void assertReadEnabled() const;
  void assertWriteEnabled(bool autoUndo = true, bool recordModified = true, UInt32 undoCode = 64);
  Velt::ErrorStatus upgradeOpen(bool = false);
  Velt::ErrorStatus downgradeOpen(bool = false);

  bool slowNeedUndoRecording() const;
  bool needsPartialUndoRecording() const { return slowNeedUndoRecording(); }
  // Begins a partial undo record: the address of a runtime class, then whatever applyPartialUndo of that class reads.
  // Each call begins another one, so fetch it once for a record. Null when nothing is recorded.
  VxDbDwgFiler* undoFiler();
  // Undo or redo is under way somewhere in the process.
  static bool isCurrentlyUndoing();

  // --- filing. The base files owner, reactors, extension dictionary and extended data.

  virtual Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer);
  virtual Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer);
  virtual Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer);
  virtual Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer);

  // --- life in the database

  virtual Velt::ErrorStatus subErase(bool erasing);   // before the object counts as erased; a failure prevents it
  virtual Velt::ErrorStatus subClose();
  // A new object has joined a database. Not called for objects read from a file or made by deep cloning.
  virtual void connectToStub(VxDbStub* stub, bool);
  // Called before the two objects exchange their ids. A failure prevents it.
  virtual Velt::ErrorStatus subSwapIdWith(const VxDbObjectId& other, bool swapXData, bool swapExtDict);
  // Reads one partial record written under the given class, and writes its reverse to undoFiler().
  virtual Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass);
  virtual Velt::ErrorStatus audit(VxDbAuditInfo* info);
  // True for a locked layer. Only the functions for locked layers (dbOpen.h) can open its entities for write.
  virtual bool locksEntities();

  // --- copies

  // A new object of the same class without id, owner, reactors and extension dictionary; null when the class cannot
  // make objects.
  virtual VxDbObject* clone();
  // Takes over content and extended data; everything that ties this object to its database stays.
  virtual Velt::ErrorStatus copyFrom(const VxRxObject* source);
  virtual Velt::ErrorStatus deepClone(VxDbObject* owner, VxDbObject*& clone, VxDbIdMapping& mapping, bool primary);

  // --- conversion for earlier releases, on objects of a scratch database

  virtual Velt::ErrorStatus preDwgToVersion(VxDbDwgFiler* filer);
  virtual Velt::ErrorStatus preDxfToVersion(VxDbDxfFiler* filer);
  virtual Velt::ErrorStatus decomposeForSave(VxDb::VxDbDwgVersion version, VxDbObject*& replacement,
                                             VxDbObjectId& replacementId, bool& exchangeXData);
  virtual Velt::ErrorStatus decomposeForEarlierRelease(const VxDb::VxDbDwgVersion& version);   // 2: not needed
  virtual Int32 trevokRoundTripCode(void*, void*, void*);                                      // 0: not needed
  virtual Velt::ErrorStatus prepareTrevokRoundTrip(void*, void*, void*);                       // 2: not needed
  virtual Velt::ErrorStatus preDecomposeToCurrentVersion(bool& changed);
  virtual Velt::ErrorStatus preRecomposeFromCurrentVersion(bool& changed);
  virtual Velt::ErrorStatus postDxfInObjectsFromVersion(VxDbDxfFiler* filer);

  // --- large data beside the object (dbDataStore.h)

  Velt::ErrorStatus getVxDsRecords(const wchar_t* schema, std::vector<VxDsPtr<IVxDsRecord>>& records) const;
  Velt::ErrorStatus attachVxDsRecord(IVxDsRecord* record);
  Velt::ErrorStatus detachVxDsRecord(IVxDsRecord* record);
  Velt::ErrorStatus copyVxDsRecordsFrom(const VxDbImpObject& source);
  VxDsRecordSet* dsRecords() const;   // null when it never had one

  // --- owner, extended data, extension dictionary and reactors; the public object calls these functions

  Velt::ErrorStatus setOwnerId(const VxDbObjectId& owner);
  Velt::ErrorStatus setXData(const resbuf* chain);
  const resbuf* xData() const;   // the whole chain, which still belongs to the object
  Velt::ErrorStatus xDataTransformBy(const VxGeMatrix3d& transform);
  void replaceXData(resbuf* chain);   // takes ownership of the chain; for code that reads objects
  VxDbObjectId extensionDictionary() const;
  Velt::ErrorStatus setExtensionDictionary(const VxDbObjectId& id);
  const VxArray<VxDbObjectId>& persistentReactors() const;
  Velt::ErrorStatus changeReactors(const VxArray<VxDbObjectId>& changed);

  // --- for the library itself

  // Returns the stub that counts the opens of this object. After another object has taken its place, that is still the
  // former stub, so code that has the object open closes it as usual.
  VxDbStub* stubOfOpens() const { return m_stub ? m_stub : m_formerStub; }
  // Connects the object to a stub without notifying reactors. For code that reads or clones objects.
  void attachToStub(VxDbStub* stub);
  void detachFromStub();
  // Called when the last write open ends: notifies the reactors of the changes and clears the state bits.
  void endWriteSession();
  // True if this undo group already has an image of the object from before its changes. Kept with the object, because
  // another one that takes its stub needs an image of its own.
  bool hasImageOf(UInt32 group) const { return m_imageGroup == group; }
  void noteImage(UInt32 group) { m_imageGroup = group; }
  // Puts an object that has no id into this object's place. The opens are counted there as before.
  void exchangePlaceWith(VxDbImpObject& successor, bool keepXData, bool keepExtDict);
  // Exchanges the places of two objects of a database. The opens move with their objects.
  void exchangeStubWith(VxDbImpObject& other, bool keepXData, bool keepExtDict);

  bool worldDraw(VxGiWorldDraw* draw) override;
  UInt32 setAttributes(VxGiDrawableTraits* traits) override;

private:
  friend class VxDbObject;
  friend class VxDbUndoLog;
  struct Extras;   // what few objects have

  Extras& extras();
  void leaveAtId(VxDbImpObject& other, bool xData, bool extDict);

  VxDbObject* m_self = nullptr;
  VxDbStub* m_stub = nullptr;
  VxDbStub* m_formerStub = nullptr;
  VxDbObjectId m_ownerId;   // of an object without id; else the stub knows it
  UInt32 m_flags = 0;
  UInt32 m_imageGroup = 0;
  std::unique_ptr<Extras> m_extras;
};
