// The functions of VxDbSurface that create patches and fillets.

#include "assocGeomRef.h"
#include "filletSurfaces.h"
#include "surfaces/dbImpSurface.h"
#include "surfaces/profiles/profileWires.h"

using Velt::ErrorStatus;

namespace {

// The two forms of a patch boundary. After a successful split(), edges[i] and faces[i] belong
// together, and both arrays are empty if curves is filled.
struct PatchPath
{
  VxArray<VxDbObjectId> curves;               // if the boundary consists of whole curves
  VxArray<VxDbFullSubentPath> edges, faces;   // otherwise the edges, each with the face that it bounds
};

// Sorts the parts of the boundary: one with a null subentId() is a whole curve, any other is an
// edge. An empty boundary passes, with all three arrays empty. On failure path may be partly
// filled, so callers must not use it.
ErrorStatus split(const VxDbPathRef& boundary, PatchPath& path)
{
  for (const VxDbEdgeRef& part : boundary.edgeRefs())
  {
    VxArray<VxDbObjectId> ids;
    part.entity().getFullPath(ids);
    if (part.subentId().isNull())
      path.curves.append(part.entity().leafId());
    else
    {
      path.edges.append(VxDbFullSubentPath(ids, part.subentId()));
      if (part.faceSubentity().type() == VxDb::kFaceSubentType)
        path.faces.append(VxDbFullSubentPath(ids, part.faceSubentity()));
    }
  }
  // One edge among whole curves makes the entire boundary invalid, rather than leaving a patch
  // built from only some of its parts.
  if (!path.curves.isEmpty() && !path.edges.isEmpty())
    return Velt::InvalidInput;
  // Default faces are looked up only if no part named a face. If one of four edges names its face,
  // this is skipped, and 1 face against 4 edges fails the test below. An edge without a default
  // face adds nothing, so it fails there too.
  if (path.faces.isEmpty())
    for (const VxDbFullSubentPath& edge : path.edges)
      if (VxDbFullSubentPath face; !vxdbGetDefaultFaceIdPath(edge, face))
        path.faces.append(face);
  return path.faces.length() == path.edges.length() ? Velt::Ok : Velt::InvalidInput;
}

}   // namespace

ErrorStatus VxDbSurface::createPatchSurface(const VxDbPathRef& boundary, const VxArray<VxDbObjectId>& constraintIds,
                                            int continuity, double bulge, VxDbSurface*& surface)
{
  return vxStatusOf([&]() -> ErrorStatus {
    PatchPath path;
    if (const ErrorStatus status = split(boundary, path))
      return status;
    // The result goes through a local pointer, so surface keeps its value on failure. With false
    // the new surface comes back as a pointer, and the id is a dummy.
    VxDbSurface* made = nullptr;
    VxDbObjectId none;
    if (const ErrorStatus status = VxDbImpSurface::createNonAssocPatchSurface(
          path.edges, path.faces, path.curves, constraintIds, continuity, bulge, false, made, none))
      return status;
    surface = made;
    return Velt::Ok;
  });
}

ErrorStatus VxDbSurface::createPatchSurface(const VxDbPathRef& boundary, const VxArray<VxDbObjectId>& constraintIds,
                                            int continuity, double bulge, bool associative, VxDbObjectId& surfaceId)
{
  return vxStatusOf([&]() -> ErrorStatus {
    PatchPath path;
    if (const ErrorStatus status = split(boundary, path))
      return status;
    VxDbSurface* none = nullptr;
    if (const ErrorStatus status = VxDbImpSurface::createNonAssocPatchSurface(
          path.edges, path.faces, path.curves, constraintIds, continuity, bulge, true, none, surfaceId))
      return status;
    // The surface must exist by now, because the action refers to it by its id. An action is
    // requested even if associative is false; the flag is just passed on.
    return VxDbImpSurface::createAssocPatchActionBody(surfaceId, path.edges, path.faces, path.curves, constraintIds,
                                                      continuity, bulge, associative);
  });
}

ErrorStatus VxDbSurface::createFilletSurface(const VxDbObjectId& first, const VxGePoint3d& firstPick,
                                             const VxDbObjectId& second, const VxGePoint3d& secondPick, double radius,
                                             VxDb::FilletTrimMode trimMode, const VxGeVector3d& projectionDirection,
                                             VxDbSurface*& surface)
{
  return vxStatusOf([&]() -> ErrorStatus {
    VxDbObjectId none;
    return VxDbImpSurface::createNonAssocFilletSurface(first, firstPick, second, secondPick, radius, trimMode,
                                                       projectionDirection, false, surface, none);
  });
}

// Unlike the overload above, this one refuses a radius that is not positive and two equal ids, and
// it may leave the trimming to an action.
ErrorStatus VxDbSurface::createFilletSurface(const VxDbObjectId& first, const VxGePoint3d& firstPick,
                                             const VxDbObjectId& second, const VxGePoint3d& secondPick, double radius,
                                             VxDb::FilletTrimMode trimMode, const VxGeVector3d& projectionDirection,
                                             bool associative, VxDbObjectId& surfaceId)
{
  return vxStatusOf([&] {
    return vxdbCreateFilletSurface(first, firstPick, second, secondPick, radius, trimMode, projectionDirection,
                                   associative, surfaceId);
  });
}
