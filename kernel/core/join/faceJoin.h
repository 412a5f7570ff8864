// Joins faces that an edit has added with the old faces that they continue. Nothing else is joined, so lines that somebody has
// imprinted stay.
#pragma once

#include "../outcome.h"

#include <TopTools_MapOfShape.hxx>

namespace kel {

Outcome joinNewFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& newFaces);

// Joins the faces on both sides of the given edges, as far as `clean` (join/cleaning.h) can join such faces, and then edges in one
// line at their ends.
Outcome joinFacesAcross(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& edges);

// Joins two edges that continue each other at one of these vertices, if no other edge ends there any more.
Outcome withEdgesJoinedAt(const TopTools_MapOfShape& corners, Outcome edited);

}   // namespace kel
