// Where flat faces meet when some of their planes have moved.
#pragma once

#include "reshape.h"

namespace kel {

struct NewPlane
{
  TopoDS_Shape face;
  gp_Pln       plane;
};

// Places every corner of the given faces where its planes meet again; a corner with fewer than three planes moves as
// little as they ask for. Free borders of a sheet keep to the upright plane they stand in. False when a bent face is
// among them, when the planes of a corner no longer have a point in common, and when every corner stays where it is.
bool placeCorners(const TopoDS_Shape& body, const std::vector<NewPlane>&, Reshape&);

}  // namespace kel
