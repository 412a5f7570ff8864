// Faces on spline surfaces.
#pragma once

#include "outcome.h"

#include <Geom2d_Curve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Curve.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

// Returns the face on a whole surface. Its borders are listed in `made` in the order of the outline, beginning at the
// lower bound of v.
Outcome wholeFace(const Handle(Geom_BSplineSurface) & surface);
// Returns the face, moved onto another surface. Its borders keep their parameters on the surface.
Outcome replaceSurface(const TopoDS_Face& face, const Handle(Geom_BSplineSurface) & surface);

// Returns the body with all its faces on spline surfaces.
Outcome convertFacesToSplines(const TopoDS_Shape& body);

// Returns the curve in space for a pcurve that runs straight along u or v, with the same parameters. Null for other
// pcurves. The engine would only approximate such a curve, and fails for long ones.
Handle(Geom_Curve) isoCurveOf(const Handle(Geom2d_Curve) & pcurve, double first, double last,
                              const Handle(Geom_BSplineSurface) & surface);

// Returns the bound of the face's parameter range along which an edge runs: 0 or 1 for u, 2 or 3 for v, -1 for none.
int parameterBoundOf(const TopoDS_Edge& edge, const TopoDS_Face& face);
bool fillsParameterRange(const TopoDS_Face& face);   // all its edges run along bounds of its parameters

}   // namespace kel
