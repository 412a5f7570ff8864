// The engine loses its way far from the origin: it squares coordinates, and from some 10,000 on that swallows its
// tolerances. So far bodies are worked on near the origin.
//
// Nothing is copied for that. The bodies are only placed there, and what comes back unchanged is the very shape that was
// sent; only geometry that the operation made is moved.
#pragma once

#include "outcome.h"

#include <gp_Trsf.hxx>

#include <functional>

namespace kel {

// Runs an operation on bodies around the place that all of them share. It gets them in the same order, at their own places
// when those are near enough. History, entries of `made` and the shape of the answer are those of the far bodies.
using Operation = std::function<Outcome(const std::vector<TopoDS_Shape>& bodies)>;
Outcome nearOrigin(const std::vector<TopoDS_Shape>& bodies, const Operation& operation);

// The move that does it, in whole steps: what lies at round places stays there. None for what is near enough.
gp_Trsf wayToOrigin(const gp_Pnt& middle);

// The same at any other place and turn.
Outcome elsewhere(const std::vector<TopoDS_Shape>& bodies, const gp_Trsf& move, const Operation& operation);

// One after which nothing that anybody would draw is parallel to an axis, or has a round number.
gp_Trsf oddTurn();

}   // namespace kel
