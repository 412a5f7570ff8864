/*
 * Finds the places for a loft's handles: a plane at each end for the draft angles, and a point for
 * a menu. Each public function comes in two forms, for an object and for a subentity path, which
 * share a template; the matching read() fills a Loft with the inputs, the extents and the step's
 * id. The planes are then derived from a body built anew from the sections. The menu point comes
 * from the outline of the extents as seen in the view, and from sample points on the sections.
 */
#include "loftServices.h"

#include "dbCurves.h"
#include "dbImp3dSolid.h"
#include "geEntities.h"
#include "gePlane.h"
#include "kernel/gatewayGeometry.h"
#include "solhist/dbShHistory.h"
#include "solhist/historyGraph.h"
#include "solhist/nodes/dbImpShLoft.h"
#include "surfaces/fromProfiles/profileBodies.h"
#include "surfaces/fromProfiles/profileOutline.h"
#include "surfaces/lofts/dbImpLoftedSurface.h"
#include "surfaces/profiles/profileChecks.h"

#include <algorithm>
#include <functional>
#include <vector>

using Velt::ErrorStatus;

namespace {

// Data of a loft: of a surface, of a step, or of a solid that begins with a loft.
struct Loft
{
  LoftInputs inputs;
  VxDbExtents extents;
  VxDbObjectId id;   // id of the step; null for a surface
};

using OpenStep = std::function<ErrorStatus(VxDbShHistoryNode*& node)>;

// Takes a lofted surface or a loft step. Null gives InvalidInput, any other object WrongKind.
ErrorStatus readLoft(const VxDbObject* object, Loft& loft)
{
  if (const auto* const surface = VxDbLoftedSurface::cast(object))
  {
    loft.inputs = surface->imp()->presentInputs();
    return surface->getGeomExtents(loft.extents);
  }
  const auto* const step = VxDbShLoft::cast(object);
  if (!step)
    return object ? Velt::WrongKind : Velt::InvalidInput;
  loft.inputs = step->imp()->inputs();
  loft.id = step->objectId();
  // The extents of the evaluated body are preferred; those of the sections, joined below, stand in
  // for them.
  if (step->imp()->body())
    return VxDbKel::getBodyExtents(step->imp()->body(), loft.extents, false);
  for (const OwnEntity& section : loft.inputs.sections)   // a step that was not evaluated yet has no body
  {
    VxDbExtents extents;
    if (const ErrorStatus status = section.get()->getGeomExtents(extents))
      return status;
    loft.extents.addExt(extents);
  }
  return Velt::Ok;
}

ErrorStatus readStep(const OpenStep& open, Loft& loft)
{
  const OpenedPart<VxDbShHistoryNode> step(open);
  // An opening that reports success but yields no step becomes InvalidInput, so that the caller
  // does not go on with an empty Loft.
  return step ? readLoft(step.get(), loft) : step.status() ? step.status() : ErrorStatus(Velt::InvalidInput);
}

ErrorStatus read(const VxDbObject* object, Loft& loft)
{
  // The cast is needed because vxdbGetNodeFromSolid takes a solid that is not const; the step is
  // opened only for reading.
  auto* const solid = const_cast<VxDb3dSolid*>(VxDb3dSolid::cast(object));
  return solid
           ? readStep([=](VxDbShHistoryNode*& node) { return vxdbGetNodeFromSolid(solid, node, VxDb::kForRead); }, loft)
           : readLoft(object, loft);
}

ErrorStatus read(const VxDbFullSubentPath& path, Loft& loft)
{
  const VxDbObjectPointer<VxDb3dSolid> solid(path.leafId());
  if (!solid)
    return path.leafId().isNull() ? Velt::InvalidInput : solid.status();
  // Steps are addressed by class subentities, so a path to a face or an edge is refused.
  if (path.subentId().type() != VxDb::kClassSubentType)
    return Velt::WrongKind;
  if (const OpenedHistory history(solid->imp()->historyLink(), VxDb::kForRead); !history || !history->isEvaluable())
    return Velt::NoObject;
  return readStep(
    [&](VxDbShHistoryNode*& node) { return solid->imp()->getNodeAtSubentPath(path.subentId(), VxDb::kForRead, node); },
    loft);
}

// --- planes

ErrorStatus findPlanes(const LoftInputs& inputs, const VxGeVector3d& sight, VxGePlane& start, VxGePlane& end)
{
  const int count = inputs.sections.length();
  if (count < 2)
    return Velt::InvalidInput;
  BorrowedProfiles sections;
  for (const OwnEntity& section : inputs.sections)
    sections.add(section.get());
  // Serves only the search for the planes and is released on return.
  KelOwner<BODY> body;
  if (const ErrorStatus status = createLoftedBody(inputs.options, sections, LoftProfiles(), nullptr, body))
    return status;
  for (const bool atStart : {true, false})
  {
    // Each end is paired with its neighbour: of four sections, 0 with 1 and 3 with 2. Of two
    // sections, both ends use the same pair.
    const ProfileOutline own(inputs.sections[atStart ? 0 : count - 1].get());
    const ProfileOutline next(inputs.sections[atStart ? 1 : count - 2].get());
    if (!own.isValid() || !next.isValid())
      return Velt::InvalidInput;
    const VxGePoint3d middle = own.middle();
    // Points from the first section towards the last at both ends. With middles at z = 0 and z =
    // 10, it is (0,0,1) for either.
    const VxGeVector3d along = (atStart ? next.middle() - middle : middle - next.middle()).normal();
    const double draft = atStart ? inputs.options.draftStart : inputs.options.draftEnd;
    // The angle is in radians and counts down from a right angle: a draft of 30 degrees gives 60.
    // If the option is not kUseDraftAngles, it stays at 90.
    const double angle = M_PI_2 - (inputs.options.normal == VxDbLoftOptions::kUseDraftAngles ? draft : 0);
    VxGePlane& plane = atStart ? start : end;
    // A failure here is not an error. The plane then goes through the middle of the section and
    // faces the given direction.
    if (getDraftAnglePlane(own, along, body.get(), sight, angle, plane))
      plane.set(middle, sight);
  }
  return Velt::Ok;
}

template<class Object>
ErrorStatus getPlanes(const Object& object, const VxGeVector3d& sight, VxGePlane& start, VxGePlane& end,
                      VxDbObjectId& id)
{
  Loft loft;
  ErrorStatus status = read(object, loft);
  if (!status)
    status = findPlanes(loft.inputs, sight, start, end);
  if (!status)
    id = loft.id;
  return status;
}

// --- the position of a menu

// Returns the convex outline of a box as seen on the screen, counter-clockwise.
std::vector<VxGePoint3d> outlineOf(const VxDbExtents& box, const VxGePlane& screen)
{
  const VxGePoint3d corners[] = {box.minPoint(), box.maxPoint()};
  std::vector<VxGePoint3d> points, outline;
  // The bits of i choose between minimum and maximum for x, y and z: 5 is binary 101, hence the
  // largest x, the smallest y and the largest z.
  for (int i = 0; i < 8; ++i)
    points.push_back(VxGePoint3d(corners[i & 1].x, corners[i >> 1 & 1].y, corners[i >> 2].z).orthoProject(screen));
  // x, y and the normal form a right-handed system, which makes the outline counter-clockwise for
  // a viewer towards whom the normal points.
  const VxGeVector3d x = screen.normal().perpVector(), y = screen.normal().crossProduct(x);
  std::sort(points.begin(), points.end(), [&](const VxGePoint3d& a, const VxGePoint3d& b) {
    const VxGeVector3d way = b - a;
    const double right = way.dotProduct(x);
    // Sorts from left to right. Points that are level within the tolerance are sorted by y, so
    // that rounding does not decide their order.
    return std::abs(right) > VxGeContext::gTol.equalPoint() ? right > 0 : way.dotProduct(y) > 0;
  });
  // Builds the convex hull as a monotone chain: the lower half from left to right, then the upper
  // half over the reversed points.
  for (int half = 0; half < 2; ++half)
  {
    const size_t first = outline.size();
    for (const VxGePoint3d& point : points)
    {
      const auto turnsIn = [&] {
        const VxGeVector3d way = outline.back() - outline[outline.size() - 2];
        // True only for a clear left turn. Points on a straight line and coinciding points give 0
        // and are dropped, so a box seen straight from above keeps four of its eight projected
        // corners.
        return way.crossProduct(point - outline.back()).dotProduct(screen.normal()) > VxGeContext::gTol.equalPoint();
      };
      // Counting from `first` keeps the second half from removing points of the first.
      while (outline.size() >= first + 2 && !turnsIn())
        outline.pop_back();
      outline.push_back(point);
    }
    outline.pop_back();   // it is also the first point of the other half
    std::reverse(points.begin(), points.end());
  }
  return outline;
}

// A point section gives its position, a curve five samples; a section from which no curve can be
// made gives nothing.
VxGePoint3dArray samplesOf(const VxArray<OwnEntity>& sections)
{
  constexpr int kSamples = 5;
  VxGePoint3dArray all;
  for (const OwnEntity& section : sections)
    if (const VxDbPoint* const point = VxDbPoint::cast(section.get()))
      all.append(point->position());
    else if (const std::unique_ptr<VxGeCurve3d> curve = curveOf(section.get()))
    {
      VxGePoint3dArray points;
      curve->getSamplePoints(kSamples, points);
      all.append(points);
    }
  return all;
}

template<class Object>
ErrorStatus getMenuPosition(const Object& object, const VxGeVector3d& viewDir, double viewUnit, VxGePoint3d& position,
                            VxDbObjectId& id)
{
  constexpr double kAway = 30;   // view units
  Loft loft;
  // A direction of no length would not define the screen plane.
  if (viewDir.isZeroLength())
    return Velt::InvalidInput;
  if (const ErrorStatus status = read(object, loft))
    return status;
  id = loft.id;
  const VxGePoint3d middle = loft.extents.minPoint() + (loft.extents.maxPoint() - loft.extents.minPoint()) / 2;
  const VxGePlane screen(middle, viewDir);
  const std::vector<VxGePoint3d> outline = outlineOf(loft.extents, screen);
  const VxGePoint3dArray points = samplesOf(loft.inputs.sections);
  // Remains the result if the outline has fewer than two points.
  position = middle;
  double best = HUGE_VAL;
  for (size_t i = 0; i < outline.size() && outline.size() > 1; ++i)
  {
    const VxGeLineSeg3d edge(outline[i], outline[(i + 1) % outline.size()]);
    const VxGeVector3d along = edge.endPoint() - edge.startPoint();
    // On a counter-clockwise outline, the edge direction times the normal leads outwards: the
    // lower edge runs along +x, and with the normal +z the product is -y. If a view unit is 0.5,
    // the offset is 15.
    const VxGeVector3d outward = along.crossProduct(screen.normal()).normal() * (kAway * viewUnit);
    // Without sample points of sections, take a position beside the longest edge.
    if (points.isEmpty() && -along.length() < best - VxGeContext::gTol.equalPoint())
    {
      // Negated, so that less is better here as well: after an edge of 4, one of 7 wins with -7.
      best = -along.length();
      position = edge.startPoint() + along / 2 + outward;
    }
    for (const VxGePoint3d& point : points)
    {
      const VxGePoint3d seen = point.orthoProject(screen), nearest = edge.closestPointTo(seen);
      // The margin lets the earlier edge win a tie, so that rounding does not make the menu jump
      // between edges.
      if (const double distance = seen.distanceTo(nearest); distance < best - VxGeContext::gTol.equalPoint())
      {
        best = distance;
        position = nearest + outward;
      }
    }
  }
  return Velt::Ok;
}

}   // namespace

