// Edges and wires from curves and points. Everything here is made anew: what a function is given may belong to a body
// and is only read.
#pragma once

#include "outcome.h"

#include <Geom_Curve.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Pnt.hxx>
#include <gp_Pnt2d.hxx>

#include <vector>

namespace kel {

// The piece of a curve between two parameters; null when it has no length or no end.
TopoDS_Edge edgeAlong(const Handle(Geom_Curve) & curve, double first, double last);
TopoDS_Edge edgeAlong(const Handle(Geom_Curve) & curve);   // all of it

// Returns a smooth curve on the surface of the face through places given by their parameters; straight between two. Equal
// neighbours count once. Null if fewer than two places are left, or one is not finite.
TopoDS_Edge edgeOnFace(const TopoDS_Face& face, const std::vector<gp_Pnt2d>& places);

// One wire of edges that follow each other in the order given, each forward or backward. It closes when the last one
// ends where the first begins. The history leads from each edge to the one that took its place; from its origin when these
// are given.
Outcome wireOf(const std::vector<TopoDS_Edge>& edges, const std::vector<TopoDS_Edge>& origins = {});

// Straight from point to point; equal neighbours count once.
Outcome wireThrough(const std::vector<gp_Pnt>& points);

// The edges of a wire as they follow each other, each oriented the way the wire runs.
std::vector<TopoDS_Edge> edgesAlong(const TopoDS_Shape& wire);

std::vector<TopoDS_Edge> turnedRound(std::vector<TopoDS_Edge> path);   // from its end to its start

// Returns the wires of a shape that belong to no face, and a wire for each loose edge.
std::vector<TopoDS_Wire> wiresOf(const TopoDS_Shape& shape);

Handle(Geom_Curve) curveAlong(const TopoDS_Edge& edge);   // trimmed to the edge, in the edge's direction

// Returns points along an edge, in its direction: `steps` in each span of its curve.
std::vector<gp_Pnt> pointsAlong(const TopoDS_Edge& edge, int steps);

gp_Pnt startOf(const TopoDS_Edge& edge);   // as the edge is oriented
gp_Pnt endOf(const TopoDS_Edge& edge);
gp_Pnt middleOf(const TopoDS_Edge& edge);   // by the parameters of its curve
bool isClosed(const TopoDS_Wire& wire);

}   // namespace kel
