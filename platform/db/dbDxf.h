// dbDxf.h
//
// Tagged data: every value has a group code, which determines its type. An object writes a sequence of groups; each
// class begins its part with group 100 and the class's name.
//
// While reading, a class sees only its own part: at the end of the part (the next group 100, the extended data, or the
// end of the object) reading returns EndOfObject. That is no error, filerStatus() stays 0. A reader that meets a group
// it does not know pushes it back and leaves it to the next one.
//
// Ids are stored as handles; objectId() finds the object.
#pragma once

#include "dbFiler.h"
#include "vxResbuf.h"

// The type of the values under a group code.
enum class VxDbDxfType {
  none,   // not a known group code
  text,
  boolean,   // Int16 in a resbuf
  int16,
  int32,
  int64,
  real,
  point,   // in text three groups: the code, +10 and +20
  chunk,
  handle,
  softPointer,   // the last four are handles that refer to an object
  hardPointer,
  softOwner,
  hardOwner
};
VxDbDxfType vxdbGroupCodeToType(int code);

class VxDbDxfFiler : public VxRxObject
{
  VXDB_CLASS(VxDbDxfFiler)
public:
  virtual VxDb::FilerType filerType() const = 0;   // kFileFiler or kBagFiler
  virtual VxDbDatabase* database() const = 0;
  virtual Velt::ErrorStatus dwgVersion(VxDb::VxDbDwgVersion& version, int& maintenance) const = 0;

  Velt::ErrorStatus filerStatus() const { return m_status; }
  void resetFilerStatus();
  // Keeps the first error with its text. Returns the given status.
  template<class... Args>
  Velt::ErrorStatus setError(Velt::ErrorStatus status, const wchar_t* format, const Args&... args)
  {
    return keepError(status, VxString::format(format, args...));
  }
  const wchar_t* errorText() const { return m_errorText.c_str(); }

  // --- reading

  Velt::ErrorStatus readItem(resbuf* item);
  Velt::ErrorStatus readResBuf(resbuf* item) { return readItem(item); }
  Velt::ErrorStatus pushBackItem();   // the next read returns the last item again; only one item can be pushed back
  // True if the next item is the marker of this class, which is consumed then. Otherwise nothing is consumed.
  bool atSubclassData(const wchar_t* className);
  // Returns all that is left of the object's own data, markers included. For objects that keep data which they do not
  // understand.
  Velt::ErrorStatus readRest(resbuf*& chain);
  Velt::ErrorStatus writeRest(const resbuf* chain);   // writes what readRest returned, without checking the values
  // Skips the rest of the object's own data. True if extended data follows; the next reads return that.
  bool atExtendedData();
  bool atEndOfObject();
  bool atEndOfFile() { return atEndOfObject(); }   // the name that readers of value chains use
  // The object that a value of type handle refers to; null when there is none.
  VxDbObjectId objectId(const resbuf& item) const;

  // --- writing; the value is converted to the type of its group, and a value that does not fit there is an error

  Velt::ErrorStatus writeItem(int code, const wchar_t* text);
  Velt::ErrorStatus writeItem(int code, const VxString& text) { return writeItem(code, text.c_str()); }
  Velt::ErrorStatus writeItem(int code, bool value) { return writeInteger(code, value ? 1 : 0); }
  Velt::ErrorStatus writeItem(int code, Int8 value) { return writeInteger(code, value); }
  Velt::ErrorStatus writeItem(int code, UInt8 value) { return writeInteger(code, value); }
  Velt::ErrorStatus writeItem(int code, Int16 value) { return writeInteger(code, value); }
  Velt::ErrorStatus writeItem(int code, UInt16 value) { return writeInteger(code, value); }
  Velt::ErrorStatus writeItem(int code, Int32 value) { return writeInteger(code, value); }
  Velt::ErrorStatus writeItem(int code, UInt32 value) { return writeInteger(code, value); }
  Velt::ErrorStatus writeItem(int code, Int64 value) { return writeInteger(code, value); }
  // precision: digits behind the point; -1 is the shortest text that reads back the same number.
  Velt::ErrorStatus writeItem(int code, double value, int precision = -1);
  Velt::ErrorStatus writeItem(int code, const VxGePoint2d& point, int precision = -1);
  Velt::ErrorStatus writeItem(int code, const VxGePoint3d& point, int precision = -1);
  Velt::ErrorStatus writeItem(int code, const VxGeVector2d& vector, int precision = -1);
  Velt::ErrorStatus writeItem(int code, const VxGeVector3d& vector, int precision = -1);
  Velt::ErrorStatus writeItem(int code, const VxDbObjectId& id);
  Velt::ErrorStatus writeItem(int code, const VxDbHandle& handle);
  Velt::ErrorStatus writeItem(int code, const vds_binary& chunk) { return writeBChunk(code, chunk); }
  Velt::ErrorStatus writeItem(const resbuf& item);   // its code is the group code

