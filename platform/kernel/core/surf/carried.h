// Sections carried along a path, changing from one to the next on their way.
#pragma once

#include "patchwork.h"
#include "pathFrames.h"
#include "skin.h"

namespace kel {

// Section k stands at lengths[k] of the path. `sections` holds it as it would look at the path's start, one ribbon for
// each side. One strip of surfaces for each strip of stations.
SurfaceGrid carriedAlong(const std::vector<Ribbon>& sections, const std::vector<double>& lengths,
                         const std::vector<std::vector<PathStation>>& strips);

std::vector<Pole> moved(const std::vector<Pole>& row, const gp_GTrsf& motion);

}   // namespace kel
