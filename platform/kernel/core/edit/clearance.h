// Tells whether points keep a distance from faces.
//
// Around the borders of an opening there is room: a face that ends there counts only where a point lies beside its inside.
#pragma once

#include "../shape/shapes.h"

#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <TopTools_MapOfShape.hxx>

#include <algorithm>
#include <vector>

namespace kel {

class Clearance
{
public:
  Clearance(const std::vector<TopoDS_Shape>& faces, double least, const std::vector<TopoDS_Shape>& openings = {})
    : m_faces(faces), m_least(least)
  {
    for (const TopoDS_Shape& opening : openings)
      for (const TopAbs_ShapeEnum kind : {TopAbs_EDGE, TopAbs_VERTEX})
        for (const TopoDS_Shape& border : entitiesOf(opening, kind))
          m_gates.Add(border);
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
        if (gap.IsDone() && gap.Value() < m_least && !isAtGate(gap))
          return false;
      }
    return true;
  }

private:
  bool isAtGate(const BRepExtrema_DistShapeShape& gap) const
  {
    for (int i = 1; i <= gap.NbSolution(); i++)
      if (gap.SupportTypeShape2(i) == BRepExtrema_IsInFace || !m_gates.Contains(gap.SupportOnShape2(i)))
        return false;
    return true;
  }

  std::vector<TopoDS_Shape> m_faces;
  double m_least;
  TopTools_MapOfShape m_gates;
  std::vector<Bnd_Box> m_reach;
};

}   // namespace kel
