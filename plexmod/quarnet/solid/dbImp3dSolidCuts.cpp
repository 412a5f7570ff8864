// Cuts solids in two, and returns cross sections of solids as regions.

#include "body/bodyMerging.h"
#include "dbImp3dSolid.h"
#include "geEntities.h"
#include "kelAttribs.h"
#include "kelMeasure.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "kernel/gatewayTopology.h"
#include "region/dbRegion.h"
#include "section/sectionCutting.h"
#include "surfaces/dbSurface.h"

using Velt::ErrorStatus;

ErrorStatus VxDbImp3dSolid::getSlice(const VxGePlane& plane, bool keepOther, VxDb3dSolid*& other)
{
  // Cleared first, so that the caller gets null on every early return and when the other half is
  // not wanted.
  other = nullptr;
  assertWriteEnabled();
  KelOwner<BODY> kept, cutOff;
  {
    const VxDbKelBodyLockGuard lock(*this);
    if (!lock.body() || !VxDbKel::isClosedSolid(lock.body()))
      return lock.body() ? Velt::InvalidInput : Velt::Ok;
    // The plane cuts a copy. This solid changes only at replaceBody(), after the last step that
    // can fail.
    kept = copyOf(lock.body());
  }
  if (!VxModeler::Boolean::sliceAndMergeFaces(inOut(kept), plane, inOut(cutOff)))
    return Velt::KernelFailure;
  // Nothing was cut off, so the plane does not divide the solid, which stays as it is.
  if (!cutOff)
    return Velt::Ok;
  if (!VxDbKel::isClosedSolid(kept.get()))
    return Velt::KernelFailure;

  const CurrentLook look(*this);
  std::unique_ptr<VxDb3dSolid> otherHalf;
  if (keepOther)
  {
    VxDbKel::addColor(cutOff.get(), color(), look.color);
    otherHalf = std::make_unique<VxDb3dSolid>();
    // The new solid first takes over the properties of this one, and adoptBody() then gives it the
    // cut-off half as its body.
    otherHalf->copyFrom(self());
    otherHalf->setPropertiesFrom(self());   // copyFrom() leaves these out while the host works in another drawing
    if (otherHalf->imp()->adoptBody(std::move(cutOff)))
      return Velt::KernelFailure;
  }
  giveLookToFaces(kept.get(), *this, look);
  replaceBody(std::move(kept));
  other = otherHalf.release();
  return Velt::Ok;
}

ErrorStatus VxDbImp3dSolid::getSlice(VxDbSurface* surface, bool keepOther, VxDb3dSolid*& other)
{
  other = nullptr;
  VxDbImpModelerGeometry* const cutter = getImpModelerGeometry(surface);
  KelOwner<BODY> solid, sheet, one, two;
  {
    const VxDbKelBodyLockGuard lock(*this);
    // Unlike the cut by a plane, an empty solid is an error here, not a silent success.
    if (!cutter || !lock.body() || !VxDbKel::isClosedSolid(lock.body()))
      return Velt::InvalidInput;
    assertWriteEnabled();
    solid = copyOf(lock.body());
  }
  // The surface lends only a copy of its sheet, because slicing may use up or change the bodies it
  // is given.
  sheet = cutter->copyBody();
  if (const ErrorStatus status = VxModeler::VxApp::sliceBodyBySheet(inOut(sheet), inOut(solid), inOut(one), inOut(two)))
    return status;
  if (!VxDbKel::isClosedSolid(one.get()))
    return Velt::NotApplicable;
  // The second piece can be missing even if the caller asked for it; other then stays null.
  if (keepOther && two)
  {
    auto otherHalf = std::make_unique<VxDb3dSolid>();
    if (otherHalf->imp()->adoptBody(std::move(two)))
      return Velt::KernelFailure;
    other = otherHalf.release();
  }
  replaceBody(std::move(one));
  return Velt::Ok;
}

// Intersects a copy of the solid with an unbounded disk in the plane and turns the resulting face
// into a region. The solid itself is not changed.
ErrorStatus VxDbImp3dSolid::getSection(const VxGePlane& plane, VxDbRegion*& region)
{
  region = nullptr;
  KelOwner<BODY> disk, section;
  {
    const VxDbKelBodyLockGuard lock(*this);
    if (!lock.body() || !VxDbKel::isClosedSolid(lock.body()))
      return lock.body() ? Velt::InvalidInput : Velt::Ok;
    constexpr double kUnbounded = -1;
    disk.reset(VxModeler::Create::planarDiskBody(plane.pointOnPlane(), plane.normal(), kUnbounded));
    section = copyOf(lock.body());
  }
  if (!disk || !section)
    return Velt::KernelFailure;
  if (const ErrorStatus status = VxModeler::VxApp::booleanBodies(VxDb::kBoolIntersect, inOut(disk), inOut(section)))
    return status;
  // The plane misses the solid. That is a success with a null region, so callers must test the
  // pointer as well as the status.
  if (!section)
    return Velt::Ok;
  cleanCutFace(*section);
  VxModeler::Geom::orientRegionBody(section.get());
  // A result without faces, as when the plane only touches an edge or a corner, counts as no
  // section. Faces that form no region are an error.
  if (!VxModeler::Query::isEntityRegion(section.get()))
    return VxModeler::Topo::VxKelBody(section.get()).getFaces().empty() ? Velt::Ok : Velt::KernelFailure;
  VxGePoint3d origin;
  VxGeVector3d normal;
  if (!VxModeler::Geom::getRegionOriginAndNormal(section.get(), origin, normal))
    return Velt::KernelFailure;
  // The region should face the same way as the plane. For a plane normal of (0, 0, 1) and a region
  // normal of (0, 0, -1) the product is -1, so the body is oriented again.
  if (normal.dotProduct(plane.normal()) < 0)
    VxModeler::Geom::orientRegionBody(section.get());
  auto made = std::make_unique<VxDbRegion>();
  if (const ErrorStatus status = made->setKELBody(section.get()))
    return status;
  // Given up only after setKELBody() succeeded, since the region then holds the body. On failure
  // section still owns and frees it.
  section.release();
  region = made.release();
  return Velt::Ok;
}
