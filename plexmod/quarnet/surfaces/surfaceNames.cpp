/*
 * Finds the drawing whose name manager serves a surface, and records new bodies and unmirrored
 * profiles there under the surface's step. Where names are not kept, these calls do nothing. The
 * mirroring of a profile reaches followNewCurves through a variable of this file, so a
 * MirroredProfile object must outlive the rebuild that it describes.
 */
#include "surfaceNames.h"

#include "assocManager.h"
#include "dbImpSurface.h"
#include "dbOpen.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelTopo.h"
#include "naming/openNamingManager.h"
#include "namingKel.h"

using Manager = VxDbAssocPersSubentManager;

namespace {

// While an action is evaluated, a temporary copy of a surface is also named, because other actions look for its edges.
VxDbDatabase* drawingOf(const VxDbImpObject& surface)
{
  // The surface's own database comes first. A copy without one borrows the drawing of its
  // original, but only during an evaluation; otherwise the result is null and no names are kept.
  if (VxDbDatabase* const own = databaseOf(&surface))
    return own;
  const VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(surface.self());
  VxDbDatabase* const original = holder ? holder->originalObjectDatabase() : nullptr;
  return original && VxDbAssocManager::isActionEvaluationInProgress(original) ? original : nullptr;
}

// Shared by all surfaces. Nested MirroredProfile objects must end in reverse order, because each
// puts back the value that it found.
VxGeMatrix3d mirrorOfProfile;

}   // namespace

bool SurfaceNames::areKept(const VxDbImpObject& surface)
{
  return drawingOf(surface) && !associativePersistenceIsOff();
}

void SurfaceNames::give(VxDbImpObject& surface, BODY* body, const GiveNames& giveNames)
{
  if (!areKept(surface))
    return;
  const UInt32 step = Manager::getStepIdForObject(surface.self(), true, true);
  const OpenNamingManager manager(drawingOf(surface));
  if (!manager || step == 0)
    return;
  manager->insureStepIdExists(step);
  giveNames(*manager.object(), step);
  // Stays last: after this, giveNames could no longer read the profile's edge indices from the
  // body.
  VxModeler::VxApp::removeIntAttribsFromBody(body, PersSubentNaming::KELInterface::getProfileEdgeIndexAttribName());
}

void SurfaceNames::noteUnmirroredProfile(VxDbImpObject& surface)
{
  if (const OpenNamingManager manager(areKept(surface) ? drawingOf(surface) : nullptr); manager)
    manager->noteUnmirroredProfile(Manager::getStepIdForObject(surface.self(), true, true));
}

void SurfaceNames::followNewCurves(InputEdgeNumbers& numbers, const VxDbImpObject& surface, const InputCurves& former,
                                   const VxGeMatrix3d& moves, const InputCurves& next)
{
  if (areKept(surface))
    numbers.follow(former, moves, next, mirrorOfProfile);
}

SurfaceNames::MirroredProfile::MirroredProfile(const VxGeMatrix3d& mirror)
  : m_before(std::exchange(mirrorOfProfile, mirror))
{}

SurfaceNames::MirroredProfile SurfaceNames::MirroredProfile::forMirroredSurface(const VxGeMatrix3d& mirror)
{
  // The product works from right to left: into the mirrored place, through the current mirroring,
  // and back. If both are the same mirroring M, the result is M again.
  return MirroredProfile(mirror.inverse() * mirrorOfProfile * mirror);
}

SurfaceNames::MirroredProfile::~MirroredProfile()
{
  mirrorOfProfile = m_before;
}

namespace {

// True if the body still has the records of how its faces were made. Naming them removes these records.
bool isFresh(const BODY* body)
{
  // Only the first face is asked, and a body without faces does not count as fresh.
  const auto faces = VxModeler::Topo::VxKelBody(body).getFaces();
  VxModeler::Origin origin;
  return !faces.empty() && VxModeler::getOrigin(faces.front().entity(), origin);
}

}   // namespace

bool SurfaceNames::addMissing(VxDbImpSurface& surface, const std::function<void(BODY* body)>& nameParts)
{
  const VxDbObjectOpenGuard opened(surface.objectId(), VxDb::kForWrite);
  if (!areKept(surface))
    return false;
  {
    // The inner block releases the body before regenerateBody replaces it.
    const VxDbKelBodyLockGuard lock(surface, false);
    if (isFresh(lock.body()))
    {
      nameParts(lock.writableBody());
      return true;
    }
    if (Manager::doesBodyHaveSomePersSubentNamingData(lock.body()))
      return false;
  }
  return surface.isReproducible() && !surface.regenerateBody();
}
