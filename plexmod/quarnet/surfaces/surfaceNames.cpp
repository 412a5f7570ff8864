#include "surfaceNames.h"

#include "assocManager.h"
#include "dbColor.h"
#include "dbImpSurface.h"
#include "dbOpen.h"
#include "giMapper.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelTopo.h"
#include "naming/openedNames.h"
#include "namingKel.h"

using Manager = VxDbAssocPersSubentManager;

namespace {

// While actions run, what stands in for a surface is named like it: other actions look for its edges.
VxDbDatabase* drawingOf(const VxDbImpObject& surface)
{
  if (VxDbDatabase* const own = databaseOf(&surface))
    return own;
  const VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(surface.self());
  VxDbDatabase* const original = holder ? holder->originalObjectDatabase() : nullptr;
  return original && VxDbAssocManager::isActionEvaluationInProgress(original) ? original : nullptr;
}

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
  const OpenedNames manager(drawingOf(surface));
  if (!manager || step == 0)
    return;
  manager->insureStepIdExists(step);
  giveNames(*manager.object(), step);
  VxModeler::VxApp::removeIntAttribsFromBody(body, PersSubentNaming::KELInterface::getProfileEdgeIndexAttribName());
}

void SurfaceNames::keepArcs(VxDbImpObject& surface)
{
  if (const OpenedNames manager(areKept(surface) ? drawingOf(surface) : nullptr); manager)
    manager->keepArcs(Manager::getStepIdForObject(surface.self(), true, true));
}

InputNumbers SurfaceNames::followLines(const VxDbImpObject& surface, const InputLines& former,
                                       const VxGeMatrix3d& moves, const InputLines& next)
{
  InputNumbers numbers(*surface.self());
  if (areKept(surface))
    numbers.follow(former, moves, next, mirrorOfProfile);
  return numbers;
}

SurfaceNames::MirroredProfile::MirroredProfile(const VxGeMatrix3d& mirror)
  : m_before(std::exchange(mirrorOfProfile, mirror))
{}

SurfaceNames::MirroredProfile SurfaceNames::MirroredProfile::inFrontOf(const VxGeMatrix3d& mirror)
{
  return MirroredProfile(mirror.inverse() * mirrorOfProfile * mirror);
}

SurfaceNames::MirroredProfile::~MirroredProfile()
{
  mirrorOfProfile = m_before;
}

namespace {

// Whether the body still knows how its parts came about. The step that names them uses that up.
bool isFresh(const BODY* body)
{
  const auto faces = VxModeler::Topo::VxKelBody(body).getFaces();
  VxModeler::Origin origin;
  return !faces.empty() && VxModeler::getOrigin(faces.front().entity(), origin);
}

}   // namespace

bool SurfaceNames::rebuild(VxDbImpSurface& surface, const std::function<void(BODY* body)>& nameParts)
{
  const VxDbObjectOpenGuard opened(surface.objectId(), VxDb::kForWrite);
  if (!areKept(surface))
    return false;
  {
    const VxDbKelBodyLockGuard lock(surface, false);
    if (isFresh(lock.body()))
    {
      nameParts(lock.writableBody());
      return true;
    }
    if (Manager::doesBodyHaveSomePersSubentNamingData(lock.body()))
      return false;
  }
  return surface.isAsItBuildsItself() && !surface.regenerateBody();
}

namespace {

bool hasLooks(const ENTITY* part)
{
  return VxDbKel::hasColor(part) || VxDbKel::hasMaterial(part) || VxDbKel::hasMaterialMapper(part);
}

void copyLooks(const ENTITY* from, ENTITY* to)
{
  VxCmEntityColor color;
  VxDbHandle material;
  VxGiMapper mapper;
  if (!VxDbKel::getColor(from, color))
    VxDbKel::setColor(to, color);
  if (!VxDbKel::getMaterial(from, material))
    VxDbKel::setMaterial(to, material);
  if (!VxDbKel::getMaterialMapper(from, mapper))
    VxDbKel::setMaterialMapper(to, mapper);
}

template<class Parts>
void keepLooksOf(const Parts& former, const Parts& parts, const BODY* namedShape)
{
  for (size_t i = 0; i < former.size(); ++i)
  {
    const ENTITY* const part = former[i].entity();
    VxArray<ENTITY*> now;
    if (!hasLooks(part))
      continue;
    if (namedShape)
      Manager::findEntitiesInOtherBody(part, namedShape, now);
    else if (parts.size() == former.size())
      now.append(parts[i].entity());
    for (ENTITY* const entity : now)
      copyLooks(part, entity);
  }
}

}   // namespace

void SurfaceNames::keepLooks(const BODY* former, BODY* shape)
{
  if (!former || !shape || !hasLooks(former))
    return;
  const bool areNamed =
    Manager::doesBodyHaveSomePersSubentNamingData(former) && Manager::doesBodyHaveSomePersSubentNamingData(shape);
  const VxModeler::Topo::VxKelBody before(former), now(shape);
  keepLooksOf(before.getFaces(), now.getFaces(), areNamed ? shape : nullptr);
  keepLooksOf(before.getEdges(), now.getEdges(), areNamed ? shape : nullptr);
}
