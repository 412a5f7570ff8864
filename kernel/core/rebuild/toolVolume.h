// A volume that is added to a body or removed from it. It was extruded or swept from a flat face of the body, or made to round an
// edge.
//
// The flat face lives on as the face at the far end of the volume. The other faces of the volume are joined with those that they
// continue; if there are none, they are new.
#pragma once

#include "../outcome.h"

namespace kel {

struct ToolVolume
{
  TopoDS_Shape solid;
  TopoDS_Shape end;         // the face at the far end; null if there is none, as after a full revolution
  std::vector<Made> rest;   // the other faces, with their entries for `Outcome::made` if they are new
};

// Adds the volume to the body or removes it. `face` is the one from which the volume was made; null if nothing of it is left.
Outcome mergeVolume(const TopoDS_Shape& body, const TopoDS_Shape& face, const ToolVolume&, bool remove);

}   // namespace kel
