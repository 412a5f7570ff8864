// dbObject.h
//
// An object of a drawing, as its users see it: a table of operations and one pointer. Everything else, state and
// behaviour, is in its implementation (dbImpObject.h), which normally lies behind it in the same heap block.
//
// An object made by `new` belongs to the caller until it is added to a database (VxDbDatabase::addVxDbObject, a
// dictionary, a block). From then on it has an id and belongs to the database, which counts its opens (dbOpen.h). Code
// that has opened an object closes it and never deletes it. An object without id counts as open for everything.
#pragma once

#include "dbClass.h"
#include "dbTypes.h"
#include "giDrawable.h"
#include "vxSystem.h"

class VxDbDwgFiler;
class VxDbDxfFiler;
class VxDbImpObject;
class VxDbObjectReactor;
struct resbuf;

class VxDbObject : public VxGiDrawable
{
  VXDB_CLASS(VxDbObject)
public:
  ~VxDbObject() override;
  VxDbObject(const VxDbObject&) = delete;
  VxDbObject& operator=(const VxDbObject&) = delete;

  static void* operator new(size_t size);
  static void* operator new(size_t, void* place) noexcept { return place; }
  static void operator delete(void* block) noexcept;
  static void operator delete(void*, void*) noexcept {}

  // --- place in a database

  VxDbObjectId objectId() const;   // null outside a database
  VxDbObjectId ownerId() const;
  Velt::ErrorStatus setOwnerId(const VxDbObjectId& owner);
  VxDbDatabase* database() const;

  // --- opens

  // Ends one open. Velt::NotInDatabase for an object without id, which the caller deletes instead.
  Velt::ErrorStatus close();
  Velt::ErrorStatus upgradeOpen();     // one read becomes a write
  Velt::ErrorStatus downgradeOpen();   // one write becomes a read
  bool isReadEnabled() const;
  bool isWriteEnabled() const;
  bool isNotifyEnabled() const;
  void assertReadEnabled() const;
  void assertWriteEnabled(bool autoUndo = true, bool recordModified = true);

  Velt::ErrorStatus erase(bool erasing = true);   // false restores the object
  bool isErased() const;

  // --- exchange of objects; references go by id, so they need no change

  // The two objects exchange their ids. On request, extended data and extension dictionary stay with the id, otherwise
  // they go along with the object.
  Velt::ErrorStatus swapIdWith(const VxDbObjectId& other, bool swapXData, bool swapExtDict);
  // Replaces this object by a successor that is in no database. The successor gets the id and the opens. Afterwards
  // this object has no id and belongs to the undo log, or to the code that is reading the drawing. Code that has it
  // open closes it as usual.
  Velt::ErrorStatus handOverTo(VxDbObject* successor, bool keepXData, bool keepExtDict);

  // --- filing

  Velt::ErrorStatus dwgOut(VxDbDwgFiler* filer) const;
  Velt::ErrorStatus dwgIn(VxDbDwgFiler* filer);
  Velt::ErrorStatus dxfOut(VxDbDxfFiler* filer) const;
  Velt::ErrorStatus dxfIn(VxDbDxfFiler* filer);
  virtual Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) const;
  virtual Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer);
  virtual Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) const;
  virtual Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer);

  VxRxObject* clone() const override;
  Velt::ErrorStatus copyFrom(const VxRxObject* other) override;

  // --- extended data, extension dictionary and reactors

  Velt::ErrorStatus setXData(const resbuf* chain);
  resbuf* xData(const wchar_t* application = nullptr) const;   // a copy that the caller frees with vxutRelRb
  bool hasXData(const wchar_t* application) const;
  void discardXData();

  Velt::ErrorStatus createExtensionDictionary();   // Velt::AlreadyExists when there is one
  VxDbObjectId extensionDictionary() const;

  // Persistent reactors are objects of the database and may be changed however the object is open.
  Velt::ErrorStatus addPersistentReactor(const VxDbObjectId& id);
  Velt::ErrorStatus removePersistentReactor(const VxDbObjectId& id);
  void addReactor(VxDbObjectReactor* reactor);
  void removeReactor(VxDbObjectReactor* reactor);
  void reactors(VxArray<VxDbObjectId>& persistent, VxArray<VxDbObjectReactor*>& transient) const;

  virtual Velt::ErrorStatus subGetClassID(GUID* id) const;   // Velt::NothingToOffer and zeroes by default
  virtual VxDbObjectReactor* asReactor();                    // a persistent reactor returns itself

  // --- drawing

  bool isPersistent() const override;
  VxDbObjectId id() const override;

  VxDbImpObject* imp() const { return m_imp; }

protected:
  // Neither makes an implementation: a class that has one attaches it in its own constructor.
  VxDbObject();
  explicit VxDbObject(VxDbSystemInternals*);

  // The implementation is destroyed with the object, and freed unless it lies in the object's own block.
  void attachImp(VxDbImpObject* imp, bool inBlock);
  template<class Imp, class... Args>
  Imp* makeImp(Args&&... args)
  {
    bool inBlock = false;
    Imp* imp = vxBuildImp<Imp>(this, inBlock, std::forward<Args>(args)...);
    attachImp(imp, inBlock);
    return imp;
  }

  UInt32 subSetAttributes(VxGiDrawableTraits* traits) override;
  bool subWorldDraw(VxGiWorldDraw* draw) override;
  void subViewportDraw(VxGiViewportDraw* draw) override;

private:
  VxDbImpObject* m_imp = nullptr;
};

static_assert(sizeof(VxDbObject) % 16 == 0, "the implementation follows the object in its block");
