// The grips of a section: its vertices, arrows that move a segment sideways or the section's top and bottom, one that reverses the
// viewing direction, and one with a menu.
//
// The data of grips stays valid when the grips are requested again, and is deleted only when the host says so.

#include "dbImpSection.h"
#include "dbSectionGripMenuContext.h"
#include "giDraw.h"
#include "giGlyphs.h"
#include "giGrip.h"
#include "hostHelpers.h"
#include "sectionReactorService.h"

using Velt::ErrorStatus;

namespace {

// Distances of grips from the section, in multiples of the grip size.
constexpr double kNearDistance = 2.5, kFarDistance = 4.0;
// Handed to withinViewAngleThreshold in radians, both when getGripPoints decides on the flip grip
// and when drawGrip decides on arrows.
constexpr double kEdgeOnAngle = 15.0 * M_PI / 180.0;
constexpr UInt32 kArrowFlags = 5, kMenuFlags = 0x847;

using Data = VxDbSectionGripData;

// The cast is unchecked. It relies on getGripPoints having stored a VxDbSectionGripData in each
// grip that carries these callbacks. The result may be null, so callers test it.
const Data* dataOf(const VxDbGripData* grip)
{
  return static_cast<const Data*>(grip->appData);
}

// Only the flip grip does its work when picked. The other kinds answer kGoOn, and a drag of them
// ends in moveGripPoints.
int pickGrip(VxDbGripData* grip, const VxDbObjectId& id, int context)
{
  if (context & (VxDbGripData::kSeveralGrips | VxDbGripData::kSeveralEntities))
    return VxDbGripData::kRefused;
  if (!dataOf(grip))
    return VxDbGripData::kFailed;
  if (dataOf(grip)->kind != Data::kFlip)
    return VxDbGripData::kGoOn;
  // Write access is taken only here, after the cheap refusals, so picking an arrow or a vertex
  // doesn't open the section for writing. The flip moves the spots that getGripPoints derived from
  // the viewing direction, hence the different answer kAskAgain.
  const VxDbObjectPointer<VxDbSection> section(id, VxDb::kForWrite);
  if (!section)
    return VxDbGripData::kFailed;
  section->imp()->edit([](SectionShape& shape) { return shape.flip(); });
  return VxDbGripData::kAskAgain;
}

// Attached to segment arrows only. Any status other than kStart is passed on as the end of the
// operation.
void tellReactors(VxDbGripData* grip, const VxDbObjectId& id, int status)
{
  const VxDbSectionReactorService& reactors = VxDbSectionReactorService::instance();
  if (status == VxDbGripData::kStart)
    reactors.fireEventToStartOperateGrip(grip, id);
  else
    reactors.fireEventToEndOperateGrip(grip, id);
}

// The menu serves the first section of the selection; with no ids, the host gets null.
int openMenu(const VxArray<VxDbGripData*>&, const VxArray<VxDbObjectId>& ids, VxDbGripMenuContext*& menu)
{
  menu = ids.isEmpty() ? nullptr : new VxDbSectionGripMenuContext(ids[0]);
  return 0;
}

// Takes the position from the grip or its dragged image, but the directions from the section as it
// is now, so arrows turn with the shape while the grip data stays the same.
void drawGrip(VxDbGripData* grip, VxGiViewportDraw* draw, const VxDbObjectId& id, int drawType, VxGePoint3d* image,
              int sizePx)
{
  constexpr int kOutline = 251;
  const VxDbObjectPointer<VxDbSection> section(id);
  const Data* const data = dataOf(grip);
  // Grip data can outlive a change of the shape, so a stored index may lie past the last segment.
  // The top and bottom arrows carry index -1, which passes this test; they use segment 0 for their
  // direction instead.
  if (!section || !data || data->index >= section->imp()->numSegments())
    return;
  if (drawType != Pellora::kHover && drawType != Pellora::kHot)
    draw->subEntityTraits().setColor(UInt16(VxDbPrefs::get<Int16>(VxDbPrefs::gripColor)));

  const SectionShape& shape = *section->imp();
  // While a grip is dragged, the image point given by the caller replaces the stored position.
  const VxGePoint3d point = image ? *image : grip->point;
  const VxGeVector3d line = shape.getSegmentDirection(0), viewing = shape.viewingDirection();
  const auto isEdgeOn = [&](const VxGeVector3d& direction) {
    return Pellora::withinViewAngleThreshold(direction, draw->viewport().viewDir(), kEdgeOnAngle);
  };
  const auto drawArrow = [&](const VxGeVector3d& direction, const VxGeVector3d& side) {
    Pellora::drawArrowGrip(draw, drawType, point, sizePx, direction, side, kOutline, true, false);
  };
  switch (data->kind)
  {
  case Data::kSegment:
    if (!isEdgeOn(viewing))
      drawArrow(-shape.outwardNormal(data->index), shape.getSegmentDirection(data->index));
    break;
  case Data::kTop:
  case Data::kBottom: {
    const VxGeVector3d vertical = section->verticalDirection() * (data->kind == Data::kTop ? 1.0 : -1.0);
    // An arrow that points along the line of sight shrinks to a spot, and one whose side points
    // that way is seen as a mere line. Both directions are therefore tested.
    if (!isEdgeOn(line) && !isEdgeOn(vertical))
      drawArrow(vertical, line);
    break;
  }
  case Data::kFlip:
    if (!isEdgeOn(viewing))
      Pellora::drawArrow3Grip(draw, drawType, point, sizePx, -viewing, line, kOutline);
    break;
  case Data::kMenu: Pellora::drawMenuGrip(draw, drawType, point, sizePx, kOutline); break;
  default: break;
  }
}

// Returns how far an offset leads along the direction: exactly if the offset was typed or snapped, otherwise as it looks on the
// screen.
double distanceAlong(const VxGeVector3d& direction, const VxGeVector3d& offset, int moveFlags)
{
  // A mask of the three lowest bits; any one of them makes the move exact.
  constexpr int kExactMoves = 7;
  const VxGiViewport* const view = hostInternalServices() ? hostInternalServices()->vxGetCurVP() : nullptr;
  if (moveFlags & kExactMoves || !view)
    return offset.dotProduct(direction);
  // Projects a vector onto the axes of the viewport and drops its depth, so that lengths compare
  // as they look on the screen.
  const auto seen = [&](const VxGeVector3d& vector) {
    return VxGeVector3d(vector.dotProduct(view->xAxis()), vector.dotProduct(view->yAxis()), 0);
  };
  const VxGeVector3d seenOffset = seen(offset), seenDirection = seen(direction);
  // The direction points straight at the viewer, so no movement on the screen can be told apart
  // along it. Returning 0 also avoids a division by zero.
  if (seenDirection.isZeroLength())
    return 0.0;
  // Undoes the foreshortening. If the direction is seen as (0, 0.5) and the offset as (0, -1), the
  // length is 1 / 0.5 = 2, and the negative dot product turns it into -2.
  const double distance = seenOffset.length() / seenDirection.length();
  return seenOffset.dotProduct(seenDirection) < 0 ? -distance : distance;
}

}   // namespace

