// The part of an offset surface that a face may need. More of it would only cross other surfaces, and the rest of a round one would
// almost coincide with the faces that continue it.
#pragma once

#include "../shape/descent.h"
#include "../shape/edgeSides.h"

#include <TopoDS_Vertex.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <optional>
#include <vector>

namespace kel {

// How far the edges of a body's faces may move when the faces are offset. Faces in `still` stay.
class EdgeMoves
{
public:
  EdgeMoves(const TopoDS_Shape& body, double distance, const Shapes& still);

  // A point on an edge, and how far it may move at most, in the direction in which the face would be extended there. `margin` is
  // added to that. It shrinks with the radius of a round face, because otherwise it would reach all around.
  struct Move
  {
    gp_Pnt from;
    gp_Vec move, margin;
  };

  // Returns the possible moves at points on all edges of the face. Edges to tangent neighbours are left out: both faces move
  // together there.
  std::vector<Move> of(const TopoDS_Face&) const;

private:
  // A tangent plane at a corner, and how far it moves.
  struct Plane
  {
    gp_Vec normal;
    double distance;
  };
  // A plane that stands perpendicularly on a free edge of a sheet, at one end of the edge.
  struct Wall
  {
    TopoDS_Vertex corner;
    TopoDS_Shape face;   // the face of the sheet at that edge
    Plane plane;
  };

  static std::optional<gp_Vec> cornerMove(const Plane& own, const Plane& one, const Plane& other);
  double offsetOf(const TopoDS_Face& face) const { return contains(m_still, face) ? 0 : m_distance; }

  FacesAtEdges m_facesAt;
  Shapes m_still;
  double m_distance;
  std::vector<Wall> m_walls;   // on the free edges of a sheet
};

// Returns the part of an offset surface that may be needed for the given faces, from which it was made. A spline surface is
// returned whole.
TopoDS_Face neededPart(const Shapes& faces, const TopoDS_Face& sheet, const EdgeMoves&);

}   // namespace kel
