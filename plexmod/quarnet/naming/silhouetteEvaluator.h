// silhouetteEvaluator.h
//
// Silhouettes of curved faces, the lines along which a face turns away from the viewer, are no sub-entities of a body,
// and yet dimensions and constraints refer to them. An evaluator computes them for a view, numbers them, and turns such
// a number into a persistent id and back.
//
// The built-in evaluator works for all entities with a kernel body, and uses the numbers 1 to 100,000,000. Other
// modules can register evaluators for other numbers. They still own these evaluators, and must unregister them before
// they delete them. All functions must be called on the main thread.
#pragma once

#include "assocPersSubent.h"
#include "moduleClass.h"

class QUARNET_API VxDbSilhouetteEvaluator : public VxRxObject
{
  QUARNET_CLASS(VxDbSilhouetteEvaluator);

public:
  // --- choice of an evaluator. Null for a null entity or id, and for number 0.

  static VxDbSilhouetteEvaluator* currentEvaluator();   // computes all silhouettes of a face; never null
  // Also registers the evaluator. Null selects the built-in one.
  static Velt::ErrorStatus setCurrentEvaluator(VxDbSilhouetteEvaluator* evaluator);
  static VxDbSilhouetteEvaluator* findEvaluatorForTransientSilhId(const VxDbEntity* entity, Int32 silhouette);
  static VxDbSilhouetteEvaluator* findEvaluatorForPersistentSilhId(const VxDbEntity* entity,
                                                                   const VxDbAssocPersSubentId* id);

  // NullOutput if the evaluator is null, RegisteredAlready or NotRegistered if there is nothing to do. If the current
  // evaluator is unregistered, the built-in one becomes current.
  static Velt::ErrorStatus registerEvaluator(VxDbSilhouetteEvaluator* evaluator);
  static Velt::ErrorStatus unregisterEvaluator(VxDbSilhouetteEvaluator* evaluator);
  static VxArray<VxDbSilhouetteEvaluator*> registeredEvaluators();   // in the order of registration

  // --- what an evaluator does. Arguments and results are those of VxDbAssocPersSubentIdPE

  virtual Velt::ErrorStatus getFaceSilhouetteGeometry(const VxDbEntity* entity, const VxDbObject* context,
                                                      const VxDbSubentId& face, int index, const VxGeMatrix3d* matrix,
                                                      const VxDbAssocGeometryProjector* projector,
                                                      VxArray<Int32>& silhouettes, VxArray<VxGeCurve3d*>& curves) = 0;
  virtual VxDbAssocPersSubentId* createNewPersFaceSilhouetteId(
    VxDbEntity* entity, VxDbDatabase* database, const VxDbObject* context, const VxDbCompoundObjectId& compoundId,
    const VxDbSubentId& face, const VxDbAssocIndexPersSubentId& index, const VxGeMatrix3d* matrix,
    const VxDbAssocGeometryProjector* projector, Int32 silhouette) = 0;
  virtual Velt::ErrorStatus getTransientFaceSilhouetteIds(const VxDbEntity* entity, VxDbDatabase* database,
                                                          const VxDbObject* context, const VxDbSubentId& face,
                                                          int index, const VxGeMatrix3d* matrix,
                                                          const VxDbAssocGeometryProjector* projector,
                                                          const VxDbAssocPersSubentId* id,
                                                          VxArray<Int32>& silhouettes) = 0;
  virtual bool handlesTransientSilhId(const VxDbEntity* entity, Int32 silhouette) const = 0;
  virtual bool handlesPersistentSilhId(const VxDbEntity* entity, const VxDbAssocPersSubentId* id) const = 0;
};

// The built-in evaluator. Silhouettes of a face are numbered in the kernel's order, which is the same for the same face
// and view.
class QUARNET_API VxDbKelSilhouetteEvaluator : public VxDbSilhouetteEvaluator
{
  QUARNET_CLASS(VxDbKelSilhouetteEvaluator);

public:
  Velt::ErrorStatus getFaceSilhouetteGeometry(const VxDbEntity* entity, const VxDbObject*, const VxDbSubentId& face,
                                              int, const VxGeMatrix3d* matrix,
                                              const VxDbAssocGeometryProjector* projector, VxArray<Int32>& silhouettes,
                                              VxArray<VxGeCurve3d*>& curves) override;
  VxDbAssocPersSubentId* createNewPersFaceSilhouetteId(VxDbEntity* entity, VxDbDatabase*, const VxDbObject*,
                                                       const VxDbCompoundObjectId&, const VxDbSubentId&,
                                                       const VxDbAssocIndexPersSubentId&, const VxGeMatrix3d*,
                                                       const VxDbAssocGeometryProjector*, Int32 silhouette) override;
  Velt::ErrorStatus getTransientFaceSilhouetteIds(const VxDbEntity* entity, VxDbDatabase*, const VxDbObject*,
                                                  const VxDbSubentId&, int, const VxGeMatrix3d*,
                                                  const VxDbAssocGeometryProjector*, const VxDbAssocPersSubentId* id,
                                                  VxArray<Int32>& silhouettes) override;
  bool handlesTransientSilhId(const VxDbEntity*, Int32 silhouette) const override;
  bool handlesPersistentSilhId(const VxDbEntity* entity, const VxDbAssocPersSubentId* id) const override;
};
