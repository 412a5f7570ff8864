// Surfaces cut by planes and by each other, and made into regions and solids.

#include "body/bodyMerging.h"
#include "dbConvert.h"
#include "dbImpSurface.h"
#include "kelEdit.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "kernel/kernelRuntime.h"
#include "region/dbRegion.h"
#include "solid/db3dSolid.h"

using Velt::ErrorStatus;

// Appends what the surface has in common with the plane: curves, or a surface where it lies in the plane. Does not
// change this surface.
ErrorStatus VxDbImpSurface::sectionWithPlane(const VxGePlane& plane, VxArray<VxDbEntity*>& results)
{
  constexpr double kUnbounded = -1;
  if (!kernelReady())
    return Velt::KernelFailure;
  VxDbSurface cutter;
  // The cutting plane becomes a temporary surface with an unbounded disk as its body, because
  // collectInterference takes an entity and reads its body. It lives on the stack, so it is gone
  // when this method returns and no result may refer to it.
  if (cutter.imp()->setDoubleSidedBody(
        KelOwner<BODY>(VxModeler::Create::planarDiskBody(plane.pointOnPlane(), -plane.normal(), kUnbounded))))
    return Velt::KernelFailure;
  VxArray<VxDbEntity*> found, polylines;
  // If nothing is in common, this passes on NoInterference, and results stays as the caller gave
  // it.
  if (const ErrorStatus status = collectInterference(found, &cutter))
    return status;
  // Joining makes new polylines, so the single curves, which are owned here, must be deleted once
  // they are replaced. If joining fails, the found entities themselves go to the caller. Either
  // way just one of the two arrays is handed over.
  const bool areJoined = !vxdbJoinLinesIntoPolylines(found, polylines);
  if (areJoined)
    for (const VxDbEntity* line : found)
      delete line;
  for (VxDbEntity* entity : areJoined ? polylines : found)
    results.append(entity);
  return Velt::Ok;
}

ErrorStatus VxDbImpSurface::install(KelOwner<BODY> body, bool inPlace, VxDbSurface*& newSurface)
{
  // Shared last step of both splits. In place, newSurface is left alone, so the callers clear it
  // first. Otherwise this surface keeps its whole shape and the caller owns the new surface with
  // the kept part.
  if (inPlace)
    return finishManualEdit(setDoubleSidedBody(std::move(body)));
  newSurface = plainSurfaceOf(std::move(body)).release();
  return Velt::Ok;
}

ErrorStatus VxDbImpSurface::splitByPlane(const VxGePlane& plane, VxDbSurface*& otherHalf, VxDbSurface*& newSurface)
{
  otherHalf = newSurface = nullptr;
  assertWriteEnabled();
  KelOwner<BODY> kept = copyBody(), cutOff;
  if (!kept)
    return Velt::InvalidInput;
  // Works on the copy and returns a bool, not an ErrorStatus. The copy shrinks to the kept part
  // and cutOff receives the rest, so an early return leaves the surface as it was.
  if (!VxModeler::Boolean::sectionBodyByPlane(inOut(kept), plane, inOut(cutOff)))
    return Velt::KernelFailure;
  if (!cutOff)
    return Velt::NoInterference;
  giveLookToFaces(kept.get(), *this, CurrentLook(*this));
  otherHalf = plainSurfaceOf(std::move(cutOff)).release();
  otherHalf->setPropertiesFrom(self(), true);
  return install(std::move(kept), changesInPlace(), newSurface);
}

ErrorStatus VxDbImpSurface::splitBySurface(const VxDbEntity* cutter, VxDbSurface*& otherHalf, VxDbSurface*& newSurface)
{
  otherHalf = newSurface = nullptr;
  assertWriteEnabled();
  VxDbImpModelerGeometry* const theirs = getImpModelerGeometry(cutter);
  if (!theirs || isNull())
    return Velt::InvalidInput;
  if (theirs->isNull())
    return Velt::NotApplicable;
  KelOwner<BODY> sheet = theirs->copyBody(), blank = copyBody(), kept, cutOff;
  if (const ErrorStatus status =
        VxModeler::VxApp::sliceBodyBySheet(inOut(sheet), inOut(blank), inOut(kept), inOut(cutOff)))
    return status;
  // A split needs a part on both sides. With only one, nothing has been installed yet and the
  // surface is unchanged.
  if (!kept || !cutOff)
    return Velt::NoInterference;
  otherHalf = plainSurfaceOf(std::move(cutOff)).release();
  return install(std::move(kept), changesInPlace(), newSurface);
}

// Makes a region of each face. If some fail, returns the first error, and the regions of the others.
ErrorStatus VxDbImpSurface::convertToRegion(VxArray<VxDbEntity*>& regions)
{
  regions.removeAll();
  // The faces collected below point into the locked body, so the lock has to last until the loop
  // is done.
  const VxDbKelBodyLockGuard lock(*this);
  if (!lock.body())
    return Velt::InvalidInput;
  if (!VxModeler::Query::isEntityRegion(lock.body()) && !isPlanar())
    return Velt::NotPlanar;
  VxArray<FACE*> faces;
  ErrorStatus status = VxModeler::Query::getAllFaces(lock.body(), faces, true);
  for (FACE* const face : faces)
  {
    KelOwner<BODY> body;
    auto region = std::make_unique<VxDbRegion>();
    ErrorStatus made = VxModeler::VxApp::createBodyFromFaces(inOut(body), &face, 1, false, true);
    if (!made && !(made = region->setKELBody(body.get())))
    {
      // The region has taken the body, so the local owner must let go or the body would be deleted
      // twice. When setKELBody fails, the owner still deletes it.
      body.release();
      regions.append(region.release());
    }
    // Keeps the first error and goes on. With three faces of which the second fails, two regions
    // are appended and the error of the second is returned.
    status = status ? status : made;
  }
  return status;
}

ErrorStatus VxDbImpSurface::thicken(double thickness, bool flag, VxDb3dSolid*& solid)
{
  solid = nullptr;
  if (isNull())
    return Velt::InvalidInput;
  KelOwner<BODY> body = copyBody();
  if (!body)
    return Velt::KernelFailure;
  if (const ErrorStatus status = VxModeler::VxApp::thickenSheet(inOut(body), thickness, flag))
    return status;
  auto made = std::make_unique<VxDb3dSolid>();
  if (const ErrorStatus status = made->setKELBody(body.get()))
    return status;
  // Released only after the solid accepted the body; on the error return above, body and solid are
  // both freed by their owners.
  body.release();
  solid = made.release();
  return Velt::Ok;
}
