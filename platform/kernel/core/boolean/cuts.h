// Cutting bodies with planes and sheets, and drawing on their faces.
//
// A sheet that is one unbounded plane is first cut down to what the other body needs; see boundedTo.
#pragma once

#include "../outcome.h"

#include <TopoDS_Face.hxx>
#include <gp_Pln.hxx>

namespace kel {

// A body in two. `front` lies where the sheet's normal points. When the sheet does not separate the body, `front` is the
// whole body and `back` is empty. Both lead back to the body by the same history; new faces have the role `cut`.
struct Halves
{
  Outcome front, back;
};

Halves cutByPlane(const TopoDS_Shape& body, const gp_Pln& plane);
Halves cutBySheet(const TopoDS_Shape& body, const TopoDS_Shape& sheet);

// Where a solid meets an unbounded plane: a sheet that looks as that does. Faces of the solid that lie there count.
Outcome sectionByPlane(const TopoDS_Shape& solid, const TopoDS_Shape& plane);

// The curves that two bodies have in common, as wires; empty when they do not meet.
Outcome sectionCurves(const TopoDS_Shape& one, const TopoDS_Shape& other);

// Divides the faces of a body along the edges of the tool that lie on them and along the curves where faces of the tool
// cross them. Does not apply when nothing lies on the body.
Outcome imprint(const TopoDS_Shape& body, const TopoDS_Shape& tool);

TopoDS_Face unboundedFace(const gp_Pln& plane);
bool isUnbounded(const TopoDS_Shape& face);

// Replaces unbounded faces by squares that reach beyond the other shape.
Outcome boundedTo(const TopoDS_Shape& other, const TopoDS_Shape& sheet);

}   // namespace kel
