// Extrusions and sweeps of kernel entities, with parameters as callers pass them. The profile is kept here: exported
// functions delete it if necessary.
#pragma once

#include "tree/topology.h"

namespace kel {

Status extrudeInto(BODY*& result, const ENTITY* profile, const VxModeler::SweepParams&, const VxGeVector3d& direction,
                   bool solid);
Status sweepInto(BODY*& result, const ENTITY* profile, const ENTITY* path, const VxModeler::SweepParams&,
                 const VxModeler::SweepRail&, bool solid);

// Numbers the sides and borders of a swept body by the edges of its profile, for lasting names refer to these numbers.
// An edge has the number that is attached to it, otherwise its index in the body.
void numberByProfile(Outcome&, const Body& profile);

}   // namespace kel
