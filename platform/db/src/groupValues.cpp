#include "groupValues.h"

#include "dbDxf.h"
#include "vxResbuf.h"

namespace {
constexpr int extendedDataCode = 1000;

// The place in VxResValue of the values of a type.
size_t storedAs(VxDbDxfType type)
{
  switch (type)
  {
  case VxDbDxfType::none:
  case VxDbDxfType::text: return VxResText - VxResNone;
  case VxDbDxfType::boolean:
  case VxDbDxfType::int16: return VxResInt16 - VxResNone;
  case VxDbDxfType::int32: return VxResInt32 - VxResNone;
  case VxDbDxfType::int64: return VxResInt64 - VxResNone;
  case VxDbDxfType::real: return VxResReal - VxResNone;
  case VxDbDxfType::point: return VxResPoint3d - VxResNone;
  case VxDbDxfType::chunk: return VxResBinary - VxResNone;
  default: return VxResHandleType - VxResNone;
  }
}

bool isKnown(const resbuf& item)
{
  return vxdbGroupCodeToType(item.type) != VxDbDxfType::none && vxdbFitsItsGroup(item);
}
}   // namespace

bool vxdbFitsItsGroup(const resbuf& item)
{
  return item.value.index() == storedAs(vxdbGroupCodeToType(item.type));
}

bool vxdbIsExtendedData(const resbuf& item)
{
  return item.type >= extendedDataCode && isKnown(item);
}

bool vxdbIsRecordData(const resbuf& item)
{
  return item.type > 0 && item.type != 5 && item.type != 100 && item.type < extendedDataCode && isKnown(item);
}
