// Joins faces that continue each other after a boolean.
#pragma once

#include "../outcome.h"

#include <vector>

namespace kel {

struct Body;

std::vector<TopoDS_Shape> facesOf(const Body&);

// Returns the edges of a cut, or of an intersection, across which a face made by the tool continues a face beside it. Lines that
// the blank had before are not included.
std::vector<TopoDS_Shape> flushEdgesAfterCut(const Outcome& cut, const TopoDS_Shape& blank, const TopoDS_Shape& tool);

// Joins the two faces beside each of these edges, unless they differ in colour, material or the like.
void joinFlushFaces(Body& combined, const std::vector<TopoDS_Shape>& flush);

}   // namespace kel
