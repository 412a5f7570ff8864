// dbMemoryFiler.h
//
// The implementations of the binary filer. All of them work in memory, even that of a drawing file: the container on
// disk only stores the finished bytes. They differ in how they write and read ids and addresses (see VxDb::FilerType).
//
// To read back what was written, rewind with seek(0, 0) and read from the same filer.
#pragma once

#include "dbFiler.h"

#include <vector>

// A buffer of bytes with a position for reading and writing.
class VxDbMemoryBuffer
{
public:
  VxDbMemoryBuffer() = default;
  explicit VxDbMemoryBuffer(std::vector<UInt8> bytes) : m_bytes(std::move(bytes)) {}

  UInt32 length() const { return static_cast<UInt32>(m_bytes.size()); }
  const std::vector<UInt8>& bytes() const { return m_bytes; }
  UInt64 position() const { return m_position; }
  void seekFloor(UInt64 position);   // moves to the position, or to the end if that comes first

  // Read or write whole bytes, followed by some bits that take a byte of their own.
  Velt::ErrorStatus readBits(void* data, UInt32 wholeBytes, UInt32 bits = 0);
  Velt::ErrorStatus writeBits(const void* data, UInt32 wholeBytes, UInt32 bits = 0);

  // Copies the next bytes of the filer into this buffer.
  Velt::ErrorStatus readFromFiler(VxDbDwgFiler* filer, UInt32 count);
  Velt::ErrorStatus writeToFiler(VxDbDwgFiler* filer);   // copies the bytes from the position to the end

private:
  std::vector<UInt8> m_bytes;
  UInt64 m_position = 0;
};

class VxDbMemoryDwgFiler : public VxDbDwgFiler
{
public:
  // inProcess: ids and addresses are written as they are in memory. Otherwise ids are written as handles of the
  // database and addresses as null, so that the bytes can be stored in a drawing.
  explicit VxDbMemoryDwgFiler(VxDbDatabase* database = nullptr, bool inProcess = false);

  VxDb::FilerType filerType() const override { return VxDb::kFileFiler; }
  VxDbDatabase* database() const override { return m_database; }
  Velt::ErrorStatus dwgVersion(VxDb::VxDbDwgVersion& version, int& maintenance) const override;
  VxDbAuditInfo* auditInfo() const override { return m_auditInfo; }
  void setDatabase(VxDbDatabase* database) { m_database = database; }
  void setDwgVersion(VxDb::VxDbDwgVersion version, int maintenance);
  void setAuditInfo(VxDbAuditInfo* info) { m_auditInfo = info; }

  VxDbMemoryBuffer& buffer() { return m_buffer; }
  const VxDbMemoryBuffer& buffer() const { return m_buffer; }
  UInt32 byteCount() const { return m_buffer.length(); }

  Velt::ErrorStatus seek(Int64 offset, int method) override;
  Int64 tell() const override;
  Velt::ErrorStatus writeBytes(const void* bytes, UInt32 count) override;
  Velt::ErrorStatus readBytes(void* bytes, UInt32 count) override;
  Velt::ErrorStatus writeAddress(const void* address) override;
  Velt::ErrorStatus readAddress(void*& address) override;
  Velt::ErrorStatus writeId(VxDb::IdKind kind, const VxDbObjectId& id) override;
  Velt::ErrorStatus readId(VxDb::IdKind kind, VxDbObjectId& id) override;

protected:
  UInt64 remaining() const override;

private:
  VxDbMemoryBuffer m_buffer;
  VxDbDatabase* m_database = nullptr;
  VxDbAuditInfo* m_auditInfo = nullptr;
  VxDb::VxDbDwgVersion m_version = VxDb::kCurrentDwgVersion;
  int m_maintenance = VxDb::kCurrentMaintenanceVersion;
  bool m_inProcess = false;
};

// Makes a copy of an object. What the source owns is not the copy's: ownership ids read back null.
class VxDbCopyFiler : public VxDbMemoryDwgFiler
{
public:
  explicit VxDbCopyFiler(VxDbDatabase* database = nullptr) : VxDbMemoryDwgFiler(database, true) {}
  VxDb::FilerType filerType() const override { return VxDb::kCopyFiler; }
  Velt::ErrorStatus readId(VxDb::IdKind kind, VxDbObjectId& id) override;
};

// The copy filer for an object that becomes one of a simpler class: the new object reads its base's fields, then the
// extended data that was written behind them.
class VxDbDwgShallowCloneFiler : public VxDbCopyFiler
{
public:
  using VxDbCopyFiler::VxDbCopyFiler;
  // Takes an object out of all groups of its database.
  static void cleanItOfAllGroups(VxDbObject* object);
};

// An object's extended data alone, as it follows the fields in a shallow clone.
struct VxDuDData
{
  static Velt::ErrorStatus staticDwgOut(VxDbDwgFiler* filer, const VxDbObject* object);
};

class VxDbUndoFiler : public VxDbMemoryDwgFiler
{
public:
  explicit VxDbUndoFiler(VxDbDatabase* database = nullptr) : VxDbMemoryDwgFiler(database, true) {}
  VxDb::FilerType filerType() const override { return VxDb::kUndoFiler; }
};

// Carries an object over into another database with the same handles: write, setDatabase(the other), rewind, read.
class VxDbPageFiler : public VxDbMemoryDwgFiler
{
public:
  explicit VxDbPageFiler(VxDbDatabase* database) : VxDbMemoryDwgFiler(database, false) {}
  VxDb::FilerType filerType() const override { return VxDb::kPageFiler; }
};

// Reads ids as the mapping translates them. An id without a pair stays itself inside one database and becomes null
// in another one; an ownership id without a pair always becomes null.
class VxDbMappingFiler : public VxDbMemoryDwgFiler
{
public:
  // kIdXlateFiler, kDeepCloneFiler or kWblockCloneFiler
  VxDbMappingFiler(VxDb::FilerType type, VxDbDatabase* database, VxDbIdMapping& mapping);
  VxDb::FilerType filerType() const override { return m_type; }
  VxDbIdMapping* idMapping() const override { return &m_mapping; }
  Velt::ErrorStatus readId(VxDb::IdKind kind, VxDbObjectId& id) override;

private:
  VxDb::FilerType m_type = VxDb::kIdXlateFiler;
  VxDbIdMapping& m_mapping;
};

// Records only the ids that an object writes, in their order.
class VxDbIdCollector : public VxDbMemoryDwgFiler
{
public:
  struct Reference
  {
    VxDb::IdKind kind = VxDb::IdKind::softPointer;
    VxDbObjectId id;
  };
  // kIdFiler or kPurgeFiler
  explicit VxDbIdCollector(VxDbDatabase* database, VxDb::FilerType type = VxDb::kIdFiler);
  VxDb::FilerType filerType() const override { return m_type; }
  const std::vector<Reference>& references() const { return m_references; }
  void clear() { m_references.clear(); }

  Velt::ErrorStatus writeBytes(const void* bytes, UInt32 count) override;
  Velt::ErrorStatus writeAddress(const void* address) override;
  Velt::ErrorStatus writeId(VxDb::IdKind kind, const VxDbObjectId& id) override;

private:
  VxDb::FilerType m_type = VxDb::kIdFiler;
  std::vector<Reference> m_references;
};
