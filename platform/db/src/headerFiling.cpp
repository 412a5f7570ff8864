/*
 * Turns the settings of a drawing into a list of named, typed values and back, and files that list
 * as DWG or DXF. visitAll() supplies the settings to both vxdbHeaderOf() and vxdbApplyHeader(), so
 * one set of names serves both directions. A value carries its type as the index of its
 * alternative in DWG and as a group code in DXF, and makeValue() must set that alternative before
 * a reader can fill it.
 */
#include "headerFiling.h"

#include "dbDatabase.h"
#include "dbDxf.h"

namespace {
// An entry finds its setting by these names when a header is applied, so a renamed one would no
// longer match entries stored before.
template<class Visitor>
void visitKnownObjects(VxDbDatabase::KnownObjects& known, Visitor&& visitor)
{
  visitor(L"namedObjects", known.namedObjects);
  visitor(L"blocks", known.blocks);
  visitor(L"layers", known.layers);
  visitor(L"linetypes", known.linetypes);
  visitor(L"applications", known.applications);
  visitor(L"materials", known.materials);
  visitor(L"visualStyles", known.visualStyles);
  visitor(L"plotStyles", known.plotStyles);
  visitor(L"groups", known.groups);
  visitor(L"modelSpace", known.modelSpace);
  visitor(L"paperSpace", known.paperSpace);
  // Leave out the xref block: which drawing shows this one as a reference is not part of the file.
}

template<class Visitor>
void visitAll(VxDbDatabase& database, Visitor&& visitor)
{
  database.header()->visitValues(visitor);
  visitKnownObjects(database.knownObjects(), visitor);
}

// The group codes for the alternatives of HeaderEntry::Value, in the same order.
constexpr int kGroupCodes[] = {290, 70, 71, 40, 10, 11, 330, 62, 5};
// Checks the number of codes, not their order. The codes must differ, because DXF reading finds
// the type by its code, and the order of the alternatives must last, because DWG stores the index.
static_assert(std::size(kGroupCodes) == std::variant_size_v<HeaderEntry::Value>);
constexpr int kNameCode = 9;

// The setting with the next free handle. It is saved so that a new object never gets the handle of a lost one, to which
// something may still refer.
const wchar_t* kNextHandleName = L"nextHandle";

struct DwgWriter
{
  VxDbDwgFiler& filer;
  void operator()(bool v) const { filer.writeBool(v); }
  void operator()(Int16 v) const { filer.writeInt16(v); }
  void operator()(UInt16 v) const { filer.writeUInt16(v); }
  void operator()(double v) const { filer.writeDouble(v); }
  void operator()(const VxGePoint3d& v) const { filer.writePoint3d(v); }
  void operator()(const VxGeVector3d& v) const { filer.writeVector3d(v); }
  void operator()(const VxDbObjectId& v) const { filer.writeSoftPointerId(v); }
  void operator()(const VxCmColor& v) const { v.dwgOut(&filer); }
  void operator()(const VxDbHandle& v) const { filer.writeUInt64(v); }
};

// Each overload must read what DwgWriter writes for the same type; a handle, for example, travels
// as a UInt64.
struct DwgReader
{
  VxDbDwgFiler& filer;
  void operator()(bool& v) const { filer.readBool(v); }
  void operator()(Int16& v) const { filer.readInt16(v); }
  void operator()(UInt16& v) const { filer.readUInt16(v); }
  void operator()(double& v) const { filer.readDouble(v); }
  void operator()(VxGePoint3d& v) const { filer.readPoint3d(v); }
  void operator()(VxGeVector3d& v) const { filer.readVector3d(v); }
  void operator()(VxDbObjectId& v) const { filer.readSoftPointerId(v); }
  void operator()(VxCmColor& v) const { v.dwgIn(&filer); }
  void operator()(VxDbHandle& v) const
  {
    UInt64 number = 0;
    filer.readUInt64(number);
    v = number;
  }
};

struct DxfWriter
{
  VxDbDxfFiler& filer;
  int code;
  template<class T>
  void operator()(const T& v) const
  {
    filer.writeItem(code, v);
  }
  void operator()(const VxCmColor& v) const { v.dxfOut(&filer, 0); }
};

struct DxfReader
{
  VxDbDxfFiler& filer;
  int code;
  Velt::ErrorStatus operator()(bool& v) const { return VxDbDxfUtils::readBool(&filer, v, code); }
  Velt::ErrorStatus operator()(Int16& v) const { return VxDbDxfUtils::readInt16(&filer, v, code); }
  Velt::ErrorStatus operator()(UInt16& v) const
  {
    // The 16 bits are read as a signed number and then taken as unsigned: -25536 becomes 40000.
    Int16 bits = 0;
    const auto status = VxDbDxfUtils::readInt16(&filer, bits, code);
    v = UInt16(bits);
    return status;
  }
  Velt::ErrorStatus operator()(double& v) const { return VxDbDxfUtils::readDouble(&filer, v, code); }
  Velt::ErrorStatus operator()(VxGePoint3d& v) const { return VxDbDxfUtils::readPoint(&filer, v, code); }
  Velt::ErrorStatus operator()(VxGeVector3d& v) const { return VxDbDxfUtils::readVector(&filer, v, code); }
  Velt::ErrorStatus operator()(VxDbObjectId& v) const { return VxDbDxfUtils::readObjectId(&filer, v, code); }
  Velt::ErrorStatus operator()(VxCmColor& v) const
  {
    resbuf index;
    filer.readItem(&index);
    return v.dxfIn(&filer, 0);
  }
  Velt::ErrorStatus operator()(VxDbHandle& v) const
  {
    resbuf item;
    const auto status = VxDbDxfUtils::readResBuf(&filer, code, item);
    const auto* handle = item.get<VxResHandle>();
    v = handle ? handle->number : 0;
    return status;
  }
};

// Sets the value to the default of the alternative with this number. False for a number, perhaps from a damaged file,
// that has none.
template<size_t... I>
bool makeValue(size_t index, HeaderEntry::Value& value, std::index_sequence<I...>)
{
  // Tries the alternatives in turn and stops at the match. Index 3 sets the fourth one; 9 matches
  // none of the nine and gives false.
  return ((index == I && (value.emplace<I>(), true)) || ...);
}
bool makeValue(size_t index, HeaderEntry::Value& value)
{
  return makeValue(index, value, std::make_index_sequence<std::variant_size_v<HeaderEntry::Value>>());
}
}   // namespace

