/*
 * Computes where the corners of flat faces go when some planes have moved. placeCorners feeds Step
 * with every plane that meets in a corner, moved or not, and with an upright plane for each free
 * border; Step yields the nearest point on all of them, which goes to the Reshape. Corners placed
 * before a false return stay in it.
 */
#include "corners.h"

#include "edgeSides.h"

#include "../planar.h"
#include "../solid/shapes.h"

#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>

#include <cmath>

namespace kel {

namespace {

// The smallest step from a point that brings it onto all planes added.
class Step
{
public:
  explicit Step(const gp_Pnt& from) : m_from(from) {}

  bool add(const gp_Pln& plane)
  {
    constexpr double kParallel = 1e-6;
    gp_Vec normal = plane.Axis().Direction();
    double distance = gp_Vec(m_from, plane.Location()).Dot(normal);
    // What the planes before have settled is taken out.
    for (int i = 0; i < m_count; i++) {
      // From the origin, x = 1 gives the axis (1, 0, 0) and distance 1. A normal (0.6, 0.8, 0) at
      // distance 1.4 has the share 0.6, which leaves (0, 0.8, 0) and 0.8, so the second step is 1
      // along y. The end (1, 1, 0) lies on both planes.
      const double share = normal.Dot(m_axes[i]);
      normal -= m_axes[i] * share;
      distance -= m_distances[i] * share;
    }
    const double size = normal.Magnitude();
    // A plane that adds no new direction is fine only if the point found so far already lies on
    // it.
    if (m_count == 3 || size < kParallel)
      return std::abs(distance) < Precision::Confusion();
    m_axes[m_count] = normal / size;
    m_distances[m_count++] = distance / size;
    return true;
  }

  gp_Pnt end() const
  {
    gp_Pnt point = m_from;
    // The axes are perpendicular to each other, so no step spoils what another has settled.
    for (int i = 0; i < m_count; i++)
      point.Translate(m_axes[i] * m_distances[i]);
    return point;
  }

private:
  gp_Pnt m_from;
  gp_Vec m_axes[3];
  double m_distances[3] = {};
  int    m_count = 0;
};

using Planes = NCollection_DataMap<TopoDS_Shape, gp_Pln, TopTools_ShapeMapHasher>;

}  // namespace

bool placeCorners(const TopoDS_Shape& body, const std::vector<NewPlane>& moved, Reshape& reshape)
{
  Planes planes;
  for (const NewPlane& face : moved)
    planes.Bind(face.face, face.plane);
  TopTools_IndexedDataMapOfShapeListOfShape facesAt, edgesAt;
  TopExp::MapShapesAndUniqueAncestors(body, TopAbs_VERTEX, TopAbs_FACE, facesAt);
  TopExp::MapShapesAndUniqueAncestors(body, TopAbs_VERTEX, TopAbs_EDGE, edgesAt);
  const FacesAtEdges faces = facesAtEdges(body);

  bool anyMoves = false;
  for (const NewPlane& face : moved)
    for (const TopoDS_Shape& vertex : entitiesOf(face.face, TopAbs_VERTEX)) {
      // A corner of two moved faces comes up twice, with the same planes each time.
      Step step(BRep_Tool::Pnt(TopoDS::Vertex(vertex)));
      for (const TopoDS_Shape& at : facesAt.FindFromKey(vertex)) {
        const gp_Pln* own = planes.Seek(at);
        const std::optional<gp_Pln> plane = own ? *own : planeOf(TopoDS::Face(at));
        if (!plane || !step.add(*plane))
          return false;
      }
      for (const TopoDS_Shape& edge : edgesAt.FindFromKey(vertex)) {
        if (!faces.Contains(edge) || faces.FindFromKey(edge).Extent() != 1)
          continue;
        const auto side = sideAt(TopoDS::Face(faces.FindFromKey(edge).First()), TopoDS::Edge(edge));
        if (!side || !step.add(gp_Pln(side->point, side->into)))
          return false;
      }
      if (step.end().Distance(BRep_Tool::Pnt(TopoDS::Vertex(vertex))) < Precision::Confusion())
        continue;
      reshape.place(TopoDS::Vertex(vertex), step.end());
      anyMoves = true;
    }
  return anyMoves;
}

}  // namespace kel
