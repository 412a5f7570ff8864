// geUtil.h
//
// Helper functions for points and chains of curves, and small functions of the host that work on plain numbers.
// `fuzzeqpt` compares more loosely than `gTol`: it is for points that the modelling kernel computed.
#pragma once

#include "geCurveBase.h"
#include "gePlane.h"

class VxGeCompositeCurve3d;

class VxGeUtil
{
public:
  // Returns the plane of the points, with their mean as its origin. All points must lie on it within the tolerance;
  // with `bestFit` it is fitted to any points that do not lie on a line. With the normal pointing to the viewer, the
  // polygon through the points runs counter-clockwise; if it encloses no area, the last coordinate of the normal that
  // is not zero is positive.
  static bool getPlaneFromPoints(const VxGePoint3dArray& points, double tol, VxGePlane& plane, bool bestFit = false);
  // The unit normal of a polygon, also of one that is not quite flat; false when it encloses no area.
  static bool computePolygonNormal(const VxGePoint3dArray& points, VxGeVector3d& normal);
  static VxGePoint3d centroidOf(const VxGePoint3dArray& points);   // their mean; the origin for none

  // Offsets a chain of segments and arcs: to its right, or to its left for a negative distance, with the normal
  // pointing to the viewer. Neighbours are extended or cut so that they meet again; pieces that are not neighbours may
  // intersect. The new curves belong to the caller and have the order and direction of the chain. Returns false and
  // adds nothing if the chain does not consist of segments and arcs in a plane with that normal, or if nothing of it
  // remains.
  static bool offsetChain(const VxGeCompositeCurve3d& chain, const VxGeVector3d& normal, double distance,
                          VxArray<VxGeCurve3d*>& pieces);
};

class VxDbGeUtils
{
public:
  // Appends the points where the curve intersects itself, and returns their number.
  static int intersectCurveWithSelf(const VxGeCurve3d* curve, VxGePoint3dArray& points);
};

// Return the indices of the knots around a value. If the value is a knot, both are its index (the last one of equal
// knots). Beyond either end of the knots, both are the index of that end.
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

// Points that all coincide count as linear. The normal is only set if the points are planar.
VxDb::Planarity planarityOfPoints(const VxGePoint3dArray& points, VxGeVector3d& normal);

bool fuzzeqpt(const VxGePoint3d& p, const VxGePoint3d& q);   // within the kernel's resolution
bool fuzzeq(double a, double b);                             // relative for large numbers

// Scales a length by the scale of the matrix. Its sign stays, even if the matrix mirrors.
double xformDbl(const VxGeMatrix3d& matrix, double length);

// Convert between world coordinates and the coordinate system that a drawing gives to flat entities with this normal.
VxGePoint3d wcs2ecs(const VxGePoint3d& point, const VxGeVector3d& normal);
VxGePoint3d ecs2wcs(const VxGePoint3d& point, const VxGeVector3d& normal);

// True if the planes through the point with these normals are the same and face the same way.
bool sameplane(const double normal1[3], const double point[3], const double normal2[3]);
// Intersects the line through a point with a plane (a, b, c, d). If they are parallel, it returns false and the point
// itself.
bool lpint(const double point[3], const double direction[3], const double plane[4], double meeting[3]);

struct vxline
{
  VxGePoint3d start;
  VxGePoint3d end;
};

// Clips the line from p to q to a box (minimum, maximum). False if no part of it is inside. A flat box gets a little
// thickness. With mode 0 the line is infinite, with 1 it is a ray from p, with 2 a segment.
bool clipLine3D(const double box[6], VxGePoint3d& p, VxGePoint3d& q, int mode);

// The intersection points that the modelling kernel returns, as plain data.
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
