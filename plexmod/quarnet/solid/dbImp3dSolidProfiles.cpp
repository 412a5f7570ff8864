// Makes solids from regions, from other entities, and from surfaces that enclose a volume.

#include "angles.h"
#include "dbConvert.h"
#include "dbImp3dSolid.h"
#include "dbPolyline.h"
#include "extrusionPath.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelSolid.h"
#include "kelSurf.h"
#include "kelTopo.h"
#include "kernel/gatewayGeometry.h"
#include "kernel/gatewayTopology.h"
#include "kernel/kernelRuntime.h"
#include "mesh/dbSubDMesh.h"
#include "region/dbRegion.h"
#include "region/regionsFromCurves.h"
#include "solhist/dbShHistory.h"
#include "surfaces/dbSurface.h"
#include "surfaces/fromProfiles/profileBodies.h"
#include "surfaces/options/dbImpLoftOptions.h"
#include "surfaces/options/dbImpRevolveOptions.h"
#include "surfaces/options/dbImpSweepOptions.h"
#include "surfaces/profiles/borrowedProfiles.h"
#include "surfaces/profiles/profileChecks.h"
#include "widePolylines.h"

#include <cmath>

using Velt::ErrorStatus;
namespace VxApp = VxModeler::VxApp;

namespace {

// Null for an empty region.
KelOwner<BODY> sheetOf(const VxDbRegion* region)
{
  // The sheet is a copy that the caller owns, so using it up in an operation leaves the region as
  // it was.
  KelOwner<BODY> sheet(region ? region->KELBodyCopy() : nullptr);
  return sheet && VxModeler::Query::isEntityRegion(sheet.get()) ? std::move(sheet) : nullptr;
}

// The region that an entity covers or encloses.
ErrorStatus regionOf(const VxDbEntity& entity, std::unique_ptr<VxDbRegion>& region)
{
  // A polyline of constant width above 0 stands for the strip it covers, not for the area inside
  // its centre line. If no strip can be made, the region stays null and the code below tries the
  // outline.
  if (VxDbPolyline::cast(&entity) || VxDb2dPolyline::cast(&entity))
  {
    // The helpers take a pointer to a non-const curve, hence the const_cast.
    auto* const polyline = static_cast<VxDbCurve*>(const_cast<VxDbEntity*>(&entity));
    bool isConstant = false;
    double width = 0, thickness = 0;
    VxDbRegion* covered = nullptr;
    if (!vxdbiAnalyzeWidePolylineForConstantWidth(polyline, isConstant, width, thickness) && width > 0 &&
        !vxdbiCreateRegionFromWidePolyline(polyline, covered))
      region.reset(covered);
  }
  if (region)
    return Velt::Ok;
  const ErrorStatus status = createRegionFromCurve(entity, region);
  // Success without a region is turned into InvalidInput, so a caller that gets Ok can use the
  // region without testing it.
  return region || status ? status : Velt::InvalidInput;
}

}   // namespace

// --- out of regions

ErrorStatus VxDbImp3dSolid::extrude(const VxDbRegion* region, double height, double taper)
{
  // A null region gives a null sheet as well, so region can be dereferenced after this check.
  KelOwner<BODY> profile = sheetOf(region);
  if (!profile)
    return Velt::InvalidInput;
  const double resolution = VxModeler::Query::resabs();
  // Height may be negative, which extrudes against the normal: normal (0, 0, 1) with height -5
  // gives the direction (0, 0, -5). The taper has to stay short of a right angle on either side,
  // and NaN fails both tests.
  if (!(std::abs(height) > resolution) || !(std::abs(taper) < M_PI_2 - resolution))
    return Velt::SizeOutOfRange;
  VxGeVector3d normal;
  region->getNormal(normal);
  VxModeler::SweepParams params;
  // A taper within the resolution counts as none.
  params.draftAngle = std::abs(taper) > resolution ? taper : 0;
  BODY* solid = nullptr;
  if (VxApp::extrudeEntity(profile.get(), params, normal * height, true, solid))
    return Velt::KernelFailure;
  // The owner lets go of the sheet only after success; on the failure above it still holds the
  // sheet and frees it.
  profile.release();
  return adoptBody(KelOwner<BODY>(solid));
}

