/*
 * Turns the face under the cursor into a plane whose x axis follows the nearest edge. Both
 * candidatePlanes methods intersect the line of sight with the plane of the face, measure the
 * face, and then have its edges passed to a ClosestEdge, which keeps the nearest one and builds
 * the plane from it. Solids take their edges from the kernel body, meshes from the points of the
 * smooth mesh. Without a current viewport there is no result, because the direction of the axis is
 * chosen on the screen.
 */
#include "dynamicUcs.h"

#include "body/dbImpModelerGeometry.h"
#include "bodyKinds.h"
#include "geEntities.h"
#include "giViewport.h"
#include "grips/gripView.h"
#include "hostHelpers.h"
#include "kelTopo.h"
#include "mesh/dbImpSubDMesh.h"
#include "region/dbRegion.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDb3dSolidDynamicUCSPE)
QUARNET_DEFINE_CLASS(VxDbEntityDynamicUCSPE)

namespace {

// Null if the host offers no internal services. Both users give up in that case.
const VxGiViewport* currentView()
{
  return hostInternalServices() ? hostInternalServices()->vxGetDocsCurVP(hostServicesGlobals()) : nullptr;
}

// Finds the edge that is nearest to the cursor. If several edges meet in the nearest point, takes the first of them.
class ClosestEdge
{
public:
  ClosestEdge(const VxGiViewport& view, const VxGePoint3d& cursor, const VxGeVector3d& normal)
    : m_view(view), m_cursor(cursor), m_normal(normal)
  {}

  void offer(const VxGePoint3d& nearest, const VxGePoint3d& start, const VxGePoint3d& end,
             const VxGeVector3d& startDirection)
  {
    // A later edge must be nearer by more than this to replace the one that was found. After a
    // distance of 2.0, an edge at 1.99999995 is ignored and one at 1.9999 is taken, so rounding
    // does not decide between edges that meet in the nearest point.
    constexpr double kRounding = 1e-7;
    const double distance = nearest.distanceTo(m_cursor);
    // An edge without a direction cannot give an x axis, so it is passed over however near it is.
    if (startDirection.isZeroLength() || (m_isFound && distance > m_distance - kRounding))
      return;
    m_isFound = true;
    m_distance = distance;
    m_start = start;
    m_end = end;
    m_direction = startDirection.normal();
  }

  // Returns the plane of the face with its x axis along the edge, to the right on the screen. If the edge is vertical
  // on the screen and runs downwards, the x axis is perpendicular to it.
  bool getPlane(VxGePlane& plane, double& distance) const
  {
    if (!m_isFound)
      return false;
    constexpr double kUpright = 1e-6;
    const VxGePoint3d start = worldToViewportPoint(m_view, m_start), end = worldToViewportPoint(m_view, m_end);
    VxGeVector3d x = m_direction;
    // If the edge runs from x = 5 to x = 2 on the screen, its direction is reversed. An upright
    // edge that runs upwards keeps its direction. For one that runs downwards, with direction (0,
    // -1, 0) and normal (0, 0, 1), the cross product gives (1, 0, 0), which points to the right.
    if (std::abs(start.x - end.x) < kUpright ? start.y > end.y : start.x > end.x)
      x = std::abs(start.x - end.x) < kUpright ? m_normal.crossProduct(m_direction) : -m_direction;
    // The y axis is the normal times x, so that x times y gives the normal of the face again. The
    // origin is the start of the edge, whether or not the axis was reversed.
    plane.set(m_start, x, m_normal.crossProduct(x));
    distance = m_distance;
    return true;
  }

private:
  const VxGiViewport& m_view;
  VxGePoint3d m_cursor;
  VxGeVector3d m_normal;
  bool m_isFound = false;
  double m_distance = 0.0;
  VxGePoint3d m_start;
  VxGePoint3d m_end;
  VxGeVector3d m_direction;
};

// Follows the view direction through the point of the view plane, which therefore has to be the
// point under the cursor. The face counts as an unbounded plane here. False if the line does not
// meet it.
bool cursorOn(const VxGePlane& face, const VxGePlane& view, VxGePoint3d& cursor)
{
  return face.intersectWith(VxGeLine3d(view.pointOnPlane(), view.normal()), cursor);
}

// Returns the diagonal of the face's bounding box as width and height.
ErrorStatus getSize(const VxDbEntity& face, double& width, double& height)
{
  VxDbExtents extents;
  const ErrorStatus status = face.getGeomExtents(extents);
  if (!status)
    width = height = extents.minPoint().distanceTo(extents.maxPoint());
  return status;
}

bool planeFromClosestFaceEdge(VxDbEntity& solid, const VxGePoint3d& cursor, const VxDbSubentId& id, VxGePlane& plane,
                              double& distance)
{
  VxDbImpModelerGeometry& imp = *VxDbImpModelerGeometry::getImpModelerGeometry(&solid);
  // Held until the function returns, because the face and edge pointers below belong to the locked
  // body.
  const VxDbKelBodyLockGuard lock(imp);
  const VxModeler::Topo::VxKelFace face(imp.internalSubentPtr(id));
  const VxGiViewport* const view = currentView();
  VxGeVector3d normal;
  if (!view || !face.isPlanar() || !face.getPlanarFaceNormal(normal))
    return false;
  VxArray<EDGE*> edges;
  VxModeler::Query::getAllFaceEdges(reinterpret_cast<const FACE*>(imp.internalSubentPtr(id)), edges, false);
  ClosestEdge closest(*view, cursor, normal);
  for (EDGE* const one : edges)
  {
    const VxModeler::Topo::VxKelEdge edge(one);
    VxGePoint3d nearest;
    double away = 0.0;
    if (edge.distance(cursor, away, nearest))
      closest.offer(nearest, edge.getStartPoint(), edge.getEndPoint(), edge.getStartTangent());
  }
  return closest.getPlane(plane, distance);
}

}   // namespace

