// Pcurves: the curves of edges in the parameters of the surfaces on which they lie.
#pragma once

#include <Geom2d_Curve.hxx>
#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>

#include <vector>

namespace kel {

// The parameters in which a surface is closed. The engine's own functions call it open as soon as its ends differ by rounding, as
// they do after a rotation.
struct ClosedDirections
{
  explicit ClosedDirections(const Handle(Geom_Surface) &);
  Standard_Boolean u = false, v = false;
};

// Returns the pcurve of an edge on a face. A seam has a different one when it is reversed.
Handle(Geom2d_Curve) pcurveOf(const TopoDS_Shape& edge, const TopoDS_Shape& face);

// Returns the best pcurve that is found for a curve; null if there is none. On a closed surface it may be off by whole periods.
Handle(Geom2d_Curve)
  projectedPcurve(const Handle(Geom_Surface) & surface, const Handle(Geom_Curve) & curve, double first, double last);

// Returns the curve in space for a pcurve. Its ends may be off by more than the engine's tolerance for points.
Handle(Geom_Curve)
  curveInSpace(const Handle(Geom2d_Curve) & flat, double first, double last, const Handle(Geom_Surface) & surface);

// Returns the whole periods by which a place on a closed surface has to be shifted to lie next to another one.
gp_Vec2d periodsBetween(const Handle(Geom_Surface) & surface, const gp_Pnt2d& from, const gp_Pnt2d& to);

// One end of a seam: the parameter along the seam, and the vertex.
struct SeamEnd
{
  double place;
  TopoDS_Vertex corner;
};
// Makes a seam from its start to its end, along u or v, for a face that begins at `begin` in the other parameter and ends a full
// period later.
TopoDS_Edge makeSeam(const TopoDS_Face& ground, bool isAlongU, double begin, const SeamEnd& start, const SeamEnd& end);

// Makes the degenerate edge at an apex or pole, from one value of u to another.
TopoDS_Edge makeDegenerateEdge(const TopoDS_Face& ground, const TopoDS_Vertex& corner, double v, double first,
                               double last);

// Returns the largest distance between a curve and its pcurve at these parameters.
double gapAlong(const Handle(Geom_Curve) & curve, const Handle(Geom2d_Curve) & pcurve,
                const Handle(Geom_Surface) & surface, const std::vector<double>& parameters);

// Raises the tolerance of an edge that slightly misses the face, so that it covers the gap. Leaves it as it is if the gap exceeds
// kJoinGap.
void coverGapByTolerance(const TopoDS_Edge& edge, const TopoDS_Face& face);

// Gives an edge a better pcurve if the present one misses the face. Stays within the same period.
void improvePcurve(const TopoDS_Edge& edge, const TopoDS_Face& face);

// Removes wrong pcurves on planes from those edges of `made` that are not in `before`. On a plane, an edge needs no pcurve, but the
// engine's blends leave some that lie elsewhere on the plane. Most of the engine ignores them, the rest gives wrong results.
void dropStrayPcurves(const TopoDS_Shape& made, const TopoDS_Shape& before);

}   // namespace kel
