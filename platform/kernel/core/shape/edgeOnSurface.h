// Curves by the parameters of the surfaces that they lie on.
#pragma once

#include <Geom2d_Curve.hxx>
#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>

namespace kel {

// In which ways a surface closes. It says no itself as soon as its ends differ by rounding, as they do when it was turned.
struct ClosedWays
{
  explicit ClosedWays(const Handle(Geom_Surface) &);
  Standard_Boolean u = false, v = false;
};

// The best there is, null when there is none. It may lie on another round of a surface that closes.
Handle(Geom2d_Curve)
  curveOn(const Handle(Geom_Surface) & surface, const Handle(Geom_Curve) & curve, double first, double last);

}   // namespace kel
