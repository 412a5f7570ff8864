/*
 * Keeps the data of objects whose class is not available, files them unchanged, and later turns
 * them into real objects. ImpProxy files the fields of Base first and then its record, which is
 * either a block of bytes or, if cls.isText is set, a chain of groups. The functions at the end
 * map a stored class to a runtime class, make the object or its proxy, and revive a proxy by
 * filing it to memory and letting the real class read the result.
 */
#include "dbProxy.h"

#include "dbDatabase.h"
#include "dbDxfText.h"
#include "dbImpEntity.h"
#include "dbResbuf.h"
#include "dbSymbolTables.h"
#include "proxyRecord.h"
#include "recordReferences.h"

namespace {
const wchar_t* kProxyMarker = L"VxDbProxyObject";
// Written for text records alone. When reading, it decides whether groups or binary chunks follow.
constexpr int kTextCode = 290;

// The implementation of proxies. Base files the data that every object or entity has.
template<class Base, class Public>
class ImpProxy : public Base
{
public:
  explicit ImpProxy(Public* self) : Base(self) {}

  // The flag cls.isText tells which part holds the data: chain if it is set, otherwise bytes.
  VxDbProxyRecord record;

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override
  {
    if (const auto status = Base::dwgOutFields(filer))
      return status;
    // A drawing file stores the class of every object separately.
    if (filer->filerType() != VxDb::kFileFiler)
    {
      // Other filers have no such place, so the class and the byte count travel with the data, in
      // the order in which dwgInFields reads them.
      vxdbStoredClassOut(*filer, record.cls);
      filer->writeUInt32(UInt32(record.bytes.size()));
    }
    // In a text record bytes must be empty, because dwgInFields expects the chain right after the
    // count.
    filer->writeBytes(record.bytes.data(), UInt32(record.bytes.size()));
    if (record.cls.isText)
      return vxdbChainOut(filer, record.chain);
    return filer->filerType() == VxDb::kFileFiler ? filer->filerStatus() : referencesOut(filer);
  }

  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override
  {
    if (const auto status = Base::dwgInFields(filer))
      return status;
    // Finds out how much is left by going to the end and back: at position 40 of 100, count
    // becomes 60. For a drawing file this is the length of the data, as no count is stored there.
    const Int64 here = filer->tell();
    filer->seek(0, 2);
    UInt32 count = UInt32(filer->tell() - here);
    filer->seek(here, 0);
    if (filer->filerType() != VxDb::kFileFiler)
    {
      UInt32 stored = 0;
      vxdbStoredClassIn(*filer, record.cls);
      filer->readUInt32(stored);
      // A damaged count cannot ask for more memory than there is data.
      count = std::min(stored, count);
    }
    if (record.cls.isText)
    {
      // The member is set to null before the old chain is released, so it never points to freed
      // items.
      vxutRelRb(std::exchange(record.chain, nullptr));
      vxdbChainIn(filer, record.chain);
      for (const resbuf* item = record.chain; item; item = item->next)
        if (item->type <= 0 || item->type >= 1000)   // in a text drawing it would end the object or its data
          filer->setFilerStatus(Velt::BadRecord);
      return filer->filerStatus();
    }
    record.bytes.resize(count);
    filer->readBytes(record.bytes.data(), count);
    // Reads the ids in the order in which referencesOut wrote them and puts their handles back
    // into the bytes. If the filer has translated the ids, as in a clone, the record now refers to
    // the new objects.
    if (filer->filerType() != VxDb::kFileFiler)
      vxdbForEachReference(record.bytes, [filer](VxDb::IdKind kind, VxDbHandle& handle) {
        VxDbObjectId id;
        filer->readId(kind, id);
        handle = id.handle();
      });
    return filer->filerStatus();
  }

  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override
  {
    Base::dxfOutFields(filer);
    VxDb::VxDbDwgVersion version = 0;
    int maintenance = 0;
    filer->dwgVersion(version, maintenance);
    // In this case the groups go out as they are, without the marker and the class data of a
    // proxy.
    if (record.isPlainIn(version, maintenance))
      return filer->writeRest(record.chain);
    filer->writeItem(100, kProxyMarker);
    filer->writeItem(1, record.cls.name);
    filer->writeItem(2, record.cls.dxfName);
    filer->writeItem(3, record.cls.application);
    filer->writeInt32(90, record.cls.proxyFlags);
    filer->writeInt32(91, record.cls.version);
    filer->writeInt32(92, record.cls.maintenance);
    if (!record.cls.isText)
      return VxDbDxfUtils::writeChunks(filer, record.bytes);
    filer->writeBool(kTextCode, true);
    return filer->writeRest(record.chain);
  }

  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override
  {
    if (const auto status = Base::dxfInFields(filer))
      return status;
    // The class may have been set by vxdbMakeProxy before reading. For a text record all remaining
    // groups then belong to the chain, and no marker is expected.
    if (record.cls.isText)
    {
      vxutRelRb(std::exchange(record.chain, nullptr));
      return filer->readRest(record.chain);
    }
    // Without the marker there are no class data to read, and the record stays as it is.
    if (!filer->atSubclassData(kProxyMarker))
      return filer->filerStatus();
    VxDbDxfUtils::readString(filer, record.cls.name, 1);
    VxDbDxfUtils::readString(filer, record.cls.dxfName, 2);
    VxDbDxfUtils::readString(filer, record.cls.application, 3);
    VxDbDxfUtils::readInt(filer, record.cls.proxyFlags, 90);
    VxDbDxfUtils::readInt(filer, record.cls.version, 91);
    VxDbDxfUtils::readInt(filer, record.cls.maintenance, 92);
    VxDbDxfUtils::readBool(filer, record.cls.isText, kTextCode);
    return record.cls.isText ? filer->readRest(record.chain) : VxDbDxfUtils::readChunks(filer, record.bytes);
  }

