// What the wires of a profile leave behind on their way, and the body made of it.
#pragma once

#include "patchwork.h"
#include "profile.h"

namespace kel {

struct Trace
{
  // Where each face came from. It starts and ends in wires of the faces' own edges; null at a point, and where the way closes.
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
