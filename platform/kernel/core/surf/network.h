// A surface through a grid of curves.
//
// Every curve of one family crosses every one of the other. The surface blends the curves of each family and takes away
// what both have in common, the crossings; so it passes through all of them. It ends in the outermost curves.
#pragma once

#include "outcome.h"

#include <TopoDS_Wire.hxx>

#include <vector>

namespace kel {

// The first border listed as made is that along the first u curve.
Outcome surfaceThroughGrid(const std::vector<TopoDS_Wire>& uCurves, const std::vector<TopoDS_Wire>& vCurves);

}   // namespace kel
