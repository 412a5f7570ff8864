// How much of a surface a face may need once it has moved along its normals. What goes on beyond that would only cross other
// surfaces there, and the rest of a round one is all but flush with the faces that it continues.
#pragma once

#include "../shape/edgeSides.h"
#include "descent.h"

#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <utility>

namespace kel {

// Where the borders of a body's faces may be at the distance. Faces in `still` stay.
class MovedBorders
{
public:
  MovedBorders(const TopoDS_Shape& body, double distance, const Shapes& still);

  // Places on the face's borders, each with the way that it may go at most, straight on from the face. None where the face goes
  // on smoothly: there both move together, and neither goes beyond.
  std::vector<std::pair<gp_Pnt, gp_Vec>> of(const TopoDS_Face&) const;

private:
  double wayOf(const TopoDS_Face& face) const { return contains(m_still, face) ? 0 : m_distance; }

  FacesAtEdges m_facesAt;
  Shapes m_still;
  double m_distance;
};

// The part of a sheet over the faces from which it has moved, up to their borders. A sheet of free form stays whole.
TopoDS_Face partOver(const Shapes& faces, const TopoDS_Face& sheet, const MovedBorders&);

}   // namespace kel