HeaderEntries vxdbHeaderOf(VxDbDatabase& database)
{
  HeaderEntries entries;
  visitAll(database, [&](const wchar_t* name, const auto& value) { entries.push_back({name, value}); });
  // The next handle is kept in the handle table, so visitAll() does not supply it.
  entries.push_back({kNextHandleName, database.handleTable().nextHandle()});
  return entries;
}

HeaderEntries vxdbApplyHeader(VxDbDatabase& database, const HeaderEntries& entries)
{
  HeaderEntries others;
  for (const HeaderEntry& entry : entries)
  {
    const auto* nextHandle = std::get_if<VxDbHandle>(&entry.value);
    bool isKnown = nextHandle && entry.name == kNextHandleName;
    // A number above half of the range is ignored, but the entry still counts as known and is not
    // returned.
    if (isKnown && *nextHandle <= UINT64_MAX / 2)
      database.handleTable().reserveHandles(*nextHandle);
    visitAll(database, [&](const wchar_t* name, auto& value) {
      if (entry.name != name)
        return;
      // The name alone makes an entry known here. If its type differs, the setting keeps its value
      // and the entry is dropped.
      isKnown = true;
      if (const auto* read = std::get_if<std::decay_t<decltype(value)>>(&entry.value))
        value = *read;
    });
    if (!isKnown)
      others.push_back(entry);
  }
  return others;
}

void vxdbHeaderOut(VxDbDwgFiler& filer, const HeaderEntries& entries)
{
  for (const HeaderEntry& entry : entries)
  {
    filer.writeString(entry.name);
    filer.writeUInt8(UInt8(entry.value.index()));
    std::visit(DwgWriter{filer}, entry.value);
  }
}

HeaderEntries vxdbHeaderIn(VxDbDwgFiler& filer)
{
  HeaderEntries entries;
  for (;;)
  {
    HeaderEntry entry;
    UInt8 type = 0;
    filer.readString(entry.name);
    // Without a known type the length of the value is unknown too, so reading stops and keeps the
    // entries so far. No count is stored, so the end of the data is also noticed here, by the
    // failed read.
    if (filer.readUInt8(type) || !makeValue(type, entry.value))
      return entries;
    std::visit([&](auto& value) { DwgReader{filer}(value); }, entry.value);
    if (filer.filerStatus())
      return entries;
    entries.push_back(std::move(entry));
  }
}

void vxdbHeaderOut(VxDbDxfFiler& filer, const HeaderEntries& entries)
{
  for (const HeaderEntry& entry : entries)
  {
    // A setting takes a name and a value: group 9 with $nextHandle, then group 5 with the handle.
    filer.writeItem(kNameCode, VxString(L"$").append(entry.name));
    std::visit(DxfWriter{filer, kGroupCodes[entry.value.index()]}, entry.value);
  }
}

HeaderEntries vxdbHeaderIn(VxDbDxfFiler& filer)
{
  HeaderEntries entries;
  resbuf item;
  VxString name;
  while (!filer.readItem(&item))
  {
    if (item.type == kNameCode)
    {
      const VxString& text = *item.get<VxString>();
      // A text without the dollar sign leaves the name empty, so the value after it is skipped.
      name = text.length() > 0 && text[0] == L'$' ? VxString(text.c_str() + 1) : VxString();
      continue;
    }
    // A code that is not in the table gives index 9, which makeValue() refuses.
    const size_t type =
      size_t(std::find(std::begin(kGroupCodes), std::end(kGroupCodes), item.type) - std::begin(kGroupCodes));
    HeaderEntry entry;
    // A name serves for one value; it is cleared so that further groups before the next name are
    // skipped.
    entry.name = std::move(name);
    name.setEmpty();
    if (entry.name.isEmpty() || !makeValue(type, entry.value))
      continue;   // of a type that this release does not know
    // The item goes back because DxfReader reads it again itself. A value that fails is dropped,
    // and reading goes on.
    filer.pushBackItem();
    if (!std::visit([&](auto& value) { return DxfReader{filer, item.type}(value); }, entry.value))
      entries.push_back(std::move(entry));
  }
  return entries;
}
