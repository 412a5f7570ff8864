// dbImpRegion.h
//
// Implementation of VxDbRegion. A region is one sheet whose faces lie in one plane and bound no volume. An empty region lies in the
// world's xy plane, and its area and perimeter are 0.
//
// Users pick and snap to the edges of a region, and intersections are those with its edges. Faces and vertices have no markers of
// their own.
#pragma once

#include "body/dbImpModelerGeometry.h"
#include "dbRegion.h"
#include "kelTopo.h"

class CurveIntxnPtList;
struct vxline;

class VxDbImpRegion : public VxDbImpModelerGeometry
{
public:
  explicit VxDbImpRegion(VxDbEntity* self);

  Velt::ErrorStatus setKELBody(BODY* body) override;
  // The faces keep the colours and materials that both regions had. The other region is empty afterwards; after a
  // failure both are as they were.
  Velt::ErrorStatus booleanOper(VxDb::BoolOperType operation, VxDbRegion* other);

  // --- place

  Velt::ErrorStatus getPlane(VxGePlane& plane);
  Velt::ErrorStatus getNormal(VxGeVector3d& normal);
  std::optional<VxGeVector3d> curveNormal() override;
  // Returns false and sets nothing if the region is empty.
  bool getPlane(double origin[3], double normal[3]);
  void coordinateSystem(const double*, double origin[3], double normal[3], double& angle);
  bool isCoplanarWith(VxDbImpRegion* other);
  void getBoundingBox(VxGePoint3d& low, VxGePoint3d& high);
  BODY* copyRegionBody();   // belongs to the caller

  // --- size (dbImpRegionMeasures.cpp)

  Velt::ErrorStatus area(double& area) override;
  Velt::ErrorStatus getPerimeter(double& perimeter);
  // All values refer to the coordinate system of `origin` and the axes, which must lie in the plane of the region.
  Velt::ErrorStatus getAreaProp(const VxGePoint3d& origin, const VxGeVector3d& xAxis, const VxGeVector3d& yAxis,
                                double& perimeter, double& area, VxGePoint2d& centroid, double momInertia[2],
                                double& prodInertia, double prinMoments[2], VxGeVector2d prinAxes[2],
                                double radiiGyration[2], VxGePoint2d& extentsLow, VxGePoint2d& extentsHigh,
                                double& accuracy);
  // Makes a new region from the same outline, with its curves joined exactly. Velt::NotApplicable for a tiny region, for one of
  // several faces and for one with holes.
  Velt::ErrorStatus rebuildFromBoundary(std::unique_ptr<VxDbRegion>& region);

  // --- intersections of the outline (dbImpRegionIntersections.cpp)

  // Intersect the outline with lines, rays, arcs, circles, ellipses, splines and regions; other entities have no intersections.
  // With a projection plane, they return where the two appear to intersect as seen along its normal. If `other` is the region
  // itself, they return its vertices.
  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                  Int64 thisMarker, Int64 otherMarker) override;
  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, const VxGePlane& projectionPlane,
                                  VxGePoint3dArray& points, Int64 thisMarker, Int64 otherMarker) override;
  // Intersects the outline with a line, for the host's own curves. With `clipped`, the line is extended through the whole region.
  // KernelFailure if a normal is given and the region has another one.
  Velt::ErrorStatus intersectWithLine(const vxline& line, CurveIntxnPtList& points, int& count, const double* normal,
                                      bool clipped);

  // --- what the database calls

  Velt::ErrorStatus subClose() override;
  void list() override;
  Velt::ErrorStatus transformSubentPathsBy(const VxArray<VxDbFullSubentPath>& paths,
                                           const VxGeMatrix3d& matrix) override;
  Velt::ErrorStatus getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d& pick, const VxGeMatrix3d& view,
                                             int& count, VxDbFullSubentPath*& paths, int insertCount,
                                             const VxDbObjectId* inserts) override;
  Velt::ErrorStatus getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers) override;

private:
  // Calls a function with the region's body, or does nothing if the region is empty. InvalidInput if the body is no region, as may
  // happen with one from a file.
  template<class Question>
  Velt::ErrorStatus ask(Question question);

  // Intersects the outline with the other entity, as seen along `sight` unless that is null.
  Velt::ErrorStatus meet(const VxDbEntity* other, const VxGeVector3d* sight, bool extendOther, Int64 thisMarker,
                         Int64 otherMarker, CurveIntxnPtList& points);
  ENTITY* partAt(Int64 marker);
  VxArray<EDGE*> edgesAt(Int64 marker);       // all edges if the marker identifies none
  VxGePoint3dArray cornersAt(Int64 marker);   // empty if the marker identifies no edge
};

template<class Question>
Velt::ErrorStatus VxDbImpRegion::ask(Question question)
{
  const VxDbKelBodyLockGuard lock(*this);
  if (!lock.body())
    return Velt::Ok;
  if (!VxModeler::Query::isEntityRegion(lock.body()))
    return Velt::InvalidInput;
  return question(lock.body()) ? Velt::Ok : Velt::KernelFailure;
}
