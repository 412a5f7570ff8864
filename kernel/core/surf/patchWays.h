// The ways in which a patch inside a closed boundary can be made.
#pragma once

#include "footprint.h"

namespace kel {

// Returns the surface that bends least while it meets every border, joins the neighbours smoothly and passes through everything
// inside. As the only solution of a linear system it does not depend on the position of the boundary. It is a single face. Fails if
// this face misses its boundary by more than `largestShare` of its size. That happens if the boundary, projected onto its mean
// plane, loses a corner or overlaps itself.
Outcome smoothPatchIn(const TopoDS_Wire& outline, const std::vector<PatchBorder>& borders, const PatchInside& inside,
                      double largestShare);

// Returns a patch inside a round outline that joins the faces around it smoothly: from every point of the boundary a curve leads to
// one common top. It meets its borders exactly, however narrow the outline is, and has one face for each edge of the outline.
Outcome roundPatchOver(const TopoDS_Wire& outline, const Footprint& footprint, const std::vector<PatchBorder>& borders,
                       const DomeShape& dome, bool withCurvature);

// Returns a patch that leads from one side of the outline to the opposite one. It is for boundaries of four sides, and for those that
// overlap themselves in every view, such as that of a folded or rolled strip, or that have corners on a side. The sides lie between
// the four sharpest corners, or between two. Other corners become the ends of edges through the patch. Unless `mayFold`, it fails if
// the patch would turn back on itself, as it does between sides that are curved strongly within one plane.
Outcome patchBetweenSides(const TopoDS_Wire& outline, bool mayFold);

// True if the outline consists of four edges that meet at corners.
bool hasFourSides(const TopoDS_Wire& outline);

}   // namespace kel
