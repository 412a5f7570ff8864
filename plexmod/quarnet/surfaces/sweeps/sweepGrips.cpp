// Grips of sweeps and extrusions, and the changes that drags make to their inputs.

#include "angles.h"
#include "dbCurves.h"
#include "gePlane.h"
#include "grips/gripView.h"
#include "hostHelpers.h"
#include "kelBase.h"
#include "kelSurf.h"
#include "kernel/kernelRuntime.h"
#include "surfaces/fromProfiles/profileBodies.h"
#include "surfaces/fromProfiles/profileOutline.h"
#include "surfaces/profiles/profileChecks.h"
#include "sweepInputs.h"

#include <cmath>

using Velt::ErrorStatus;

namespace {

// Returns the side to which a positive draft angle inclines the side face of an extrusion: 1 for the given side, -1 for the other,
// 0 if that cannot be determined. It depends on the direction of the profile, so a small extrusion is built and measured.
int leaningSide(const VxGeVector3d& side, const ProfileOutline::Place& foot, const SweepInputs& inputs,
                const VxGeMatrix3d& transform)
{
  constexpr double kHeight = 0.05, kTaper = 0.01;   // height as a part of the profile's size
  const VxGeMatrix3d home = transform.isSingular() ? VxGeMatrix3d() : transform.inverse();
  SweepInputs trial = inputs;
  VxDbExtents extents;
  if (!kernelReady() || trial.transformBy(home) || trial.profile.get()->getGeomExtents(extents))
    return 0;
  trial.options = VxDbImpSweepOptions();
  trial.options.draftAngle = kTaper;
  const double size = extents.maxPoint().distanceTo(extents.minPoint());
  KelOwner<BODY> body;
  const bool reports = VxModeler::outputErrorString(false);   // the user has not asked for this one
  const ErrorStatus status =
    createSweptBody(trial.options, trial.profile.get(), nullptr, trial.direction.normal() * (kHeight * size), body);
  VxModeler::outputErrorString(reports);
  if (status)
    return 0;
  const VxGeVector3d along = home * foot.tangent, across = along.crossProduct(trial.direction).normal();
  VxGeVector3d leaving, normal;
  if (VxModeler::VxApp::getDraftAngleVector(body.get(), home * foot.point, false, along, across, leaving, normal))
    return 0;
  return leaving.dotProduct(home * side) < 0 ? -1 : 1;
}

}   // namespace

// --- coordinate systems of grips

// Returns the frame of the profile where the sweep has placed it.
ErrorStatus SweepInputs::getProfileFrame(Frame& frame) const
{
  if (!options.sweepEntityTransformSet)
    return Velt::InvalidInput;
  const Frame own(options.sweepEntityTransform), start(options.pathEntityTransform);
  frame = own;
  if (path && options.pathEntityTransformSet && options.align == VxDbSweepOptions::kAlignSweepEntityToPath)
    frame = start;
  if (path && options.pathEntityTransformSet && options.align == VxDbSweepOptions::kTranslateSweepEntityToPath)
    frame = Frame(start.origin, own.x, own.z);
  return Velt::Ok;
}

ErrorStatus SweepInputs::getPathFrame(Frame& frame) const
{
  if (!path || !options.pathEntityTransformSet)
    return Velt::InvalidInput;
  const Frame start(options.pathEntityTransform);
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  if (path.get()->getPlane(plane, planarity) || planarity == VxDb::kNonPlanar)
    return Velt::NotPlanar;
  frame = Frame(start.origin, start.z, planarity == VxDb::kPlanar ? plane.normal() : start.z.perpVector());
  return Velt::Ok;
}

ErrorStatus SweepInputs::getGripSystem(const ProfileGrip& grip, Frame& frame) const
{
  switch (grip.kind)
  {
  case ProfileGrip::Profile:
  case ProfileGrip::Height: return getProfileFrame(frame);
  case ProfileGrip::Path: return getPathFrame(frame);
  case ProfileGrip::Draft: frame = Frame(grip.base, grip.start.normal(), grip.axis); return Velt::Ok;
  default: return Velt::InvalidInput;
  }
}

