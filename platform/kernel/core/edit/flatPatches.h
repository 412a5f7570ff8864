// Flat faces among smooth patches, as patches that may bend themselves: past a ridge that arises nothing stays flat.
#pragma once

#include "../outcome.h"

#include <vector>

namespace kel {

// The same body with these faces on splines of so many spans in both directions. A failure when one has other than four
// corners, or borders that run along it unevenly.
Outcome withFlatOnesAsPatches(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& flat, int spans);

}   // namespace kel
