// Edges and wires as curves of the host, and back. A parameter that callers give or get is that of this curve.
#pragma once

#include "outcome.h"

#include "geCurve.h"

#include <TopoDS_Edge.hxx>

#include <memory>

namespace kel {

using HostCurve = std::unique_ptr<VxGeCurve3d>;

HostCurve hostCurveOf(const TopoDS_Edge& edge);   // the way the edge is oriented
HostCurve hostCurveOf(
  const TopoDS_Shape& shape);   // of an edge or a wire, a chain when it has several edges; else null

// For drawings: nearly straight arcs, which are splines here, are arcs again, with parameters of their own.
HostCurve drawnCurveOf(const TopoDS_Shape& shape);

TopoDS_Edge edgeAlong(const VxGeCurve3d& curve);   // null when the curve has no length or no end

// One wire along curves in order, with an edge for each piece of a chain.
Outcome wireAlong(const VxGeCurve3d* const* curves, int count);

}   // namespace kel
