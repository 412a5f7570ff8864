// Gives faces of a body new surfaces, and lets everything around meet again: vertices at the intersections of the
// surfaces, edges between them. The number of faces, edges and vertices stays the same; a change that would need more
// or fewer of them fails.
//
// Offsets and tapers work in this way on planes, cylinders, cones, spheres and tori, of which nearly all bodies
// consist. The result is exact, and only the given faces and their neighbours change.
#pragma once

#include "../outcome.h"

#include <Geom_Surface.hxx>
#include <gp_Pnt.hxx>
#include <gp_Trsf.hxx>

#include <utility>
#include <vector>

namespace kel {

// A new surface for a face. Its normal points to the same side as that of the old surface.
struct NewSurface
{
  TopoDS_Shape face;
  Handle(Geom_Surface) surface;
  gp_Trsf motion = {};   // by which the old surface was moved, if it was; its seams move along
  // Free edges follow vertices that cannot stay over their old position; otherwise this fails.
  bool freeEdgesFollow = false;
  // New positions of vertices, if they are known. Between faces that now lie in one plane they could not be computed.
  std::vector<std::pair<TopoDS_Shape, gp_Pnt>> corners = {};
  bool isLonger = false;   // the new surface is the old one, only extended
};

// Gives faces new surfaces. Also fails if nothing would move.
Outcome resurface(const TopoDS_Shape& body, const std::vector<NewSurface>&);

// Removes fillets, chamfers and the like, so that the faces on both sides of each meet in one edge.
Outcome collapseToEdges(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& strips);

// Removes faces such as the top of a pyramid frustum or the bevel of a corner, so that the faces around each meet in
// one point.
Outcome shrinkToPoints(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces);

}   // namespace kel
