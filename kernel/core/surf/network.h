// A surface through a grid of curves.
//
// Every curve of one family crosses every curve of the other. The surface passes through all of them and ends at the
// outermost ones.
#pragma once

#include "outcome.h"

#include <TopoDS_Wire.hxx>

#include <vector>

namespace kel {

// Of the borders that the outcome lists in `made`, the first one runs along the first u curve.
Outcome surfaceThroughGrid(const std::vector<TopoDS_Wire>& uCurves, const std::vector<TopoDS_Wire>& vCurves);

}   // namespace kel
