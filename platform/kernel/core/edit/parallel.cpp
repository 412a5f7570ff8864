#include "parallel.h"

#include "attempts.h"
#include "descent.h"
#include "removal.h"
#include "resurface.h"
#include "skins.h"

#include "../solid/cleaning.h"
#include "../solid/shapes.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

std::vector<TopoDS_Shape> swallowedFaces(const TopoDS_Shape& body, double distance)
{
  std::vector<TopoDS_Shape> swallowed;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (!hasRoom(TopoDS::Face(face), distance))
      swallowed.push_back(face);
  return swallowed;
}

bool keepsDistance(const std::vector<TopoDS_Shape>& moved, const std::vector<TopoDS_Shape>& from, double distance)
{
  const double least = std::abs(distance) * (1 - 1e-3) - 1e-5;
  if (least <= 0)
    return true;
  std::vector<Bnd_Box> reach;
  for (const TopoDS_Shape& face : from)
  {
    reach.push_back(boxOf(face));
    reach.back().Enlarge(least);
  }
  const auto isClear = [&](const gp_Pnt& point) {
    const TopoDS_Shape vertex = BRepBuilderAPI_MakeVertex(point).Vertex();
    for (size_t i = 0; i < from.size(); i++)
      if (!reach[i].IsOut(point))
      {
        const BRepExtrema_DistShapeShape gap(vertex, from[i]);
        if (gap.IsDone() && gap.Value() < least)
          return false;
      }
    return true;
  };
  TopTools_MapOfShape seen;
  for (const TopoDS_Shape& face : moved)
  {
    for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
      if (seen.Add(vertex) && !isClear(BRep_Tool::Pnt(TopoDS::Vertex(vertex))))
        return false;
    for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(shape);
      if (!seen.Add(edge) || BRep_Tool::Degenerated(edge))
        continue;
      const BRepAdaptor_Curve curve(edge);
      if (!isClear(curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2)))
        return false;
    }
  }
  return true;
}

namespace {

Shapes without(Shapes shapes, const Shapes& others)
{
  shapes.erase(
    std::remove_if(shapes.begin(), shapes.end(), [&](const TopoDS_Shape& shape) { return contains(others, shape); }),
    shapes.end());
  return shapes;
}

Shapes heirsOfAll(const Outcome& outcome, const Shapes& faces)
{
  Shapes all;
  for (const TopoDS_Shape& face : faces)
    for (const TopoDS_Shape& now : heirsOf(outcome.history, face))
      all.push_back(now);
  return all;
}

}   // namespace

Outcome parallelBody(const TopoDS_Shape& body, double distance, const Shapes& still)
{
  const Shapes swallowed = without(swallowedFaces(body, distance), still);
  if (!swallowed.empty())
  {
    Outcome simpler = removeFaces(body, swallowed);
    if (simpler.status != Velt::Ok)
      return failure("a round face has no room at this distance");
    const Shapes stillThere = heirsOfAll(simpler, still);
    if (!without(swallowedFaces(simpler.shape, distance), stillThere).empty())
      return failure("a round face has no room at this distance");
    Outcome moved = parallelBody(simpler.shape, distance, stillThere);
    return then(std::move(simpler), std::move(moved));
  }

  const Shapes moving = without(entitiesOf(body, TopAbs_FACE), still);
  std::vector<NewSurface> surfaces;
  bool known = true;
  for (const TopoDS_Shape& face : moving)
  {
    surfaces.push_back({face, offsetSurface(TopoDS::Face(face), distance)});
    known &= !surfaces.back().surface.IsNull();
  }
  std::vector<FaceMove> stops;
  for (const TopoDS_Shape& face : still)
    stops.push_back({face, 0});

  const auto checked = [&](Outcome moved) {
    if (moved.status == Velt::Ok && (entitiesOf(moved.shape, TopAbs_FACE).size() != moving.size() + still.size() ||
                                     !keepsDistance(heirsOfAll(moved, moving), moving, distance)))
      return failure("faces would pass each other");
    return moved;
  };
  return firstSound(
    body,
    {[&] { return known ? checked(resurface(body, surfaces)) : failure("a face has no surface at this distance"); },
     [&] { return checked(moveSkin(body, distance, stops)); }});
}

}   // namespace kel
