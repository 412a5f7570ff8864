// Solids that stand apart, united by putting them side by side: it costs what the added one has, and so does taking it away
// again.
#pragma once

#include "topology.h"

namespace kel {

// False also for bodies that are not only solids.
bool standApart(Body& one, Body& other);

// What a union of them comes to: the solids of the tool behind those of the blank. False, and nothing is changed, when they do
// not stand apart.
bool unitedApart(Body& blank, Body& tool);

// Takes away what was put behind so many. False for no such body.
bool leaveFirstLumps(Body&, size_t count);

}   // namespace kel