  Velt::ErrorStatus writeBool(int code, bool value) { return writeInteger(code, value ? 1 : 0); }
  Velt::ErrorStatus writeInt16(int code, Int16 value) { return writeInteger(code, value); }
  Velt::ErrorStatus writeInt32(int code, Int32 value) { return writeInteger(code, value); }
  Velt::ErrorStatus writeUInt32(int code, UInt32 value) { return writeInteger(code, value); }
  Velt::ErrorStatus writeInt64(int code, Int64 value) { return writeInteger(code, value); }
  Velt::ErrorStatus writeBChunk(int code, const vds_binary& chunk);   // at most 127 bytes

protected:
  // `next` returns the next group, or EndOfObject at the end of the data; `put` stores a group. A filer without
  // sections returns class markers and extended data like any other group, so one reader gets the whole chain.
  virtual Velt::ErrorStatus next(resbuf& item) = 0;
  virtual Velt::ErrorStatus put(const resbuf& item, int precision) = 0;
  virtual bool hasSections() const { return true; }
  Velt::ErrorStatus keepError(Velt::ErrorStatus status, const VxString& text);

private:
  Velt::ErrorStatus writeInteger(int code, Int64 value);
  Velt::ErrorStatus writeGroup(const resbuf& item, int precision);
  const resbuf* peek();

  resbuf m_item = {};       // the last item taken from the source
  bool m_waiting = false;   // m_item has not been returned yet, or was pushed back
  bool m_inExtendedData = false;
  Velt::ErrorStatus m_status = Velt::Ok;
  VxString m_errorText;
};

// Reads a group that must have the given code. If it has another one, pushes it back and returns ForeignGroup.
struct VxDbDxfUtils
{
  static Velt::ErrorStatus readResBuf(VxDbDxfFiler* filer, int code, resbuf& item);
  static Velt::ErrorStatus readInt(VxDbDxfFiler* filer, Int32& value, int code = 90);
  static Velt::ErrorStatus readInt16(VxDbDxfFiler* filer, Int16& value, int code = 70);
  static Velt::ErrorStatus readBool(VxDbDxfFiler* filer, bool& value, int code = 290);
  static Velt::ErrorStatus readDouble(VxDbDxfFiler* filer, double& value, int code = 40);
  static Velt::ErrorStatus readString(VxDbDxfFiler* filer, VxString& value, int code = 1);
  static Velt::ErrorStatus readObjectId(VxDbDxfFiler* filer, VxDbObjectId& value, int code = 330);
  static Velt::ErrorStatus readPoint(VxDbDxfFiler* filer, VxGePoint2d& value, int code = 10);
  static Velt::ErrorStatus readPoint(VxDbDxfFiler* filer, VxGePoint3d& value, int code = 10);
  static Velt::ErrorStatus readVector(VxDbDxfFiler* filer, VxGeVector3d& value, int code = 10);
  // Read and write any number of bytes as consecutive chunks.
  static Velt::ErrorStatus readChunks(VxDbDxfFiler* filer, std::vector<UInt8>& bytes, int code = 310);
  static Velt::ErrorStatus writeChunks(VxDbDxfFiler* filer, const std::vector<UInt8>& bytes, int code = 310);
};

// Builds a chain of values.
class VxLyDxfOutFiler : public VxDbDxfFiler
{
public:
  explicit VxLyDxfOutFiler(VxDbDatabase* database) : m_database(database) {}
  ~VxLyDxfOutFiler() override;
  VxLyDxfOutFiler(const VxLyDxfOutFiler&) = delete;
  VxLyDxfOutFiler& operator=(const VxLyDxfOutFiler&) = delete;

  VxDb::FilerType filerType() const override { return VxDb::kBagFiler; }
  VxDbDatabase* database() const override { return m_database; }
  Velt::ErrorStatus dwgVersion(VxDb::VxDbDwgVersion& version, int& maintenance) const override;
  resbuf* getResbuf();   // hands the chain over; the caller frees it with vxutRelRb

protected:
  Velt::ErrorStatus next(resbuf&) override { return Velt::EndOfObject; }
  Velt::ErrorStatus put(const resbuf& item, int precision) override;
  bool hasSections() const override { return false; }

private:
  VxDbDatabase* m_database = nullptr;
  resbuf* m_head = nullptr;
  resbuf* m_tail = nullptr;
};

// Reads a chain of values, which still belongs to the caller.
class VxLyDxfInFiler : public VxDbDxfFiler
{
public:
  VxLyDxfInFiler(VxDbDatabase* database, const resbuf* chain) : m_database(database), m_next(chain) {}

  VxDb::FilerType filerType() const override { return VxDb::kBagFiler; }
  VxDbDatabase* database() const override { return m_database; }
  Velt::ErrorStatus dwgVersion(VxDb::VxDbDwgVersion& version, int& maintenance) const override;

protected:
  Velt::ErrorStatus next(resbuf& item) override;
  Velt::ErrorStatus put(const resbuf&, int) override { return Velt::NotApplicable; }
  bool hasSections() const override { return false; }

private:
  VxDbDatabase* m_database = nullptr;
  const resbuf* m_next = nullptr;
};
