// Checks of edited bodies at places all over them: points beside the surface of the old body must lie inside or outside the new
// one. Each function returns the first fault, or an empty text.
#pragma once

#include "surfacePoints.h"

#include <functional>
#include <string>
#include <vector>

namespace kel::test {

std::string faultOfOffset(const TopoDS_Shape& before, const TopoDS_Shape& after, double distance);

std::string faultOfShell(const TopoDS_Shape& before, const TopoDS_Shape& after, const std::vector<TopoDS_Shape>& open,
                         double thickness);

// Returns where a point on a moved face must lie afterwards.
using Motion = std::function<gp_Pnt(const SurfacePoint&)>;

// Checks that these faces have moved to their new places. If `othersStay`, also checks that faces away from them have not moved.
std::string faultOfMoved(const TopoDS_Shape& before, const TopoDS_Shape& after, const std::vector<TopoDS_Shape>& faces,
                         const Motion& way, bool othersStay);

// Checks a moved edge or vertex: there must be one at its new place. Faces that it does not touch must stay, except for the
// neighbours and smooth continuations of those that it touches.
std::string faultOfMovedBorder(const TopoDS_Shape& before, const TopoDS_Shape& after, const TopoDS_Shape& entity,
                               const gp_Trsf& motion);

// Checks that all faces are where they were, except for the removed ones and those near them.
std::string faultOfRemoved(const TopoDS_Shape& before, const TopoDS_Shape& after,
                           const std::vector<TopoDS_Shape>& faces);

// Checks that nothing has changed farther than `reach` from these edges and those that continue them smoothly.
std::string faultOfBlended(const TopoDS_Shape& before, const TopoDS_Shape& after,
                           const std::vector<TopoDS_Shape>& edges, double reach);

// Checks that the drawn solid was added to the body or removed from it, and that nothing else has changed.
std::string faultOfMerged(const TopoDS_Shape& before, const TopoDS_Shape& drawn, const TopoDS_Shape& after,
                          bool isRemoved);

std::string faultOfThickened(const TopoDS_Shape& sheet, const TopoDS_Shape& after, double thickness);

}   // namespace kel::test
