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

// Points are stored row by row, each along v. A direction has count + degree + 1 knots. If it is periodic it has count + 1, of
// which the last is the first one a period later.
struct SplineNumbers
{
  int degree[2] = {0, 0};
  int count[2] = {0, 0};
  std::vector<double> knots[2];
  std::vector<gp_Pnt> points;
  std::vector<double> weights;   // empty if all are 1
};

Handle(Geom_BSplineSurface) surfaceFrom(const SplineNumbers&);
SplineNumbers splineNumbersOf(const Handle(Geom_BSplineSurface) & surface);

Handle(Geom_BSplineSurface) splineSurfaceOf(const TopoDS_Face& face);               // null for other surfaces
Handle(Geom_BSplineSurface) clamped(const Handle(Geom_BSplineSurface) & surface);   // same shape, but not periodic

bool closesSmoothly(const Handle(Geom_BSplineSurface) & surface, int direction);

// Moves the seam of a surface that closes in this direction to another place. Its shape stays the same, and so do parameters up to
// whole periods. Null if the surface has a crease at its old seam.
Handle(Geom_BSplineSurface) withSeamAt(double place, int direction, const Handle(Geom_BSplineSurface) &);

// Smaller weights are refused: the surface could run off towards infinity.
inline constexpr double kLeastWeight = 1e-6;

// Inserts a row of control points at an index, and a knot. In a periodic direction the index may count on past the last row, where
// the first one comes again.
Handle(Geom_BSplineSurface) withRow(const Handle(Geom_BSplineSurface) &, int direction, int index, double knot,
                                    const std::vector<gp_Pnt>& points, const std::vector<double>& weights);
Handle(Geom_BSplineSurface) withoutRow(const Handle(Geom_BSplineSurface) &, int direction, int index);
// Inserts a knot without changing the shape.
Handle(Geom_BSplineSurface) withKnot(const Handle(Geom_BSplineSurface) &, int direction, double knot, int multiplicity);
// Returns the spline surface with these degrees and knots that takes the values of a function at as many places as it has control
// points. Knots of a periodic direction are as in SplineNumbers.
Handle(Geom_BSplineSurface)
  interpolatingSurface(const std::function<gp_Pnt(double u, double v)>& value, const int degrees[2],
                       const std::vector<double> knots[2], const std::array<bool, 2>& isPeriodic = {});
// Returns a surface with other degrees and knots that follows the old one. The knots must have full multiplicity at both ends. A
// direction that closes smoothly becomes periodic.
Handle(Geom_BSplineSurface)
  rebuilt(const Handle(Geom_BSplineSurface) &, const int degrees[2], const std::vector<double> knots[2]);
// Extends a surface beyond a bound along its tangents there, by at least the length everywhere.
Handle(Geom_BSplineSurface) prolonged(const Handle(Geom_BSplineSurface) &, int direction, bool atEnd, double length);
// Returns the offset of a surface along its normals, or against them for a negative distance, with the same parameters. At knots
// where the derivatives of the surface jump, as between arcs, those of the offset jump too. Null if the surface has a crease or a
// place without a normal.
Handle(Geom_BSplineSurface) offsetSplineSurface(const Handle(Geom_BSplineSurface) &, double distance);
// The same between the given bounds, first those of u, then those of v. Beyond its own bounds the surface is extrapolated from its
// last spans.
Handle(Geom_BSplineSurface)
  offsetSplineSurface(const Handle(Geom_BSplineSurface) &, double distance, const std::array<double, 4>& bounds);
// Changes the control points as little as possible so that the surface passes through the point at (u, v), with the derivatives
// that are given.
Handle(Geom_BSplineSurface)
  deformedThrough(const Handle(Geom_BSplineSurface) &, double u, double v, const gp_Pnt& point,
                  const std::optional<gp_Vec>& alongU, const std::optional<gp_Vec>& alongV);

}   // namespace kel
