// The frame of a sweep's profile, or the common one of several profiles.

#include "dbConvert.h"
#include "dbImpSweepOptions.h"
#include "frame.h"
#include "geEntities.h"
#include "geUtil.h"
#include "surfaces/profiles/dbSweepEntitiesData.h"
#include "surfaces/profiles/profileChecks.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

enum TextId { NoFrame = 9327 };

// A profile that has passed the check. The entity belongs to the caller, and the vector stays zero
// until the common frame has been determined.
struct SweptProfile
{
  VxDbEntity* entity = nullptr;
  SweepProfileShape shape;
  VxGeVector3d vector;   // direction in which it is swept

  bool isLinear() const { return shape.planarity == VxDb::kLinear; }
  bool isFlat() const { return shape.planarity == VxDb::kPlanar; }
};
using SweptProfiles = std::vector<SweptProfile>;

// The line or plane in which all profiles lie, or neither.
class Carrier
{
public:
  // Line and plane are both built from the same point and vector, but only the one that matches
  // the planarity has a meaning. For a straight profile the vector is its direction, so the plane
  // is not valid until add() replaces it.
  explicit Carrier(const SweepProfileShape& first)
    : planarity(first.planarity), line(first.point, first.normal), plane(first.point, first.normal),
      hasFlatProfile(first.planarity == VxDb::kPlanar)
  {}

  void add(const SweepProfileShape& next)
  {
    const bool isNextFlat = next.planarity == VxDb::kPlanar;
    const VxGeLine3d nextLine(next.point, next.normal);
    const VxGePlane nextPlane(next.point, next.normal);
    // Non-planar is final: no further profile can lead back to a line or plane.
    if (planarity == VxDb::kNonPlanar || next.planarity == VxDb::kNonPlanar)
      planarity = VxDb::kNonPlanar;
    else if (planarity == VxDb::kLinear)
    {
      planarity = VxDb::kPlanar;
      // A flat profile determines the plane by itself, so the line only has to lie in it.
      if (isNextFlat && holds(nextPlane, line))
        plane = nextPlane;
      else if (isNextFlat || !spanPlane(nextLine))
        planarity = VxDb::kNonPlanar;
    }
    else if (isNextFlat ? !nextPlane.isCoplanarTo(plane) : !holds(plane, nextLine))
      planarity = VxDb::kNonPlanar;
    else if (isNextFlat && hasFlatProfile && next.normal.dotProduct(plane.normal()) < 0)
      hasOneSide = false;
    hasFlatProfile = hasFlatProfile || isNextFlat;
  }

  VxDb::Planarity planarity;
  VxGeLine3d line;
  VxGePlane plane;
  bool hasFlatProfile;
  bool hasOneSide = true;   // true if the normals of all flat profiles point to the same side

private:
  // Both conditions are needed, because a line parallel to the plane but above it satisfies the
  // second one alone.
  static bool holds(const VxGePlane& plane, const VxGeLine3d& line)
  {
    return plane.isOn(line.pointOnLine()) && line.direction().isPerpendicularTo(plane.normal());
  }
  // Parallel lines have only one direction between them, so the vector from one to the other
  // serves as the second: lines along x through (0, 0, 0) and (0, 3, 0) span the xy plane. For
  // skew lines the plane through the first misses the second, and the final test returns false.
  bool spanPlane(const VxGeLine3d& other)
  {
    const VxGeVector3d apart = other.pointOnLine() - line.pointOnLine();
    plane.set(line.pointOnLine(), line.direction(), other.isParallelTo(line) ? apart : other.direction());
    return holds(plane, line) && holds(plane, other);
  }
};

// Returns the mean of the profiles' middles, weighted by length.
VxGePoint3d middleOf(const SweptProfiles& profiles)
{
  if (profiles.size() == 1)
    return profiles.front().shape.point;
  // Middles at x = 0 with length 1 and at x = 10 with length 3 give 30 / 4 = 7.5. If all lengths
  // are zero, the plain mean, here 5, avoids a division by zero.
  VxGeVector3d sum, plainSum;
  double length = 0;
  for (const SweptProfile& profile : profiles)
  {
    plainSum = plainSum + profile.shape.point.asVector();
    sum = sum + profile.shape.point.asVector() * profile.shape.length;
    length += profile.shape.length;
  }
  return VxGePoint3d::kOrigin + (length > 0 ? sum / length : plainSum / double(profiles.size()));
}

