/*
 * Checks the arguments of each settings call and passes it on to records in the implementation
 * object. A record for each section type holds what is cut and where the result goes; the look of
 * the result is looked up by section type and geometry together. Setters obtain their record with
 * a get-or-create call, so a record need not exist before the first write. Sources and
 * destinations are accepted only for the 2d and 3d types, while the live type has its own limits
 * on colour and linetype.
 */
#include "dbSectionSettings.h"

#include "dbBlockReference.h"
#include "dbImpSectionSettings.h"
#include "dbOpen.h"
#include "dbSymbolTables.h"

using Velt::ErrorStatus;
using Imp = VxDbImpSectionSettings;
using Settings = VxDbSectionSettings;
using Record = Imp::GeometrySettings;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbSectionSettings, VxDbImpSectionSettings)

namespace {

// The live section is only displayed: it has no source objects, and adds nothing to the drawing.
bool isGenerated(Int32 type)
{
  return type == Settings::k2dSection || type == Settings::k3dSection;
}

}   // namespace

ErrorStatus VxDbSectionSettings::reset()
{
  // Only records that exist already are reset, and none is created. The current type goes back to
  // k2dSection, which the overload for one type leaves alone.
  imp()->beginChangeIfWriteEnabled();
  imp()->m_currentType = k2dSection;
  for (auto& [type, record] : imp()->m_types)
    record.reset();
  return Velt::Ok;
}

ErrorStatus VxDbSectionSettings::reset(SectionType type)
{
  if (!Imp::isSectionType(type))
    return Velt::InvalidInput;
  imp()->beginChangeIfWriteEnabled();
  // Stays null if no record can be had. The pointer is tested below instead of the returned
  // status.
  Imp::TypeSettings* record = nullptr;
  imp()->getOrCreateTypeSettings(type, record);
  if (record)
    record->reset();
  return Velt::Ok;
}

Settings::SectionType VxDbSectionSettings::currentSectionType() const
{
  return SectionType(imp()->m_currentType);
}

ErrorStatus VxDbSectionSettings::setCurrentSectionType(SectionType type)
{
  if (!Imp::isSectionType(type))
    return Velt::InvalidInput;
  imp()->beginChangeIfWriteEnabled();
  imp()->m_currentType = type;
  return Velt::Ok;
}

// --- what is cut, and where the result goes

namespace {

// Shared by the setters for options, sources, block and file; `field` selects the member to store.
// The type is checked before write access is asserted, so a refused call has touched nothing. T is
// deduced from both the field and the value, which must therefore have exactly the same type: this
// is why callers convert to Int32 or VxString first.
template<class T>
ErrorStatus setOfType(Imp& imp, Int32 type, T Imp::TypeSettings::*field, const T& value)
{
  if (!isGenerated(type))
    return Velt::InvalidInput;
  imp.assertWriteEnabled();
  Imp::TypeSettings* record = nullptr;
  imp.getOrCreateTypeSettings(type, record);
  if (!record)
    return Velt::NoObject;
  record->*field = value;
  return Velt::Ok;
}

}   // namespace

Settings::Generation VxDbSectionSettings::generationOptions(SectionType type) const
{
  return Generation(imp()->findTypeSettings(type).generation);
}

// Requires exactly one source and exactly one destination. Bits outside these two groups are not
// tested and are stored as given.
ErrorStatus VxDbSectionSettings::setGenerationOptions(SectionType type, Generation options)
{
  const Int32 source = options & (kSourceAllObjects | kSourceSelectedObjects);
  const Int32 destination = options & (kDestinationNewBlock | kDestinationReplaceBlock | kDestinationFile);
  // Subtracting 1 clears the lowest set bit and sets those below it, so the & leaves something
  // only if a second bit is set: 4 & 3 is 0 and passes, 6 & 5 is 4 and fails. Zero is excluded
  // separately.
  const auto isOneBit = [](Int32 bits) { return bits && !(bits & (bits - 1)); };
  if (!isOneBit(source) || !isOneBit(destination))
    return Velt::InvalidInput;
  return setOfType(*imp(), type, &Imp::TypeSettings::generation, Int32(options));
}

ErrorStatus VxDbSectionSettings::getSourceObjects(SectionType type, VxDbObjectIdArray& ids) const
{
  if (!isGenerated(type))
    return Velt::InvalidInput;
  // Appends, as getVertices of a section does. The filter then runs over the whole array, so it
  // also applies to ids that the caller had in it.
  ids.append(imp()->findTypeSettings(type).sources);
  Imp::filterSources(ids);
  return Velt::Ok;
}

