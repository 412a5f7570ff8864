// Patches that the engine fits between blends. They keep to their borders, and sway a little between them: also through a flat
// face in which they end smoothly.
#pragma once

#include "../outcome.h"

namespace kel {

// Has the blends that were made keep to one side of such faces. This writes into their surfaces, so it is for results that
// nobody else knows yet.
void keepBesideFlatFaces(const Outcome& blended);

}   // namespace kel
