// The nearest place to a point, on a curve and on any part of a body.
#pragma once

#include "../shape/facePatch.h"

#include <BRepAdaptor_Curve.hxx>
#include <TopoDS_Shape.hxx>

#include <optional>

namespace kel {

struct CurvePlace
{
  double t = 0;
  gp_Pnt point;
  double distance = 0;
};

// Returns the nearest place within the range of the edge. If several places are equally near, returns the one with the
// smallest parameter.
CurvePlace nearestOn(const BRepAdaptor_Curve&, const gp_Pnt&);

struct ShapePlace
{
  gp_Pnt point;
  double distance = 0;
};

// Returns the nearest point on faces, edges and vertices, also for a point inside a solid. Nothing for a shape without
// geometry.
std::optional<ShapePlace> nearestOn(const TopoDS_Shape&, const gp_Pnt&);

// The same for a face, and fast for many points on the same spline surface.
std::optional<ShapePlace> nearestOnFace(const FacePatch&, const gp_Pnt&);

}   // namespace kel
