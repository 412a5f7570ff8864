// Joining of faces that lie on one surface, and of the edges around them that continue each other.
//
// The engine's own tool for this ruins bodies (two crossing spheres became three times too large) or never returns if it may work
// on every surface. So it only gets planes and simple cylinders and cones; curvedFaceJoin.h joins other curved faces. The result
// must have the same volume or area. Otherwise the body is returned unchanged, which also counts as success.
#pragma once

#include "../outcome.h"

#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

// `keep` has the edges between faces that must not be joined, and the vertices between edges that must not be joined.
Outcome clean(const TopoDS_Shape& body, const TopTools_MapOfShape& keep = {});

// True if both faces lie on the same plane, cylinder, cone, sphere or torus.
bool lieOnOneSurface(const TopoDS_Face& one, const TopoDS_Face& other);

}   // namespace kel
