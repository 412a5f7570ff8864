// What palettes show of a section, of the settings of a section type, and of the menu of a section.

#include "dbExtensions.h"
#include "memberOverrules.h"
#include "moduleProperty.h"
#include "section/dbSectionTypeSettings.h"
#include "valueTypes.h"

namespace {

using View = VxDbSectionTypeSettings;
using namespace MemberUnit;

constexpr const wchar_t *boundary = L"Intersection Boundary", *fill = L"Intersection Fill",
                        *background = L"Background Lines", *cutAway = L"Cut-away Geometry",
                        *tangency = L"Curve Tangency Lines";
constexpr const wchar_t* plotStyles = L"/PlotStyleNameDictionaryId/Items";

// NotApplicable if the fill shows a predefined or custom pattern, because these define their own spacing.
Velt::ErrorStatus setFillSpacing(View& view, double spacing)
{
  const VxDbSectionSettings* const settings = view.sectionSettings();
  VxDbHatch::HatchPatternType type = VxDbHatch::kUserDefined;
  view.intersectionFillHatchPatternType(type);
  const bool isPattern = type == VxDbHatch::kPreDefined || type == VxDbHatch::kCustomDefined;
  if (settings && isPattern && settings->hatchVisibility(view.sectionType(), VxDbSectionSettings::kIntersectionFill))
    return Velt::NotApplicable;
  return view.setIntersectionFillHatchSpacing(spacing);
}

const MemberRow members[] = {
  {L"BoundaryColor", member<View, &View::intersectionBoundaryColor, &View::setIntersectionBoundaryColor>, none, 570, 0,
   boundary, 1},
  {L"BoundaryLayer", member<View, &View::intersectionBoundaryLayer, &View::setIntersectionBoundaryLayer>, none, 571, 0,
   boundary, 2},
  {L"BoundaryLinetype", member<View, &View::intersectionBoundaryLinetype, &View::setIntersectionBoundaryLinetype>, none,
   572, 0, boundary, 3},
  {L"BoundaryLinetypeScale",
   member<View, &View::intersectionBoundaryLinetypeScale, &View::setIntersectionBoundaryLinetypeScale>, plain, 573, 0,
   boundary, 4},
  {L"BoundaryPlotName",
   member<View, &View::intersectionBoundaryPlotStyleName, &View::setIntersectionBoundaryPlotStyleName>, none, 574, 0,
   boundary, 5, nullptr, nullptr, plotStyles},
  {L"BoundaryLineweight", member<View, &View::intersectionBoundaryLineweight, &View::setIntersectionBoundaryLineweight>,
   none, 575, 0, boundary, 6},
  {L"BoundaryDivisionLines",
   member<View, &View::intersectionBoundaryDivisionLines, &View::setIntersectionBoundaryDivisionLines>, none, 576, 0,
   boundary, 7},
  {L"BoundaryShow", member<View, &View::intersectionBoundaryVisible, &View::setIntersectionBoundaryVisible>, none, 702,
   0, boundary, 8},
  {L"FillShow", member<View, &View::intersectionFillVisible, &View::setIntersectionFillVisible>, none, 578, 0, fill, 9},
  {L"FillFaceHatch", member<View, &View::intersectionFillFaceHatch, &View::setIntersectionFillFaceHatch>, none, 579, 0,
   fill, 10},
  {L"FillAngle", member<View, &View::intersectionFillHatchAngle, &View::setIntersectionFillHatchAngle>, angle, 580, 0,
   fill, 12},
  {L"FillHatchScale", member<View, &View::intersectionFillHatchScale, &View::setIntersectionFillHatchScale>, plain, 581,
   0, fill, 13},
  {L"FillHatchSpacing", member<View, &View::intersectionFillHatchSpacing, setFillSpacing>, length, 582, 0, fill, 14},
  {L"IntersectionFillColor", member<View, &View::intersectionFillColor, &View::setIntersectionFillColor>, none, 583, 0,
   fill, 15},
  {L"FillLayer", member<View, &View::intersectionFillLayer, &View::setIntersectionFillLayer>, none, 584, 0, fill, 16},
  {L"FillLinetype", member<View, &View::intersectionFillLinetype, &View::setIntersectionFillLinetype>, none, 585, 0,
   fill, 17},
  {L"FillLinetypeScale", member<View, &View::intersectionFillLinetypeScale, &View::setIntersectionFillLinetypeScale>,
   plain, 586, 0, fill, 18},
  {L"FillPlotStyle", member<View, &View::intersectionFillPlotStyleName, &View::setIntersectionFillPlotStyleName>, none,
   587, 0, fill, 19, nullptr, nullptr, plotStyles},
  {L"FillLineweight", member<View, &View::intersectionFillLineweight, &View::setIntersectionFillLineweight>, none, 588,
   0, fill, 20},
  {L"FillFaceTransparency",
   member<View, &View::intersectionFillFaceTransparency, &View::setIntersectionFillFaceTransparency>, none, 589, 0,
   fill, 21},
  {L"BackgroundShow", member<View, &View::backgroundLinesVisible, &View::setBackgroundLinesVisible>, none, 591, 0,
   background, 22},
  {L"BackgroundHiddenLine", member<View, &View::backgroundLinesHiddenLine, &View::setBackgroundLinesHiddenLine>, none,
   592, 0, background, 23},
  {L"BackgroundColor", member<View, &View::backgroundLinesColor, &View::setBackgroundLinesColor>, none, 593, 0,
   background, 24},
  {L"BackgroundLayer", member<View, &View::backgroundLinesLayer, &View::setBackgroundLinesLayer>, none, 594, 0,
   background, 25},
  {L"BackgroundLinetype", member<View, &View::backgroundLinesLinetype, &View::setBackgroundLinesLinetype>, none, 595, 0,
   background, 26},
  {L"BackgroundLinetypeScale",
   member<View, &View::backgroundLinesLinetypeScale, &View::setBackgroundLinesLinetypeScale>, plain, 596, 0, background,
   27},
  {L"BackgroundPlotStyle", member<View, &View::backgroundLinesPlotStyleName, &View::setBackgroundLinesPlotStyleName>,
   none, 597, 0, background, 28, nullptr, nullptr, plotStyles},
  {L"BackgroundLineweight", member<View, &View::backgroundLinesLineweight, &View::setBackgroundLinesLineweight>, none,
   598, 0, background, 29},
  {L"ForegroundShow", member<View, &View::foregroundLinesVisible, &View::setForegroundLinesVisible>, none, 600, 0,
   cutAway, 30},
  {L"ForegroundHiddenLine", member<View, &View::foregroundLinesHiddenLine, &View::setForegroundLinesHiddenLine>, none,
   601, 0, cutAway, 31},
  {L"ForegroundColor", member<View, &View::foregroundLinesColor, &View::setForegroundLinesColor>, none, 602, 0, cutAway,
   32},
  {L"ForegroundLayer", member<View, &View::foregroundLinesLayer, &View::setForegroundLinesLayer>, none, 603, 0, cutAway,
   33},
  {L"ForegroundLinetype", member<View, &View::foregroundLinesLinetype, &View::setForegroundLinesLinetype>, none, 604, 0,
   cutAway, 34},
  {L"ForegroundLinetypeScale",
   member<View, &View::foregroundLinesLinetypeScale, &View::setForegroundLinesLinetypeScale>, plain, 605, 0, cutAway,
   35},
  {L"ForegroundPlotStype", member<View, &View::foregroundLinesPlotStyleName, &View::setForegroundLinesPlotStyleName>,
   none, 606, 0, cutAway, 36, nullptr, nullptr, plotStyles},
  {L"ForegroundLineweight", member<View, &View::foregroundLinesLineweight, &View::setForegroundLinesLineweight>, none,
   607, 0, cutAway, 37},
  {L"ForegroundFaceTransparency",
   member<View, &View::foregroundLinesFaceTransparency, &View::setForegroundLinesFaceTransparency>, none, 608, 0,
   cutAway, 38},
  {L"ForegroundEdgeTransparency",
   member<View, &View::foregroundLinesEdgeTransparency, &View::setForegroundLinesEdgeTransparency>, none, 609, 0,
   cutAway, 39},
  {L"CurveTangencyShow", member<View, &View::curveTangencyLinesVisible, &View::setCurveTangencyLinesVisible>, none, 611,
   0, tangency, 40},
  {L"CurveTangencyColor", member<View, &View::curveTangencyLinesColor, &View::setCurveTangencyLinesColor>, none, 612, 0,
   tangency, 41},
  {L"CurveTangencyLayer", member<View, &View::curveTangencyLinesLayer, &View::setCurveTangencyLinesLayer>, none, 613, 0,
   tangency, 42},
  {L"CurveTangencyLinetype", member<View, &View::curveTangencyLinesLinetype, &View::setCurveTangencyLinesLinetype>,
   none, 614, 0, tangency, 43},
  {L"CurveTangencyLinetypeScale",
   member<View, &View::curveTangencyLinesLinetypeScale, &View::setCurveTangencyLinesLinetypeScale>, plain, 615, 0,
   tangency, 44},
  {L"CurveTangencyPlotStyle",
   member<View, &View::curveTangencyLinesPlotStyleName, &View::setCurveTangencyLinesPlotStyleName>, none, 616, 0,
   tangency, 45, nullptr, nullptr, plotStyles},
  {L"CurveTangencyLineweight",
   member<View, &View::curveTangencyLinesLineweight, &View::setCurveTangencyLinesLineweight>, none, 617, 0, tangency,
   46},
};

// --- the section itself

using Section = VxDbSection;
constexpr const wchar_t *object = L"Section Object", *geometry = L"Geometry";

// The vertices of the section line. They can be moved here, but not added or removed, because their number follows from
// the jogs of the line.
struct VertexCollection : VxRxIndexedProperty
{
  explicit VertexCollection(const wchar_t* name) : VxRxIndexedProperty(name, VxRxValueType::Desc<VxGePoint3d>::value())
  {}

protected:
  Velt::ErrorStatus subTryGetCount(const VxRxObject* object, int& count) const override
  {
    const auto* const section = vxrxCast<Section>(object);
    if (!section)
      return Velt::WrongClass;
    count = section->numVertices();
    return Velt::Ok;
  }
  Velt::ErrorStatus subGetValue(const VxRxObject* object, int index, VxRxValue& value) const override
  {
    const auto* const section = vxrxCast<Section>(object);
    if (!section)
      return Velt::WrongClass;
    VxGePoint3d vertex;
    const Velt::ErrorStatus status = section->getVertex(index, vertex);
    if (!status)
      value = vertex;
    return status;
  }
  Velt::ErrorStatus subSetValue(VxRxObject* object, int index, const VxRxValue& value) const override
  {
    auto* const section = vxrxCast<Section>(object);
    if (!section)
      return Velt::WrongClass;
    const auto* const vertex = rxvalue_cast<VxGePoint3d>(&value);
    return vertex ? section->setVertex(index, *vertex) : Velt::InvalidInput;
  }
};

VxRxMember* vertices(const wchar_t* name)
{
  return new VertexCollection(name);
}

const wchar_t* sectionName(const Section& section)
{
  return section.getName();
}

VxDbObjectId settingsId(const Section& section)
{
  return section.getSettings();
}

const MemberRow sectionMembers[] = {
  {L"Normal", member<Section, &Section::normal>},
  {L"IndicatorTransparency", member<Section, &Section::indicatorTransparency, &Section::setIndicatorTransparency>, none,
   548, 6018, object, 4},
  {L"IndicatorFillColor", member<Section, &Section::indicatorFillColor, &Section::setIndicatorFillColor>, none, 549,
   6019, object, 5},
  {L"VerticalDirection", member<Section, &Section::verticalDirection, &Section::setVerticalDirection>},
  {L"State", member<Section, &Section::state, &Section::setState>, none, 539, 6014, object, 2},
  {L"Name", member<Section, sectionName, &Section::setName>, none, 439, 6013, object, 1},
  {L"ViewingDirection", member<Section, &Section::viewingDirection, &Section::setViewingDirection>},
  {L"NumVertices", member<Section, &Section::numVertices>, none, 0, 6024},
  {L"Elevation", member<Section, &Section::elevation, &Section::setElevation>},
  {L"TopPlane", member<Section, &Section::topPlane, &Section::setTopPlane>, length, 551, 6022, geometry, 10, nullptr,
   L"TopHeight"},
  {L"BottomPlane", member<Section, &Section::bottomPlane, &Section::setBottomPlane>, length, 552, 6023, geometry, 20,
   nullptr, L"BottomHeight"},
  {L"IsLiveSectionEnabled", member<Section, &Section::isLiveSectionEnabled, &Section::enableLiveSection>, none, 540,
   6020, object, 3, nullptr, L"LiveSectionEnabled"},
  {L"IsSlice", member<Section, &Section::isSlice, &Section::setIsSlice>},
  {L"Vertices", vertices},
  {L"Settings", member<Section, settingsId>, none, 0, 6031},
  {L"ThicknessDepth", member<Section, &Section::thicknessDepth, &Section::setThicknessDepth>},
  {L"SectionPlaneOffset", member<Section, &Section::sectionPlaneOffset, &Section::setSectionPlaneOffset>, length, 457,
   6368, geometry, 5},
};

using Menu = VxDbSectionGripMenuContext;
const MemberRow menuMembers[] = {
  {L"SectionId", member<Menu, &Menu::sectionId>},
  {L"State", member<Menu, &Menu::state, &Menu::setState>},
};

}   // namespace

void VxDbSection::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  overruleInherited(builder, L"ShadowDisplay", new HiddenProperty<VxDbSection>);
  addMembers(builder, sectionMembers);
}

QUARNET_MEMBERS(VxDbSectionTypeSettings, members)
QUARNET_MEMBERS(VxDbSectionGripMenuContext, menuMembers)