ErrorStatus VxDbImpSection::getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                          const VxGeVector3d& viewDir, int)
{
  // A section still being built gets no grips, which is not an error. The code below relies on
  // this when it reads the first and last vertices.
  if (m_vertices.length() < leastVertices())
    return Velt::Ok;
  // Scales with the view, so grips keep their distance on the screen. With a view unit of 0.5 and
  // a grip size of 10 this is 5, which puts arrows 12.5 and the flip grip's offsets 20 units away.
  const double size = viewUnit * gripSize;
  const auto add = [&](Data::Kind kind, int segment, int vertex, const VxGePoint3d& point) {
    // The section owns the data and the grip gets a bare pointer to it. Each item is allocated on
    // its own, so its address holds when the container grows.
    m_gripData.push_back(std::make_unique<Data>(kind, segment, vertex));
    auto* const grip = new VxDbGripData;
    grips.append(grip);
    grip->point = point;
    grip->appData = m_gripData.back().get();
    grip->appDataClass = Data::desc();
    grip->hotGrip = pickGrip;
    // Vertex grips get no drawing function and no flags of their own; their kind decides this, not
    // their position.
    if (kind == Data::kFirstVertex || kind == Data::kVertex)
      return grip;
    grip->viewportDraw = drawGrip;
    grip->flags = kArrowFlags;
    return grip;
  };
  const auto addArrow = [&](Data::Kind kind, int segment, int vertex, const VxGePoint3d& base,
                            const VxGeVector3d& direction) {
    VxDbGripData* const grip = add(kind, segment, vertex, base + direction * (kNearDistance * size));
    // The arrow floats beside the section, so the spot on the section that it stands for is kept
    // separately.
    grip->basePoint = base;
    grip->hasBasePoint = true;
    return grip;
  };

  const int last = m_vertices.length() - 1;
  add(Data::kFirstVertex, 0, 0, m_vertices[0]);
  // The test against `last` keeps i + 1 inside the array when there are as many segments as
  // vertices: with four vertices, segment 3 adds an arrow but no vertex grip.
  for (int i = 0; i < numSegments(); ++i)
  {
    addArrow(Data::kSegment, i, -1, getSegmentMidpoint(i), -outwardNormal(i))->gripStatus = tellReactors;
    // The back vertices of a slice follow its thickness.
    if (i < last && !(isSlice() && i > 0))
      add(Data::kVertex, i, i + 1, m_vertices[i + 1]);
  }
  addArrow(Data::kTop, -1, last, getSegmentMidpoint(0) + m_vertical * m_topHeight, m_vertical);
  addArrow(Data::kBottom, -1, last, getSegmentMidpoint(0) - m_vertical * m_bottomHeight, -m_vertical);

  const VxGeVector3d line = sectionLineDirection(), viewing = viewingDirection();
  const VxGeVector3d side = isBounded() ? (m_vertices[last] - m_vertices[0]).normal() : viewing;
  const double away = kFarDistance * size;
  // The direction is that of the view for which the grips were requested. drawGrip tests again for
  // each viewport it draws in.
  if (!Pellora::withinViewAngleThreshold(viewing, viewDir, kEdgeOnAngle))
    add(Data::kFlip, 0, -1, getSegmentMidpoint(0) - (side + line) * away);
  VxDbGripData* const menu = add(Data::kMenu, 0, -1, m_vertices[0] + (line - side - m_vertical) * away);
  // Replaces the arrow flags that `add` has set.
  menu->flags = kMenuFlags;
  menu->rightClick = openMenu;
  return Velt::Ok;
}

