// Sheets grown beyond some of their borders.
#pragma once

#include "neighbour.h"
#include "outcome.h"

#include <vector>

namespace kel {

// A single face grows as a whole: a flat one keeps its outline's corners, another one its surface. Elsewhere strips go
// on straight from the borders. A border must be a free one.
Outcome extend(const TopoDS_Shape& sheet, const std::vector<Neighbour>& borders, double distance);

// Only the strips, as a sheet of their own.
Outcome extensionOf(const std::vector<Neighbour>& borders, double distance);

}   // namespace kel
