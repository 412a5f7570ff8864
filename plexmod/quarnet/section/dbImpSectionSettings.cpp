// Defaults of a section's settings, its records, and how they are filed.

#include "dbImpSectionSettings.h"

#include "dbDatabase.h"
#include "dbSymbolTables.h"
#include "hostHelpers.h"
#include "sectionStyles.h"
#include "sectionableKinds.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

using Imp = VxDbImpSectionSettings;
using Settings = VxDbSectionSettings;

// Groups of properties. Only geometry that is added to the drawing has a layer and a plot style.
constexpr UInt32 kLines = Imp::kColor | Imp::kLinetype | Imp::kLinetypeScale | Imp::kLineWeight;
constexpr UInt32 kDrawnLines = kLines | Imp::kLayer | Imp::kPlotStyleName;
// Used by the intersection fills only; no other row of the table below has hatch properties.
constexpr UInt32 kHatch =
  Imp::kHatchVisibility | Imp::kHatchPattern | Imp::kHatchAngle | Imp::kHatchScale | Imp::kHatchSpacing;

// The properties that a kind of geometry has, and their defaults.
struct PairRow
{
  // Type and geometry together are the key of a row; findPair returns the first match, so a pair
  // must not be listed twice.
  Settings::SectionType type;
  Settings::Geometry geometry;
  // Bits of Property: what may be read and set for this pair. The next field holds bits of Flag,
  // the state a new record starts with.
  UInt32 properties;
  UInt32 flags;
  UInt16 color;
  bool isDashed = false;
  int transparency = 0;   // in percent, of faces and edges
};
constexpr UInt16 kByLayer = 256, kRed = 1, kGrey = 8;

// A pair without a row supports nothing. A row without kVisibility has no switch for it: for the
// background lines of a 3D section, flag() returns false when asked for visibility, and setFlag()
// refuses.
const PairRow kPairRows[] = {
  {Settings::kLiveSection, Settings::kIntersectionBoundary, kLines, 0, kGrey},
  {Settings::kLiveSection, Settings::kIntersectionFill, Imp::kVisibility | kLines | Imp::kFaceTransparency | kHatch,
   Imp::kVisible | Imp::kHatched, kGrey},
  {Settings::kLiveSection, Settings::kForegroundLines,
   Imp::kVisibility | kLines | Imp::kFaceTransparency | Imp::kEdgeTransparency, 0, kRed, true, 50},
  {Settings::k2dSection, Settings::kIntersectionBoundary, kDrawnLines | Imp::kDivisionLines, Imp::kDivided, kByLayer},
  {Settings::k2dSection, Settings::kIntersectionFill, Imp::kVisibility | kDrawnLines | kHatch,
   Imp::kVisible | Imp::kHatched, kGrey},
  {Settings::k2dSection, Settings::kBackgroundLines, Imp::kVisibility | kDrawnLines | Imp::kHiddenLine,
   Imp::kVisible | Imp::kHidden, kByLayer},
  {Settings::k2dSection, Settings::kForegroundLines, Imp::kVisibility | kDrawnLines | Imp::kHiddenLine, Imp::kHidden,
   kRed, true},
  {Settings::k2dSection, Settings::kCurveTangencyLines, Imp::kVisibility | kDrawnLines, Imp::kVisible, kRed, true},
  {Settings::k3dSection, Settings::kIntersectionBoundary, Imp::kVisibility | kDrawnLines, Imp::kVisible, kByLayer},
  {Settings::k3dSection, Settings::kIntersectionFill, Imp::kVisibility | kDrawnLines | kHatch,
   Imp::kVisible | Imp::kHatched, kGrey},
  {Settings::k3dSection, Settings::kBackgroundLines, kDrawnLines, 0, kByLayer},
  {Settings::k3dSection, Settings::kForegroundLines, Imp::kVisibility | kDrawnLines, 0, kRed, true},
};

// Takes plain integers because types and geometries read from a drawing may be unknown values;
// those give null.
const PairRow* findPair(Int32 type, Int32 geometry)
{
  for (const PairRow& row : kPairRows)
    if (row.type == type && row.geometry == geometry)
      return &row;
  return nullptr;
}

}   // namespace

