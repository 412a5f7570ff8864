/*
 * Carries the enabled flag and GUID of a revision to and from a section of an object's extended
 * data. Writing drops the former section and appends a new one; reading parses the section,
 * removes it and sets the revision. Both copy the sections of other applications unchanged and
 * depend on the same order of fields.
 */
#include "revisionXData.h"

#include "dbDictionary.h"
#include "dbImpObject.h"
#include "dbResbuf.h"
#include "dbRevision.h"
#include "xdataCodes.h"

namespace {

constexpr const wchar_t* kApplication = L"VELT_OBJECT_CHANGE_GUID";

// In extended data, this is the enabled flag and then the GUID: its first number, its two short numbers and its eight
// bytes.
struct Revision
{
  bool enabled = false;
  GUID guid{};

  void write(VxResbufBuilder& out) const
  {
    out.add(XDataCode::Application, kApplication)
      .add(XDataCode::Int16, Int16(enabled))
      .add(XDataCode::Int32, Int32(guid.data1));
    // Extended data has signed numbers, so 0xFFFE is stored as -2. The cast in `read` turns it
    // back into 0xFFFE.
    out.add(XDataCode::Int16, Int16(guid.data2)).add(XDataCode::Int16, Int16(guid.data3));
    for (const UInt8 byte : guid.data4)
      out.add(XDataCode::Int16, Int16(byte));
  }

  // Reads all values. If any of them is missing, returns false and changes nothing.
  bool read(const resbuf* item)
  {
    Revision found;
    // Moves on before it looks at an item, so reading must start at the application item. A null
    // item, the end of the chain or a wrong type gives false, and the && operators below then skip
    // the remaining fields.
    const auto next = [&item](int code, auto& value, auto stored) {
      item = item ? item->next : nullptr;
      const auto* const number = item && item->type == code ? item->template get<decltype(stored)>() : nullptr;
      if (number)
        value = static_cast<std::remove_reference_t<decltype(value)>>(*number);
      return number != nullptr;
    };
    bool whole = next(XDataCode::Int16, found.enabled, Int16()) && next(XDataCode::Int32, found.guid.data1, Int32()) &&
                 next(XDataCode::Int16, found.guid.data2, Int16()) && next(XDataCode::Int16, found.guid.data3, Int16());
    for (UInt8& byte : found.guid.data4)
      whole = whole && next(XDataCode::Int16, byte, Int16());
    if (whole)
      *this = found;
    return whole;
  }
};

bool startsOurPart(const resbuf* item)
{
  return item->type == XDataCode::Application && *item->get<VxString>() == kApplication;
}

// Copies the extended data of all other applications.
void copyOthers(const resbuf* item, VxResbufBuilder& out)
{
  bool ours = false;
  for (; item; item = item->next)
  {
    // An application item begins a section that lasts until the next one. From A, 1, ours, 2, B, 3
    // this copies A, 1, B, 3.
    if (item->type == XDataCode::Application)
      ours = startsOurPart(item);
    if (!ours)
      out.addCopy(*item);
  }
}

}   // namespace

void ensureRevisionGuidRegAppTableEntry(VxDbDatabase* drawing)
{
  if (drawing)
    regAppName(drawing, kApplication);
}

void putRevisionIntoXData(VxDbImpObject& object, const VxDbRevisionGuid& revision)
{
  VxResbufBuilder chain;
  copyOthers(object.xData(), chain);
  // A disabled revision with a blank GUID gets no section, but the former one is still removed.
  if (revision.isEnabled() || !(revision.guid() == GUID{}))
  {
    ensureRevisionGuidRegAppTableEntry(object.database());
    Revision{revision.isEnabled(), revision.guid()}.write(chain);
  }
  object.replaceXData(chain.take());
}

void takeRevisionFromXData(VxDbImpObject& object, VxDbRevisionGuid& revision)
{
  const resbuf* item = object.xData();
  while (item && !startsOurPart(item))
    item = item->next;
  Revision found;
  // A missing section leaves `found` disabled and blank. An incomplete one does too, and stays in
  // the extended data.
  if (found.read(item))
  {
    VxResbufBuilder chain;
    copyOthers(object.xData(), chain);
    object.replaceXData(chain.take());
  }
  if (found.enabled && found.guid == GUID{})
    found.guid.data1 = 1;
  revision.setGuid(nullptr, found.enabled, found.guid);   // without notification and undo
}
