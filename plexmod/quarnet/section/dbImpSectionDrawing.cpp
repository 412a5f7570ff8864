// Drawing, listing and picking of sections. A section is drawn as a translucent wall along its line, the line itself, and the
// outline of what it encloses.
//
// What can be picked is the wall (marker 1) and every single line, from marker 2 on, in the order in which they are drawn.

#include "angles.h"
#include "dbConvert.h"
#include "dbCurves.h"
#include "dbDatabase.h"
#include "dbImpSection.h"
#include "dbStyle.h"
#include "dbSymbolTables.h"
#include "giDraw.h"
#include "giGlyphs.h"
#include "hostHelpers.h"
#include "sectionStyles.h"

using Velt::ErrorStatus;

namespace {

// Draws a section, tells which of its parts can be picked, and lists its properties as text.
// worldDraw() numbers the wall and the lines with selection markers and keeps the highest one in
// m_lastLineMarker, from which getGsMarkersAtSubentPath() later turns a part into markers; before
// the first drawing it finds none. Object snaps and intersections do not depend on a drawing,
// since they work on temporary lines built from the vertices. The section's own visual style is
// looked up by name in the drawing and created when it is first needed.
constexpr Int64 kWallMarker = 1, kFirstLineMarker = 2;
constexpr int kWallPart = 1, kLinesPart = 2;   // indices in sub-entity paths

// Draws lines, each with a marker of its own.
class MarkedLines
{
public:
  explicit MarkedLines(VxGiWorldDraw& draw) : m_draw(draw) {}

  // Three points give two lines, with markers 2 and 3 if they are the first ones drawn. The count
  // goes on over several calls, so the order of the calls in worldDraw() decides the numbers.
  // Fewer than two points draw nothing.
  void draw(const VxGePoint3dArray& points)
  {
    for (int i = 1; i < points.length(); ++i)
    {
      Pellora::disableVisualStyleEdgeModifiers(&m_draw.subEntityTraits(), &m_draw, true, true, false);
      m_draw.subEntityTraits().setSelectionMarker(m_next++);
      m_draw.geometry().polyline(2, &points[i - 1]);
    }
  }
  Int64 last() const { return m_next - 1; }

private:
  VxGiWorldDraw& m_draw;
  Int64 m_next = kFirstLineMarker;
};

// True if the view shows faces. Wireframe views and views without a visual style do not.
bool showsWalls(const VxGiWorldDraw& draw)
{
  if (draw.regenType() == VxGi::kEdgesForAllViews)
    return false;
  // While dragging, the wall is shown without looking at the viewport's style.
  if (draw.isDragging())
    return true;
  VeltInternalServices* const services = hostInternalServices();
  const VxGiViewport* const view = services ? services->vxGetCurVP() : nullptr;
  if (!view || view->visualStyle().isNull())
    return false;
  const VxDbObjectPointer<VxDbVisualStyle> style(view->visualStyle());
  // A style that cannot be opened counts as one that shows faces.
  return !style || style->type() != VxDbVisualStyle::kWireframe;
}

}   // namespace

bool VxDbImpSection::worldDraw(VxGiWorldDraw* draw)
{
  if (vxdbIsVeltSectionDisabled())
    return true;
  if (numSectionLineVertices() < 2)
    return false;
  VxGiSubEntityTraits& traits = draw->subEntityTraits();
  // Kept to be restored at the end, because the wall needs its fill switched on. The early returns
  // above come before any trait is changed.
  const int fillBefore = traits.fillType();
  traits.setSelectionMarker(kWallMarker);
  traits.setTrueColor(m_fillColor.entityColor());
  traits.setFillType(VxGiSubEntityTraits::kFillAlways);
  if (showsWalls(*draw))
    drawIndicator(*draw);

  // The traits still hold the wall's fill color at the first use, so layer, color and linetype are
  // all set again before lines are drawn.
  const auto useOwnLook = [&](const VxDbObjectId& layer) {
    traits.setLayer(layer);
    traits.setTrueColor(color().entityColor());
    traits.setLinetype(linetypeId());
  };
  MarkedLines lines(*draw);
  const auto drawParts = [&](int parts) {
    VxGePoint3dArray points;
    getSubItemPoints(parts, points, true);
    lines.draw(points);
  };
  useOwnLook(layerId());
  drawParts(kLine);
  // Draw everything else on a layer that is never plotted.
  if (const VxDbObjectId neverPlotted = VxDbSymbolUtilities::layerDefpointsId(database()); !neverPlotted.isNull())
    useOwnLook(neverPlotted);
  // From here on the lines are on the unplotted layer if the drawing has one, otherwise they stay
  // on the section's own layer.
  const bool isVolume = m_state == VxDbSection::kVolume;
  if (isVolume)
  {
    drawParts(kLineTop);
    drawParts(kLineBottom);
  }
  if (isBounded())
    drawParts(kBackLine);
  if (isVolume)
  {
    drawParts(kBackLineTop);
    drawParts(kBackLineBottom);
    VxGePoint3dArray back;
    getBackLinePoints(back, false);
    // One upright for each corner of the back line: with a top height of 3 and a bottom height of
    // 1 it is 4 long and passes through the corner.
    for (const VxGePoint3d& corner : back)
    {
      VxGePoint3dArray upright;
      upright.append(corner + m_vertical * m_topHeight);
      upright.append(corner - m_vertical * m_bottomHeight);
      lines.draw(upright);
    }
  }
  // If no line was drawn this would be 1, the wall's marker, so the loop over line markers would
  // stay empty.
  m_lastLineMarker = lines.last();
  traits.setFillType(fillBefore);
  return true;
}

