// Faces on spline surfaces.
#pragma once

#include "outcome.h"

#include <Geom2d_Curve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Curve.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

// Its borders in the order of the outline, that at the start of v first.
Outcome wholeFace(const Handle(Geom_BSplineSurface) & surface);
// The same face on another surface: its borders keep their parameters.
Outcome movedOnto(const TopoDS_Face& face, const Handle(Geom_BSplineSurface) & surface);

// The same body with all its faces on spline surfaces.
Outcome onSplines(const TopoDS_Shape& body);

// The line on a surface over a straight way along one of its directions, at the pace of that way; null for others. The
// engine would approach it, and lose long ones.
Handle(Geom_Curve)
  isoUnder(const Handle(Geom2d_Curve) & way, double first, double last, const Handle(Geom_BSplineSurface) & surface);

// Which bound of the parameters that a face uses an edge runs along: 0 and 1 for u, 2 and 3 for v, -1 for none.
int boundOf(const TopoDS_Edge& edge, const TopoDS_Face& face);
bool fillsItsBounds(const TopoDS_Face& face);   // all its edges run along bounds

}   // namespace kel
