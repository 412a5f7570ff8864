// Offsets of planar wires, edge by edge, from which tapered bodies are made.
#pragma once

#include "outcome.h"

#include <Geom_BSplineCurve.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Pln.hxx>

#include <optional>
#include <vector>

namespace kel {

// Returns the offset of a wire. It has sharp corners, and one edge for each edge of the wire; the history leads from each edge to
// its offset. A positive distance offsets to the left of the wire, as seen against the plane's normal. Fails if an edge would
// vanish.
Outcome offsetEdgeByEdge(const TopoDS_Wire& wire, const gp_Pln& plane, double distance);
Outcome offsetEdgeByEdge(const TopoDS_Wire& wire, const gp_Pln& plane,
                         const std::vector<double>& distances);   // one for each edge

// Extends a spline by at least `length` at both ends, so that offset edges can meet at convex corners. `first` and `last` are
// adjusted to remain the parameters of its old ends.
Handle(Geom_BSplineCurve)
  extendAtBothEnds(const Handle(Geom_BSplineCurve) & spline, double length, double& first, double& last);

// How far the outline of a section is offset inwards at the start and the end of the path. Negative distances enlarge it.
struct Insets
{
  double atStart = 0, atEnd = 0;

  explicit operator bool() const { return atStart != 0 || atEnd != 0; }
};

// Returns the plane in which a section is offset: its own, or for a straight section the one whose normal is nearest to
// `direction`. Nothing if the section is not planar, or is straight and parallel to `direction`.
std::optional<gp_Pln> planeOfSection(const TopoDS_Shape& section, const gp_Vec& direction);

// Returns the plane in which a wire of a profile is offset. Seen against its normal, the material lies to the left of the wire.
// `face` is the region that the wire bounds. Without it, the material is inside a closed wire, and to the left of an open one as
// seen against `direction`. Throws if there is no such plane.
gp_Pln insetPlaneOf(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& direction);

// Returns the wire, offset in the plane that insetPlaneOf returns. A positive distance takes material away. Throws if the profile
// has no room for it.
TopoDS_Wire insetWire(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& direction, double distance);

}   // namespace kel
