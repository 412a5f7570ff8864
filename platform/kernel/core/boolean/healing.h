// Puts right what the engine leaves in the result of a combination.
#pragma once

#include "../outcome.h"

namespace kel {

// Where the other body only touches a face, in a point or along a line, the engine hangs vertices and edges into it. They
// bound nothing, faces with them cannot always be triangulated, and the next combination may stumble over them. Lines that
// somebody has drawn on a body stay. Writes into faces of the result that are in no operand: no body holds them yet.
void dropTouches(const TopoDS_Shape& result, const std::vector<TopoDS_Shape>& operands, BRepTools_History& history);

// Where lines touch, the engine takes the whole stretch on which they are near for one corner. What such a corner has to bridge
// is only how far the ends of edges lie from it. So much for edges and corners alike:
double widestMiss(const TopoDS_Shape& body);

// Corners that no operand has become as small as that, as long as the body is still sound.
void narrowCorners(const TopoDS_Shape& result, const std::vector<TopoDS_Shape>& operands);

// The same body with those vertices and edges put back where faces around a place touch each other: a border of another body
// that runs through there is otherwise lost. A failure when there are none, or when a face would come to harm.
Outcome withTouches(const TopoDS_Shape& body);

// Where flush faces of two solids also touch a hollow, the engine may leave both faces between the solids. They go, and
// the solids become one. False when there are none.
bool joinAtDoubledFaces(Outcome& united);

// Where the other body only touches a face, along a line or with a face of its own, that may be in pieces, by rounding or
// not. They become one again. Edges of the body stay, and those of the other one on which it stands there; with `keepsOutlines`
// all of them.
Outcome withoutFootprints(Outcome result, const TopoDS_Shape& body, const TopoDS_Shape& other, bool keepsOutlines,
                          bool isExaminedLater = false);

// A seam divides what is left of a round face on both sides of it, and the borders where it ends. The pieces become one face, and
// so do the borders, where the surface has a better place for its seam. A ball nearly always has.
// Then edges go that are as short as numbers are rounded by, as a face leaves where it just touches an edge.
Outcome withoutSeamsBetween(Outcome result, const std::vector<TopoDS_Shape>& operands, bool isExaminedLater = false);

// Walls that were joined with their seams at different places go farther than once around. They get one seam.
Outcome withOneSeamEach(Outcome joined);

// The same for a large body, which is left alone as long as seams divide no face, and no border that they did not before.
Outcome withoutNewSeamsBetween(Outcome result, const std::vector<TopoDS_Shape>& operands);

// Intersection curves come with vertices that depend on where the body stands. Only vertices that descend from the
// operands may divide an edge.
Outcome withoutNeedlessVertices(Outcome result, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                                bool isExaminedLater = false);

}   // namespace kel
