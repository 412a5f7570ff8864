// dbSectionTypeSettings.h
//
// The settings of one section type as a flat set of values, for palettes. The values are read from a settings object and written to
// it. The caller must keep that object open.
//
// If the section type has no such property, getters return Velt::NotApplicable and do not change the value. Setters return the
// status of the settings object. Without a settings object, all functions return Velt::InvalidInput.
#pragma once

#include "dbSectionSettings.h"

// X(type of the value, getter, setter, geometry, getter of the settings, its setter, property bit)
#define SECTION_TYPE_VALUES(X)                                                                                         \
  X(bool, intersectionBoundaryVisible, setIntersectionBoundaryVisible, kIntersectionBoundary, visibility,              \
    setVisibility, kVisibility)                                                                                        \
  X(VxCmColor, intersectionBoundaryColor, setIntersectionBoundaryColor, kIntersectionBoundary, color, setColor,        \
    kColor)                                                                                                            \
  X(const wchar_t*, intersectionBoundaryLayer, setIntersectionBoundaryLayer, kIntersectionBoundary, layer, setLayer,   \
    kLayer)                                                                                                            \
  X(const wchar_t*, intersectionBoundaryLinetype, setIntersectionBoundaryLinetype, kIntersectionBoundary, linetype,    \
    setLinetype, kLinetype)                                                                                            \
  X(double, intersectionBoundaryLinetypeScale, setIntersectionBoundaryLinetypeScale, kIntersectionBoundary,            \
    linetypeScale, setLinetypeScale, kLinetypeScale)                                                                   \
  X(const wchar_t*, intersectionBoundaryPlotStyleName, setIntersectionBoundaryPlotStyleName, kIntersectionBoundary,    \
    plotStyleName, setPlotStyleName, kPlotStyleName)                                                                   \
  X(VxDb::LineWeight, intersectionBoundaryLineweight, setIntersectionBoundaryLineweight, kIntersectionBoundary,        \
    lineWeight, setLineWeight, kLineWeight)                                                                            \
  X(bool, intersectionBoundaryDivisionLines, setIntersectionBoundaryDivisionLines, kIntersectionBoundary,              \
    divisionLines, setDivisionLines, kDivisionLines)                                                                   \
  X(bool, intersectionFillVisible, setIntersectionFillVisible, kIntersectionFill, visibility, setVisibility,           \
    kVisibility)                                                                                                       \
  X(double, intersectionFillHatchAngle, setIntersectionFillHatchAngle, kIntersectionFill, hatchAngle, setHatchAngle,   \
    kHatchAngle)                                                                                                       \
  X(double, intersectionFillHatchScale, setIntersectionFillHatchScale, kIntersectionFill, hatchScale, setHatchScale,   \
    kHatchScale)                                                                                                       \
  X(double, intersectionFillHatchSpacing, setIntersectionFillHatchSpacing, kIntersectionFill, hatchSpacing,            \
    setHatchSpacing, kHatchSpacing)                                                                                    \
  X(VxCmColor, intersectionFillColor, setIntersectionFillColor, kIntersectionFill, color, setColor, kColor)            \
  X(const wchar_t*, intersectionFillLayer, setIntersectionFillLayer, kIntersectionFill, layer, setLayer, kLayer)       \
  X(const wchar_t*, intersectionFillLinetype, setIntersectionFillLinetype, kIntersectionFill, linetype, setLinetype,   \
    kLinetype)                                                                                                         \
  X(double, intersectionFillLinetypeScale, setIntersectionFillLinetypeScale, kIntersectionFill, linetypeScale,         \
    setLinetypeScale, kLinetypeScale)                                                                                  \
  X(const wchar_t*, intersectionFillPlotStyleName, setIntersectionFillPlotStyleName, kIntersectionFill, plotStyleName, \
    setPlotStyleName, kPlotStyleName)                                                                                  \
  X(VxDb::LineWeight, intersectionFillLineweight, setIntersectionFillLineweight, kIntersectionFill, lineWeight,        \
    setLineWeight, kLineWeight)                                                                                        \
  X(int, intersectionFillFaceTransparency, setIntersectionFillFaceTransparency, kIntersectionFill, faceTransparency,   \
    setFaceTransparency, kFaceTransparency)                                                                            \
  X(bool, backgroundLinesVisible, setBackgroundLinesVisible, kBackgroundLines, visibility, setVisibility, kVisibility) \
  X(bool, backgroundLinesHiddenLine, setBackgroundLinesHiddenLine, kBackgroundLines, hiddenLine, setHiddenLine,        \
    kHiddenLine)                                                                                                       \
  X(VxCmColor, backgroundLinesColor, setBackgroundLinesColor, kBackgroundLines, color, setColor, kColor)               \
  X(const wchar_t*, backgroundLinesLayer, setBackgroundLinesLayer, kBackgroundLines, layer, setLayer, kLayer)          \
  X(const wchar_t*, backgroundLinesLinetype, setBackgroundLinesLinetype, kBackgroundLines, linetype, setLinetype,      \
    kLinetype)                                                                                                         \
  X(double, backgroundLinesLinetypeScale, setBackgroundLinesLinetypeScale, kBackgroundLines, linetypeScale,            \
    setLinetypeScale, kLinetypeScale)                                                                                  \
  X(const wchar_t*, backgroundLinesPlotStyleName, setBackgroundLinesPlotStyleName, kBackgroundLines, plotStyleName,    \
    setPlotStyleName, kPlotStyleName)                                                                                  \
  X(VxDb::LineWeight, backgroundLinesLineweight, setBackgroundLinesLineweight, kBackgroundLines, lineWeight,           \
    setLineWeight, kLineWeight)                                                                                        \
  X(bool, foregroundLinesVisible, setForegroundLinesVisible, kForegroundLines, visibility, setVisibility, kVisibility) \
  X(bool, foregroundLinesHiddenLine, setForegroundLinesHiddenLine, kForegroundLines, hiddenLine, setHiddenLine,        \
    kHiddenLine)                                                                                                       \
  X(VxCmColor, foregroundLinesColor, setForegroundLinesColor, kForegroundLines, color, setColor, kColor)               \
  X(const wchar_t*, foregroundLinesLayer, setForegroundLinesLayer, kForegroundLines, layer, setLayer, kLayer)          \
  X(const wchar_t*, foregroundLinesLinetype, setForegroundLinesLinetype, kForegroundLines, linetype, setLinetype,      \
    kLinetype)                                                                                                         \
  X(double, foregroundLinesLinetypeScale, setForegroundLinesLinetypeScale, kForegroundLines, linetypeScale,            \
    setLinetypeScale, kLinetypeScale)                                                                                  \
  X(const wchar_t*, foregroundLinesPlotStyleName, setForegroundLinesPlotStyleName, kForegroundLines, plotStyleName,    \
    setPlotStyleName, kPlotStyleName)                                                                                  \
  X(VxDb::LineWeight, foregroundLinesLineweight, setForegroundLinesLineweight, kForegroundLines, lineWeight,           \
    setLineWeight, kLineWeight)                                                                                        \
  X(int, foregroundLinesFaceTransparency, setForegroundLinesFaceTransparency, kForegroundLines, faceTransparency,      \
    setFaceTransparency, kFaceTransparency)                                                                            \
  X(int, foregroundLinesEdgeTransparency, setForegroundLinesEdgeTransparency, kForegroundLines, edgeTransparency,      \
    setEdgeTransparency, kEdgeTransparency)                                                                            \
  X(bool, curveTangencyLinesVisible, setCurveTangencyLinesVisible, kCurveTangencyLines, visibility, setVisibility,     \
    kVisibility)                                                                                                       \
  X(VxCmColor, curveTangencyLinesColor, setCurveTangencyLinesColor, kCurveTangencyLines, color, setColor, kColor)      \
  X(const wchar_t*, curveTangencyLinesLayer, setCurveTangencyLinesLayer, kCurveTangencyLines, layer, setLayer, kLayer) \
  X(const wchar_t*, curveTangencyLinesLinetype, setCurveTangencyLinesLinetype, kCurveTangencyLines, linetype,          \
    setLinetype, kLinetype)                                                                                            \
  X(double, curveTangencyLinesLinetypeScale, setCurveTangencyLinesLinetypeScale, kCurveTangencyLines, linetypeScale,   \
    setLinetypeScale, kLinetypeScale)                                                                                  \
  X(const wchar_t*, curveTangencyLinesPlotStyleName, setCurveTangencyLinesPlotStyleName, kCurveTangencyLines,          \
    plotStyleName, setPlotStyleName, kPlotStyleName)                                                                   \
  X(VxDb::LineWeight, curveTangencyLinesLineweight, setCurveTangencyLinesLineweight, kCurveTangencyLines, lineWeight,  \
    setLineWeight, kLineWeight)

