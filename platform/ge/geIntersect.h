// geIntersect.h
//
// Where two curves meet in space: at points, and along stretches that both share. Everything is found when the object
// is made; the curves are not needed afterwards.
//
// A curve with itself (the same object, or an equal one) gives the places where it crosses, touches or retraces itself.
// Its joints and the closing point of a closed curve do not count, nor does the trivial overlap of the whole curve.
//
// The plane normal only tells from where left and right are seen; without one there are no sides.
#pragma once

#include <vector>

#include "geCurveBase.h"

class VxGeCurveCurveInt3d
{
public:
  // How a curve comes to or leaves an overlap, seen along the curve itself: the side on which it lies before or
  // after. 0 for a plain point, and where an open curve begins or ends within the overlap.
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

  // The shared stretches, each as long as it can be. One that runs across the start of a closed curve ends beyond
  // the curve's interval.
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
