// The five grips of a helix, and what dragging them does to its parameters.

#include "geMatrix.h"
#include "giGlyphs.h"
#include "grips/gripView.h"
#include "helixDimensions.h"
#include "hostHelpers.h"

using Velt::ErrorStatus;

namespace {

constexpr double kBottomGripDistance = 2.0;   // below the axis point, in multiples of the grip size
constexpr double kEdgeOnAngle = 75.0 * M_PI / 180.0;

// A grip callback installed by addTriangle, so the application data is the VxGripHelixAppData that
// add() attached. If an image point is passed, the triangle is drawn there instead of at the
// grip's own point.
void drawTriangle(VxDbGripData* grip, VxGiViewportDraw* draw, const VxDbObjectId&, int drawType, VxGePoint3d* image,
                  int sizePx)
{
  const auto* const data = static_cast<const VxGripHelixAppData*>(grip->appData);
  Pellora::drawTriangleGrip(draw, drawType, image ? *image : grip->point, sizePx, data->direction, data->side, 0);
}

// Indices of the points that getGripPoints and getStretchPoints return. The bottom can be stretched, but is not returned.
enum GripPoint { AxisPoint, StartPoint, TopPoint, EndPoint, GripPointCount };
// The first three values must keep the order in which getStretchPoints appends its points.
// StretchBottom stays behind them so that it does not shift their indices.
enum StretchPoint { StretchStart, StretchEnd, StretchTop, StretchBottom, StretchPointCount };

// Also rejects negative indices. An empty list passes. The callers check the whole list before the
// first drag, so one bad index prevents every change of the parameters.
bool areAllBelow(const VxArray<int>& indices, int count)
{
  for (const int index : indices)
    if (index < 0 || index >= count)
      return false;
  return true;
}

}   // namespace

// Inside a create scope the curve has not been remade yet, so this is still the end from before
// the changes. Without a curve, the result is a default point.
VxGePoint3d VxDbImpHelix::endPoint() const
{
  VxGePoint3d end;
  if (!isCurvePtrNull())
    curve()->hasEndPoint(end);
  return end;
}

// The position along the axis does not count: with the z axis through the origin, (3, 4, 9) has
// the distance 5.
double VxDbImpHelix::distanceFromAxis(const VxGePoint3d& point) const
{
  return (point - axisPoint()).orthoProject(axisVector()).length();
}

// --- offering

ErrorStatus VxDbImpHelix::getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                        const VxGeVector3d& viewDir, int flags)
{
  if (isCurvePtrNull())
    return Velt::NotApplicable;
  // Works on a copy, because offering grips must not change the helix. The drags convert m_data in
  // the same way, so the grips and the dragged parameters agree about where the axis points.
  VxDbHelixData data = m_data;
  data.makeTurnHeightPositive();
  const VxGePoint3d center = data.axisPoint, top = data.topCenter();

  // The helix keeps ownership of the application data in m_gripData, and the grip holds a plain
  // pointer to it. The grip itself is handed over in the array. A point that coincides with its
  // base gives no direction, so a perpendicular of the axis is used instead.
  const auto add = [&](VxGripHelixAppData::Grip index, const VxGePoint3d& point, const VxGePoint3d& base) {
    auto* const own = new VxGripHelixAppData(index);
    m_gripData.emplace_back(own);
    own->point = point;
    own->direction = point == base ? data.axisVector.perpVector() : (point - base).normal();
    own->side = own->direction.perpVector();
    auto* const grip = new VxDbGripData;
    grips.append(grip);
    grip->point = point;
    grip->appData = own;
    grip->appDataClass = VxGripHelixAppData::desc();
    if (flags & VxDbGripData::kWithDimensions)
    {
      grip->flags |= VxDbGripData::kHasDimensions;
      grip->hoverDimensions = addHoverDimensions;
      grip->hotGripDimensions = addEditDimensions;
    }
    return own;
  };
  const auto addTriangle = [&](VxGripHelixAppData::Grip index, const VxGePoint3d& point, const VxGePoint3d& base) {
    // add() has just appended the grip, so grips.last() is the one that belongs to this data.
    VxGripHelixAppData* const own = add(index, point, base);
    grips.last()->viewportDraw = drawTriangle;
    // Triangles on the axis would often be seen edge-on, so turn them towards the viewer.
    if (index != VxGripHelixAppData::End && Pellora::withinViewAngleThreshold(own->side, viewDir, kEdgeOnAngle))
      own->side.rotateBy(M_PI / 2, own->direction);
  };

  add(VxGripHelixAppData::Start, data.startPoint, center);
  // In this state moveGripPoints moves the helix as a whole, whichever grip is dragged, so one
  // grip is enough.
  if (associativePersistenceIsOff())
    return Velt::Ok;
  addTriangle(VxGripHelixAppData::End, endPoint(), top);
  // The grip is at the axis point, but its application data records the end of the curve. dragGrip
  // moves this grip by the offset and does not need the recorded point.
  add(VxGripHelixAppData::Axis, center, center)->point = endPoint();
  addTriangle(VxGripHelixAppData::Top, top, center);
  addTriangle(VxGripHelixAppData::Bottom, center - data.axisVector * (kBottomGripDistance * gripSize * viewUnit), top);
  return Velt::Ok;
}