// Returns the axis of the user's coordinate system that is most nearly perpendicular to a direction. If several are
// perpendicular, z comes first, then x.
VxGeVector3d perpendicularUserAxis(const VxGeVector3d& direction)
{
  const Frame user = Frame::ofUser();
  // The order matters for both searches below, as min_element also returns the first of equal
  // values. With the world axes, direction (0, 0, 1) gives x, and (1, 2, 3), to which no axis is
  // perpendicular, gives x too, as the smallest component.
  const VxGeVector3d axes[] = {user.z, user.x, user.y};
  for (const VxGeVector3d& axis : axes)
    if (axis.isPerpendicularTo(direction))
      return axis;
  return *std::min_element(std::begin(axes), std::end(axes), [&](const VxGeVector3d& a, const VxGeVector3d& b) {
    return std::abs(a.dotProduct(direction)) < std::abs(b.dotProduct(direction));
  });
}

// The normal of a flat profile to which all others are parallel; zero when there is none.
VxGeVector3d sharedNormal(const SweptProfiles& profiles)
{
  for (const SweptProfile& one : profiles)
  {
    const VxGeVector3d normal = one.shape.normal;
    // A straight profile fits if it is perpendicular to the normal, because it can then be swept
    // along it. A non-planar profile fulfils neither condition, so a single one makes the result
    // zero.
    const auto isParallel = [&](const SweptProfile& other) {
      return &other == &one || (other.isLinear() && other.shape.normal.isPerpendicularTo(normal)) ||
             (other.isFlat() && other.shape.normal.isParallelTo(normal));
    };
    if (one.isFlat() && std::all_of(profiles.begin(), profiles.end(), isParallel))
      return normal;
  }
  return {};
}

// Fits a plane through points of all profiles. Longer ones count more.
bool fitPlane(const SweptProfiles& profiles, VxGePlane& plane)
{
  double whole = 0;
  for (const SweptProfile& profile : profiles)
    whole += profile.shape.length;
  VxGePoint3dArray points;
  for (const SweptProfile& profile : profiles)
  {
    std::vector<std::unique_ptr<VxGeCurve3d>> curves = bordersOf(*profile.entity);
    if (auto curve = curveOf(profile.entity))
      curves.push_back(std::move(curve));
    // Lengths of 3 and 1 give shares of 0.75 and 0.25, hence 30 samples, limited to 20, and 10
    // samples. The lower limit of 3 lets even a very short curve, or one without a measured
    // length, take part in the fit.
    const double share = whole > 0 ? profile.shape.length / whole : 0;
    for (const auto& curve : curves)
    {
      VxGePoint3dArray samples;
      curve->getSamplePoints(std::clamp(int(20 * double(profiles.size()) * share), 3, 20), samples);
      for (const VxGePoint3d& sample : samples)
        points.append(sample);
    }
  }
  return VxGeUtil::getPlaneFromPoints(points, VxGeContext::gTol.equalPoint(), plane, true);
}

// For profiles that lie neither in one plane nor on one line. Sets the direction in which each is swept, as parallel to
// the others as possible, and returns their common frame. Removes straight profiles that would be swept along
// themselves.
Frame frameOfScattered(SweptProfiles& profiles)
{
  // This applies, for example, to flat profiles in parallel planes at different heights, which
  // have no common plane but can all be swept in parallel.
  if (const VxGeVector3d normal = sharedNormal(profiles); !normal.isZeroLength())
  {
    for (SweptProfile& profile : profiles)
      profile.vector = profile.isLinear() ? normal : profile.shape.normal;
    return {};
  }
  const VxGeVector3d up = Frame::ofUser().z;
  // Computed before the removal, which may leave the list empty and thus without a mean.
  const VxGePoint3d middle = middleOf(profiles);
  // These profiles would get `up` as their vector below and so be swept along themselves. They do
  // not reach the sweep data, and if none is left, setSweepEntityTransform reports that there is
  // no frame.
  profiles.erase(
    std::remove_if(profiles.begin(), profiles.end(),
                   [&](const SweptProfile& one) { return one.isLinear() && one.shape.normal.isParallelTo(up); }),
    profiles.end());
  for (SweptProfile& profile : profiles)
    profile.vector = profile.isFlat() ? profile.shape.normal : up;
  VxGePlane plane;
  return fitPlane(profiles, plane) ? Frame(middle, plane.normal().perpVector(), plane.normal()) : Frame();
}

Frame frameOnPlane(const Carrier& carrier, const VxGePoint3d& middle)
{
  const Frame user = Frame::ofUser();
  VxGeVector3d normal = carrier.plane.normal();
  // If only lines span the plane, the sign of its normal depends merely on their order and
  // directions. It is therefore turned towards the user's z: (0, 0, -1) becomes (0, 0, 1).
  if (!carrier.hasFlatProfile && normal.dotProduct(user.z) < 0)
    normal.negate();
  // In a plane parallel to the user's xy plane the x axis follows the user's. Elsewhere any
  // direction within the plane will do.
  return Frame(middle, normal.isParallelTo(user.z) ? user.x.normal() : normal.perpVector(), normal);
}