// Builds the wall from one four-cornered face per segment of the section line. Marker, color and
// fill must have been set by the caller. The top and bottom lines are read with the same index, so
// both need the same number of points.
void VxDbImpSection::drawIndicator(VxGiWorldDraw& draw) const
{
  VxGePoint3dArray top, bottom;
  getSubItemPoints(kLineTop, top, false);
  getSubItemPoints(kLineBottom, bottom, false);
  const VxDbObjectId style = indicatorVisualStyle();
  if (!style.isNull())
    draw.subEntityTraits().setVisualStyle(style);
  for (int i = 1; i < top.length(); ++i)
  {
    const VxGePoint3d corners[] = {top[i - 1], top[i], bottom[i], bottom[i - 1]};
    // The leading 4 is the number of corners; the indices follow the rim, along the top and back
    // along the bottom.
    const int face[] = {4, 0, 1, 2, 3};
    draw.geometry().shell(4, corners, 5, face);
  }
  // Takes the style off again, so that the lines drawn after the wall do not get it.
  if (!style.isNull())
    draw.subEntityTraits().setVisualStyle(VxDbObjectId());
}

// --- the section's own visual style

VxString VxDbImpSection::visualStyleName() const
{
  // A section with handle 2A uses "VxSection2A". Sections outside a drawing have no handle to add
  // and share the bare name.
  return VxString(L"VxSection").append(isResident() ? objectId().handle().toString() : VxString());
}

VxDbObjectId VxDbImpSection::indicatorVisualStyle() const
{
  VxDbDatabase* const drawing = ownOrWorkingDatabase(this);
  // A style that exists is returned as it is; a changed transparency reaches it through
  // updateIndicatorVisualStyle().
  const VxDbObjectId present = findSectionVisualStyle(drawing, visualStyleName());
  return present.isNull() ? setSectionVisualStyle(drawing, visualStyleName(), m_transparency, kUnchangedTransparency)
                          : present;
}

void VxDbImpSection::updateIndicatorVisualStyle() const
{
  VxDbDatabase* const drawing = ownOrWorkingDatabase(this);
  if (!findSectionVisualStyle(drawing, visualStyleName()).isNull())
    setSectionVisualStyle(drawing, visualStyleName(), m_transparency, kUnchangedTransparency);
}

// --- picked

ErrorStatus VxDbImpSection::getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers)
{
  const Int64 part = path.subentId().index();
  // With a last marker of 5, the wall part gives marker 1 and the lines part gives 2 to 5. Zero
  // means that the section has not been drawn, and then nothing is added.
  if (part == kWallPart && m_lastLineMarker)
    markers.append(kWallMarker);
  else if (part == kLinesPart)
    for (Int64 marker = kFirstLineMarker; marker <= m_lastLineMarker; ++marker)
      markers.append(marker);
  return Velt::Ok;
}

namespace {

// Replaces a path to the whole section by one to its lines, because a highlighted wall would hide the model.
VxDbFullSubentPath shownPath(const VxDbFullSubentPath& path, const VxDbObjectId& section)
{
  return path.subentId().isNull() ? VxDbFullSubentPath(section, VxDb::kEdgeSubentType, kLinesPart) : path;
}

}   // namespace

// Must replace the path in the same way as unhighlight(), otherwise the highlight would be put on
// one part and taken off another.
ErrorStatus VxDbImpSection::highlight(const VxDbFullSubentPath& path, bool all)
{
  return VxDbFiledByList::highlight(shownPath(path, objectId()), all);
}

ErrorStatus VxDbImpSection::unhighlight(const VxDbFullSubentPath& path, bool all)
{
  return VxDbFiledByList::unhighlight(shownPath(path, objectId()), all);
}

// The marker is ignored: the lines along the section, and for a volume also those at its top,
// bottom and vertices, are all offered.
ErrorStatus VxDbImpSection::getOsnapPoints(int mode, Int64, const VxGePoint3d& pick, const VxGePoint3d& last,
                                           const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                           const VxGeMatrix3d& insertion)
{
  const auto snapTo = [&](const VxGePoint3d& start, const VxGePoint3d& end) {
    VxDbLine(start, end).getOsnapPoints(mode, 0, pick, last, view, points, geomIds, insertion);
  };
  const auto snapToOutline = [&](const VxGeVector3d& height) {
    VxGePoint3d start, end;
    for (int i = 0; getSegmentPoints(i, start, end); ++i)
      snapTo(start + height, end + height);
  };
  snapToOutline(VxGeVector3d());
  if (m_state != VxDbSection::kVolume)
    return Velt::Ok;
  const VxGeVector3d top = m_vertical * m_topHeight, bottom = m_vertical * -m_bottomHeight;
  snapToOutline(top);
  snapToOutline(bottom);
  for (const VxGePoint3d& vertex : m_vertices)
  {
    // Two lines per vertex: with heights 3 and 1 the first runs from 0 to 3 and the second from 3
    // down to -1, so the vertex itself is an end point as well as the top and the bottom.
    snapTo(vertex, vertex + top);
    snapTo(vertex + top, vertex + bottom);
  }
  return Velt::Ok;
}

