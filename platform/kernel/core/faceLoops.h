// The loops of a face as callers see them.
//
// The engine closes a cylinder's side with a seam, an edge that the face uses twice, and a sphere's pole with an edge
// without length. Callers must see neither: names, markers, counts and grips would. So the following are hidden:
//
//   - an edge without length;
//   - a seam across which the surface is smooth (one with a kink is a real edge that the face uses twice);
//   - a vertex that only hidden edges touch.
//
// A walk along the boundary that meets a seam goes on after the seam's other use, and passes an edge without length. So
// a cylinder's side has two loops of one edge each, and a sphere none. An open edge inside a face, as an imprint leaves
// it, makes a loop that runs there and back.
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
  bool reversed = false;   // the loop runs against it
};

using EdgeLoop = std::vector<EdgeUse>;

// Counter-clockwise about the face's normal, holes clockwise; the outer loop first. Order and starts depend on nothing
// but the face itself: a loop starts with the edge whose middle comes first on the surface (orderOf), and loops are
// sorted by these middles.
// Throws when the boundary does not close.
std::vector<EdgeLoop> loopsOf(const TopoDS_Face&);

// Whether the boundaries of all faces close, as a body needs them; known ones do.
bool hasClosedBorders(const TopoDS_Shape& shape, const TopTools_MapOfShape& known = {});

// An order for points on a surface, by u and then by v: positions in `places`, the first one first. The middle of an intersection
// curve, or a point inside a face, comes out a little different each time the same bodies are cut in another pose. Points whose u
// differs by no more than that stand together, and v decides among them. Periodic parameters count within one period.
std::vector<int> orderOf(std::vector<gp_Pnt2d> places, const Handle(Geom_Surface) &);

}   // namespace kel
