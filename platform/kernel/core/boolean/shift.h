// Moving a body by a tiny shift, so that what only touches another one parts from it or crosses it.
#pragma once

#include <TopoDS_Shape.hxx>
#include <gp_Vec.hxx>

#include <optional>
#include <vector>

namespace kel {

// A way for the tool along which no flush faces part; none when they leave no direction free.
std::optional<gp_Vec> shiftFor(const TopoDS_Shape& blank, const TopoDS_Shape& tool);

// True when a solid has walls, gaps or edges as small as the shift, which then is what made them.
bool hasSlivers(const TopoDS_Shape& result, const std::vector<TopoDS_Shape>& operands);

}   // namespace kel
