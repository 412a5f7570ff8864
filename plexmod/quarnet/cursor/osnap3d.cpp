/*
 * Finds the points for the 3D object snap modes. The entry point at the end looks up the mode in
 * kModes, picks the function for bodies, curves or meshes, and hands it a Request. The functions
 * for bodies and meshes send a ray through the cursor to find a face, while those for curves work
 * on the whole curve. If the function fails or there is none, the entity is asked for the ordinary
 * object snap of that row, if it has one. Success without a point does not lead there.
 */
#include "osnap3d.h"

#include "body/dbImpModelerGeometry.h"
#include "bodyKinds.h"
#include "dbConvert.h"
#include "dbFaces.h"
#include "dbSpline.h"
#include "geUtil.h"
#include "grips/gripView.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "mesh/dbImpSubDMesh.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

struct Request
{
  VxDbEntity& entity;
  // Belongs to the entity and is used only while the entry point holds its lock.
  const BODY* body;   // null for curves and meshes
  VxGePoint3d pick;
  // The perpendicular modes drop their line from this point.
  VxGePoint3d last;
  // The third row is taken as the direction towards the viewer.
  VxGeMatrix3d view;
};

// --- the face under the cursor

struct Ray
{
  VxGePoint3d start;
  VxGeVector3d direction;
};

// Returns the ray under the cursor. In a perspective view it starts at the eye, otherwise in front of the entity.
Ray rayThrough(const Request& request)
{
  if (const std::optional<VxGePoint3d> eye = eyeOfPerspective())
    return {*eye, (request.pick - *eye).normal()};
  const VxGeVector3d toViewer(request.view(2, 0), request.view(2, 1), request.view(2, 2));
  VxDbExtents extents;
  // Far enough to start in front of the whole box. If its minimum is 3 away from the pick point
  // and its diagonal is 5, the ray starts 3 + 2 * 5 = 13 ahead, while no point of the box is more
  // than 8 away. Without extents the ray starts at the pick point itself.
  double ahead = 0.0;
  if (!request.entity.getGeomExtents(extents))
    ahead = extents.minPoint().distanceTo(request.pick) + 2.0 * extents.minPoint().distanceTo(extents.maxPoint());
  return {request.pick + toViewer * ahead, -toViewer};
}

struct Hit
{
  // Stays null if the ray met something, but no face.
  FACE* face = nullptr;
  VxGePoint3d point;
};

// Finds the nearest face that the ray meets; there is none if it only meets edges. NotApplicable if it meets nothing.
ErrorStatus castRay(const BODY* body, const Ray& ray, Hit& hit)
{
  constexpr double kRadius = 0.001;
  std::vector<ENTITY*> met;
  std::vector<double> params;
  if (VxModeler::Analyze::entityRayTest(ray.start, ray.direction, kRadius, reinterpret_cast<const ENTITY*>(body), met,
                                        params) ||
      met.empty())
    return Velt::NotApplicable;
  // The parameters are measured along the ray from its start. With an edge at 4 and faces at 9 and
  // 6, the edge is skipped and the face at 6 is returned.
  double nearest = INFINITY;
  for (size_t i = 0; i < met.size(); ++i)
    if (params[i] < nearest && VxModeler::Query::isEntityFace(met[i]))
    {
      nearest = params[i];
      hit = {reinterpret_cast<FACE*>(met[i]), ray.start + ray.direction * params[i]};
    }
  return Velt::Ok;
}

// Appends nothing if there are no candidates, as min_element would then return an end iterator
// that must not be read.
void appendNearest(const VxGePoint3dArray& candidates, const VxGePoint3d& to, VxGePoint3dArray& points)
{
  const auto nearer = [&](const VxGePoint3d& a, const VxGePoint3d& b) { return a.distanceTo(to) < b.distanceTo(to); };
  if (!candidates.isEmpty())
    points.append(*std::min_element(candidates.begin(), candidates.end(), nearer));
}