// A view of one section type within a settings object. Its whole state is the type and a pointer,
// and both are looked up again in each call. Therefore a new type redirects the same getters and
// setters to other values at once, and two views of the same settings object and type see each
// other's changes. A new view has a type but no settings object, so setSectionSettings() must come
// before the first value is read or written.
class QUARNET_API VxDbSectionTypeSettings : public VxRxObject
{
  QUARNET_CLASS(VxDbSectionTypeSettings);

public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  // Only chooses which values the other functions reach. It neither checks the type nor writes to
  // the settings object, whose own current section type stays as it is. Pass a single type: the
  // enumerators are bits, but the type is handed on as one value and not split into several.
  void setSectionType(VxDbSectionSettings::SectionType type) { m_type = type; }
  // The type chosen for this view, which may differ from currentSectionType() of the settings
  // object.
  VxDbSectionSettings::SectionType sectionType() const { return m_type; }
  // Stores the pointer and does not open, close or delete anything, neither the new object nor the
  // one it replaces. Type and settings can be set in any order, because neither setter looks at
  // the other's value. Pass null before the settings object is closed if this view lives longer;
  // its functions then return an error instead of using a stale pointer.
  void setSectionSettings(VxDbSectionSettings* settings) { m_settings = settings; }
  // Null until an object has been set. Use it for what the list above does not cover, such as the
  // source objects and the destination of a section. The pointer is not const even if this view
  // is, because a const view protects only its own two members and not the settings.
  VxDbSectionSettings* sectionSettings() const { return m_settings; }

