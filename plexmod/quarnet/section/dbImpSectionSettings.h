// dbImpSectionSettings.h
//
// The implementation of a section's settings. There is a record for each section type, which contains a record for each
// kind of geometry. Records are created when a value is set; until then, the defaults apply.
#pragma once

#include "dbImpFieldsObject.h"
#include "dbSectionSettings.h"

#include <map>

class VxDbImpSectionSettings : public VxDbFiledByList<VxDbImpObject>
{
public:
  using VxDbFiledByList::VxDbFiledByList;
  using Type = VxDbSectionSettings::SectionType;
  using Geometry = VxDbSectionSettings::Geometry;

  enum Property : UInt32 {
    kVisibility = 0x1,
    kColor = 0x2,
    kLayer = 0x4,
    kLinetype = 0x8,
    kLinetypeScale = 0x10,
    kPlotStyleName = 0x20,
    kLineWeight = 0x40,
    kFaceTransparency = 0x80,
    kEdgeTransparency = 0x100,
    kHatchVisibility = 0x200,
    kHatchPattern = 0x400,
    kHatchAngle = 0x800,
    kHatchScale = 0x1000,
    kHatchSpacing = 0x2000,
    kHiddenLine = 0x4000,
    kDivisionLines = 0x8000
  };
  enum Flag : UInt32 { kVisible = 1, kHidden = 2, kHatched = 4, kDivided = 8 };

  struct GeometrySettings
  {
    Int32 type = 0;
    Int32 geometry = 0;
    UInt32 flags = 0;
    VxCmColor color;
    VxString layer;
    VxString linetype;
    double linetypeScale = 1.0;
    VxString plotStyleName;
    VxDb::LineWeight lineWeight = VxDb::kLnWtByLayer;
    int faceTransparency = 0;
    int edgeTransparency = 0;
    VxDbHatch::HatchPatternType hatchType = VxDbHatch::kUserDefined;
    VxString hatchName;
    double hatchAngle = 0.0;
    double hatchScale = 1.0;
    double hatchSpacing = 1.0;

    void listFields(VxDbFields& fields);
  };

  struct TypeSettings
  {
    Int32 type = VxDbSectionSettings::k2dSection;
    Int32 generation = VxDbSectionSettings::kSourceAllObjects | VxDbSectionSettings::kDestinationNewBlock;
    VxDbObjectIdArray sources;
    VxDbObjectId destinationBlock;
    VxString destinationFile;
    std::map<Int32, GeometrySettings> geometries;

    void reset();
    void listFields(VxDbFields& fields);
    void dxfIn(VxDbDxfFiler* filer);
  };

  static bool isSectionType(Int32 type);
  static UInt32 supportedPropertyMask(Int32 type, Int32 geometry);
  static void setGeometrySettingsDefaults(GeometrySettings& record, Int32 type, Int32 geometry);
  // Removes objects that sections cannot cut.
  static void filterSources(VxDbObjectIdArray& ids);

  const TypeSettings& findTypeSettings(Int32 type) const;
  const GeometrySettings* findGeometrySettings(Int32 type, Int32 geometry) const;   // null when nothing was ever set
  // Return null if `type` is not a section type, or if the object cannot be changed.
  Velt::ErrorStatus getOrCreateTypeSettings(Int32 type, TypeSettings*& out);
  Velt::ErrorStatus getOrCreateGeometrySettings(Int32 type, Int32 geometry, GeometrySettings*& out);

  // Begins a change that is also allowed without write access. It is recorded for undo only if there is write access.
  void beginChangeIfWriteEnabled();

  // Returns the record, or the defaults if there is none. Defaults are valid until the next call on the same thread.
  const GeometrySettings& geometrySettings(Int32 type, Int32 geometry) const;

  bool flag(Int32 type, Int32 geometry, Property property, Flag flag) const;
  Velt::ErrorStatus setFlag(Int32 type, Int32 geometry, Property property, Flag flag, bool on);
  template<class T>
  Velt::ErrorStatus set(Int32 type, Int32 geometry, Property property, T GeometrySettings::*field, const T& value)
  {
    GeometrySettings* record = nullptr;
    const Velt::ErrorStatus status = recordToChange(type, geometry, property, record);
    if (!status)
      record->*field = value;
    return status;
  }
  Velt::ErrorStatus setText(Int32 type, Int32 geometry, Property property, VxString GeometrySettings::*field,
                            const wchar_t* text);
  Velt::ErrorStatus setTransparency(Int32 type, Int32 geometry, Property property, int GeometrySettings::*field,
                                    int percent);

  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;

  Int32 m_currentType = VxDbSectionSettings::k2dSection;
  std::map<Int32, TypeSettings> m_types;

protected:
  void listFields(VxDbFields& fields) override;

private:
  // Asserts write access. Velt::InvalidInput if this kind of geometry does not have the property.
  Velt::ErrorStatus recordToChange(Int32 type, Int32 geometry, Property property, GeometrySettings*& record);
};
