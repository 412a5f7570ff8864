// A face that goes all around an axis, and is as narrow as one corner somewhere on its way. A seam elsewhere has it in two
// pieces. Through that corner it leaves it whole.
#pragma once

#include <TopTools_MapOfShape.hxx>

#include <vector>

namespace kel {

// Out of its pieces, without the edges between them; null where there is no such corner.
TopoDS_Shape wholeWhenPinched(const std::vector<TopoDS_Shape>& pieces, const TopTools_MapOfShape& between);

}   // namespace kel
