/*
 * Measures a solid and prints its volume, area and centre on one line behind the caller's label.
 * Volume and centre come from one call that takes an array of solids, here of length one, the area
 * from the solid itself.
 */
#include "solidFacts.h"

#include "check.h"
#include "dbEntity.h"
#include "solid/solidMeasures.h"
#include "vxText.h"

#include <cmath>

void tell(const wchar_t* what, const VxDb3dSolid& solid)
{
  const VxDb3dSolid* const solids[] = {&solid};
  double volume = 0, area = 0;
  VxDbExtents extents;
  VxGePoint3d centroid;
  VxGeVector3d moments, products, principal, axes[3];
  check(VxDbKel::computeMassProps(solids, 1, VxGeMatrix3d::kIdentity, volume, extents, centroid, moments, products,
                                  principal, axes, nullptr));
  check(solid.getArea(area));
  // Adding 0.0 turns -0.0 into 0.0.
  const auto tenths = [](double value) { return std::round(value * 10) / 10 + 0.0; };
  // A coordinate of -0.04 is printed as 0.0, not as -0.0.
  aprintf(L"%s: volume %.2f, area %.2f, centre (%.1f, %.1f, %.1f)\n", what, volume, area, tenths(centroid.x),
          tenths(centroid.y), tenths(centroid.z));
}
