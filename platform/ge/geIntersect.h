// geIntersect.h
//
// Intersects two curves in space: finds common points, and overlaps, along which both curves run together. The
// constructor does all the work; the curves are not needed afterwards.
//
// If both are the same curve (the same object, or an equal one), the result is its self-intersections: where it
// crosses, touches or retraces itself. The joints between its pieces, the closing point of a closed curve and the
// overlap of the whole curve with itself do not count.
//
// The plane normal is needed only to tell left from right at overlaps: it points to the viewer.
#pragma once

#include <vector>

#include "geCurveBase.h"

class VxGeCurveCurveInt3d
{
public:
  // How a curve enters or leaves an overlap: the side of the other curve on which it lies before the overlap
  // (kLeftOverlap, kRightOverlap) or after it (kOverlapLeft, kOverlapRight). kNone for points that are not the end of
  // an overlap, and if an open curve itself begins or ends there.
  enum Config {
    kNone = 0,
    kLeftOverlap = 256,
    kOverlapLeft = 512,
    kRightOverlap = 1024,
    kOverlapRight = 2048,
  };

  VxGeCurveCurveInt3d(const VxGeCurve3d& curve1, const VxGeCurve3d& curve2,
                      const VxGeVector3d& planeNormal = VxGeVector3d::kIdentity,
                      const VxGeTol& tol = VxGeContext::gTol);

  // The points, in the order of the first curve's parameter. The ends of overlaps are among them.
  int numIntPoints() const { return static_cast<int>(m_points.size()); }
  VxGePoint3d intPoint(int i) const;
  bool getIntParams(int i, double& t1, double& t2) const;
  bool isTangential(int i) const;   // touching without an overlap
  bool getIntConfigs(int i, int& config1, int& config2) const;

  // If an overlap contains the start point of a closed curve, its range ends beyond the curve's interval.
  int overlapCount() const { return static_cast<int>(m_overlaps.size()); }
  bool getOverlapRanges(int i, VxGeInterval& range1, VxGeInterval& range2) const;

private:
  struct IntersectionPoint
  {
    VxGePoint3d point;
    double t1 = 0.0;
    double t2 = 0.0;
    bool tangential = false;
    int config1 = kNone;
    int config2 = kNone;
  };
  struct Overlap
  {
    VxGeInterval range1;
    VxGeInterval range2;
  };

  std::vector<IntersectionPoint> m_points;
  std::vector<Overlap> m_overlaps;
};
