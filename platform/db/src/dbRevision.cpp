/*
 * Holds a flag and a GUID for an object, changes them with undo, and files them. Changes pass
 * through change, which records the old values first, while the reading functions set the members
 * directly. A living VxDbRevisionGuidDisabler stops enable and generateDifferent, but not undo or
 * filing.
 */
#include "dbRevision.h"

#include "dbDxf.h"
#include "dbImpObject.h"

#include <cwchar>

namespace {
constexpr int kEnabledCode = 290;
constexpr int kGuidCode = 1;

// A count instead of a flag, so that disablers can be nested: when one of two ends, 1 is left and
// changes stay off.
int disablers = 0;

// Returns a zero GUID unless all 11 numbers are found. In {00000001-0002-0003-0405-060708090A0B}
// the last two parts fill data4 with 4 to 11.
GUID parse(const wchar_t* text)
{
  unsigned data1 = 0, data2 = 0, data3 = 0, bytes[8] = {};
  if (swscanf(text, L"{%8x-%4x-%4x-%2x%2x-%2x%2x%2x%2x%2x%2x}", &data1, &data2, &data3, &bytes[0], &bytes[1], &bytes[2],
              &bytes[3], &bytes[4], &bytes[5], &bytes[6], &bytes[7]) != 11)
    return GUID{};
  GUID guid{data1, UInt16(data2), UInt16(data3), {}};
  for (int i = 0; i < 8; ++i)
    guid.data4[i] = UInt8(bytes[i]);
  return guid;
}

Velt::ErrorStatus write(VxDbDwgFiler* filer, bool enabled, const GUID& guid)
{
  static_assert(sizeof(GUID) == 16, "filed as it stands");
  filer->writeBool(enabled);
  return filer->writeBytes(&guid, sizeof guid);
}

Velt::ErrorStatus read(VxDbDwgFiler* filer, bool& enabled, GUID& guid)
{
  filer->readBool(enabled);
  return filer->readBytes(&guid, sizeof guid);
}
}   // namespace

void VxDbRevisionGuid::enable(VxDbObject* object, bool on)
{
  setGuid(object, on, m_guid);
}

void VxDbRevisionGuid::generateDifferent(VxDbObject* object)
{
  if (m_enabled)
    setGuid(object, true, Guids::create());
}

void VxDbRevisionGuid::setGuid(VxDbObject* object, bool on, const GUID& guid)
{
  if (!VxDbRevisionGuidDisabler::isDisabled())
    change(object, on, guid);
}

void VxDbRevisionGuid::change(VxDbObject* object, bool on, const GUID& guid)
{
  // Equal values leave no undo record and need no write access.
  if (m_enabled == on && m_guid == guid)
    return;
  if (VxDbImpObject* imp = object ? object->imp() : nullptr)
  {
    // Automatic undo is off, because the old values are recorded right below.
    imp->assertWriteEnabled(false, true);
    if (VxDbDwgFiler* filer = imp->undoFiler())
    {
      filer->writeAddress(object->isA());
      filer->writeInt16(kUndoCode);
      write(filer, m_enabled, m_guid);
    }
  }
  // Must come after the undo record, which needs the old values.
  m_enabled = on;
  m_guid = guid;
}

// Reads the two values alone, so the class and the code must already have been read. It calls
// change directly, so undo works while a disabler lives.
Velt::ErrorStatus VxDbRevisionGuid::applyPartialUndo(VxDbObject* object, VxDbDwgFiler* filer)
{
  bool on = false;
  GUID guid;
  const Velt::ErrorStatus status = read(filer, on, guid);
  if (status == Velt::Ok)
    change(object, on, guid);
  return status;
}

Velt::ErrorStatus VxDbRevisionGuid::dwgOutFields(VxDbDwgFiler* filer) const
{
  return write(filer, m_enabled, m_guid);
}

Velt::ErrorStatus VxDbRevisionGuid::dwgInFields(VxDbDwgFiler* filer)
{
  return read(filer, m_enabled, m_guid);
}

Velt::ErrorStatus VxDbRevisionGuid::dxfOutFields(VxDbDxfFiler* filer) const
{
  filer->writeBool(kEnabledCode, m_enabled);
  return filer->writeItem(kGuidCode, Guids::toString(m_guid));
}

Velt::ErrorStatus VxDbRevisionGuid::dxfInFields(VxDbDxfFiler* filer)
{
  // Older data have neither group.
  VxString text;
  // If either group is missing, m_guid keeps its value.
  if (VxDbDxfUtils::readBool(filer, m_enabled, kEnabledCode) == Velt::Ok &&
      VxDbDxfUtils::readString(filer, text, kGuidCode) == Velt::Ok)
    m_guid = parse(text);
  return filer->filerStatus();
}

VxDbRevisionGuidDisabler::VxDbRevisionGuidDisabler(bool disable) : m_disable(disable)
{
  // Adds 0 or 1, and the destructor subtracts the same.
  disablers += m_disable;
}

VxDbRevisionGuidDisabler::~VxDbRevisionGuidDisabler()
{
  disablers -= m_disable;
}

bool VxDbRevisionGuidDisabler::isDisabled()
{
  return disablers > 0;
}
