#include "collisions.h"

#include "../solid/shapes.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <vector>

namespace kel {

namespace {

// A cone that reaches over its own tip.
bool passesItsTip(const TopoDS_Face& face)
{
  const BRepAdaptor_Surface surface(face);
  if (surface.GetType() != GeomAbs_Cone)
    return false;
  const auto radiusAt = [cone = surface.Cone()](double v) { return cone.RefRadius() + v * std::sin(cone.SemiAngle()); };
  const double low = radiusAt(surface.FirstVParameter()), high = radiusAt(surface.LastVParameter());
  return std::min(low, high) < -Precision::Confusion() && std::max(low, high) > Precision::Confusion();
}

}  // namespace

bool facesCollide(const TopoDS_Shape& body, const TopoDS_Shape& before)
{
  TopTools_MapOfShape old;
  for (const TopoDS_Shape& face : entitiesOf(before, TopAbs_FACE))
    old.Add(face);

  struct Candidate { TopoDS_Shape face; Bnd_Box box; bool changed; };
  std::vector<Candidate> faces;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    faces.push_back({face, boxOf(face), !old.Contains(face)});

  for (size_t i = 0; i < faces.size(); i++) {
    if (!faces[i].changed)
      continue;
    if (passesItsTip(TopoDS::Face(faces[i].face)))
      return true;
    TopTools_MapOfShape corners;
    for (const TopoDS_Shape& vertex : entitiesOf(faces[i].face, TopAbs_VERTEX))
      corners.Add(vertex);
    const auto touches = [&](const TopoDS_Shape& face) {
      for (TopExp_Explorer vertex(face, TopAbs_VERTEX); vertex.More(); vertex.Next())
        if (corners.Contains(vertex.Current()))
          return true;
      return false; };
    for (size_t k = 0; k < faces.size(); k++) {
      if (k == i || (faces[k].changed && k < i) || faces[i].box.IsOut(faces[k].box) || touches(faces[k].face))
        continue;
      BRepExtrema_DistShapeShape gap(faces[i].face, faces[k].face);
      if (gap.IsDone() && gap.Value() < Precision::Confusion())
        return true;
    }
  }
  return false;
}

}  // namespace kel
