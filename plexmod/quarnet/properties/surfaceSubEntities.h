// surfaceSubEntities.h
//
// Faces, edges and vertices of a surface as objects with members. A fillet or chamfer face shows its radius or
// distances if an action keeps it up to date.
#pragma once

#include "partOfEntity.h"

class VxDbSurfaceFaceSubEntity : public VxDbModelerGeometrySubEntity
{
  QUARNET_CLASS(VxDbSurfaceFaceSubEntity);

public:
  using VxDbModelerGeometrySubEntity::VxDbModelerGeometrySubEntity;
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);
};

class VxDbSurfaceEdgeSubEntity : public VxDbModelerGeometrySubEntity
{
  QUARNET_CLASS(VxDbSurfaceEdgeSubEntity);

public:
  using VxDbModelerGeometrySubEntity::VxDbModelerGeometrySubEntity;
};

class VxDbSurfaceVertexSubEntity : public VxDbModelerGeometrySubEntity
{
  QUARNET_CLASS(VxDbSurfaceVertexSubEntity);

public:
  using VxDbModelerGeometrySubEntity::VxDbModelerGeometrySubEntity;
};
