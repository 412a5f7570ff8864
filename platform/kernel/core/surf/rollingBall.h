// The rounding that a ball leaves when it rolls all around the closed line in which two faces meet.
//
// The engine looks at such a corner in sections across the line. Where the ball rolls far from it on the inner side of a
// bend, these sections lean or even cross each other, though the ball has room. So the way of the ball itself is followed.
#pragma once

#include <Geom_BSplineSurface.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

#include <vector>

namespace kel {

struct Corner
{
  std::vector<TopoDS_Edge> edges;   // all around
  TopoDS_Face faces[2];             // both have all of them
};

struct RolledFillet
{
  Handle(Geom_BSplineSurface) surface;   // its sections at constant u are arcs
  // Of each face: the line where the ball touches it, and a point beyond that line.
  TopoDS_Edge rails[2];
  gp_Pnt beyond[2];
};

// Throws where the ball does not fit.
RolledFillet rollAround(const Corner& corner, double radius);

}   // namespace kel
