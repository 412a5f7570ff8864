// Blends made by booleans: what a fillet or chamfer removes from a convex edge, or adds to a concave one, is built as a solid of
// its own, a wedge, and combined with the body.
//
// This works where the engine's blends fail: across holes, slots and small faces on the way, and up to features at which an edge
// ends. The edges have to be straight or circular, and the faces beside them must have the same section all along: planes, and
// cylinders, cones, spheres and tori about the edge's own axis.
#pragma once

#include "../shape/edgeSides.h"
#include "blends.h"

namespace kel {

// Edges of one chain continue each other smoothly.
using WedgeChain = std::vector<EdgeBlend>;

// True if the edge and its faces allow a wedge. The blend is then exact.
bool hasExactBlend(const FacesAtEdges&, const EdgeBlend&);

// True if a blend that was made for the edge begins on both faces where it should. Also true for free forms, and if that is not
// known exactly.
bool hasRequestedWidth(const FacesAtEdges&, const EdgeBlend&, const TopoDS_Face& blend);

// False if a blend of a convex edge would be wider than a face beside it, or cross another blend there. Only the sizes of simple
// faces are examined.
bool haveRoom(const FacesAtEdges&, const std::vector<EdgeBlend>&);

// True if the blend leaves only a point of the flat end of a round body.
bool leavesTip(const FacesAtEdges&, const EdgeBlend&);

// Blends straight edges all around flat faces at once, however many they are. Does not apply unless some meet at a slight angle, as
// in a curve that was drawn with many lines: the engine mistakes those for smooth.
Outcome blendOutlines(const TopoDS_Shape& body, const std::vector<EdgeBlend>&);

constexpr size_t kFewWedges = 8;   // largest number of edges; each wedge takes up to three booleans

// Returns a sound body. Fails if a blend would not touch both its faces, or would leave a step beside it. A step is only allowed at
// the end of an edge that continues in a narrower blend.
Outcome blendByWedges(const TopoDS_Shape& body, const std::vector<WedgeChain>& chains, size_t mostEdges = kFewWedges);

// Has chamfers continue straight across two fillets between which they end, as at the upright edges below a rounded top. The edge
// in which the fillets meet continues the chamfered one smoothly, and stays where the chamfer does not reach it.
Outcome chamferAcrossFillets(const TopoDS_Shape& body, std::vector<WedgeChain> chains);

}   // namespace kel