// Appends the point of the face that is nearest to where the ray meets it. `query` returns the points from which to
// choose.
template<class Query>
ErrorStatus nearestOfFace(const Request& request, VxGePoint3dArray& points, Query query)
{
  Hit hit;
  VxGePoint3dArray candidates;
  ErrorStatus status = castRay(request.body, rayThrough(request), hit);
  // If the ray meets only edges, the query is not run and the result is Ok without a point, so the
  // ordinary snap is not tried either.
  if (!status && hit.face)
    status = query(hit.face, candidates);
  if (!status)
    appendNearest(candidates, hit.point, points);
  return status;
}

ErrorStatus controlPointOfFace(const Request& request, VxGePoint3dArray& points)
{
  return nearestOfFace(request, points, [](const FACE* face, VxGePoint3dArray& found) {
    return VxModeler::VxApp::getSurfaceControlPoints(face, found);
  });
}

ErrorStatus knotPointOfFace(const Request& request, VxGePoint3dArray& points)
{
  return nearestOfFace(request, points, [](const FACE* face, VxGePoint3dArray& found) {
    return VxModeler::VxApp::getNURBSKnotPoints(face, found);
  });
}

ErrorStatus centerOfFace(const Request& request, VxGePoint3dArray& points)
{
  // A failure to compute the centroid is returned, which makes the caller turn to the ordinary
  // snap.
  Hit hit;
  if (const ErrorStatus status = castRay(request.body, rayThrough(request), hit))
    return status;
  VxGePoint3d center;
  const ErrorStatus status =
    hit.face ? VxModeler::VxApp::getCentroid(reinterpret_cast<const ENTITY*>(hit.face), center) : Velt::Ok;
  if (hit.face && !status)
    points.append(center);
  return status;
}

// The ray under the cursor only selects the face and its normal. The foot comes from a second ray,
// which starts at the last point and runs along that normal. A curved face gives NotApplicable, so
// that the ordinary snap takes over.
ErrorStatus footOnFace(const Request& request, VxGePoint3dArray& points)
{
  Hit hit;
  if (const ErrorStatus status = castRay(request.body, rayThrough(request), hit))
    return status;
  if (!hit.face)
    return Velt::Ok;
  const VxModeler::Topo::VxKelFace face(hit.face);
  VxGeVector3d normal;
  if (!face.isPlanar())
    return Velt::NotApplicable;
  if (!face.getPlanarFaceNormal(normal))
    return Velt::Ok;
  Hit foot;
  // The last point can be on either side of the face. The opposite direction is tried only if the
  // first ray meets nothing at all.
  if (castRay(request.body, {request.last, -normal}, foot))
    castRay(request.body, {request.last, normal}, foot);
  if (foot.face)
    points.append(foot.point);
  return Velt::Ok;
}

ErrorStatus pointOnFace(const Request& request, VxGePoint3dArray& points)
{
  Hit hit;
  const ErrorStatus status = castRay(request.body, rayThrough(request), hit);
  if (hit.face)
    points.append(hit.point);
  return status;
}

// --- curves. Straight 3D polylines have corners, but neither control points nor knots.

ErrorStatus splineOf(const Request& request, VxGeNurbCurve3d& spline)
{
  const VxDb3dPolyline* const polyline = VxDb3dPolyline::cast(&request.entity);
  if (polyline && polyline->polyType() == VxDb::kSimplePoly)
    return Velt::NothingToOffer;
  VxGeCurve3d* curve = nullptr;
  const ErrorStatus status = vxdbConvertVxDbCurveToGelibCurve(static_cast<VxDbCurve*>(&request.entity), curve);
  // Takes over the converted curve before the status is tested, so that it is deleted in either
  // case.
  const std::unique_ptr<VxGeCurve3d> owner(curve);
  if (!status)
    spline = VxGeNurbCurve3d(*curve);
  return status;
}

ErrorStatus controlPoints(const Request& request, VxGePoint3dArray& points)
{
  VxGeNurbCurve3d spline;
  if (const ErrorStatus status = splineOf(request, spline))
    return status;
  for (int i = 0; i < spline.numControlPoints(); ++i)
    points.append(spline.controlPointAt(i));
  return Velt::Ok;
}

