/*
 * Judges group codes and the values stored under them, by comparing the type that
 * vxdbGroupCodeToType() gives for a code with the alternative the value holds.
 */
#include "groupValues.h"

#include "dbDxf.h"
#include "vxResbuf.h"

namespace {
constexpr int kExtendedDataCode = 1000;

// Returns the index in VxResValue of the type that stores such values.
size_t storedAs(VxDbDxfType type)
{
  // The index is the distance from VxResNone, so the alternatives of the variant must keep the
  // order of these constants.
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

bool isKnown(int code)
{
  return vxdbGroupCodeToType(code) != VxDbDxfType::none;
}
}   // namespace

bool vxdbFitsItsGroup(const resbuf& item)
{
  return item.value.index() == storedAs(vxdbGroupCodeToType(item.type));
}

bool vxdbIsExtendedDataGroup(int code)
{
  return code >= kExtendedDataCode && isKnown(code);
}

bool vxdbIsRecordGroup(int code)
{
  // In DXF, 0 starts the next object, 5 holds a handle and 100 marks a subclass.
  return code > 0 && code != 5 && code != 100 && code < kExtendedDataCode && isKnown(code);
}
