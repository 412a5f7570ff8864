// Mends a damaged body: gaps, wrong directions, edges off their faces. Fails when it is not sound afterwards.
#pragma once

#include "../outcome.h"

namespace kel {

Outcome repair(const TopoDS_Shape& body);

}   // namespace kel