bool VxDbImpSectionSettings::isSectionType(Int32 type)
{
  return type == Settings::kLiveSection || type == Settings::k2dSection || type == Settings::k3dSection;
}

UInt32 VxDbImpSectionSettings::supportedPropertyMask(Int32 type, Int32 geometry)
{
  const PairRow* const row = findPair(type, geometry);
  // With a mask of 0, each property test fails, so unknown pairs are refused without a check of
  // their own.
  return row ? row->properties : 0;
}

void VxDbImpSectionSettings::setGeometrySettingsDefaults(GeometrySettings& record, Int32 type, Int32 geometry)
{
  // The record may have been used before, by reset() or as the buffer of geometrySettings(), so
  // its former values must go first.
  record = GeometrySettings();
  record.type = type;
  record.geometry = geometry;
  const PairRow* const row = findPair(type, geometry);
  // An unknown pair keeps its type and geometry and otherwise the plain values of the struct.
  if (!row)
    return;
  record.flags = row->flags;
  record.color.setColorIndex(row->color);
  // Live sections add no geometry to the drawing, so their records get no layer, and their line
  // weight is the default one instead of the layer's.
  const bool isShownOnly = type == Settings::kLiveSection;
  if (const VxDbSymbolUtilities::Services* const names = VxDbSymbolUtilities::servicesPtr106())
  {
    if (!isShownOnly)
      record.layer = names->layerZeroName();
    record.linetype = names->linetypeContinuousName();
  }
  // Must follow the assignment of the continuous linetype, which it overrides. It also applies
  // when the naming services are absent.
  if (row->isDashed)
    record.linetype = L"DASHED";
  record.lineWeight = isShownOnly ? VxDb::kLnWtByDefault : VxDb::kLnWtByLayer;
  constexpr int kByLayerName = 0, kByColorName = 9;
  // A record doesn't know its drawing, so the working one decides between the two plot style
  // names; without a working drawing it is the by-layer name.
  const VxDbDatabase* const drawing = workingDatabase();
  record.plotStyleName =
    vxdbGetReservedString(drawing && drawing->plotStyleMode() ? kByColorName : kByLayerName, false);
  // One column fills both values, even where the pair lacks these properties. Only the foreground
  // of live sections starts at 50; the other rows give 0.
  record.faceTransparency = record.edgeTransparency = row->transparency;
  // Fills start as a solid predefined pattern. The other kinds of geometry keep the user-defined
  // type and an empty pattern name.
  if (geometry == Settings::kIntersectionFill)
  {
    record.hatchType = VxDbHatch::kPreDefined;
    record.hatchName = L"SOLID";
  }
}

void VxDbImpSectionSettings::filterSources(VxDbObjectIdArray& ids)
{
  const SectionableKinds kinds;
  // Drops null and erased ids and objects of classes that can't be cut. An id whose class is not
  // known is kept, since nothing speaks against it. The order of the rest is preserved: of A, an
  // erased B, and C, there remain A and C, and the length is cut to 2.
  const auto kept = std::remove_if(ids.begin(), ids.end(), [&](const VxDbObjectId& id) {
    return !id.isValid() || id.isErased() || (id.objectClass() && !kinds.has(id.objectClass()));
  });
  ids.setLogicalLength(int(kept - ids.begin()));
}

// --- records

void VxDbImpSectionSettings::TypeSettings::reset()
{
  // Takes the default from a fresh struct, so that it is defined in one place. The type is left
  // alone, because it is the key under which this record is stored.
  generation = TypeSettings().generation;
  sources.removeAll();
  destinationBlock.setNull();
  destinationFile.setEmpty();
  // Existing geometry records are refilled in place, not removed, so pointers to them remain
  // valid.
  for (auto& [geometry, record] : geometries)
    setGeometrySettingsDefaults(record, type, geometry);
}