  // Records of the data store are copied as well: as with the object's own data, nobody here knows what they mean.
  VxDbObject* clone() override
  {
    VxDbObject* const copy = Base::clone();
    if (copy)
      copy->imp()->copyVxDsRecordsFrom(*this);
    return copy;
  }
  Velt::ErrorStatus deepClone(VxDbObject* owner, VxDbObject*& copy, VxDbIdMapping& mapping, bool primary) override
  {
    const auto status = Base::deepClone(owner, copy, mapping, primary);
    // The copy is touched only after Base has succeeded.
    return status ? status : copy->imp()->copyVxDsRecordsFrom(*this);
  }

private:
  // Writes the references of the record as ids, so that every filer treats them like those of other objects.
  Velt::ErrorStatus referencesOut(VxDbDwgFiler* filer)
  {
    // A proxy that is not yet in a database still needs one to find objects by handle.
    VxDbDatabase* const home = this->database() ? this->database() : intendedDatabase(this->self());
    const bool isKnown = vxdbForEachReference(record.bytes, [&](VxDb::IdKind kind, const VxDbHandle& handle) {
      // An id is written even if the handle finds no object. Leaving it out would shift all later
      // ids when dwgInFields reads them.
      VxDbObjectId id;
      if (home)
        home->getVxDbObjectId(id, false, handle);
      filer->writeId(kind, id);
    });
    // These filers exchange ids for others. If the references in the bytes cannot be found, the
    // copy would still point to the old objects, so the result is NotApplicable. Other filers can
    // keep the bytes unchanged.
    const bool translates = filer->filerType() == VxDb::kDeepCloneFiler ||
                            filer->filerType() == VxDb::kWblockCloneFiler || filer->filerType() == VxDb::kIdXlateFiler;
    return isKnown || !translates ? filer->filerStatus() : Velt::NotApplicable;
  }
};

using ImpProxyObject = ImpProxy<VxDbImpObject, VxDbObject>;
using ImpProxyEntity = ImpProxy<VxDbImpEntity, VxDbEntity>;
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbProxyObject, ImpProxyObject)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbProxyEntity, ImpProxyEntity)

VxDbProxyObject::VxDbProxyObject()
{
  makeImp<ImpProxyObject>(this);
}

VxDbProxyEntity::VxDbProxyEntity()
{
  // Marks the record as that of an entity even if no stored class is assigned later.
  makeImp<ImpProxyEntity>(this)->record.cls.isEntity = true;
}

const VxDbProxyRecord& VxDbProxyObject::record() const
{
  // The cast relies on the constructor, which made an implementation of exactly this type.
  return static_cast<ImpProxyObject*>(imp())->record;
}

const VxDbProxyRecord& VxDbProxyEntity::record() const
{
  return static_cast<ImpProxyEntity*>(imp())->record;
}

const wchar_t* VxDbProxyObject::originalClassName() const
{
  return record().cls.name;
}

const wchar_t* VxDbProxyEntity::originalClassName() const
{
  return record().cls.name;
}

