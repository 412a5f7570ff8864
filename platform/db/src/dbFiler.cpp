#include "dbFiler.h"

#include "vxHeap.h"
#include "vxText.h"

#include <algorithm>

VXDB_DEFINE_CLASS(VxDbDwgFiler)

static_assert(__BYTE_ORDER__ == __ORDER_LITTLE_ENDIAN__, "values are filed as they lie in memory");

void VxDbDwgFiler::setFilerStatus(Velt::ErrorStatus status)
{
  if (!m_status)
    m_status = status;
}

Velt::ErrorStatus VxDbDwgFiler::writeDoubles(std::initializer_list<double> values)
{
  return writeBytes(values.begin(), static_cast<UInt32>(values.size() * sizeof(double)));
}

Velt::ErrorStatus VxDbDwgFiler::readDoubles(std::initializer_list<double*> values)
{
  for (double* value : values)
    readDouble(*value);
  return m_status;
}

Velt::ErrorStatus VxDbDwgFiler::readBool(bool& v)
{
  UInt8 byte = 0;
  const auto status = readValue(byte);
  v = byte != 0;
  return status;
}

Velt::ErrorStatus VxDbDwgFiler::writeString(const wchar_t* text)
{
  const std::u16string units = vxToUtf16(text ? text : L"");
  if (units.size() > UINT32_MAX / sizeof(char16_t))
    setFilerStatus(Velt::SizeOutOfRange);
  writeUInt32(static_cast<UInt32>(units.size()));
  return writeBytes(units.data(), static_cast<UInt32>(units.size() * sizeof(char16_t)));
}

Velt::ErrorStatus VxDbDwgFiler::readString(VxString& text)
{
  text.setEmpty();
  UInt32 count = 0;
  if (const auto status = readUInt32(count))
    return status;
  if (count > remaining() / sizeof(char16_t))
  {
    setFilerStatus(Velt::BadRecord);
    return m_status;
  }
  std::u16string units(count, u'\0');
  const auto status = readBytes(units.data(), static_cast<UInt32>(count * sizeof(char16_t)));
  if (!status)
    text = vxFromUtf16(units.data(), units.size());
  return status;
}

Velt::ErrorStatus VxDbDwgFiler::readString(wchar_t** text)
{
  if (!text)
    return Velt::NullOutput;
  *text = nullptr;
  VxString read;
  const auto status = readString(read);
  if (!status)
    *text = vxutNewString(read);
  return status;
}
