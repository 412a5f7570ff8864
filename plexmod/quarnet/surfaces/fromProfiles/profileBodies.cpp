/*
 * Builds swept and revolved kernel bodies from drawing entities, and makes the numbered profile
 * bodies by which side faces are named. Both builders check their input first, convert the
 * profile, copy it with numbers if asked, and then call the kernel. The copy has to precede that
 * call, which may consume the converted profile. What the kernel has consumed is released from its
 * owner, so that it is not freed twice.
 */
#include "profileBodies.h"

#include "angles.h"
#include "convert/entityConversion.h"
#include "dbCurves.h"
#include "helix/dbImpHelix.h"
#include "hostHelpers.h"
#include "kelSurf.h"
#include "kelTopo.h"
#include "kernel/kernelRuntime.h"
#include "surfaces/gatewaySurface.h"
#include "surfaces/kernelRecords.h"
#include "surfaces/options/dbImpRevolveOptions.h"
#include "surfaces/options/dbImpSweepOptions.h"
#include "surfaces/profiles/profileChecks.h"

using Velt::ErrorStatus;
namespace VxApp = VxModeler::VxApp;

bool kernelOptionOfHost()
{
  return hostInternalServices() && hostInternalServices()->kernelOption();
}

KelOwner<BODY> numberedCopy(ENTITY* profile)
{
  // An entity that is not a body goes on as null. The tags are set on the given body itself, so
  // the profile that is swept or revolved afterwards carries them as well as the copy.
  BODY* const body = VxModeler::Query::isEntityBody(profile) ? static_cast<BODY*>(profile) : nullptr;
  tagProfileEdgeIndices(body);
  return copyOf<BODY>(body);
}

namespace {

// Returns the direction that keeps its angle to the profile along the whole path. If it is zero, the profile rotates as
// little as possible.
VxGeVector3d railDirection(const VxDbCurve& path, const VxDbImpSweepOptions& options)
{
  // The plane is asked first, so a planar path gives its normal whether or not `bank` is set.
  if (const std::optional<VxGePlane> plane = planeOf(path))
    return plane->normal();
  VxGePoint3d origin;
  VxGeVector3d x, y, z;
  if (const VxDbHelix* const helix = VxDbHelix::cast(&path); helix && !options.bank)
    return helix->axisVector();
  // Without a stored path transformation there is no axis to choose, so the result is the zero
  // vector.
  if (!options.pathEntityTransformSet)
    return {};
  options.pathEntityTransform.getCoordSystem(origin, x, y, z);
  return options.bank ? x : y;
}

// Returns a wire with the exact helix. The curvature of a helix entity's spline changes in steps, so a surface along it
// would need far more patches. Null for other paths, which the kernel converts by itself.
KelOwner<ENTITY> wireOfHelix(const VxDbEntity* path, bool isReversed)
{
  const VxDbHelix* const entity = VxDbHelix::cast(path);
  VxGeHelix helix;
  // A non-zero status means that no exact helix is available, and the path is left to the kernel.
  if (!entity || entity->imp()->getHelixOfCurve(helix))
    return nullptr;
  KelOwner<ENTITY> wire(VxModeler::Create::wireFromVxGeCurve(helix));
  // If reversing fails, the wire is freed here and null returned, so a wire running the wrong way
  // is never used.
  if (wire && isReversed && !VxModeler::Base::reverseBody(static_cast<BODY*>(wire.get())))
    return nullptr;
  return wire;
}

}   // namespace

KelOwner<BODY> numberedProfileOf(const VxDbEntity* profile)
{
  const KelOwner<ENTITY> entity(vxdbEntity2KelEntity(profile));
  return numberedCopy(entity.get());
}

KelOwner<BODY> undividedSpline(const VxDbEntity* profile)
{
  const std::unique_ptr<VxGeCurve3d> curve = curveOf(profile);
  // The curve becomes a wire without being split at its kinks. InputEdgeNumbers compares this with
  // the divided profile to number the pieces.
  return KelOwner<BODY>(curve && hasKinks(*curve) && kernelReady() ? VxModeler::Create::wireFromVxGeCurve(*curve)
                                                                   : nullptr);
}

