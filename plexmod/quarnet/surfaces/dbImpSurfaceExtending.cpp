// Surfaces extended beyond their edges.

#include "dbImpSurface.h"

#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assocGeomRef.h"
#include "kelDraw.h"
#include "kelSurf.h"

using Velt::ErrorStatus;

namespace {

// True if the extension becomes a surface of its own. The kernel interprets the other options.
bool isApart(int option)
{
  // The sign test matters: a negative number has its high bits set, and -1 has all of them, so the
  // mask alone would take -1 for a request for a new surface.
  return option > 0 && (option & VxDbSurface::kNewSurface);
}

// Returns the edges of a body to which the paths lead. With an owner, ignores paths to other entities.
VxArray<EDGE*> edgesOf(const BODY* body, const VxArray<VxDbFullSubentPath>& paths, const VxDbObjectId& owner)
{
  const VxModeler::BodySubentIds parts(body);
  VxArray<EDGE*> edges;
  for (const VxDbFullSubentPath& path : paths)
  {
    if (path.subentId().type() != VxDb::kEdgeSubentType || (!owner.isNull() && path.leafId() != owner))
      continue;
    // An edge id that the body does not know is skipped without an error, so the result can be
    // shorter than the paths, or empty.
    if (ENTITY* const edge = parts.kelSubentPtr(path.subentId()))
      edges.append(static_cast<EDGE*>(edge));
  }
  return edges;
}

// Extends the body itself, or returns the extension as a body of its own and leaves `body` as it is.
ErrorStatus extend(BODY* body, const VxArray<EDGE*>& edges, int option, double distance, KelOwner<BODY>& extension)
{
  // Keeps the kernel in step with isApart. For -1, isApart is false although the bit is set, so
  // the bit is cleared here and the body itself is extended.
  const unsigned passedOn = isApart(option) ? unsigned(option) : unsigned(option) & ~unsigned(VxDbSurface::kNewSurface);
  return VxModeler::VxApp::extendSurface(body, edges, distance, passedOn, inOut(extension));
}

}   // namespace

ErrorStatus VxDbImpSurface::extendEdges(const VxArray<VxDbFullSubentPath>& edges, double distance, int option,
                                        VxDbSurface*& newSurface)
{
  newSurface = nullptr;
  if (edges.isEmpty())
    return Velt::InvalidInput;
  KelOwner<BODY> extension;
  // The edges are looked up inside the callback, since they must belong to the very body that
  // changeBody hands over. On this route newSurface stays null, also on success.
  if (!isApart(option))
    return finishManualEdit(changeBody([&](BODY*& body) {
      return body ? extend(body, edgesOf(body, edges, objectId()), option, distance, extension) : Velt::InvalidInput;
    }));
  const VxDbKelBodyLockGuard lock(*this);
  // The const_cast is tolerable because on this route the kernel leaves the body as it is and puts
  // the extension into a body of its own. That is why a read lock is enough and changeBody is not
  // used.
  BODY* const body = const_cast<BODY*>(lock.body());
  if (!body)
    return Velt::InvalidInput;
  if (const ErrorStatus status = extend(body, edgesOf(body, edges, objectId()), option, distance, extension))
    return status;
  newSurface = extension ? plainSurfaceOf(std::move(extension)).release() : nullptr;
  return newSurface ? Velt::Ok : Velt::KernelFailure;
}

ErrorStatus VxDbImpSurface::extendEdgesAssociative(const VxDbObjectId& surface,
                                                   const VxArray<VxDbFullSubentPath>& edges, int option,
                                                   double distance, VxDbObjectId& action)
{
  action.setNull();
  if (edges.isEmpty())
    return Velt::InvalidInput;
  // Nothing is extended here directly. The edges become references that the new action keeps, and
  // the surface is named by its id, not taken from this object.
  VxArray<VxDbEdgeRef> references;
  for (const VxDbFullSubentPath& edge : edges)
    references.append(VxDbEdgeRef(edge));
  return VxDbAssocSurfaceActionFactory::createExtendSurfaceAction(surface, references, distance, option, action, true);
}

ErrorStatus VxDbImpSurface::extendedBodyCopy(const VxArray<VxDbFullSubentPath>& edges, int option, double distance,
                                             KelOwner<BODY>& body)
{
  body.reset();
  KelOwner<BODY> copy = copyBody(), extension;
  if (!copy)
    return Velt::KernelFailure;
  if (const ErrorStatus status =
        extend(copy.get(), edgesOf(copy.get(), edges, objectId()), option, distance, extension))
    return status;
  // Returns the whole copied body after the extension. A separate extension, if the option asks
  // for one, is dropped on return, and the copy then has its old shape.
  body = std::move(copy);
  return Velt::Ok;
}

ErrorStatus VxDbImpSurface::extensionBody(const VxArray<VxDbFullSubentPath>& edges, int option, double distance,
                                          KelOwner<BODY>& body)
{
  body.reset();
  const KelOwner<BODY> copy = copyBody();
  // The null owner turns off the check of the path's entity, so edge ids are looked up in this
  // copy whatever entity the paths lead to. Without kNewSurface the extension goes into the copy,
  // which is discarded, and body stays null.
  return copy ? extend(copy.get(), edgesOf(copy.get(), edges, VxDbObjectId()), option, distance, body)
              : Velt::KernelFailure;
}

ErrorStatus VxDbImpSurface::createExtendedSurface(const VxArray<VxDbFullSubentPath>& edges, int option, double distance,
                                                  VxDbSurface*& newSurface)
{
  newSurface = nullptr;
  KelOwner<BODY> extension;
  if (const ErrorStatus status = extensionBody(edges, option, distance, extension))
    return status;
  // Success without a separate body means there is nothing to wrap, as happens when the option
  // lacks kNewSurface.
  if (!extension)
    return Velt::KernelFailure;
  newSurface = plainSurfaceOf(std::move(extension)).release();
  return Velt::Ok;
}
