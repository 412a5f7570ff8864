// subEntityProviders.h
//
// Open parts of entities as objects of their own, and delete these objects again. The host asks the one
// that an entity's class has, and keeps the entity open meanwhile.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

// By the type of the id; NotFound for one that is no face, edge or vertex. Nothing comes of another entity.
template<class Entity, class Face, class Edge, class Vertex>
class PartProvider : public VxDbSubEntityProvider
{
public:
  Velt::ErrorStatus openSubEntity(VxDbEntity* entity, VxRxObject*& part, const VxDbSubentId& id,
                                  VxDb::OpenMode) override;
  Velt::ErrorStatus closeSubEntity(VxRxObject* part) override;
};

class VxDb3dSolid;
class VxDb3dSolidEdgeSubEntity;
class VxDb3dSolidFaceSubEntity;
class VxDb3dSolidVertexSubEntity;
class VxDbSubDMesh;
class VxDbSubDMeshEdgeSubEntity;
class VxDbSubDMeshFaceSubEntity;
class VxDbSubDMeshVertexSubEntity;
class VxDbSurface;
class VxDbSurfaceEdgeSubEntity;
class VxDbSurfaceFaceSubEntity;
class VxDbSurfaceVertexSubEntity;

class VxDb3dSolidSubEntityProvider
  : public PartProvider<VxDb3dSolid, VxDb3dSolidFaceSubEntity, VxDb3dSolidEdgeSubEntity, VxDb3dSolidVertexSubEntity>
{
  QUARNET_CLASS(VxDb3dSolidSubEntityProvider);

public:
  // Steps, too.
  Velt::ErrorStatus openSubEntity(VxDbEntity* entity, VxRxObject*& part, const VxDbSubentId& id,
                                  VxDb::OpenMode mode) override;
};

class VxDbSubDMeshSubEntityProvider
  : public PartProvider<VxDbSubDMesh, VxDbSubDMeshFaceSubEntity, VxDbSubDMeshEdgeSubEntity, VxDbSubDMeshVertexSubEntity>
{
  QUARNET_CLASS(VxDbSubDMeshSubEntityProvider);
};

class VxDbSurfaceSubEntityProvider
  : public PartProvider<VxDbSurface, VxDbSurfaceFaceSubEntity, VxDbSurfaceEdgeSubEntity, VxDbSurfaceVertexSubEntity>
{
  QUARNET_CLASS(VxDbSurfaceSubEntityProvider);
};

// Items of an associative array. Of any other block reference the attributes, by their place among those that are not
// erased, counted from 1: these are objects already, and are closed again.
class VxDbBlockReferenceSubEntityProvider : public VxDbSubEntityProvider
{
  QUARNET_CLASS(VxDbBlockReferenceSubEntityProvider);

public:
  Velt::ErrorStatus openSubEntity(VxDbEntity* entity, VxRxObject*& part, const VxDbSubentId& id,
                                  VxDb::OpenMode mode) override;
  Velt::ErrorStatus closeSubEntity(VxRxObject* part) override;
};
