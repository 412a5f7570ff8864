// Moving, turning, mirroring and scaling shapes, with a history that leads each part to its image.
#pragma once

#include "outcome.h"

class gp_Trsf;

namespace kel {

// Always new geometry: no shape in a tree carries a placement of its own.
Outcome transformed(const TopoDS_Shape&, const gp_Trsf&);

}   // namespace kel
