// All curves in which two planes, cylinders, cones, balls or rings cross within their bounds.
//
// The engine approximates these curves, and near poles and seams it may miss them by far. Here they are followed by the
// formulas of both surfaces alone. So they come out alike wherever the surfaces stand. Each ends at seams, at poles and at
// places where the surfaces touch: there several curves may come together.
#pragma once

#include <BRepAdaptor_Surface.hxx>
#include <IntTools_Curve.hxx>
#include <gp_Pnt.hxx>

#include <optional>
#include <vector>

namespace kel {

// None when a surface has no such formula, or when a curve cannot be followed to its end. Where surfaces only touch, there is
// no curve. One that runs through a corner of the faces ends there.
std::optional<std::vector<IntTools_Curve>> curvesBetween(const BRepAdaptor_Surface& one,
                                                         const BRepAdaptor_Surface& other,
                                                         const std::vector<gp_Pnt>& corners);

// Whether lines, circles and other conics are all that they may have in common, and the engine knows them by formula. So it is of
// free forms, too, for here nothing is known of them.
bool meetInConics(const BRepAdaptor_Surface& one, const BRepAdaptor_Surface& other);

}   // namespace kel
