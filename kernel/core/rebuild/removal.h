// Removes faces of a body and closes the gap.
#pragma once

#include "../outcome.h"

namespace kel {

// Removes faces by extending those around them until they meet, so that a hole, boss, notch or fillet disappears. All faces of the
// feature have to be given: with the floor of a pocket alone this fails, because its side faces do not meet, and a pocket is never
// extended through the body. A sheet just loses the faces.
Outcome removeFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces);

// The latest removals that failed are remembered, so that they fail at once when they are tried again. This forgets them.
void forgetFailedRemovals();

// --- Parts of `removeFaces` (filling.cpp) ---

// False if the faces around certainly cannot close the gap. To remove a feature, space in front of its faces is filled or material
// behind them is taken away. A line along the normal of each removed face has to come out of that volume again: through another
// face of the solid, or through the extended surface of a face beside the gap.
bool mayCloseGap(const TopoDS_Shape& solid, const std::vector<TopoDS_Shape>& faces);

// Removes faces between flat ones by filling the gap up to the planes of the faces around it. This also works if the feature has
// removed whole edges, as a groove along an edge does, or if a rib runs against a fillet. A cylindrical face may lie beside the gap
// if a removed face is tangent to it. Fails with other curved faces, and if the gap cannot be closed by the faces around it alone.
Outcome removeFacesBetweenPlanes(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces);

}   // namespace kel
