// sectionBodyMap.h
//
// Collects the bodies of a drawing that are to be cut by sections or projected onto a plane, for this module and for commands of
// the host.
//
// A map contains bodies with all their placements: a body in a block that is inserted twice has two. The bodies still belong to
// their entities, so the map is valid only until one of them changes. Meshes are converted to solids or surfaces, which the map
// owns.
#pragma once

#include "dbEntity.h"
#include "quarnetApi.h"

#include <map>
#include <memory>

class VxDb3dSolid;
class VxDbSubDMesh;
class VxDbSurface;

namespace VxDbKel::Internal {

enum BodyProvider : int { kBody = 1, kSolid = 2, kRegion = 4, kSurface = 8, kMesh = 16, kAllProviders = 31 };

// True if the entity is of one of these kinds, or if the host says that it can be cut.
QUARNET_API bool isKnownBodyProvider(const VxDbEntity* entity, int kinds);
QUARNET_API bool isSupportedBlockType(const VxDbEntity* entity);   // plain insertions; no arrays or tables
// Returns the entity's body, which still belongs to the entity, or null. A mesh is converted to a solid or surface, which is
// returned in `converted` and belongs to the caller; the result is then the body of that entity.
QUARNET_API void* obtainBodyPointer(VxDbEntity* entity, VxDbEntity*& converted, int kinds);
// The result is smooth if the mesh is subdivided further than the threshold in the preferences.
QUARNET_API Velt::ErrorStatus createSolidFromSubDMesh(const VxDbSubDMesh* mesh, VxDb3dSolid*& solid);
QUARNET_API Velt::ErrorStatus createSurfaceFromSubDMesh(const VxDbSubDMesh* mesh, VxDbSurface*& surface);

class QUARNET_API SectionBodyMap
{
public:
  // If the map does not have the body yet, it also takes ownership of `made`, the entity that was created for this body.
  void addInstance(void* body, const VxGeMatrix3d& transform, const VxDbObjectId& layer, VxRxClass* kind,
                   VxDbEntity* made = nullptr);
  bool isEmpty() const { return m_records.empty(); }

  // Returns each body with the number of its placements, and the transformation, class and layer of each placement, in the same
  // order.
  void populateAHLArrays(VxArray<void*>& bodies, VxArray<int>& counts, VxArray<VxGeMatrix3d>& transforms,
                         VxArray<VxRxClass*>* kinds = nullptr, VxArray<VxDbObjectId>* layers = nullptr) const;
  // Returns the ids of entities that were made for the map and have been added to a drawing since.
  void getSourceEntityIds(VxArray<VxDbObjectId>& ids) const;

private:
  struct Record
  {
    Record() = default;
    ~Record();   // does not delete an entity that has been added to a drawing

    VxRxClass* kind = nullptr;
    std::unique_ptr<VxDbEntity> made;
    VxArray<VxGeMatrix3d> transforms;
    VxArray<VxDbObjectId> layers;
  };
  std::map<void*, Record> m_records;
};

}   // namespace VxDbKel::Internal

// Collects all bodies in the model space. False if there is none.
QUARNET_API bool collectModelSpaceBodies(VxDbDatabase* drawing, VxDbKel::Internal::SectionBodyMap& map);

namespace VxDbKel {
// Projects all bodies of the drawing onto the plane through the point, without hidden lines, and adds the curves to the model
// space. `view` points towards the viewer.
QUARNET_API Velt::ErrorStatus flattenAHLAllBodies(VxDbDatabase* drawing, const VxGeVector3d& view,
                                                  const VxGePoint3d& point, bool flag);
// Erases the entities that were made for the map and added to a drawing, adds the given entities to the model space, and empties
// the array.
QUARNET_API Velt::ErrorStatus ReplaceFlattenedEntities(VxDbDatabase* drawing, const Internal::SectionBodyMap& map,
                                                       VxArray<VxDbEntity*>& entities);
}   // namespace VxDbKel
