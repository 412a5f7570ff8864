/*
 * Implements the public holder as a thin layer: most methods pass their arguments on to the
 * implementation object or to its table of ids. Those written out in full follow one of two paths.
 * Queries about all subentities and about silhouettes open the manager for the length of one call,
 * while the lists of cached ids are read from the table's nodes. Both ways of synchronising share
 * one function, which is told by its argument which step of the table to run. A replaceable
 * function for tests stands at the end.
 */
#include "dbImpAssocExternalPersSubentIdHolder.h"

using Velt::ErrorStatus;
using Holder = VxDbAssocExternalPersSubentIdHolder;
using Imp = VxDbImpAssocExternalPersSubentIdHolder;
using Table = VxDbAssocSubentIdTable;
using Projector = VxDbAssocGeometryProjector;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocExternalPersSubentIdHolder, Imp)

QUARNET_FORWARD(void Holder::removeAllTransientSubentIds(), reset())
QUARNET_FORWARD(void Holder::reset(), reset())

QUARNET_FORWARD(VxDbObjectId Holder::manager(bool ignoreSync) const, manager(ignoreSync))
QUARNET_FORWARD(ErrorStatus Holder::setManager(VxRxClass* kind, const VxString& name), setManager(kind, name))
QUARNET_FORWARD(const VxGeMatrix3d& Holder::transform() const, transform())
QUARNET_FORWARD(ErrorStatus Holder::setTransform(const VxGeMatrix3d& transform), setTransform(transform))

QUARNET_FORWARD(bool Holder::isTrackingExternalObjectChanges() const, isTracking())
QUARNET_FORWARD(void Holder::enableExternalObjectChangeTracking(bool on), track(on))
QUARNET_FORWARD(bool Holder::isInSyncWithExternalObject() const, isInSync())
QUARNET_FORWARD(ErrorStatus Holder::syncUpWithExternalObject(), synchronise(&Table::syncWithManager))
QUARNET_FORWARD(ErrorStatus Holder::resumeAndSyncUpWithExternalObject(), synchronise(&Table::resumeAndSyncWithManager))
QUARNET_FORWARD(bool Holder::suspendPersIdNodes(VxDbAssocPersSubentIdSuspendCallback* callback,
                                                VxArray<const PersId*>& ids),
                suspend(callback, ids))

QUARNET_FORWARD(Holder::PersId Holder::createNewPersSubent(const VxDbSubentId& id), createNewPersSubent(id))
QUARNET_FORWARD(ErrorStatus Holder::releasePersSubent(const PersId& id), releasePersSubent(id))
QUARNET_FORWARD(ErrorStatus Holder::getTransientSubentIds(const PersId& id, Ids& ids) const,
                table().getTransientSubentIds(id, ids))
QUARNET_FORWARD(ErrorStatus Holder::getPersistentSubentIds(const VxDbSubentId& id, VxArray<PersId>& ids) const,
                table().getPersistentSubentIds(id, ids))

ErrorStatus Holder::getAllSubentities(int type, Ids& ids) const
{
  // Emptied before the manager is opened, so that after a failure the caller finds no ids of an
  // earlier query beside the error status.
  ids.removeAll();
  const auto manager = imp()->openManager();
  // The manager stays open until the call has returned. If it could not be opened, the reason is
  // passed on as the result.
  return manager ? manager->getAllSubentities(type, ids) : manager.status();
}

void Holder::getAllCachedPersistentSubentIds(VxArray<PersId>& ids) const
{
  ids.removeAll();
  // Takes what the table holds at this moment, without asking the manager. An id that has no node
  // in the table is therefore missing here, even if the manager knows it.
  for (const Table::PersIdNode* const node : imp()->table().all<Table::PersIdNode>())
    ids.append(node->id);
}

void Holder::getAllCachedTransientSubentIds(Ids& ids) const
{
  ids.removeAll();
  // The same walk over the other kind of node; the template argument selects which nodes the table
  // hands out. For a complete list from the manager, getAllSubentities is the one to call.
  for (const Table::TransIdNode* const node : imp()->table().all<Table::TransIdNode>())
    ids.append(node->id);
}

QUARNET_FORWARD(ErrorStatus Holder::getSubentityGeometry(const VxDbSubentId& id, VxGePoint3d& point,
                                                         const VxGeCurve3d*& curve, const VxGeSurface*& surface),
                lendSubentityGeometry(id, point, curve, surface))
QUARNET_FORWARD(ErrorStatus Holder::getEdgeVertexSubentities(const VxDbSubentId& edge, VxDbSubentId& start,
                                                             VxDbSubentId& end, Ids& others, Ids& controlPoints,
                                                             Ids& fitPoints),
                getEdgeVertexSubentities(edge, start, end, others, controlPoints, fitPoints))

// --- silhouettes

QUARNET_FORWARD(ErrorStatus Holder::getFaceSilhouetteGeometry(const VxDbSubentId& face, const VxDbObject* context,
                                                              const VxGeMatrix3d* matrix, const Projector* projector,
                                                              VxArray<Int32>& silhouettes,
                                                              VxArray<VxGeCurve3d*>& curves),
                getFaceSilhouetteGeometry(face, context, matrix, projector, silhouettes, curves))

Holder::PersId Holder::createNewPersFaceSilhouetteId(const VxDbSubentId& face, const VxDbObject* context,
                                                     const VxGeMatrix3d* matrix, const Projector* projector,
                                                     Int32 silhouette)
{
  // Index 0 is turned away before a manager is opened. The caller gets a default id, just as when
  // the manager cannot be opened, so the result does not tell these cases apart.
  if (silhouette == 0)
    return PersId();
  const auto manager = imp()->openManager();
  return manager ? manager->createNewPersFaceSilhouetteId(face, context, matrix, projector, silhouette) : PersId();
}

ErrorStatus Holder::getTransientFaceSilhouetteIds(const VxDbSubentId& face, const VxDbObject* context,
                                                  const VxGeMatrix3d* matrix, const Projector* projector,
                                                  const PersId& id, VxArray<Int32>& silhouettes)
{
  // Comes before the check of the id, so the list is empty even when InvalidInput is returned.
  silhouettes.removeAll();
  // An id with index 0 ends here, one with index 3 goes on to the manager. Unlike the creating
  // method above, this one can report why it failed: InvalidInput for the id, or the status of the
  // manager that did not open.
  if (id.index() == 0)
    return Velt::InvalidInput;
  const auto manager = imp()->openManager();
  return manager ? manager->getTransientFaceSilhouetteIds(face, context, matrix, projector, id, silhouettes)
                 : manager.status();
}

// --- for tests

static void (*unitTestFunction)() = nullptr;

void setUnitTestFuction(void (*function)())
{
  // There is a single slot for the whole process: a second call replaces the first function, and
  // null removes it.
  unitTestFunction = function;
}

void executeUnitTestFunction()
{
  // Does nothing while no function is set. The pointer is kept after the call, so each further
  // call runs the same function again.
  if (unitTestFunction)
    unitTestFunction();
}
