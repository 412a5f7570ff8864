/*
 * Connects the numbers of the naming manager with the faces, edges and vertices of a modeler body.
 * A part given by its transient id is looked up in the geometry holder of the entity and
 * registered with the manager, and the number that results is wrapped in a persistent id. The way
 * back asks the manager for the parts with that number in the present body, and the holder for
 * their transient ids. The geometry functions need only the holder, and silhouettes are passed on
 * to whichever evaluator knows them.
 */
#include "dbAssocKelBasedEntityPersSubentId.h"

#include "assocActionBody.h"
#include "body/dbImpModelerGeometry.h"
#include "body/entityFromKernel.h"
#include "dbAssocPersSubentManager.h"
#include "dbAssocPersSubentManagerCloner.h"
#include "dbCurves.h"
#include "dbOpen.h"
#include "hostHelpers.h"
#include "kelTopo.h"
#include "namingKel.h"
#include "openNamingManager.h"
#include "silhouetteEvaluator.h"

using Velt::ErrorStatus;
using Manager = VxDbAssocPersSubentManager;
using PersId = VxDbAssocKelBasedEntityPersSubentId;
using Extension = VxDbAssocKelBasedEntityPersSubentIdPE;
namespace Naming = PersSubentNaming::KELInterface;

QUARNET_DEFINE_CLASS(VxDbAssocKelBasedEntityPersSubentId)
QUARNET_DEFINE_CLASS(VxDbAssocKelBasedEntityPersSubentIdPE)
QUARNET_DEFINE_CLASS(VxDbAssocKelBasedEntityDependencyPE)

namespace {

// A given drawing takes precedence over that of the entity. The result is null if there is
// neither, and also if the entity is in no drawing, so callers have to check it.
VxDbDatabase* drawingOf(VxDbDatabase* given, const VxDbEntity* entity)
{
  return given || !entity ? given : entity->database();
}

VxDbObjectPointer<Manager> managerOf(VxDbDatabase* drawing, VxDb::OpenMode mode)
{
  return VxDbObjectPointer<Manager>(Manager::getInstanceFromDatabase(drawing, false), mode);
}

// Returns the part of the entity with this id. WrongSubentType if the id is not of the given type.
ErrorStatus partOf(const VxDbEntity* entity, const VxDbSubentId& id, VxDb::SubentType type, ENTITY*& part)
{
  part = nullptr;
  // Because the type is checked here, callers may cast the part to the matching kernel class.
  if (id.type() != type)
    return Velt::WrongSubentType;
  // Only entities with a modeler body have a holder. Once this function has succeeded, callers can
  // rely on it for the same entity.
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!holder)
    return Velt::WrongClass;
  part = holder->kelSubentPtr(id);
  return part ? Velt::Ok : Velt::InvalidInput;
}

}   // namespace

// --- ids

ErrorStatus PersId::release(VxDbEntity* entity, VxDbDatabase* database)
{
  // An entity that is in a drawing is handled by the base class. The code below serves entities
  // without an object id, and calls without an entity, such as that from releasePersSubent.
  if (entity && !entity->objectId().isNull())
    return VxDbAssocIndexPersSubentId::release(entity, database);
  VxDbDatabase* const drawing = drawingOf(database, entity);
  if (!drawing)
    return Velt::NoDatabase;
  // The manager is opened for reading first, because a purgeable id needs no change. Write access
  // is requested only when an id really has to be deleted.
  const VxDbObjectPointer<Manager> manager = managerOf(drawing, VxDb::kForRead);
  if (!manager)
    return manager.status();
  if (persId() && manager->isIdPurgeable(persId()))
    return Velt::Ok;
  const VxDbWriteAccessGuard writing(manager.object(), true);
  if (writing.status())
    return writing.status();
  manager->deletePersSubent(persId());
  return Velt::Ok;
}