Frame frameOnLine(const VxGeVector3d& along, const VxGePoint3d& middle)
{
  // The double cross product leaves the part of the user's axis that is perpendicular to the line.
  // For a line along x with the axis (0, 0, 1), the first product is (0, -1, 0) and the second (0,
  // 0, 1), which becomes z.
  return Frame(middle, along, along.crossProduct(perpendicularUserAxis(along)).crossProduct(along).normal());
}

}   // namespace

VxDb::Planarity VxDbImpSweepOptions::getSweepEntities(const VxArray<VxDbEntity*>& entities,
                                                      VxDbSweepEntitiesData& sweepData, bool& consistentNormals,
                                                      VxGeMatrix3d& frame, bool displayErrorMessages) const
{
  frame.setToIdentity();
  consistentNormals = true;
  SweptProfiles profiles;
  // Entities that fail the check are skipped, though each may show its own message. If all fail,
  // the caller gets an identity frame and nothing is appended.
  for (VxDbEntity* const entity : entities)
    if (SweepProfileShape shape; !checkSweepCurve(entity, shape, displayErrorMessages))
      profiles.push_back({entity, shape, {}});
  if (profiles.empty())
    return VxDb::kNonPlanar;

  // The first profile sets the line or plane against which the following ones are tested.
  Carrier carrier(profiles.front().shape);
  for (size_t i = 1; i < profiles.size(); ++i)
    carrier.add(profiles[i].shape);
  consistentNormals = carrier.hasOneSide;
  Frame found;
  if (carrier.planarity == VxDb::kNonPlanar)
    found = frameOfScattered(profiles);
  else
  {
    const VxGePoint3d middle = middleOf(profiles);
    found = carrier.planarity == VxDb::kPlanar ? frameOnPlane(carrier, middle)
                                               : frameOnLine(carrier.line.direction(), middle);
    // Profiles with a common line or plane are all swept along the z of the common frame, even if
    // their own normals point to opposite sides.
    for (SweptProfile& profile : profiles)
      profile.vector = found.z;
  }
  frame = found.matrix();
  for (const auto& [entity, shape, vector] : profiles)
  {
    const VxDbSweepProfileData data(nullptr, shape.point, vector, false, shape.planarity, shape.length, false);
    sweepData.addEntity(data);
    // The list may already have had elements, so the new one is the last. The entity is attached
    // to it without ownership and must outlive the sweep data.
    VxDbSweepProfileData& added = *sweepData[sweepData.numSweepEntities() - 1];
    added.setEntity(entity, false);
    added.setIsOwnerOfEntity(false);
    added.copySweepData(data);
  }
  return carrier.planarity;
}

void VxDbImpSweepOptions::setBasePoint(const VxGePoint3d& point)
{
  // Only the origin moves, the axes stay. The flag makes setSweepEntityTransform keep this point
  // when it installs another frame.
  basePointSet = true;
  sweepEntityTransform.setTranslation(point.asVector());
}

void VxDbImpSweepOptions::setSweepEntityTransform(const VxGeMatrix3d& frame)
{
  // The base point is stored only as the translation of the old frame, so it must be read before
  // that is overwritten. With a base point set at (5, 0, 0), a new frame with origin (1, 2, 0)
  // contributes its axes, and the origin remains (5, 0, 0).
  const VxGePoint3d base = basePoint();
  sweepEntityTransform = frame;
  sweepEntityTransformSet = true;
  if (basePointSet)
    sweepEntityTransform.setTranslation(base.asVector());
}

ErrorStatus VxDbImpSweepOptions::setSweepEntityTransform(const VxArray<VxDbEntity*>& profiles,
                                                         bool displayErrorMessages)
{
  VxDbSweepEntitiesData swept;
  VxGeMatrix3d frame;
  bool isConsistent = false;
  const VxDb::Planarity planarity = getSweepEntities(profiles, swept, isConsistent, frame, displayErrorMessages);
  // Nothing has been stored up to here, so a refusal leaves the previous frame and plane in place.
  if (swept.numSweepEntities() == 0)
    return refuse(NoFrame, displayErrorMessages);
  setSweepEntityTransform(frame);
  sweepEntityPlanarity = planarity;
  // The plane is built from the frame as found, not from the stored one, whose origin may be a
  // base point set elsewhere. For a straight profile it is the plane through the line that is
  // perpendicular to z.
  const Frame found(frame);
  sweepEntityPlane.set(found.origin, found.z);
  return Velt::Ok;
}

ErrorStatus VxDbImpSweepOptions::setSweepEntityTransform(const VxDbEntity* profile, bool displayErrorMessages)
{
  VxArray<VxDbEntity*> profiles;
  // The array type requires a non-const pointer. A null profile fails the check like an unsuitable
  // one and ends in the NoFrame refusal.
  profiles.append(const_cast<VxDbEntity*>(profile));
  return setSweepEntityTransform(profiles, displayErrorMessages);
}
