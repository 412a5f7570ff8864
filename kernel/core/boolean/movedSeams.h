// Solids whose surfaces have their seams and poles in other places.
//
// Closed surfaces have a seam, spheres have two poles. They mean nothing for the body, but the engine fails where one of them lies
// on a face of another body. So such surfaces are replaced by the same ones, rotated about their own axis.
#pragma once

#include "../outcome.h"

#include <Geom_Surface.hxx>
#include <NCollection_DataMap.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

// Moves the seams of the faces near another body. Fails if none of these can be rotated, or if the solid cannot be rebuilt.
Outcome withSeamsMoved(const TopoDS_Shape& body, const TopoDS_Shape& other);

// Puts faces on other surfaces of the same shape, whose seams are elsewhere.
using NewSurfaces = NCollection_DataMap<TopoDS_Shape, Handle(Geom_Surface), TopTools_ShapeMapHasher>;
Outcome withNewSurfaces(const TopoDS_Shape& body, const NewSurfaces&);

// Like withNewSurfaces, but also removes vertices from borders where only a seam or pole used to be.
Outcome withSeamsRotated(const TopoDS_Shape& body, const NewSurfaces&);

// Returns a closed surface rotated about its own axis, a sphere about an inclined one; null for other surfaces.
Handle(Geom_Surface) rotatedAboutOwnAxis(const Handle(Geom_Surface) &, double angle);

// Returns the surface of a face with its seam moved to the middle between two vertices that are far apart, if possible where it
// divides no border in `whole`. Null if neither a vertex nor such a border lies opposite the old seam, because half a turn is
// enough then. Also null for spheres, and for surfaces without an axis.
Handle(Geom_Surface) surfaceWithSeamBetweenVertices(const TopoDS_Face&, const TopTools_MapOfShape& whole);

// Moves the seam of a sheet with a single face by a quarter of a turn.
Outcome sheetWithSeamMoved(const TopoDS_Shape& sheet);

}   // namespace kel
