// Joining of faces that continue each other on one curved surface. Each face may have its own description of the surface: with
// another start, with reversed parameters, or mirrored.
#pragma once

#include "../outcome.h"

#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

// True if both faces at an edge lie on the same curved surface. A spline surface must be large enough for both.
bool lieOnOneCurvedSurface(const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other);

// Joins faces that continue each other on a curved surface, except across the edges in `keep`. The edges of the body get additional
// pcurves on the surfaces of other faces, and keep their vertices.
Outcome joinCurvedFaces(const TopoDS_Shape& body, const TopTools_MapOfShape& keep);

}   // namespace kel
