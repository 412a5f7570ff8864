#include "surfaceNames.h"

#include "dbImpObject.h"
#include "dbOpen.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelTopo.h"
#include "naming/dbAssocPersSubentManager.h"
#include "namingKel.h"

using Manager = VxDbAssocPersSubentManager;

bool SurfaceNames::areKept(const VxDbImpObject& surface)
{
  return databaseOf(&surface) && !associativePersistenceIsOff();
}

void SurfaceNames::give(VxDbImpObject& surface, BODY* body, const GiveNames& giveNames)
{
  if (!areKept(surface))
    return;
  const UInt32 step = Manager::getStepIdForObject(surface.self(), true, true);
  const VxDbObjectPointer<Manager> manager(Manager::getInstanceFromDatabase(databaseOf(&surface), true),
                                           VxDb::kForWrite);
  if (!manager || step == 0)
    return;
  manager->insureStepIdExists(step);
  giveNames(*manager.object(), step);
  VxModeler::VxApp::removeIntAttribsFromBody(body, PersSubentNaming::KELInterface::getProfileEdgeIndexAttribName());
}

bool SurfaceNames::isFresh(const BODY* body)
{
  const auto faces = VxModeler::Topo::VxKelBody(body).getFaces();
  VxModeler::Origin origin;
  return !faces.empty() && VxModeler::getOrigin(faces.front().entity(), origin);
}

bool SurfaceNames::hasLooks(const BODY* body)
{
  return VxDbKel::hasColor(body) || VxDbKel::hasMaterial(body) || VxDbKel::hasMaterialMapper(body);
}
