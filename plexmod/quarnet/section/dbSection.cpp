/*
 * Gives the section entity its public interface and leaves the work to the implementation object
 * behind it. Getters read from that object directly, while most edits of the shape pass a small
 * function to its edit(), which takes write access first and hands over the SectionShape to
 * change. Switching live sectioning goes through the drawing's section manager instead, which has
 * to be opened and closed around the call. The free functions at the end take pointers that may be
 * null, test them, and then ask the same implementation; one of them starts from the data that a
 * grip carries.
 */
#include "dbSection.h"

#include "dbImpSection.h"
#include "dbSectionGripData.h"
#include "dbSectionManager.h"
#include "giGrip.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDbSectionGripData)
QUARNET_DEFINE_CLASS_WITH_IMP(VxDbSection, VxDbImpSection)

VxDbSection::VxDbSection(const VxGePoint3dArray& points, const VxGeVector3d& verticalDirection) : VxDbSection()
{
  // A constructor has no status to return, so this can't report points that don't suit;
  // setVertices can.
  imp()->setVerticesUnchecked(points, verticalDirection);
}

VxDbSection::VxDbSection(const VxGePoint3dArray& points, const VxGeVector3d& verticalDirection,
                         const VxGeVector3d& viewingDirection)
  : VxDbSection(points, verticalDirection)
{
  // Runs after the delegated constructor, so the points and the vertical direction are already in
  // place.
  setViewingDirection(viewingDirection);
}

// An edit of the shape that takes write access first.
#define SECTION_EDIT(function, call)                                                                                   \
  ErrorStatus VxDbSection::function                                                                                    \
  {                                                                                                                    \
    return imp()->edit([&](SectionShape& shape) { return shape.call; });                                               \
  }

QUARNET_FORWARD(VxDbSection::State VxDbSection::state() const, state() == kPlane ? kPlane : State(imp()->state()))
QUARNET_FORWARD(bool VxDbSection::isSlice() const, isSlice())
QUARNET_FORWARD(double VxDbSection::thicknessDepth() const, thicknessDepth())
SECTION_EDIT(setThicknessDepth(double depth), setThicknessDepth(depth))

ErrorStatus VxDbSection::setState(State state)
{
  // The shape's setter yields no status, so the function supplies Ok. The caller can still get an
  // error from edit() itself, for instance when write access is refused.
  return imp()->edit([state](SectionShape& shape) {
    shape.setState(state);
    return Velt::Ok;
  });
}

ErrorStatus VxDbSection::setIsSlice(bool value)
{
  // Wrapped for the same reason as in setState: edit() expects a status from the function it runs.
  return imp()->edit([value](SectionShape& shape) {
    shape.setIsSlice(value);
    return Velt::Ok;
  });
}

QUARNET_FORWARD(const wchar_t* VxDbSection::getName() const, name().c_str())
QUARNET_FORWARD(ErrorStatus VxDbSection::setName(const wchar_t* name), setName(name))

ErrorStatus VxDbSection::getName(VxString& name) const
{
  // The caller gets a string of its own, which a later renaming of the section doesn't touch.
  name = imp()->name();
  return Velt::Ok;
}

// --- where it cuts

QUARNET_FORWARD(VxGeVector3d VxDbSection::normal() const, sectionPlaneNormal())
QUARNET_FORWARD(VxGeVector3d VxDbSection::viewingDirection() const, viewingDirection())
QUARNET_FORWARD(ErrorStatus VxDbSection::setViewingDirection(const VxGeVector3d& direction),
                setViewingDirection(direction))
QUARNET_FORWARD(VxGeVector3d VxDbSection::verticalDirection() const, verticalDirection())
QUARNET_FORWARD(ErrorStatus VxDbSection::setVerticalDirection(const VxGeVector3d& direction),
                setVerticalDirection(direction))
QUARNET_FORWARD(ErrorStatus VxDbSection::plane(VxGeVector3d& lineDirection, VxGeVector3d& verticalDirection) const,
                plane(lineDirection, verticalDirection))
QUARNET_FORWARD(double VxDbSection::height(Height which) const, height(which))
QUARNET_FORWARD(ErrorStatus VxDbSection::setHeight(Height which, double height), setHeight(which, height))
QUARNET_FORWARD(double VxDbSection::topPlane() const, height(kHeightAboveSectionLine))
QUARNET_FORWARD(ErrorStatus VxDbSection::setTopPlane(double height), setHeight(kHeightAboveSectionLine, height))
QUARNET_FORWARD(double VxDbSection::bottomPlane() const, height(kHeightBelowSectionLine))
QUARNET_FORWARD(ErrorStatus VxDbSection::setBottomPlane(double height), setHeight(kHeightBelowSectionLine, height))
QUARNET_FORWARD(double VxDbSection::elevation() const, elevation())
QUARNET_FORWARD(ErrorStatus VxDbSection::setElevation(double elevation), setElevation(elevation))
QUARNET_FORWARD(double VxDbSection::sectionPlaneOffset() const, sectionPlaneOffset())
QUARNET_FORWARD(ErrorStatus VxDbSection::setSectionPlaneOffset(double offset), setSectionPlaneOffset(offset))

// --- vertices

QUARNET_FORWARD(int VxDbSection::numVertices() const, vertices().length())
QUARNET_FORWARD(bool VxDbSection::hasJogs() const, hasJogs())
SECTION_EDIT(setVertex(int index, const VxGePoint3d& point), setVertex(index, point))
SECTION_EDIT(addVertex(int index, const VxGePoint3d& point), addVertex(index, point))
SECTION_EDIT(removeVertex(int index), removeVertex(index))
SECTION_EDIT(setVertices(const VxGePoint3dArray& points), setVertices(points))

