// Lofts that follow guide curves.
//
// The loft is made without guides first. Between two sections it misses them. There the section as a whole is moved and
// stretched as they say together; what one of them still misses is spread over the section, all of it at the guide, fading
// out towards the neighbouring guides. On the sections a guide misses by nothing, so they stay as they are.
#pragma once

#include "patchwork.h"
#include "skin.h"

#include <TopoDS_Wire.hxx>

#include <vector>

namespace kel {

// The rows of the ribbons stand at `params`; with `closed` the last ribbon meets the first. Throws when a guide misses a
// section.
SurfaceGrid guidedSurfaces(const std::vector<Ribbon>& ribbons, const std::vector<double>& params,
                           const std::vector<TopoDS_Wire>& guides, bool closed);

}   // namespace kel
