#include "db3dSolidSubentXformationPE.h"

#include "dbImp3dSolid.h"
#include "kelAttribs.h"
#include "solhist/dbShHistory.h"
#include "solhist/historyGraph.h"
#include "solhist/nodes/dbShBrep.h"

#include <utility>

QUARNET_DEFINE_CLASS(VxDb3dSolidSubentXformationPE)

namespace {

namespace VxApp = VxModeler::VxApp;

bool cloningDisabled = false;

// Indexed by the type of the part, from 1.
constexpr const char* kTags[] = {"FaceSubentIndex", "EdgeSubentIndex", "VertexSubentIndex"};

bool isPart(const VxDbSubentId& id)
{
  return id.type() >= VxDb::kFaceSubentType && id.type() <= VxDb::kVertexSubentType;
}

const char* tagOf(const VxDbSubentId& id)
{
  return kTags[id.type() - VxDb::kFaceSubentType];
}

class OpenedPrimitive : public OpenedPart<VxDbShPrimitive>
{
public:
  OpenedPrimitive(VxDbImp3dSolid& solid, Int64 place, VxDb::OpenMode mode)
    : OpenedPart([&](VxDbShPrimitive*& primitive) {
        VxDbShHistoryNode* node = nullptr;
        const Velt::ErrorStatus status = solid.getNodeAtSubentPath(idOfStep(place), mode, node);
        primitive = VxDbShPrimitive::cast(node);
        if (node && !primitive && !node->objectId().isNull())
          node->close();
        return status;
      })
  {}
  // Returns the body that is to be tagged. A step without sizes stores its body in the undo log, so its undo image is
  // made before, without the tags.
  BODY* bodyToMark() const
  {
    if (VxDbShBrep::cast(get()))
      get()->imp<VxDbImpShHistoryNode>()->assertWriteEnabled();
    return get()->bodyForSharing();
  }
};

VxArray<Int64> placesOfPrimitives(const VxDbImp3dSolid& solid)
{
  VxArray<Int64> places;
  if (const OpenedHistory history(solid.historyLink(), VxDb::kForRead); history)
    history->getAllPrimitiveIndices(places);
  return places;
}

// Returns the ids of all parts that carry the tag of `id`. A step may have changed its place since it was tagged, so
// all steps are searched. If the history has ended, the solid's own body is searched.
VxArray<VxDbSubentId> findTagged(VxDbImp3dSolid& solid, const VxDbSubentId& id)
{
  VxArray<VxDbSubentId> found;
  VxArray<ENTITY*> entities;
  const VxArray<Int64> places = VxDbShHistory::isComplexIndex(id) ? placesOfPrimitives(solid) : VxArray<Int64>();
  for (const Int64 place : places)
  {
    const OpenedPrimitive primitive(solid, place, VxDb::kForRead);
    if (!primitive || !primitive->bodyForSharing())
      continue;
    VxApp::findEntitiesWithIntAttrib(primitive->bodyForSharing(), tagOf(id), id.index(), entities);
    for (const ENTITY* const entity : entities)
    {
      found.append(primitive->kelSubentId(entity));
      VxDbShHistory::addPrimitiveIndex(found.last(), static_cast<int>(place));
    }
  }
  if (!places.isEmpty())
    return found;
  const VxDbKelBodyLockGuard lock(solid);
  if (lock.body())
    VxApp::findEntitiesWithIntAttrib(lock.body(), tagOf(id), id.index(), entities);
  for (const ENTITY* const entity : entities)
    found.append(solid.kelSubentId(entity));
  return found;
}

}   // namespace

void VxDb3dSolidSubentXformationPE::tagSubentities(VxDbEntity* entity, const VxArray<VxDbFullSubentPath>& paths)
{
  VxDb3dSolid* const solid = VxDb3dSolid::cast(entity);
  if (!solid)
    return;
  VxDbImp3dSolid& imp = *solid->imp();
  imp.assertWriteEnabled();
  for (const VxDbFullSubentPath& path : paths)
  {
    const VxDbSubentId& id = path.subentId();
    if (!isPart(id))
      return;
    if (const int place = VxDbShHistory::primitiveIndex(id))
    {
      const OpenedPrimitive primitive(imp, place, VxDb::kForWrite);
      if (!primitive)
        return;
      if (ENTITY* const part = primitive.bodyToMark() ? primitive->kelSubentPtr(id) : nullptr)
        VxApp::attachIntAttribToEntity(part, tagOf(id), id.index());
      continue;
    }
    const VxDbKelBodyLockGuard lock(imp, false);
    if (ENTITY* const part = imp.kelSubentPtr(id))
      VxApp::attachIntAttribToEntity(part, tagOf(id), id.index());
  }
}

void VxDb3dSolidSubentXformationPE::recoverSubentPaths(VxDbEntity* entity, VxArray<VxDbFullSubentPath>& paths)
{
  VxDb3dSolid* const solid = VxDb3dSolid::cast(entity);
  if (!solid)
    return;
  VxArray<VxDbFullSubentPath> more;
  for (VxDbFullSubentPath& path : paths)
  {
    if (!isPart(path.subentId()))
      continue;
    const VxArray<VxDbSubentId> found = findTagged(*solid->imp(), path.subentId());
    path.subentId() = found.isEmpty() ? VxDbSubentId() : found[0];
    for (int i = 1; i < found.length(); ++i)
      more.append(VxDbFullSubentPath(solid->objectId(), found[i]));
  }
  paths.append(more);
}

// Removes the tags from the solid's body and from all steps: a tag left on a step would return to the solid with the
// next rebuild, and be saved with it.
void VxDb3dSolidSubentXformationPE::removeSubentityTags(VxDbEntity* entity, const VxArray<VxDbFullSubentPath>&)
{
  VxDb3dSolid* const solid = VxDb3dSolid::cast(entity);
  if (!solid)
    return;
  const auto removeFrom = [](BODY* body) {
    for (const char* const tag : kTags)
      if (body)
        VxApp::removeIntAttribsFromBody(body, tag);
  };
  VxDbImp3dSolid& imp = *solid->imp();
  imp.assertWriteEnabled();
  for (const Int64 place : placesOfPrimitives(imp))
    if (const OpenedPrimitive primitive(imp, place, VxDb::kForWrite); primitive)
      removeFrom(primitive.bodyToMark());
  const VxDbKelBodyLockGuard lock(imp, false);
  removeFrom(lock.writableBody());
}

// --- copies

VxDbDisableSHCloning::VxDbDisableSHCloning(bool disable) : m_before(std::exchange(cloningDisabled, disable))
{}

VxDbDisableSHCloning::~VxDbDisableSHCloning()
{
  cloningDisabled = m_before;
}

bool VxDbDisableSHCloning::isDisabled()
{
  return cloningDisabled;
}
