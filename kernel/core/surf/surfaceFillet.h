// A fillet between two sheets that intersect, or would do so a little beyond their borders.
//
// The sheets are divided along their intersection. Of each sheet the part around the picked point is kept, and the edge
// between both parts is rounded. So the picks select one of four fillets.
#pragma once

#include "outcome.h"

#include <gp_Pnt.hxx>

namespace kel {

struct SurfaceFillet
{
  Outcome fillet;          // if this is a failure, there are no sheets either
  Outcome first, second;   // the sheets cut back to the fillet
};

// Sections of the fillet at constant u are arcs.
SurfaceFillet filletBetween(const TopoDS_Shape& first, const gp_Pnt& firstPick, const TopoDS_Shape& second,
                            const gp_Pnt& secondPick, double radius);

}   // namespace kel
