// Copies faces, edges and vertices as separate entities, and finds the parts of a body that a ray meets.

#include "dbImpModelerGeometry.h"

#include "bodyKinds.h"
#include "entityFromKernel.h"
#include "kelMeasure.h"
#include "kelTopo.h"

using Velt::ErrorStatus;

// Makes a new entity that the caller owns. A missing or degenerate part gives null, since it has
// nothing to be drawn as an entity.
VxDbEntity* VxDbImpModelerGeometry::subentPtr(const VxDbFullSubentPath& path)
{
  const VxDbKelBodyLockGuard lock(*this);
  ENTITY* const part = kelSubentPtr(path.subentId());
  return part && !VxModeler::Query::isDegenerate(part) ? entityOf(part).release() : nullptr;
}

ErrorStatus VxDbImpModelerGeometry::copyFace(const VxDbSubentId& id, VxDbEntity*& entity)
{
  // Set to null first, so that a failure never leaves an old pointer with the caller.
  entity = nullptr;
  const VxDbKelBodyLockGuard lock(*this);
  ENTITY* const part = kelSubentPtr(id);
  if (!part)
    return Velt::InvalidInput;
  entity = entityOf(part, &VxGeVector3d::kZAxis).release();
  return entity ? Velt::Ok : Velt::KernelFailure;
}

// Returns both the face within the body, which the caller must not delete, and a separate entity
// that the caller owns. If the copy fails, `face` is still set.
ErrorStatus VxDbImpModelerGeometry::getFaceAndCopy(const VxDbSubentId& id, FACE*& face, VxDbEntity*& copy)
{
  face = nullptr;
  copy = nullptr;
  ENTITY* const part = id.type() == VxDb::kFaceSubentType ? kelSubentPtr(id) : nullptr;
  if (!part)
    return Velt::InvalidInput;
  face = static_cast<FACE*>(part);
  return copyFace(id, copy) ? Velt::KernelFailure : Velt::Ok;
}

// For callers who need only the curves; the edges they were made from are dropped.
ErrorStatus VxDbImpModelerGeometry::getAllLoopsCurves(VxArray<int>& loopsPerFace, VxArray<int>& edgesPerLoop,
                                                      VxArray<int>& edgesPerFace, VxArray<VxDbEntity*>& curves)
{
  VxArray<EDGE*> edges;
  return collectLoopCurves(loopsPerFace, edgesPerLoop, edgesPerFace, curves, edges);
}

ErrorStatus VxDbImpModelerGeometry::collectLoopCurves(VxArray<int>& loopsPerFace, VxArray<int>& edgesPerLoop,
                                                      VxArray<int>& edgesPerFace, VxArray<VxDbEntity*>& curves,
                                                      VxArray<EDGE*>& edges)
{
  // Only regions and surfaces are broken up into loops. Other kinds are refused before the body is
  // locked.
  const BodyKind kind = bodyKindOf(self());
  if (kind != BodyKind::Region && kind != BodyKind::Surface)
    return Velt::InvalidInput;
  const std::optional<VxGeVector3d> normal = curveNormal();
  const VxDbKelBodyLockGuard lock(*this);
  VxArray<EDGE*> found;
  if (!lock.body() ||
      VxModeler::Query::getAllLoopsEdges(lock.body(), loopsPerFace, edgesPerLoop, edgesPerFace, found) ||
      found.isEmpty())
    return Velt::InvalidInput;
  // Holds the curves until all have succeeded. If the third of four edges fails, the two curves
  // made so far are freed, and `curves` and `edges` are left as they were.
  std::vector<EntityOwner> made;
  for (EDGE* edge : found)
  {
    made.push_back(entityOf(edge, normal ? &*normal : nullptr));
    if (!made.back())
      return Velt::InvalidInput;
  }
  // Curves and edges are appended in the same order, so the new entries of the two lists belong
  // together one by one.
  for (EntityOwner& curve : made)
    curves.append(curve.release());
  for (EDGE* edge : found)
    edges.append(edge);
  return Velt::Ok;
}

ErrorStatus VxDbImpModelerGeometry::rayTest(const VxGePoint3d& base, const VxGeVector3d& direction, double radius,
                                            VxArray<VxDbSubentId>& hits, VxArray<double>& params)
{
  // Lasts to the end, because the parts that are hit are pointers into the body until kelSubentId
  // has turned them into ids.
  const VxDbKelBodyLockGuard lock(*this);
  if (!lock.body())
    return Velt::InvalidInput;
  std::vector<ENTITY*> parts;
  std::vector<double> places;
  if (const ErrorStatus status = VxModeler::Analyze::entityRayTest(base, direction, radius, lock.body(), parts, places))
    return status;
  for (const double place : places)
    params.append(place);
  if (!parts.empty())
    hits.removeAll();
  for (const ENTITY* part : parts)
    hits.append(kelSubentId(part));
  return Velt::Ok;
}