ErrorStatus createSweptBody(VxDbImpSweepOptions& options, const VxDbEntity* profile, const VxDbEntity* path,
                            const VxGeVector3d& direction, KelOwner<BODY>& body, KelOwner<BODY>* numberedProfile)
{
  // About 89 degrees in radians, just short of a right angle.
  constexpr double kSteepest = 1.5533463267948966;
  if (!kernelReady())
    return Velt::KernelFailure;
  // The negated comparisons also reject NaN. The length of `direction` counts only if there is no
  // path.
  if (!profile || (!path && !(direction.length() >= VxModeler::Query::resabs())) ||
      !(std::abs(options.draftAngle) < kSteepest) || isMultiFace(profile))
    return Velt::InvalidInput;
  VxModeler::SweepRail rail;
  if (!path)
  {
    if (const ErrorStatus status = VxDbImpSweepOptions::checkStartVector(*profile, direction))
      return status;
  }
  else
  {
    // The path is checked before the lines below dereference it as a curve.
    ErrorStatus status = options.checkPathCurve(path, true);
    if (!status)
      status = options.checkStartVector(profile, path);
    if (status)
      return status;
    // May change the options, so it has to come before railDirection and toKernel, which read
    // them.
    options.dropNeedlessBank(*path);
    rail.vector = railDirection(*VxDbCurve::cast(path), options);
  }
  KelOwner<ENTITY> entity(vxdbEntity2KelEntity(profile));
  if (!entity)
    return Velt::InvalidInput;
  if (numberedProfile)
    *numberedProfile = numberedCopy(entity.get());
  VxModeler::SweepParams params;
  toKernel(options, params);
  const bool isReversed = path && !options.alignStart;
  KelOwner<ENTITY> wire = wireOfHelix(path, isReversed);
  BODY* made = nullptr;
  const ErrorStatus status =
    VxApp::sweepEntity(profile, path, params, direction, options.solid, rail, made, isReversed,
                       options.align == VxDbSweepOptions::kAlignSweepEntityToPath, entity.get(), wire.get());
  // After other errors the profile still belongs to `entity` and is freed on return.
  if (!status || status == Velt::KernelFailure)
    entity.release();   // the kernel has consumed it
  // The wire is given up only in this case; after a success it is still owned here and freed on
  // return.
  if (status == Velt::KernelFailure)
    wire.release();
  body.reset(made);
  return status;
}

ErrorStatus createRevolvedBody(const VxDbImpRevolveOptions& options, const VxDbEntity* profile,
                               const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle,
                               KelOwner<BODY>& body, KelOwner<BODY>* numberedProfile)
{
  if (!kernelReady())
    return Velt::KernelFailure;
  const double least = VxModeler::Query::resabs();
  // Tiny angles are refused here, so a `turn` near zero below can only come from whole turns.
  if (!profile || !(std::abs(angle) >= least) || !(axis.length() >= 2 * least) || isMultiFace(profile))
    return Velt::InvalidInput;
  KelOwner<ENTITY> entity(vxdbEntity2KelEntity(profile));
  if (!entity)
    return Velt::KernelFailure;
  if (numberedProfile)
    *numberedProfile = numberedCopy(entity.get());
  const double turn = normalizeAngle(std::abs(angle));
  // Whole turns may come out just above zero or just below kFullTurn, so both ends are tested.
  // They are passed to the kernel as 0. For minus a quarter turn, `turn` is a quarter and copysign
  // restores the minus.
  const bool isWhole = turn < least || kFullTurn - turn < least;
  BODY* made = nullptr;
  const ErrorStatus status = VxApp::revolveEntity(
    entity.get(), axisPoint, axis, isWhole ? 0 : std::copysign(turn, angle), options.solid, made, kernelOptionOfHost());
  // Unlike in a sweep, the profile is given up only on success; after any error it is freed here.
  if (!status)
    entity.release();
  body.reset(made);
  return status;
}
