// Joins faces that continue each other after a boolean.
#pragma once

#include "../outcome.h"

#include <vector>

namespace kel {

struct Body;

std::vector<TopoDS_Shape> facesOf(const Body&);

// Joins the two faces beside each of these edges, unless they differ in colour, material or the like.
void joinFlushFaces(Body& combined, const std::vector<TopoDS_Shape>& flush);

}   // namespace kel
