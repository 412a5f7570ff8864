// partOfEntity.h
//
// A face, edge, vertex, step or array item as an object of its own, which palettes show like an entity. It looks as its
// entity does, but for what its class answers itself. It owns nothing: whoever opens it (subEntityProviders.h) keeps the
// entity open for as long as it lives, and open for write when something is to be set.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

class VxRxMemberCollectionBuilder;

// Not a class that the host knows: the operations of both classes below. Without an entity they answer WrongClass.
class QUARNET_API PartOfEntity : public VxDbSubEntity
{
public:
  using VxDbSubEntity::VxDbSubEntity;

  virtual Velt::ErrorStatus getColor(VxCmColor& color) const;
  virtual Velt::ErrorStatus setColor(const VxCmColor& color);
  virtual Velt::ErrorStatus getLayer(VxDbObjectId& id) const;
  virtual Velt::ErrorStatus getLinetype(VxDbObjectId& id) const;
  virtual Velt::ErrorStatus getLinetypeScale(double& scale) const;
  virtual wchar_t* getPlotStyleName() const;   // the caller frees it with vxutDelBuffer; null without an entity
  virtual Velt::ErrorStatus getLineWeight(VxDb::LineWeight& weight) const;
  virtual Velt::ErrorStatus getHyperlink(VxDbHyperlink*& link) const;   // the first one, or null
};

// What can have a colour of its own whatever its entity is.
class QUARNET_API VxDbGeneralSubEntity : public PartOfEntity
{
  QUARNET_CLASS(VxDbGeneralSubEntity);

public:
  using PartOfEntity::PartOfEntity;
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);
};

// Parts of solids, meshes and surfaces. Only some of them can be given a colour.
class QUARNET_API VxDbModelerGeometrySubEntity : public PartOfEntity
{
  QUARNET_CLASS(VxDbModelerGeometrySubEntity);

public:
  using PartOfEntity::PartOfEntity;
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);
};