ErrorStatus knotPoints(const Request& request, VxGePoint3dArray& points)
{
  VxGeNurbCurve3d spline;
  if (const ErrorStatus status = splineOf(request, spline))
    return status;
  // The curve is evaluated at the bounds of its spans, so these points lie on it, which control
  // points need not do.
  VxArray<double> bounds;
  spline.getSpans(bounds);
  for (const double knot : bounds)
    points.append(spline.evalPoint(knot));
  return Velt::Ok;
}

ErrorStatus centerOfPolyline(const Request& request, VxGePoint3dArray& points)
{
  const VxDb3dPolyline* const polyline = VxDb3dPolyline::cast(&request.entity);
  VxGePoint3dArray vertices;
  if (polyline)
    for (const auto vertex = polyline->vertexIterator(); !vertex->done(); vertex->step())
      vertices.append(static_cast<VxDb3dPolylineVertex*>(vertex->entity())->position());
  // A spline arrives here with no vertices, since only polylines are read above, and is left to
  // the ordinary snap.
  if (vertices.length() < 2)
    return Velt::NothingToOffer;
  points.append(VxGeUtil::centroidOf(vertices));
  return Velt::Ok;
}

// --- meshes

struct MeshFace
{
  VxGePoint3d hit;
  VxGePoint3dArray vertices;   // vertices of all smooth faces into which the face is divided
  VxGePoint3dArray corners;    // vertices of the first of these smooth faces
};

ErrorStatus pickMeshFace(const Request& request, MeshFace& face)
{
  VxDbImpSubDMesh& mesh = *static_cast<VxDbSubDMesh&>(request.entity).imp();
  const Ray ray = rayThrough(request);
  VxArray<VxDbSubentId> faces;
  VxArray<double> params;
  VxGePoint3dArray hits;
  VxDbEntity* part = nullptr;
  if (const ErrorStatus status = mesh.computeRayIntersection(ray.start, ray.direction, faces, params, hits))
    return status;
  // Intersections behind the start of the ray have negative parameters. With -2, 3 and 7 the
  // second one is taken. The list is not sorted here, so its order decides.
  const auto first = std::find_if(params.begin(), params.end(), [](double param) { return param >= 0.0; });
  if (first == params.end())
    return Velt::NotApplicable;
  const int index = int(first - params.begin());
  if (const ErrorStatus status = mesh.getSubentEntity(faces[index], part))
    return status;
  face.hit = hits[index];
  // The iterator must deliver the vertices before the face records, because the records refer to
  // them by number. The loop stops after the first record, when all vertices have been collected.
  for (const auto at = static_cast<VxDbPolyFaceMesh*>(part)->vertexIterator(); !at->done(); at->step())
    if (const auto* const vertex = VxDbPolyFaceMeshVertex::cast(at->entity()))
      face.vertices.append(vertex->position());
    else if (const auto* const record = VxDbFaceRecord::cast(at->entity()))
    {
      Int16 number = 0;
      // Numbers count from 1 and their sign is not part of the index, so -3 means vertices[2]. A
      // zero ends the face early, as in a triangle.
      for (int corner = 0; corner < 4 && !record->getVertexAt(corner, number) && number != 0; ++corner)
        face.corners.append(face.vertices[std::abs(number) - 1]);
      break;
    }
  return Velt::Ok;
}

template<class Point>
ErrorStatus onMesh(const Request& request, VxGePoint3dArray& points, Point point)
{
  MeshFace face;
  const ErrorStatus status = pickMeshFace(request, face);
  if (!status)
    point(face, points);
  return status;
}

ErrorStatus centerOfMeshFace(const Request& request, VxGePoint3dArray& points)
{
  return onMesh(request, points,
                [](const MeshFace& face, VxGePoint3dArray& to) { to.append(VxGeUtil::centroidOf(face.vertices)); });
}

