// Sweeps of entities: parameters as callers give them, bodies out. Nothing is consumed here, that is up to the exported
// functions.
#pragma once

#include "tree/topology.h"

namespace kel {

Status extrudeInto(BODY*& result, const ENTITY* profile, const VxModeler::SweepParams&, const VxGeVector3d& direction,
                   bool solid);
Status sweepInto(BODY*& result, const ENTITY* profile, const ENTITY* path, const VxModeler::SweepParams&,
                 const VxModeler::SweepRail&, bool solid);

// Sides and borders take the numbers by which names know the profile's edges: those attached to them, else their
// places.
void numberByProfile(Outcome&, const Body& profile);

}   // namespace kel
