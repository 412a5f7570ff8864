/*
 * Draws an object as if a matrix had transformed it, by changing its geometry on the way to the
 * outer drawing interface. PlacedDrawable wraps the draw object it receives in a PlacedDraw, which
 * forwards traits and context but hands out a PlacedGeometry. That geometry transforms points and
 * normals and passes them on. A drawable drawn inside is wrapped in a PlacedDrawable with the same
 * matrix, so nested placements combine. The wrappers hold references to the outer objects and live
 * for one call.
 */
#include "placedDrawable.h"

#include "giDraw.h"

#include <vector>

namespace {
class PlacedGeometry final : public VxGiWorldGeometry
{
public:
  // The matrix must have an inverse, which is computed once here because the normals need it. In
  // the product, the placement acts first and the outer matrix second.
  PlacedGeometry(VxGiWorldGeometry& outer, const VxGeMatrix3d& placement)
    : m_outer(outer), m_placement(placement), m_back(placement.inverse()),
      m_modelToWorld(outer.modelToWorld() * placement)
  {}

  bool shell(int pointCount, const VxGePoint3d* points, int faceListLength, const int* faceList,
             const VxGiEdgeData* edges, const VxGiFaceData* faces, const VxGiVertexData* vertices, const resbuf* extra,
             bool autoStandardEdges) override
  {
    // Normals are changed in copies, because the caller's data is const.
    VxGiFaceData placedFaces = faces ? *faces : VxGiFaceData();
    VxGiVertexData placedVertices = vertices ? *vertices : VxGiVertexData();
    for (VxArray<VxGeVector3d>* normals : {&placedFaces.normals, &placedVertices.normals})
      for (VxGeVector3d& normal : *normals)
        normal = placed(normal);
    using Vertices = VxGiVertexData;
    // A mirror reverses the orientation of faces, also of those that state none.
    if (m_placement.det() < 0)
      placedVertices.orientation =
        placedVertices.orientation == Vertices::kClockwise ? Vertices::kCounterClockwise : Vertices::kClockwise;
    // Vertex data is passed even if the caller gave none, because it carries the orientation. The
    // vector made by placed() lives until the call returns, so its pointer stays valid during the
    // call.
    return m_outer.shell(pointCount, placed(pointCount, points).data(), faceListLength, faceList, edges,
                         faces ? &placedFaces : nullptr, &placedVertices, extra, autoStandardEdges);
  }
  bool polyline(int pointCount, const VxGePoint3d* points, const VxGeVector3d* normal, Int64 baseMarker) override
  {
    const VxGeVector3d placedNormal = normal ? placed(*normal) : VxGeVector3d();
    return m_outer.polyline(pointCount, placed(pointCount, points).data(), normal ? &placedNormal : nullptr,
                            baseMarker);
  }
  bool points(int pointCount, const VxGePoint3d* points, const VxCmEntityColor* colors, const VxGeVector3d* normals,
              const Int64* markers) override
  {
    // Without normals both ends of the range are null, which makes an empty vector.
    std::vector<VxGeVector3d> placedNormals(normals, normals ? normals + pointCount : normals);
    for (VxGeVector3d& normal : placedNormals)
      normal = placed(normal);
    return m_outer.points(pointCount, placed(pointCount, points).data(), colors,
                          normals ? placedNormals.data() : nullptr, markers);
  }
  bool draw(VxGiDrawable* drawable) override;
  const VxGeMatrix3d& modelToWorld() const override { return m_modelToWorld; }

private:
  // Transforms a normal by the transposed inverse matrix, so that it stays perpendicular to its face.
  VxGeVector3d placed(const VxGeVector3d& normal) const
  {
    VxGeVector3d turned;
    // Reads the inverse by columns, which transposes it. If x is doubled, the normal (1, 1, 0)
    // becomes (0.5, 1, 0), which is still perpendicular to the face direction (1, -1, 0), now (2,
    // -1, 0).
    for (int axis = 0; axis < 3; ++axis)
      turned[axis] = m_back(0, axis) * normal.x + m_back(1, axis) * normal.y + m_back(2, axis) * normal.z;
    return turned.normal();
  }
  std::vector<VxGePoint3d> placed(int count, const VxGePoint3d* points) const
  {
    std::vector<VxGePoint3d> all(points, points + count);
    for (VxGePoint3d& point : all)
      point = m_placement * point;
    return all;
  }

  VxGiWorldGeometry& m_outer;
  VxGeMatrix3d m_placement;
  VxGeMatrix3d m_back;
  VxGeMatrix3d m_modelToWorld;
};

template<class Draw>
class PlacedDraw : public Draw
{
public:
  PlacedDraw(Draw& outer, const VxGeMatrix3d& placement) : m_outer(outer), m_geometry(outer.geometry(), placement) {}
  int regenType() const override { return m_outer.regenType(); }
  bool isDragging() const override { return m_outer.isDragging(); }
  VxGiSubEntityTraits& subEntityTraits() override { return m_outer.subEntityTraits(); }
  VxGiContext* context() override { return m_outer.context(); }
  VxGiWorldGeometry& geometry() override { return m_geometry; }

protected:
  Draw& m_outer;

private:
  PlacedGeometry m_geometry;
};

// The viewport is in world coordinates and needs no change: modelToWorld() of the geometry includes the matrix.
class PlacedViewportDraw final : public PlacedDraw<VxGiViewportDraw>
{
public:
  using PlacedDraw::PlacedDraw;
  const VxGiViewport& viewport() const override { return m_outer.viewport(); }
};
}   // namespace

bool PlacedGeometry::draw(VxGiDrawable* drawable)
{
  if (!drawable)
    return false;
  // Lives on the stack, so the outer geometry must finish with it before draw() returns.
  PlacedDrawable nested(*drawable, m_placement);
  return m_outer.draw(&nested);
}

UInt32 PlacedDrawable::subSetAttributes(VxGiDrawableTraits* traits)
{
  // The matrix plays no part in the attributes, so the object sets them directly.
  return m_drawable.setAttributes(traits);
}

bool PlacedDrawable::subWorldDraw(VxGiWorldDraw* draw)
{
  PlacedDraw<VxGiWorldDraw> placed(*draw, m_placement);
  return m_drawable.worldDraw(&placed);
}

void PlacedDrawable::subViewportDraw(VxGiViewportDraw* draw)
{
  PlacedViewportDraw placed(*draw, m_placement);
  m_drawable.viewportDraw(&placed);
}
