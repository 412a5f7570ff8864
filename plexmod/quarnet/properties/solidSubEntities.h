// solidSubEntities.h
//
// Faces, edges, vertices and history steps of a solid as objects with members. Faces and edges can have a colour of their own, and
// faces a material; otherwise they show those of the solid. A step has its own colour, and the members of its class
// (stepProperty.h).
#pragma once

#include "partOfEntity.h"

class ColoredPartOfSolid : public VxDbModelerGeometrySubEntity
{
public:
  using VxDbModelerGeometrySubEntity::VxDbModelerGeometrySubEntity;
  Velt::ErrorStatus getColor(VxCmColor& color) const override;
  Velt::ErrorStatus setColor(const VxCmColor& color) override;
};

class VxDb3dSolidFaceSubEntity : public ColoredPartOfSolid
{
  QUARNET_CLASS(VxDb3dSolidFaceSubEntity);

public:
  using ColoredPartOfSolid::ColoredPartOfSolid;
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  virtual Velt::ErrorStatus getMaterial(VxDbObjectId& id) const;
  virtual Velt::ErrorStatus setMaterial(const VxDbObjectId& id);
};

class VxDb3dSolidEdgeSubEntity : public ColoredPartOfSolid
{
  QUARNET_CLASS(VxDb3dSolidEdgeSubEntity);

public:
  using ColoredPartOfSolid::ColoredPartOfSolid;
};

class VxDb3dSolidVertexSubEntity : public VxDbModelerGeometrySubEntity
{
  QUARNET_CLASS(VxDb3dSolidVertexSubEntity);

public:
  using VxDbModelerGeometrySubEntity::VxDbModelerGeometrySubEntity;
};

class VxDb3dSolidHistoryNodeSubEntity : public VxDbModelerGeometrySubEntity
{
  QUARNET_CLASS(VxDb3dSolidHistoryNodeSubEntity);

public:
  using VxDbModelerGeometrySubEntity::VxDbModelerGeometrySubEntity;
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  Velt::ErrorStatus getColor(VxCmColor& color) const override;
  Velt::ErrorStatus setColor(const VxCmColor& color) override;   // also rebuilds the solid
};
