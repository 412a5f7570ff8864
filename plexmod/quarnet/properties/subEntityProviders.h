// subEntityProviders.h
//
// Protocol extensions that open parts of entities as objects, and delete these objects again. The host calls the one
// that is attached to the entity's class, and keeps the entity open meanwhile.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

// Creates a Face, Edge or Vertex, depending on the type of the id. NotFound for any other type. If `entity` is not of
// class Entity, returns Ok and no part.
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
  // Also opens the steps of a history.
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

// Opens the items of an associative array. For any other block reference, opens the attributes; their ids count those
// that are not erased, starting at 1. Attributes are database objects, so they are closed and not deleted.
class VxDbBlockReferenceSubEntityProvider : public VxDbSubEntityProvider
{
  QUARNET_CLASS(VxDbBlockReferenceSubEntityProvider);

public:
  Velt::ErrorStatus openSubEntity(VxDbEntity* entity, VxRxObject*& part, const VxDbSubentId& id,
                                  VxDb::OpenMode mode) override;
  Velt::ErrorStatus closeSubEntity(VxRxObject* part) override;
};
