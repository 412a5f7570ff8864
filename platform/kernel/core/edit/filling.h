// Removes faces between flat ones by filling the gap: the faces around go on until they meet, also where whole edges had been
// taken away with a groove.
#pragma once

#include "../outcome.h"

namespace kel {

// Whether a gap that the faces leave could be closed at all by those around it. From a face that is gone one comes, away from the
// solid or into it, to what is filled or taken away, and has to come out of that again: where the surface of a face around
// passes, or at the solid itself.
bool mayClose(const TopoDS_Shape& solid, const std::vector<TopoDS_Shape>& faces);

// Fails where a face around is bent, or where the gap would need other faces to close.
Outcome filledBetweenPlanes(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces);

}   // namespace kel