const Imp::TypeSettings& VxDbImpSectionSettings::findTypeSettings(Int32 type) const
{
  // Shared by all types without a record, and never destroyed, so the reference holds even during
  // shutdown. Its type field is k2dSection whatever type was asked for.
  static const TypeSettings& defaults = *new TypeSettings;
  const auto found = m_types.find(type);
  return found == m_types.end() ? defaults : found->second;
}

const Imp::GeometrySettings* VxDbImpSectionSettings::findGeometrySettings(Int32 type, Int32 geometry) const
{
  // A type without a record yields the shared empty one, so the lookup below finds nothing and
  // returns null without a special case.
  const TypeSettings& ofType = findTypeSettings(type);
  const auto found = ofType.geometries.find(geometry);
  return found == ofType.geometries.end() ? nullptr : &found->second;
}

const Imp::GeometrySettings& VxDbImpSectionSettings::geometrySettings(Int32 type, Int32 geometry) const
{
  // Refilled on each miss, so the defaults follow the current working drawing. Looking something
  // up here creates no record, which lets it work on a section opened for reading.
  thread_local GeometrySettings defaults;
  if (const GeometrySettings* const record = findGeometrySettings(type, geometry))
    return *record;
  setGeometrySettingsDefaults(defaults, type, geometry);
  return defaults;
}

// An unknown type or a failed upgrade still returns Ok with a null `out`; callers have to test the
// pointer, not the status.
ErrorStatus VxDbImpSectionSettings::getOrCreateTypeSettings(Int32 type, TypeSettings*& out)
{
  out = nullptr;
  const auto found = m_types.find(type);
  if (found != m_types.end())
  {
    // An existing record is handed out without asking for write access. Callers that change it see
    // to that first, as recordToChange does.
    out = &found->second;
    return Velt::Ok;
  }
  if (!isSectionType(type))
    return Velt::Ok;
  // Adding a record needs write access. An object open for reading is upgraded for just this step
  // and downgraded again below, so the caller finds it in the mode it had.
  const bool isUpgraded = !self()->isWriteEnabled();
  if (isUpgraded && upgradeOpen())
    return Velt::Ok;
  assertWriteEnabled();
  // Nodes of a std::map don't move, so the pointer stays valid when further types are added.
  out = &m_types[type];
  out->type = type;
  if (isUpgraded)
    downgradeOpen();
  return Velt::Ok;
}

ErrorStatus VxDbImpSectionSettings::getOrCreateGeometrySettings(Int32 type, Int32 geometry, GeometrySettings*& out)
{
  out = nullptr;
  TypeSettings* ofType = nullptr;
  getOrCreateTypeSettings(type, ofType);
  // Here the null pointer becomes an error, unlike in getOrCreateTypeSettings.
  if (!ofType)
    return Velt::NoObject;
  // One lookup either finds the record or inserts an empty one. Defaults are filled in only for a
  // new record; otherwise they would overwrite values already set.
  const auto [place, isNew] = ofType->geometries.try_emplace(geometry);
  out = &place->second;
  if (isNew)
    setGeometrySettingsDefaults(*out, type, geometry);
  return Velt::Ok;
}

void VxDbImpSectionSettings::beginChangeIfWriteEnabled()
{
  if (self()->isWriteEnabled())
    assertWriteEnabled();
}

ErrorStatus VxDbImpSectionSettings::recordToChange(Int32 type, Int32 geometry, Property property,
                                                   GeometrySettings*& record)
{
  // Comes before any record is created or altered, because the old state has to be noted for undo
  // first.
  assertWriteEnabled();
  // The mask is tested before the record is fetched, so a refused property leaves no record
  // behind. Setting a layer for a live section, for example, gives InvalidInput, as kLines lacks
  // kLayer.
  return supportedPropertyMask(type, geometry) & property ? getOrCreateGeometrySettings(type, geometry, record)
                                                          : Velt::InvalidInput;
}

bool VxDbImpSectionSettings::flag(Int32 type, Int32 geometry, Property property, Flag flag) const
{
  // The property says whether this geometry has such a switch at all, the flag how it stands. With
  // no record the default counts: the fill of a 2D section is visible.
  return supportedPropertyMask(type, geometry) & property && geometrySettings(type, geometry).flags & flag;
}

