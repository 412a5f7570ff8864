// How the drawing's viewports look at a body.
#pragma once

#include "measure/silhouettes.h"

class VxGeMatrix3d;
class VxGiViewport;

namespace kel {

// From the body's own coordinates, which the matrix leads to those of the viewport.
Sight sightOf(const VxGiViewport&, const VxGeMatrix3d& placement);

}   // namespace kel
