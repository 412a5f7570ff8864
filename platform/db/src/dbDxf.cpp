/*
 * Reads and writes objects as groups, each a code with a value whose type follows from the code.
 * Derived filers supply next() and put(); the base class adds a buffer of one item, the limits
 * between sections and an error status that sticks. The single-value helpers read a group only if
 * its code is the expected one and otherwise leave it for the next reader. Two filers at the end
 * work on chains in memory instead of a stored drawing.
 */
#include "dbDxf.h"

#include "dbDatabase.h"
#include "dbResbuf.h"
#include "groupValues.h"

#include <climits>

VXDB_DEFINE_CLASS(VxDbDxfFiler)

VxDbDxfType vxdbGroupCodeToType(int code)
{
  // Both ends belong to the range.
  struct Range
  {
    int first;
    int last;
    VxDbDxfType type;
  };
  // The ranges do not overlap, so their order does not affect the result. Code 62 falls in 60 to
  // 79 and gives int16; code 101 lies in a gap and gives none.
  static constexpr Range kRanges[] = {
    {0, 4, VxDbDxfType::text},
    {5, 5, VxDbDxfType::handle},
    {6, 9, VxDbDxfType::text},
    {10, 18, VxDbDxfType::point},
    {38, 59, VxDbDxfType::real},
    {60, 79, VxDbDxfType::int16},
    {90, 99, VxDbDxfType::int32},
    {100, 100, VxDbDxfType::text},
    {102, 102, VxDbDxfType::text},
    {105, 105, VxDbDxfType::handle},
    {110, 112, VxDbDxfType::point},
    {140, 149, VxDbDxfType::real},
    {160, 169, VxDbDxfType::int64},
    {170, 179, VxDbDxfType::int16},
    {210, 219, VxDbDxfType::point},
    {270, 289, VxDbDxfType::int16},
    {290, 299, VxDbDxfType::boolean},
    {300, 309, VxDbDxfType::text},
    {310, 319, VxDbDxfType::chunk},
    {320, 329, VxDbDxfType::handle},
    {330, 339, VxDbDxfType::softPointer},
    {340, 349, VxDbDxfType::hardPointer},
    {350, 359, VxDbDxfType::softOwner},
    {360, 369, VxDbDxfType::hardOwner},
    {370, 389, VxDbDxfType::int16},
    {390, 399, VxDbDxfType::hardPointer},
    {400, 409, VxDbDxfType::int16},
    {410, 419, VxDbDxfType::text},
    {420, 429, VxDbDxfType::int32},
    {430, 439, VxDbDxfType::text},
    {440, 459, VxDbDxfType::int32},
    {460, 469, VxDbDxfType::real},
    {470, 479, VxDbDxfType::text},
    {1000, 1003, VxDbDxfType::text},
    {1004, 1004, VxDbDxfType::chunk},
    {1005, 1005, VxDbDxfType::handle},
    {1010, 1013, VxDbDxfType::point},
    {1040, 1042, VxDbDxfType::real},
    {1070, 1070, VxDbDxfType::int16},
    {1071, 1071, VxDbDxfType::int32},
  };
  for (const Range& range : kRanges)
    if (code >= range.first && code <= range.last)
      return range.type;
  return VxDbDxfType::none;
}

namespace {
// Codes from here on are extended data, which ends the ordinary groups of an object.
constexpr int kExtendedDataCode = 1000;
constexpr int kLongestChunk = 127;
}   // namespace

// --- status

void VxDbDxfFiler::resetFilerStatus()
{
  m_status = Velt::Ok;
  m_errorText.setEmpty();
}

Velt::ErrorStatus VxDbDxfFiler::keepError(Velt::ErrorStatus status, const VxString& text)
{
  // The first error is kept, since later ones are often its consequences. The caller still gets
  // back the status it passed in.
  if (!m_status)
  {
    m_status = status;
    m_errorText = text;
  }
  return status;
}

// --- reading

const resbuf* VxDbDxfFiler::peek()
{
  // After an error nothing more is read until resetFilerStatus().
  if (m_status)
    return nullptr;
  // An item that was looked at or pushed back is returned again without reading on.
  if (m_waiting)
    return &m_item;
  const auto status = next(m_item);
  // The end of the object is an expected result and is not kept as an error.
  if (status && status != Velt::EndOfObject)
    keepError(status, VxString());
  m_waiting = !status;
  return m_waiting ? &m_item : nullptr;
}

