// Profiles moved along a path.
//
// A section that keeps its size and does not twist is swept by the engine, which makes planes, cylinders and tori where
// it can. Any other section gives spline surfaces through its positions along the path.
#pragma once

#include "outcome.h"
#include "pathFrames.h"
#include "profileOffset.h"

namespace kel {

struct SweepOptions
{
  PathMotion motion;
  double taper = 0;            // positive: narrower towards the end
  Insets insets;               // in addition to the taper
  bool isUpRequired = false;   // the caller has asked for `motion.up`; otherwise it is only a hint
  bool checkCrossing = true;   // a body that runs through itself is a failure
};

// Sweeps a profile along a path. The profile must already be in place at the start of the path, and keeps its angle to
// it.
Outcome sweep(const TopoDS_Shape& profile, const TopoDS_Shape& path, const SweepOptions& options, bool solid);

}   // namespace kel