ErrorStatus VxDbImpSectionSettings::setFlag(Int32 type, Int32 geometry, Property property, Flag flag, bool on)
{
  GeometrySettings* record = nullptr;
  const ErrorStatus status = recordToChange(type, geometry, property, record);
  // Other flags are preserved: from kVisible | kHatched, which is 5, switching off kHatched (4)
  // leaves 1.
  if (!status)
    record->flags = on ? record->flags | flag : record->flags & ~flag;
  return status;
}

ErrorStatus VxDbImpSectionSettings::setText(Int32 type, Int32 geometry, Property property,
                                            VxString GeometrySettings::*field, const wchar_t* text)
{
  // Refused before write access is asserted. An empty text is not null and is accepted.
  if (!text)
    return Velt::InvalidInput;
  return set(type, geometry, property, field, VxString(text));   // the text may be one of this object's own
}

// Also updates the visual styles in which the live section is shown.
ErrorStatus VxDbImpSectionSettings::setTransparency(Int32 type, Int32 geometry, Property property,
                                                    int GeometrySettings::*field, int percent)
{
  if (percent < 0 || percent > 100)
    return Velt::InvalidInput;
  GeometrySettings* record = nullptr;
  if (const ErrorStatus status = recordToChange(type, geometry, property, record))
    return status;
  // Setting the same value again leaves the visual styles alone.
  if (record->*field == percent)
    return Velt::Ok;
  record->*field = percent;

  const bool isFace = property == kFaceTransparency;
  // One call changes one of the two values; the other is passed as unchanged so that the style
  // keeps it. A face transparency of 30 gives face 30 and edge kUnchangedTransparency.
  const int face = isFace ? percent : kUnchangedTransparency, edge = isFace ? kUnchangedTransparency : percent;
  // The section type needs no test here: only rows of live sections have transparency properties,
  // so recordToChange has already refused the others.
  if (geometry == Settings::kForegroundLines)
    setSectionVisualStyle(ownOrWorkingDatabase(this), kLiveForegroundStyle, face, edge);
  else if (geometry == Settings::kIntersectionFill && isFace)
    setSectionVisualStyle(ownOrWorkingDatabase(this), kLiveFillStyle, face, edge);
  return Velt::Ok;
}

// --- filing. Binary records have the fields in this order; tagged ones are read in any.

namespace {

// Written at the start of the class's data and looked for again by dxfInFields, so changing it
// would make existing tagged data unreadable.
constexpr wchar_t kClassName[] = L"VxDbSectionSettings";
constexpr int kTypeBegin = 1, kGeometryBegin = 2, kRecordEnd = 3;   // the groups that open and close a record

template<class Record>
void listRecords(VxDbFields& fields, int countCode, std::map<Int32, Record>& records, Int32 Record::*key)
{
  // The map is copied to an array because the list is filed by position, and reading fills the
  // array before any key is known.
  VxArray<Record> all;
  for (const auto& [ofKey, record] : records)
    all.append(record);
  fields.list(countCode, all, [&](Record& record) { record.listFields(fields); });
  if (!fields.isReading())
    return;
  // Records from before the reading must not survive, for instance when an undo brings back a
  // state with fewer of them. Each key comes from the record itself, so of two with the same key
  // the last one wins.
  records.clear();
  for (const Record& record : all)
    records[record.*key] = record;
}

}   // namespace

