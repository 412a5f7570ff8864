// Spline surfaces side by side, turned into faces that share their borders.
//
//   side i runs across (u), strip j along (v)              across[i][j]  border between strips j - 1 and j
//                                                          along[i][j]   border between sides i - 1 and i
//        along[0][1]   along[1][1]   along[2][1]
//     +--------------+--------------+          Neighbours must have the same poles, knots and weights on their common
//     | surfaces[0][1] surfaces[1][1]          border. A border that shrinks to a point becomes a pole. When the last
//     +--- across[0][1] -- across[1][1]        side or strip meets the first one again, they share that border too.
//     | surfaces[0][0] surfaces[1][0]
//     +--- across[0][0] -- across[1][0]
#pragma once

#include <Geom_BSplineSurface.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Pln.hxx>

#include <optional>
#include <vector>

namespace kel {

using SurfaceGrid = std::vector<std::vector<Handle(Geom_BSplineSurface)>>;

struct Patchwork
{
  std::vector<std::vector<TopoDS_Face>> faces;   // with the normals of the surfaces
  // `across` has one more strip than the surfaces, `along` one more side.
  std::vector<std::vector<TopoDS_Edge>> across, along;
  bool closedAcross = false, closedAlong = false;

  TopoDS_Wire lineAcross(size_t strip) const;   // without degenerate edges; null if there are no others
};

// Returns the plane of a flat surface, with the surface's normal. Nothing for a curved surface.
std::optional<gp_Pln> planeOfSurface(const Handle(Geom_BSplineSurface) & surface);

// With `planes` a flat surface becomes a planar face.
Patchwork patchworkOf(const SurfaceGrid& surfaces, bool planes = true);

}   // namespace kel
