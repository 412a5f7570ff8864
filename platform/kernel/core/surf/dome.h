// The ground from which a patch is bent: a dome over its boundary that leaves the neighbours about as they end there.
//
// The engine bends a ground until it meets all borders. From a plane it never gets to walls that are steep.
#pragma once

#include "footprint.h"

#include <Geom_Surface.hxx>

namespace kel {

// Reaches beyond the outline on all sides.
Handle(Geom_Surface) domeOver(const TopoDS_Wire& outline, const Footprint& footprint, const Rise& rise);

}   // namespace kel
