// Points that a user picked on a sheet.
#pragma once

#include <TopoDS_Shape.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <optional>

namespace kel {

// Where the line of sight through a picked point meets the sheet, nearest to the point; of places as near as each other
// the one on the side of the viewer, to whom `view` points. Nothing where it does not, or without a direction.
std::optional<gp_Pnt> seenAt(const TopoDS_Shape& sheet, const gp_Pnt& pick, const gp_Vec& view);

}   // namespace kel
