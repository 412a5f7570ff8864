// The numbers of a NURBS surface, read and written as a whole.
#pragma once

#include "surfaces/nurbs/dbNurbSurface.h"

// Carries the numbers of a surface in one piece, so that tests can spoil or compare single ones;
// both calls pass on the surface's own status.
struct NurbData
{
  int uDegree = 0, vDegree = 0, uCount = 0, vCount = 0;
  bool isRational = false;
  // V runs fastest: the point in row u and column v has the index u * vCount + v.
  VxArray<VxGePoint3d> points;
  VxArray<double> weights;
  VxGeKnotVector uKnots, vKnots;

  Velt::ErrorStatus read(const VxDbNurbSurface& surface)
  {
    return surface.get(uDegree, vDegree, isRational, uCount, vCount, points, weights, uKnots, vKnots);
  }
  Velt::ErrorStatus write(VxDbNurbSurface& surface) const
  {
    return surface.set(uDegree, vDegree, isRational, uCount, vCount, points, weights, uKnots, vKnots);
  }
};

inline VxGeKnotVector knotsOf(std::initializer_list<double> list)
{
  return VxGeKnotVector(int(list.size()), list.begin());
}
