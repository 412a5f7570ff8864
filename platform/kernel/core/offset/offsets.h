// Bodies and sheets at a distance from others: grown, shrunk and hollowed solids, parallel and thickened sheets.
//
// Positive distances go along the faces' normals, out of a solid. Corners stay sharp. What has no room left at the
// distance goes: a fillet that the offset swallows becomes a sharp edge, a hole or slot that closes is gone, and so is a
// rib that becomes too thin. Where that cannot be done, or where faces would pass each other, the operation fails.
#pragma once

#include "../outcome.h"

namespace kel {

// The same faces at a distance.
Outcome offsetBody(const TopoDS_Shape& body, double distance);

// Walls of the given thickness, inside the solid for a negative one. Open faces leave a rim; without any the hollow is
// closed. The solid's faces live on, the other side of each wall is made from its face.
Outcome shellBody(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& openFaces, double thickness);

// New faces and borders, made from those of the sheet.
Outcome offsetSheet(const TopoDS_Shape& sheet, double distance);

Outcome thickenSheet(const TopoDS_Shape& sheet, double thickness);

// The same put together of cells, with walls that stand upright on its borders, also where these end at corners that cannot move to
// one place. For planes, cylinders, cones, balls and rings. The sheet's faces live on, the others are made from them and from its
// borders.
Outcome thickenedOfCells(const TopoDS_Shape& sheet, double thickness);

// The bare solid between one connected sheet, what it has become as part of a moved body, and walls over its borders.
Outcome betweenSkins(const TopoDS_Shape& sheet, const Outcome& moved);

}   // namespace kel
