// dbExtensions.h
//
// Base classes of protocol extensions with database arguments, which other libraries implement. Each declares the
// functions that are available for an entity whose class has such an extension. The order of the operations is binding,
// because extensions are called by slot.
//
// This file also declares the value types for those members of entities that are points, ids, colours and the like.
#pragma once

#include "dbClass.h"
#include "dbTypes.h"
#include "rxValue.h"
#include "vxArray.h"
#include "vxString.h"
#include "vxSystem.h"

class VxCmColor;
class VxDbCurve;
class VxDbDatabase;
class VxDbEntity;
class VxDbHyperlink;
class VxDbHyperlinkCollection;
class VxDbObject;

class VxDbEntityCachePE : public VxRxObject
{
  VXDB_CLASS(VxDbEntityCachePE)
  virtual Velt::ErrorStatus invalidateCache(VxDbEntity* entity) = 0;
};

class VxDbPropertyFilterCustomizationPE : public VxRxObject
{
  VXDB_CLASS(VxDbPropertyFilterCustomizationPE)
  virtual bool subTypesOff() = 0;
  virtual bool createSampleSolid(VxDbDatabase* db, void* first, void* second, VxDbObjectId& id,
                                 const VxString& kind) = 0;
};

class VxDbSubentXformationPE : public VxRxObject
{
  VXDB_CLASS(VxDbSubentXformationPE)
  virtual void tagSubentities(VxDbEntity* entity, const VxArray<VxDbFullSubentPath>& paths) = 0;
  virtual void removeSubentityTags(VxDbEntity* entity, const VxArray<VxDbFullSubentPath>& paths) = 0;
  virtual void recoverSubentPaths(VxDbEntity* entity, VxArray<VxDbFullSubentPath>& paths) = 0;
};

class VxDb3dProfilePE : public VxRxObject
{
  VXDB_CLASS(VxDb3dProfilePE)
  virtual void getProfileCurves(VxDbEntity* entity, const VxDbSubentId& subent, VxArray<VxDbCurve*>& curves) = 0;
};

class VxDbRayIntersectPE : public VxRxObject
{
  VXDB_CLASS(VxDbRayIntersectPE)
  virtual Velt::ErrorStatus rayIntersect(VxDbEntity* entity, const VxGePoint3d& start, const VxGeVector3d& direction,
                                         VxArray<VxDbSubentId>& subents, VxArray<double>& params,
                                         VxArray<VxGePoint3d>& points) = 0;
};

class VxDbComputeVolumePE : public VxRxObject
{
  VXDB_CLASS(VxDbComputeVolumePE)
  virtual Velt::ErrorStatus computeVolume(VxDbEntity* entity, double& volume) = 0;
};

class VxDbSubEntityProvider : public VxRxObject
{
  VXDB_CLASS(VxDbSubEntityProvider)
  virtual Velt::ErrorStatus openSubEntity(VxDbEntity* entity, VxRxObject*& subEntity, const VxDbSubentId& id,
                                          VxDb::OpenMode mode) = 0;
  virtual Velt::ErrorStatus closeSubEntity(VxRxObject* subEntity) = 0;
};

class VxDbRevisionGuidPE : public VxRxObject
{
  VXDB_CLASS(VxDbRevisionGuidPE)
  virtual bool isEnabled(VxDbObject* object) = 0;
  virtual GUID revisionGuid(VxDbObject* object) = 0;
  virtual Velt::ErrorStatus enable(VxDbObject* object, bool on) = 0;
  virtual Velt::ErrorStatus generateDifferent(VxDbObject* object) = 0;
};

class VxDbEntityHyperlinkPE : public VxRxObject
{
  VXDB_CLASS(VxDbEntityHyperlinkPE)
  virtual Velt::ErrorStatus getHyperlinkCollection(VxDbEntity* entity, VxDbHyperlinkCollection*& links, bool, bool) = 0;
};

class VxDbPlaneCoordinateSystemPE : public VxRxObject
{
  VXDB_CLASS(VxDbPlaneCoordinateSystemPE)
  virtual Velt::ErrorStatus getPlaneCoordinateSystem(VxDbEntity* entity, VxGeMatrix3d& system) = 0;
};

// Parent of the classes that stand for a face, edge, vertex or array item that was opened as an object of its own. It
// owns nothing: the entity must stay open for as long as the object lives.
class VxDbSubEntity : public VxRxObject
{
  VXDB_CLASS(VxDbSubEntity)
  VxDbSubEntity() = default;
  VxDbSubEntity(VxDbEntity* entity, const VxDbSubentId& id) : m_entity(entity), m_id(id) {}

  VxDbEntity* entity() const { return m_entity; }
  const VxDbSubentId& subentId() const { return m_id; }

private:
  VxDbEntity* m_entity = nullptr;
  VxDbSubentId m_id;
};

// --- value types

namespace VxDb {
enum ShadowFlags { kShadowsCastAndReceive = 0, kShadowsCast = 1, kShadowsReceive = 2, kShadowsIgnore = 3 };
}

template<>
struct VxRxValueType::Desc<VxGePoint3d>
{
  static const VxRxValueType& value();
};
template<>
struct VxRxValueType::Desc<VxGeVector3d>
{
  static const VxRxValueType& value();
};
template<>
struct VxRxValueType::Desc<VxDbObjectId>
{
  static const VxRxValueType& value();
};
template<>
struct VxRxValueType::Desc<VxCmColor>
{
  static const VxRxValueType& value();
};
template<>
struct VxRxValueType::Desc<VxDb::LineWeight>
{
  static const VxRxValueType& value();
};
template<>
struct VxRxValueType::Desc<VxDbHyperlink*>
{
  static const VxRxValueType& value();
};
template<>
struct VxRxValueType::Desc<VxDb::ShadowFlags>
{
  static const VxRxValueType& value();
};
