// A plain triangulation for a face that the engine gives up.
//
// It does so where borders touch each other: a hole that is tangent to the outline, two circles inside each other. Their
// chords cross there by less than the facets are exact. Here the borders, as the neighbours have divided them, are joined
// to one polygon, cut up ear by ear, and the triangles halved until they lie close enough to the surface.
#pragma once

#include <TopoDS_Face.hxx>

namespace kel {

// Writes into the face and its edges, so only for copies made for meshing. False when nothing came of it.
bool triangulatePlainly(const TopoDS_Face& face, double chord);

}   // namespace kel