ErrorStatus vxdbGetNodeFromSolid(VxDb3dSolid* solid, VxDbShHistoryNode*& node, VxDb::OpenMode mode)
{
  node = nullptr;
  if (!solid)
    return Velt::InvalidInput;
  // idOfStep() without arguments stands for the first step. Success without a node is turned into
  // InvalidInput, so Ok guarantees a node.
  const ErrorStatus status = solid->imp()->getNodeAtSubentPath(idOfStep(), mode, node);
  return status || node ? status : Velt::InvalidInput;
}

ErrorStatus vxdbGetDraftAnglePlanes(const VxDbObject* loft, const VxGeVector3d& direction, VxGePlane& start,
                                    VxGePlane& end, VxDbObjectId& id)
{
  return getPlanes(loft, direction, start, end, id);
}

// Here the path chooses the step, so lofts later in the history can be reached too.
ErrorStatus vxdbGetDraftAnglePlanes(const VxDbFullSubentPath& step, const VxGeVector3d& direction, VxGePlane& start,
                                    VxGePlane& end, VxDbObjectId& id)
{
  return getPlanes(step, direction, start, end, id);
}

ErrorStatus vxdbGetMenuGripPosition(const VxDbObject* loft, const VxGeVector3d& viewDir, double viewUnit,
                                    VxGePoint3d& position, VxDbObjectId& id)
{
  return getMenuPosition(loft, viewDir, viewUnit, position, id);
}

ErrorStatus vxdbGetMenuGripPosition(const VxDbFullSubentPath& step, const VxGeVector3d& viewDir, double viewUnit,
                                    VxGePoint3d& position, VxDbObjectId& id)
{
  return getMenuPosition(step, viewDir, viewUnit, position, id);
}
