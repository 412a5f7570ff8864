// The surfaces that the wires of a profile sweep over, and the body made of them.
#pragma once

#include "patchwork.h"
#include "profile.h"

namespace kel {

// The faces that one wire sweeps over.
struct SweptSides
{
  // Gives the faces that came from each edge. `first` and `last` are wires of the faces' own edges; null if the end is
  // a point or the path is closed.
  SweepResult swept;
  std::vector<TopoDS_Shape> faces;   // all facing the same way, in or out
};

// Side i of the patchwork belongs to edge i of the wire.
SweptSides sweptSidesOf(const TopoDS_Wire& wire, const Patchwork& patchwork);

// Returns the solid inside the sides of the first wire and outside those of the others, which are holes through it.
// Fails if an end is not planar.
Outcome solidInside(std::vector<SweptSides> sidesOfWires, const Profile& profile);

// Sweeps each wire of a profile. The wires of a face enclose a solid between planar caps, loose wires give sheets.
// `sidesOf` gets a wire and its face, which is null for a loose wire. It may throw.
using SidesOfWire = std::function<SweptSides(const TopoDS_Wire& wire, const TopoDS_Face& face)>;
Outcome sweepProfile(const Profile& profile, const SidesOfWire& sidesOf);

}   // namespace kel
