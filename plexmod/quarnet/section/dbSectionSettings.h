// dbSectionSettings.h
//
// The settings of a section. For each of three section types (live, 2D and 3D) and each of five kinds of geometry, they
// tell whether the geometry is visible, and its colour, layer, lines, transparency and hatch. For 2D and 3D sections,
// they also tell which objects are cut and where the result is placed.
//
// No kind of geometry has all properties: the boundary of a 2D section, for example, cannot be hidden. Setters return
// Velt::InvalidInput for properties that it does not have, and getters return the default if a property was never set. A text that a
// getter returns is valid until the next call.
#pragma once

#include "dbColor.h"
#include "dbHatch.h"
#include "dbObject.h"
#include "moduleClass.h"

class VxDbImpSectionSettings;

class QUARNET_API VxDbSectionSettings : public VxDbObject
{
  QUARNET_CLASS_WITH_IMP(VxDbSectionSettings, VxDbObject, VxDbImpSectionSettings)
  QUARNET_CLASS_ID(0xbcae6266, 0x079d, 0x4076, {0xb7, 0xf8, 0xba, 0xf8, 0x7e, 0xde, 0xca, 0xc8})
public:
  enum SectionType : Int32 { kLiveSection = 1, k2dSection = 2, k3dSection = 4 };
  enum Geometry : Int32 {
    kIntersectionBoundary = 1,
    kIntersectionFill = 2,
    kBackgroundLines = 4,
    kForegroundLines = 8,
    kCurveTangencyLines = 16
  };
  // A combination of one source and one destination.
  enum Generation : Int32 {
    kSourceAllObjects = 1,
    kSourceSelectedObjects = 2,
    kDestinationNewBlock = 16,
    kDestinationReplaceBlock = 32,
    kDestinationFile = 64
  };

  Velt::ErrorStatus reset();
  Velt::ErrorStatus reset(SectionType type);

  SectionType currentSectionType() const;
  Velt::ErrorStatus setCurrentSectionType(SectionType type);

  // --- what is cut, and where the result goes; not for the live section

  Generation generationOptions(SectionType type) const;
  Velt::ErrorStatus setGenerationOptions(SectionType type, Generation options);
  // Appends the ids, then removes all objects that sections cannot cut from the array.
  Velt::ErrorStatus getSourceObjects(SectionType type, VxDbObjectIdArray& ids) const;
  Velt::ErrorStatus setSourceObjects(SectionType type, const VxDbObjectIdArray& ids);
  VxDbObjectId destinationBlock(SectionType type) const;
  Velt::ErrorStatus setDestinationBlock(SectionType type, const VxDbObjectId& id);   // a block reference
  const wchar_t* destinationFile(SectionType type) const;
  Velt::ErrorStatus setDestinationFile(SectionType type, const wchar_t* name);

  // --- properties of the geometry

  bool visibility(SectionType type, Geometry geometry) const;
  Velt::ErrorStatus setVisibility(SectionType type, Geometry geometry, bool visible);
  VxCmColor color(SectionType type, Geometry geometry) const;
  Velt::ErrorStatus setColor(SectionType type, Geometry geometry, const VxCmColor& color);
  const wchar_t* layer(SectionType type, Geometry geometry) const;
  Velt::ErrorStatus setLayer(SectionType type, Geometry geometry, const wchar_t* name);
  const wchar_t* linetype(SectionType type, Geometry geometry) const;
  Velt::ErrorStatus setLinetype(SectionType type, Geometry geometry, const wchar_t* name);
  double linetypeScale(SectionType type, Geometry geometry) const;
  Velt::ErrorStatus setLinetypeScale(SectionType type, Geometry geometry, double scale);
  const wchar_t* plotStyleName(SectionType type, Geometry geometry) const;
  Velt::ErrorStatus setPlotStyleName(SectionType type, Geometry geometry, const wchar_t* name);
  VxDb::LineWeight lineWeight(SectionType type, Geometry geometry) const;
  Velt::ErrorStatus setLineWeight(SectionType type, Geometry geometry, VxDb::LineWeight weight);
  int faceTransparency(SectionType type, Geometry geometry) const;   // in percent, like the next one
  Velt::ErrorStatus setFaceTransparency(SectionType type, Geometry geometry, int percent);
  int edgeTransparency(SectionType type, Geometry geometry) const;
  Velt::ErrorStatus setEdgeTransparency(SectionType type, Geometry geometry, int percent);
  // For 2D sections: whether lines are included that solids hide, and lines at the jogs of the section. At first both are.
  bool hiddenLine(SectionType type, Geometry geometry) const;
  Velt::ErrorStatus setHiddenLine(SectionType type, Geometry geometry, bool hidden);
  bool divisionLines(SectionType type, Geometry geometry) const;
  Velt::ErrorStatus setDivisionLines(SectionType type, Geometry geometry, bool on);

  // --- the hatch of cut faces (kIntersectionFill), the same for all solids. dbHatch.h lists the patterns; with an unknown one, cut
  // faces are not filled. The scale applies to patterns with a name, the spacing only to VxDbHatch::kUserDefined.

  bool hatchVisibility(SectionType type, Geometry geometry) const;
  Velt::ErrorStatus setHatchVisibility(SectionType type, Geometry geometry, bool visible);
  Velt::ErrorStatus getHatchPattern(SectionType type, Geometry geometry, VxDbHatch::HatchPatternType& patternType,
                                    const wchar_t*& name) const;
  Velt::ErrorStatus setHatchPattern(SectionType type, Geometry geometry, VxDbHatch::HatchPatternType patternType,
                                    const wchar_t* name);
  // Seen in the viewing direction, 2D and 3D sections turn their hatch counterclockwise by this angle if the section line runs from
  // right to left, and clockwise if it runs from left to right. The live section always turns it counterclockwise.
  double hatchAngle(SectionType type, Geometry geometry) const;
  Velt::ErrorStatus setHatchAngle(SectionType type, Geometry geometry, double angle);
  double hatchScale(SectionType type, Geometry geometry) const;
  Velt::ErrorStatus setHatchScale(SectionType type, Geometry geometry, double scale);
  double hatchSpacing(SectionType type, Geometry geometry) const;
  Velt::ErrorStatus setHatchSpacing(SectionType type, Geometry geometry, double spacing);
};

// The properties that a kind of geometry has, as bits of VxDbImpSectionSettings::Property.
QUARNET_API UInt32 vxdbGetSupportedProperties(VxDbSectionSettings::SectionType type,
                                              VxDbSectionSettings::Geometry geometry);

// Copies the settings of the section types whose bits are set in `types`.
QUARNET_API Velt::ErrorStatus vxdbCopySectionSettings(VxDbSectionSettings* source, VxDbSectionSettings* destination,
                                                      int types);
