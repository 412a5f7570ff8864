// Blends put together from solids: what a fillet or chamfer takes off a convex edge, or fills into a concave one, is made as
// a solid of its own and combined with the body.
//
// This goes where the engine's blends do not: over holes, slots and small faces on the way, and up to features that an
// edge ends at. The edges have to be straight or round, and the faces beside them of one shape all along: planes, and
// cylinders, cones, balls and rings about the edge's own axis.
#pragma once

#include "../shape/edgeSides.h"
#include "blends.h"

namespace kel {

// Edges of one chain continue each other smoothly.
using WedgeChain = std::vector<EdgeBlend>;

// Whether the edge and its faces are such that its blend can be put together.
bool hasExactBlend(const FacesAtEdges&, const EdgeBlend&);

// Whether a blend of simple shape that was made for the edge begins on both faces where it should. True where that is not known
// exactly.
bool hasItsWidth(const FacesAtEdges&, const EdgeBlend&, const TopoDS_Face& blend);

// False when a blend of a convex edge would be wider than a face beside it, or cross another one there, as far as the sizes of
// simple faces tell.
bool haveRoom(const FacesAtEdges&, const std::vector<EdgeBlend>&);

// Whether the blend leaves only a point of the flat end of a round body.
bool leavesTip(const FacesAtEdges&, const EdgeBlend&);

// All at once, however many they are: straight edges all around flat faces, of which some meet at a slight angle, as in a curve
// that was drawn with many lines. The engine takes those for smooth.
Outcome blendOutlines(const TopoDS_Shape& body, const std::vector<EdgeBlend>&);

constexpr size_t kFewWedges = 8;   // each is combined with the others and the body, up to three times

// Sound, and fails where a blend would leave one of its two faces, or a step beside it. Only a narrower blend that goes on at the end
// of an edge leaves one.
Outcome blendByWedges(const TopoDS_Shape& body, const std::vector<WedgeChain>& chains, size_t mostEdges = kFewWedges);

// Bevels that end between rounds, as those of the corners below a rounded top do, go straight on across them. The edge in which
// these meet goes on smoothly from the bevelled one, and stays where the bevel does not reach it.
Outcome bevelAcrossRounds(const TopoDS_Shape& body, std::vector<WedgeChain> chains);

}   // namespace kel
