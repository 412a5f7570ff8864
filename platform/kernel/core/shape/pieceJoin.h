// Makes one face again out of the pieces into which others have divided it, whatever its surface.
//
// The pieces still lie on the same surface, with borders that know their places there. So only the borders between them are
// left out. The engine's own tool for this compares surfaces and gives up on closed ones with several openings.
#pragma once

#include "../outcome.h"
#include "seamPlace.h"

#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

// Pieces that hang together become one face, except across a seam and the edges in `staying`. Those that do not come to one
// face stay. They may know no more than their part of the surface, when there is a `ground` that has all of it.
Outcome joinPieces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& pieces,
                   const TopTools_MapOfShape& staying = {}, bool isExaminedLater = false,
                   const TopoDS_Face& ground = {});

// What lies of a face at its seam and at the poles of its ball, when it divides a border: edges, and corners through which a
// border leads. They could lie elsewhere.
std::vector<TopoDS_Shape> seamAtBorder(const TopoDS_Face&, const SeamsAtCorners&);

// Whether two faces lie on one surface, which closes at an edge between them.
bool meetAtSeam(const TopoDS_Edge&, const TopoDS_Face&, const TopoDS_Face&);

// Pieces on both sides of a seam become one face where the surface has a better place for it. So has a ball for one that divides a
// border. The seams of settled faces stay. With `isExaminedLater` the caller finds out whether the body is still sound.
Outcome joinOverSeams(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& pieces,
                      const TopTools_MapOfShape& settled = {}, bool isExaminedLater = false);

// Pieces that hang together on one ball, which may begin elsewhere for each, become one face, but for the edges in `staying`.
Outcome joinOnBalls(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& pieces,
                    const TopTools_MapOfShape& staying);

// What joinPieces does, for all faces that lie on one and the same surface, as lines drawn on a body leave them; not for those
// of free form.
Outcome joinAllPieces(const TopoDS_Shape& body, const TopTools_MapOfShape& staying);

}   // namespace kel
