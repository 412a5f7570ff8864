// dbAssocKelBasedEntityPersSubentId.h
//
// The reference of a dependency to a face, edge or vertex of a solid, surface or region. It is a persistent id of the
// drawing's naming manager, which finds the part again after its body was rebuilt.
//
// The object that stores an id must release it when it is no longer needed. Until then, the manager knows what the id
// stands for.
#pragma once

#include "assocDependency.h"
#include "assocPersSubent.h"
#include "moduleClass.h"

class QUARNET_API VxDbAssocKelBasedEntityPersSubentId : public VxDbAssocIndexPersSubentId
{
  QUARNET_CLASS(VxDbAssocKelBasedEntityPersSubentId);

public:
  explicit VxDbAssocKelBasedEntityPersSubentId(UInt32 subentType = 0, UInt32 persId = 0)
    : VxDbAssocIndexPersSubentId(subentType, persId)
  {}

  UInt32 persId() const { return m_index; }   // 0 for none
  void setPersId(UInt32 id) { m_index = id; }

  // Has no effect on a purgeable id, which the manager deletes later.
  Velt::ErrorStatus release(VxDbEntity* entity, VxDbDatabase* database) override;
  static constexpr Int32 kClassConstant = -1000;
  Int32 classConstant() const override { return kClassConstant; }
};

// Finds parts of solids, surfaces and regions by their persistent ids, and returns their geometry. While associative
// persistence is off, only surfaces of faces are returned. Silhouettes are left to their evaluators
// (silhouetteEvaluator.h).
class QUARNET_API VxDbAssocKelBasedEntityPersSubentIdPE : public VxDbAssocPersSubentIdPE
{
  QUARNET_CLASS(VxDbAssocKelBasedEntityPersSubentIdPE);

public:
  VxDbAssocPersSubentId* createNewPersSubent(VxDbEntity* entity, VxDbDatabase* database, const VxDbCompoundObjectId&,
                                             const VxDbSubentId& id) override;
  Velt::ErrorStatus releasePersSubent(VxDbEntity* entity, VxDbDatabase* database,
                                      const VxDbAssocPersSubentId* id) override;
  Velt::ErrorStatus transferPersSubent(VxDbEntity* entity, VxDbDatabase*, VxDbEntity*, VxDbDatabase*,
                                       VxDbAssocPersSubentId* id) override;
  Velt::ErrorStatus makePersSubentPurgeable(VxDbEntity* entity, VxDbDatabase* database, const VxDbAssocPersSubentId* id,
                                            bool purgeable) override;
  Velt::ErrorStatus getTransientSubentIds(const VxDbEntity* entity, VxDbDatabase* database,
                                          const VxDbAssocPersSubentId* id, Ids& ids) override;
  Velt::ErrorStatus getAllSubentities(const VxDbEntity* entity, int type, Ids& ids) override;
  Velt::ErrorStatus getEdgeVertexSubentities(const VxDbEntity* entity, const VxDbSubentId& edge, VxDbSubentId& start,
                                             VxDbSubentId& end, Ids& others) override;
  Velt::ErrorStatus getVertexSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id,
                                               VxGePoint3d& point) override;
  Velt::ErrorStatus getEdgeSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id,
                                             VxGeCurve3d*& curve) override;
  Velt::ErrorStatus getFaceSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id,
                                             VxGeSurface*& surface) override;
  // Velt::NotFound, or null, when no evaluator knows the silhouette.
  Velt::ErrorStatus getFaceSilhouetteGeometry(const VxDbEntity* entity, const VxDbObject* context,
                                              const VxDbSubentId& face, const VxGeMatrix3d* matrix,
                                              const VxDbAssocGeometryProjector* projector, VxArray<Int32>& silhouettes,
                                              VxArray<VxGeCurve3d*>& curves) override;
  VxDbAssocPersSubentId* createNewPersFaceSilhouetteId(VxDbEntity* entity, VxDbDatabase* database,
                                                       const VxDbObject* context,
                                                       const VxDbCompoundObjectId& compoundId, const VxDbSubentId& face,
                                                       const VxGeMatrix3d* matrix,
                                                       const VxDbAssocGeometryProjector* projector,
                                                       Int32 silhouette) override;
  Velt::ErrorStatus getTransientFaceSilhouetteIds(const VxDbEntity* entity, VxDbDatabase* database,
                                                  const VxDbObject* context, const VxDbSubentId& face,
                                                  const VxGeMatrix3d* matrix,
                                                  const VxDbAssocGeometryProjector* projector,
                                                  const VxDbAssocPersSubentId* id,
                                                  VxArray<Int32>& silhouettes) override;
};

// Lets anything depend on entities with a body, except constraints between planar curves.
class QUARNET_API VxDbAssocKelBasedEntityDependencyPE : public VxDbAssocDependencyPE
{
  QUARNET_CLASS(VxDbAssocKelBasedEntityDependencyPE);

public:
  bool allowsDependencies(const VxDbObject*, bool, const VxRxClass* bodyClass, const VxDbAssocDependency*,
                          const VxDbObject*) override;
};
