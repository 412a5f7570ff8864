// The faces of a body of patches with the distances by which they move, points that have these distances, and the moves of the
// edges between such faces.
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

// A condition on the move of a point: its component in this direction has this length.
struct MoveCondition
{
  gp_XYZ direction;   // unit vector
  double length;
};

// A face that moves by a distance. Its surface is used beyond its edges as well.
struct MovingFace
{
  TopoDS_Face face;   // oriented as in the body
  double distance;
  Handle(Geom_BSplineSurface) spline;   // null for a flat face
  std::optional<gp_Pln> plane;
  std::array<double, 4> bounds = {};       // least and greatest u, then v
  std::array<TopoDS_Edge, 4> sides = {};   // of a patch: the edge along each of these bounds

  MovingFace(const TopoDS_Face& of, double by);

  bool findSideEdges();   // false unless exactly one edge runs along each bound
  gp_Pnt2d placeAlong(const TopoDS_Edge& edge, double at) const;

  // Returns the move along the normal that brings the point to its distance from the face. `foot` holds the parameters where the
  // search for the nearest point of the surface begins, and returns those where it ends.
  MoveCondition distanceConditionAt(const gp_XYZ& point, gp_Pnt2d& foot) const;
  bool isAtDistance(const gp_Pnt& point, gp_Pnt2d near, double tolerance) const;
};

struct FootOnFace
{
  const MovingFace* face;
  gp_Pnt2d place;
};

// How strongly a move is kept from going sideways if its conditions have nearly the same direction.
enum class Damping { weak, strong };

// Returns the move that meets the conditions best, by least squares.
gp_XYZ leastSquaresMove(const std::vector<MoveCondition>& conditions, Damping = Damping::weak);

// Returns the point near `point` that has its distance from each face.
gp_XYZ pointAtDistances(gp_XYZ point, std::vector<FootOnFace> feet, Damping);

// Tells how the points of an edge move when the faces beside it are offset. If these meet at an angle, the distances determine the
// move. If they are almost tangent, the distances hardly tell how far the edge moves sideways, so this changes evenly between its
// ends.
class PatchEdge
{
public:
  PatchEdge(const TopoDS_Edge& edge, const std::vector<const MovingFace*>& faces);

  // Returns the conditions on the move of a point of the edge, as estimated from its old place.
  std::vector<MoveCondition> conditionsAt(double at) const;

  void setEndMoves(const gp_XYZ& first, const gp_XYZ& last);   // to be called before moveAt
  gp_XYZ moveAt(double at);                                    // the same for both faces

private:
  struct MovingPoint;
  MovingPoint movingPointAt(double at) const;
  std::vector<FootOnFace> feetAt(double at) const;
  gp_XYZ estimatedPlaceAt(double at) const;
  double sidewaysMoveAt(double share) const;
  void findSidewaysMoves();

  static constexpr int kStations = 32;

  TopoDS_Edge m_edge;
  BRepAdaptor_Curve m_curve;
  std::vector<const MovingFace*> m_faces;
  std::array<double, 2> m_endMovesAlong = {};         // moves of both ends along the edge
  std::array<gp_XYZ, 2> m_unexplainedEndMoves = {};   // part of both ends' moves that the conditions do not explain
  std::vector<double> m_sidewaysMoves;                // additional sideways moves at evenly spaced stations
  std::map<double, gp_XYZ> m_known;
};

}   // namespace kel
