/*
 * Extends a surface at some of its edges, either in place or by writing the extension into a
 * surface of its own; the kNewSurface option selects which. The edges are stored as one path
 * parameter and the distance as a named number. An evaluation resolves the edges, opens the
 * resulting surface and goes to rebuildExtension or extendInPlace. Both have the kernel make a
 * separate body, install it only on success, and then report the step to the naming manager if
 * there is one.
 */
#include "assoc/actionParamNames.h"
#include "assoc/assocEvaluationObjectPointer.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "dbImpAssocExtendSurfaceActionBody.h"
#include "hostHelpers.h"
#include "naming/openNamingManager.h"
#include "surfaceListing.h"
#include "surfaces/dbImpSurface.h"

using Velt::ErrorStatus;
using Body = VxDbAssocExtendSurfaceActionBody;
using Imp = VxDbImpAssocExtendSurfaceActionBody;
using Surface = VxDbAssocEvaluationObjectPointer<VxDbSurface>;
using Manager = VxDbAssocPersSubentManager;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocExtendSurfaceActionBody, VxDbImpAssocExtendSurfaceActionBody)

QUARNET_FORWARD(ErrorStatus Body::setDistance(double distance, const VxString& expression, const VxString& evaluatorId),
                setNumber(ActionParam::kExtendDistance, distance, expression, evaluatorId))
QUARNET_FORWARD(double Body::distance(VxString& expression, VxString& evaluatorId) const,
                number(ActionParam::kExtendDistance, expression, evaluatorId))

ErrorStatus Body::createInstance(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& edges, double distance,
                                 VxDbSurface::EdgeExtensionType option, bool associative, VxDbObjectId& action)
{
  return VxDbAssocSurfaceActionFactory::createExtendSurfaceAction(surface, edges, distance, option, action,
                                                                  associative);
}

// --- inputs

ErrorStatus Imp::setSurfaceAndInput(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& edges, Int32 option)
{
  assertWriteEnabled();
  m_option = option;
  if (edges.isEmpty())
    return Velt::InvalidInput;
  // The edges are compared with the first one: they must lie on the same entity, and other kinds
  // of subentities are refused. Later code relies on this when it takes the source surface from
  // edges[0].
  for (const VxDbEdgeRef& edge : edges)
    if (edge.entity().leafId() != edges[0].entity().leafId() || edge.subentId().type() != VxDb::kEdgeSubentType)
      return Velt::InvalidInput;
  if (const ErrorStatus status = setResultingSurface(surface, has(VxDbSurface::kNewSurface)))
    return status;
  // A second call replaces the former edges instead of adding another path.
  removeAllPathParams();
  return addInputPath(VxDbPathRef(edges), ActionParam::kExtendEdges);
}

ErrorStatus Imp::getEdges(VxArray<VxDbFullSubentPath>& edges) const
{
  VxArray<VxDbPathRef> paths;
  if (const ErrorStatus status = getInputPath(paths, ActionParam::kExtendEdges, 0))
    return status;
  // References that no longer lead to an edge are skipped, so the remaining edges are still
  // extended. It is an error only if none is left.
  for (const VxDbPathRef& path : paths)
    for (const VxDbEdgeRef& edge : path.edgeRefs())
      if (!edge.subentId().isNull())
        edges.append(VxDbFullSubentPath(edge.entity().leafId(), edge.subentId()));
  return edges.isEmpty() ? Velt::InvalidInput : Velt::Ok;
}

bool Imp::isChangingAgainstAssociativity()
{
  // An action that extends in place has its own input as its result, so a change of that surface
  // is not held against it. The base class is asked only for a separate extension.
  return has(VxDbSurface::kNewSurface) && VxDbImpAssocPathBasedSurfaceActionBody::isChangingAgainstAssociativity();
}

bool Imp::checkGeometriesAndRemoveSemiAssociativity()
{
  // For an extension in place the base class is not called at all, so its check removes nothing.
  return has(VxDbSurface::kNewSurface) &&
         VxDbImpAssocPathBasedSurfaceActionBody::checkGeometriesAndRemoveSemiAssociativity();
}

// --- evaluation

