// An order for points on a surface, by u and then by v.
//
// The middle of an intersection curve, or a point inside a face, comes out a little different each time the same bodies
// are cut in another pose. Points whose u differs by no more than that stand together, and v decides among them.
#pragma once

#include <Geom_Surface.hxx>
#include <gp_Pnt2d.hxx>

#include <vector>

namespace kel {

// Positions in `places`, the first one first. Periodic parameters count within one period.
std::vector<int> orderOf(std::vector<gp_Pnt2d> places, const Handle(Geom_Surface) &);

}   // namespace kel
