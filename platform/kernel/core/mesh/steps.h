// Where a line or a surface is divided so that facets follow it.
#pragma once

#include <Adaptor3d_Curve.hxx>
#include <Adaptor3d_Surface.hxx>
#include <Bnd_Box2d.hxx>

#include <vector>

namespace kel {

struct FacetSize
{
  double chord = 0;   // largest distance from the surface; 0: a small share of the body's size
  double angle = 0;   // between neighbouring facets, in radians; 0: chosen
};

// Rising parameters from end to end of a curve. The lines between those places stray no farther than the size allows.
std::vector<double> stepsAlong(const Adaptor3d_Curve&, FacetSize);

// Whether a surface runs straight on where u, or else v, grows.
bool isStraight(const Adaptor3d_Surface&, bool u);

// The same for the lines of a surface in which u, or else v, grows; together for all of them within a part.
std::vector<double> stepsAcross(const Adaptor3d_Surface&, const Bnd_Box2d& part, bool u, FacetSize);

}   // namespace kel
