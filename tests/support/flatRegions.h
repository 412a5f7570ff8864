// Rectangular regions that belong to no drawing, their areas, edges and vertices.
#pragma once

#include "dbPolyline.h"
#include "region/dbRegion.h"
#include "kernelTest.h"

#include <memory>

using RegionPtr = std::unique_ptr<VxDbRegion>;

// One side runs along the X axis, the other along `up`, whose length scales the height. The caller
// owns the result, which is null if no region was made.
inline RegionPtr rectangle(const VxGePoint3d& corner, double width, double height,
                           const VxGeVector3d& up = VxGeVector3d::kYAxis)
{
  const VxGeVector3d x = VxGeVector3d::kXAxis * width, y = up * height;
  VxDb3dPolyline outline(VxDb::kSimplePoly, pointsOf({corner, corner + x, corner + x + y, corner + y}), true);
  // Holds just the address of the local outline, which must therefore outlive the call below.
  VxArray<VxDbEntity*> curves;
  curves.append(&outline);
  VxArray<VxDbRegion*> regions;
  EXPECT_EQ(VxDbRegion::createFromCurves(curves, regions), 0);
  return RegionPtr(regions.isEmpty() ? nullptr : regions[0]);
}

inline double areaOf(const VxDbRegion& region)
{
  // No region has a negative area, so -1 cannot pass for a result.
  double area = -1;
  EXPECT_EQ(region.getArea(area), 0);
  return area;
}

// Returns the edge whose midpoint, or the vertex whose position, is the given place.
inline VxDbSubentId partAt(VxDbRegion& region, int type, const VxGePoint3d& place)
{
  // Keeps its default value if nothing matches. If several parts match, the last one wins.
  VxDbSubentId found;
  const VxModeler::Topo::VxKelBody body(region.getLockedKELBody());
  if (type == VxDb::kEdgeSubentType)
  {
    for (const auto& edge : body.getEdges())
      if (edge.getMidPoint().isEqualTo(place))
        found = region.internalSubentId(edge.entity());
  }
  else
    for (const auto& vertex : body.getVertices())
      if (vertex.getPoint().isEqualTo(place))
        found = region.internalSubentId(vertex.entity());
  // Pairs with getLockedKELBody() above, after the last use of the body's entities.
  region.unlockKELBody();
  return found;
}
