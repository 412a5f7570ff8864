// Distances of points from surfaces, and points in which surfaces meet.
#pragma once

#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <Geom_Surface.hxx>
#include <Precision.hxx>
#include <gp_Ax1.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <optional>
#include <vector>

namespace kel {

struct SurfaceGap
{
  double distance = 0;
  gp_Vec away;   // unit vector in which the distance grows
};

// Returns the signed distance of a point from a whole surface, which is exact for planes and round surfaces. Throws if the point
// lies beyond the end of the surface, or if the surface has no normal there.
SurfaceGap gapTo(const Handle(Geom_Surface) & surface, const gp_Pnt& point);

// Distances of several points from one surface. For a spline surface with many spans, the engine takes far longer to prepare its
// search than to find a point.
class SurfaceGaps
{
public:
  explicit SurfaceGaps(const Handle(Geom_Surface) & surface) : m_surface(surface) {}
  SurfaceGaps(const SurfaceGaps&) = delete;   // the search has pointers into itself

  SurfaceGap to(const gp_Pnt& point);

private:
  gp_Pnt2d footOf(const gp_Pnt& point);

  Handle(Geom_Surface) m_surface;
  std::optional<GeomAPI_ProjectPointOnSurf> m_search;   // made when first needed
};

// True if the point lies on all of the surfaces.
bool isOnAll(const std::vector<Handle(Geom_Surface)>& surfaces, const gp_Pnt& point,
             double tolerance = Precision::Confusion());

// Returns a common point of the surfaces near `start`, which also lies on the plane through each guide's origin perpendicular to
// it. Nothing if they do not meet.
std::optional<gp_Pnt> commonPoint(gp_Pnt start, const std::vector<Handle(Geom_Surface)>& surfaces,
                                  const std::vector<gp_Ax1>& guides = {});

}   // namespace kel
