// An outline seen from above: what stands over it goes by its middle and its size, and by how steeply the faces around
// it are left.
#pragma once

#include "patch.h"

#include <ElSLib.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Ax3.hxx>

namespace kel {

struct Footprint
{
  gp_Ax3 axes;                    // in its middle, x along it
  double length = 1, width = 1;   // about half of each
  bool isRound = false;           // without corners, and each place of it is seen from the middle

  // Where a place lies in it, in lengths and widths.
  gp_XY at(const gp_Pnt& point) const
  {
    const gp_Vec to(axes.Location(), point);
    return {to.Dot(axes.XDirection()) / length, to.Dot(axes.YDirection()) / width};
  }
  // The other way round, in the plane of its axes.
  gp_Pnt over(const gp_XY& place) const { return ElSLib::PlaneValue(place.X() * length, place.Y() * width, axes); }
};

// Throws for an outline that encloses nothing.
Footprint footprintOf(const TopoDS_Wire& outline);

// What a surface does that goes on from the neighbours: like a part of a ball, stretched over the outline.
struct Rise
{
  double lean = 0;     // of the neighbours on an average: 0 inward, 1 straight up, more when they lean outward
  double height = 0;   // of such a ball; negative downward
  double spread = 1;   // its area, as a multiple of what the outline encloses

  double top() const { return lean * height; }
};
Rise riseOver(const Footprint& footprint, const std::vector<PatchBorder>& borders, double bulge);

// The ground from which a patch is bent: a dome over its boundary that leaves the neighbours about as they end there. Between
// neighbours that go on inward it is flat. It is a part of a ball, stretched over the footprint and laid out from its top, so
// that it has neither seam nor pole. The boundary lies at 1 from the middle.
gp_Pnt domeAt(const Footprint& footprint, const Rise& rise, const gp_XY& place);

// The place of the dome that stands over one of the footprint, or comes nearest to that.
gp_XY placeOver(const Rise& rise, const gp_XY& inFootprint);

}   // namespace kel
