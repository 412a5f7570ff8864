// How an entity came into being, as far as the operation that made it can say. Together with an index and a part
// number a role names a new face, edge or vertex without saying where it lies, so the name outlives a change of size.
#pragma once

#include <cstdint>

namespace VxModeler {

enum class Role : uint32_t {
  given,        // not made by an operation, but labelled by the caller (setOrigin)
  ordinal,      // known only by its place in the body
  side,         // swept from an edge of the profile; a side face of a primitive
  bottom,       // the cap at the profile; a primitive's base
  top,          // the other cap
  bottomEdge,   // a free border at the profile
  topEdge,      // a free border at the other end
  rail,         // swept from the first (0) or last (1) free end of an open profile
  // A free border of a surface that has no profile. If an open profile is revolved to a solid: a face that closes it,
  // from the last end of the profile (0) or from its first end (2) to the axis.
  border,
  blend,   // a fillet or chamfer, made from an edge or a corner
  offset,
  cut   // made where another body, surface or curve has cut this one
};

}   // namespace VxModeler
