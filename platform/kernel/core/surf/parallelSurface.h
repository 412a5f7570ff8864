// A spline surface at a distance from another, with the same parameters.
#pragma once

#include <Geom_BSplineSurface.hxx>

#include <array>

namespace kel {

// Along the normals, or against them below 0. It bends where the other does not run evenly through a knot, as surfaces of
// arcs do. Null where there are no normals, and for surfaces with creases.
Handle(Geom_BSplineSurface) parallelSurface(const Handle(Geom_BSplineSurface) & surface, double distance);
// The same between these bounds of u, then of v. Beyond its own the surface goes on as in its last spans.
Handle(Geom_BSplineSurface)
  parallelSurface(const Handle(Geom_BSplineSurface) & surface, double distance, const std::array<double, 4>& bounds);

}   // namespace kel
