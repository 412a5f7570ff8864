// Faces of a body of patches with the distances to which they move, the points that have these, and how the edges between them go
// along.
#pragma once

#include <BRepAdaptor_Curve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pln.hxx>
#include <gp_Pnt2d.hxx>
#include <gp_XYZ.hxx>

#include <array>
#include <map>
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
gp_XYZ moveBy(const std::vector<Condition>& conditions, Aside = Aside::free);

// The point near this one that has its distance from each face.
gp_XYZ settled(gp_XYZ point, std::vector<PatchSeat> seats, Aside);

// Where the faces beside an edge meet at an angle, the distances say where it goes. Where they go on in each other all but smoothly
// hardly anything does, and the edge changes evenly from what is around.
class PatchEdge
{
public:
  PatchEdge(const TopoDS_Edge& edge, const std::vector<const PatchGround*>& faces);

  // What holds for the move of a place, as far as one can see from there.
  std::vector<Condition> conditionsAt(double at) const;

  void moveEnds(const gp_XYZ& first, const gp_XYZ& last);   // before places between them are asked for
  gp_XYZ moveAt(double at);                                 // the same for both faces

private:
  struct View;
  View viewFrom(double at) const;
  std::vector<PatchSeat> seatsAt(double at) const;
  gp_XYZ startAt(double at) const;
  double asideAt(double share) const;
  void spread();

  static constexpr int kStations = 32;

  TopoDS_Edge m_edge;
  BRepAdaptor_Curve m_curve;
  std::vector<const PatchGround*> m_faces;
  std::array<double, 2> m_ahead = {};   // how far the ends go along the edge
  std::array<gp_XYZ, 2> m_rest = {};    // what their moves have beyond what can be seen from there
  std::vector<double> m_aside;          // how far even stations go aside from there
  std::map<double, gp_XYZ> m_known;
};

}   // namespace kel
