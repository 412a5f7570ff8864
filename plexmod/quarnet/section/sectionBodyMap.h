// sectionBodyMap.h
//
// The bodies of a drawing with all places where they stand: a body in a block that is inserted twice stands in two. Bodies
// stay their entities'; the map is good for as long as nobody changes them. Meshes count through the solid or surface that
// is made of them, which the map owns.
#pragma once

#include "dbEntity.h"
#include "quarnetApi.h"

#include <map>
#include <memory>

class BODY;

class QUARNET_API SectionBodyMap
{
public:
  void addInstance(const BODY* body, const VxGeMatrix3d& transform, const VxDbObjectId& layer, VxRxClass* kind,
                   std::unique_ptr<VxDbEntity> made = nullptr);
  bool isEmpty() const { return m_records.empty(); }

  // One body and one count for each body, one transform, class and layer for each place, in the same order.
  void populateAHLArrays(VxArray<const BODY*>& bodies, VxArray<int>& counts, VxArray<VxGeMatrix3d>& transforms,
                         VxArray<VxRxClass*>* kinds = nullptr, VxArray<VxDbObjectId>* layers = nullptr) const;
  // Of what was made for the map and came into a drawing since.
  void getSourceEntityIds(VxArray<VxDbObjectId>& ids) const;

private:
  struct Record
  {
    VxRxClass* kind = nullptr;
    std::unique_ptr<VxDbEntity> made;
    VxArray<VxGeMatrix3d> transforms;
    VxArray<VxDbObjectId> layers;
  };
  std::map<const BODY*, Record> m_records;
};

// All that stands in the model space; false for nothing.
QUARNET_API bool collectModelSpaceBodies(VxDbDatabase* drawing, SectionBodyMap& map);

namespace VxDbKel {
// All bodies of the drawing as one flat picture: seen by a viewer to whom the vector points, laid on the plane through the
// point, and added to the model space.
QUARNET_API Velt::ErrorStatus flattenAHLAllBodies(VxDbDatabase* drawing, const VxGeVector3d& view,
                                                  const VxGePoint3d& point, bool flag);
// Adds the entities to the model space and takes them out of the array.
QUARNET_API Velt::ErrorStatus ReplaceFlattenedEntities(VxDbDatabase* drawing, const SectionBodyMap& map,
                                                       VxArray<VxDbEntity*>& entities);
}   // namespace VxDbKel
