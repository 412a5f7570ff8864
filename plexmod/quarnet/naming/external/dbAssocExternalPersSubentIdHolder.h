// dbAssocExternalPersSubentIdHolder.h
//
// Represents an external object, which is not a part of the drawing, so that dimensions, constraints and actions can refer to its
// faces, edges and vertices. The holder owns a manager (dbAssocExternalPersSubentIdManager.h), which has access to the object. It
// creates persistent ids, stores for which parts they stand at present, and stores the position of the object in the drawing.
//
// A holder that tracks changes is in sync with the object only as long as both have the same revision. While it is out of sync, it
// returns stored results, and all functions that need the manager fail until the holder is synchronised.
//
// Geometry is returned in the object's own coordinate system. The extension VxDbAssocPersSubentIdPE returns it in that of the
// drawing, and works in the same way for all kinds of entities.
#pragma once

#include "assocClass.h"
#include "assocPersSubent.h"
#include "dbEntity.h"

class VxDbAssocPersSubentIdSuspendCallback;
class VxDbImpAssocExternalPersSubentIdHolder;

class QUARNET_API VxDbAssocExternalPersSubentIdHolder : public VxDbEntity
{
  QUARNET_ASSOC_CLASS(VxDbAssocExternalPersSubentIdHolder, VxDbEntity, VxDbImpAssocExternalPersSubentIdHolder)
public:
  using PersId = VxDbAssocExternalIndexPersSubentId;
  using Ids = VxArray<VxDbSubentId>;

  // Both functions clear the holder, including the persistent ids that were handed out. The manager is not informed.
  virtual void removeAllTransientSubentIds();
  virtual void reset();

  // --- the manager

  virtual VxDbObjectId manager(bool ignoreSync = false) const;   // null while out of sync, unless ignoreSync is true
  // Creates the holder's manager. WrongClass if managerClass is not derived from VxDbAssocExternalPersSubentIdManager,
  // AlreadyExists if the holder has a manager. NoRevision if the manager knows no revision; the holder still gets the manager.
  virtual Velt::ErrorStatus setManager(VxRxClass* managerClass, const VxString& externalObjectName);

  virtual const VxGeMatrix3d& transform() const;   // from the object's space into the drawing
  virtual Velt::ErrorStatus setTransform(const VxGeMatrix3d& transform);

  // --- synchronisation with the object

  virtual bool isTrackingExternalObjectChanges() const;   // true for a new holder
  virtual void enableExternalObjectChangeTracking(bool on);
  virtual bool isInSyncWithExternalObject() const;
  // Asks the manager what every id stands for now. If this fails for some ids, continues with the others, and returns the first
  // failure.
  virtual Velt::ErrorStatus syncUpWithExternalObject();
  // Suspends the ids that the callback selects. From the next synchronisation until they are resumed, they stand for no parts.
  // Returns pointers to the suspended ids in the holder.
  virtual bool suspendPersIdNodes(VxDbAssocPersSubentIdSuspendCallback* callback, VxArray<const PersId*>& ids);
  virtual Velt::ErrorStatus resumeAndSyncUpWithExternalObject();

  // --- ids. Each call of createNewPersSubent needs a call of releasePersSubent

  virtual PersId createNewPersSubent(const VxDbSubentId& id);   // null if the part cannot be named
  virtual Velt::ErrorStatus getTransientSubentIds(const PersId& id, Ids& ids) const;
  virtual Velt::ErrorStatus getPersistentSubentIds(const VxDbSubentId& id, VxArray<PersId>& ids) const;
  virtual Velt::ErrorStatus getAllSubentities(int type, Ids& ids) const;
  Velt::ErrorStatus releasePersSubent(const PersId& id);
  void getAllCachedPersistentSubentIds(VxArray<PersId>& ids) const;
  void getAllCachedTransientSubentIds(Ids& ids) const;

  // --- geometry. A holder that is open for write caches the results, which does not count as an edit.

  // Curve and surface belong to the holder, and are valid until the next call.
  virtual Velt::ErrorStatus getSubentityGeometry(const VxDbSubentId& id, VxGePoint3d& point, const VxGeCurve3d*& curve,
                                                 const VxGeSurface*& surface);
  Velt::ErrorStatus getEdgeVertexSubentities(const VxDbSubentId& edge, VxDbSubentId& start, VxDbSubentId& end,
                                             Ids& others, Ids& controlPoints, Ids& fitPoints);

  // --- silhouettes, as in VxDbAssocPersSubentIdPE

  virtual Velt::ErrorStatus getFaceSilhouetteGeometry(const VxDbSubentId& face, const VxDbObject* context,
                                                      const VxGeMatrix3d* matrix,
                                                      const VxDbAssocGeometryProjector* projector,
                                                      VxArray<Int32>& silhouettes, VxArray<VxGeCurve3d*>& curves);
  virtual PersId createNewPersFaceSilhouetteId(const VxDbSubentId& face, const VxDbObject* context,
                                               const VxGeMatrix3d* matrix, const VxDbAssocGeometryProjector* projector,
                                               Int32 silhouette);
  virtual Velt::ErrorStatus getTransientFaceSilhouetteIds(const VxDbSubentId& face, const VxDbObject* context,
                                                          const VxGeMatrix3d* matrix,
                                                          const VxDbAssocGeometryProjector* projector, const PersId& id,
                                                          VxArray<Int32>& silhouettes);
};

// Sets or calls a function for tests, of which the process has one. Null removes it.
QUARNET_API void setUnitTestFuction(void (*function)());
QUARNET_API void executeUnitTestFunction();
