// Tells whether points keep a distance from faces.
#pragma once

#include "../solid/shapes.h"

#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>

#include <algorithm>
#include <vector>

namespace kel {

class Clearance
{
public:
  Clearance(const std::vector<TopoDS_Shape>& faces, double least) : m_faces(faces), m_least(least)
  {
    for (const TopoDS_Shape& face : faces)
    {
      m_reach.push_back(boxOf(face));
      m_reach.back().Enlarge(std::max(m_least, 0.0));
    }
  }

  bool isKept(const gp_Pnt& point) const
  {
    const TopoDS_Shape vertex = BRepBuilderAPI_MakeVertex(point).Vertex();
    for (size_t i = 0; i < m_faces.size() && m_least > 0; i++)
      if (!m_reach[i].IsOut(point))
      {
        const BRepExtrema_DistShapeShape gap(vertex, m_faces[i]);
        if (gap.IsDone() && gap.Value() < m_least)
          return false;
      }
    return true;
  }

private:
  std::vector<TopoDS_Shape> m_faces;
  double m_least;
  std::vector<Bnd_Box> m_reach;
};

}   // namespace kel
