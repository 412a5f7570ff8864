// Tells whether points keep a distance from faces.
//
// Near an opening, points may come nearer: a face that ends there does not count if its nearest point lies on the edge of the
// opening, or if the surface of the opening lies between that point and the tested one.
#pragma once

#include "../shape/shapes.h"

#include <BRepExtrema_DistShapeShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pnt.hxx>

#include <memory>
#include <vector>

namespace kel {

class Clearance
{
public:
  Clearance(const std::vector<TopoDS_Shape>& faces, double leastDistance,
            const std::vector<TopoDS_Shape>& openings = {});

  bool isClear(const gp_Pnt& point) const;

private:
  class Surface;
  struct Wall
  {
    TopoDS_Shape face;
    Bnd_Box reach;
    std::shared_ptr<const Surface> surface;   // fast test, tried first
    std::vector<TopoDS_Face> openings;        // those that share a vertex with the face
  };

  bool isAtOpening(const BRepExtrema_DistShapeShape& gap, const gp_Pnt& point, const Wall& wall) const;

  std::vector<Wall> m_walls;
  double m_leastDistance;
  TopTools_MapOfShape m_openingBorders;
};

}   // namespace kel
