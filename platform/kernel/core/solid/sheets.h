// Sheets that become solids, and solids that become sheets.
#pragma once

#include "../outcome.h"

#include <gp_Pln.hxx>

#include <functional>

class BRepBuilderAPI_Sewing;

namespace kel {

// Turns faces until neighbours look the same way. The first face of each connected piece stays as it is. Fails on a
// sheet that has only one side.
Outcome orientFaces(const TopoDS_Shape& sheet);

// One solid for each closed skin, with the skins inside it as its voids. Sheets whose borders only coincide are joined
// first. Does not apply when a border stays open.
Outcome solidOf(const TopoDS_Shape& sheet);

// The same faces, bounding nothing.
Outcome sheetOf(const TopoDS_Shape& body);

// The solids into which sheets divide the space between them.
Outcome cellsBetween(const std::vector<TopoDS_Shape>& sheets);

// Those of them that belong to a body, as one without the faces between them; empty for none.
Outcome unitedCells(const std::vector<TopoDS_Shape>& sheets,
                    const std::function<bool(const TopoDS_Shape& cell)>& belongs);

// The volume that sheets enclose together, without their parts that stick out; empty when they enclose none.
Outcome enclosedVolume(const std::vector<TopoDS_Shape>& sheets);

// A planar sheet with all its faces on one plane and looking its way, whichever way they looked before. Does not apply
// to a sheet that lies elsewhere.
Outcome laidOn(const gp_Pln& plane, const TopoDS_Shape& sheet);

// Joins edges and vertices that lie within the distance of each other.
Outcome sew(const TopoDS_Shape& sheets, double distance);

// What the engine's sewing has made of the entities of a shape that it was given.
Handle(BRepTools_History) historyOfSewing(const TopoDS_Shape& input, const BRepBuilderAPI_Sewing& engine);

}   // namespace kel