ErrorStatus VxDbImp3dSolid::extrudeAlongPath(const VxDbRegion* region, const VxDbCurve* path, double taper)
{
  if (!region || region->isNull() || !path)
    return Velt::InvalidInput;
  const double limit = M_PI_2 - VxModeler::Query::resabs();
  if (!(std::abs(taper) <= limit))
    return Velt::SizeOutOfRange;
  BODY* wire = nullptr;
  // The wire is made only for the check and is deleted whatever the outcome. pathIsValid may
  // already have shown the user a reason for refusing.
  const bool isUsable = pathIsValid(path, wire);
  VxModeler::Base::deleteEntity(wire);
  if (!isUsable)
    return Velt::InvalidInput;

  // alignPathToRegion may move the path and turn the region, so it works on clones and the
  // caller's entities keep their places.
  const std::unique_ptr<VxRxObject> profileCopy(region->clone()), pathCopy(path->clone());
  auto* const profile = VxDbRegion::cast(profileCopy.get());
  auto* const line = VxDbCurve::cast(pathCopy.get());
  bool isReversed = false;
  if (!profile || !line || alignPathToRegion(*profile, *line, isReversed))
    return Velt::KernelFailure;
  VxModeler::SweepParams params;
  // The taper is dropped on a closed path, where a tapered profile would come back to its start in
  // another size.
  params.draftAngle = path->isClosed() ? 0 : taper;
  VxGeVector3d rail;
  BODY* solid = nullptr;
  if (VxApp::sweepEntity(profile, line, params, VxGeVector3d(), true, rail, solid, isReversed, false))
    return Velt::KernelFailure;
  return adoptBody(KelOwner<BODY>(solid));
}

ErrorStatus VxDbImp3dSolid::revolve(const VxDbRegion* region, const VxGePoint3d& axisPoint, const VxGeVector3d& axis,
                                    double angle)
{
  KelOwner<BODY> body = sheetOf(region);
  if (!body)
    return Velt::InvalidInput;
  if (!(std::abs(angle) > VxModeler::Query::resabs()))
    return Velt::SizeOutOfRange;
  // Project the axis into the region's plane.
  VxGePlane plane;
  if (region->getPlane(plane))
    return Velt::InvalidInput;
  // Two points of the axis are projected and their difference is the new direction. For the plane
  // z = 0, the point (1, 0, 5) and the axis (0, 1, 2) give the points (1, 0, 0) and (1, 1, 0),
  // hence the direction (0, 1, 0).
  const VxGePoint3d point = plane.closestPointTo(axisPoint);
  VxGeVector3d direction = plane.closestPointTo(axisPoint + axis) - point;
  // An axis perpendicular to the plane shrinks to a point and leaves no direction to revolve
  // about.
  if (direction.isZeroLength())
    return Velt::InvalidInput;
  direction.normalize();
  bool isCrossed = false;
  const bool option = hostInternalServices() && hostInternalServices()->kernelOption();
  // An angle beyond a full turn in either direction becomes one positive full turn. The body is
  // passed in as the sheet and comes back as the solid; isCrossed separates RevolveFailed from
  // other failures of the kernel.
  if (VxApp::revolveSheet(inOut(body), point, direction, std::abs(angle) > kFullTurn ? kFullTurn : angle, isCrossed,
                          option))
    return isCrossed ? Velt::RevolveFailed : Velt::KernelFailure;
  return adoptBody(std::move(body));
}

// --- out of other entities

ErrorStatus VxDbImp3dSolid::createFrom(const VxDbEntity* entity)
{
  if (!entity)
    return Velt::InvalidInput;
  // Surfaces and meshes have conversions of their own and must be sorted out first; what remains
  // is treated as a profile with a thickness.
  if (VxDbSurface::cast(entity))
    return createFromSurface(*getImpModelerGeometry(entity));
  if (const VxDbSubDMesh* const mesh = VxDbSubDMesh::cast(entity))
  {
    VxDb3dSolid* smooth = nullptr;
    const ErrorStatus status = mesh->convertToSolid(true, false, smooth);
    // The owner takes the intermediate solid before the status is looked at, so it is freed on
    // each way out. The new body is a copy, as the intermediate solid goes away with its own.
    const std::unique_ptr<VxDb3dSolid> owner(smooth);
    return status ? status : adoptBody(KelOwner<BODY>(smooth->KELBodyCopy()));
  }
  double thickness = 0;
  VxGeVector3d normal;
  if (const ErrorStatus status = vxdbGetEntityThickness(entity, thickness, normal))
    return status;
  // Only the magnitude is tested. The sign is kept in normal * thickness, so a thickness of -3
  // along (0, 0, 1) extrudes by (0, 0, -3).
  if (std::abs(thickness) < VxDbKel::resabs())
    return Velt::InvalidInput;
  std::unique_ptr<VxDbRegion> region;
  const ErrorStatus status = regionOf(*entity, region);
  VxDbSweepOptions options;
  return status ? status : createExtrudedSolid(region.get(), normal * thickness, options);
}

