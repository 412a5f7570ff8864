// The ground from which a patch is bent: a dome over its boundary that leaves the neighbours about as they end there. Between
// neighbours that go on inward it is flat.
#pragma once

#include "footprint.h"

namespace kel {

// A part of a ball, stretched over the footprint and laid out from its top, so that it has neither seam nor pole. The boundary
// lies at 1 from the middle.
gp_Pnt domeAt(const Footprint& footprint, const Rise& rise, const gp_XY& place);

// The place of the dome that stands over one of the footprint, or comes nearest to that.
gp_XY placeOver(const Rise& rise, const gp_XY& inFootprint);

}   // namespace kel