// Returns null for objects that are no proxies. The record can be changed through the result
// although the object is const, and no write open is checked here.
VxDbProxyRecord* vxdbProxyRecord(const VxDbObject* object)
{
  if (const auto* proxy = VxDbProxyObject::cast(object))
    return const_cast<VxDbProxyRecord*>(&proxy->record());
  if (const auto* proxy = VxDbProxyEntity::cast(object))
    return const_cast<VxDbProxyRecord*>(&proxy->record());
  return nullptr;
}

// The caller owns the new proxy.
VxDbObject* vxdbMakeProxy(const StoredClass& cls)
{
  // The cast gives both branches a common pointer type, which the conditional operator needs.
  VxDbObject* proxy = cls.isEntity ? static_cast<VxDbObject*>(new VxDbProxyEntity) : new VxDbProxyObject;
  vxdbProxyRecord(proxy)->cls = cls;
  return proxy;
}

// The version is kept with the class because vxdbReviveProxy must later read the data in the same
// format.
StoredClass vxdbStoredClass(const VxRxClass* cls, VxDb::VxDbDwgVersion version, int maintenance)
{
  StoredClass stored;
  stored.name = cls->name();
  stored.dxfName = cls->dxfName();
  stored.application = cls->appName();
  stored.proxyFlags = cls->proxyFlags();
  stored.isEntity = cls->isDerivedFrom(VxDbEntity::desc());
  stored.version = version;
  stored.maintenance = maintenance;
  return stored;
}

VxRxClass* vxdbRuntimeClass(const StoredClass& cls)
{
  // The name came from a file: it may be that of anything.
  VxRxClass* known = vxrxFindVxRxClass(cls.name);
  // A known name is not enough: the class must be one of database objects and agree on being an
  // entity. If an entity was stored under the name of a class that is none, the result is the
  // class of proxy entities.
  if (known && known->isDerivedFrom(VxDbObject::desc()) && known->isDerivedFrom(VxDbEntity::desc()) == cls.isEntity)
    return known;
  return cls.isEntity ? VxDbProxyEntity::desc() : VxDbProxyObject::desc();
}

VxDbObject* vxdbMakeObject(const StoredClass& cls)
{
  const VxRxClass* known = vxdbRuntimeClass(cls);
  // If vxdbRuntimeClass fell back to a proxy class, the names differ and the result is null.
  // Callers then know that the real class is missing.
  return cls.name == known->name() ? static_cast<VxDbObject*>(known->create()) : nullptr;
}

// EndOfObject does not count as a failure of the filer. Of the reader's own statuses,
// UnknownVersion alone asks for a proxy.
bool vxdbNeedsProxy(Velt::ErrorStatus readerStatus, Velt::ErrorStatus filerStatus)
{
  return readerStatus == Velt::UnknownVersion || (filerStatus && filerStatus != Velt::EndOfObject);
}

// Returns a new object that the caller owns, or null if the proxy has to stay. The proxy itself is
// not deleted in either case.
VxDbObject* vxdbReviveProxy(VxDbObject* proxy, VxDbDatabase* database)
{
  const StoredClass& cls = vxdbProxyRecord(proxy)->cls;
  VxDbObject* object = vxdbMakeObject(cls);
  if (!object)
    return nullptr;
  // Set for the time of reading and cleared again before the result is judged.
  object->imp()->setFlags(VxDbImpObject::kReading);
  Velt::ErrorStatus status = Velt::Ok;
  Velt::ErrorStatus filerStatus = Velt::Ok;
  if (cls.isText)
  {
    std::string text;
    // Writer and reader must use the same version, the one stored with the class, or the groups
    // would be read in another format than they were written.
    VxDbDxfTextWriter writer(database, text, cls.version, cls.maintenance);
    proxy->dxfOut(&writer);
    VxDbDxfTextReader reader(database, text, cls.version, cls.maintenance);
    status = object->dxfIn(&reader);
    filerStatus = reader.filerStatus();
  }
  else
  {
    VxDbMemoryDwgFiler filer(database);
    filer.setDwgVersion(cls.version, cls.maintenance);
    proxy->dwgOut(&filer);
    // The bytes are shortened outside the filer and returned in a new buffer, from which dwgIn
    // then reads.
    std::vector<UInt8> bytes = filer.buffer().bytes();
    vxdbCutReferenceList(bytes);
    filer.buffer() = VxDbMemoryBuffer(std::move(bytes));
    status = object->dwgIn(&filer);
    filerStatus = filer.filerStatus();
  }
  object->imp()->setFlags(VxDbImpObject::kReading, false);
  if (!vxdbNeedsProxy(status, filerStatus))
    return object;
  // A partly read object must not get out; the proxy still has the full data.
  delete object;
  return nullptr;
}
