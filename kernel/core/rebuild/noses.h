// Free-form faces that turn back around a nose, like the skin of a wing that leads from the trailing edge around the nose and back.
// The nose of a face that closes in a corner, like the side of a solid over a closed spline, is opposite that corner.
#pragma once

#include "../outcome.h"

#include <functional>
#include <vector>

namespace kel {

// Approximated faces, whose curvature jumps within them, may close in a corner where they should be smooth. Other algorithms often
// manage such a face as a whole, so it is only divided on request.
enum class Noses { exact, approximated };

// Divides the given faces at their noses, and runs the edit on the divided body. Once such a face is offset, its two sides meet in
// another place than before, and no algorithm finds that place within a single face. Fails if none of the faces has a nose.
Outcome editDividedAtNoses(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces,
                           const std::function<Outcome(const Outcome& divided)>& edit, Noses = Noses::exact);

}   // namespace kel
