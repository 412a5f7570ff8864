// Repairs of what the engine returns for a boolean.
#pragma once

#include "../outcome.h"

namespace kel {

// Removes vertices and edges that the engine has put into faces where the other body only touches them. They bound nothing, faces
// with them cannot always be triangulated, and the next boolean may fail on them. Lines that were imprinted on an operand stay.
// Only faces that are in no operand are changed: no body holds them yet.
void removeContactEdges(const TopoDS_Shape& result, const std::vector<TopoDS_Shape>& operands,
                        BRepTools_History& history);

// Returns the largest gap that vertices and edges of a body really have to close: from a vertex to the ends of its edges, or the
// tolerance of an edge. The tolerance of a vertex may be much larger, because the engine makes one vertex of the whole stretch on
// which two touching curves are close.
double neededTolerance(const TopoDS_Shape& body);

// Reduces the tolerances of vertices that come from no operand to twice the gap that each has to close, if the body stays sound.
void reduceVertexTolerances(const TopoDS_Shape& result, const std::vector<TopoDS_Shape>& operands);

// Adds vertices and edges where faces of a body touch each other. Without them, a border of another body that runs through such a
// point is lost. Fails if there are none, or if a face would be damaged.
Outcome withContactEdges(const TopoDS_Shape& body);

// Removes pairs of coincident faces between two solids, and so joins these. The engine may leave such pairs where flush faces of
// two solids also touch a void. False if there are none.
bool joinSolidsAtDoubledFaces(Outcome& united);

// Joins the pieces of faces that the other body only touches, along a line or with one of its faces: rounding decides whether the
// engine divides them. Edges of the body stay, and so do edges of the other one where it stands on a face; with `keepsOutlines` all
// edges of both.
Outcome withTouchedFacesJoined(Outcome result, const TopoDS_Shape& body, const TopoDS_Shape& other, bool keepsOutlines,
                               bool isExaminedLater = false);

// Moves seams that divide a face, or a border at which they end, to better places, if there are any; on a sphere there nearly
// always are. The pieces are joined.
//
// Then removes tiny edges, which rounding leaves where a face just touches an edge.
Outcome withoutDividingSeams(Outcome result, const std::vector<TopoDS_Shape>& operands, bool isExaminedLater = false);

// Gives each face a single seam. Faces that were joined with seams at different places may extend over more than a period.
Outcome withOneSeamPerFace(Outcome joined);

// Calls withoutDividingSeams only if seams divide faces or borders that they did not divide before. This saves time on large
// bodies.
Outcome withoutNewDividingSeams(Outcome result, const std::vector<TopoDS_Shape>& operands);

// Removes vertices that divide an edge and come from no operand. The engine puts them into curves of intersection, at points that
// depend on where the body stands.
Outcome withoutNeedlessVertices(Outcome result, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                                bool isExaminedLater = false);

}   // namespace kel
