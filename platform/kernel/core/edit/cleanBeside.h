// Joins faces that an edit has added with the old ones they continue. Nothing else on the body is joined: borders that
// somebody imprinted stay.
#pragma once

#include "../outcome.h"

namespace kel {

Outcome cleanBeside(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& newFaces);

}   // namespace kel
