// Spline surfaces as numbers, and their edits. A surface is never changed: an edit gives a new one, null when it cannot
// be done. Directions are 0 for u and 1 for v.
#pragma once

#include <Geom_BSplineSurface.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Vec.hxx>

#include <array>
#include <functional>
#include <optional>
#include <vector>

namespace kel {

// Points run along v first. A direction takes count + degree + 1 knots; or count + 1, then it is periodic and the last
// knot is the first one a period later.
struct SplineNumbers
{
  int degree[2] = {0, 0};
  int count[2] = {0, 0};
  std::vector<double> knots[2];
  std::vector<gp_Pnt> points;
  std::vector<double> weights;   // none: all alike
};

Handle(Geom_BSplineSurface) surfaceFrom(const SplineNumbers&);
SplineNumbers numbersOf(const Handle(Geom_BSplineSurface) & surface);

Handle(Geom_BSplineSurface) splineUnder(const TopoDS_Face& face);                   // null for other surfaces
Handle(Geom_BSplineSurface) clamped(const Handle(Geom_BSplineSurface) & surface);   // without periods

bool closesSmoothly(const Handle(Geom_BSplineSurface) & surface, int direction);

// Exactly the same shape, which begins and ends elsewhere in a direction that closes. Places keep their numbers, up to whole
// rounds. Null when it closes in a corner.
Handle(Geom_BSplineSurface) begunAt(double place, int direction, const Handle(Geom_BSplineSurface) &);

// Lower weights let a surface run away.
inline constexpr double kLeastWeight = 1e-6;

// A row of points more, at a place among the old rows, and a knot more. A periodic direction counts on after its last row,
// where the first one comes again.
Handle(Geom_BSplineSurface) withRow(const Handle(Geom_BSplineSurface) &, int direction, int index, double knot,
                                    const std::vector<gp_Pnt>& points, const std::vector<double>& weights);
Handle(Geom_BSplineSurface) withoutRow(const Handle(Geom_BSplineSurface) &, int direction, int index);
// Exactly the same shape.
Handle(Geom_BSplineSurface) withKnot(const Handle(Geom_BSplineSurface) &, int direction, double knot, int multiplicity);
// Meets a surface in as many places as it has points. Knots of a periodic direction are as in SplineNumbers.
Handle(Geom_BSplineSurface) surfaceLike(const std::function<gp_Pnt(double u, double v)>& value, const int degrees[2],
                                        const std::vector<double> knots[2], const std::array<bool, 2>& isPeriodic = {});
// The knots have full multiplicity at both ends. A direction that closes smoothly becomes periodic.
Handle(Geom_BSplineSurface)
  rebuilt(const Handle(Geom_BSplineSurface) &, const int degrees[2], const std::vector<double> knots[2]);
// Goes on beyond a bound as it arrives there, along straight lines. None is shorter than the length.
Handle(Geom_BSplineSurface) prolonged(const Handle(Geom_BSplineSurface) &, int direction, bool atEnd, double length);
// At a distance along the normals, or against them below 0, with the same parameters. It bends where the other does not run
// evenly through a knot, as surfaces of arcs do. Null where there are no normals, and for surfaces with creases.
Handle(Geom_BSplineSurface) parallelSurface(const Handle(Geom_BSplineSurface) &, double distance);
// The same between these bounds of u, then of v. Beyond its own the surface goes on as in its last spans.
Handle(Geom_BSplineSurface)
  parallelSurface(const Handle(Geom_BSplineSurface) &, double distance, const std::array<double, 4>& bounds);
// Passes the point, and with the derivatives that are given, by the smallest change of its points.
Handle(Geom_BSplineSurface) movedThrough(const Handle(Geom_BSplineSurface) &, double u, double v, const gp_Pnt& point,
                                         const std::optional<gp_Vec>& alongU, const std::optional<gp_Vec>& alongV);

}   // namespace kel
