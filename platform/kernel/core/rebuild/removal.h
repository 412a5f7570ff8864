// Taking faces off a body.
#pragma once

#include "../outcome.h"

namespace kel {

// The faces around a removed one grow until they meet, so a hole, boss, notch or fillet disappears; all faces of the
// feature have to be given. Without the floor of a pocket its walls do not meet: they never go on through the body. A sheet just
// loses the faces.
Outcome removeFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces);

// The latest removals that were refused are remembered until then, and refused at once.
void forgetRefusals();

// --- its parts ---

// Whether a gap that the faces leave could be closed at all by those around it. From a face that is gone one comes, away from the
// solid or into it, to what is filled or taken away, and has to come out of that again: where the surface of a face around
// passes, or at the solid itself.
bool mayClose(const TopoDS_Shape& solid, const std::vector<TopoDS_Shape>& faces);

// Removes faces between flat ones by filling the gap: the faces around go on until they meet, also where whole edges had been taken
// away with a groove, or a rib runs against a fillet. A round wall may be among them where a fillet goes on in it. Fails where
// another face around is bent, or where the gap would need other faces to close.
Outcome filledBetweenWalls(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces);

}   // namespace kel
