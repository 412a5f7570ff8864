// Where two bodies have met, new edges may lie on a round face whole turns away from its borders. The engine divides such a
// face wrongly, and does not notice.
#pragma once

#include <BOPDS_DS.hxx>

namespace kel {

// Brings them to the round of the borders and edges that they meet.
void layOnOneRound(BOPDS_DS& meetings);

}   // namespace kel
