// Wires parallel to another one in its plane, edge by edge: what a taper makes of a section.
#pragma once

#include "outcome.h"

#include <Geom_BSplineCurve.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Pln.hxx>

#include <optional>
#include <vector>

namespace kel {

// Each edge has its parallel, so the result has as many edges as the wire, and the history leads to them. Corners stay
// sharp. The distance counts to the left of the way the wire runs, seen against the plane's normal. Fails when an edge
// would vanish.
Outcome parallelWire(const TopoDS_Wire& wire, const gp_Pln& plane, double distance);
Outcome parallelWire(const TopoDS_Wire& wire, const gp_Pln& plane,
                     const std::vector<double>& distances);   // one for each edge

// A spline that goes on beyond its ends, at least so far, for corners that move outwards; `first` and `last` stay the places where it ended.
Handle(Geom_BSplineCurve)
  prolonged(const Handle(Geom_BSplineCurve) & spline, double length, double& first, double& last);

// How far a section withdraws from its outline at the two ends of its way; negative distances let it grow.
struct Insets
{
  double atStart = 0, atEnd = 0;

  explicit operator bool() const { return atStart != 0 || atEnd != 0; }
};

// The plane in which a section withdraws: its own, and for a straight one that which stands across the direction. Nothing for
// edges that bend out of a plane or run along the direction.
std::optional<gp_Pln> planeOfSection(const TopoDS_Shape& section, const gp_Vec& direction);

// That in which a wire is narrowed, with the material to its left. `face` is the region that the wire bounds; without one a
// closed wire bounds its inside, and an open one has its material to the left, seen against the direction. Throws where
// there is none.
gp_Pln planeWithin(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& direction);

// The wire there: with a positive distance its material withdraws. Throws where there is no such wire.
TopoDS_Wire narrowed(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& direction, double distance);

}   // namespace kel
