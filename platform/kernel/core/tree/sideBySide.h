// Solids that stand apart, united by putting them side by side: it costs what the added one has, and so does taking it away
// again, but for a look at the list of solids.
#pragma once

#include "topology.h"

namespace kel {

bool isOnlySolids(const Body&);

// False also for bodies that are not only solids.
bool standApart(Body& one, Body& other);

// What a union of them comes to: the solids of the tool behind those of the blank. False, and nothing is changed, when they do
// not stand apart.
bool unitedApart(Body& blank, Body& tool);

// Takes away what was put behind so many solids, and answers it as a body of its own. Null for no such body.
Body* takenFromBehind(Body&, size_t count);

}   // namespace kel