VxDbAssocPersSubentId* Extension::createNewPersSubent(VxDbEntity* entity, VxDbDatabase* database,
                                                      const VxDbCompoundObjectId&, const VxDbSubentId& id)
{
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!holder || associativePersistenceIsOff())
    return nullptr;
  ENTITY* part = holder->kelSubentPtr(id);
  // The manager registers a part together with the body it belongs to, so a part without an owning
  // body gets no id.
  BODY* body = part ? Naming::getOwningBody(part) : nullptr;
  VxDbDatabase* const drawing = drawingOf(database, entity);
  if (!body || !drawing)
    return nullptr;
  const OpenNamingManager manager(drawing);
  const UInt32 number = manager ? manager->createNewPersSubent(body, part, entity, false) : 0;
  // The type is stored beside the number, so the persistent id tells what kind of part it means
  // without asking the manager. The number 0 means that none was created, and gives null.
  return number ? new PersId(static_cast<UInt32>(id.type()), number) : nullptr;
}

ErrorStatus Extension::releasePersSubent(VxDbEntity* entity, VxDbDatabase* database, const VxDbAssocPersSubentId* id)
{
  if (associativePersistenceIsOff())
    return Velt::NotApplicable;
  const auto* const known = vxrxCast<PersId>(id);
  if (!known)
    return Velt::WrongClass;
  if (!entity)
    return Velt::NullBody;
  // The entity serves only to find the drawing here. Null is passed to release in its place, so
  // that release skips the base class and deletes the number from the manager itself.
  VxDbDatabase* const drawing = drawingOf(database, entity);
  return drawing ? const_cast<PersId*>(known)->release(nullptr, drawing) : Velt::NoDatabase;
}

// Makes the id refer to the corresponding part of a copy within the drawing. This needs the cloner of that copy, so the
// caller must have kept this cloner and no other one (Manager::setKeepClonersForFutureUse).
ErrorStatus Extension::transferPersSubent(VxDbEntity* entity, VxDbDatabase*, VxDbEntity*, VxDbDatabase*,
                                          VxDbAssocPersSubentId* id)
{
  if (associativePersistenceIsOff())
    return Velt::NotApplicable;
  if (!entity)
    return Velt::NullBody;
  const auto* const known = vxrxCast<PersId>(id);
  const VxArray<VxDbAssocPersSubentManagerCloner*> cloners = Manager::getPreviouslyUsedCloners();
  // With no cloner, or with several, it is not known which copy is meant, so the id stays as it is
  // and the result is still Ok. The stored number does not change in either case; what changes is
  // the part that the manager finds for it.
  return known && cloners.length() == 1 ? Manager::remapPersSubentIdToReferToClones(known->persId(), cloners[0])
                                        : Velt::Ok;
}

ErrorStatus Extension::makePersSubentPurgeable(VxDbEntity* entity, VxDbDatabase* database,
                                               const VxDbAssocPersSubentId* id, bool purgeable)
{
  if (associativePersistenceIsOff())
    return Velt::NotApplicable;
  const auto* const known = vxrxCast<PersId>(id);
  // The entity must have a modeler body, although only its drawing is used below.
  if (!known || !VxDbImpModelerGeometry::getImpModelerGeometry(entity))
    return Velt::WrongClass;
  VxDbDatabase* const drawing = drawingOf(database, entity);
  if (!drawing)
    return Velt::NoDatabase;
  // Unlike in release, the manager is opened for writing at once, since the mark is set in any
  // case. If it cannot be opened, its status is the result.
  const VxDbObjectPointer<Manager> manager = managerOf(drawing, VxDb::kForWrite);
  if (manager)
    manager->makeIdPurgeable(known->persId(), purgeable);
  return manager.status();
}

