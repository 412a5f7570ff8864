// A rounding between two sheets that cross each other, or would do so a little beyond their borders.
//
// The sheets are cut along their common line. Of each the part around the picked point stays, and the edge between the
// two parts is rounded; so the picks choose one of four fillets.
#pragma once

#include "outcome.h"

#include <gp_Pnt.hxx>

namespace kel {

struct SurfaceFillet
{
  Outcome fillet;          // a failure here stands for all
  Outcome first, second;   // the sheets cut back to the fillet
};

// Sections of the fillet at constant u are arcs.
SurfaceFillet filletBetween(const TopoDS_Shape& first, const gp_Pnt& firstPick, const TopoDS_Shape& second,
                            const gp_Pnt& secondPick, double radius);

}   // namespace kel
