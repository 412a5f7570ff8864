// Edges and wires from curves and points. All functions return new entities: those that they are given may belong to a body and are
// only read.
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

// Returns an edge along a curve between two parameters; null if it has no length or no end.
TopoDS_Edge edgeAlong(const Handle(Geom_Curve) & curve, double first, double last);
TopoDS_Edge edgeAlong(const Handle(Geom_Curve) & curve);   // all of it

// Returns a smooth curve on the surface of the face through places given by their parameters; straight between two. Equal
// neighbours count once. Null if fewer than two places are left, or one is not finite.
TopoDS_Edge edgeOnFace(const TopoDS_Face& face, const std::vector<gp_Pnt2d>& places);

// Joins edges that follow each other in the given order, forward or backward, to a wire. The wire is closed if the last edge ends
// where the first one begins. The history leads from each edge to its copy in the wire; with `origins` it leads from the edge's
// origin instead.
Outcome wireOf(const std::vector<TopoDS_Edge>& edges, const std::vector<TopoDS_Edge>& origins = {});

// Returns a wire of straight edges from point to point. Equal neighbours count once.
Outcome wireThrough(const std::vector<gp_Pnt>& points);

// Returns the edges of a wire as they follow each other, each oriented the way the wire runs.
std::vector<TopoDS_Edge> edgesAlong(const TopoDS_Shape& wire);

std::vector<TopoDS_Edge> reversedPath(std::vector<TopoDS_Edge> path);   // from its end to its start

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
