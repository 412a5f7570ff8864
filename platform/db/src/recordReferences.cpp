#include "recordReferences.h"

#include <cstring>

namespace {
// A row of the list has the kind of the reference and the distance of its handle from the end of the record, which does
// not change if data near the beginning grow. The number of rows comes last.
constexpr size_t kRowSize = 5;
constexpr UInt32 kNotKnown = ~0u;

template<class T>
void append(std::vector<UInt8>& bytes, T value)
{
  const auto* first = reinterpret_cast<const UInt8*>(&value);
  bytes.insert(bytes.end(), first, first + sizeof value);
}

struct List
{
  explicit List(const std::vector<UInt8>& record) : recordSize(record.size())
  {
    if (record.size() < sizeof count)
      return;
    std::memcpy(&count, record.data() + record.size() - sizeof count, sizeof count);
    const size_t size = sizeof count + (count == kNotKnown ? 0 : count * kRowSize);
    if (size <= record.size())
      recordSize = record.size() - size;
    else
      count = kNotKnown;
  }

  UInt32 count = kNotKnown;
  size_t recordSize = 0;   // without the list
};
}   // namespace

Velt::ErrorStatus RecordFiler::writeId(VxDb::IdKind kind, const VxDbObjectId& id)
{
  if (!id.isNull())
    m_references.push_back({kind, UInt32(tell())});
  return VxDbMemoryDwgFiler::writeId(kind, id);
}

void RecordFiler::listReferences()
{
  std::vector<UInt8> bytes = buffer().bytes();
  const auto end = UInt32(bytes.size());
  for (const Reference& reference : m_references)
  {
    append(bytes, UInt8(reference.kind));
    append(bytes, end - reference.place);
  }
  append(bytes, UInt32(m_references.size()));
  buffer() = VxDbMemoryBuffer(std::move(bytes));
}

void vxdbAddMissingList(std::vector<UInt8>& record)
{
  append(record, kNotKnown);
}

void vxdbCutReferenceList(std::vector<UInt8>& record)
{
  record.resize(List(record).recordSize);
}

bool vxdbForEachReference(std::vector<UInt8>& record, const std::function<void(VxDb::IdKind, VxDbHandle&)>& visit)
{
  const List list(record);
  if (list.count == kNotKnown)
    return false;
  for (UInt32 i = 0; i < list.count; ++i)
  {
    const UInt8* row = record.data() + list.recordSize + i * kRowSize;
    UInt32 fromEnd = 0;
    std::memcpy(&fromEnd, row + 1, sizeof fromEnd);
    if (row[0] > UInt8(VxDb::IdKind::hardOwner) || fromEnd < sizeof(UInt64) || fromEnd > list.recordSize)
      continue;   // damaged, or of the part that a proxy reads itself
    UInt8* const place = record.data() + list.recordSize - fromEnd;
    UInt64 number = 0;
    std::memcpy(&number, place, sizeof number);
    VxDbHandle handle = number;
    visit(VxDb::IdKind(row[0]), handle);
    number = handle;
    std::memcpy(place, &number, sizeof number);
  }
  return true;
}