ErrorStatus VxDbSectionSettings::setSourceObjects(SectionType type, const VxDbObjectIdArray& ids)
{
  // The filter works in place, so it needs a copy of the caller's array.
  VxDbObjectIdArray sources = ids;
  Imp::filterSources(sources);
  return setOfType(*imp(), type, &Imp::TypeSettings::sources, sources);
}

VxDbObjectId VxDbSectionSettings::destinationBlock(SectionType type) const
{
  const VxDbObjectId id = isGenerated(type) ? imp()->findTypeSettings(type).destinationBlock : VxDbObjectId();
  // An erased block is reported as null, but its id stays stored. If the erasure is undone, the
  // same block is returned again.
  return id.isValid() && !id.isErased() ? id : VxDbObjectId();
}

ErrorStatus VxDbSectionSettings::setDestinationBlock(SectionType type, const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDbBlockReference> block(id);
  // isA() is compared for equality, so objects of classes derived from the block reference are
  // refused, as are ids that cannot be opened.
  if (!block || block->isA() != VxDbBlockReference::desc())
    return Velt::InvalidInput;
  return setOfType(*imp(), type, &Imp::TypeSettings::destinationBlock, id);
}

const wchar_t* VxDbSectionSettings::destinationFile(SectionType type) const
{
  return imp()->findTypeSettings(type).destinationFile;
}

ErrorStatus VxDbSectionSettings::setDestinationFile(SectionType type, const wchar_t* name)
{
  return setOfType(*imp(), type, &Imp::TypeSettings::destinationFile, VxString(name));
}

// --- properties of the geometry

#define SECTION_FLAG(read, write, property, bit)                                                                       \
  bool VxDbSectionSettings::read(SectionType type, Geometry geometry) const                                            \
  {                                                                                                                    \
    return imp()->flag(type, geometry, Imp::property, Imp::bit);                                                       \
  }                                                                                                                    \
  ErrorStatus VxDbSectionSettings::write(SectionType type, Geometry geometry, bool on)                                 \
  {                                                                                                                    \
    return imp()->setFlag(type, geometry, Imp::property, Imp::bit, on);                                                \
  }

// `set` is the function of the implementation that stores the value.
#define SECTION_VALUE(T, read, write, property, field, set)                                                            \
  T VxDbSectionSettings::read(SectionType type, Geometry geometry) const                                               \
  {                                                                                                                    \
    return imp()->geometrySettings(type, geometry).field;                                                              \
  }                                                                                                                    \
  ErrorStatus VxDbSectionSettings::write(SectionType type, Geometry geometry, T value)                                 \
  {                                                                                                                    \
    return imp()->set(type, geometry, Imp::property, &Record::field, value);                                           \
  }

// Each line defines a getter and a setter. The first one makes visibility() return flag(type,
// geometry, Imp::kVisibility, Imp::kVisible), and setVisibility() call setFlag with the same
// property and bit. In the value lines the last argument selects how to store: setText for
// strings, setTransparency for the two transparencies, set for the rest. Colour, linetype and
// hatch pattern are written out below, because they have extra conditions or store two values at
// once.
SECTION_FLAG(visibility, setVisibility, kVisibility, kVisible)
SECTION_FLAG(hatchVisibility, setHatchVisibility, kHatchVisibility, kHatched)
SECTION_FLAG(hiddenLine, setHiddenLine, kHiddenLine, kHidden)
SECTION_FLAG(divisionLines, setDivisionLines, kDivisionLines, kDivided)

SECTION_VALUE(const wchar_t*, layer, setLayer, kLayer, layer, setText)
SECTION_VALUE(const wchar_t*, plotStyleName, setPlotStyleName, kPlotStyleName, plotStyleName, setText)
SECTION_VALUE(double, linetypeScale, setLinetypeScale, kLinetypeScale, linetypeScale, set)
SECTION_VALUE(VxDb::LineWeight, lineWeight, setLineWeight, kLineWeight, lineWeight, set)
SECTION_VALUE(int, faceTransparency, setFaceTransparency, kFaceTransparency, faceTransparency, setTransparency)
SECTION_VALUE(int, edgeTransparency, setEdgeTransparency, kEdgeTransparency, edgeTransparency, setTransparency)
SECTION_VALUE(double, hatchAngle, setHatchAngle, kHatchAngle, hatchAngle, set)
SECTION_VALUE(double, hatchScale, setHatchScale, kHatchScale, hatchScale, set)
SECTION_VALUE(double, hatchSpacing, setHatchSpacing, kHatchSpacing, hatchSpacing, set)

