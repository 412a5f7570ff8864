// The way from where a body stands to where it lies by itself: its largest flat face on the ground, with one corner at the
// origin and the longest straight edge along x. There the engine knows best what is parallel, and copies of the body lie the
// same wherever they stand. A body without flat faces lies as its largest face does. Lines alone stay where they are, or come
// near the origin.
#pragma once

#include <TopoDS_Shape.hxx>
#include <gp_Trsf.hxx>

namespace kel {

struct OwnPose
{
  gp_Trsf way;               // moves and turns
  bool isMirrored = false;   // and has to be mirrored in y to lie as the others
};

OwnPose ownPoseOf(const TopoDS_Shape& body);

}   // namespace kel
