// Edits of faces can be done in several ways, each good for other bodies. They are tried in turn.
#pragma once

#include "../outcome.h"

#include <functional>

namespace kel {

// The result of the first way that leads from the body to a sound one. When none does, the first way's failure: it is the
// one that was expected to work.
Outcome firstSound(const TopoDS_Shape& body, std::initializer_list<std::function<Outcome()>> ways);

}   // namespace kel
