// Where a blend ends between other faces, or several meet, the engine closes the gap with a patch that may miss its own borders
// by a hundredth of the blend's width, or pass through the faces beside it. Such a patch gets a surface that does neither.
#pragma once

#include "../outcome.h"

#include <functional>

namespace kel {

// The blend as it was where nothing misses, no better patch is found, or the result is not wanted.
Outcome withFittingPatches(const TopoDS_Shape& body, Outcome blended, double width,
                           const std::function<bool(const TopoDS_Shape& blended)>& isWanted);

}   // namespace kel
