// Free-form faces that turn back around a nose, like the skin of a wing that leads from the trailing edge around the nose and back.
#pragma once

#include "../outcome.h"

namespace kel {

// Returns the body with each such face divided at its nose. Once they are offset, the two sides meet in another place than before,
// and no algorithm finds that place within a single face. Fails if no face turns back.
Outcome dividedAtNoses(const TopoDS_Shape& body);

}   // namespace kel
