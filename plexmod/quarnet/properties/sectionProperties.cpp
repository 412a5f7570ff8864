// What palettes show of a section, of the settings of a section type, and of the menu of a section.

#include "dbExtensions.h"
#include "memberOverrules.h"
#include "moduleProperty.h"
#include "section/dbSectionTypeSettings.h"
#include "valueTypes.h"

namespace {

using View = VxDbSectionTypeSettings;
using namespace MemberUnit;

// Each string is shared by all rows of one group, so that they carry exactly the same group name.
// The rows whose accessors speak of foreground lines belong to the group kCutAway.
constexpr const wchar_t *kBoundary = L"Intersection Boundary", *kFill = L"Intersection Fill",
                        *kBackground = L"Background Lines", *kCutAway = L"Cut-away Geometry",
                        *kTangency = L"Curve Tangency Lines";
// Path to the dictionary of plot styles, which every plot style row of kMembers passes along.
constexpr const wchar_t* kPlotStyles = L"/PlotStyleNameDictionaryId/Items";

// NotApplicable if the fill shows a predefined or custom pattern, because these define their own spacing.
Velt::ErrorStatus setFillSpacing(View& view, double spacing)
{
  const VxDbSectionSettings* const settings = view.sectionSettings();
  // Preset to user-defined, the case in which spacing applies, so that the type has a defined
  // value whatever the call below does with it.
  VxDbHatch::HatchPatternType type = VxDbHatch::kUserDefined;
  view.intersectionFillHatchPatternType(type);
  const bool isPattern = type == VxDbHatch::kPreDefined || type == VxDbHatch::kCustomDefined;
  // Spacing is refused only if all three conditions hold. A predefined pattern that is visible
  // gives NotApplicable, but the same pattern with its hatch hidden lets the spacing be stored.
  // Without settings, the visibility cannot be asked, and the value goes straight to the setter.
  if (settings && isPattern && settings->hatchVisibility(view.sectionType(), VxDbSectionSettings::kIntersectionFill))
    return Velt::NotApplicable;
  return view.setIntersectionFillHatchSpacing(spacing);
}

// Each row ties a member name to a getter and a setter of the section type settings, then gives
// its unit, its numbers and its group. Linetype scales and the hatch scale are plain numbers, the
// hatch spacing is a length and the fill angle is an angle; a wrong unit would show the value in
// the wrong form. FillHatchSpacing is the only row with a setter from this file, because its write
// can be refused. The member names differ from the accessor names in places, so match a row by its
// accessors.
const MemberRow kMembers[] = {
  {L"BoundaryColor", member<View, &View::intersectionBoundaryColor, &View::setIntersectionBoundaryColor>, none, 570, 0,
   kBoundary, 1},
  {L"BoundaryLayer", member<View, &View::intersectionBoundaryLayer, &View::setIntersectionBoundaryLayer>, none, 571, 0,
   kBoundary, 2},
  {L"BoundaryLinetype", member<View, &View::intersectionBoundaryLinetype, &View::setIntersectionBoundaryLinetype>, none,
   572, 0, kBoundary, 3},
  {L"BoundaryLinetypeScale",
   member<View, &View::intersectionBoundaryLinetypeScale, &View::setIntersectionBoundaryLinetypeScale>, plain, 573, 0,
   kBoundary, 4},
  {L"BoundaryPlotName",
   member<View, &View::intersectionBoundaryPlotStyleName, &View::setIntersectionBoundaryPlotStyleName>, none, 574, 0,
   kBoundary, 5, nullptr, nullptr, kPlotStyles},
  {L"BoundaryLineweight", member<View, &View::intersectionBoundaryLineweight, &View::setIntersectionBoundaryLineweight>,
   none, 575, 0, kBoundary, 6},
  {L"BoundaryDivisionLines",
   member<View, &View::intersectionBoundaryDivisionLines, &View::setIntersectionBoundaryDivisionLines>, none, 576, 0,
   kBoundary, 7},
  {L"BoundaryShow", member<View, &View::intersectionBoundaryVisible, &View::setIntersectionBoundaryVisible>, none, 702,
   0, kBoundary, 8},
  {L"FillShow", member<View, &View::intersectionFillVisible, &View::setIntersectionFillVisible>, none, 578, 0, kFill,
   9},
  {L"FillFaceHatch", member<View, &View::intersectionFillFaceHatch, &View::setIntersectionFillFaceHatch>, none, 579, 0,
   kFill, 10},
  {L"FillAngle", member<View, &View::intersectionFillHatchAngle, &View::setIntersectionFillHatchAngle>, angle, 580, 0,
   kFill, 12},
  {L"FillHatchScale", member<View, &View::intersectionFillHatchScale, &View::setIntersectionFillHatchScale>, plain, 581,
   0, kFill, 13},
  {L"FillHatchSpacing", member<View, &View::intersectionFillHatchSpacing, setFillSpacing>, length, 582, 0, kFill, 14},
  {L"IntersectionFillColor", member<View, &View::intersectionFillColor, &View::setIntersectionFillColor>, none, 583, 0,
   kFill, 15},
  {L"FillLayer", member<View, &View::intersectionFillLayer, &View::setIntersectionFillLayer>, none, 584, 0, kFill, 16},
  {L"FillLinetype", member<View, &View::intersectionFillLinetype, &View::setIntersectionFillLinetype>, none, 585, 0,
   kFill, 17},
  {L"FillLinetypeScale", member<View, &View::intersectionFillLinetypeScale, &View::setIntersectionFillLinetypeScale>,
   plain, 586, 0, kFill, 18},
  {L"FillPlotStyle", member<View, &View::intersectionFillPlotStyleName, &View::setIntersectionFillPlotStyleName>, none,
   587, 0, kFill, 19, nullptr, nullptr, kPlotStyles},
  {L"FillLineweight", member<View, &View::intersectionFillLineweight, &View::setIntersectionFillLineweight>, none, 588,
   0, kFill, 20},
  {L"FillFaceTransparency",
   member<View, &View::intersectionFillFaceTransparency, &View::setIntersectionFillFaceTransparency>, none, 589, 0,
   kFill, 21},
  {L"BackgroundShow", member<View, &View::backgroundLinesVisible, &View::setBackgroundLinesVisible>, none, 591, 0,
   kBackground, 22},
  {L"BackgroundHiddenLine", member<View, &View::backgroundLinesHiddenLine, &View::setBackgroundLinesHiddenLine>, none,
   592, 0, kBackground, 23},
  {L"BackgroundColor", member<View, &View::backgroundLinesColor, &View::setBackgroundLinesColor>, none, 593, 0,
   kBackground, 24},
  {L"BackgroundLayer", member<View, &View::backgroundLinesLayer, &View::setBackgroundLinesLayer>, none, 594, 0,
   kBackground, 25},
  {L"BackgroundLinetype", member<View, &View::backgroundLinesLinetype, &View::setBackgroundLinesLinetype>, none, 595, 0,
   kBackground, 26},
  {L"BackgroundLinetypeScale",
   member<View, &View::backgroundLinesLinetypeScale, &View::setBackgroundLinesLinetypeScale>, plain, 596, 0,
   kBackground, 27},
  {L"BackgroundPlotStyle", member<View, &View::backgroundLinesPlotStyleName, &View::setBackgroundLinesPlotStyleName>,
   none, 597, 0, kBackground, 28, nullptr, nullptr, kPlotStyles},
  {L"BackgroundLineweight", member<View, &View::backgroundLinesLineweight, &View::setBackgroundLinesLineweight>, none,
   598, 0, kBackground, 29},
  {L"ForegroundShow", member<View, &View::foregroundLinesVisible, &View::setForegroundLinesVisible>, none, 600, 0,
   kCutAway, 30},
  {L"ForegroundHiddenLine", member<View, &View::foregroundLinesHiddenLine, &View::setForegroundLinesHiddenLine>, none,
   601, 0, kCutAway, 31},
  {L"ForegroundColor", member<View, &View::foregroundLinesColor, &View::setForegroundLinesColor>, none, 602, 0,
   kCutAway, 32},
  {L"ForegroundLayer", member<View, &View::foregroundLinesLayer, &View::setForegroundLinesLayer>, none, 603, 0,
   kCutAway, 33},
  {L"ForegroundLinetype", member<View, &View::foregroundLinesLinetype, &View::setForegroundLinesLinetype>, none, 604, 0,
   kCutAway, 34},
  {L"ForegroundLinetypeScale",
   member<View, &View::foregroundLinesLinetypeScale, &View::setForegroundLinesLinetypeScale>, plain, 605, 0, kCutAway,
   35},
  {L"ForegroundPlotStype", member<View, &View::foregroundLinesPlotStyleName, &View::setForegroundLinesPlotStyleName>,
   none, 606, 0, kCutAway, 36, nullptr, nullptr, kPlotStyles},
  {L"ForegroundLineweight", member<View, &View::foregroundLinesLineweight, &View::setForegroundLinesLineweight>, none,
   607, 0, kCutAway, 37},
  {L"ForegroundFaceTransparency",
   member<View, &View::foregroundLinesFaceTransparency, &View::setForegroundLinesFaceTransparency>, none, 608, 0,
   kCutAway, 38},
  {L"ForegroundEdgeTransparency",
   member<View, &View::foregroundLinesEdgeTransparency, &View::setForegroundLinesEdgeTransparency>, none, 609, 0,
   kCutAway, 39},
  {L"CurveTangencyShow", member<View, &View::curveTangencyLinesVisible, &View::setCurveTangencyLinesVisible>, none, 611,
   0, kTangency, 40},
  {L"CurveTangencyColor", member<View, &View::curveTangencyLinesColor, &View::setCurveTangencyLinesColor>, none, 612, 0,
   kTangency, 41},
  {L"CurveTangencyLayer", member<View, &View::curveTangencyLinesLayer, &View::setCurveTangencyLinesLayer>, none, 613, 0,
   kTangency, 42},
  {L"CurveTangencyLinetype", member<View, &View::curveTangencyLinesLinetype, &View::setCurveTangencyLinesLinetype>,
   none, 614, 0, kTangency, 43},
  {L"CurveTangencyLinetypeScale",
   member<View, &View::curveTangencyLinesLinetypeScale, &View::setCurveTangencyLinesLinetypeScale>, plain, 615, 0,
   kTangency, 44},
  {L"CurveTangencyPlotStyle",
   member<View, &View::curveTangencyLinesPlotStyleName, &View::setCurveTangencyLinesPlotStyleName>, none, 616, 0,
   kTangency, 45, nullptr, nullptr, kPlotStyles},
  {L"CurveTangencyLineweight",
   member<View, &View::curveTangencyLinesLineweight, &View::setCurveTangencyLinesLineweight>, none, 617, 0, kTangency,
   46},
};

// --- the section itself

using Section = VxDbSection;
// Group names for the members of the section itself, kept apart from those of the type settings
// above.
constexpr const wchar_t *kObject = L"Section Object", *kGeometry = L"Geometry";

// The vertices of the section line. They can be moved here, but not added or removed, because their number follows from
// the jogs of the line.
struct VertexCollection : VxRxIndexedProperty
{
  // Passes the point type to the base class as the type of the elements. Only counting, reading
  // and writing are overridden below, so this class adds no way to insert or remove a vertex.
  explicit VertexCollection(const wchar_t* name) : VxRxIndexedProperty(name, VxRxValueType::Desc<VxGePoint3d>::value())
  {}

protected:
  // Gives the number of vertices, which bounds the indexes that the two functions below are called
  // with. For an object that is not a section, the count is left alone and the result is
  // WrongClass.
  Velt::ErrorStatus subTryGetCount(const VxRxObject* object, int& count) const override
  {
    const auto* const section = vxrxCast<Section>(object);
    if (!section)
      return Velt::WrongClass;
    count = section->numVertices();
    return Velt::Ok;
  }
  // The index is not checked here. It goes to getVertex as it is, and whatever status that returns
  // goes back to the caller.
  Velt::ErrorStatus subGetValue(const VxRxObject* object, int index, VxRxValue& value) const override
  {
    const auto* const section = vxrxCast<Section>(object);
    if (!section)
      return Velt::WrongClass;
    VxGePoint3d vertex;
    const Velt::ErrorStatus status = section->getVertex(index, vertex);
    // The value is replaced only after a successful read, so a failure leaves the caller's value
    // as it was.
    if (!status)
      value = vertex;
    return status;
  }
  // Takes a non-const object, since the vertex is changed in the section itself. The class is
  // checked before the value, so a wrong object gives WrongClass even if the value is wrong too.
  Velt::ErrorStatus subSetValue(VxRxObject* object, int index, const VxRxValue& value) const override
  {
    auto* const section = vxrxCast<Section>(object);
    if (!section)
      return Velt::WrongClass;
    // The cast gives null unless the value holds a VxGePoint3d. A value of another type is not
    // converted but rejected with InvalidInput, and the section is not touched.
    const auto* const vertex = rxvalue_cast<VxGePoint3d>(&value);
    return vertex ? section->setVertex(index, *vertex) : Velt::InvalidInput;
  }
};

// Has the form that a table row expects of its factory: it takes the name and returns a new
// member. The Vertices row needs it because member<> makes a property with one value, while this
// one is indexed. The caller takes over the new object.
VxRxMember* vertices(const wchar_t* name)
{
  return new VertexCollection(name);
}

// A free function to read the name through, paired in the table with setName. It passes on the
// pointer from getName without copying the text.
const wchar_t* sectionName(const Section& section)
{
  return section.getName();
}

// Returns only the id of the settings and does not open the object behind it. The Settings row has
// no setter, so a section cannot be given other settings through this member.
VxDbObjectId settingsId(const Section& section)
{
  return section.getSettings();
}

// Rows that end after the factory leave the remaining fields at their defaults, so Normal,
// Elevation and similar members carry no unit, numbers or group. Normal, NumVertices and Settings
// have no setter and are read-only. TopPlane, BottomPlane and SectionPlaneOffset are lengths.
// IsLiveSectionEnabled is written through enableLiveSection, which takes the new state and so also
// turns the live section off.
const MemberRow kSectionMembers[] = {
  {L"Normal", member<Section, &Section::normal>},
  {L"IndicatorTransparency", member<Section, &Section::indicatorTransparency, &Section::setIndicatorTransparency>, none,
   548, 6018, kObject, 4},
  {L"IndicatorFillColor", member<Section, &Section::indicatorFillColor, &Section::setIndicatorFillColor>, none, 549,
   6019, kObject, 5},
  {L"VerticalDirection", member<Section, &Section::verticalDirection, &Section::setVerticalDirection>},
  {L"State", member<Section, &Section::state, &Section::setState>, none, 539, 6014, kObject, 2},
  {L"Name", member<Section, sectionName, &Section::setName>, none, 439, 6013, kObject, 1},
  {L"ViewingDirection", member<Section, &Section::viewingDirection, &Section::setViewingDirection>},
  {L"NumVertices", member<Section, &Section::numVertices>, none, 0, 6024},
  {L"Elevation", member<Section, &Section::elevation, &Section::setElevation>},
  {L"TopPlane", member<Section, &Section::topPlane, &Section::setTopPlane>, length, 551, 6022, kGeometry, 10, nullptr,
   L"TopHeight"},
  {L"BottomPlane", member<Section, &Section::bottomPlane, &Section::setBottomPlane>, length, 552, 6023, kGeometry, 20,
   nullptr, L"BottomHeight"},
  {L"IsLiveSectionEnabled", member<Section, &Section::isLiveSectionEnabled, &Section::enableLiveSection>, none, 540,
   6020, kObject, 3, nullptr, L"LiveSectionEnabled"},
  {L"IsSlice", member<Section, &Section::isSlice, &Section::setIsSlice>},
  {L"Vertices", vertices},
  {L"Settings", member<Section, settingsId>, none, 0, 6031},
  {L"ThicknessDepth", member<Section, &Section::thicknessDepth, &Section::setThicknessDepth>},
  {L"SectionPlaneOffset", member<Section, &Section::sectionPlaneOffset, &Section::setSectionPlaneOffset>, length, 457,
   6368, kGeometry, 5},
};

using Menu = VxDbSectionGripMenuContext;
// The menu can change the state, but the section it refers to is read-only.
const MemberRow kMenuMembers[] = {
  {L"SectionId", member<Menu, &Menu::sectionId>},
  {L"State", member<Menu, &Menu::state, &Menu::setState>},
};

}   // namespace

// Written out by hand, unlike the two classes below, because a section has to change an inherited
// member as well as add its own.
void VxDbSection::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  // Puts a hidden property in place of the inherited ShadowDisplay, so that palettes do not offer
  // it for sections. The name must match that of the inherited member exactly. The new property is
  // handed over here and is not deleted in this function.
  overruleInherited(builder, L"ShadowDisplay", new HiddenProperty<VxDbSection>);
  addMembers(builder, kSectionMembers);
}

// These two classes only add members, so the macro with the table is enough. The tables are local
// to this file, so the lines have to stay below them.
QUARNET_MEMBERS(VxDbSectionTypeSettings, kMembers)
QUARNET_MEMBERS(VxDbSectionGripMenuContext, kMenuMembers)
