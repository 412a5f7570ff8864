// Removes faces between flat ones by filling the gap: the faces around go on until they meet, also where whole edges had been
// taken away with a groove.
#pragma once

#include "../outcome.h"

namespace kel {

// Fails where a face around is bent, or where the gap would need other faces to close.
Outcome filledBetweenPlanes(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces);

}   // namespace kel
