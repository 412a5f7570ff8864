// On which side of a plane things lie, to their last corner.
#pragma once

#include "measure/extents.h"

namespace kel {

enum class Where {
  front,
  back,
  within,   // a face that lies in the sheet
  across
};

// It may reach to the other side by `slack`.
Where sideOf(const TopoDS_Shape& shape, const gp_Pln& plane, double slack = 0);

// Which way a face looks that lies in a plane: 1 as the plane does, -1 the other way. 0 for any other face.
int lookIn(const gp_Pln& plane, const TopoDS_Shape& face);

}   // namespace kel
