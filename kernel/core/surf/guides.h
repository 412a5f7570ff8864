// Lofts that follow guide curves.
//
// The loft is first made without the guides, so it misses them between the sections. There, intermediate sections are moved and
// stretched as a whole to fit all guides as well as possible. The remaining distances are corrected locally: in full at each guide,
// fading out towards the neighbouring guides. The given sections do not change, because the guides pass through them.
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
