#include "resurfacing.h"

#include "descent.h"
#include "surfaceGap.h"

#include "../attempts.h"
#include "../boolean/movedSeams.h"
#include "../budget.h"
#include "../shape/cleaning.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Precision.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// The line in which a round surface closes, also where something covers it. Of a ball it leads from pole to pole.
std::vector<gp_Pnt> seamOf(const TopoDS_Face& face)
{
  const BRepAdaptor_Surface surface(face);
  const bool isBall = surface.GetType() == GeomAbs_Sphere;
  if (surface.GetType() == GeomAbs_Plane || surface.GetType() > GeomAbs_Torus)
    return {};
  const double low = isBall ? -M_PI_2 : surface.FirstVParameter(), high = isBall ? M_PI_2 : surface.LastVParameter();
  constexpr int kSteps = 40;
  std::vector<gp_Pnt> line;
  for (int i = 0; i <= kSteps; i++)
    line.push_back(surface.Value(0, low + (high - low) * i / kSteps));
  return line;
}

// A border cannot pass a seam, nor a pole.
enum class Crossed { none, seam, pole };

Crossed crossedBy(const NewSurface& moved, const TopoDS_Face& beside)
{
  const std::vector<gp_Pnt> seam = seamOf(beside);
  if (seam.empty())
    return Crossed::none;
  const Handle(Geom_Surface) before = BRep_Tool::Surface(TopoDS::Face(moved.face));
  // Splines are not looked at: where they end nobody could tell the side.
  if (GeomAdaptor_Surface(before).GetType() > GeomAbs_Torus ||
      GeomAdaptor_Surface(moved.surface).GetType() > GeomAbs_Torus)
    return Crossed::seam;
  const auto isBehind = [&](const Handle(Geom_Surface) & surface, const gp_Pnt& point) {
    return gapTo(surface, point).distance < 0;
  };
  if (BRepAdaptor_Surface(beside, false).GetType() == GeomAbs_Sphere)
    for (const gp_Pnt& pole : {seam.front(), seam.back()})
      if (isBehind(before, pole) != isBehind(moved.surface, pole))
        return Crossed::pole;
  for (const Handle(Geom_Surface) & surface : {before, moved.surface})
    if (std::any_of(seam.begin(), seam.end(),
                    [&](const gp_Pnt& point) { return isBehind(surface, point) != isBehind(surface, seam[0]); }))
      return Crossed::seam;
  return Crossed::none;
}

// Round faces that stay, beside those that move over their seams, and those of them whose poles are passed.
struct FacesCrossed
{
  TopTools_MapOfShape seams, poles;
};

FacesCrossed facesCrossed(const TopoDS_Shape& body, const std::vector<NewSurface>& surfaces)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  TopTools_MapOfShape moving;
  FacesCrossed found;
  for (const NewSurface& entry : surfaces)
    moving.Add(entry.face);
  for (const NewSurface& entry : surfaces)
  {
    TopTools_MapOfShape seen = moving;
    for (const TopoDS_Shape& edge : entitiesOf(entry.face, TopAbs_EDGE))
      for (const TopoDS_Shape& beside : facesAt.FindFromKey(edge))
        if (seen.Add(beside))
        {
          const Crossed crossed = crossedBy(entry, TopoDS::Face(beside));
          if (crossed >= Crossed::seam)
            found.seams.Add(beside);
          if (crossed >= Crossed::pole)
            found.poles.Add(beside);
        }
  }
  return found;
}

// Borders that began where a seam ended begin with it elsewhere.
Outcome withSeamsAside(const TopoDS_Shape& body, const TopTools_MapOfShape& faces, double angle)
{
  std::vector<gp_Pnt> ends;
  for (TopTools_MapOfShape::Iterator face(faces); face.More(); face.Next())
    for (const TopoDS_Shape& edge : entitiesOf(face.Value(), TopAbs_EDGE))
      if (BRep_Tool::IsClosed(TopoDS::Edge(edge), TopoDS::Face(face.Value())))
        for (const TopoDS_Shape& vertex : entitiesOf(edge, TopAbs_VERTEX))
          ends.push_back(BRep_Tool::Pnt(TopoDS::Vertex(vertex)));
  Outcome laid = withSeamsMoved(body, faces, angle);
  if (laid.status != Velt::Ok)
    return laid;
  TopTools_MapOfShape keep;
  for (const TopoDS_Shape& vertex : entitiesOf(laid.shape, TopAbs_VERTEX))
    if (std::none_of(ends.begin(), ends.end(), [&](const gp_Pnt& end) {
          return end.Distance(BRep_Tool::Pnt(TopoDS::Vertex(vertex))) < Precision::Confusion();
        }))
      keep.Add(vertex);
  Outcome joined = joinEdges(laid.shape, keep);
  return then(std::move(laid), std::move(joined));
}

// With the seams of the round faces out of the way.
Outcome resurfaceAside(const TopoDS_Shape& body, const std::vector<NewSurface>& surfaces,
                       const TopTools_MapOfShape& round)
{
  const auto lengths = [](const TopoDS_Shape& shape) {   // edges that have one: poles come out from under what moves
    const std::vector<TopoDS_Shape> edges = entitiesOf(shape, TopAbs_EDGE);
    return std::count_if(edges.begin(), edges.end(),
                         [](const TopoDS_Shape& edge) { return !BRep_Tool::Degenerated(TopoDS::Edge(edge)); });
  };
  const double start = processorTime();
  for (const double angle : {M_PI, M_PI_2, -M_PI_2})
  {
    if (Budget::ofOperation().isSpent(processorTime() - start))
      return noWay("there is no time left");
    Outcome laid = withSeamsAside(body, round, angle);
    if (laid.status != Velt::Ok || lengths(laid.shape) > lengths(body))
      continue;   // there it divides another border
    std::vector<NewSurface> there = surfaces;
    for (NewSurface& entry : there)
      entry.face = heirsOf(laid.history, entry.face).front();
    if (Outcome moved = Resurfacing(laid.shape, there).run(); moved.status == Velt::Ok)
      return then(std::move(laid), std::move(moved));
  }
  return noWay("the seams are in the way everywhere");
}

}   // namespace

// Poles go out of the way first: a face that has moved over one may meet the ball all the same, and leave a wrong body. A
// border that has passed a seam may come out, too, and then not fit its faces.
Outcome resurface(const TopoDS_Shape& body, const std::vector<NewSurface>& surfaces)
{
  const FacesCrossed over = facesCrossed(body, surfaces);
  std::vector<Way> ways;
  if (!over.poles.IsEmpty())
    ways.push_back({"poles out of the way", [&] { return resurfaceAside(body, surfaces, over.poles); }});
  ways.push_back({"as they lie", [&] {
                    Outcome moved = Resurfacing(body, surfaces).run();
                    return over.seams.IsEmpty() ? moved : accept(std::move(moved), {body});
                  }});
  if (!over.seams.IsEmpty())
    ways.push_back({"seams out of the way", [&] { return resurfaceAside(body, surfaces, over.seams); }});
  return tryWays(ways);
}

Outcome collapse(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& strips)
{
  Resurfacing rest(body, {});
  return rest.collapse(strips) ? rest.run() : noWay("the faces beside do not meet in an edge");
}

Outcome shrink(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)
{
  Resurfacing rest(body, {});
  return rest.shrink(faces) ? rest.run() : noWay("the faces around do not meet in a point");
}

}   // namespace kel
