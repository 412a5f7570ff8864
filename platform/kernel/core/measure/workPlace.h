// Where questions about lines are answered: around the origin and in one size. On small bodies, and far away, lines get lost
// between tolerances.
#pragma once

#include <Bnd_Box.hxx>
#include <gp_Trsf.hxx>

namespace kel {

inline constexpr double kWorkSize = 100;   // about

gp_Trsf toWorkPlace(const Bnd_Box&);

}   // namespace kel