ErrorStatus VxDbImp3dSolid::createFromSurface(VxDbImpModelerGeometry& surface)
{
  // Only a solid that has no body yet and is not resident may be filled this way; its present
  // content is never replaced.
  if (!isNull() || isResident())
    return Velt::InvalidInput;
  // The conversion below works in place, so it is given a copy and the surface keeps its sheet
  // even if a later check fails.
  KelOwner<BODY> body = surface.copyBody();
  if (!body)
    return Velt::EmptyCopy;
  if (!VxModeler::Topo::convertSheetToSolid(body.get()))
    return Velt::InvalidInput;
  if (!passesSolidCheck(body.get()))
    return Velt::KernelFailure;
  return adoptBody(std::move(body));
}

ErrorStatus VxDbImp3dSolid::createSculptedSolid(const VxArray<VxDbEntity*>& limits, const VxArray<int>& flags)
{
  // Both lists hold the same sheets: owners frees them on an early return, and sheets is the form
  // that the kernel call takes.
  std::vector<KelOwner<BODY>> owners;
  VxArray<void*> sheets;
  VxArray<int> flagsOfSheets;
  for (int i = 0; i < limits.length(); ++i)
  {
    VxDbImpModelerGeometry* const limit = getImpModelerGeometry(limits[i]);
    BODY* const sheet = limit ? limit->copyBody().release() : nullptr;
    if (!sheet)
      continue;
    owners.emplace_back(sheet);
    sheets.append(sheet);
    // A flag belongs to a limit by index, so a limit without a body drops its flag too. With
    // limits A, B, C and flags 10, 20, 30, where B has no body, the call gets A, C and 10, 30. If
    // flags is shorter than limits, the last sheets go without one.
    if (i < flags.length())
      flagsOfSheets.append(flags[i]);
    VxDbKel::setColor(sheet, limit->color(), false);
  }
  if (owners.empty())
    return Velt::InvalidInput;
  BODY* made = nullptr;
  if (const ErrorStatus status = VxApp::sculptWithSheets(nullptr, true, false, 0, sheets, flagsOfSheets, made))
    return status;
  // After success the sheets are no longer freed here. Doing this before the status is known would
  // leak them on failure.
  for (KelOwner<BODY>& used : owners)
    used.release();
  KelOwner<BODY> body(made);
  if (!passesSolidCheck(body.get()))
    return Velt::KernelFailure;
  if (VxDbKel::isClosedSolid(body.get()))
  {
    assertWriteEnabled();
    replaceBody(std::move(body));
  }
  return Velt::Ok;
}

// --- out of profiles with options

ErrorStatus VxDbImp3dSolid::createSweptFrom(const VxDbEntity* profile, const VxDbEntity* path,
                                            const VxGeVector3d& direction, VxDbSweepOptions& options)
{
  // This changes the caller's options, and must come before they are passed to the history or
  // copied into record, as both need to ask for a solid.
  options.record().solid = true;
  // The history is given the caller's own entities; the copies below serve only the direct way,
  // which alters them.
  if (recordsSteps())
    return createByHistory([&](VxDbShHistory& history, BODY*& body) {
      return history.createSweptSolid(profile, path, direction, options, body);
    });
  const std::unique_ptr<VxDbEntity> profileCopy(makeProfileEntityCopy(profile)), pathCopy(makeProfileEntityCopy(path));
  // No path is normal for an extrusion, so only a path that was given but could not be copied is
  // an error.
  if (!profileCopy || (path && !pathCopy))
    return Velt::InvalidInput;
  if (!isFlat(profileCopy.get()))
    return Velt::NotPlanar;
  // The preparation works on a copy of the record, so what it changes there does not reach the
  // caller's options.
  VxDbImpSweepOptions record = options.record();
  KelOwner<BODY> body;
  // The order matters: the profile is turned by the align angle once the entities are prepared,
  // and the body is swept from the turned copy. Each step runs only if the one before succeeded.
  ErrorStatus status = record.prepareSweepEntities(profileCopy.get(), pathCopy.get());
  if (!status)
    status = record.turnProfile(*profileCopy, record.alignAngle);
  if (!status)
    status = createSweptBody(record, profileCopy.get(), pathCopy.get(), direction, body);
  return status ? status : adoptBody(std::move(body));
}

