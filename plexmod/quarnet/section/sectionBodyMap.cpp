/*
 * Gathers the kernel bodies of a model space, keyed by body pointer, with a transformation and a
 * layer for each placement, and projects them onto a plane. A collector walks the block and the
 * blocks inserted in it, obtains a body from each entity that has one, and records it in the map.
 * For the projection, the map is unpacked into parallel arrays, and the resulting curves are added
 * to the model space. The collected pointers are not copies, so the source entities must stay
 * unchanged until the projection is done.
 */
#include "sectionBodyMap.h"

#include "assoc/actions/dbAssocRestoreEntityStateActionBody.h"
#include "body/dbImpModelerGeometry.h"
#include "bodyKinds.h"
#include "dbBlockReference.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbServices.h"
#include "gePlane.h"
#include "kernel/gatewayFlatten.h"
#include "mesh/dbSubDMesh.h"
#include "solid/db3dSolid.h"
#include "surfaces/dbSurface.h"

#include <set>

using Velt::ErrorStatus;
using VxDbKel::Internal::SectionBodyMap;

// --- entities with bodies

namespace {

void* bodyOf(const VxDbEntity& entity)
{
  return const_cast<BODY*>(VxDbKelBodyLockGuard(*static_cast<VxDbImpModelerGeometry*>(entity.imp())).body());
}

// Returns a value of VxDbKel::Internal::BodyProvider, 0 if the entity has no body.
int providerKindOf(const VxDbEntity* entity)
{
  using namespace VxDbKel::Internal;
  switch (bodyKindOf(entity))
  {
  case BodyKind::Solid: return kSolid;
  case BodyKind::Region: return kRegion;
  case BodyKind::Surface: return kSurface;
  case BodyKind::Body: return kBody;
  default: return VxDbSubDMesh::cast(entity) ? kMesh : 0;
  }
}

bool becomesSmooth(const VxDbSubDMesh& mesh)
{
  int level = 0;
  mesh.subdLevel(level);
  return level > VxDbPrefs::get<Int16>(VxDbPrefs::meshSmoothConversionThreshold);
}

}   // namespace

bool VxDbKel::Internal::isKnownBodyProvider(const VxDbEntity* entity, int kinds)
{
  // The host's answer counts even if no kind matches, so true does not promise that
  // obtainBodyPointer finds a body.
  return entity && (providerKindOf(entity) & kinds || vxdbIsObjectSectionable(entity));
}

bool VxDbKel::Internal::isSupportedBlockType(const VxDbEntity* entity)
{
  // Compares the exact class, so a class derived from the block reference is refused, which a cast
  // would let through.
  return entity && entity->isA() == VxDbBlockReference::desc();
}

ErrorStatus VxDbKel::Internal::createSolidFromSubDMesh(const VxDbSubDMesh* mesh, VxDb3dSolid*& solid)
{
  return mesh ? mesh->convertToSolid(becomesSmooth(*mesh), true, solid) : Velt::InvalidInput;
}

ErrorStatus VxDbKel::Internal::createSurfaceFromSubDMesh(const VxDbSubDMesh* mesh, VxDbSurface*& surface)
{
  return mesh ? mesh->convertToSurface(becomesSmooth(*mesh), true, surface) : Velt::InvalidInput;
}

void* VxDbKel::Internal::obtainBodyPointer(VxDbEntity* entity, VxDbEntity*& converted, int kinds)
{
  converted = nullptr;
  // The mask drops kinds the caller did not ask for: with kSolid | kRegion, which is 6, a mesh
  // gives 16 & 6 = 0 and the result is null.
  const int kind = providerKindOf(entity) & kinds;
  if (kind != kMesh)
    return kind ? bodyOf(*entity) : nullptr;
  const VxDbSubDMesh* const mesh = VxDbSubDMesh::cast(entity);
  bool isClosed = false;
  mesh->isWatertight(isClosed);
  VxDb3dSolid* solid = nullptr;
  VxDbSurface* surface = nullptr;
  const ErrorStatus status = isClosed ? createSolidFromSubDMesh(mesh, solid) : createSurfaceFromSubDMesh(mesh, surface);
  // Holds whichever of the two was made, so that it is deleted on return if no body can be had,
  // and `converted` stays null.
  std::unique_ptr<VxDbEntity> made(solid ? static_cast<VxDbEntity*>(solid) : surface);
  void* const body = status || !made ? nullptr : bodyOf(*made);
  if (body)
    converted = made.release();
  return body;
}

// --- the map

SectionBodyMap::Record::~Record()
{
  // The database owns an entity once it has an id, so the pointer must be given up before the
  // member's own destructor would delete it.
  if (made && !made->objectId().isNull())
    made.release();
}

void SectionBodyMap::addInstance(void* body, const VxGeMatrix3d& transform, const VxDbObjectId& layer, VxRxClass* kind,
                                 VxDbEntity* made)
{
  if (!body)
    return;
  // A body that is already there keeps its first class and entity, and gains only a placement.
  // Each converted mesh has a body of its own, so a mesh in a block inserted twice gives two
  // records.
  const auto [place, isNew] = m_records.try_emplace(body);
  Record& record = place->second;
  if (isNew)
  {
    record.kind = kind;
    record.made.reset(made);
  }
  record.transforms.append(transform);
  record.layers.append(layer);
}

