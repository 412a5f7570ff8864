// What must hold of the results of edits wherever one looks: points beside the skin of the body before say on which side of
// the new one they have to lie. Each function returns what does not hold, or nothing.
#pragma once

#include "skinPoints.h"

#include <functional>
#include <string>
#include <vector>

namespace kel::test {

std::string faultOfOffset(const TopoDS_Shape& before, const TopoDS_Shape& after, double distance);

std::string faultOfShell(const TopoDS_Shape& before, const TopoDS_Shape& after, const std::vector<TopoDS_Shape>& open,
                         double thickness);

// Where a place on a moved face has to lie afterwards.
using Way = std::function<gp_Pnt(const SkinPoint&)>;

// `stays`: faces beside the moved ones are not taken along.
std::string faultOfMoved(const TopoDS_Shape& before, const TopoDS_Shape& after, const std::vector<TopoDS_Shape>& faces,
                         const Way& way, bool stays);

// The same for an edge or a corner: it is one at its new place, and faces that it does not touch stay, unless they go on from those
// that it touches.
std::string faultOfMovedBorder(const TopoDS_Shape& before, const TopoDS_Shape& after, const TopoDS_Shape& entity,
                               const gp_Trsf& motion);

// The other faces are where they were.
std::string faultOfRemoved(const TopoDS_Shape& before, const TopoDS_Shape& after,
                           const std::vector<TopoDS_Shape>& faces);

// Nothing has changed farther than `reach` from these edges and those that continue them smoothly.
std::string faultOfBlended(const TopoDS_Shape& before, const TopoDS_Shape& after,
                           const std::vector<TopoDS_Shape>& edges, double reach);

// What was drawn is added to the body or taken away from it, and nothing else.
std::string faultOfMerged(const TopoDS_Shape& before, const TopoDS_Shape& drawn, const TopoDS_Shape& after,
                          bool isRemoved);

std::string faultOfThickened(const TopoDS_Shape& sheet, const TopoDS_Shape& after, double thickness);

}   // namespace kel::test
