// Lofts that follow guide curves.
//
// The loft is first made without guides. Between two sections it then misses them. There, intermediate sections are moved and
// stretched as a whole to fit all guides as well as possible. What remains is corrected locally: by the full distance at each
// guide, fading out towards its neighbours. The given sections do not change, for the guides pass through them.
#pragma once

#include "patchwork.h"
#include "skin.h"

#include <TopoDS_Wire.hxx>

#include <vector>

namespace kel {

// `params` are the parameters of the ribbons' rows. With `closed` the sections are closed, so the last ribbon meets the first.
// Throws if a guide misses a section.
SurfaceGrid guidedSurfaces(const std::vector<Ribbon>& ribbons, const std::vector<double>& params,
                           const std::vector<TopoDS_Wire>& guides, bool closed);

}   // namespace kel
