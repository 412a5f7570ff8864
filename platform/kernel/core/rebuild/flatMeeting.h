// Takes fillets away from between flat faces, with all that lies in their corners: each face goes on until it meets the next one of
// those that stay.
//
// Where `collapse` asks what each of them becomes, this looks only at the flat faces. So it also knows its way where fillets run
// around the ends of others, were divided, or have patches of free form between them.
#pragma once

#include "../outcome.h"

#include <vector>

namespace kel {

Outcome letFlatFacesMeet(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& fillets);

}   // namespace kel
