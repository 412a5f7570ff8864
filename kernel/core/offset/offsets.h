// Offset bodies: grown, shrunk and hollowed solids, offset and thickened sheets.
//
// Positive distances lead along the normals of faces, out of a solid. Edges stay sharp. What has no room at the distance
// disappears: a fillet that is smaller than the offset becomes a sharp edge, a hole or slot that closes is gone, and so is a rib
// that becomes too thin. The operation fails if the faces around cannot close the gap, or if faces would pass each other.
#pragma once

#include "../outcome.h"

namespace kel {

// Returns the body with all faces offset.
Outcome offsetBody(const TopoDS_Shape& body, double distance);

// Hollows a solid. Its walls lie inside if the thickness is negative, otherwise outside. Open faces are removed and leave a rim;
// without any the hollow is closed. The faces of the solid survive, and the other side of each wall is listed as made from its
// face.
Outcome shellBody(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& openFaces, double thickness);

// Returns an offset copy of a sheet, whose faces and free edges are listed as made from those of the sheet.
Outcome offsetSheet(const TopoDS_Shape& sheet, double distance);

Outcome thickenSheet(const TopoDS_Shape& sheet, double thickness);

// Thickens a sheet by uniting cells between its extended surfaces. The side faces are perpendicular to the sheet, even if free
// edges end at a vertex that cannot move to a single place. Applies to planes, cylinders, cones, spheres and tori. The faces of the
// sheet survive; the others are listed as made from them and from the free edges.
Outcome thickenByCells(const TopoDS_Shape& sheet, double thickness);

// Returns the solid between a connected sheet, its offset copy and side faces over its free edges. `moved` may be the outcome of
// offsetting a larger body. The solid is not checked.
Outcome solidBetweenSkins(const TopoDS_Shape& sheet, const Outcome& moved);

}   // namespace kel
