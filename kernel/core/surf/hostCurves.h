// Converts edges and wires to curves of the host, and back. Parameters that callers pass or receive are those of the
// host curve.
#pragma once

#include "outcome.h"

#include "geCurve.h"

#include <TopoDS_Edge.hxx>

#include <memory>

namespace kel {

using HostCurve = std::unique_ptr<VxGeCurve3d>;

HostCurve hostCurveOf(const TopoDS_Edge& edge);   // in the direction of the edge
// Returns the curve of an edge or a wire: a composite curve if there are several edges. Null for other shapes.
HostCurve hostCurveOf(const TopoDS_Shape& shape);

// Like hostCurveOf, but for drawing entities: nearly straight arcs, which the kernel keeps as splines, become arcs
// again, with other parameters.
HostCurve hostCurveForDrawing(const TopoDS_Shape& shape);

TopoDS_Edge edgeAlong(const VxGeCurve3d& curve);   // null when the curve has no length or no end

// Makes a wire of consecutive curves. A composite curve gives one edge for each of its pieces.
Outcome wireAlong(const VxGeCurve3d* const* curves, int count);
// Makes a wire of a drawn curve. Splines are also divided at their corners, so that bodies made from the wire get edges there.
Outcome wireWithCorners(const VxGeCurve3d& curve);

}   // namespace kel
