// What blending does to a body beside asking the engine, and to what that has made.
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

// Blends of edges that end at fillets, where a wider one, or one as wide, finds no place. So the fillets are taken away and made
// again as if they had come later, also along new ones. All edges that go along are given. `blend` makes each kind by itself.
using Blender = std::function<Outcome(const TopoDS_Shape& body, const std::vector<EdgeBlend>&)>;
Outcome blendBelowOthers(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, const Blender& blend);

// Where the others are as wide, all are rounded at once: edges rounded one by one, in any order, end in the same corners as all
// together. Of edges that continue each other smoothly all have to be given.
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
