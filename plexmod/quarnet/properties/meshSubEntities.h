// meshSubEntities.h
//
// Faces, edges and vertices of a mesh as objects with members. All of them have a crease; faces also have a colour and a material,
// vertices a position.
#pragma once

#include "partOfEntity.h"

class VxDbSubDMeshSubEntity : public VxDbModelerGeometrySubEntity
{
  QUARNET_CLASS(VxDbSubDMeshSubEntity);

public:
  using VxDbModelerGeometrySubEntity::VxDbModelerGeometrySubEntity;
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);
};

class VxDbSubDMeshFaceSubEntity : public VxDbSubDMeshSubEntity
{
  QUARNET_CLASS(VxDbSubDMeshFaceSubEntity);

public:
  using VxDbSubDMeshSubEntity::VxDbSubDMeshSubEntity;
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  Velt::ErrorStatus getColor(VxCmColor& color) const override;
  Velt::ErrorStatus setColor(const VxCmColor& color) override;
  virtual Velt::ErrorStatus getMaterial(VxDbObjectId& id) const;
  virtual Velt::ErrorStatus setMaterial(const VxDbObjectId& id);
};

class VxDbSubDMeshEdgeSubEntity : public VxDbSubDMeshSubEntity
{
  QUARNET_CLASS(VxDbSubDMeshEdgeSubEntity);

public:
  using VxDbSubDMeshSubEntity::VxDbSubDMeshSubEntity;
};

class VxDbSubDMeshVertexSubEntity : public VxDbSubDMeshSubEntity
{
  QUARNET_CLASS(VxDbSubDMeshVertexSubEntity);

public:
  using VxDbSubDMeshSubEntity::VxDbSubDMeshSubEntity;
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  virtual Velt::ErrorStatus getPosition(VxGePoint3d& position) const;   // in the smoothed mesh
  virtual Velt::ErrorStatus setPosition(const VxGePoint3d& position);   // NoMeshData for a smoothed mesh
};