void SectionBodyMap::populateAHLArrays(VxArray<void*>& bodies, VxArray<int>& counts, VxArray<VxGeMatrix3d>& transforms,
                                       VxArray<VxRxClass*>* kinds, VxArray<VxDbObjectId>* layers) const
{
  bodies.removeAll();
  counts.removeAll();
  transforms.removeAll();
  if (kinds)
    kinds->removeAll();
  if (layers)
    layers->removeAll();
  // Bodies come in the order of their addresses. If the first has two placements and the second
  // has one, the counts are 2 and 1, and the three transformations belong to them in that order.
  for (const auto& [body, record] : m_records)
  {
    bodies.append(body);
    counts.append(record.transforms.length());
    transforms.append(record.transforms);
    for (int i = 0; kinds && i < record.transforms.length(); ++i)
      kinds->append(record.kind);
    if (layers)
      layers->append(record.layers);
  }
}

void SectionBodyMap::getSourceEntityIds(VxArray<VxDbObjectId>& ids) const
{
  ids.removeAll();
  for (const auto& [body, record] : m_records)
    if (record.made && !record.made->objectId().isNull())
      ids.append(record.made->objectId());
}

// --- the bodies of a drawing

namespace {

class Collector
{
public:
  explicit Collector(SectionBodyMap& map) : m_map(map) {}

  // Skips a reference to a block from within that block, directly or through others: it would never end.
  void collect(const VxDbObjectId& blockId, const VxGeMatrix3d& placement)
  {
    const VxDbObjectPointer<VxDbBlockTableRecord> block(blockId);
    VxDbBlockTableRecordIterator* made = nullptr;
    // The insertion comes last, so a block is marked open only if it can be walked. It fails if
    // the block is already on the current path.
    if (!block || block->newIterator(made) || !m_open.insert(blockId).second)
    {
      delete made;
      return;
    }
    const std::unique_ptr<VxDbBlockTableRecordIterator> entities(made);
    for (; !entities->done(); entities->step())
    {
      VxDbObjectId id;
      entities->getEntityId(id);
      const VxDbObjectPointer<VxDbEntity> entity(id);
      if (entity && !VxDbAssocRestoreEntityStateActionBody::isBackupEntity(entity.object()))
        add(*entity.object(), placement);
    }
    // Only blocks on the current path stay marked; otherwise a second insertion of the same block
    // would be skipped as well.
    m_open.erase(blockId);
  }

private:
  void add(VxDbEntity& entity, const VxGeMatrix3d& placement)
  {
    using namespace VxDbKel::Internal;
    if (isSupportedBlockType(&entity))
    {
      const auto& reference = static_cast<const VxDbBlockReference&>(entity);
      // The inner transformation applies first: an insertion at x = 10 in a block placed at x =
      // 100 ends up at 110.
      return collect(reference.blockTableRecord(), placement * reference.blockTransform());
    }
    VxDbEntity* converted = nullptr;
    void* const body = obtainBodyPointer(&entity, converted, kAllProviders);
    // A converted mesh is recorded with the class of its solid or surface but with the layer of
    // the mesh. Without a body, nothing is recorded.
    m_map.addInstance(body, placement, entity.layerId(), (converted ? converted : &entity)->isA(), converted);
  }

  SectionBodyMap& m_map;
  std::set<VxDbObjectId> m_open;
};

}   // namespace

bool collectModelSpaceBodies(VxDbDatabase* drawing, SectionBodyMap& map)
{
  if (drawing)
    Collector(map).collect(drawing->modelSpaceId(), VxGeMatrix3d::kIdentity);
  return !map.isEmpty();
}

// --- projection onto a plane

ErrorStatus VxDbKel::flattenAHLAllBodies(VxDbDatabase* drawing, const VxGeVector3d& view, const VxGePoint3d& point,
                                         bool flag)
{
  constexpr auto kSomeMissing = Velt::Degenerate;
  if (!drawing)
    return Velt::InvalidInput;
  SectionBodyMap map;
  if (!collectModelSpaceBodies(drawing, map))
    return Velt::Ok;
  VxArray<void*> all;
  VxArray<const BODY*> bodies;
  VxArray<int> counts;
  VxArray<VxGeMatrix3d> transforms;
  map.populateAHLArrays(all, counts, transforms);
  for (void* const body : all)
    bodies.append(static_cast<const BODY*>(body));
  VxArray<VxDbEntity*> visible, hidden;
  ErrorStatus status = flattenAHL(drawing, bodies, counts, transforms, view, false, true, VxGePlane(point, view), flag,
                                  visible, hidden, nullptr);
  if ((!status || status == kSomeMissing) && !visible.isEmpty())
    status = ReplaceFlattenedEntities(drawing, map, visible);
  // If the curves were added, `visible` is empty by now. After a failure part way, curves with an
  // id belong to the drawing and the others are still owned here.
  for (const auto* const rest : {&visible, &hidden})
    for (VxDbEntity* const entity : *rest)
      if (entity->objectId().isNull())
        delete entity;
  return status;
}

ErrorStatus VxDbKel::ReplaceFlattenedEntities(VxDbDatabase* drawing, const SectionBodyMap& map,
                                              VxArray<VxDbEntity*>& entities)
{
  if (!drawing || entities.isEmpty())
    return Velt::InvalidInput;
  VxArray<VxDbObjectId> sources;
  map.getSourceEntityIds(sources);
  for (const VxDbObjectId& id : sources)
    if (const VxDbObjectPointer<VxDbEntity> source(id, VxDb::kForWrite); source)
      source->erase();
  const VxDbObjectPointer<VxDbBlockTableRecord> space(drawing->modelSpaceId(), VxDb::kForWrite);
  if (!space)
    return space.status();
  for (VxDbEntity* const entity : entities)
  {
    if (const ErrorStatus status = space->appendVxDbEntity(entity))
      return status;
    entity->close();
  }
  entities.removeAll();
  return Velt::Ok;
}
