// dbFiler.h
//
// How objects are written and read. An object has one writer and one reader for all purposes: a drawing on disk, a
// copy, the undo log, another database, a list of the ids it holds. So a class that files itself correctly needs no
// further code for saving, copying, undo and cloning.
//
// A filer is a sequence of bytes: fixed little-endian sizes, no tags and no alignment, read back in the order of
// writing. After the first error writes do nothing, and reads return zeroes and that error. So an object's reader can
// run to its end and return filerStatus() once.
#pragma once

#include "dbClass.h"
#include "dbTypes.h"
#include "geBase.h"
#include "geMatrix.h"
#include "rxObject.h"
#include "vxString.h"

#include <initializer_list>

class VxDbAuditInfo;
class VxDbDatabase;
class VxDbIdMapping;
class VxDbObject;

namespace VxDb {
// What a filer is for, which decides what an object writes into it.
enum FilerType : int {
  kFileFiler = 0,         // persistent fields; ids are stored as handles
  kCopyFiler = 1,         // persistent and transient fields and the source's address; ownership ids read back null
  kUndoFiler = 2,         // everything, ids as they are
  kBagFiler = 3,          // DXF only: a chain of values in memory
  kIdXlateFiler = 4,      // the fields that hold ids, which read back mapped
  kPageFiler = 5,         // everything, into another database; ids are stored as handles
  kDeepCloneFiler = 6,    // as a copy, ids mapped
  kIdFiler = 7,           // collects ids, nothing is read back
  kPurgeFiler = 8,        // the same, to find objects that nothing refers to
  kWblockCloneFiler = 9   // as a deep clone, into another database
};

// The four ways to refer to an object: owners keep what they own alive and take it along when they are copied; hard
// references take their target along into another drawing, soft ones do not.
enum class IdKind { softPointer, hardPointer, softOwner, hardOwner };
}   // namespace VxDb

class VxDbDwgFiler : public VxRxObject
{
  VXDB_CLASS(VxDbDwgFiler)
public:
  virtual VxDb::FilerType filerType() const = 0;
  virtual VxDbDatabase* database() const = 0;
  // The release that the data is written for, or was written by.
  virtual Velt::ErrorStatus dwgVersion(VxDb::VxDbDwgVersion& version, int& maintenance) const = 0;
  virtual VxDbAuditInfo* auditInfo() const { return nullptr; }   // set while a damaged drawing is being recovered
  virtual VxDbIdMapping* idMapping() const { return nullptr; }   // of the filers that map ids

  Velt::ErrorStatus filerStatus() const { return m_status; }
  void setFilerStatus(Velt::ErrorStatus status);   // kept only when there was no error before
  void resetFilerStatus() { m_status = Velt::Ok; }

  // method: 0 from the start of the object's data, 1 from the present position, 2 from the end.
  virtual Velt::ErrorStatus seek(Int64 offset, int method) = 0;
  virtual Int64 tell() const = 0;

  virtual Velt::ErrorStatus writeBytes(const void* bytes, UInt32 count) = 0;
  virtual Velt::ErrorStatus readBytes(void* bytes, UInt32 count) = 0;   // all of them, or zeroes and an error
  // Addresses pass only between objects of this process; a filer whose bytes may be stored writes null instead.
  virtual Velt::ErrorStatus writeAddress(const void* address) = 0;
  virtual Velt::ErrorStatus readAddress(void*& address) = 0;

  Velt::ErrorStatus writeBool(bool v) { return writeValue<UInt8>(v ? 1 : 0); }
  Velt::ErrorStatus writeBoolean(bool v) { return writeBool(v); }
  Velt::ErrorStatus writeInt8(Int8 v) { return writeValue(v); }
  Velt::ErrorStatus writeUInt8(UInt8 v) { return writeValue(v); }
  Velt::ErrorStatus writeInt16(Int16 v) { return writeValue(v); }
  Velt::ErrorStatus writeUInt16(UInt16 v) { return writeValue(v); }
  Velt::ErrorStatus writeInt32(Int32 v) { return writeValue(v); }
  Velt::ErrorStatus writeUInt32(UInt32 v) { return writeValue(v); }
  Velt::ErrorStatus writeInt64(Int64 v) { return writeValue(v); }
  Velt::ErrorStatus writeUInt64(UInt64 v) { return writeValue(v); }
  Velt::ErrorStatus writeDouble(double v) { return writeValue(v); }
  Velt::ErrorStatus writePoint2d(const VxGePoint2d& v) { return writeDoubles({v.x, v.y}); }
  Velt::ErrorStatus writePoint3d(const VxGePoint3d& v) { return writeDoubles({v.x, v.y, v.z}); }
  Velt::ErrorStatus writeVector3d(const VxGeVector3d& v) { return writeDoubles({v.x, v.y, v.z}); }
  Velt::ErrorStatus writeScale3d(const VxGeScale3d& v) { return writeDoubles({v.sx, v.sy, v.sz}); }
  Velt::ErrorStatus writeString(const wchar_t* text);   // null is written as an empty text

