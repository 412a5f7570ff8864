// Triangles for a shape. Meshing would write into the shapes that all copies of a body share, so it works on a copy that
// has the geometry in common and nothing else.
#pragma once

#include <BRepBuilderAPI_Copy.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>

#include <optional>

namespace kel {

class MeshedCopy
{
public:
  explicit MeshedCopy(BRepBuilderAPI_Copy copy) : m_shape(copy.Shape()), m_byEngine(std::move(copy)) {}
  // Of a body between planes: spares the curves that the engine works out for faces on those.
  static MeshedCopy light(const TopoDS_Shape& shape);

  const TopoDS_Shape& shape() const { return m_shape; }
  TopoDS_Shape of(const TopoDS_Shape& faceOrEdge);

private:
  MeshedCopy() = default;
  TopoDS_Shape copyOf(const TopoDS_Shape&);

  TopoDS_Shape m_shape;
  std::optional<BRepBuilderAPI_Copy> m_byEngine;
  TopTools_DataMapOfShapeShape m_copies;
};

// A copy whose faces carry triangles, at most `chord` from the surface, neighbours turned by at most `angle` radians.
MeshedCopy meshed(const TopoDS_Shape& shape, double chord, double angle);

}   // namespace kel