void VxDbImpSectionSettings::GeometrySettings::listFields(VxDbFields& fields)
{
  // Tagged data has all four in 16 bits.
  const auto number = [&](int code, auto& value) {
    // Values are converted to the width of the file, so the members can be enums or plain
    // integers.
    if (fields.dwgFiler())
      fields.valueAs<Int32>(code, value);
    else
      fields.valueAs<Int16>(code, value);
  };
  fields.marker(kGeometryBegin, L"SectionGeometrySettings");
  fields.value(90, type);
  fields.value(91, geometry);
  fields.value(92, flags);
  fields.trueColor(62, color);
  fields.value(8, layer);
  fields.value(6, linetype);
  fields.value(40, linetypeScale);
  fields.value(1, plotStyleName);
  number(370, lineWeight);
  fields.valueAs<Int16>(70, faceTransparency);
  fields.valueAs<Int16>(71, edgeTransparency);
  number(72, hatchType);
  fields.value(2, hatchName);
  fields.value(41, hatchAngle);
  fields.value(42, hatchScale);
  fields.value(43, hatchSpacing);
  fields.marker(kRecordEnd, L"SectionGeometrySettingsEnd");
}

void VxDbImpSectionSettings::TypeSettings::listFields(VxDbFields& fields)
{
  VxDbObjectIdArray written = sources;   // `sources` itself keeps erased objects, which an undo may restore
  // Undo data has to restore the exact list, while other filers get only objects that can still be
  // cut.
  if (fields.filerType() != VxDb::kUndoFiler)
    filterSources(written);
  fields.marker(kTypeBegin, L"SectionTypeSettings");
  fields.value(90, type);
  fields.value(91, generation);
  // When reading, the list goes straight into the member; the filtered copy serves writing only.
  fields.objects(92, 330, fields.isReading() ? sources : written);
  fields.value(331, destinationBlock);
  fields.value(1, destinationFile);
  listRecords(fields, 93, geometries, &GeometrySettings::geometry);
  fields.marker(kRecordEnd, L"SectionTypeSettingsEnd");
}

void VxDbImpSectionSettings::listFields(VxDbFields& fields)
{
  fields.beginClass(kClassName);
  // Nested lists follow: each type record files its own geometry records through the same helper.
  fields.value(90, m_currentType);
  listRecords(fields, 91, m_types, &TypeSettings::type);
}

void VxDbImpSectionSettings::TypeSettings::dxfIn(VxDbDxfFiler* filer)
{
  resbuf item;
  // Ends at the closing group or when the filer runs out. The counts 92 and 93 are skipped, as the
  // lists simply grow with each group that arrives.
  while (!filer->readItem(&item) && item.type != kRecordEnd)
    switch (item.type)
    {
    // An item without a value of the expected type leaves the default in place.
    case 90: type = item.get<Int32>() ? *item.get<Int32>() : type; break;
    case 91: generation = item.get<Int32>() ? *item.get<Int32>() : generation; break;
    case 1: destinationFile = item.get<VxString>() ? *item.get<VxString>() : destinationFile; break;
    case 331: destinationBlock = filer->objectId(item); break;
    case 330:
      if (const VxDbObjectId id = filer->objectId(item); !id.isNull())
        sources.append(id);
      break;
    // At this level code 2 opens a geometry record, but inside one it is the hatch name. The inner
    // loop therefore has to consume the whole record, including its closing group, which would
    // otherwise end this loop too early.
    case kGeometryBegin: {
      GeometrySettings record;
      // listFields is called once for each group, with a reader that holds just that group, so the
      // order of the groups doesn't matter.
      while (!filer->readItem(&item) && item.type != kRecordEnd)
        record.listFields(*VxDbFields::readerOfGroup(filer, item));
      geometries[record.geometry] = record;
      break;
    }
    }
}

ErrorStatus VxDbImpSectionSettings::dxfInFields(VxDbDxfFiler* filer)
{
  assertWriteEnabled();
  // Without this class's data there is nothing to read, and the filer's own status tells whether
  // that is an error.
  if (VxDbImpObject::dxfInFields(filer) || !filer->atSubclassData(kClassName))
    return filer->filerStatus();
  resbuf item;
  // Code 90 means the current type here; the 90 of a type record is consumed by its dxfIn. The
  // count in 91 is not needed.
  while (!filer->readItem(&item))
    if (item.type == 90 && item.get<Int32>())
      m_currentType = *item.get<Int32>();
    else if (item.type == kTypeBegin)
    {
      TypeSettings record;
      record.dxfIn(filer);
      m_types[record.type] = record;
    }
  return filer->filerStatus();
}
