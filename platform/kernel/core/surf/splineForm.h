// The same body with all its faces on spline surfaces.
#pragma once

#include "outcome.h"

namespace kel {

Outcome onSplines(const TopoDS_Shape& body);

}   // namespace kel
