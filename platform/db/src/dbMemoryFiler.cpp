#include "dbMemoryFiler.h"

#include "dbClone.h"
#include "dbDatabase.h"
#include "dbImpObject.h"
#include "dbResbuf.h"

#include <algorithm>
#include <cstring>

// --- the buffer

void VxDbMemoryBuffer::seekFloor(UInt64 position)
{
  m_position = std::min<UInt64>(position, m_bytes.size());
}

Velt::ErrorStatus VxDbMemoryBuffer::readBits(void* data, UInt32 wholeBytes, UInt32 bits)
{
  const UInt64 count = UInt64(wholeBytes) + (bits ? 1 : 0);
  if (count > m_bytes.size() - m_position)
    return Velt::BadRecord;
  if (count > 0)
    std::memcpy(data, m_bytes.data() + m_position, count);
  m_position += count;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbMemoryBuffer::writeBits(const void* data, UInt32 wholeBytes, UInt32 bits)
{
  const UInt64 count = UInt64(wholeBytes) + (bits ? 1 : 0);
  if (count == 0)
    return Velt::Ok;
  const UInt64 end = m_position + count;
  if (end > UINT32_MAX)   // lengths are 32-bit numbers wherever they are stored
    return Velt::SizeOutOfRange;
  if (end > m_bytes.size())
    m_bytes.resize(end);
  std::memcpy(m_bytes.data() + m_position, data, count);
  m_position = end;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbMemoryBuffer::readFromFiler(VxDbDwgFiler* filer, UInt32 count)
{
  if (!filer)
    return Velt::InvalidInput;
  // Block by block: the count may come from a file that does not have so much.
  UInt8 block[4096];
  while (count > 0)
  {
    const UInt32 part = std::min<UInt32>(count, sizeof block);
    if (const auto status = filer->readBytes(block, part))
      return status;
    if (const auto status = writeBits(block, part))
      return status;
    count -= part;
  }
  return Velt::Ok;
}

Velt::ErrorStatus VxDbMemoryBuffer::writeToFiler(VxDbDwgFiler* filer)
{
  if (!filer)
    return Velt::InvalidInput;
  const auto status = filer->writeBytes(m_bytes.data() + m_position, static_cast<UInt32>(m_bytes.size() - m_position));
  if (!status)
    m_position = m_bytes.size();
  return status;
}

// --- the filer of drawings and stored images

VxDbMemoryDwgFiler::VxDbMemoryDwgFiler(VxDbDatabase* database, bool inProcess)
  : m_database(database), m_inProcess(inProcess)
{}

Velt::ErrorStatus VxDbMemoryDwgFiler::dwgVersion(VxDb::VxDbDwgVersion& version, int& maintenance) const
{
  version = m_version;
  maintenance = m_maintenance;
  return Velt::Ok;
}

void VxDbMemoryDwgFiler::setDwgVersion(VxDb::VxDbDwgVersion version, int maintenance)
{
  m_version = version;
  m_maintenance = maintenance;
}

Velt::ErrorStatus VxDbMemoryDwgFiler::seek(Int64 offset, int method)
{
  const Int64 end = m_buffer.length();
  const Int64 base = method == 0 ? 0 : method == 1 ? tell() : end;
  // An offset from the end always leads backwards, whatever its sign.
  const Int64 step = method == 2 && offset > 0 ? -offset : offset;
  if (method < 0 || method > 2 || step < -base || step > end - base)
    return Velt::InvalidInput;
  m_buffer.seekFloor(static_cast<UInt64>(base + step));
  return Velt::Ok;
}

Int64 VxDbMemoryDwgFiler::tell() const
{
  return static_cast<Int64>(m_buffer.position());
}

UInt64 VxDbMemoryDwgFiler::remaining() const
{
  return m_buffer.length() - m_buffer.position();
}

Velt::ErrorStatus VxDbMemoryDwgFiler::writeBytes(const void* bytes, UInt32 count)
{
  if (!filerStatus())
    setFilerStatus(m_buffer.writeBits(bytes, count));
  return filerStatus();
}

Velt::ErrorStatus VxDbMemoryDwgFiler::readBytes(void* bytes, UInt32 count)
{
  if (!filerStatus())
    setFilerStatus(m_buffer.readBits(bytes, count));
  if (filerStatus())
    std::memset(bytes, 0, count);
  return filerStatus();
}

Velt::ErrorStatus VxDbMemoryDwgFiler::writeAddress(const void* address)
{
  return writeUInt64(m_inProcess ? reinterpret_cast<uintptr_t>(address) : 0);
}

Velt::ErrorStatus VxDbMemoryDwgFiler::readAddress(void*& address)
{
  UInt64 number = 0;
  const auto status = readUInt64(number);
  // A number from a drawing is never used as an address.
  address = m_inProcess ? reinterpret_cast<void*>(static_cast<uintptr_t>(number)) : nullptr;
  return status;
}

Velt::ErrorStatus VxDbMemoryDwgFiler::writeId(VxDb::IdKind, const VxDbObjectId& id)
{
  if (m_inProcess)
    return writeUInt64(reinterpret_cast<uintptr_t>(id.stub()));
  const bool foreign = m_database && id.database() != m_database;
  return writeUInt64(foreign ? VxDbHandle() : id.handle());
}

Velt::ErrorStatus VxDbMemoryDwgFiler::readId(VxDb::IdKind, VxDbObjectId& id)
{
  id.setNull();
  UInt64 number = 0;
  const auto status = readUInt64(number);
  if (status || number == 0)
    return status;
  if (m_inProcess)
    id = VxDbObjectId(reinterpret_cast<VxDbStub*>(static_cast<uintptr_t>(number)));
  else if (m_database)
    m_database->getVxDbObjectId(id, false, number);
  return Velt::Ok;
}

// --- the other filers

namespace {
bool isOwner(VxDb::IdKind kind)
{
  return kind == VxDb::IdKind::softOwner || kind == VxDb::IdKind::hardOwner;
}
}   // namespace

Velt::ErrorStatus VxDbCopyFiler::readId(VxDb::IdKind kind, VxDbObjectId& id)
{
  const auto status = VxDbMemoryDwgFiler::readId(kind, id);
  if (isOwner(kind))
    id.setNull();
  return status;
}

Velt::ErrorStatus VxDuDData::staticDwgOut(VxDbDwgFiler* filer, const VxDbObject* object)
{
  return filer && object ? vxdbChainOut(filer, object->imp()->xData()) : Velt::InvalidInput;
}

VxDbMappingFiler::VxDbMappingFiler(VxDb::FilerType type, VxDbDatabase* database, VxDbIdMapping& mapping)
  : VxDbMemoryDwgFiler(database, true), m_type(type), m_mapping(mapping)
{}

Velt::ErrorStatus VxDbMappingFiler::readId(VxDb::IdKind kind, VxDbObjectId& id)
{
  const auto status = VxDbMemoryDwgFiler::readId(kind, id);
  if (status || id.isNull())
    return status;
  VxDbIdPair pair(id);
  if (m_mapping.compute(pair))
    id = pair.value();
  else if (id.database() != m_mapping.destination() || (isOwner(kind) && m_type != VxDb::kIdXlateFiler))
    id.setNull();
  return Velt::Ok;
}

VxDbIdCollector::VxDbIdCollector(VxDbDatabase* database, VxDb::FilerType type)
  : VxDbMemoryDwgFiler(database, true), m_type(type)
{}

Velt::ErrorStatus VxDbIdCollector::writeBytes(const void*, UInt32)
{
  return filerStatus();
}

Velt::ErrorStatus VxDbIdCollector::writeAddress(const void*)
{
  return filerStatus();
}

Velt::ErrorStatus VxDbIdCollector::writeId(VxDb::IdKind kind, const VxDbObjectId& id)
{
  if (!id.isNull())
    m_references.push_back({kind, id});
  return filerStatus();
}
