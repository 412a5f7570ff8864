// How much of a surface a face may need once it has moved along its normals. What goes on beyond that would only cross other
// surfaces there, and the rest of a round one is all but flush with the faces that it continues.
#pragma once

#include "../shape/edgeSides.h"
#include "descent.h"

#include <TopoDS_Vertex.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <optional>
#include <vector>

namespace kel {

// Where the borders of a body's faces may be at the distance. Faces in `still` stay.
class MovedBorders
{
public:
  MovedBorders(const TopoDS_Shape& body, double distance, const Shapes& still);

  // A place on a border, and the way that it may go at most, straight on from the face. The margin beyond that shrinks with a
  // round face, or it would reach all around.
  struct Way
  {
    gp_Pnt from;
    gp_Vec way, margin;
  };

  // None where the face goes on smoothly: there both move together, and neither goes beyond.
  std::vector<Way> of(const TopoDS_Face&) const;

private:
  // A tangent plane at a corner, and how far it moves.
  struct Plane
  {
    gp_Vec normal;
    double way;
  };
  // What stands over the end of a border.
  struct Wall
  {
    TopoDS_Vertex corner;
    TopoDS_Shape face;   // that ends there
    Plane plane;
  };

  static std::optional<gp_Vec> cornerWay(const Plane& own, const Plane& one, const Plane& other);
  double wayOf(const TopoDS_Face& face) const { return contains(m_still, face) ? 0 : m_distance; }

  FacesAtEdges m_facesAt;
  Shapes m_still;
  double m_distance;
  std::vector<Wall> m_walls;   // of a sheet
};

// The part of a sheet over the faces from which it has moved, up to their borders. A sheet of free form stays whole.
TopoDS_Face partOver(const Shapes& faces, const TopoDS_Face& sheet, const MovedBorders&);

}   // namespace kel
