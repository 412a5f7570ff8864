// Patches and fillets in the drawing, and the actions that keep them up to date.

#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assocGeomRef.h"
#include "dbImpSurface.h"
#include "dbOpen.h"
#include "fromSurfaces/filletSurfaces.h"
#include "fromSurfaces/patchSurfaces.h"
#include "hostHelpers.h"
#include "surfacePosting.h"

using Velt::ErrorStatus;
using Factory = VxDbAssocSurfaceActionFactory;

namespace {

// Adds the surface to the working drawing and returns its id or, without `post`, hands the surface to the caller.
ErrorStatus handOut(std::unique_ptr<VxDbSurface> made, bool post, VxDbSurface*& surface, VxDbObjectId& id)
{
  // Only one output is filled: the id when the surface is posted, or the pointer, which the caller
  // then owns. The callers clear both beforehand.
  if (post)
    return postToDatabaseAndClose(std::move(made), id);
  surface = made.release();
  return Velt::Ok;
}

}   // namespace

ErrorStatus VxDbImpSurface::createNonAssocPatchSurface(const VxArray<VxDbFullSubentPath>& edges,
                                                       const VxArray<VxDbFullSubentPath>& faces,
                                                       const VxArray<VxDbObjectId>& entityIds,
                                                       const VxArray<VxDbObjectId>& constraintIds, int continuity,
                                                       double bulge, bool post, VxDbSurface*& surface,
                                                       VxDbObjectId& surfaceId)
{
  surface = nullptr;
  surfaceId.setNull();
  // Edges take precedence: if there are any, entityIds is ignored. Faces, continuity and bulge
  // count only with edges.
  if (edges.isEmpty() && entityIds.isEmpty())
    return Velt::InvalidInput;
  VxDbSurface* made = nullptr;
  const ErrorStatus status = edges.isEmpty()
                               ? vxdbCreatePatchSurface(entityIds, constraintIds, made)
                               : vxdbCreatePatchSurface(edges, faces, constraintIds, continuity, bulge, made);
  if (status)
    return status;
  // The raw pointer gets an owner at once, so the surface is not leaked if posting fails. Success
  // without a surface is reported as NoObject.
  return made ? handOut(std::unique_ptr<VxDbSurface>(made), post, surface, surfaceId) : Velt::NoObject;
}

ErrorStatus VxDbImpSurface::createAssocPatchActionBody(const VxDbObjectId& surfaceId,
                                                       const VxArray<VxDbFullSubentPath>& edges,
                                                       const VxArray<VxDbFullSubentPath>& faces,
                                                       const VxArray<VxDbObjectId>& entityIds,
                                                       const VxArray<VxDbObjectId>& constraintIds, int continuity,
                                                       double bulge, bool associative)
{
  // Edges and faces are parallel arrays, and the loop below reads faces[i] for each edge, so the
  // lengths must match: four edges with three faces are rejected. Without edges the faces are not
  // looked at, but at least one entity is needed.
  if (surfaceId.isNull() || (edges.isEmpty() ? entityIds.isEmpty() : edges.length() != faces.length()))
    return Velt::InvalidInput;
  // Empty subentity ids make the reference stand for the entire entity instead of one of its
  // edges.
  const auto whole = [](const VxDbObjectId& id) {
    return VxDbEdgeRef(VxDbCompoundObjectId(id), VxDbSubentId(), VxDbSubentId());
  };
  VxArray<VxDbEdgeRef> boundary, constraintEdges;
  VxArray<VxDbVertexRef> constraintPoints;
  for (int i = 0; i < edges.length(); ++i)
  {
    VxDbEdgeRef edge(edges[i]);
    // Ties the edge to the face given at the same index, since an edge path alone does not say
    // which adjoining face is meant.
    edge.setFaceSubentity(faces[i].subentId());
    boundary.append(edge);
  }
  // Runs only when there are no edges, so the boundary comes from one source and never mixes the
  // two.
  for (int i = 0; edges.isEmpty() && i < entityIds.length(); ++i)
    boundary.append(whole(entityIds[i]));
  // Points and curves go to the factory in separate lists. Whatever is not a VxDbPoint is taken
  // for a curve. The origin is only the position passed along with the reference; the point is
  // identified by its id.
  for (const VxDbObjectId& id : constraintIds)
    if (isObjectOfClass(id, L"VxDbPoint"))
      constraintPoints.append(VxDbVertexRef(VxDbCompoundObjectId(id), VxDbSubentId(), VxGePoint3d::kOrigin));
    else
      constraintEdges.append(whole(id));
  VxDbObjectId action;
  // The same choice as for the boundary: the overload for whole entities has no continuity or
  // bulge, so those two arguments have no effect there.
  const ErrorStatus status =
    edges.isEmpty()
      ? Factory::createPatchSurfaceAction(surfaceId, boundary, constraintEdges, constraintPoints, action, associative)
      : Factory::createPatchSurfaceAction(surfaceId, boundary, constraintEdges, constraintPoints, continuity, bulge,
                                          action, associative);
  // The returned status is that of creating the action. How the evaluation went is not part of it.
  evaluateNewAction(action);
  return status;
}

ErrorStatus VxDbImpSurface::createNonAssocFilletSurface(const VxDbObjectId& first, const VxGePoint3d& firstPick,
                                                        const VxDbObjectId& second, const VxGePoint3d& secondPick,
                                                        double radius, int trimMode,
                                                        const VxGeVector3d& projectionDirection, bool post,
                                                        VxDbSurface*& surface, VxDbObjectId& surfaceId)
{
  surface = nullptr;
  surfaceId.setNull();
  VxDbSurface* made = nullptr;
  {
    // The block ends the access to both surfaces before handOut adds the new one to the drawing.
    // The picks and the trim mode are used only while both are open.
    const VxDbObjectPointer<VxDbEntity> one(first), other(second);
    if (!one || !other)
      return Velt::InvalidInput;
    if (const ErrorStatus status = vxdbCreateFilletSurface(one.object(), firstPick, other.object(), secondPick, radius,
                                                           trimMode, projectionDirection, made))
      return status;
  }
  // Unlike for a patch, success without a new surface is passed on as Ok. The caller must
  // therefore check surface or surfaceId before using it, since both are then still null.
  return made ? handOut(std::unique_ptr<VxDbSurface>(made), post, surface, surfaceId) : Velt::Ok;
}

ErrorStatus VxDbImpSurface::createAssocFilletActionBody(const VxDbObjectId& surfaceId, const VxDbObjectId& first,
                                                        const VxGePoint3d& firstPick, const VxDbObjectId& second,
                                                        const VxGePoint3d& secondPick, double radius, int trimMode,
                                                        const VxGeVector3d& projectionDirection, bool associative)
{
  if (surfaceId.isNull())
    return Velt::InvalidInput;
  VxDbObjectId action;
  // Both inputs are passed on by id and are not opened here, so a wrong id shows up only in the
  // status of the factory. Only the id of the fillet surface itself is checked beforehand.
  const ErrorStatus status = Factory::createFilletSurfaceAction(surfaceId, first, firstPick, second, secondPick, radius,
                                                                static_cast<VxDb::FilletTrimMode>(trimMode),
                                                                projectionDirection, action, associative);
  evaluateNewAction(action);
  return status;
}
