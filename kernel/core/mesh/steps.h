// Parameters at which curves and surfaces are divided, so that facets stay within the tolerances.
#pragma once

#include <Adaptor3d_Curve.hxx>
#include <Adaptor3d_Surface.hxx>
#include <Bnd_Box2d.hxx>

#include <vector>

namespace kel {

struct FacetSize
{
  double chord = 0;   // largest distance from the surface; 0: a small share of the body's size
  double angle = 0;   // between neighbouring facets, in radians; 0: chosen automatically
};

// Returns ascending parameters from start to end of a curve. The polyline through these points stays within the
// tolerances.
std::vector<double> dividingParametersOf(const Adaptor3d_Curve&, FacetSize);

// True if the surface is a plane, cylinder, cone or extrusion that is straight along u, or along v if `u` is false.
bool isStraightAlong(const Adaptor3d_Surface&, bool u);

// Returns values of u, or of v if `u` is false, at which a part of a surface is divided. They suit all isoparametric
// curves along that parameter.
std::vector<double> dividingParametersOf(const Adaptor3d_Surface&, const Bnd_Box2d& part, bool u, FacetSize);

}   // namespace kel