ErrorStatus VxDbSection::createJog(const VxGePoint3d& pointOnLine)
{
  // The back vertices of a slice follow its thickness, so it can't take a jog. The test comes
  // before edit(), so a refused call doesn't ask for write access.
  if (isSlice())
    return Velt::InvalidInput;
  return imp()->edit([&](SectionShape& shape) { return shape.createJog(pointOnLine); });
}

ErrorStatus VxDbSection::getVertex(int index, VxGePoint3d& point) const
{
  // Valid indices run from 0 to numVertices() - 1, so 0 to 2 for three vertices. Otherwise the
  // caller's point stays as it was.
  if (index < 0 || index >= numVertices())
    return Velt::InvalidInput;
  point = imp()->vertices()[index];
  return Velt::Ok;
}

ErrorStatus VxDbSection::getVertices(VxGePoint3dArray& points) const
{
  // Appends and doesn't clear: an array that already holds 2 points has 5 after a section with 3
  // vertices. Callers who want only the section's own points pass an empty array.
  points.append(imp()->vertices());
  return Velt::Ok;
}

// Each of the output pointers may be null when the caller doesn't need the value.
bool VxDbSection::hitTest(const VxGePoint3d& point, int* segment, VxGePoint3d* pointOnSegment, int* subItem) const
{
  SectionShape::Hit hit;
  const bool isHit = imp()->hitTest(point, hit);
  // Segment and sub-item are written on a miss too, with whatever the hit record then holds. The
  // point is written only on a hit, so callers must look at the return value before they use it.
  if (segment)
    *segment = hit.segment;
  if (pointOnSegment && isHit)
    *pointOnSegment = hit.point;
  if (subItem)
    *subItem = hit.subItem;
  return isHit;
}

// --- how it is drawn

QUARNET_FORWARD(int VxDbSection::indicatorTransparency() const, indicatorTransparency())
QUARNET_FORWARD(ErrorStatus VxDbSection::setIndicatorTransparency(int percent), setIndicatorTransparency(percent))
QUARNET_FORWARD(VxCmColor VxDbSection::indicatorFillColor() const, indicatorFillColor())
QUARNET_FORWARD(ErrorStatus VxDbSection::setIndicatorFillColor(const VxCmColor& color), setIndicatorFillColor(color))

// --- settings and generated geometry

QUARNET_FORWARD(VxDbObjectId VxDbSection::getSettings() const, settingsId())
QUARNET_FORWARD(ErrorStatus VxDbSection::getSettings(VxDbSectionSettings*& settings, VxDb::OpenMode mode) const,
                getSettings(settings, mode))
QUARNET_FORWARD(bool VxDbSection::isLiveSectionEnabled() const, isLive())

ErrorStatus VxDbSection::enableLiveSection(bool enable)
{
  // Has to be read before the manager is asked, because setLiveSection may change the answer.
  const bool wasLive = isLiveSectionEnabled();
  VxDbSectionManager* manager = nullptr;
  ErrorStatus status = imp()->openSectionManager(manager, VxDb::kForWrite);
  // Without the manager nothing has been switched, so there is nothing to close or to redraw.
  if (status)
    return status;
  status = manager->setLiveSection(this, enable);
  // Closed whether or not the switch succeeded, and before the redraw is queued, so the manager
  // doesn't stay open for writing longer than needed.
  manager->close();
  // A live section hides or cuts other objects on the screen, so these must be redrawn when it is
  // switched off. Disabling a section that wasn't live queues nothing.
  if (wasLive && !enable)
    imp()->queueSectionablesForRegen();
  return status;
}

// --- functions beside the class

ErrorStatus vxdbiGetSectionSegmentNormal(const VxDbSection* section, const VxDbGripData* grip, VxGeVector3d& normal)
{
  // A missing grip and a grip without data end up as the same null, and so as the same
  // InvalidInput below.
  const auto* const data = grip ? static_cast<const VxDbSectionGripData*>(grip->appData) : nullptr;
  if (!section || !data)
    return Velt::InvalidInput;
  // Only segment arrows have a segment to ask about; for the top and bottom arrows the index is
  // -1. The upper bound matters because grip data can be older than the shape: an index of 2 no
  // longer fits once only two segments are left.
  if (data->kind != VxDbSectionGripData::kSegment || data->index < 0 || data->index >= section->imp()->numSegments())
    return Velt::NotApplicable;
  return vxdbiGetSectionSegmentNormal(section, data->index, normal);
}

ErrorStatus vxdbiGetSectionSegmentNormal(const VxDbSection* section, int segment, VxGeVector3d& normal)
{
  // On an error the caller's vector is left unchanged.
  if (!section || segment < 0)
    return Velt::InvalidInput;
  normal = section->imp()->segmentNormal(segment);
  return Velt::Ok;
}

ErrorStatus vxdbiSectionIsViewDirectionNormal(const VxDbSection* section, bool& isNormal)
{
  // The result is in `isNormal` only if the status is Ok; without a section it keeps its former
  // value.
  if (!section)
    return Velt::InvalidInput;
  isNormal = section->imp()->isViewDirectionNormal();
  return Velt::Ok;
}

ErrorStatus vxdbiSetSliceSectionThicknessDepth(VxDbSection* section, double depth)
{
  // Calls the implementation directly and not through edit(), unlike setThicknessDepth.
  return section ? section->imp()->noteThicknessDepth(depth) : Velt::InvalidInput;
}
