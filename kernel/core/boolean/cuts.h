// Functions that cut bodies with planes and sheets, find common curves and imprint lines on faces.
//
// An unbounded planar sheet is first cut to a square that reaches beyond the other body; see boundedTo.
#pragma once

#include "../outcome.h"

#include <TopoDS_Face.hxx>
#include <gp_Pln.hxx>

namespace kel {

// The two parts of a body that was cut. `front` lies on the side to which the sheet's normal points. If the sheet does not divide
// the body, `front` is the whole body and `back` is empty. The history of both leads from the old body; new faces have the role
// `cut`.
struct Halves
{
  Outcome front, back;
};

Halves cutByPlane(const TopoDS_Shape& body, const gp_Pln& plane);
Halves cutBySheet(const TopoDS_Shape& body, const TopoDS_Shape& sheet);

// Returns the section of a solid by an unbounded plane, as a sheet that is oriented like the plane. Faces of the solid that lie in
// the plane belong to the section.
Outcome sectionByPlane(const TopoDS_Shape& solid, const TopoDS_Shape& plane);

// Returns the curves that two bodies have in common, as wires; empty if they do not meet.
Outcome sectionCurves(const TopoDS_Shape& one, const TopoDS_Shape& other);

// Divides the faces of a body along the edges of the tool that lie on them, and along the curves in which faces of the tool cross
// them. Fails with Velt::NotApplicable if this adds no edge.
Outcome imprint(const TopoDS_Shape& body, const TopoDS_Shape& tool);

TopoDS_Face unboundedFace(const gp_Pln& plane);
bool isUnbounded(const TopoDS_Shape& face);

// Replaces unbounded faces by squares that reach beyond the other shape.
Outcome boundedTo(const TopoDS_Shape& other, const TopoDS_Shape& sheet);

}   // namespace kel