// The live section is only displayed: it has no layer or block from which it could take colour and linetype.
VxCmColor VxDbSectionSettings::color(SectionType type, Geometry geometry) const
{
  return imp()->geometrySettings(type, geometry).color;
}

ErrorStatus VxDbSectionSettings::setColor(SectionType type, Geometry geometry, const VxCmColor& color)
{
  // Refused before set() is called, so the former colour remains.
  if (type == kLiveSection && (color.isByLayer() || color.isByBlock()))
    return Velt::InvalidInput;
  return imp()->set(type, geometry, Imp::kColor, &Record::color, color);
}

const wchar_t* VxDbSectionSettings::linetype(SectionType type, Geometry geometry) const
{
  return imp()->geometrySettings(type, geometry).linetype;
}

ErrorStatus VxDbSectionSettings::setLinetype(SectionType type, Geometry geometry, const wchar_t* name)
{
  constexpr int kByLayer = 0, kByBlock = 1;
  // vxWcsicmp returns 0 for equal strings and ignores case, so the reserved names are refused in
  // any capitalisation. A null name skips the comparison and goes to setText.
  if (type == kLiveSection && name)
    for (const int reserved : {kByLayer, kByBlock})
      if (!vxWcsicmp(name, vxdbGetReservedString(reserved, true)))
        return Velt::InvalidInput;
  return imp()->setText(type, geometry, Imp::kLinetype, &Record::linetype, name);
}

ErrorStatus VxDbSectionSettings::getHatchPattern(SectionType type, Geometry geometry,
                                                 VxDbHatch::HatchPatternType& patternType, const wchar_t*& name) const
{
  // The name returned is the text held by the record, not a copy. Callers who need it after a
  // later change of the settings must copy it themselves.
  const Record& record = imp()->geometrySettings(type, geometry);
  patternType = record.hatchType;
  name = record.hatchName;
  return Velt::Ok;
}

// Works also for geometry that has no hatch.
ErrorStatus VxDbSectionSettings::setHatchPattern(SectionType type, Geometry geometry,
                                                 VxDbHatch::HatchPatternType patternType, const wchar_t* name)
{
  if (!name)
    return Velt::InvalidInput;
  // The name may be the very pointer that getHatchPattern returned. Copying it before any record
  // is touched keeps the assignment below from reading text that it is replacing.
  const VxString copy = name;
  imp()->assertWriteEnabled();
  Record* record = nullptr;
  // Gets the record directly instead of going through setText, which takes a property; no hatch
  // property is named here. Type and name are stored together after the last step that can fail,
  // so they cannot end up mismatched.
  if (const ErrorStatus status = imp()->getOrCreateGeometrySettings(type, geometry, record))
    return status;
  record->hatchType = patternType;
  record->hatchName = copy;
  return Velt::Ok;
}

// --- functions beside the class

UInt32 vxdbGetSupportedProperties(Settings::SectionType type, Settings::Geometry geometry)
{
  return Imp::supportedPropertyMask(type, geometry);
}

// `types` is a mask of section types: k2dSection | kLiveSection copies two records and leaves the
// 3d one alone. The current section type is not copied. The source is not const, because asking
// for its record may create one.
ErrorStatus vxdbCopySectionSettings(VxDbSectionSettings* source, VxDbSectionSettings* destination, int types)
{
  if (!source || !destination)
    return Velt::InvalidInput;
  // Copying onto itself succeeds before write access is asserted.
  if (source == destination)
    return Velt::Ok;
  destination->imp()->assertWriteEnabled();
  for (const int type : {Settings::k2dSection, Settings::k3dSection, Settings::kLiveSection})
  {
    Imp::TypeSettings *from = nullptr, *to = nullptr;
    // A type that is not asked for, or whose record is not available on both sides, is passed
    // over, and the others are still copied.
    if (!(types & type) || source->imp()->getOrCreateTypeSettings(type, from) ||
        destination->imp()->getOrCreateTypeSettings(type, to) || !from || !to)
      continue;
    *to = *from;
    // The assignment takes over the whole record, including the destinations; only the source
    // objects are filtered afterwards.
    Imp::filterSources(to->sources);
  }
  return Velt::Ok;
}
