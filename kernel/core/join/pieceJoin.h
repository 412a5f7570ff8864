// Joining of the pieces into which a face was divided, whatever its surface.
//
// The pieces still lie on the same surface, and their edges have pcurves there. So it is enough to leave out the edges between
// them. The engine's own tool for this compares surfaces, and gives up on closed ones with several openings.
#pragma once

#include "../outcome.h"
#include "../shape/seamPlace.h"

#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

// Joins connected pieces to one face, except across seams and the edges in `staying`. Pieces that do not make up a proper face stay
// as they are. If the surfaces of the pieces cover only parts of the original one, `ground` must have the whole surface.
Outcome joinPieces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& pieces,
                   const TopTools_MapOfShape& staying = {}, bool isExaminedLater = false,
                   const TopoDS_Face& ground = {});

// Returns the shapes that have to be removed if the seam of a face divides a border, although it could lie elsewhere: the edges of
// the seam and, on a sphere, vertices where a border passes through a pole. Empty if no border is divided.
std::vector<TopoDS_Shape> seamDividingBorder(const TopoDS_Face&, const SeamsAtVertices&);

// True if two faces lie on the same surface, and this has its seam at the edge between them.
bool meetAtSeam(const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other);

// Joins pieces on both sides of a seam to one face, if the surface can have its seam in a better place. Also moves the seam of a
// single face if it divides a border. The seams of the faces in `settled` stay. With `isExaminedLater` the result is not checked;
// the caller has to do so.
Outcome joinOverSeams(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& pieces,
                      const TopTools_MapOfShape& settled = {}, bool isExaminedLater = false);

// Joins connected pieces of the same sphere to one face, except across the edges in `staying`. Each piece may have its own seam and
// poles.
Outcome joinOnSpheres(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& pieces,
                      const TopTools_MapOfShape& staying);

// Joins all connected faces on the same surface, such as those that imprinted lines leave behind, except across the edges in
// `staying`. Spline, extruded and revolved surfaces are left out.
Outcome joinFacesOnOneSurface(const TopoDS_Shape& body, const TopTools_MapOfShape& staying);

}   // namespace kel