// --- getting grips

ErrorStatus SweepInputs::getGrips(const GripView& view, GripRecords& grips) const
{
  if (!profile)
    return Velt::InvalidInput;
  Frame frame;
  ErrorStatus frameStatus = getProfileFrame(frame);
  ProfileGrip ofProfile, ofPath;
  ofProfile.kind = ProfileGrip::Profile;
  if (const std::optional<VxGePlane> plane = planeOf(*profile.get()))
    ofProfile.normal = plane->normal();
  else if (!frameStatus)
    ofProfile.normal = frame.z;
  if (const ErrorStatus status = addEntityGrips<SweptSurfaceAppData>(profile, ofProfile, frameStatus, frame, grips))
    return status;
  if (path)
  {
    ofPath.kind = ProfileGrip::Path;
    frameStatus = getPathFrame(frame);
    return addEntityGrips<SweptSurfaceAppData>(path, ofPath, frameStatus, frame, grips);
  }

  std::unique_ptr<ShPrimitiveAppData> taper = taperGrip(view);
  const VxGiViewport* const seen = hostInternalServices() ? hostInternalServices()->vxGetCurVP() : nullptr;
  if (seen && !direction.isZeroLength() && !isSeenFromEnd(direction, *seen))
  {
    constexpr double kBeside = 3;   // in lengths of a grip
    auto own = std::make_unique<SweptSurfaceAppData>();
    own->index = 0;
    own->profile.kind = ProfileGrip::Height;
    own->profile.base = options.basePoint();
    own->profile.start = direction;
    own->profile.value = direction.length();
    own->point = options.basePoint() + direction;
    if (taper && taper->point == own->point)
      own->point += direction.normal() * (kBeside * view.gripLength);
    own->grip.isArrow = true;
    own->direction = direction;
    own->side = direction.crossProduct(view.direction);
    grips.push_back(std::move(own));
  }
  if (taper)
    grips.push_back(std::move(taper));
  return Velt::Ok;
}

// Returns the grip of the draft angle. It lies on the far edge of the extrusion, at the silhouette that the viewer sees.
// Null if the silhouette or the draft angle cannot be shown.
std::unique_ptr<ShPrimitiveAppData> SweepInputs::taperGrip(const GripView& view) const
{
  constexpr double kLying = 1e-5;
  const VxGeVector3d up = direction.normal();
  const ProfileOutline outline(profile.get());
  if (up.isZeroLength() || std::abs(std::cos(options.draftAngle)) < kLying ||
      view.direction.isPerpendicularTo(direction) || !outline.isValid())
    return nullptr;
  const ProfileOutline::Place foot = outline.farthest(silhouetteDirection(view.direction, up), view.direction);
  const std::optional<VxGePlane> plane = planeOf(*profile.get());
  VxGeVector3d normal = plane ? plane->normal() : direction.orthoProject(foot.tangent).normal();
  if (normal.dotProduct(direction) < 0)
    normal.negate();
  // Perpendicular to the side face, in the profile's plane.
  VxGeVector3d side = normal.crossProduct(foot.tangent).normal();
  side *= side.isZeroLength() ? 0 : leaningSide(side, foot, *this, view.transform);
  if (side.isZeroLength())
    return nullptr;

  auto own = std::make_unique<SweptSurfaceAppData>();
  own->index = 0;
  own->profile.kind = ProfileGrip::Draft;
  own->profile.normal = normal;
  own->profile.base = foot.point;
  own->profile.start = direction;
  own->profile.axis = up.crossProduct(side).normal();
  own->profile.value = options.draftAngle;
  own->point = foot.point + direction + side * (direction.dotProduct(normal) * std::tan(options.draftAngle));
  own->grip.isArrow = true;
  own->direction = side;
  own->side = own->profile.axis;
  return own;
}

// --- dragging. If grips of several kinds are selected, points of the path take precedence over points of the profile, and these
// over sizes. The other grips do not move.

