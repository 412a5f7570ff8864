// Planar faces from their outlines.
#pragma once

#include "outcome.h"

#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Pln.hxx>

#include <optional>
#include <vector>

namespace kel {

// Returns the plane in which the edges of a shape lie. The first wire runs counter-clockwise around its normal. Nothing
// if the edges lie in no plane, or on one line.
std::optional<gp_Pln> planeOf(const TopoDS_Shape& wires);

// Returns planar faces inside closed wires. A wire inside another one is a hole, a wire inside a hole bounds a face
// again. The normals of all faces are such that the first wire runs counter-clockwise. Fails if a wire is open or
// crosses itself, or if they do not lie in one plane. The history leads from each edge to the one that took its place.
Outcome regionOf(const std::vector<TopoDS_Wire>& wires);

// Returns the normal of a planar face, as the face is oriented. Nothing for other faces.
std::optional<gp_Dir> normalOf(const TopoDS_Face& face);

// Returns twice the area inside the wire, as a vector around which the wire runs counter-clockwise. Curves are
// approximated by points.
gp_Vec areaVector(const TopoDS_Wire& wire);
gp_Vec areaVector(const std::vector<gp_Pnt>& corners);

// Returns the planar face with these wires themselves as borders, not copies: first the outline, then its holes, which
// must run the other way. The outline runs counter-clockwise around the normal. Null if the wires do not lie in one
// plane.
TopoDS_Face faceBoundedBy(const std::vector<TopoDS_Wire>& wires);

}   // namespace kel