Velt::ErrorStatus VxDbDxfFiler::readItem(resbuf* item)
{
  if (!item)
    return Velt::NullOutput;
  // Cleared first, so a caller that ignores the status does not see the previous value.
  item->type = VxResNone;
  item->value = VxResValue();
  const resbuf* found = peek();
  if (!found)
    return m_status ? m_status : Velt::EndOfObject;
  // Subclass markers and extended data look like the end of the object, so a reader cannot run
  // into the next section. The item stays waiting for atSubclassData() or atExtendedData(), which
  // open that section.
  if (hasSections() && (found->type == 100 || (found->type >= kExtendedDataCode && !m_inExtendedData)))
    return Velt::EndOfObject;
  item->type = found->type;
  item->value = found->value;
  // Marks the item as used but leaves it in m_item, which is what lets pushBackItem() bring it
  // back.
  m_waiting = false;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbDxfFiler::pushBackItem()
{
  // Just one item can be pushed back, and only after something has been read.
  if (m_waiting || m_item.type == VxResNone)
    return Velt::NotApplicable;
  m_waiting = true;
  return Velt::Ok;
}

// Steps over the marker only if it names this class. It skips nothing, so groups left unread
// before the marker make it return false.
bool VxDbDxfFiler::atSubclassData(const wchar_t* className)
{
  const resbuf* found = peek();
  const VxString* text = found && found->type == 100 ? found->get<VxString>() : nullptr;
  if (!text || *text != className)
    return false;
  m_waiting = false;
  return true;
}

Velt::ErrorStatus VxDbDxfFiler::readRest(resbuf*& chain)
{
  VxResbufBuilder rest;
  // Uses peek() and not readItem(), so subclass markers are taken along with the other groups and
  // only extended data stops the loop.
  for (const resbuf* found = peek(); found && found->type < kExtendedDataCode; found = peek())
  {
    rest.addCopy(*found);
    m_waiting = false;
  }
  // Groups read before an error are handed over too, and the caller has to release the chain.
  chain = rest.take();
  return m_status;
}

bool VxDbDxfFiler::atExtendedData()
{
  const resbuf* found = peek();
  // Whatever ordinary groups are still unread are dropped here, so call this after the object's
  // own data has been read.
  for (; found && found->type < kExtendedDataCode; found = peek())
    m_waiting = false;
  // From now on readItem() lets codes from 1000 upwards through.
  m_inExtendedData = found != nullptr;
  return m_inExtendedData;
}

bool VxDbDxfFiler::atEndOfObject()
{
  // A null from peek() can also mean an error, and that is not the end.
  return !peek() && !m_status;
}

VxDbObjectId VxDbDxfFiler::objectId(const resbuf& item) const
{
  VxDbObjectId id;
  const auto* handle = item.get<VxResHandle>();
  // Nothing is created for an unknown handle, so a reference to a missing object becomes a null
  // id.
  if (handle && database())
    database()->getVxDbObjectId(id, false, handle->number);
  return id;
}

// --- writing

Velt::ErrorStatus VxDbDxfFiler::writeGroup(const resbuf& item, int precision)
{
  if (m_status)
    return m_status;
  // Checked before put(), so a derived filer does not receive a value of the wrong type from here.
  if (!vxdbFitsItsGroup(item))
    return setError(Velt::WrongKind, L"Group %d does not hold such a value", item.type);
  if (const auto status = put(item, precision))
    return keepError(status, VxString());
  return Velt::Ok;
}

// Counterpart of readRest(). It calls put() directly, without the type check of writeGroup(), so
// groups that were kept from a drawing go out as they came.
Velt::ErrorStatus VxDbDxfFiler::writeRest(const resbuf* chain)
{
  for (const resbuf* item = chain; item && !m_status; item = item->next)
    if (const auto status = put(*item, -1))
      keepError(status, VxString());
  return m_status;
}

Velt::ErrorStatus VxDbDxfFiler::writeItem(const resbuf& item)
{
  return writeGroup(item, -1);
}

Velt::ErrorStatus VxDbDxfFiler::writeItem(int code, const wchar_t* text)
{
  return writeGroup(resbuf(code, VxString(text)), -1);
}

Velt::ErrorStatus VxDbDxfFiler::writeInteger(int code, Int64 value)
{
  // An unsigned value is stored as the signed value with the same bits.
  switch (vxdbGroupCodeToType(code))
  {
  // Any value but zero is written as 1.
  case VxDbDxfType::boolean: return writeGroup(resbuf(code, Int16(value != 0)), -1);
  case VxDbDxfType::int16:
    // The range covers both signed and unsigned callers: 65535 passes and is stored as -1, while
    // 65536 is refused.
    if (value < INT16_MIN || value > UINT16_MAX)
      return setError(Velt::OutOfRange, L"Group %d is too small for %d", code, value);
    return writeGroup(resbuf(code, static_cast<Int16>(value)), -1);
  case VxDbDxfType::int32:
    // Likewise 4294967295 is stored as -1. A reader of unsigned values has to cast back, as
    // VxCmColor::dxfIn() does.
    if (value < INT32_MIN || value > UINT32_MAX)
      return setError(Velt::OutOfRange, L"Group %d is too small for %d", code, value);
    return writeGroup(resbuf(code, static_cast<Int32>(value)), -1);
  case VxDbDxfType::real: return writeGroup(resbuf(code, static_cast<double>(value)), -1);
  // Leaves 64-bit codes and codes that hold no integer to the type check in writeGroup().
  default: return writeGroup(resbuf(code, value), -1);
  }
}

Velt::ErrorStatus VxDbDxfFiler::writeItem(int code, double value, int precision)
{
  return writeGroup(resbuf(code, value), precision);
}

Velt::ErrorStatus VxDbDxfFiler::writeItem(int code, const VxGePoint2d& point, int precision)
{
  // Plane points share the three-part value of space points, with zero as the third part.
  return writeGroup(resbuf(code, VxResPoint{point.x, point.y, 0.0}), precision);
}

Velt::ErrorStatus VxDbDxfFiler::writeItem(int code, const VxGePoint3d& point, int precision)
{
  return writeGroup(resbuf(code, VxResPoint{point.x, point.y, point.z}), precision);
}

Velt::ErrorStatus VxDbDxfFiler::writeItem(int code, const VxGeVector2d& vector, int precision)
{
  return writeGroup(resbuf(code, VxResPoint{vector.x, vector.y, 0.0}), precision);
}

Velt::ErrorStatus VxDbDxfFiler::writeItem(int code, const VxGeVector3d& vector, int precision)
{
  return writeGroup(resbuf(code, VxResPoint{vector.x, vector.y, vector.z}), precision);
}

Velt::ErrorStatus VxDbDxfFiler::writeItem(int code, const VxDbObjectId& id)
{
  // A handle has a meaning only inside its own drawing, so a reference into another one is written
  // as a null handle.
  const bool foreign = database() && id.database() != database();
  return writeItem(code, foreign ? VxDbHandle() : id.handle());
}

Velt::ErrorStatus VxDbDxfFiler::writeItem(int code, const VxDbHandle& handle)
{
  return writeGroup(resbuf(code, VxResHandle{handle}), -1);
}

Velt::ErrorStatus VxDbDxfFiler::writeBChunk(int code, const vds_binary& chunk)
{
  // Empty chunks are allowed, and only those may come without a pointer.
  if (chunk.length < 0 || chunk.length > kLongestChunk || (chunk.length > 0 && !chunk.bytes))
    return setError(Velt::SizeOutOfRange, L"A chunk of group %d has 0 to %d bytes", code, kLongestChunk);
  return writeGroup(resbuf(code, VxResBytes(chunk.bytes, chunk.bytes + chunk.length)), -1);
}

// --- single values

namespace {
// Reads the value of the group with this code as a T. Velt::WrongKind if it has another type.
template<class T>
Velt::ErrorStatus readAs(VxDbDxfFiler* filer, int code, T& value)
{
  resbuf item;
  if (const auto status = VxDbDxfUtils::readResBuf(filer, code, item))
    return status;
  // By now the group has been consumed, so unlike a foreign code a wrong type cannot simply be
  // tried again. The value is left unchanged.
  const T* found = item.get<T>();
  if (!found)
    return Velt::WrongKind;
  value = *found;
  return Velt::Ok;
}
}   // namespace

Velt::ErrorStatus VxDbDxfUtils::readResBuf(VxDbDxfFiler* filer, int code, resbuf& item)
{
  if (!filer)
    return Velt::InvalidInput;
  if (const auto status = filer->readItem(&item))
    return status;
  if (item.type == code)
    return Velt::Ok;
  // Pushed back so that the caller can try another code, which is how optional groups are read.
  filer->pushBackItem();
  return Velt::ForeignGroup;
}

Velt::ErrorStatus VxDbDxfUtils::readInt(VxDbDxfFiler* filer, Int32& value, int code)
{
  return readAs(filer, code, value);
}

Velt::ErrorStatus VxDbDxfUtils::readInt16(VxDbDxfFiler* filer, Int16& value, int code)
{
  return readAs(filer, code, value);
}

Velt::ErrorStatus VxDbDxfUtils::readBool(VxDbDxfFiler* filer, bool& value, int code)
{
  // Booleans travel as Int16, just as writeInteger() stores them.
  Int16 number = 0;
  const auto status = readAs(filer, code, number);
  if (!status)
    value = number != 0;
  return status;
}

Velt::ErrorStatus VxDbDxfUtils::readDouble(VxDbDxfFiler* filer, double& value, int code)
{
  return readAs(filer, code, value);
}

Velt::ErrorStatus VxDbDxfUtils::readString(VxDbDxfFiler* filer, VxString& value, int code)
{
  return readAs(filer, code, value);
}

Velt::ErrorStatus VxDbDxfUtils::readObjectId(VxDbDxfFiler* filer, VxDbObjectId& value, int code)
{
  resbuf item;
  const auto status = readResBuf(filer, code, item);
  // A group without a handle is no error here; it gives a null id.
  if (!status)
    value = filer->objectId(item);
  return status;
}

Velt::ErrorStatus VxDbDxfUtils::readPoint(VxDbDxfFiler* filer, VxGePoint2d& value, int code)
{
  VxResPoint point{};
  const auto status = readAs(filer, code, point);
  // The third coordinate is dropped.
  if (!status)
    value = VxGePoint2d(point[0], point[1]);
  return status;
}

Velt::ErrorStatus VxDbDxfUtils::readPoint(VxDbDxfFiler* filer, VxGePoint3d& value, int code)
{
  VxResPoint point{};
  const auto status = readAs(filer, code, point);
  if (!status)
    value = VxGePoint3d(point[0], point[1], point[2]);
  return status;
}

Velt::ErrorStatus VxDbDxfUtils::readVector(VxDbDxfFiler* filer, VxGeVector3d& value, int code)
{
  VxGePoint3d point;
  const auto status = readPoint(filer, point, code);
  if (!status)
    value = point.asVector();
  return status;
}

// Joins successive groups of one code, the counterpart of writeChunks(). No such group at all
// gives an empty result and Ok.
Velt::ErrorStatus VxDbDxfUtils::readChunks(VxDbDxfFiler* filer, std::vector<UInt8>& bytes, int code)
{
  bytes.clear();
  resbuf item;
  Velt::ErrorStatus status = Velt::Ok;
  while (!(status = readResBuf(filer, code, item)))
  {
    const auto* chunk = item.get<VxResBytes>();
    if (!chunk)
      return Velt::WrongKind;
    bytes.insert(bytes.end(), chunk->begin(), chunk->end());
  }
  // The end of the object or a group with another code is how the series normally stops;
  // readResBuf() has pushed that group back.
  return status == Velt::EndOfObject || status == Velt::ForeignGroup ? Velt::Ok : status;
}

Velt::ErrorStatus VxDbDxfUtils::writeChunks(VxDbDxfFiler* filer, const std::vector<UInt8>& bytes, int code)
{
  if (!filer)
    return Velt::InvalidInput;
  // 300 bytes go out as chunks of 127, 127 and 46; an empty array writes no group.
  for (size_t at = 0; at < bytes.size(); at += kLongestChunk)
  {
    const size_t count = std::min<size_t>(kLongestChunk, bytes.size() - at);
    filer->writeBChunk(code, {int(count), reinterpret_cast<const char*>(bytes.data()) + at});
  }
  // The single results are not looked at, because the filer keeps its first error and it comes out
  // here.
  return filer->filerStatus();
}

// --- chains of values

namespace {
Velt::ErrorStatus currentVersion(VxDb::VxDbDwgVersion& version, int& maintenance)
{
  // A chain in memory has no version of its own, so both chain filers report the current one.
  version = VxDb::kCurrentDwgVersion;
  maintenance = VxDb::kCurrentMaintenanceVersion;
  return Velt::Ok;
}
}   // namespace

VxLyDxfOutFiler::~VxLyDxfOutFiler()
{
  // Frees whatever getResbuf() has not handed over.
  vxutRelRb(m_head);
}

Velt::ErrorStatus VxLyDxfOutFiler::dwgVersion(VxDb::VxDbDwgVersion& version, int& maintenance) const
{
  return currentVersion(version, maintenance);
}

resbuf* VxLyDxfOutFiler::getResbuf()
{
  // The caller now owns the chain, and with both pointers cleared the next item begins a new one.
  m_tail = nullptr;
  return std::exchange(m_head, nullptr);
}

// Ignores the precision, as values are stored as they are and not turned into text.
Velt::ErrorStatus VxLyDxfOutFiler::put(const resbuf& item, int)
{
  // Copies code and value but not the link, so the new item is the end of the chain.
  auto* added = new resbuf(item.type, item.value);
  (m_tail ? m_tail->next : m_head) = added;
  m_tail = added;
  return Velt::Ok;
}

Velt::ErrorStatus VxLyDxfInFiler::dwgVersion(VxDb::VxDbDwgVersion& version, int& maintenance) const
{
  return currentVersion(version, maintenance);
}

Velt::ErrorStatus VxLyDxfInFiler::next(resbuf& item)
{
  if (!m_next)
    return Velt::EndOfObject;
  item.type = m_next->type;
  item.value = m_next->value;
  // The chain is walked and not changed, so it must stay alive while the filer reads from it.
  m_next = m_next->next;
  return Velt::Ok;
}
