// Records of plain values, and the round-trip sections made of them.

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbDxf.h"
#include "dbImpObject.h"
#include "dbResbuf.h"
#include "groupValues.h"

namespace {
// The data behind a VxDbXrecord: one chain of items, which this object owns and releases. Filing
// in either format begins with the base class, and reading must follow the order of writing.
class ImpXrecord : public VxDbImpObject
{
public:
  using VxDbImpObject::VxDbImpObject;
  ~ImpXrecord() override { vxutRelRb(m_data); }

  const resbuf* data() const { return m_data; }
  // The old chain is released first, so the chain that is held already must not be passed in
  // again.
  void setData(resbuf* chain)   // takes ownership
  {
    vxutRelRb(m_data);
    m_data = chain;
  }

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override
  {
    const Velt::ErrorStatus status = VxDbImpObject::dwgOutFields(filer);
    return status ? status : vxdbChainOut(filer, m_data);
  }
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override
  {
    if (const Velt::ErrorStatus status = VxDbImpObject::dwgInFields(filer))
      return status;
    resbuf* chain = nullptr;
    // If the chain cannot be read, the record keeps its former data.
    if (vxdbChainIn(filer, chain) == Velt::Ok)
      setData(chain);
    // The chain already belongs to the record here, so an unsuitable group code needs no cleaning
    // up; it only makes the filer report BadRecord.
    for (const resbuf* item = chain; item; item = item->next)
      if (!vxdbIsRecordGroup(item->type))
        filer->setFilerStatus(Velt::BadRecord);
    return filer->filerStatus();
  }
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override
  {
    VxDbImpObject::dxfOutFields(filer);
    // dxfInFields looks for this marker before it reads items.
    filer->writeItem(100, kMarker);
    for (const resbuf* item = m_data; item; item = item->next)
      filer->writeItem(*item);
    return filer->filerStatus();
  }
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override
  {
    if (const Velt::ErrorStatus status = VxDbImpObject::dxfInFields(filer))
      return status;
    // Without the marker the data stay as they are, and the filer's status tells whether that was
    // an error.
    if (!filer->atSubclassData(kMarker))
      return filer->filerStatus();
    VxResbufBuilder chain;
    resbuf item;
    // The same item is filled again in each round, so the chain takes copies. The loop ends at the
    // first status other than Ok; what was read up to then becomes the data, and the filer's
    // status is returned with it.
    while (filer->readItem(&item) == Velt::Ok)
      chain.addCopy(item);
    setData(chain.take());
    return filer->filerStatus();
  }

private:
  static constexpr const wchar_t* kMarker = L"VxDbXrecord";

  resbuf* m_data = nullptr;
};
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbXrecord, ImpXrecord)

VxDbXrecord::VxDbXrecord()
{
  makeImp<ImpXrecord>(this);
}

Velt::ErrorStatus VxDbXrecord::setData(const resbuf* chain)
{
  // The whole chain is checked before anything changes, so a refused chain leaves the record as it
  // was.
  for (const resbuf* item = chain; item; item = item->next)
    if (!vxdbIsRecordGroup(item->type) || !vxdbFitsItsGroup(*item))
      return Velt::InvalidInput;
  assertWriteEnabled();
  // The record takes a copy; the caller still owns the chain it passed.
  static_cast<ImpXrecord*>(imp())->setData(vxdbCopyChain(chain));
  return Velt::Ok;
}

// Returns a copy, which the caller must release with vxutRelRb.
resbuf* VxDbXrecord::data() const
{
  assertReadEnabled();
  return vxdbCopyChain(static_cast<ImpXrecord*>(imp())->data());
}

// --- round-trip sections

namespace {
// The group codes under which single values are stored. A value is found again only under the code
// it was put with, so changing one of these makes sections in existing drawings unreadable.
constexpr int kByteCode = 280, kNumberCode = 90, kTextCode = 1, kOwnedCode = 360;

// Stores one value as a chain of a single item. The chain can be released at once because the
// record keeps its own copy.
template<class T>
Velt::ErrorStatus putValue(VxDbObject* object, const wchar_t* name, int code, const T& value)
{
  resbuf* chain = vxutBuildList(code, value);
  const Velt::ErrorStatus status = VxXrecRoundTrip::putSection(object, name, chain);
  vxutRelRb(chain);
  return status;
}

// Removes a section and returns its value. Velt::WrongKind if it does not hold a value of this group and type.
template<class T>
Velt::ErrorStatus yankValue(VxDbObject* object, const wchar_t* name, int code, T& value)
{
  resbuf* chain = nullptr;
  if (const Velt::ErrorStatus status = VxXrecRoundTrip::yankSection(object, name, chain))
    return status;
  // Both the group code and the type of `value` must match; otherwise `value` is left untouched.
  const T* found = chain && chain->type == code ? chain->get<T>() : nullptr;
  if (found)
    value = *found;
  vxutRelRb(chain);
  return found ? Velt::Ok : Velt::WrongKind;
}
}   // namespace

