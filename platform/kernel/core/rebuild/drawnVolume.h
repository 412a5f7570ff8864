// A volume that was drawn from a flat face of a body, added to the body or taken out of it.
//
// The face goes on at the far end of the volume. The volume's sides join the faces that they continue; where there is none
// they are new.
#pragma once

#include "../outcome.h"

namespace kel {

struct DrawnVolume
{
  TopoDS_Shape solid;
  TopoDS_Shape end;         // the face at the far end; null for a ring
  std::vector<Made> rest;   // its other faces, as they are to be listed where they are new
};

// `face` may be null when there is nothing left of it.
Outcome mergeVolume(const TopoDS_Shape& body, const TopoDS_Shape& face, const DrawnVolume&, bool remove);

}   // namespace kel
