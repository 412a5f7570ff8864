// Asks the engine once for the blends of some edges, and tells what it made from what. Whether the answer will do, or the engine is
// asked again in another way, is decided in blends.cpp.
#pragma once

#include "blendLimits.h"
#include "wedges.h"

#include <BRepFilletAPI_LocalOperation.hxx>

#include <memory>
#include <vector>

namespace kel {

// An engine that knows its edges and has made nothing yet. Edges that do not lie between two faces at an angle have no contour in it.
std::unique_ptr<BRepFilletAPI_LocalOperation> engineFor(const TopoDS_Shape& body, const std::vector<EdgeBlend>&);

// The edges that it is going to blend. Those that continue each other smoothly make a chain, with the size of the first one given.
std::vector<WedgeChain> chainsOf(const BRepFilletAPI_LocalOperation&, const std::vector<EdgeBlend>&);

// Has it make the blends. Fails where they go beyond the limits.
Outcome byEngine(const TopoDS_Shape& body, BRepFilletAPI_LocalOperation&, const BlendLimits&);

// The same on a body that is described in another way, for the engine's answer depends on that: `there` has some parts exchanged, each
// for one.
Outcome byEngineOn(Outcome there, const TopoDS_Shape& body, const std::vector<EdgeBlend>&, const BlendLimits&);
std::vector<EdgeBlend> blendsOf(const Outcome& there, std::vector<EdgeBlend> blends);   // with the edges and faces as they are there

// Where an edge ends at the seam of a round face, the engine takes the seam for a border. So it is asked with such seams on the far
// side of their faces (`isAcross`), or between the ends of the edges.
Outcome besideSeams(const TopoDS_Shape& body, const std::vector<WedgeChain>& chains, const std::vector<EdgeBlend>&,
                    const BlendLimits&, bool isAcross);

bool isFreeForm(const Made& blend);

// Three fillets of one radius leave a piece of a ball in their corner, which ends where it touches the three faces. What the
// engine fits there may lie elsewhere.
bool isOnBall(const TopoDS_Face& patch, double radius);

}   // namespace kel