std::optional<ErrorStatus> Imp::rebuild()
{
  VxArray<VxDbFullSubentPath> edges;
  if (const ErrorStatus status = getEdges(edges))
    return status;
  // If the action that makes the surface has failed, the surface still has its former shape, which is extended already.
  const VxDbObjectPointer<VxDbAssocActionBody> maker(
    VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(resultingSurface()));
  // The methods below ask for the step id with true only after they have installed a body. A
  // nonzero id here is therefore taken as the sign of an earlier extension.
  if (!has(VxDbSurface::kNewSurface) && getActionStepId(false) && maker && maker->status() == VxDbAssocStatus::failed)
    return Velt::Ok;
  const Surface surface(resultingSurface(), VxDb::kForWrite);
  if (!surface)
    return surface.status();
  const double distance = number(ActionParam::kExtendDistance);
  return has(VxDbSurface::kNewSurface) ? rebuildExtension(*surface.object(), edges, distance)
                                       : extendInPlace(*surface.object(), edges, distance);
}

ErrorStatus Imp::rebuildExtension(VxDbSurface& surface, const VxArray<VxDbFullSubentPath>& edges, double distance)
{
  const Surface source(edges[0].leafId());
  if (!source)
    return source.status();
  KelOwner<BODY> body;
  // An error and a missing body are treated alike, and the surface keeps its former body.
  if (source->imp()->extensionBody(edges, m_option, distance, body) || !body)
    return Velt::KernelFailure;
  if (const ErrorStatus status = surface.imp()->setRebuiltBody(std::move(body)))
    return status;

  const OpenNamingManager manager(database());
  if (!manager)
    return Velt::Ok;
  const UInt32 step = getActionStepId(true);
  // Locked only now, after the new body was installed, so that writableBody is that one. The lock
  // on the source must last as long as the entity pointers collected below, which point into its
  // body.
  const VxDbKelBodyLockGuard inputs(*source->imp()), lock(*surface.imp(), false);
  VxArray<ENTITY*> entities;
  for (const VxDbFullSubentPath& edge : edges)
    if (ENTITY* const entity = source->imp()->kelSubentPtr(edge.subentId()))
      entities.append(entity);
  manager->reevaluateSurfaceFromEdges(step, lock.writableBody(), entities);
  return Velt::Ok;
}

ErrorStatus Imp::extendInPlace(VxDbSurface& surface, const VxArray<VxDbFullSubentPath>& edges, double distance)
{
  // The edges must be measured before the body is replaced, because the naming manager needs their
  // former places at the end. The inner block releases the lock before the surface gets its new
  // body.
  VxArray<EdgeStartMidEnd> before;
  {
    const VxDbKelBodyLockGuard lock(*surface.imp());
    Manager::getEdgeStartMidEndPoints(const_cast<BODY*>(lock.body()), before);
  }
  KelOwner<BODY> body;
  // Works on a copy, so a failed extension leaves the surface unchanged.
  if (surface.imp()->extendedBodyCopy(edges, m_option, distance, body) || !body)
    return Velt::KernelFailure;
  if (const ErrorStatus status = surface.imp()->setDoubleSidedBody(std::move(body)))
    return status;

  const OpenNamingManager manager(database());
  if (!manager)
    return Velt::Ok;
  const UInt32 step = getActionStepId(true);
  // Locks the surface a second time, for writing, because its body is no longer the one that was
  // measured above.
  const VxDbKelBodyLockGuard lock(*surface.imp(), false);
  manager->reevaluateSurfaceExtend(step, lock.writableBody(), before);
  return Velt::Ok;
}

// --- listing and filing

void Imp::list()
{
  enum TextId { Kind = 15778, Distance = 15779, Edges = 15780 };
  if (!listResultingSurface(resultingSurface()))
    return;
  VxArray<VxArray<VxArray<VxDbEdgeRef>>> paths;
  getInputPaths(paths);
  int edges = 0;
  for (const auto& path : paths)
    edges += path.length();
  printText(Kind, L"");
  printText(Distance, L"", number(ActionParam::kExtendDistance));
  printText(Edges, L"", edges);
}

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocPathBasedSurfaceActionBody::listFields(fields);
  listLevel(fields, L"VxDbAssocExtendSurfaceActionBody");
  // Filed in one byte, so the option must stay below 128.
  fields.valueAs<Int8>(280, m_option);
}