ErrorStatus VxDbImp3dSolid::createExtrudedSolid(VxDbEntity* profile, const VxGeVector3d& direction,
                                                VxDbSweepOptions& options)
{
  // The null path marks this as an extrusion, for which the direction gives both the way and the
  // length.
  return createSweptFrom(profile, nullptr, direction, options);
}

ErrorStatus VxDbImp3dSolid::createSweptSolid(VxDbEntity* profile, VxDbEntity* path, VxDbSweepOptions& options)
{
  // The path sets the course here, so the direction stays empty. Without this check a null path
  // would be taken for an extrusion.
  return path ? createSweptFrom(profile, path, {}, options) : Velt::InvalidInput;
}

ErrorStatus VxDbImp3dSolid::createRevolvedSolid(VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                                const VxGeVector3d& axis, double angle, double startAngle,
                                                VxDbRevolveOptions& options)
{
  // Checked before resabs() is asked of the kernel in the next test.
  if (!kernelReady())
    return Velt::KernelFailure;
  if (!(std::abs(angle) >= VxModeler::Query::resabs()))
    return Velt::InvalidInput;
  // Set before checkRevolveCurve is called on the same record, so the profile is judged as that of
  // a solid.
  options.record().solid = true;
  RevolveProfileShape shape;
  if (const ErrorStatus status = options.record().checkRevolveCurve(profile, axisPoint, axis, shape, false))
    return status;
  if (recordsSteps())
    return createByHistory([&](VxDbShHistory& history, BODY*& body) {
      return history.createRevolvedSolid(profile, axisPoint, axis, angle, startAngle, options, body);
    });
  const std::unique_ptr<VxDbEntity> copy(makeProfileEntityCopy(profile));
  if (!copy)
    return Velt::InvalidInput;
  if (!isFlat(copy.get()))
    return Velt::NotPlanar;
  KelOwner<BODY> body;
  // The copy is first turned to the start angle and then revolved by the whole angle: start 0.5
  // and angle 1 cover 0.5 to 1.5 radians. The history gets both angles and the unturned profile
  // instead.
  ErrorStatus status =
    startAngle == 0 ? Velt::Ok : copy->transformBy(VxGeMatrix3d::rotation(startAngle, axis, axisPoint));
  if (!status)
    status = createRevolvedBody(options.record(), copy.get(), axisPoint, axis, angle, body);
  return status ? status : adoptBody(std::move(body));
}

ErrorStatus VxDbImp3dSolid::createLoftedSolid(const VxArray<VxDbLoftProfileData*>& sections,
                                              const VxArray<VxDbLoftProfileData*>& guides, VxDbLoftProfileData* path,
                                              VxDbLoftOptions& options)
{
  if (!kernelReady())
    return Velt::KernelFailure;
  options.record().solid = true;
  // Copied after solid is set, so that both the check and the direct loft see the flag.
  VxDbImpLoftOptions record = options.record();
  if (const ErrorStatus status = record.checkLoftProfiles(sections, guides, path, false))
    return status;
  if (recordsSteps())
  {
    const auto addStep = [&](VxDbShHistory& history, BODY*& body) {
      return history.createLoftedSolid(sections, guides, path, options, body);
    };
    // Success and all failures but NothingToOffer end here; that one status lets the code go on to
    // the direct way.
    const ErrorStatus status = createByHistory(addStep, true);
    if (status != Velt::NothingToOffer)   // a loft that cannot be recorded as a step is made without history
      return status;
  }
  // The first and last sections close the solid, so each has to be planar or shrink to a point.
  // Sections between them are not tested here.
  for (const VxDbLoftProfileData* end : {sections.first(), sections.last()})
    if (!end->isPlanar() && !VxDbPoint::cast(end->entity()))
      return Velt::NotPlanar;
  KelOwner<BODY> body;
  const ErrorStatus status = createLoftedBody(record, sections, guides, path, body);
  return status ? status : adoptBody(std::move(body));
}

