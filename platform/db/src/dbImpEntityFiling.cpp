// The properties of an entity in files, copies and undo images.

#include "dbDxf.h"
#include "dbImpEntity.h"
#include "dbImpEntityNames.h"

// The fields carry no tags, so their order and widths are the format itself. dwgInFields reads the
// same nine items in the same order, and a new item has to go to the same place in both functions.
Velt::ErrorStatus VxDbImpEntity::dwgOutFields(VxDbDwgFiler* filer)
{
  if (const Velt::ErrorStatus status = VxDbImpObject::dwgOutFields(filer))
    return status;
  color().dwgOut(filer);
  filer->writeUInt32(m_transparency.serializeOut());
  filer->writeHardPointerId(m_layer);
  filer->writeHardPointerId(m_linetype);
  filer->writeHardPointerId(m_material);
  filer->writeDouble(m_linetypeScale);
  filer->writeInt32(m_lineWeight);
  // One byte is enough, because the reader only asks whether it is zero.
  filer->writeInt8(Int8(m_visibility));
  return filer->writeString(plotStyleName());
}

// Ids and the linetype scale are read straight into the members. The other values pass through
// locals, because they need a conversion or one of the keep functions. After a failure the entity
// may therefore be partly read, and only the returned status tells.
Velt::ErrorStatus VxDbImpEntity::dwgInFields(VxDbDwgFiler* filer)
{
  if (const Velt::ErrorStatus status = VxDbImpObject::dwgInFields(filer))
    return status;
  VxCmColor color;
  VxString plotStyle;
  UInt32 transparency = 0;
  Int32 lineWeight = VxDb::kLnWtByLayer;
  Int8 visibility = 0;
  color.dwgIn(filer);
  filer->readUInt32(transparency);
  filer->readHardPointerId(m_layer);
  filer->readHardPointerId(m_linetype);
  filer->readHardPointerId(m_material);
  filer->readDouble(m_linetypeScale);
  filer->readInt32(lineWeight);
  filer->readInt8(visibility);
  filer->readString(plotStyle);
  keepColor(color);
  keepPlotStyle(plotStyle);
  m_transparency.serializeIn(transparency);
  m_lineWeight = VxDb::LineWeight(lineWeight);
  // Any nonzero byte counts as invisible, so no value outside the two enumerators gets into the
  // member.
  m_visibility = visibility ? VxDb::kInvisible : VxDb::kVisible;
  return filer->filerStatus();
}

namespace {
// Written by dxfOutFields and looked for by dxfInFields, so both must use this one text.
const wchar_t* kEntityMarker = L"VxDbEntity";
enum Code {
  layerCode = 340,
  linetypeCode = 341,
  materialCode = 347,
  linetypeScaleCode = 48,
  lineWeightCode = 370,
  visibilityCode = 60,
  transparencyCode = 440,
  plotStyleCode = 1,
  colorCode = 62
};
}   // namespace

// Only what differs from the defaults is written.
Velt::ErrorStatus VxDbImpEntity::dxfOutFields(VxDbDxfFiler* filer)
{
  VxDbImpObject::dxfOutFields(filer);
  filer->writeItem(100, kEntityMarker);
  // A null id is left out, and the reader then keeps the id that the entity already has.
  for (const auto& [code, id] :
       {std::pair(layerCode, m_layer), std::pair(linetypeCode, m_linetype), std::pair(materialCode, m_material)})
    if (!id.isNull())
      filer->writeItem(code, id);
  if (m_linetypeScale != 1.0)
    filer->writeItem(linetypeScaleCode, m_linetypeScale);
  if (m_lineWeight != VxDb::kLnWtByLayer)
    filer->writeInt16(lineWeightCode, Int16(m_lineWeight));
  if (m_visibility != VxDb::kVisible)
    filer->writeInt16(visibilityCode, m_visibility);
  if (m_transparency != VxCmTransparency())
    filer->writeUInt32(transparencyCode, m_transparency.serializeOut());
  if (!plotStyleName().isEmpty())
    filer->writeItem(plotStyleCode, plotStyleName());
  // The colour has to stay last, since dxfInFields returns as soon as it meets the colour group.
  // Groups written after it would not be read here.
  return color().dxfOut(filer);
}

// A group that is absent leaves its member as it is. As the writer omits defaults, the entity
// should still have its defaults when this starts.
Velt::ErrorStatus VxDbImpEntity::dxfInFields(VxDbDxfFiler* filer)
{
  if (const Velt::ErrorStatus status = VxDbImpObject::dxfInFields(filer))
    return status;
  if (!filer->atSubclassData(kEntityMarker))
    return filer->filerStatus();
  // Stop behind the colour, which comes last: in a chain without sections the groups of the next class follow.
  resbuf item;
  while (filer->readItem(&item) == Velt::Ok)
  {
    // Keeps the present value if the group holds one of another type.
    auto valueOr = [&item](auto present) {
      // The type of the argument selects the type asked for: a double for the scale, an Int16 for
      // line weight and visibility.
      const auto* value = item.get<decltype(present)>();
      return value ? *value : present;
    };
    switch (item.type)
    {
    case layerCode: m_layer = filer->objectId(item); break;
    case linetypeCode: m_linetype = filer->objectId(item); break;
    case materialCode: m_material = filer->objectId(item); break;
    case linetypeScaleCode: m_linetypeScale = valueOr(m_linetypeScale); break;
    case lineWeightCode: m_lineWeight = VxDb::LineWeight(valueOr(Int16(m_lineWeight))); break;
    case visibilityCode: m_visibility = valueOr(Int16(m_visibility)) ? VxDb::kInvisible : VxDb::kVisible; break;
    // The casts keep the bits: 0x80000001 becomes a negative Int32 and then 0x80000001 again.
    case transparencyCode: m_transparency.serializeIn(UInt32(valueOr(Int32(m_transparency.serializeOut())))); break;
    // Unlike the other groups, one of a wrong type gives an empty name here, not the present one.
    case plotStyleCode: keepPlotStyle(valueOr(VxString())); break;
    case colorCode: {
      VxCmColor color;
      if (color.dxfIn(filer) == Velt::Ok)
        keepColor(color);
      // Reading ends here even if the colour was not understood. The entity then keeps its old
      // colour.
      return filer->filerStatus();
    }
    default: break;   // of a later release
    }
  }
  return filer->filerStatus();
}
