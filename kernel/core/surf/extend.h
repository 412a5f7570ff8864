// Extends sheets beyond some of their borders.
#pragma once

#include "neighbour.h"
#include "outcome.h"

#include <vector>

namespace kel {

// Extends a sheet by the distance beyond the given borders, which must be free. If the sheet is a single face, the face
// itself is enlarged where possible: a planar one keeps the corners of its outline, a curved one its surface. Otherwise
// straight strips are added that are tangent to the faces at the borders.
Outcome extend(const TopoDS_Shape& sheet, const std::vector<Neighbour>& borders, double distance);

// Returns only the strips, as a new sheet.
Outcome extensionStrips(const std::vector<Neighbour>& borders, double distance);

}   // namespace kel
