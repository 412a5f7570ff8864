// How far a point lies off a surface.
#pragma once

#include <Geom_Surface.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

namespace kel {

struct SurfaceGap
{
  double distance = 0;
  gp_Vec away;   // in which it grows
};

// From the whole surface, exact for planes and round ones. Throws where the surface has no direction.
SurfaceGap gapTo(const Handle(Geom_Surface) & surface, const gp_Pnt& point);

}   // namespace kel