ErrorStatus VxDbImpHelix::getGripPoints(VxGePoint3dArray& points, VxArray<int>&, VxArray<int>&)
{
  if (isCurvePtrNull())
    return Velt::NotApplicable;
  // The order must match GripPoint, because moveGripPoints receives indices into this list.
  for (const VxGePoint3d& point : {axisPoint(), startPoint(), m_data.topCenter(), endPoint()})
    points.append(point);
  return Velt::Ok;
}

ErrorStatus VxDbImpHelix::getStretchPoints(VxGePoint3dArray& points)
{
  if (isCurvePtrNull())
    return Velt::NotApplicable;
  for (const VxGePoint3d& point : {curve()->controlPointAt(0), endPoint(), m_data.topCenter()})
    points.append(point);
  return Velt::Ok;
}

// Deleting the grip data leaves the appData pointers of grips handed out earlier dangling, so
// those grips must not be used afterwards.
void VxDbImpHelix::gripStatus(VxDb::GripStat status)
{
  if (status == VxDb::kGripsToBeDeleted)
    m_gripData.clear();
  else if (status == VxDb::kDimDataToBeDeleted)
    m_dimensionRecords.clear();
}

// --- dragging

ErrorStatus VxDbImpHelix::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags)
{
  beginChange();
  if (appData.isEmpty() || offset.isZeroLength())
    return Velt::Ok;
  // Each entry is dereferenced below, so a null one has to be rejected before anything is changed.
  if (appData.contains(nullptr))
    return Velt::InvalidInput;
  if (associativePersistenceIsOff())
    return transformBy(VxGeMatrix3d::translation(offset));

  m_data.makeTurnHeightPositive();
  // Copied after the conversion, so that axisFlipped below reports a reversal caused by the drag
  // and not one caused by the conversion.
  const VxDbHelixData before = m_data;
  // If several grips are dragged, only one of them is at the snapped point.
  const bool isSnapped = flags & (GripMove::Snapped | GripMove::Tracked) && appData.length() == 1;
  // The scope lets several grips change the parameters one after the other while the curve is made
  // once, at the end. A failure therefore shows up there, and the parameters have to be put back
  // from the copy.
  beginCreateHelixScope();
  for (void* const grip : appData)
    dragGrip(*static_cast<VxGripHelixAppData*>(grip), offset, isSnapped);
  if (const ErrorStatus status = endCreateHelixScope())
  {
    m_data = before;
    return status;
  }
  auto& first = *static_cast<VxGripHelixAppData*>(appData.first());
  first.axisFlipped = axisVector() != before.axisVector;
  if (appData.length() > 1)
    first.hideDimData();   // it would show only one of the changes
  else
    updateDimensions(*this, before, first, offset);
  return Velt::Ok;
}

void VxDbImpHelix::dragGrip(const VxGripHelixAppData& grip, const VxGeVector3d& offset, bool isSnapped)
{
  // Starts from the grip's recorded point, not from a helix parameter, because the bottom grip is
  // drawn at a distance from the axis point.
  const VxGePoint3d point = grip.point + offset;
  const VxGePoint3d* const snappedTo = isSnapped ? &point : nullptr;
  switch (grip.index)
  {
  case VxGripHelixAppData::Start:
    moveStartTo(grip.startDraggedBy(offset, startPoint(), axisPoint(), axisVector()));
    break;
  case VxGripHelixAppData::End: dragEnd(offset); break;
  case VxGripHelixAppData::Axis: setAxisPoint(axisPoint() + offset, true); break;
  case VxGripHelixAppData::Top: dragTop(offset, snappedTo); break;
  case VxGripHelixAppData::Bottom: dragBottom(offset, snappedTo); break;
  }
}

ErrorStatus VxDbImpHelix::moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  beginChange();
  if (!areAllBelow(indices, GripPointCount))
    return Velt::OutOfRange;
  m_data.makeTurnHeightPositive();
  const VxDbHelixData before = m_data;
  beginCreateHelixScope();
  for (const int index : indices)
    switch (index)
    {
    case AxisPoint: setAxisPoint(axisPoint() + offset, true); break;
    case StartPoint: moveStartTo(startPoint() + offset); break;
    case TopPoint: dragTop(offset); break;
    case EndPoint: dragEnd(offset); break;
    }
  rebuildCurve();   // also when nothing has moved
  const ErrorStatus status = endCreateHelixScope();
  if (status)
    m_data = before;
  return status;
}

