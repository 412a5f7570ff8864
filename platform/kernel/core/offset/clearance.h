// Tells whether points keep a distance from faces.
//
// Around the borders of an opening there is room: a face that ends there counts only where a point lies beside its inside, on
// the same side of the opening.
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
  Clearance(const std::vector<TopoDS_Shape>& faces, double least, const std::vector<TopoDS_Shape>& openings = {});

  bool isKept(const gp_Pnt& point) const;

private:
  class Surface;
  struct Wall
  {
    TopoDS_Shape face;
    Bnd_Box reach;
    std::shared_ptr<const Surface> surface;   // quick to ask
    std::vector<TopoDS_Face> openings;        // beside it
  };

  bool isAtGate(const BRepExtrema_DistShapeShape& gap, const gp_Pnt& point, const Wall& wall) const;

  std::vector<Wall> m_walls;
  double m_least;
  TopTools_MapOfShape m_gates;
};

}   // namespace kel
