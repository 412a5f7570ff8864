#include "wireBodies.h"

#include "angles.h"
#include "dbFaces.h"
#include "dbImpPolyline.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "entityConversion.h"
#include "kelEntities.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "kernel/kernelCall.h"

#include <algorithm>

using Velt::ErrorStatus;
using VxModeler::Topo::VxKelEdge;

namespace {

constexpr double kShortestLength = 1e-7, kSmallestParam = 1e-7;

bool isInfinite(const VxDbEntity* entity)
{
  return VxDbRay::cast(entity) || VxDbXline::cast(entity);
}

bool becomesWire(const VxDbEntity* entity)
{
  return VxDbCurve::cast(entity) || VxDbTrace::cast(entity) || VxDbSolid::cast(entity) || VxDbFace::cast(entity);
}

double lengthOf(const VxDbCurve* curve)
{
  double end = 0, length = 0;
  return curve->getEndParam(end) || curve->getDistAtParam(end, length) ? 0 : length;
}

// Checks a circle or arc. An arc counts as closed if the gap between its ends is shorter than kShortestLength. Degenerate if the
// radius or the arc is too small.
ErrorStatus checkCircle(double radius, double length, bool& closed)
{
  const double whole = kFullTurn * radius;
  closed = closed || whole - length <= kShortestLength;
  return radius < kShortestLength || length / radius < kSmallestParam ? Velt::Degenerate : Velt::Ok;
}

void takePlane(const VxDbCurve* curve, WireShape& shape)
{
  VxGePlane plane;
  if (curve->getPlane(plane, shape.planarity) || shape.planarity != VxDb::kPlanar)
    return;
  shape.normal = plane.normal();
  if (const VxDb3dPolyline* const polyline = VxDb3dPolyline::cast(curve))
    VxGeUtil::computePolygonNormal(polyline->impPolyline()->vertices(), shape.normal);
}

ErrorStatus describeCurve(const VxDbCurve* curve, WireShape& shape)
{
  shape.closed = curve->isClosed();
  double first = 0, last = 0;
  curve->getStartParam(first);
  curve->getEndParam(last);
  if (!shape.closed && std::abs(last - first) < kSmallestParam)
    return Velt::Degenerate;
  ErrorStatus status = Velt::Ok;
  if (const VxDbArc* const arc = VxDbArc::cast(curve))
    status = checkCircle(arc->radius(), lengthOf(curve), shape.closed);
  else if (const VxDbCircle* const circle = VxDbCircle::cast(curve))
    status = checkCircle(circle->radius(), lengthOf(curve), shape.closed);
  if (status)
    return status;
  curve->getStartPoint(shape.start);
  if (!shape.closed)
  {
    curve->getEndPoint(shape.end);
    shape.closed = shape.start.distanceTo(shape.end) <= VxModeler::Query::resabs();
  }
  if (shape.closed)
    shape.end = shape.start;
  takePlane(curve, shape);
  return shape.closed && shape.planarity == VxDb::kLinear ? Velt::Degenerate : Velt::Ok;
}

// Describes the segment to which a ray or construction line has been cut by the extents of its drawing.
void describeSegment(const BODY* wire, WireShape& shape)
{
  const VxKelEdge edge(VxModeler::KelUtils::edgeFromEntity(wire));
  shape.start = edge.getStartPoint();
  shape.end = edge.getEndPoint();
  shape.planarity = VxDb::kLinear;
}

template<class Solid>
void describeSolid(const Solid* solid, WireShape& shape)
{
  solid->getPointAt(0, shape.start);
  shape.end = shape.start;
  shape.closed = true;
  shape.planarity = VxDb::kPlanar;
  shape.normal = solid->normal();
}

// False for a face with fewer than three corners.
bool describeFace(const VxDbFace* face, WireShape& shape)
{
  VxGePoint3dArray corners;
  for (int i = 0; i < 4; ++i)
  {
    VxGePoint3d corner;
    face->getVertexAt(i, corner);
    if (!corners.contains(corner))
      corners.append(corner);
  }
  if (corners.length() < 3)
    return false;
  shape.start = shape.end = corners.first();
  shape.closed = true;
  shape.planarity = planarityOfPoints(corners, shape.normal);
  if (shape.planarity == VxDb::kPlanar)
    VxGeUtil::computePolygonNormal(corners, shape.normal);
  return true;
}

bool matches(const VxGePoint3d& a, const VxGePoint3d& b)
{
  constexpr double kCoarse = 0.005;
  if (!hostServicesGlobals()->coarseEndMatch)
    return fuzzeqpt(a, b);
  return std::abs(a.x - b.x) < kCoarse && std::abs(a.y - b.y) < kCoarse && std::abs(a.z - b.z) < kCoarse;
}

bool isEndOf(const VxKelEdge& edge, const VxGePoint3d& point, double near)
{
  const VxGePoint3d ends[] = {edge.getStartPoint(), edge.getEndPoint()};
  return std::any_of(std::begin(ends), std::end(ends),
                     [&](const VxGePoint3d& end) { return matches(end, point) || end.distanceTo(point) <= near; });
}

// True if the edges have a common end and still coincide halfway between it and `point`. This happens if they leave the end at a
// small angle or are tangent there: the kernel then reports an intersection some distance beyond the end, which is no crossing.
bool coincideFromEndTo(const VxGePoint3d& point, const VxKelEdge& one, const VxKelEdge& other, double near)
{
  for (const VxGePoint3d& end : {one.getStartPoint(), one.getEndPoint()})
  {
    VxGePoint3d between, across;
    double distance = 0;
    if (isEndOf(other, end, near) && one.distance(end + (point - end) / 2, distance, between) &&
        other.distance(between, distance, across) && distance <= near)
      return true;
  }
  return false;
}

// True if both edges pass through the point. In a small drawing, edges that only pass near each other can be closer than the
// tolerance with which intersections are searched, but the kernel still tells them apart.
bool meetAt(const VxGePoint3d& point, const VxKelEdge& one, const VxKelEdge& other)
{
  constexpr double kOnePoint = 1e-7;   // up to this distance, points are equal to the kernel
  double gap = 0, otherGap = 0;
  VxGePoint3d foot;
  return !one.distance(point, gap, foot) || !other.distance(point, otherGap, foot) ||
         std::max(gap, otherGap) <= kOnePoint;
}

// Returns the extents of the edges. Outlines can have thousands of edges, and with these testEdges can skip the pairs that are far
// apart.
std::vector<VxDbExtents> boxesOf(const std::vector<VxKelEdge>& edges)
{
  std::vector<VxDbExtents> boxes;
  for (const VxKelEdge& edge : edges)
  {
    VxDbEntity* curve = nullptr;
    VxModeler::KelUtils::kelToDbEntity(edge.entity(), curve);
    VxDbExtents& box = boxes.emplace_back();
    if (!curve || curve->getGeomExtents(box))
      box.set({-INFINITY, -INFINITY, -INFINITY}, {INFINITY, INFINITY, INFINITY});
    delete curve;
  }
  return boxes;
}

bool areApart(const VxDbExtents& one, const VxDbExtents& other)
{
  constexpr double kGap = 1e-5;   // the kernel reports intersections of edges up to this distance
  for (int axis = 0; axis < 3; ++axis)
    if (one.minPoint()[axis] > other.maxPoint()[axis] + kGap || other.minPoint()[axis] > one.maxPoint()[axis] + kGap)
      return true;
  return false;
}

// Looks for edges that meet elsewhere than at their ends, and for ends at which more than two edges meet.
LoopErrorStatus testEdges(const std::vector<VxKelEdge>& edges)
{
  constexpr int kNeighbours = 2;
  // Largest gap between joined edges, relative to their length: the kernel joins edges with small gaps, and these grow if the wire
  // is enlarged later.
  constexpr double kFit = 2e-6;
  double near = 5 * VxModeler::Query::resabs();
  for (const VxKelEdge& edge : edges)
  {
    const VxGePoint3d middle = edge.getMidPoint();
    near = std::max(near, kFit * (middle.distanceTo(edge.getStartPoint()) + middle.distanceTo(edge.getEndPoint())));
  }
  const std::vector<VxDbExtents> boxes = boxesOf(edges);
  for (size_t i = 0; i < edges.size(); ++i)
  {
    int touches = 0;
    for (size_t j = i + 1; j < edges.size(); ++j)
    {
      if (areApart(boxes[i], boxes[j]))
        continue;
      CurveIntxnPtList common;
      VxModeler::Geom::intersectEdgeEdge(*edges[i].entity(), *edges[j].entity(), common, VxModeler::Query::resabs());
      if (common.count() > 2)
        return LoopErrorStatus::crossing;
      for (int k = 0; k < common.count(); ++k)
      {
        const VxGePoint3d point(common.point(k).x, common.point(k).y, common.point(k).z);
        if ((!isEndOf(edges[i], point, near) || !isEndOf(edges[j], point, near)) && meetAt(point, edges[i], edges[j]) &&
            !coincideFromEndTo(point, edges[i], edges[j], near))
          return LoopErrorStatus::crossing;
      }
      // Edges that leave a common end at a small angle can have several intersections near it. Count no more than there are common
      // ends.
      const int ends =
        isEndOf(edges[j], edges[i].getStartPoint(), near) + isEndOf(edges[j], edges[i].getEndPoint(), near);
      touches += std::min(static_cast<int>(common.count()), ends);
    }
    if (touches > kNeighbours)
      return LoopErrorStatus::branching;
  }
  return LoopErrorStatus::none;
}

// True if two edges with the same ends coincide.
bool lieOnEachOther(const VxKelEdge& one, const VxKelEdge& other)
{
  const VxGePoint3d middle = one.getMidPoint();
  VxGePoint3d foot;
  double t = 0, first = 0, last = 0;
  return other.getPerpPoint(middle, foot, t) && foot.distanceTo(middle) <= kShortestLength &&
         other.getParamRange(first, last) && VxGeInterval(first, last).contains(t);
}

}   // namespace