ErrorStatus VxDbImpHelix::moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  beginChange();
  if (indices.isEmpty() || offset.isZeroLength())
    return Velt::Ok;
  if (!areAllBelow(indices, StretchPointCount))
    return Velt::OutOfRange;
  // If all points are selected, the helix is moved and not stretched.
  if (indices.contains(StretchStart) && indices.contains(StretchEnd) && indices.contains(StretchTop))
    return setAxisPoint(axisPoint() + offset, true);
  // No scope is opened here, unlike in moveGripPoints, so a later drag in the list can read the
  // end of a curve that an earlier one has already remade.
  m_data.makeTurnHeightPositive();
  for (const int index : indices)
    switch (index)
    {
    case StretchStart: moveStartTo(startPoint() + offset); break;
    case StretchEnd: dragEnd(offset); break;
    case StretchTop: dragTop(offset); break;
    case StretchBottom: dragBottom(offset); break;
    }
  return rebuildCurve();
}

// With radii 4 and 2, moving the start to a distance of 6 gives a top radius of 3. A base radius
// of zero has no ratio, so the top radius then becomes equal to the new base radius. The start
// must be in its final place before baseRadius() is read, since that is its distance from the axis
// point.
void VxDbImpHelix::moveStartTo(const VxGePoint3d& point)
{
  VxDbHelixData changed = edited();
  const double taper = baseRadius() > m_tolerance ? topRadius() / baseRadius() : 1.0;
  changed.startPoint = point;
  changed.moveStartToBasePlane();
  changed.topRadius = changed.baseRadius() * taper;
  apply(changed);
}

// Only the distance from the axis is taken from the drag; an offset along the axis leaves the top
// radius as it is.
void VxDbImpHelix::dragEnd(const VxGeVector3d& offset)
{
  setTopRadius(distanceFromAxis(endPoint() + offset));
}

double VxDbImpHelix::topDragFactor(const VxGeVector3d& offset) const
{
  // A factor of 1.0 means the present height, which remains if gripDragScaleFactor sets no other
  // value.
  double factor = 1.0;
  gripDragScaleFactor(axisPoint(), m_data.topCenter(), offset, factor, true, true);
  return factor;
}

// Returns the height after the end at `to` has been dragged, as measured on the screen. If that end was snapped to a point, the
// helix becomes as high as the point, unless it would become flat.
double VxDbImpHelix::draggedHeight(const VxGePoint3d& from, const VxGePoint3d& to, const VxGeVector3d& offset,
                                   const VxGePoint3d* snappedTo) const
{
  double factor = 1.0;
  const bool isSeen = !gripDragScaleFactor(from, to, offset, factor, true, true);
  // Projects the snapped point onto the line between the ends: from z = 0 to z = 10, a snap to (3,
  // 4, 7) gives 7. A point beyond the fixed end gives a negative height. This direction agrees
  // with the axis only while the height is positive, which is why the callers convert the turn
  // height first.
  const double snapped = isSeen && snappedTo ? (to - from).normal().dotProduct(*snappedTo - from) : 0.0;
  return std::fabs(snapped) > m_tolerance ? snapped : height() * factor;
}

void VxDbImpHelix::dragTop(const VxGeVector3d& offset, const VxGePoint3d* snappedTo)
{
  setHeight(draggedHeight(axisPoint(), m_data.topCenter(), offset, snappedTo));
}

// The ends are swapped compared with dragTop, so the height is measured from the top, which is the
// fixed end here.
void VxDbImpHelix::dragBottom(const VxGeVector3d& offset, const VxGePoint3d* snappedTo)
{
  setHeightFromBottom(draggedHeight(m_data.topCenter(), axisPoint(), offset, snappedTo));
}

void VxDbImpHelix::setHeightFromBottom(double height)
{
  // setHeight changes m_data, so the old axis and height needed for the shift are taken from this
  // copy.
  VxDbHelixData before = edited();
  before.makeTurnHeightPositive();
  if (setHeight(height) || before.axisPoint == before.startPoint)
    return;
  // setHeight has kept the axis point and moved the top, so the helix is shifted back by the
  // difference. From a base at z = 0 and height 10, a new height of 12 puts the top at 12; the
  // shift by -2 returns it to 10 and leaves the base at -2.
  setAxisPoint(before.axisPoint - before.axisVector * (height - before.height()), true);
}
