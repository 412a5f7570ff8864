// The same solid with its seams and poles elsewhere.
//
// A closed surface has a seam, a ball two poles. They mean nothing, but the engine loses its way where one of them lies on
// a face of another body. So round faces get surfaces that are turned in themselves.
#pragma once

#include "../outcome.h"

#include <Geom_Surface.hxx>
#include <NCollection_DataMap.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

// Only faces near the other body. Fails when none of them is round, or when they cannot be laid anew.
Outcome withSeamsMoved(const TopoDS_Shape& body, const TopoDS_Shape& around);

// These faces on other surfaces of the same form, which begin elsewhere.
using Grounds = NCollection_DataMap<TopoDS_Shape, Handle(Geom_Surface), TopTools_ShapeMapHasher>;
Outcome laidAnew(const TopoDS_Shape& body, const Grounds&);

// The same. Borders that had a corner where a seam or a pole was begin elsewhere.
Outcome withSeamsAside(const TopoDS_Shape& body, const Grounds&);

// A round surface turned in itself; null for others.
Handle(Geom_Surface) turnedInItself(const Handle(Geom_Surface) &, double angle);

// The surface of a round face that has a corner or a border that has to stay whole right across from its seam: with the seam in the
// middle between two corners that are far apart, if it can be, at none of these borders. Null for others.
Handle(Geom_Surface) withSeamBetweenCorners(const TopoDS_Face&, const TopTools_MapOfShape& whole);

// The same for a sheet of one round face, a quarter of a turn on.
Outcome sheetWithSeamMoved(const TopoDS_Shape& sheet);

}   // namespace kel
