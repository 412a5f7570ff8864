// The position from which a viewport of the drawing shows a body.
#pragma once

#include "measure/silhouettes.h"

class VxGeMatrix3d;
class VxGiViewport;

namespace kel {

// Returns the viewer in the body's own coordinates. The matrix transforms these to world coordinates.
Viewer viewerOf(const VxGiViewport&, const VxGeMatrix3d& placement);

}   // namespace kel
