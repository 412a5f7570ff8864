// Taking faces off a body.
#pragma once

#include "../outcome.h"

namespace kel {

// The faces around a removed one grow until they meet, so a hole, boss, notch or fillet disappears; all faces of the
// feature have to be given. Without the floor of a pocket its walls do not meet: they never go on through the body. A sheet just
// loses the faces.
Outcome removeFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces);

}   // namespace kel
