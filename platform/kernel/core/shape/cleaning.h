// Joins faces that lie on one surface, and the edges that go on around them.
//
// The engine's own tool for this ruins bodies (two crossing spheres became three times too large) or never returns
// when it is let loose on every surface. It is therefore only shown planes and simple cylinders and cones; walls that go on in
// each other are joined by wallJoin.h. The result must have the same volume or area; otherwise the body stays as it was, which
// is a success.
#pragma once

#include "../outcome.h"

#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

// `keep`: edges between faces that must not be joined, vertices between edges that must not be joined.
Outcome clean(const TopoDS_Shape& body, const TopTools_MapOfShape& keep = {});

// One plane, cylinder, cone, ball or ring.
bool lieOnOneSurface(const TopoDS_Face&, const TopoDS_Face&);

}   // namespace kel