// Applies the same offset to each grip in the list. Flip and menu grips fall through to the
// default, since dragging them changes nothing.
ErrorStatus VxDbImpSection::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags)
{
  beginChange();
  if (appData.isEmpty() || m_vertices.length() < leastVertices())
    return Velt::InvalidInput;
  // Heights stay positive. A height of 5 dragged by -7 would become -2, so it remains 5. The
  // bottom height is measured against the vertical, so that dragging downwards enlarges it.
  const auto stretch = [&](double& height, const VxGeVector3d& direction) {
    if (const double changed = height + distanceAlong(direction, offset, flags); changed > 0)
      height = changed;
  };
  for (const void* const item : appData)
  {
    const auto* const grip = static_cast<const Data*>(item);
    if (!grip)
      return Velt::InvalidInput;
    switch (grip->kind)
    {
    case Data::kFirstVertex:
    case Data::kVertex: moveVertex(grip->vertexIndex, offset, true); break;
    case Data::kSegment: moveSegment(grip->index, offset); break;
    case Data::kTop: stretch(m_topHeight, m_vertical); break;
    case Data::kBottom: stretch(m_bottomHeight, -m_vertical); break;
    default: break;
    }
  }
  return Velt::Ok;
}

void VxDbImpSection::gripStatus(VxDb::GripStat status)
{
  // Until this status arrives, grips held by the host may still point to the data, which is why
  // getGripPoints adds to the container and doesn't clear it.
  if (status == VxDb::kGripsToBeDeleted)
    m_gripData.clear();
  VxDbFiledByList::gripStatus(status);
}