ErrorStatus SweepInputs::moveGrips(const GripDrag& drag)
{
  constexpr double kSteepest = M_PI_2 - 0.0001;
  if (const VxArray<int> points = drag.pointsOf(ProfileGrip::Path); !points.isEmpty())
    return movePath(points, drag.offset);
  if (const VxArray<int> points = drag.pointsOf(ProfileGrip::Profile); !points.isEmpty())
  {
    const VxGeVector3d& normal = drag.last(ProfileGrip::Profile)->profile.normal;
    const ErrorStatus status =
      moveEntityGrips(profile, points, normal.isZeroLength() ? drag.offset : drag.offset.orthoProject(normal));
    return status ? status : options.setSweepEntityTransform(profile.get(), false);
  }
  if (const ShPrimitiveAppData* const height = drag.last(ProfileGrip::Height))
    return moveHeight(*height, drag);
  const ShPrimitiveAppData* const taper = drag.last(ProfileGrip::Draft);
  if (!taper)
    return Velt::InvalidInput;
  const ProfileGrip& wall = taper->profile;
  const VxGePoint3d dragged = taper->point + drag.offset;
  const double angle =
    std::atan2((dragged - (wall.base + wall.start)).dotProduct(taper->direction), wall.start.dotProduct(wall.normal));
  if (std::abs(angle) < kSteepest)
    options.draftAngle = angle;
  return Velt::Ok;
}

// The profile keeps its position and angle relative to the beginning of the path.
ErrorStatus SweepInputs::movePath(const VxArray<int>& points, const VxGeVector3d& offset)
{
  VxGePoint3d from, to;
  VxGeVector3d before, after;
  const auto findStart = [this](VxGePoint3d& point, VxGeVector3d& tangent) {
    const VxDbCurve* const curve = VxDbCurve::cast(path.get());
    return curve && !startOfPath(*curve, options.alignStart, point, tangent);
  };
  const bool hadStart = findStart(from, before);
  if (const ErrorStatus status = moveEntityGrips(path, points, offset))
    return status;
  if (!hadStart || !findStart(to, after))
    return Velt::Ok;
  VxGeMatrix3d move = VxGeMatrix3d::translation(to - from);
  if (!before.isCodirectionalTo(after))
  {
    const VxGeVector3d axis = before.isParallelTo(after) ? before.perpVector() : before.crossProduct(after);
    move.preMultBy(VxGeMatrix3d::rotation(before.angleTo(after), axis, to));
  }
  options.sweepEntityTransform.preMultBy(move);
  options.pathEntityTransform.preMultBy(move);
  const ErrorStatus status = profile.transformBy(move);
  return status ? status : options.setSweepEntityTransform(profile.get(), false);
}

// Scales the height by the drag as seen on the screen, unless the end point of the drag was determined exactly.
ErrorStatus SweepInputs::moveHeight(const ShPrimitiveAppData& grip, const GripDrag& drag)
{
  const ProfileGrip& size = grip.profile;
  const bool isTyped = drag.flags & GripMove::Typed;
  const VxGeVector3d dragged = isTyped ? drag.offset : drag.offset + (grip.point - (size.base + size.start));
  if (direction.isZeroLength())
    return Velt::InvalidInput;
  double factor = (direction + dragged).dotProduct(direction) / direction.lengthSqrd();
  if (!(drag.flags & GripMove::Exact))
    if (const ErrorStatus status =
          gripDragScaleFactor(grip.point - direction, grip.point, dragged, factor, true, false))
      return status;
  direction *= factor;
  return Velt::Ok;
}

// --- typed values

ErrorStatus SweepInputs::setGripValue(const ProfileGrip& grip, double value)
{
  if (grip.kind == ProfileGrip::Height)
  {
    direction = direction.normal() * value;
    return Velt::Ok;
  }
  value = std::remainder(value, kFullTurn);
  if (grip.kind != ProfileGrip::Draft || !(std::abs(value) < M_PI_2))
    return Velt::InvalidInput;
  options.draftAngle = value;
  return Velt::Ok;
}

double SweepInputs::gripValue(const ProfileGrip& grip) const
{
  return grip.kind == ProfileGrip::Height ? direction.dotProduct(grip.start.normal()) : options.draftAngle;
}
