// What blending does besides asking the engine: to the body before, and to the result after.
#pragma once

#include "blends.h"

#include <functional>

namespace kel {

// --- before: the same body described otherwise ---

// An edge that begins and ends in one corner, such as the outline of a drop: the engine takes the one end for the other when it
// rounds what meets them there. So `edit` works on the body with such edges divided in two where they end at one of the given
// edges; what is left of them is in one piece again. The given edges stay as they are, faces beside the divided ones have heirs
// in the history.
Outcome withLoopsDivided(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& edges,
                         const std::function<Outcome(const Outcome& divided)>& edit);

// Whether the edge ends where the first of its coordinates that changes is smaller.
bool runsBack(const TopoDS_Edge&);

// The same body with those edges between two faces that are chosen running the other way. The engine follows edges from their
// starts when it looks for the end of a blend, and may find another one. Which way they run depends on how the body was made: what
// a boolean has made of mirrored bodies runs against what it makes of these themselves. So does the order in which a face lists
// its border: all faces then list theirs from one and the same edge on.
Outcome withEdgesReversed(const TopoDS_Shape& body, const std::function<bool(const TopoDS_Edge&)>& isChosen);

// --- the same edges in several steps ---

// Blends edges of a body that one of these steps has changed.
using Blender = std::function<Outcome(const TopoDS_Shape& body, const std::vector<EdgeBlend>&)>;

// Where edges that turn in and edges that stand out alternate all around a face, as at the floor of a slot, the engine fails, but not
// on some of them alone. So the body is divided across the longest edge, and the halves are united after each has got its blends.
Outcome blendInHalves(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, const Blender& blend);

// The engine also fails where a wall or a floor has several corners at which both kinds meet, and an edge between them stays sharp.
// Then the body is divided between these corners, where they are farthest apart, and its halves again if need be.
Outcome blendBetweenCorners(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, const Blender& blend);

// Where edges end at old fillets, new blends that are as wide or wider often have no room. So the old fillets are taken away, the new
// blends are made, and then the old fillets again, as if they had come later. `blend` is called once for each of the two. Edges that
// continue each other smoothly must all be given.
Outcome blendBelowOthers(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, const Blender& blend);

// Old fillets as wide as the new ones are taken away, and all edges rounded at once. So edges that are rounded one by one, in any order,
// end in the same corners as all together. Edges that continue each other smoothly must all be given.
Outcome blendWithOthers(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, const Blender& blend);

// --- after ---

// Where a blend ends between other faces, or several meet, the engine closes the gap with a patch that may miss its own borders
// by a hundredth of the blend's width, or pass through the faces beside it. Such a patch gets a surface that does neither.
// The blend as it was where nothing misses, no better patch is found, or the result is not wanted.
Outcome withFittingPatches(const TopoDS_Shape& body, Outcome blended, double width,
                           const std::function<bool(const TopoDS_Shape& blended)>& isWanted);

// Corners where fillets meet, drawn back along them: each fillet ends at its setback from the corner, and one smooth face fills
// what is between them. `blended` is the body with the fillets, without setbacks. Where a fillet ends alone there is no corner,
// and its setback does nothing. Fails where two fillets or more meet in a corner with other edges, or between bent faces, and
// where a setback reaches beyond its fillet.
Outcome drawBack(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, Outcome blended);

}   // namespace kel
