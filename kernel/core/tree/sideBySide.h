// Unites solids that stand apart by listing them in one body, and takes them out again. The time depends on the solids that are
// added or taken out: of the others, only the list is gone through.
#pragma once

#include "topology.h"

namespace kel {

bool isOnlySolids(const Body&);

// True if no bounding box of a solid of one body meets one of the other body. False if one of the bodies has other parts than
// solids.
bool haveDisjointBoxes(Body& one, Body& other);

// Adds the solids of `tool` behind those of `blank`, which is their union. Returns false and changes nothing if they do not stand
// apart.
bool uniteIfApart(Body& blank, Body& tool);

// Removes all solids after the first `count`, and returns them as a new body. Null if there are none, if the body has other parts
// than solids, or if the faces of these solids are not the last ones.
Body* splitOffSolidsAfter(Body&, size_t count);

}   // namespace kel