ErrorStatus VxDbImpSection::intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                          Int64 thisMarker, Int64 otherMarker)
{
  // These markers count segments from 1, unlike those of worldDraw(), where 1 is the wall. A line
  // with three vertices accepts 1 and 2; a marker of 0 is refused.
  if (thisMarker < 1 || thisMarker >= numSectionLineVertices())
    return Velt::OutOfRange;
  return VxDbLine(m_vertices[int(thisMarker) - 1], m_vertices[int(thisMarker)])
    .intersectWith(other, type, points, 0, otherMarker);
}

ErrorStatus VxDbImpSection::intersectWith(const VxDbEntity* other, VxDb::Intersect type,
                                          const VxGePlane& projectionPlane, VxGePoint3dArray& points, Int64 thisMarker,
                                          Int64 otherMarker)
{
  if (thisMarker < 1 || thisMarker >= numSectionLineVertices())
    return Velt::OutOfRange;
  return VxDbLine(m_vertices[int(thisMarker) - 1], m_vertices[int(thisMarker)])
    .intersectWith(other, type, projectionPlane, points, 0, otherMarker);
}

// --- listed

namespace {

// Numbers of resource strings that printLine() uses as formats, so their placeholders must fit the
// values that list() passes. The slice, plane, boundary and volume texts are instead inserted into
// StateText.
enum TextId {
  NameText = 9260,
  StateText = 9261,
  PlaneText = 9262,
  BoundaryText = 9263,
  VolumeText = 9264,
  StartPointText = 9265,
  LineAngleText = 9266,
  ViewingDirectionText = 9267,
  TopHeightText = 9268,
  BottomHeightText = 9269,
  FirstSideText = 9270,
  SecondSideText = 9271,
  VertexText = 9272,
  SliceText = 9287
};

template<class... Values>
void printLine(int text, const Values&... values)
{
  vxutPrintf(loadResourceString(text).c_str(), values...);
}

// Lists a point or a direction in the user's coordinate system.
void printPoint(int text, const VxGePoint3d& point, bool asVector = false)
{
  // Starts as the world point, which is what gets printed if the conversion leaves it alone.
  VxGePoint3d seen = point;
  vxdbWcs2Ucs(point, seen, asVector);
  printLine(text, seen.x, seen.y, seen.z);
}

// Empty for a direction perpendicular to the user's xy plane.
VxString angleText(const VxGeVector3d& direction, const VxDbHeader* header)
{
  VxGePoint3d seen;
  vxdbWcs2Ucs(VxGePoint3d() + direction, seen, true);
  if (!header || VxGeVector3d(seen.x, seen.y, 0).isZeroLength())
    return VxString();
  // Stands in when the host offers no services, so that angles can still be formatted.
  VeltInternalServices usual;
  VeltInternalServices& services = hostInternalServices() ? *hostInternalServices() : usual;
  return services.formatAngle(normalizeAngle(std::atan2(seen.y, seen.x)), header->aunits(), header->auprec());
}

}   // namespace

void VxDbImpSection::list()
{
  VxDbFiledByList::list();
  const VxDbHeader* const header = databaseHeaderOf(this);
  // Slices are tested first, because a slice read from a file has the boundary state and would be
  // listed as a boundary.
  const int stateText = isSlice()                           ? SliceText
                        : m_state == VxDbSection::kBoundary ? BoundaryText
                        : m_state == VxDbSection::kVolume   ? VolumeText
                                                            : PlaneText;
  printLine(NameText, m_name);
  printLine(StateText, loadResourceString(stateText));
  if (m_vertices.length() >= 2)
  {
    printPoint(StartPointText, m_vertices[0]);
    if (const VxString angle = angleText(m_vertices[1] - m_vertices[0], header); !angle.isEmpty())
      printLine(LineAngleText, angle);
  }
  printPoint(ViewingDirectionText, VxGePoint3d() + viewingDirection(), true);
  printLine(TopHeightText, m_topHeight);
  printLine(BottomHeightText, m_bottomHeight);
  VxGePoint3dArray outline;
  getBackLinePoints(outline, true);
  // The sides are taken from corner 3 to 2 and from 0 to 1, so parallel sides give equal angles:
  // (0,0), (0,2), (4,2), (4,0) yields the direction (0,2) twice.
  if (isBounded() && outline.length() == 4)
  {
    printLine(FirstSideText, angleText(outline[2] - outline[3], header));
    printLine(SecondSideText, angleText(outline[1] - outline[0], header));
  }
  for (const VxGePoint3d& vertex : m_vertices)
    printPoint(VertexText, vertex);
}
