// Divides faces along the curves in which two bodies meet, for cases in which the engine fails.
//
// To walk around a piece, the engine compares the directions in which curves leave a vertex. If several leave it in the same
// direction, as where a cylinder runs out into a flat face, only points farther out show how they lie side by side. The engine also
// fails where a curved face is narrower than the tolerance of a vertex: the vertex then lies on two borders of the face, which is
// one point to the engine, but two on the surface.
#pragma once

#include <BOPDS_DS.hxx>
#include <IntTools_Context.hxx>
#include <TopTools_DataMapOfShapeListOfShape.hxx>

namespace kel {

// Divides those faces again on which curves touch at a vertex, and replaces their pieces in `images`.
//
// With `mayIncreaseTolerances` also faces whose curves miss their common vertex, by increasing its tolerance. This is for
// operations that cannot be tried in another way, because wide tolerances may count as a flaw later.
void divideTouchedFaces(BOPDS_DS& intersection, const Handle(IntTools_Context) & context,
                        TopTools_DataMapOfShapeListOfShape& images, bool mayIncreaseTolerances);

// Shifts new edges on periodic surfaces by whole periods to the borders and edges that they meet. Otherwise the engine divides such
// a face wrongly and does not notice.
void shiftToCommonPeriod(BOPDS_DS& intersection);

}   // namespace kel
