// Conversions between sheets and solids, and the solids that several sheets enclose.
#pragma once

#include "../outcome.h"

#include <gp_Pln.hxx>

#include <functional>

class BRepBuilderAPI_Sewing;

namespace kel {

// Reverses faces until neighbours have the same orientation. The first face of each connected piece stays as it is.
// Fails if the sheet has only one side.
Outcome orientFaces(const TopoDS_Shape& sheet);

// Returns one solid for each closed shell, with the shells inside it as its voids. Sheets whose edges only coincide are
// sewn first. Does not apply if an edge stays open.
Outcome solidOf(const TopoDS_Shape& sheet);

Outcome sheetOf(const TopoDS_Shape& body);

// Returns the solids into which sheets divide the space between them.
Outcome cellsBetween(const std::vector<TopoDS_Shape>& sheets);

// Returns the union of those cells between the sheets for which `belongs` is true, without the faces between them.
// Empty if there are none.
Outcome unitedCells(const std::vector<TopoDS_Shape>& sheets,
                    const std::function<bool(const TopoDS_Shape& cell)>& belongs);

// Returns the volume that sheets enclose together, without their parts that stick out; empty if they enclose none. Gaps
// between their edges are closed if they are narrower than a thousandth of the whole and a tenth of every face.
Outcome enclosedVolume(const std::vector<TopoDS_Shape>& sheets);

// Returns a planar sheet with all faces on the given plane and their normals along its axis, however they were oriented
// before. Does not apply to a sheet in another plane.
Outcome orientedOnPlane(const gp_Pln& plane, const TopoDS_Shape& sheet);

// Joins edges and vertices that lie within the distance of each other.
Outcome sew(const TopoDS_Shape& sheets, double distance);

// Returns the history of entities that went through the engine's sewing.
Handle(BRepTools_History) historyOfSewing(const TopoDS_Shape& input, const BRepBuilderAPI_Sewing& engine);

}   // namespace kel