ErrorStatus entityToWireBody(const VxDbEntity* entity, KelOwner<BODY>& wire, WireShape& shape)
{
  shape = WireShape();
  const VxDbCurve* const curve = isInfinite(entity) ? nullptr : VxDbCurve::cast(entity);
  if (!becomesWire(entity) || (curve && lengthOf(curve) <= kShortestLength))
    return Velt::Ok;
  KelOwner<BODY> made(static_cast<BODY*>(vxdbEntity2KelEntity(entity)));
  if (!made)
    return Velt::Ok;
  WireShape found;
  if (curve)
  {
    if (const ErrorStatus status = describeCurve(curve, found))
      return status;
  }
  else if (const VxDbFace* const face = VxDbFace::cast(entity))
  {
    if (!describeFace(face, found))
      return Velt::Ok;
  }
  else if (const VxDbSolid* const solid = VxDbSolid::cast(entity))
    describeSolid(solid, found);
  else if (const VxDbTrace* const trace = VxDbTrace::cast(entity))
    describeSolid(trace, found);
  else
    describeSegment(made.get(), found);
  shape = found;
  wire = std::move(made);
  return Velt::Ok;
}

ErrorStatus currentEntityToWireBody(BODY*& wire, double* startPoint, double* endPoint, bool& closed,
                                    VxDb::Planarity& planarity, double* normal, const VxDbEntity* entity)
{
  wire = nullptr;
  WireShape shape;
  KelOwner<BODY> made;
  ErrorStatus status = Velt::Ok;
  if (entity)
    status = entityToWireBody(entity, made, shape);
  else if (const VxDbObjectId current = hostServicesGlobals()->currentEntity; current.isNull())
    status = Velt::InvalidInput;
  else
  {
    const VxDbObjectOpenGuard opened(current, VxDb::kForRead, VxDbEntity::desc());
    status = opened.status() ? opened.status() : entityToWireBody(VxDbEntity::cast(opened.object()), made, shape);
  }
  const auto copy = [](const auto& from, double* to) {
    for (int i = 0; i < 3; ++i)
      to[i] = from[i];
  };
  copy(shape.start, startPoint);
  copy(shape.end, endPoint);
  copy(shape.normal, normal);
  closed = shape.closed;
  planarity = shape.planarity;
  wire = made.release();
  return status;
}

