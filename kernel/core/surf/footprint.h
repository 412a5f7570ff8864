// Position and size of the closed outline of a patch, and a dome over it that continues the neighbouring faces. Patches are
// deformed from this dome.
#pragma once

#include "patch.h"

#include <ElSLib.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Ax3.hxx>

namespace kel {

struct Footprint
{
  gp_Ax3 axes;   // origin at the centre of the outline, z perpendicular to it, x along its length
  double halfLength = 1, halfWidth = 1;   // about half the extent in x and y
  bool isRound = false;                   // without corners, and wholly visible from the centre

  // Returns the projection of a point into the plane of the outline, in units of half its length and width.
  gp_XY project(const gp_Pnt& point) const
  {
    const gp_Vec to(axes.Location(), point);
    return {to.Dot(axes.XDirection()) / halfLength, to.Dot(axes.YDirection()) / halfWidth};
  }
  // Returns the point of the outline's plane with the given coordinates: the inverse of project().
  gp_Pnt pointAt(const gp_XY& place) const
  {
    return ElSLib::PlaneValue(place.X() * halfLength, place.Y() * halfWidth, axes);
  }
};

// Throws for an outline that encloses nothing.
Footprint footprintOf(const TopoDS_Wire& outline);

// The shape of the dome: a spherical cap, stretched over the outline, that roughly continues the neighbours.
struct DomeShape
{
  // Average slope of the neighbours at the outline: 0 inward, 1 straight up, larger if they lean outward.
  double steepness = 0;
  double unitHeight = 0;   // height of the dome at steepness 1; negative downward
  double areaRatio = 1;    // area of the dome relative to that inside the outline

  double height() const { return steepness * unitHeight; }
};
DomeShape domeShapeOver(const Footprint& footprint, const std::vector<PatchBorder>& borders, double bulge);

// Returns a point of the dome. `place` is measured from the top of the dome, with the outline at distance 1, so that there is
// neither a seam nor a pole. The dome is flat between neighbours that continue inward.
gp_Pnt domePointAt(const Footprint& footprint, const DomeShape& dome, const gp_XY& place);

// Returns the place of the dome that lies above a place in the footprint; the nearest one if there is none.
gp_XY domePlaceAbove(const DomeShape& dome, const gp_XY& inFootprint);

}   // namespace kel
