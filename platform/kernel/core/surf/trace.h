// The surfaces that the wires of a profile sweep over, and the body made of them.
#pragma once

#include "patchwork.h"
#include "profile.h"

namespace kel {

struct Trace
{
  // Tells from which edge each face came. Its ends are wires of the faces' own edges; null if an end is a point or the path is
  // closed.
  Swept swept;
  std::vector<TopoDS_Shape> faces;   // all facing the same way, in or out
};

// Side i of the patchwork belongs to edge i of the wire.
Trace traceOf(const TopoDS_Wire& wire, const Patchwork& patchwork);

// The solid inside the first trace and outside the others, which are holes through it. Fails when an end lies in no
// plane.
Outcome solidInside(std::vector<Trace> traces, const Profile& profile);

// Traces each wire of the profile. Those of a face enclose a solid between planar caps; loose wires give sheets. The
// tracer is told the face to which a wire belongs, null for a loose one, and may throw.
using Tracer = std::function<Trace(const TopoDS_Wire& wire, const TopoDS_Face& face)>;
Outcome traceProfile(const Profile& profile, const Tracer& tracer);

}   // namespace kel
