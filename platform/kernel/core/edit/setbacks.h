// Corners where fillets meet, drawn back along them: each fillet ends at its setback from the corner, and one smooth face
// fills what is between them.
#pragma once

#include "blends.h"

namespace kel {

// `blended` is the body with the fillets, without setbacks. Where a fillet ends alone there is no corner, and its setback does
// nothing. Fails where two fillets or more meet in a corner with other edges, or between bent faces, and where a setback
// reaches beyond its fillet.
Outcome drawBack(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, Outcome blended);

}   // namespace kel