  Velt::ErrorStatus readBool(bool& v);
  Velt::ErrorStatus readBoolean(bool& v) { return readBool(v); }
  Velt::ErrorStatus readInt8(Int8& v) { return readValue(v); }
  Velt::ErrorStatus readUInt8(UInt8& v) { return readValue(v); }
  Velt::ErrorStatus readInt16(Int16& v) { return readValue(v); }
  Velt::ErrorStatus readUInt16(UInt16& v) { return readValue(v); }
  Velt::ErrorStatus readInt32(Int32& v) { return readValue(v); }
  Velt::ErrorStatus readUInt32(UInt32& v) { return readValue(v); }
  Velt::ErrorStatus readInt64(Int64& v) { return readValue(v); }
  Velt::ErrorStatus readUInt64(UInt64& v) { return readValue(v); }
  Velt::ErrorStatus readDouble(double& v) { return readValue(v); }
  Velt::ErrorStatus readPoint2d(VxGePoint2d& v) { return readDoubles({&v.x, &v.y}); }
  Velt::ErrorStatus readPoint3d(VxGePoint3d& v) { return readDoubles({&v.x, &v.y, &v.z}); }
  Velt::ErrorStatus readVector3d(VxGeVector3d& v) { return readDoubles({&v.x, &v.y, &v.z}); }
  Velt::ErrorStatus readScale3d(VxGeScale3d& v) { return readDoubles({&v.sx, &v.sy, &v.sz}); }
  Velt::ErrorStatus readString(VxString& text);
  // A copy that the caller frees with vxutDelBuffer; null after an error.
  virtual Velt::ErrorStatus readString(wchar_t** text);

  Velt::ErrorStatus writeSoftPointerId(const VxDbObjectId& id) { return writeId(VxDb::IdKind::softPointer, id); }
  Velt::ErrorStatus writeHardPointerId(const VxDbObjectId& id) { return writeId(VxDb::IdKind::hardPointer, id); }
  Velt::ErrorStatus writeHardOwnershipId(const VxDbObjectId& id) { return writeId(VxDb::IdKind::hardOwner, id); }
  Velt::ErrorStatus readSoftPointerId(VxDbObjectId& id) { return readId(VxDb::IdKind::softPointer, id); }
  Velt::ErrorStatus readHardPointerId(VxDbObjectId& id) { return readId(VxDb::IdKind::hardPointer, id); }
  Velt::ErrorStatus readHardOwnershipId(VxDbObjectId& id) { return readId(VxDb::IdKind::hardOwner, id); }
  // A reference to an object that does not exist reads as the null id.
  virtual Velt::ErrorStatus writeId(VxDb::IdKind kind, const VxDbObjectId& id) = 0;
  virtual Velt::ErrorStatus readId(VxDb::IdKind kind, VxDbObjectId& id) = 0;

protected:
  // Bytes from the present position to the end: what a count that was read is checked against.
  virtual UInt64 remaining() const = 0;

private:
  template<class T>
  Velt::ErrorStatus writeValue(T v)
  {
    return writeBytes(&v, sizeof v);
  }
  template<class T>
  Velt::ErrorStatus readValue(T& v)
  {
    return readBytes(&v, sizeof v);
  }
  Velt::ErrorStatus writeDoubles(std::initializer_list<double> values);
  Velt::ErrorStatus readDoubles(std::initializer_list<double*> values);

  Velt::ErrorStatus m_status = Velt::Ok;
};
