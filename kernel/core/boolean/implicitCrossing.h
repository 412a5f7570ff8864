// The curves in which two planes, cylinders, cones, spheres or tori cross within their bounds.
//
// The engine approximates these curves, and near poles and seams it may miss them by far. Here they are traced by the implicit
// functions of both surfaces alone, so they are the same wherever the surfaces stand. Each curve ends at seams, at poles and at
// points where the surfaces touch, because several curves may meet there.
#pragma once

#include <BRepAdaptor_Surface.hxx>
#include <IntTools_Curve.hxx>
#include <gp_Pnt.hxx>

#include <optional>
#include <vector>

namespace kel {

// Returns all curves in which the surfaces cross. Nothing if a surface has no implicit function, or if a curve cannot be traced to
// its end. Surfaces that only touch have no curve. A curve through one of `corners`, the common vertices of the faces, ends there.
std::optional<std::vector<IntTools_Curve>> intersectionCurves(const BRepAdaptor_Surface& one,
                                                              const BRepAdaptor_Surface& other,
                                                              const std::vector<gp_Pnt>& corners);

// True if the engine has a formula for all curves that the two surfaces can have in common, which are then lines, circles and other
// conics. Also true for spline surfaces, about which nothing is known here.
bool meetInConics(const BRepAdaptor_Surface& one, const BRepAdaptor_Surface& other);

}   // namespace kel
