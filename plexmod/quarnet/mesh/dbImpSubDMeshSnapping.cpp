// Snap points and intersections of a mesh, computed on the entities made from its faces, edges and vertices.

#include "dbImpSubDMesh.h"
#include "geEntities.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

// Removes points that adjacent parts have both found. Keeps the first `before` points as they are.
void dropRepeated(VxGePoint3dArray& points, int before)
{
  // Running backwards means that a removal shifts only points that have already been compared, and
  // the earliest of equal points is the one that stays. With `before` = 2 and the points A B C D
  // C, the last C is compared with the first C, found equal and removed, while A and B are not
  // looked at.
  for (int i = points.length() - 1; i > before; --i)
    for (int earlier = before; earlier < i; ++earlier)
      if (points[i].isEqualTo(points[earlier]))
      {
        points.removeAt(i);
        break;
      }
}

bool liesOn(const VxGePoint3d& point, const VxGePoint3dArray& chain)
{
  // A chain of n points has n - 1 segments, so a chain of fewer than two points contains nothing.
  for (int i = 1; i < chain.length(); ++i)
    if (VxGeLineSeg3d(chain[i - 1], chain[i]).isOn(point))
      return true;
  return false;
}

}   // namespace

ErrorStatus VxDbImpSubDMesh::getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick, const VxGePoint3d& last,
                                            const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                            const VxGeMatrix3d& insertion)
{
  constexpr int kServed[] = {1, 2, 3, 5, 8, 9, 10};
  VxDbEntity* part = nullptr;
  // A mode that is not listed, a mesh without a shape or a marker without a part is not an error:
  // the call returns Ok and adds no points.
  if (std::find(std::begin(kServed), std::end(kServed), mode) == std::end(kServed) || !hasShape() ||
      getSubentEntity(MeshKey::subentOf(marker), part))
    return Velt::Ok;
  const int before = points.length();
  part->getOsnapPoints(mode, 0, pick, last, view, points, geomIds, insertion);
  dropRepeated(points, before);

  VxArray<int> vertices;
  VxGePoint3dArray chain;
  // The override names an edge, whose course in the smooth mesh is a chain of vertices. Without an
  // override, or if the chain cannot be obtained, the snap points stay unrestricted.
  if (m_osnapOverride.isNull() || m_smoothMesh->edgeChain(int(m_osnapOverride.index()), vertices) ||
      m_smoothMesh->positionsOf(vertices, chain))
    return Velt::Ok;
  for (int i = points.length() - 1; i >= 0; --i)
    if (!liesOn(points[i], chain))
      points.removeAt(i);
  return Velt::Ok;
}

// Intersects the marked part with the other entity, or all faces if the marker is 0.
template<class Intersect>
ErrorStatus VxDbImpSubDMesh::intersectParts(const VxDbEntity* other, Int64 marker, VxGePoint3dArray& points,
                                            Intersect intersect)
{
  if (!hasShape())
    return Velt::NoMeshData;
  if (other == self())
    return Velt::Ok;
  const int before = points.length();
  VxDbEntity* part = nullptr;
  if (marker != 0)
  {
    // A marker whose part cannot be obtained adds no points, and the result is still Ok.
    if (!getSubentEntity(MeshKey::subentOf(marker), part))
      intersect(*part);
  }
  else
    for (int face = 0; face < m_mesh->faceCount(); ++face)
      if (!getSubentEntity(VxDbSubentId(kSdFace, face), part))
        intersect(*part);
  // A curve through an edge that two faces share meets both of them, so its point can be in the
  // array twice until here.
  dropRepeated(points, before);
  return Velt::Ok;
}

ErrorStatus VxDbImpSubDMesh::intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                           Int64 thisMarker, Int64 otherMarker)
{
  // The marker has already selected the part, so the part itself gets 0. The marker of the other
  // entity is passed on unchanged.
  return intersectParts(other, thisMarker, points,
                        [&](VxDbEntity& part) { part.intersectWith(other, type, points, 0, otherMarker); });
}

ErrorStatus VxDbImpSubDMesh::intersectWith(const VxDbEntity* other, VxDb::Intersect type,
                                           const VxGePlane& projectionPlane, VxGePoint3dArray& points, Int64 thisMarker,
                                           Int64 otherMarker)
{
  return intersectParts(other, thisMarker, points, [&](VxDbEntity& part) {
    part.intersectWith(other, type, projectionPlane, points, 0, otherMarker);
  });
}
