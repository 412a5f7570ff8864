// Joins faces that go on in each other on one bent surface, which each of them may know in its own terms: from another place,
// the other way round, or in a mirror.
#pragma once

#include "../outcome.h"

#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

// Whether the faces at an edge lie on one bent surface: a round one, a curve that was extruded or turned, or a free form that
// has room for both.
bool isOneWallAt(const TopoDS_Edge&, const TopoDS_Face&, const TopoDS_Face&);

// `keep`: edges between faces that stay apart. Borders of the body learn their places on other faces' surfaces, and keep their
// corners.
Outcome joinWalls(const TopoDS_Shape& body, const TopTools_MapOfShape& keep);

}   // namespace kel