ErrorStatus VxDbImp3dSolid::createLoftedSolid(const VxArray<VxDbEntity*>& sections, const VxArray<VxDbEntity*>& guides,
                                              VxDbEntity* path, VxDbLoftOptions& options)
{
  // Declared outside the call because the address of its element is passed on. The two temporary
  // lists live until the call has returned, which is long enough.
  BorrowedProfiles pathProfile;
  return createLoftedSolid(BorrowedProfiles(sections), BorrowedProfiles(guides),
                           path ? &pathProfile.add(path) : nullptr, options);
}

// --- the same from a face of a body

namespace {

// Copies a face as an entity of its own, and returns its normal if it is planar.
ErrorStatus takeFace(const VxDbEntity* entity, const VxDbSubentId& id, std::unique_ptr<VxDbEntity>& copy,
                     VxGeVector3d& normal)
{
  VxDbImpModelerGeometry* const owner = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!owner)
    return Velt::InvalidInput;
  // The face belongs to the body of the owner, so the lock has to last until its normal has been
  // read.
  const VxDbKelBodyLockGuard lock(*owner);
  FACE* face = nullptr;
  VxDbEntity* made = nullptr;
  const ErrorStatus status = owner->getFaceAndCopy(id, face, made);
  // The copy is taken over before the status is tested, so nothing leaks if the call fails after
  // making an entity.
  copy.reset(made);
  // The outcome is not checked: for a face that is not planar the normal is left as it was, and a
  // caller that needs it tests its length.
  if (!status)
    VxModeler::Topo::VxKelFace(face).getPlanarFaceNormal(normal);
  return status;
}

}   // namespace

ErrorStatus VxDbImp3dSolid::createExtrudedSolid(VxDbEntity* entity, const VxDbSubentId& id, double height,
                                                VxDbSweepOptions& options)
{
  std::unique_ptr<VxDbEntity> face;
  VxGeVector3d normal;
  if (const ErrorStatus status = takeFace(entity, id, face, normal))
    return status;
  // The normal is scaled to length 1 first, so height is the true length: (0, 0, 2) with height 3
  // gives (0, 0, 3).
  return normal.isZeroLength() ? Velt::InvalidInput
                               : createExtrudedSolid(face.get(), normal.normal() * height, options);
}

ErrorStatus VxDbImp3dSolid::createExtrudedSolid(VxDbEntity* entity, const VxDbSubentId& id,
                                                const VxGeVector3d& direction, VxDbSweepOptions& options)
{
  std::unique_ptr<VxDbEntity> face;
  VxGeVector3d normal;
  const ErrorStatus status = takeFace(entity, id, face, normal);
  // The direction is given, so the normal is not used and a face without one is not refused at
  // this point.
  return status ? status : createExtrudedSolid(face.get(), direction, options);
}

ErrorStatus VxDbImp3dSolid::createSweptSolid(VxDbEntity* entity, const VxDbSubentId& id, VxDbEntity* path,
                                             VxDbSweepOptions& options)
{
  std::unique_ptr<VxDbEntity> face;
  VxGeVector3d normal;
  const ErrorStatus status = takeFace(entity, id, face, normal);
  // A null path is refused by the overload called here, after the face has been copied.
  return status ? status : createSweptSolid(face.get(), path, options);
}

ErrorStatus VxDbImp3dSolid::createRevolvedSolid(VxDbEntity* entity, const VxDbSubentId& id,
                                                const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle,
                                                double startAngle, VxDbRevolveOptions& options)
{
  std::unique_ptr<VxDbEntity> face;
  VxGeVector3d normal;
  const ErrorStatus status = takeFace(entity, id, face, normal);
  // The copy of the face is a profile like any other, so the checks of angle, axis and flatness
  // are left to the overload.
  return status ? status : createRevolvedSolid(face.get(), axisPoint, axis, angle, startAngle, options);
}
