// sectionBodyMap.h
//
// The bodies that sections cut and that are laid flat: which entities have one, and those of a whole drawing, for this
// module and for the host's own commands.
//
// A map holds the bodies of a drawing with all places where they stand: a body in a block that is inserted twice stands in
// two. Bodies stay their entities'; the map is good for as long as nobody changes them. Meshes count through the solid or
// surface that is made of them, which the map owns.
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

// Of the asked kinds, or anything that the host says can be cut.
QUARNET_API bool isKnownBodyProvider(const VxDbEntity* entity, int kinds);
QUARNET_API bool isSupportedBlockType(const VxDbEntity* entity);   // plain insertions; no arrays or tables
// The entity's own body, which stays its own, or null. A mesh has none: the solid or surface that is made of it is the
// caller's, and the body that one's.
QUARNET_API void* obtainBodyPointer(VxDbEntity* entity, VxDbEntity*& converted, int kinds);
// Smooth ones of meshes that are finer than the preferences say.
QUARNET_API Velt::ErrorStatus createSolidFromSubDMesh(const VxDbSubDMesh* mesh, VxDb3dSolid*& solid);
QUARNET_API Velt::ErrorStatus createSurfaceFromSubDMesh(const VxDbSubDMesh* mesh, VxDbSurface*& surface);

class QUARNET_API SectionBodyMap
{
public:
  // With a body that it does not have yet, the map also takes over the entity that was made for it.
  void addInstance(void* body, const VxGeMatrix3d& transform, const VxDbObjectId& layer, VxRxClass* kind,
                   VxDbEntity* made = nullptr);
  bool isEmpty() const { return m_records.empty(); }

  // One body and one count for each body, one transform, class and layer for each place, in the same order.
  void populateAHLArrays(VxArray<void*>& bodies, VxArray<int>& counts, VxArray<VxGeMatrix3d>& transforms,
                         VxArray<VxRxClass*>* kinds = nullptr, VxArray<VxDbObjectId>* layers = nullptr) const;
  // Of what was made for the map and came into a drawing since.
  void getSourceEntityIds(VxArray<VxDbObjectId>& ids) const;

private:
  struct Record
  {
    Record() = default;
    ~Record();   // what has come into a drawing stays there

    VxRxClass* kind = nullptr;
    std::unique_ptr<VxDbEntity> made;
    VxArray<VxGeMatrix3d> transforms;
    VxArray<VxDbObjectId> layers;
  };
  std::map<void*, Record> m_records;
};

}   // namespace VxDbKel::Internal

// All that stands in the model space; false for nothing.
QUARNET_API bool collectModelSpaceBodies(VxDbDatabase* drawing, VxDbKel::Internal::SectionBodyMap& map);

namespace VxDbKel {
// All bodies of the drawing as one flat picture: seen by a viewer to whom the vector points, laid on the plane through the
// point, and added to the model space.
QUARNET_API Velt::ErrorStatus flattenAHLAllBodies(VxDbDatabase* drawing, const VxGeVector3d& view,
                                                  const VxGePoint3d& point, bool flag);
// Adds the entities to the model space and takes them out of the array.
QUARNET_API Velt::ErrorStatus ReplaceFlattenedEntities(VxDbDatabase* drawing, const Internal::SectionBodyMap& map,
                                                       VxArray<VxDbEntity*>& entities);
}   // namespace VxDbKel
