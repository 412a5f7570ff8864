// geUtil.h
//
// What callers of geometry keep asking for around points and chains of curves, and the small helpers of the host that
// work on plain numbers. `fuzzeqpt` and `fuzzeq` compare more loosely than `gTol`: they are for points and lengths
// that come out of the modelling kernel.
#pragma once

#include "geCurveBase.h"
#include "gePlane.h"

class VxGeCompositeCurve3d;

class VxGeUtil
{
public:
  // The plane of the points. With `bestFit` it is fitted to any points that span one; without, all points must lie on
  // it within the tolerance. Its point is their mean. Its normal points to the side from which the polygon through them
  // runs counter-clockwise; if that does not decide, the last coordinate of the normal that is not zero is positive.
  static bool getPlaneFromPoints(const VxGePoint3dArray& points, double tol, VxGePlane& plane, bool bestFit = false);
  // The unit normal of a polygon, also of one that is not quite flat; false when it encloses no area.
  static bool computePolygonNormal(const VxGePoint3dArray& points, VxGeVector3d& normal);
  static VxGePoint3d centroidOf(const VxGePoint3dArray& points);   // their mean; the origin for none

  // A chain of segments and arcs, moved sideways: to its right when seen against the normal, to its left for a
  // negative distance. Corners are extended or cut so that neighbours meet again; pieces that are not neighbours may
  // cross. The new curves are the caller's, in the order and direction of the chain. False, with nothing added, when
  // the chain is not of segments and arcs in a plane of that normal, or when nothing of it remains.
  static bool offsetChain(const VxGeCompositeCurve3d& chain, const VxGeVector3d& normal, double distance,
                          VxArray<VxGeCurve3d*>& pieces);
};

class VxDbGeUtils
{
public:
  // Appends where the curve meets itself and answers how many points those are.
  static int intersectCurveWithSelf(const VxGeCurve3d* curve, VxGePoint3dArray& points);
};

// The knots around a value: both indices are that of the value itself (the last of equal ones) or of its neighbours.
// Beyond the ends they are those of the end.
void vxgeiGetContainingIntervalIndices(const VxGeKnotVector& knots, double value, int& low, int& high);
void vxgeiGetContainingIntervalIndices(const VxArray<double>& knots, double value, int& low, int& high);
// Returns for each control point the mean of the knots that shape it, which is about the parameter where it has most
// influence.
void vxgeiGetBlossomAverage(const VxGeKnotVector& knots, int degree, VxArray<double>& averages);

namespace VxDb {
enum Planarity {
  kNonPlanar = 0,
  kPlanar = 1,
  kLinear = 2,
};
}   // namespace VxDb

// Points that all coincide count as linear. The normal is written for planar ones alone.
VxDb::Planarity planarityOfPoints(const VxGePoint3dArray& points, VxGeVector3d& normal);

bool fuzzeqpt(const VxGePoint3d& p, const VxGePoint3d& q);   // within the kernel's resolution
bool fuzzeq(double a, double b);                             // relative for large numbers

// A length under a transformation: it keeps its sign, also under a mirroring.
double xformDbl(const VxGeMatrix3d& matrix, double length);

// Between the world and the coordinate system that a drawing gives to flat entities with this normal.
VxGePoint3d wcs2ecs(const VxGePoint3d& point, const VxGeVector3d& normal);
VxGePoint3d ecs2wcs(const VxGePoint3d& point, const VxGeVector3d& normal);

// Whether two normals make the same plane through a point, seen from the same side.
bool sameplane(const double normal1[3], const double point[3], const double normal2[3]);
// Where the line through a point meets a plane (a, b, c, d); false, and the point itself, when it runs along it.
bool lpint(const double point[3], const double direction[3], const double plane[4], double meeting[3]);

struct vxline
{
  VxGePoint3d start;
  VxGePoint3d end;
};

// Cuts the line to a box (low corner, high corner); false when nothing of it is inside. A flat box still has a little
// thickness. Mode 0 takes the line as endless, 1 as a ray from p, 2 as it is.
bool clipLine3D(const double box[6], VxGePoint3d& p, VxGePoint3d& q, int mode);

// Intersection points on their way out of the kernel: plain data, nothing virtual.
class CurveIntxnPtList
{
public:
  struct Point
  {
    double x = 0.0;
    double y = 0.0;
    double z = 0.0;
    double t1 = 0.0;   // parameters and kinds of segment on the two curves
    double t2 = 0.0;
    int kind1 = 0;
    int kind2 = 0;
    bool tangential = false;
  };

  int count() const { return m_points.length(); }
  const Point& point(int i) const { return m_points[i]; }
  void addPoint(double x, double y, double z, double t1, double t2, int kind1, int kind2, bool tangential)
  {
    m_points.append(Point{x, y, z, t1, t2, kind1, kind2, tangential});
  }

private:
  VxArray<Point> m_points;
};