ErrorStatus VxDb3dSolidDynamicUCSPE::candidatePlanes(VxArray<VxGePlane>& planes, double& distanceToEdge,
                                                     double& objectWidth, double& objectHeight, VxDbEntity* entity,
                                                     const VxDbSubentId& subent, const VxGePlane& view, int)
{
  if (bodyKindOf(entity) != BodyKind::Solid)
    return Velt::InvalidInput;
  if (subent.type() != VxDb::kFaceSubentType)
    return Velt::WrongSubentType;
  const std::unique_ptr<VxDbEntity> part(entity->subentPtr(VxDbFullSubentPath(entity->objectId(), subent)));
  if (!part)
    return Velt::WrongKind;
  const VxDbRegion* const face = VxDbRegion::cast(part.get());   // a curved face is returned as a surface
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  VxGePoint3d cursor;
  if (!face || face->getPlane(plane, planarity) || !cursorOn(plane, view, cursor))
    return Velt::NotApplicable;
  if (getSize(*face, objectWidth, objectHeight))
    return Velt::InvalidInput;
  // Replaces the plane of the face by the one along the edge. The width and height have already
  // been written if this fails.
  if (!planeFromClosestFaceEdge(*entity, cursor, subent, plane, distanceToEdge))
    return Velt::NotApplicable;
  planes.append(plane);
  return Velt::Ok;
}

ErrorStatus VxDbEntityDynamicUCSPE::candidatePlanes(VxArray<VxGePlane>& planes, double& distanceToEdge,
                                                    double& objectWidth, double& objectHeight, VxDbEntity* entity,
                                                    const VxDbSubentId& subent, const VxGePlane& view, int)
{
  const VxDbSubDMesh* const mesh = VxDbSubDMesh::cast(entity);
  if (!mesh)
    return Velt::NothingToOffer;
  distanceToEdge = 0.0;
  if (subent.type() != VxDb::kFaceSubentType)
    return Velt::WrongSubentType;
  VxGePlane plane;
  if (const ErrorStatus status = mesh->getFacePlane(subent, plane))
    return status;
  const std::unique_ptr<VxDbEntity> face(mesh->subentPtr(VxDbFullSubentPath(mesh->objectId(), subent)));
  if (!face)
    return Velt::InvalidInput;
  if (const ErrorStatus status = getSize(*face, objectWidth, objectHeight))
    return status;
  VxGePoint3d cursor;
  // The intersection needs the plane from getFacePlane, and getClosestEdge then overwrites it with
  // the plane along the edge.
  if (!cursorOn(plane, view, cursor) || getClosestEdge(mesh, cursor, subent, plane, distanceToEdge))
    return Velt::NothingToOffer;
  planes.append(plane);
  return Velt::Ok;
}

ErrorStatus getClosestEdge(const VxDbSubDMesh* mesh, const VxGePoint3d& point, const VxDbSubentId& face,
                           VxGePlane& plane, double& distance)
{
  const VxGiViewport* const view = currentView();
  VxArray<VxDbFullSubentPath> edges;
  VxGePlane ofFace;
  if (!mesh || !view)
    return Velt::InvalidInput;
  if (const ErrorStatus status =
        mesh->getAdjacentSubentPath(VxDbFullSubentPath(mesh->objectId(), face), VxDb::kEdgeSubentType, edges))
    return status;
  if (edges.isEmpty())
    return Velt::InvalidInput;
  if (const ErrorStatus status = mesh->getFacePlane(face, ofFace))
    return status;
  ClosestEdge closest(*view, point, ofFace.normal());
  for (const VxDbFullSubentPath& path : edges)
  {
    // On the smooth mesh, an edge is a chain of points. Each piece between two neighbours is
    // offered as an edge of its own, so a chain of four points gives three candidates, and the
    // axis follows the piece next to the cursor. An edge whose chain or positions cannot be read
    // is left out.
    VxArray<int> chain;
    VxGePoint3dArray points;
    const ZqSdSubDMesh& smooth = *mesh->imp()->smoothMesh();
    if (smooth.edgeChain(int(path.subentId().index()), chain) || smooth.positionsOf(chain, points))
      continue;
    for (int i = 1; i < points.length(); ++i)
      closest.offer(VxGeLineSeg3d(points[i - 1], points[i]).closestPointTo(point), points[i - 1], points[i],
                    points[i] - points[i - 1]);
  }
  return closest.getPlane(plane, distance) ? Velt::Ok : Velt::NothingToOffer;
}
