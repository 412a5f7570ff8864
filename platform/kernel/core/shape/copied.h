// The body again with faces, edges and vertices of its own, for algorithms of the engine that write into what they are
// given. Nodes of a body and other bodies share shapes, and nobody may change them.
#pragma once

#include "../outcome.h"

namespace kel {

// `withGeometry` is for algorithms that write into curves and surfaces, too.
Outcome copied(const TopoDS_Shape& body, bool withGeometry = false);

}   // namespace kel