ErrorStatus wireSelfIntersects(BODY* wire, LoopErrorStatus& error)
{
  error = callKernel([wire] {
    const std::vector<VxKelEdge> edges = VxModeler::Topo::VxKelBody(wire).getEdges(true);
    const LoopErrorStatus found = testEdges(edges);
    const bool isPair = found == LoopErrorStatus::none && edges.size() == 2;
    return isPair && lieOnEachOther(edges[0], edges[1]) ? LoopErrorStatus::overlapping : found;
  });
  return Velt::Ok;
}

ErrorStatus scanLWPline(VxDbPolyline& polyline, int& count, VxArray<VxGePoint3d>& points, VxArray<double>& bulges,
                        VxDb::Planarity& planarity, bool mergeDuplicates)
{
  constexpr double kSmallestBulge = 1e-6;
  planarity = VxDb::kLinear;
  count = 0;
  const VxGeVector3d normal = polyline.normal();
  const int last = polyline.numVerts() - (polyline.isClosed() && polyline.numVerts() > 0 ? 0 : 1);
  for (int i = 0; i <= last; ++i)
  {
    const int vertex = i < polyline.numVerts() ? i : 0;
    VxGePoint3d point;
    double bulge = 0;
    polyline.getPointAt(vertex, point);
    polyline.getBulgeAt(vertex, bulge);
    point = wcs2ecs(point, normal);
    if (mergeDuplicates && count > 0 && fuzzeqpt(point, points.last()))
    {
      points.removeAt(points.length() - 1);
      bulges.removeAt(bulges.length() - 1);
      --count;
    }
    const bool isArc = i < last && std::abs(bulge) >= kSmallestBulge;
    points.append(point);
    bulges.append(isArc ? bulge : 0);
    if (isArc)
      planarity = VxDb::kPlanar;
    ++count;
  }
  for (int i = 0; i + 2 < count && planarity == VxDb::kLinear; ++i)
  {
    VxGePoint3dArray three;
    VxGeVector3d unused;
    for (int k = 0; k < 3; ++k)
      three.append(points[points.length() - count + i + k]);
    planarity = planarityOfPoints(three, unused);
  }
  return Velt::Ok;
}
