#include "offsetSurface.h"
#include "resurfacing.h"
#include "surfaceGap.h"

#include "../shape/edgeSides.h"
#include "../shape/pcurves.h"
#include "../shape/shapes.h"
#include "../shape/splineSurfaces.h"
#include "../shape/splines.h"
#include "../surf/splineFaces.h"

#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_SweptSurface.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <array>
#include <cmath>

namespace kel {

namespace {

// By how much a surface has to be longer at the start and the end of u, then of v.
using Missing = std::array<std::array<double, 2>, 2>;

// Adds what a face lacks at an edge to reach the new surface of its neighbour.
void addMissing(const TopoDS_Face& face, const TopoDS_Edge& edge, const Handle(Geom_Surface) & neighbour,
                Missing& missing)
{
  constexpr double kLeastApproach = 0.02;   // if the gap closes more slowly, the faces would meet far away
  double first = 0, last = 0;
  const Handle(Geom2d_Curve) places = BRep_Tool::CurveOnSurface(edge, face, first, last);
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  double bounds[2][2];
  surface->Bounds(bounds[0][0], bounds[0][1], bounds[1][0], bounds[1][1]);
  for (const double share : {0.02, 0.2, 0.4, 0.6, 0.8, 0.98})
  {
    const std::optional<EdgeSide> side = sideAt(face, edge, share);
    if (!side)
      continue;
    const SurfaceGap gap = gapTo(neighbour, side->point);
    const double nearing = gap.away.Dot(side->into) * (gap.distance > 0 ? 1 : -1);   // speed at which the gap closes
    if (nearing < kLeastApproach)
      continue;
    gp_Pnt2d place = places->Value(first + share * (last - first));
    const auto [point, du, dv] = tangentPlaneAt(*surface, place);
    const int direction = std::abs(du.Normalized().Dot(side->into)) > std::abs(dv.Normalized().Dot(side->into)) ? 0 : 1;
    const bool atEnd = (direction ? dv : du).Dot(side->into) < 0;
    place.ChangeCoord().SetCoord(direction + 1, bounds[direction][atEnd]);
    const double there = surface->Value(place.X(), place.Y()).Distance(point);
    missing[direction][atEnd] = std::max(missing[direction][atEnd], std::abs(gap.distance) / nearing - there);
  }
}

// If the edges of a face do not run along its parameter bounds, it may have to be longer in both directions.
void reachAside(Missing& missing)
{
  const double across[] = {std::max(missing[1][0], missing[1][1]), std::max(missing[0][0], missing[0][1])};
  for (const int direction : {0, 1})
    for (double& length : missing[direction])
      length = std::max(length, across[direction]);
}

// Extends a surface at one end of a parameter direction. Null if it cannot be extended, or is closed in that direction.
Handle(Geom_Surface) longer(const Handle(Geom_Surface) & surface, int direction, bool atEnd, double length)
{
  const ClosedDirections closed(surface);
  if (direction ? closed.v : closed.u)
    return {};
  if (const auto spline = Handle(Geom_BSplineSurface)::DownCast(surface); !spline.IsNull())
    return prolonged(spline, direction, atEnd, length);
  const auto swept = Handle(Geom_SweptSurface)::DownCast(surface);
  if (swept.IsNull())
    return {};
  const Handle(Geom_Curve) line = swept->BasisCurve();
  return sweptLike(
    swept, extended(splineOf(line, line->FirstParameter(), line->LastParameter()), length, atEnd, Extension::line));
}

}   // namespace

std::vector<NewSurface> withLongerNeighbours(const TopoDS_Shape& body, std::vector<NewSurface> surfaces)
{
  constexpr double kMargin = 1.5;   // a curved surface may need more than was measured
  const FacesAtEdges facesAt = facesAtEdges(body);
  TopTools_MapOfShape moving;
  for (const NewSurface& entry : surfaces)
    moving.Add(entry.face);
  std::vector<std::pair<TopoDS_Shape, Missing>> missing;
  for (const NewSurface& entry : surfaces)
    for (const TopoDS_Shape& edge : entitiesOf(entry.face, TopAbs_EDGE))
    {
      const TopoDS_Face beside = faceAcross(facesAt, TopoDS::Edge(edge), entry.face);
      if (beside.IsNull() || moving.Contains(beside) ||
          GeomAdaptor_Surface(BRep_Tool::Surface(beside)).GetType() <= GeomAbs_Torus)
        continue;
      auto own =
        std::find_if(missing.begin(), missing.end(), [&](const auto& one) { return one.first.IsSame(beside); });
      if (own == missing.end())
        own = missing.insert(missing.end(), {beside, {}});
      addMissing(beside, TopoDS::Edge(edge), entry.surface, own->second);
    }
  for (auto& [face, bounds] : missing)
  {
    Handle(Geom_Surface) surface = BRep_Tool::Surface(TopoDS::Face(face));
    if (GeomAdaptor_Surface(surface).GetType() == GeomAbs_BSplineSurface && !fillsParameterRange(TopoDS::Face(face)))
      reachAside(bounds);
    for (const int direction : {0, 1})
      for (const bool atEnd : {false, true})
        if (const double length = bounds[direction][atEnd]; length > 0)
          if (const Handle(Geom_Surface) more = longer(surface, direction, atEnd, kMargin * length); !more.IsNull())
            surface = more;
    if (surface != BRep_Tool::Surface(TopoDS::Face(face)))
    {
      surfaces.push_back({face, surface});
      surfaces.back().isLonger = true;
    }
  }
  return surfaces;
}

}   // namespace kel