  // Setters take objects by reference, and everything else by value.
  template<class T>
  using Argument = std::conditional_t<std::is_class_v<T>, const T&, T>;

#define SECTION_DECLARE(T, get, set, geometry, read, write, property)                                                  \
  Velt::ErrorStatus get(T& value) const;                                                                               \
  Velt::ErrorStatus set(Argument<T> value);
  // The row of backgroundLinesColor, for example, becomes backgroundLinesColor(VxCmColor&) const
  // and setBackgroundLinesColor(const VxCmColor&). The list has rows only for some pairs of
  // geometry and property: edge transparency only for foreground lines, division lines only for
  // the intersection boundary. The visibility of the hatch has no row, since it is part of the
  // text below.
  SECTION_TYPE_VALUES(SECTION_DECLARE)
#undef SECTION_DECLARE

  // The hatch of the cut faces as one text: "None", or its kind and its pattern as in "Predefined/SOLID". The text is valid until
  // the next call on the same thread. If a text without a kind is set, the present kind remains.
  Velt::ErrorStatus intersectionFillFaceHatch(const wchar_t*& value) const;
  // "None" hides the hatch but leaves its kind and pattern stored. Any other text makes the hatch
  // visible and then writes the pattern. Upper and lower case do not matter in the kind, and an
  // unknown kind is ignored: with "Other/SOLID" the present kind remains and the pattern becomes
  // SOLID.
  Velt::ErrorStatus setIntersectionFillFaceHatch(const wchar_t* value);
  // Does not look at the visibility, so a hidden hatch still reports its kind here, while the text
  // above is "None".
  Velt::ErrorStatus intersectionFillHatchPatternType(VxDbHatch::HatchPatternType& value) const;
  // Keeps the name and the visibility. To go from "Predefined/SOLID" to a custom pattern with this
  // function and the one for the name, the settings pass through custom with the name SOLID. The
  // setter of the whole text writes both in one step, but also shows the hatch.
  Velt::ErrorStatus setIntersectionFillHatchPatternType(VxDbHatch::HatchPatternType value);
  // The text comes straight from the settings object and not from the buffer of
  // intersectionFillFaceHatch(). Copy it before calling another getter of the settings object.
  Velt::ErrorStatus intersectionFillHatchPatternName(const wchar_t*& value) const;
  // Keeps the kind and the visibility. The name is passed on as it is, without a search for a
  // slash: "Custom/A" would become the name as a whole and not choose a kind.
  Velt::ErrorStatus setIntersectionFillHatchPatternName(const wchar_t* value);

private:
  // Pass exactly one property bit. Of several bits, a single supported one would be enough for
  // true, and the special case for division lines compares the whole value. Only the generated
  // getters ask this; the hatch functions rely on the status of the settings object.
  bool hasProperty(VxDbSectionSettings::Geometry geometry, UInt32 property) const;

  // Starts with a known type, so that the supported properties are looked up even if
  // setSectionType() was never called.
  VxDbSectionSettings::SectionType m_type = VxDbSectionSettings::k2dSection;
  // Not owned. Null is a valid state that the functions using the pointer must check first, as the
  // existing ones do, either directly or through the status of another getter.
  VxDbSectionSettings* m_settings = nullptr;
};
