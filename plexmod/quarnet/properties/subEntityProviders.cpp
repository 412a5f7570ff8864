#include "subEntityProviders.h"

#include "arraySubEntity.h"
#include "assocArray.h"
#include "dbBlockReference.h"
#include "dbOpen.h"
#include "mesh/dbSubDMesh.h"
#include "meshSubEntities.h"
#include "solhist/nodes/dbShHistoryNode.h"
#include "solid/db3dSolid.h"
#include "solidSubEntities.h"
#include "surfaceSubEntities.h"
#include "surfaces/dbSurface.h"

using Velt::ErrorStatus;

template<class Entity, class Face, class Edge, class Vertex>
ErrorStatus PartProvider<Entity, Face, Edge, Vertex>::openSubEntity(VxDbEntity* entity, VxRxObject*& part,
                                                                    const VxDbSubentId& id, VxDb::OpenMode)
{
  part = nullptr;
  if (!Entity::cast(entity))
    return Velt::Ok;
  switch (id.type())
  {
  case VxDb::kFaceSubentType: part = new Face(entity, id); return Velt::Ok;
  case VxDb::kEdgeSubentType: part = new Edge(entity, id); return Velt::Ok;
  case VxDb::kVertexSubentType: part = new Vertex(entity, id); return Velt::Ok;
  default: return Velt::NotFound;
  }
}

template<class Entity, class Face, class Edge, class Vertex>
ErrorStatus PartProvider<Entity, Face, Edge, Vertex>::closeSubEntity(VxRxObject* part)
{
  delete part;
  return Velt::Ok;
}

QUARNET_DEFINE_CLASS(VxDb3dSolidSubEntityProvider)
QUARNET_DEFINE_CLASS(VxDbSubDMeshSubEntityProvider)
QUARNET_DEFINE_CLASS(VxDbSurfaceSubEntityProvider)
QUARNET_DEFINE_CLASS(VxDbBlockReferenceSubEntityProvider)

ErrorStatus VxDb3dSolidSubEntityProvider::openSubEntity(VxDbEntity* entity, VxRxObject*& part, const VxDbSubentId& id,
                                                        VxDb::OpenMode mode)
{
  const bool isStep = id.typeClass() && id.typeClass()->isDerivedFrom(VxDbShHistoryNode::desc());
  if (!isStep || !VxDb3dSolid::cast(entity))
    return PartProvider::openSubEntity(entity, part, id, mode);
  part = new VxDb3dSolidHistoryNodeSubEntity(entity, id);
  return Velt::Ok;
}

ErrorStatus VxDbBlockReferenceSubEntityProvider::openSubEntity(VxDbEntity* entity, VxRxObject*& part,
                                                               const VxDbSubentId& id, VxDb::OpenMode mode)
{
  part = nullptr;
  const auto* const reference = VxDbBlockReference::cast(entity);
  if (!reference)
    return Velt::WrongClass;
  if (VxDbAssocArrayActionBody::isAssociativeArray(reference))
  {
    part = new VxDbArraySubEntity(entity, id);
    return Velt::Ok;
  }
  Int64 place = static_cast<UInt32>(id.index());
  for (const auto each = reference->attributeIterator(); !each->done(); each->step())
    if (--place == 0)
    {
      VxDbObject* attribute = nullptr;
      const ErrorStatus status = vxdbOpenObject(attribute, each->objectId(), mode);
      part = attribute;
      return status;
    }
  return Velt::InvalidInput;
}

ErrorStatus VxDbBlockReferenceSubEntityProvider::closeSubEntity(VxRxObject* part)
{
  if (const auto* const item = vxrxCast<VxDbArraySubEntity>(part))
  {
    delete item;
    return Velt::Ok;
  }
  auto* const attribute = vxrxCast<VxDbAttribute>(part);
  return attribute ? attribute->close() : Velt::WrongClass;
}
