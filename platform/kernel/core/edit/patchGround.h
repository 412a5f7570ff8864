// Faces of a body of patches with the distances to which they move, and the points that have these.
#pragma once

#include <Geom_BSplineSurface.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pln.hxx>
#include <gp_Pnt2d.hxx>
#include <gp_XYZ.hxx>

#include <array>
#include <optional>
#include <vector>

namespace kel {

// A move has this length along the direction.
struct Condition
{
  gp_XYZ direction;   // of length 1
  double length;
};

// The surface of a face goes on beyond its borders.
struct PatchGround
{
  TopoDS_Face face;   // as it stands in the body
  double distance;
  Handle(Geom_BSplineSurface) spline;   // null for a flat one
  std::optional<gp_Pln> plane;
  std::array<double, 4> bounds = {};       // of u, then of v
  std::array<TopoDS_Edge, 4> sides = {};   // of a patch, at these bounds

  PatchGround(const TopoDS_Face& of, double moves);

  bool takeSides();   // false when the borders are others than one edge at each bound
  gp_Pnt2d placeOn(const TopoDS_Edge& edge, double at) const;

  // From the point along the normal to where it has the distance. `foot` is where the search begins, and then where it ends.
  Condition missAt(const gp_XYZ& point, gp_Pnt2d& foot) const;
  bool isAtDistance(const gp_Pnt& point, gp_Pnt2d near, double most) const;
};

struct PatchSeat
{
  const PatchGround* ground;
  gp_Pnt2d foot;
};

// How much a move is held back from going aside where conditions say nearly the same.
enum class Aside { free, calm };

// The move that meets the conditions best.
gp_XYZ moveBy(const std::vector<Condition>& conditions);

// The point near this one that has its distance from each face.
gp_XYZ settled(gp_XYZ point, std::vector<PatchSeat> seats, Aside);

}   // namespace kel