ErrorStatus Extension::getTransientSubentIds(const VxDbEntity* entity, VxDbDatabase* database,
                                             const VxDbAssocPersSubentId* id, Ids& ids)
{
  // The list is emptied before any check, so a failure never leaves old ids in it.
  ids.removeAll();
  if (associativePersistenceIsOff())
    return Velt::NotApplicable;
  const auto* const known = vxrxCast<PersId>(id);
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!known || !holder)
    return Velt::WrongClass;
  // The lock has to last until the end of the function, because the parts found below are pointers
  // into this body.
  const VxDbKelBodyLockGuard lock(*holder);
  if (!lock.body())
    return Velt::NullOutput;
  // Without a given drawing, the holder is asked for that of the original object, not the entity
  // for its own as in the other functions.
  VxDbDatabase* const drawing = database ? database : holder->originalObjectDatabase();
  if (!drawing)
    return Velt::NoDatabase;
  const VxDbObjectPointer<Manager> manager = managerOf(drawing, VxDb::kForRead);
  if (!manager)
    return manager.status();
  VxArray<ENTITY*> parts;
  // One persistent id can yield several parts, or none. Parts for which the holder has no
  // transient id are left out, so an empty list with Ok means that nothing was found.
  manager->getEntitiesFromPersSubentId(known->persId(), lock.body(), const_cast<VxDbEntity*>(entity), parts);
  for (const ENTITY* part : parts)
    if (const VxDbSubentId place = holder->kelSubentId(part); !place.isNull())
      ids.append(place);
  return Velt::Ok;
}

// --- parts and their geometry

ErrorStatus Extension::getAllSubentities(const VxDbEntity* entity, int type, Ids& ids)
{
  ids.removeAll();
  if (associativePersistenceIsOff())
    return Velt::NotApplicable;
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!holder)
    return Velt::WrongClass;
  const UInt32 wanted = static_cast<UInt32>(type);
  // The holder keeps the position of the iteration, so it must be started with the same type that
  // is then asked for. An id of the null type marks the end.
  holder->startIter(wanted);
  for (VxDbSubentId id = holder->nextSubentId(wanted, true); id.type() != VxDb::kNullSubentType;
       id = holder->nextSubentId(wanted, true))
    ids.append(id);
  return Velt::Ok;
}

ErrorStatus Extension::getEdgeVertexSubentities(const VxDbEntity* entity, const VxDbSubentId& edge, VxDbSubentId& start,
                                                VxDbSubentId& end, Ids& others)
{
  // The results are reset first. Nothing is ever added to others, because an edge has no vertices
  // besides its two ends.
  start = end = VxDbSubentId::kNull;
  others.removeAll();
  if (associativePersistenceIsOff())
    return Velt::NotApplicable;
  ENTITY* part = nullptr;
  if (const ErrorStatus status = partOf(entity, edge, VxDb::kEdgeSubentType, part))
    return status;
  std::pair<VERTEX*, VERTEX*> ends;
  Naming::getEdgeVertices(static_cast<EDGE*>(part), nullptr, ends);
  // A vertex that is missing or degenerate is no real end. If this is true of either one, both ids
  // stay null and the result is Ok, so callers must check the ids as well as the status.
  const auto isThere = [](const VERTEX* vertex) { return vertex && !VxModeler::Query::isDegenerate(vertex, true); };
  if (!isThere(ends.first) || !isThere(ends.second))
    return Velt::Ok;
  // No check for null is needed, because partOf has already found the holder of this entity.
  VxDbImpModelerGeometry& holder = *VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  start = holder.kelSubentId(ends.first);
  end = holder.kelSubentId(ends.second);
  return Velt::Ok;
}

ErrorStatus Extension::getVertexSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id, VxGePoint3d& point)
{
  point = VxGePoint3d::kOrigin;
  if (associativePersistenceIsOff())
    return Velt::NotApplicable;
  ENTITY* part = nullptr;
  const ErrorStatus status = partOf(entity, id, VxDb::kVertexSubentType, part);
  // Ok is zero, so this runs only if the vertex was found. Otherwise the point stays at the
  // origin.
  if (!status)
    point = VxModeler::Topo::VxKelVertex(part).getPoint();
  return status;
}

ErrorStatus Extension::getEdgeSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id, VxGeCurve3d*& curve)
{
  curve = nullptr;
  if (associativePersistenceIsOff())
    return Velt::NotApplicable;
  ENTITY* part = nullptr;
  if (const ErrorStatus status = partOf(entity, id, VxDb::kEdgeSubentType, part))
    return status;
  // The edge is converted to a temporary entity, which supplies the curve. It is deleted on
  // return, so drawn must not be used beyond this function. An edge whose entity is not a curve
  // gives InvalidInput.
  const std::unique_ptr<VxDbEntity> converted = entityOf(part);
  const VxDbCurve* const drawn = VxDbCurve::cast(converted.get());
  return drawn ? drawn->getGelibCurve(curve) : Velt::InvalidInput;
}

