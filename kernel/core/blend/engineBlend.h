// A single run of the engine, which blends some edges, and the source of each face that it makes. Whether the result will do, or
// the engine is asked again in another way, is decided in blends.cpp.
#pragma once

#include "blendLimits.h"
#include "wedges.h"

#include <BRepFilletAPI_LocalOperation.hxx>

#include <memory>
#include <vector>

namespace kel {

// Returns an engine that has its edges but has not made any blend. Edges whose faces meet at an angle of less than 6 degrees have no
// contour in it, because it mistakes them for smooth.
std::unique_ptr<BRepFilletAPI_LocalOperation> engineFor(const TopoDS_Shape& body, const std::vector<EdgeBlend>&);

// Returns the edges with those that continue them smoothly. These form a chain, with the size of the first one given. Edges without
// a contour stay alone.
std::vector<WedgeChain> chainsOf(const BRepFilletAPI_LocalOperation&, const std::vector<EdgeBlend>&);

// Runs the engine. If an alarm has to end it, the budget ends as well: other ways to blend this body would take as long.
void buildBlends(const TopoDS_Shape& body, BRepFilletAPI_LocalOperation&);

// Has the engine make the blends. Fails if they go beyond the limits.
Outcome blendByEngine(const TopoDS_Shape& body, BRepFilletAPI_LocalOperation&, const BlendLimits&);

// Has the engine blend an equal body whose edges or surfaces are described differently, because its result depends on that.
// `equalBody` lists one successor of each part that was replaced in it.
Outcome blendByEngineOn(Outcome equalBody, const TopoDS_Shape& body, const std::vector<EdgeBlend>&, const BlendLimits&);
// Returns the same blends with the edges and faces of the equal body.
std::vector<EdgeBlend> blendsOnHeirs(const Outcome& equalBody, std::vector<EdgeBlend> blends);

// Blends the edges after moving seams that end at them, because the engine mistakes such a seam for a border. The seams are moved
// to the opposite side of their faces (`toOppositeSide`), or to between the ends of the edges.
Outcome blendWithSeamsMoved(const TopoDS_Shape& body, const std::vector<WedgeChain>& chains,
                            const std::vector<EdgeBlend>&, const BlendLimits&, bool toOppositeSide);

bool isFreeForm(const Made& blend);

// True if a patch lies on a sphere with this radius, as it has to between three fillets of the same radius. What the engine fits
// there may lie elsewhere.
bool isOnSphere(const TopoDS_Face& patch, double radius);

}   // namespace kel
