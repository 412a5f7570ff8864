// Solids made hollow.
#pragma once

#include "../outcome.h"

namespace kel {

// Walls of the given thickness, inside the solid for a negative one. Open faces leave a rim; without any the hollow is
// closed. The solid's faces live on, the other side of each wall is made from its face.
Outcome shellBody(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& openFaces, double thickness);

}   // namespace kel