ErrorStatus Extension::getFaceSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id, VxGeSurface*& surface)
{
  surface = nullptr;
  // Associative persistence is not checked here, unlike for edges and vertices, so surfaces can be
  // had while it is off.
  ENTITY* part = nullptr;
  if (const ErrorStatus status = partOf(entity, id, VxDb::kFaceSubentType, part))
    return status;
  surface = VxModeler::Topo::VxKelFace(part).getSurface();
  return surface ? Velt::Ok : Velt::InvalidInput;
}

// --- silhouettes. Evaluators get the face by its id, not by an index.

namespace {
constexpr int kNoIndex = -1;
}

ErrorStatus Extension::getFaceSilhouetteGeometry(const VxDbEntity* entity, const VxDbObject* context,
                                                 const VxDbSubentId& face, const VxGeMatrix3d* matrix,
                                                 const VxDbAssocGeometryProjector* projector,
                                                 VxArray<Int32>& silhouettes, VxArray<VxGeCurve3d*>& curves)
{
  curves.removeAll();
  // The list is input as well as output. If it is empty, the current evaluator is used. Otherwise
  // the first id decides: for 7 and 9, the evaluator that knows 7 gets both, so all ids in one
  // call should come from the same evaluator.
  VxDbSilhouetteEvaluator* const evaluator =
    silhouettes.isEmpty() ? VxDbSilhouetteEvaluator::currentEvaluator()
                          : VxDbSilhouetteEvaluator::findEvaluatorForTransientSilhId(entity, silhouettes.first());
  return evaluator ? evaluator->getFaceSilhouetteGeometry(entity, context, face, kNoIndex, matrix, projector,
                                                          silhouettes, curves)
                   : Velt::NotFound;
}

VxDbAssocPersSubentId* Extension::createNewPersFaceSilhouetteId(
  VxDbEntity* entity, VxDbDatabase* database, const VxDbObject* context, const VxDbCompoundObjectId& compoundId,
  const VxDbSubentId& face, const VxGeMatrix3d* matrix, const VxDbAssocGeometryProjector* projector, Int32 silhouette)
{
  VxDbSilhouetteEvaluator* const evaluator =
    VxDbSilhouetteEvaluator::findEvaluatorForTransientSilhId(entity, silhouette);
  // The evaluator also takes a persistent id for the face. A default one is passed, since the face
  // is already given by its transient id.
  return evaluator
           ? evaluator->createNewPersFaceSilhouetteId(entity, database, context, compoundId, face,
                                                      VxDbAssocIndexPersSubentId(), matrix, projector, silhouette)
           : nullptr;
}

ErrorStatus Extension::getTransientFaceSilhouetteIds(const VxDbEntity* entity, VxDbDatabase* database,
                                                     const VxDbObject* context, const VxDbSubentId& face,
                                                     const VxGeMatrix3d* matrix,
                                                     const VxDbAssocGeometryProjector* projector,
                                                     const VxDbAssocPersSubentId* id, VxArray<Int32>& silhouettes)
{
  // The list is only output here, and the evaluator is found by the persistent id instead. If
  // there is none, the list stays empty.
  silhouettes.removeAll();
  VxDbSilhouetteEvaluator* const evaluator = VxDbSilhouetteEvaluator::findEvaluatorForPersistentSilhId(entity, id);
  return evaluator ? evaluator->getTransientFaceSilhouetteIds(entity, database, context, face, kNoIndex, matrix,
                                                              projector, id, silhouettes)
                   : Velt::NotFound;
}

// --- dependencies

bool VxDbAssocKelBasedEntityDependencyPE::allowsDependencies(const VxDbObject*, bool, const VxRxClass* bodyClass,
                                                             const VxDbAssocDependency*, const VxDbObject*)
{
  // Only the class of the action body counts. Without one the dependency is allowed, while classes
  // derived from the constraint group are refused like the group itself.
  return !bodyClass || !bodyClass->isDerivedFrom(VxDbAssoc2dConstraintGroup::desc());
}
