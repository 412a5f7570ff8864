// Tests whether shapes lie entirely on one side of a plane.
#pragma once

#include "measure/extents.h"

namespace kel {

enum class PlaneSide {
  front,
  back,
  within,   // lies in the plane
  across
};

// Parts that reach to the other side by up to `slack` do not count.
PlaneSide sideOf(const TopoDS_Shape& shape, const gp_Pln& plane, double slack = 0);

// Returns the orientation of a face that lies in a plane: 1 if both normals are equal, -1 if they are opposite. 0 for
// any other face.
int orientationIn(const gp_Pln& plane, const TopoDS_Shape& face);

}   // namespace kel