ErrorStatus footOnMeshFace(const Request& request, VxGePoint3dArray& points)
{
  // Projects the last point onto the plane through the first three corners. With a corner at the
  // origin, normal (0, 0, 1) and last point (1, 2, 5), the dot product is 5 and the foot is (1, 2,
  // 0). The foot may lie outside the face.
  return onMesh(request, points, [&](const MeshFace& face, VxGePoint3dArray& to) {
    if (face.corners.length() < 3)
      return;
    const VxGePoint3d& corner = face.corners[0];
    const VxGeVector3d normal = (face.corners[1] - corner).crossProduct(face.corners[2] - corner).normal();
    to.append(request.last - normal * (request.last - corner).dotProduct(normal));
  });
}

ErrorStatus pointOnMesh(const Request& request, VxGePoint3dArray& points)
{
  return onMesh(request, points, [](const MeshFace& face, VxGePoint3dArray& to) { to.append(face.hit); });
}

// --- the modes

using Snap = ErrorStatus (*)(const Request&, VxGePoint3dArray&);

// A null function means that this mode has nothing of its own for that type of entity, so the
// ordinary snap answers. Midpoints are always found that way, whereas knots have no ordinary snap
// to turn to.
const struct Mode
{
  int mode;
  Snap ofBody, ofCurve, ofMesh;
  int ordinary;   // mode of the ordinary object snap that is used instead; 0: none
} kModes[] = {
  {kOsnap3dVertex, controlPointOfFace, controlPoints, nullptr, 1},
  {kOsnap3dMidpoint, nullptr, nullptr, nullptr, 2},
  {kOsnap3dFaceCenter, centerOfFace, centerOfPolyline, centerOfMeshFace, 3},
  {kOsnap3dKnot, knotPointOfFace, knotPoints, nullptr, 0},
  {kOsnap3dPerpendicular, footOnFace, nullptr, footOnMeshFace, 8},
  {kOsnap3dNearestFace, pointOnFace, nullptr, pointOnMesh, 10},
};

}   // namespace

ErrorStatus vxdb3dOsnapCustomGetOsnapInfo(int mode, VxDbEntity* entity, Int64 marker, const VxGePoint3d& pick,
                                          const VxGePoint3d& last, const VxGeMatrix3d& view, VxGePoint3dArray& points,
                                          VxArray<int>& geomIds, const VxArray<VxGeCurve3d*>&, const VxArray<int>&)
{
  const Mode* const row =
    std::find_if(std::begin(kModes), std::end(kModes), [&](const Mode& one) { return one.mode == mode; });
  const BodyKind kind = bodyKindOf(entity);
  const bool isSolidLike = kind != BodyKind::None && kind != BodyKind::Body, isMesh = VxDbSubDMesh::cast(entity),
             isCurve = VxDbSpline::cast(entity) || VxDb3dPolyline::cast(entity);
  // The entity is tested before the mode, so an unsuitable entity gives InvalidInput even if the
  // mode is unknown too.
  if (!isSolidLike && !isMesh && !isCurve)
    return Velt::InvalidInput;
  if (row == std::end(kModes))
    return Velt::NotApplicable;

  // Only solids and the like have a body to lock. The lock must outlive the request, which points
  // into that body, and it is still held during the ordinary snap.
  std::optional<VxDbKelBodyLockGuard> lock;
  if (isSolidLike)
    lock.emplace(*VxDbImpModelerGeometry::getImpModelerGeometry(entity));
  const Request request{*entity, lock ? lock->body() : nullptr, pick, last, view};
  // A solid without a body matches none of the three cases. It has no function then, and goes on
  // to the ordinary snap.
  const Snap snap = request.body ? row->ofBody : isMesh ? row->ofMesh : isCurve ? row->ofCurve : nullptr;
  const ErrorStatus status = snap ? snap(request, points) : Velt::NothingToOffer;
  if (!status || !row->ordinary)
    return status;
  // The functions above append points only when they succeed, so none of theirs are mixed with the
  // ordinary ones.
  return entity->getOsnapPoints(row->ordinary, marker, pick, last, view, points, geomIds);
}
