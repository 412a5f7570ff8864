// partOfEntity.h
//
// A face, edge, vertex, history step or array item as an object of its own, which palettes show like an entity. It has the layer,
// colour and other general properties of its entity, unless its class overrides them. It owns nothing: the code that opens it
// (subEntityProviders.h) keeps the entity open during its lifetime, for write if a property is to be set.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

class VxRxMemberCollectionBuilder;

// The common base of the two classes below. It is not registered with the host. Without an entity, its functions return WrongClass.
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

// A part whose colour can be set whatever the class of its entity is.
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
