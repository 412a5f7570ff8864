// dbAssocExternalPersSubentIdHolder.h
//
// Stands in a drawing for an object that lives elsewhere, so that others can refer to its faces, edges and vertices. The
// object itself is known to a manager (dbAssocExternalPersSubentIdManager.h), which the holder owns. The holder hands
// out persistent ids, remembers what they stand for at present, and knows where the object lies in the drawing.
//
// A holder that tracks changes is in sync with the object only as long as both have the same revision. Out of sync, it returns what
// it remembers, and whatever needs the manager fails until the holder is synchronised.
//
// Geometry here is in the object's own space. Whoever wants it where the object lies in the drawing, or does not know
// what kind of entity he asks, goes through the extension (VxDbAssocPersSubentIdPE).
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
  // AlreadyExists if the holder has a manager. NoRevision if the manager knows no revision; it is kept all the same.
  virtual Velt::ErrorStatus setManager(VxRxClass* managerClass, const VxString& externalObjectName);

  virtual const VxGeMatrix3d& transform() const;   // from the object's space into the drawing
  virtual Velt::ErrorStatus setTransform(const VxGeMatrix3d& transform);

  // --- synchronisation with the object

  virtual bool isTrackingExternalObjectChanges() const;   // true for a new holder
  virtual void enableExternalObjectChangeTracking(bool on);
  virtual bool isInSyncWithExternalObject() const;
  // Asks the manager what every id stands for now. If some ids fail, the others are resolved all the same, and the first failure is
  // returned.
  virtual Velt::ErrorStatus syncUpWithExternalObject();
  // Suspends the ids that the callback selects: from the next synchronisation until they are resumed, they stand for nothing. The
  // returned pointers lead into the holder.
  virtual bool suspendPersIdNodes(VxDbAssocPersSubentIdSuspendCallback* callback, VxArray<const PersId*>& ids);
  virtual Velt::ErrorStatus resumeAndSyncUpWithExternalObject();

  // --- ids. Every createNewPersSubent wants its releasePersSubent.

  virtual PersId createNewPersSubent(const VxDbSubentId& id);   // null when it has no name
  virtual Velt::ErrorStatus getTransientSubentIds(const PersId& id, Ids& ids) const;
  virtual Velt::ErrorStatus getPersistentSubentIds(const VxDbSubentId& id, VxArray<PersId>& ids) const;
  virtual Velt::ErrorStatus getAllSubentities(int type, Ids& ids) const;
  Velt::ErrorStatus releasePersSubent(const PersId& id);
  void getAllCachedPersistentSubentIds(VxArray<PersId>& ids) const;
  void getAllCachedTransientSubentIds(Ids& ids) const;

  // --- geometry. A holder that is open for write caches the results, which does not count as an edit.

  // Curve and surface are the holder's, and good until it is asked again.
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

// A function for tests, one for the process; null takes it away.
QUARNET_API void setUnitTestFuction(void (*function)());
QUARNET_API void executeUnitTestFunction();
