// The fillet along a closed line in which two faces meet, made by following a ball that rolls around it.
//
// The engine makes fillets from sections perpendicular to that line. If the ball rolls far from the line on the inner side of a
// bend, these sections are inclined or even cross each other, although the ball has room. So the path of the ball itself is
// followed here.
#pragma once

#include <Geom_BSplineSurface.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

#include <vector>

namespace kel {

struct IntersectionLoop
{
  std::vector<TopoDS_Edge> edges;   // the closed line in which the faces meet
  TopoDS_Face faces[2];             // both contain all of the edges
};

struct RolledFillet
{
  Handle(Geom_BSplineSurface) surface;   // its sections at constant u are arcs
  // Of each face: the line where the ball touches it, and a point between that line and the intersection.
  TopoDS_Edge rails[2];
  gp_Pnt below[2];
};

// Throws where the ball does not fit.
RolledFillet makeRolledFillet(const IntersectionLoop& loop, double radius);

}   // namespace kel
