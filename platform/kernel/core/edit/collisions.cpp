#include "collisions.h"

#include "../solid/shapes.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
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
  struct Part { TopoDS_Shape shape; Bnd_Box box; };
  struct Candidate : Part { bool changed; std::vector<Part> edges; };
  TopTools_MapOfShape old;
  for (const TopoDS_Shape& face : entitiesOf(before, TopAbs_FACE))
    old.Add(face);
  std::vector<Candidate> faces;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    faces.push_back({{face, boxOf(face)}, !old.Contains(face), {}});

  const auto touch = [](const Part& a, const Part& b) {
    if (a.box.IsOut(b.box))
      return false;
    const BRepExtrema_DistShapeShape gap(a.shape, b.shape);
    return gap.IsDone() && gap.Value() < Precision::Confusion(); };
  const auto shareCorner = [](const TopoDS_Shape& a, const TopoDS_Shape& b) {
    for (TopExp_Explorer one(a, TopAbs_VERTEX); one.More(); one.Next())
      for (TopExp_Explorer other(b, TopAbs_VERTEX); other.More(); other.Next())
        if (one.Current().IsSame(other.Current()))
          return true;
    return false; };
  // Where neighbours cross away from their common corners, a border of one runs through the other.
  const auto borderCrosses = [&](Candidate& a, const Candidate& b) {
    if (a.edges.empty())
      for (const TopoDS_Shape& edge : entitiesOf(a.shape, TopAbs_EDGE))
        if (!BRep_Tool::Degenerated(TopoDS::Edge(edge)))
          a.edges.push_back({edge, boxOf(edge)});
    return std::any_of(a.edges.begin(), a.edges.end(), [&](const Part& edge) {
      return !edge.box.IsOut(b.box) && !shareCorner(edge.shape, b.shape) && touch(edge, b); }); };

  for (size_t i = 0; i < faces.size(); i++) {
    if (!faces[i].changed)
      continue;
    if (passesItsTip(TopoDS::Face(faces[i].shape)))
      return true;
    for (size_t k = 0; k < faces.size(); k++) {
      if (k == i || (faces[k].changed && k < i) || faces[i].box.IsOut(faces[k].box))
        continue;
      if (shareCorner(faces[i].shape, faces[k].shape) ? borderCrosses(faces[i], faces[k]) || borderCrosses(faces[k], faces[i])
                                                      : touch(faces[i], faces[k]))
        return true;
    }
  }
  return false;
}

}  // namespace kel
