// How far a point lies off a surface, and where surfaces meet.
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
  gp_Vec away;   // in which it grows
};

// From the whole surface, exact for planes and round ones. Throws where the surface has no direction.
SurfaceGap gapTo(const Handle(Geom_Surface) & surface, const gp_Pnt& point);

// Those of several points. The engine looks at a free form with many spans for far longer than at a point.
class SurfaceGaps
{
public:
  explicit SurfaceGaps(const Handle(Geom_Surface) & surface) : m_surface(surface) {}
  SurfaceGaps(const SurfaceGaps&) = delete;   // the search points into itself

  SurfaceGap to(const gp_Pnt& point);

private:
  gp_Pnt2d footOf(const gp_Pnt& point);

  Handle(Geom_Surface) m_surface;
  std::optional<GeomAPI_ProjectPointOnSurf> m_search;   // once it was needed
};

// Whether the point is on all of the surfaces.
bool lieAt(const std::vector<Handle(Geom_Surface)>& surfaces, const gp_Pnt& point,
           double tolerance = Precision::Confusion());

// A place that the surfaces have in common, near the start, and on the planes across the guides. Nothing where they do not meet.
std::optional<gp_Pnt> commonPlace(gp_Pnt start, const std::vector<Handle(Geom_Surface)>& surfaces,
                                  const std::vector<gp_Ax1>& guides = {});

}   // namespace kel
