// Planar faces from their outlines.
#pragma once

#include "outcome.h"

#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Pln.hxx>

#include <optional>
#include <vector>

namespace kel {

// The plane in which the edges of a shape lie, its normal such that the first wire runs counter-clockwise around it.
// Nothing for edges that lie in no plane or on one line.
std::optional<gp_Pln> planeOf(const TopoDS_Shape& wires);

// One face for each outline. A wire inside another is a hole in it, one inside a hole is an outline again. All faces
// look the way in which the first wire runs counter-clockwise. Open, bent and crossing wires fail. The history leads
// from each edge to the one that took its place.
Outcome regionOf(const std::vector<TopoDS_Wire>& wires);

// Where a planar face looks; nothing for other faces.
std::optional<gp_Dir> normalOf(const TopoDS_Face& face);

// Twice the area inside the wire, as a vector around which it runs counter-clockwise. Curves count by samples.
gp_Vec areaVector(const TopoDS_Wire& wire);
gp_Vec areaVector(const std::vector<gp_Pnt>& corners);

// The planar face that these very wires bound: the outline first, then its holes, which run the other way. It looks the
// way in which the outline runs counter-clockwise. Null when they lie in no plane.
TopoDS_Face faceWithin(const std::vector<TopoDS_Wire>& wires);

}   // namespace kel
