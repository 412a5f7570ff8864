// Curves by the parameters of the surfaces that they lie on.
#pragma once

#include <Geom2d_Curve.hxx>
#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>

#include <vector>

namespace kel {

// In which ways a surface closes. It says no itself as soon as its ends differ by rounding, as they do when it was turned.
struct ClosedWays
{
  explicit ClosedWays(const Handle(Geom_Surface) &);
  Standard_Boolean u = false, v = false;
};

// Where an edge runs on the face, by its parameters there. A seam has another place when it is reversed.
Handle(Geom2d_Curve) pathOf(const TopoDS_Shape& edge, const TopoDS_Shape& face);

// The best there is, null when there is none. It may lie on another round of a surface that closes.
Handle(Geom2d_Curve)
  curveOn(const Handle(Geom_Surface) & surface, const Handle(Geom_Curve) & curve, double first, double last);

// The other way: where parameters lead on a surface. It may not come as near to the ends as the engine counts for one place.
Handle(Geom_Curve)
  inSpace(const Handle(Geom2d_Curve) & flat, double first, double last, const Handle(Geom_Surface) & surface);

// How many rounds lead from a place on a surface that closes to the round of another one.
gp_Vec2d roundsBetween(const Handle(Geom_Surface) & surface, const gp_Pnt2d& from, const gp_Pnt2d& to);

// A seam along u or v from its start to its end, for a face that begins there and ends a whole round later.
struct SeamEnd
{
  double place;
  TopoDS_Vertex corner;
};
TopoDS_Edge seamOn(const TopoDS_Face& ground, bool isAlongU, double begin, const SeamEnd& start, const SeamEnd& end);

// The edge without length at a tip or pole, along u from one place to another.
TopoDS_Edge tipOn(const TopoDS_Face& ground, const TopoDS_Vertex& corner, double v, double first, double last);

// How far a curve is from its place on a surface, at the worst of these parameters.
double gapAlong(const Handle(Geom_Curve) & curve, const Handle(Geom2d_Curve) & path,
                const Handle(Geom_Surface) & surface, const std::vector<double>& parameters);

// What few looks have found on a face may still miss it between those by a little more than the edge says. Then it says more.
void coverGap(const TopoDS_Edge& edge, const TopoDS_Face& face);

// Gives an edge whose place misses the face a better one, on the same round.
void layExactly(const TopoDS_Edge& edge, const TopoDS_Face& face);

// An edge has its place on a plane by itself. The engine keeps a curve there all the same, and its blends leave some that lie
// elsewhere on the plane: most of the engine never looks at them, the rest goes astray. This takes them from the edges of `made`
// that `before` has not had.
void dropStrayCurves(const TopoDS_Shape& made, const TopoDS_Shape& before);

}   // namespace kel
