// Free forms that turn back around a nose, as the skin of a wing does from its trailing edge.
#pragma once

#include "../outcome.h"

namespace kel {

// The body with each of them in two. Once they move, both sides meet elsewhere than before, and within one face nobody finds where.
Outcome partedAtNoses(const TopoDS_Shape& body);

}   // namespace kel