Velt::ErrorStatus VxXrecRoundTrip::putSection(VxDbObject* object, const wchar_t* name, const resbuf* chain)
{
  if (!object || !name || !*name)
    return Velt::InvalidInput;
  VxDbWriteAccessGuard access(object, true, true);
  if (access.status())
    return access.status();
  // A dictionary that exists already is as good as a new one.
  const Velt::ErrorStatus made = object->createExtensionDictionary();
  if (made && made != Velt::AlreadyExists)
    return made;
  VxDbObjectPointer<VxDbDictionary> dictionary(object->extensionDictionary(), VxDb::kForWrite);
  if (!dictionary)
    return dictionary.status();

  VxDbXrecord* record = nullptr;
  // An existing record is reused and its data replaced. Otherwise a new one is added, and if the
  // dictionary refuses it, it still belongs to this function and must be disposed of here.
  if (dictionary->getAt(name, record, VxDb::kForWrite))
  {
    record = new VxDbXrecord;
    VxDbObjectId id;
    if (const Velt::ErrorStatus status = dictionary->setAt(name, record, id))
    {
      vxdbCloseOrDelete(record);
      return status;
    }
  }
  // The status is kept until the record is closed, so that a refused chain does not leave it open.
  const Velt::ErrorStatus status = record->setData(chain);
  record->close();
  return status;
}

Velt::ErrorStatus VxXrecRoundTrip::putSectionInt8(VxDbObject* object, const wchar_t* name, Int8 value)
{
  return putValue(object, name, kByteCode, value);
}

Velt::ErrorStatus VxXrecRoundTrip::putSectionInt32(VxDbObject* object, const wchar_t* name, Int32 value)
{
  return putValue(object, name, kNumberCode, value);
}

Velt::ErrorStatus VxXrecRoundTrip::putSectionStr(VxDbObject* object, const wchar_t* name, const wchar_t* value)
{
  return putValue(object, name, kTextCode, VxString(value));
}

Velt::ErrorStatus VxXrecRoundTrip::putSectionHardOwnershipId(VxDbObject* object, const wchar_t* name,
                                                             const VxDbObjectId& value)
{
  return putValue(object, name, kOwnedCode, value);
}

Velt::ErrorStatus VxXrecRoundTrip::yankSection(VxDbObject* object, const wchar_t* name, resbuf*& chain)
{
  // Cleared first, so that the caller finds null rather than an old pointer when there is nothing
  // to return.
  chain = nullptr;
  if (!object)
    return Velt::InvalidInput;
  const VxDbObjectId id = object->extensionDictionary();
  // An erased dictionary, for instance after undo, counts as none. Callers can tell this case from
  // a dictionary that lacks the section, which gives kNoSection.
  if (id.isNull() || id.isErased())
    return kNoDictionary;
  // Opened for write because the entry is removed at the end.
  VxDbObjectPointer<VxDbDictionary> dictionary(id, VxDb::kForWrite);
  if (!dictionary)
    return dictionary.status();
  VxDbXrecord* record = nullptr;
  if (const Velt::ErrorStatus status = dictionary->getAt(name, record))
    return status == Velt::NotFound ? kNoSection : status;
  // data() returns a copy, so the chain outlives the record, which is closed before its entry is
  // removed.
  chain = record->data();
  record->close();
  return dictionary->remove(name);
}

Velt::ErrorStatus VxXrecRoundTrip::yankSectionInt8(VxDbObject* object, const wchar_t* name, Int8& value)
{
  // The item is asked for an Int16, the width in which this group is read, and the result is
  // narrowed afterwards.
  Int16 wide = 0;
  const Velt::ErrorStatus status = yankValue(object, name, kByteCode, wide);
  if (status == Velt::Ok)
    value = Int8(wide);
  return status;
}

Velt::ErrorStatus VxXrecRoundTrip::yankSectionInt32(VxDbObject* object, const wchar_t* name, Int32& value)
{
  return yankValue(object, name, kNumberCode, value);
}

Velt::ErrorStatus VxXrecRoundTrip::yankSectionStr(VxDbObject* object, const wchar_t* name, VxString& value)
{
  return yankValue(object, name, kTextCode, value);
}

Velt::ErrorStatus VxXrecRoundTrip::yankSectionHardOwnershipId(VxDbObject* object, const wchar_t* name,
                                                              VxDbObjectId& value)
{
  VxResHandle handle;
  // An id is put but a handle is read back, so the database is needed to find the object. Without
  // an object the database is null, but then yankValue fails and it is not used.
  VxDbDatabase* const database = object ? object->extensionDictionary().database() : nullptr;
  const Velt::ErrorStatus status = yankValue(object, name, kOwnedCode, handle);
  // The id is null if the object no longer exists.
  if (status == Velt::Ok)
    database->getVxDbObjectId(value, false, handle.number);
  return status;
}
