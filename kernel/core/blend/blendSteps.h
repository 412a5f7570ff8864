// The steps of blending before and after the engine's own work.
#pragma once

#include "blends.h"

#include <functional>

namespace kel {

// --- before: the same body with edges divided or reversed ---

// Divides edges in two that begin and end in the same vertex, such as the outline of a drop, if they meet one of the given edges.
// Then calls `edit`, and joins again what is left of them. Otherwise the engine confuses both ends of such an edge when it rounds
// what meets them there. The given edges stay the same; faces beside the divided ones have successors in the history.
Outcome withClosedEdgesDivided(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& edges,
                               const std::function<Outcome(const Outcome& divided)>& edit);

// True if x decreases from the start of the edge to its end. If x is the same at both, y decides, and then z.
bool runsTowardsLowerX(const TopoDS_Edge&);

// Returns the same body with the chosen edges reversed; only edges between two faces can be. Fails if none is chosen.
//
// The engine follows edges from their start when it looks for the end of a blend, so their direction may decide whether it finds
// one. But this depends on how the body was made: a boolean of mirrored bodies has other directions than the mirrored result. The
// same is true for the order in which a face lists its edges. So all faces then begin at an edge that only depends on its position.
Outcome withEdgesReversed(const TopoDS_Shape& body, const std::function<bool(const TopoDS_Edge&)>& isChosen);

// --- the same edges in several steps ---

// A function that blends edges of a body that one of these steps has changed.
using BlendFunction = std::function<Outcome(const TopoDS_Shape& body, const std::vector<EdgeBlend>&)>;

// Divides the body across its longest edge to blend, blends both halves and unites them. The engine fails where convex and concave
// edges alternate all around a face, as at the floor of a slot, but not on some of these edges alone.
Outcome blendInHalves(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, const BlendFunction& blend);

// Divides the body between vertices in which convex and concave edges meet, where these are farthest apart, and the halves again if
// need be. The engine also fails where a wall or a floor has several such vertices and an edge between them stays sharp.
Outcome blendBetweenCorners(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, const BlendFunction& blend);

// Removes the fillets at the ends of the edges, blends the edges, and makes the fillets again, as if they had come later. Otherwise
// new blends that are as wide as the fillets or wider often have no room. `blend` is called once for the new blends and once for
// the fillets. Edges that continue each other smoothly must all be given.
Outcome blendBeforeFillets(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, const BlendFunction& blend);

// Removes fillets of the same width at the ends of the edges, and rounds all edges at once. So edges that are rounded one by one,
// in any order, end in the same corners as all together. Edges that continue each other smoothly must all be given.
Outcome blendWithFillets(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, const BlendFunction& blend);

// --- after ---

// Replaces patches that do not fit. Where a blend ends between other faces, or several meet, the engine closes the gap with a patch
// that may miss its own borders by a hundredth of the blend's width, or pass through the faces beside it.
//
// Returns the blend unchanged if all patches fit, if no better patch is found, or if the result is not wanted.
Outcome withFittingPatches(const TopoDS_Shape& body, Outcome blended, double width,
                           const std::function<bool(const TopoDS_Shape& blended)>& isWanted);

// Applies the setbacks of fillets: each fillet ends at its setback from the corner, and one smooth face fills the corner between
// them. `blended` is the body with the fillets, without setbacks. If a fillet ends alone, its setback has no effect. Fails if two
// or more fillets meet in a vertex with other edges, or between curved faces, and if a setback reaches beyond its fillet.
Outcome applySetbacks(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, Outcome blended);

}   // namespace kel
