// Profiles moved along a path.
//
// A section that keeps its size and turns no more than it must is swept by the engine, so that planes, cylinders and
// tori come out as such. Whatever changes on its way becomes spline surfaces through its images along the path.
#pragma once

#include "outcome.h"
#include "parallelWire.h"
#include "pathFrames.h"

namespace kel {

struct SweepShape
{
  PathMotion motion;
  double taper = 0;            // positive: narrower towards the end
  Insets insets;               // beside the taper
  bool followsUp = false;      // the motion's upright direction was asked for, and is no mere help
  bool checkCrossing = true;   // a body that runs through itself is a failure
};

// The profile stands where the path begins, across it, and is moved as it stands.
Outcome sweep(const TopoDS_Shape& profile, const TopoDS_Shape& path, const SweepShape& shape, bool solid);

}   // namespace kel
