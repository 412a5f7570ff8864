// dbAssocExternalPersSubentIdHolder.h
//
// Stands in a drawing for an object that lives elsewhere, so that others can refer to its faces, edges and vertices. The
// object itself is known to a manager (dbAssocExternalPersSubentIdManager.h), which the holder owns. The holder hands
// out persistent ids, remembers what they stand for at present, and knows where the object lies in the drawing.
//
// Unless it does not track changes, the holder is in step with the object only as long as both have the same revision.
// Out of step it answers what it remembers; whatever the manager would have to say fails as a null id does, until the
// holder is synchronised.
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

  // Both forget everything, also the persistent ids that were handed out. The manager does not hear of it.
  virtual void removeAllTransientSubentIds();
  virtual void reset();

  // --- the manager

  virtual VxDbObjectId manager(bool ignoreSync = false) const;   // out of step null, unless that is ignored
  // Makes a manager of this class, once: WrongClass for any other, AlreadyExists when there is one. A manager that knows
  // no revision answers NoRevision and stays all the same.
  virtual Velt::ErrorStatus setManager(VxRxClass* managerClass, const VxString& externalObjectName);

  virtual const VxGeMatrix3d& transform() const;   // from the object's space into the drawing
  virtual Velt::ErrorStatus setTransform(const VxGeMatrix3d& transform);

  // --- in step with the object

  virtual bool isTrackingExternalObjectChanges() const;   // true for a new holder
  virtual void enableExternalObjectChangeTracking(bool on);
  virtual bool isInSyncWithExternalObject() const;
  // Asks the manager what every id stands for now. The first failure is answered; the other ids are resolved all the same.
  virtual Velt::ErrorStatus syncUpWithExternalObject();
  // Suspended ids stand for nothing from the next synchronisation until they are resumed. The ids lie in the holder.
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

  // --- geometry. A holder that is open for write remembers the answers; that is no edit.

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
