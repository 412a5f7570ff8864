// The loops of a face as callers see them.
//
// The engine closes the side of a cylinder with a seam, which is an edge that the face uses twice, and a sphere with a degenerate
// edge at each pole. Callers must see neither, because names, markers, counts and grips would show them. So the following are
// hidden:
//
//   - a degenerate edge;
//   - a seam across which the surface is smooth (one with a kink is a real edge that the face uses twice);
//   - a vertex that only hidden edges touch.
//
// A loop that meets a seam continues after the other use of that seam, and skips a degenerate edge. So the side of a cylinder has
// two loops of one edge each, and a sphere has none. An open edge inside a face, as left by an imprint, makes a loop that runs
// there and back.
#pragma once

#include <Geom_Surface.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pnt2d.hxx>

#include <vector>

namespace kel {

struct EdgeUse
{
  TopoDS_Edge edge;        // oriented forward
  bool reversed = false;   // the loop runs against the edge
};

using EdgeLoop = std::vector<EdgeUse>;

// Returns the visible loops of a face, the outer one first. Outer loops run counter-clockwise about the normal of the face, holes
// clockwise. A loop starts with the edge whose midpoint comes first on the surface (orderOf), and loops are sorted by these
// midpoints, so that the order depends on nothing but the face. Throws if the boundary does not close.
std::vector<EdgeLoop> visibleLoopsOf(const TopoDS_Face&);

// True if the boundaries of all faces close, as a body needs them. Faces in `known` are not tested.
bool hasClosedBorders(const TopoDS_Shape& shape, const TopTools_MapOfShape& known = {});

// Returns the order of points on a surface by u and then by v, as indices into `places`. Points whose u is almost the same are
// ordered by v, because the midpoint of an intersection curve, or a point inside a face, differs slightly each time the same bodies
// are cut in another position. Periodic parameters are reduced to one period.
std::vector<int> orderOf(std::vector<gp_Pnt2d> places, const Handle(Geom_Surface) &);

}   // namespace kel
