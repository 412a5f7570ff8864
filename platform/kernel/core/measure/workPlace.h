// Where questions about lines are answered: around the origin and in one size. On small bodies, and far away, lines get lost
// between tolerances.
#pragma once

#include <Bnd_Box.hxx>
#include <TopoDS_Shape.hxx>
#include <gp_Trsf.hxx>

namespace kel {

inline constexpr double kWorkSize = 100;   // about

gp_Trsf toWorkPlace(const Bnd_Box&);

// The tolerances of a small body have grown with it on the way there. This gives the copy those of a body of that size, or
// its faces would reach beyond their borders.
void sharpen(const TopoDS_Shape& copy, const gp_Trsf& toWork);

}   // namespace kel
