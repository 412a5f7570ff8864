// How an entity came into being, as far as the operation that made it can say. Together with an index and a part
// number a role names a new face, edge or vertex without saying where it lies, so the name outlives a change of size.
#pragma once

#include <cstdint>

namespace VxModeler {

enum class Role : uint32_t {
  given,        // numbered from outside
  ordinal,      // known only by its place in the body
  side,         // swept from a profile edge, or a primitive's wall
  bottom,       // the cap at the profile; a primitive's base
  top,          // the other cap
  bottomEdge,   // a free border at the profile
  topEdge,      // a free border at the other end
  rail,         // swept from the first (0) or last (1) free end of an open profile
  border,       // a free border of a surface without a profile; a face that closes an open profile turned to a solid:
                // from its last end (0) or its first (2) to the axis
  blend,        // a fillet or chamfer, made from an edge or a corner
  offset,
  cut   // made by cutting with something else
};

}   // namespace VxModeler
