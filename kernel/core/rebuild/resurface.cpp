#include "resurfacing.h"
#include "surfaceGap.h"

#include "../attempts.h"
#include "../boolean/healing.h"
#include "../boolean/movedSeams.h"
#include "../budget.h"
#include "../shape/descent.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/surfaceSeams.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>

namespace kel {

namespace {

// A curve along which a round surface closes, with parameters from 0 to 1, also where the face does not reach it. The seam of a
// sphere leads from pole to pole. A torus has a second seam, its outer equator.
using Seam = std::function<gp_Pnt(double)>;

std::vector<Seam> seamsOf(const BRepAdaptor_Surface& surface)
{
  const GeomAbs_SurfaceType kind = surface.GetType();
  if (kind == GeomAbs_Plane || kind > GeomAbs_Torus)
    return {};
  const double low = kind == GeomAbs_Sphere ? -M_PI_2 : surface.FirstVParameter(),
               high = kind == GeomAbs_Sphere ? M_PI_2 : surface.LastVParameter();
  std::vector<Seam> seams = {[=](double share) { return surface.Value(0, low + (high - low) * share); }};
  if (kind == GeomAbs_Torus)
    seams.push_back([=](double share) { return surface.Value(2 * M_PI * share, 0); });
  return seams;
}

// True if parts of the seam lie on both sides of the surface.
bool crosses(const Handle(Geom_Surface) & surface, const Seam& seam)
{
  constexpr int kSteps = 40;
  const auto heightAt = [&](double share) { return gapTo(surface, seam(share)).distance; };
  const bool isBehind = heightAt(0) < 0;
  double nearest = 0, least = HUGE_VAL;
  for (int i = 0; i <= kSteps; ++i)
  {
    const double height = heightAt(double(i) / kSteps);
    if ((height < 0) != isBehind)
      return true;
    if (std::abs(height) < least)
    {
      least = std::abs(height);
      nearest = double(i) / kSteps;
    }
  }
  // The seam may pass through the surface and back between two samples.
  double low = std::max(nearest - 1. / kSteps, 0.), high = std::min(nearest + 1. / kSteps, 1.);
  while (high - low > 0.01 / kSteps)
  {
    const double one = (2 * low + high) / 3, other = (low + 2 * high) / 3, here = heightAt(one),
                 there = heightAt(other);
    if ((here < 0) != isBehind || (there < 0) != isBehind)
      return true;
    (std::abs(here) < std::abs(there) ? high : low) = std::abs(here) < std::abs(there) ? other : one;
  }
  return false;
}

// True if a seam of the neighbour runs through a vertex of the face.
bool touchesSeam(const TopoDS_Shape& face, const TopoDS_Face& beside)
{
  TopTools_MapOfShape corners = mapOf(entitiesOf(face, TopAbs_VERTEX)), ends;
  for (const TopoDS_Shape& edge : entitiesOf(beside, TopAbs_EDGE))
    if (BRep_Tool::IsClosed(TopoDS::Edge(edge), beside))
      for (TopExp_Explorer end(edge, TopAbs_VERTEX); end.More(); end.Next())
        if (corners.Contains(end.Current()) && !ends.Add(end.Current()))
          return true;
  return false;
}

// What an edge of a moved face would pass on a round neighbour, although no edge can do so: a seam, the outer equator of a torus,
// or a pole of a sphere.
enum class Crossed { none, seam, equator, pole };

Crossed crossedBy(const NewSurface& moved, const TopoDS_Face& beside)
{
  const BRepAdaptor_Surface round(beside);
  const std::vector<Seam> seams = seamsOf(round);
  if (seams.empty())
    return Crossed::none;
  const Crossed any = seams.size() > 1 ? Crossed::equator : Crossed::seam;
  const Handle(Geom_Surface) before = BRep_Tool::Surface(TopoDS::Face(moved.face));
  // Splines are not examined, because beyond their ends it is unclear on which side a point lies.
  if (GeomAdaptor_Surface(before).GetType() > GeomAbs_Torus ||
      GeomAdaptor_Surface(moved.surface).GetType() > GeomAbs_Torus)
    return any;
  const auto isBehind = [&](const Handle(Geom_Surface) & surface, const gp_Pnt& point) {
    return gapTo(surface, point).distance < 0;
  };
  if (round.GetType() == GeomAbs_Sphere)
    for (const double pole : {0., 1.})
      if (isBehind(before, seams[0](pole)) != isBehind(moved.surface, seams[0](pole)))
        return Crossed::pole;
  const auto isCrossed = [&](const Seam& seam) { return crosses(before, seam) || crosses(moved.surface, seam); };
  if (touchesSeam(moved.face, beside) || isCrossed(seams.back()))
    return any;
  return isCrossed(seams[0]) ? Crossed::seam : Crossed::none;
}

// True if an edge of the face ends at its pole. If such a face gets a new surface, the edge would miss the pole.
bool isBorderedAtPole(const TopoDS_Face& face)
{
  TopTools_MapOfShape poles, corners;
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
    if (!BRep_Tool::IsClosed(TopoDS::Edge(edge), face))
      for (TopExp_Explorer end(edge, TopAbs_VERTEX); end.More(); end.Next())
        (BRep_Tool::Degenerated(TopoDS::Edge(edge)) ? poles : corners).Add(end.Current());
  return poles.HasIntersection(corners);
}

// Round faces whose seams are passed by a moving neighbour. `poles`: those of them whose poles are passed, and moving spheres that
// have an edge through their own pole. `equators`: those that are passed at their outer equator.
struct FacesCrossed
{
  TopTools_MapOfShape seams, poles, equators;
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
    if (GeomAdaptor_Surface(entry.surface).GetType() == GeomAbs_Sphere && isBorderedAtPole(TopoDS::Face(entry.face)))
      found.poles.Add(entry.face);
    TopTools_MapOfShape seen = moving;
    for (const TopoDS_Shape& edge : entitiesOf(entry.face, TopAbs_EDGE))
      for (const TopoDS_Shape& beside : facesAt.FindFromKey(edge))
        if (seen.Add(beside))
        {
          const Crossed crossed = crossedBy(entry, TopoDS::Face(beside));
          if (crossed != Crossed::none)
            found.seams.Add(beside);
          if (crossed == Crossed::pole)
            found.poles.Add(beside);
          if (crossed == Crossed::equator)
            found.equators.Add(beside);
        }
  }
  return found;
}

// Gives the faces new surfaces with the seams of the faces in `round` turned out of the way. A torus always has a seam at its outer
// equator, so for the time of the change those in `equators` become revolved arcs.
Outcome resurfaceAside(const TopoDS_Shape& body, const std::vector<NewSurface>& surfaces,
                       const TopTools_MapOfShape& round, const TopTools_MapOfShape& equators)
{
  // Counts edges without the degenerate ones, which are added if a pole is uncovered.
  const auto countEdges = [](const TopoDS_Shape& shape) {
    const std::vector<TopoDS_Shape> edges = entitiesOf(shape, TopAbs_EDGE);
    return std::count_if(edges.begin(), edges.end(),
                         [](const TopoDS_Shape& edge) { return !BRep_Tool::Degenerated(TopoDS::Edge(edge)); });
  };
  // Radians; for ribs or holes all around, which may have vertices at every quarter turn.
  constexpr double kBeside = 0.1;
  // The first result in which a seam divides another edge, in case there is no better one.
  std::optional<Outcome> divided;
  for (const double angle : {M_PI, M_PI_2, -M_PI_2, kBeside, -kBeside})
  {
    if (Budget::ofOperation().isSpent())
      return outOfTimeFailure();
    NewSurfaces grounds, toriAfter;
    for (TopTools_MapOfShape::Iterator face(round); face.More(); face.Next())
    {
      const Handle(Geom_Surface) turned = rotatedAboutOwnAxis(BRep_Tool::Surface(TopoDS::Face(face.Value())), angle);
      grounds.Bind(face.Value(), turned);
      if (!equators.Contains(face.Value()))
        continue;
      const gp_Torus torus = GeomAdaptor_Surface(turned).Torus();
      grounds.ChangeFind(face.Value()) = torusAsRevolution(torus, torus.MinorRadius(), angle, angle + 2 * M_PI);
      toriAfter.Bind(face.Value(), turned);
    }
    Outcome laid = withSeamsRotated(body, grounds);
    if (laid.status != Velt::Ok)
      continue;
    const bool isDivided = countEdges(laid.shape) > countEdges(body);
    std::vector<NewSurface> there = surfaces;
    for (NewSurface& entry : there)
    {
      if (round.Contains(entry.face))
        entry.surface = rotatedAboutOwnAxis(entry.surface, angle);
      entry.face = heirsOf(laid.history, entry.face).front();
    }
    // Fails if an edge has passed a seam here, too.
    Outcome moved = acceptIfSound(Resurfacing(laid.shape, there).run(), {laid.shape});
    if (moved.status != Velt::Ok)
      continue;
    moved = then(std::move(laid), std::move(moved));
    if (isDivided)   // the seam ran through a vertex before, and may return there
      moved = withoutDividingSeams(std::move(moved), {body});
    NewSurfaces back;
    for (NewSurfaces::Iterator torus(toriAfter); torus.More(); torus.Next())
      for (const TopoDS_Shape& now : heirsOf(moved.history, torus.Key()))
        back.Bind(now, torus.Value());
    if (!back.IsEmpty())
    {
      Outcome whole = withNewSurfaces(moved.shape, back);
      if (whole.status != Velt::Ok)
        continue;
      moved = then(std::move(moved), std::move(whole));
    }
    if (countEdges(moved.shape) <= countEdges(body))
      return moved;
    if (!divided)
      divided = std::move(moved);
  }
  return divided ? *divided : internalFailure("the seams are in the way everywhere");
}

// Returns the moved faces that have an edge across their own seam.
TopTools_MapOfShape passedInThemselves(const Outcome& result, const std::vector<NewSurface>& moved)
{
  TopTools_MapOfShape faces;
  for (const NewSurface& entry : moved)
    for (const TopoDS_Shape& now : heirsOf(result.history, entry.face))
    {
      const Handle(Geom_Surface) surface = BRep_Tool::Surface(TopoDS::Face(now));
      if (!surface->IsUPeriodic() || rotatedAboutOwnAxis(surface, M_PI).IsNull())
        continue;
      double first = 0, last = 0, low = 0, high = 0;
      BRepTools::UVBounds(TopoDS::Face(now), first, last, low, high);
      const Shapes edges = entitiesOf(now, TopAbs_EDGE);
      if (last - first > surface->UPeriod() + Precision::Confusion() &&
          std::any_of(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) {
            return BRep_Tool::IsClosed(TopoDS::Edge(edge), TopoDS::Face(now));
          }))
        faces.Add(entry.face);
    }
  return faces;
}

// Returns the faces whose seams end at vertices of moved faces: such a vertex may leave the seam. So may the vertex of a hole on
// the seam of the moved face itself.
TopTools_MapOfShape tiedToCorners(const TopoDS_Shape& body, const std::vector<NewSurface>& moved)
{
  const auto countSeams = [](const TopoDS_Shape& face, const TopoDS_Shape& corner) {
    const Shapes edges = entitiesOf(face, TopAbs_EDGE);
    return std::count_if(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) {
      return BRep_Tool::IsClosed(TopoDS::Edge(edge), TopoDS::Face(face)) &&
             contains(entitiesOf(edge, TopAbs_VERTEX), corner);
    });
  };
  const auto facesAround = facesAtVertices(body);
  TopTools_MapOfShape corners, tied;
  for (const NewSurface& entry : moved)
    for (const TopoDS_Shape& corner : entitiesOf(entry.face, TopAbs_VERTEX))
      if (facesAround.FindFromKey(corner).Extent() > 2 || countSeams(entry.face, corner) > 1)
        corners.Add(corner);
  for (TopTools_MapOfShape::Iterator corner(corners); corner.More(); corner.Next())
    for (const TopoDS_Shape& face : facesAround.FindFromKey(corner.Value()))
      if (countSeams(face, corner.Value()) > 0 &&
          !rotatedAboutOwnAxis(BRep_Tool::Surface(TopoDS::Face(face)), M_PI).IsNull())
        tied.Add(face);
  return tied;
}

}   // namespace

// Poles are turned out of the way first: a face that has moved past one may still meet the sphere, and give a wrong body. An edge
// that has passed a seam may also be found and then not fit its faces, so such results are checked.
Outcome resurface(const TopoDS_Shape& body, const std::vector<NewSurface>& moved)
{
  const FacesCrossed over = facesCrossed(body, moved);
  const std::vector<NewSurface> surfaces = withLongerNeighbours(body, moved);
  TopTools_MapOfShape round = over.seams;
  bool areSeamsToBlame = true;
  const auto asTheyLie = [&] {
    Resurfacing change(body, surfaces);
    Outcome result = change.run();
    areSeamsToBlame = change.areSeamsToBlame();
    if (result.status != Velt::Ok)
      return result;
    const TopTools_MapOfShape passed = passedInThemselves(result, moved);
    if (!passed.IsEmpty())
    {
      round.Unite(passed);
      return internalFailure("a border passes a seam");
    }
    return over.seams.IsEmpty() ? result : acceptIfSound(std::move(result), {body});
  };
  const auto aside = [&] {
    if (!areSeamsToBlame)
      return internalFailure("no seam is to blame");
    round.Unite(tiedToCorners(body, moved));
    return round.IsEmpty() ? internalFailure("no seam is in the way")
                           : resurfaceAside(body, surfaces, round, over.equators);
  };
  std::vector<Way> ways = {{"as they lie", asTheyLie}, {"seams out of the way", aside}};
  if (!over.poles.IsEmpty())
    ways.insert(ways.begin(),
                {"poles out of the way", [&] { return resurfaceAside(body, surfaces, over.poles, over.equators); }});
  return tryWays(ways);
}

Outcome collapseToEdges(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& strips)
{
  Resurfacing rest(body, {});
  return rest.collapseToEdges(strips) ? rest.run() : internalFailure("the faces beside do not meet in an edge");
}

Outcome shrinkToPoints(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)
{
  Resurfacing rest(body, {});
  return rest.shrinkToPoints(faces) ? rest.run() : internalFailure("the faces around do not meet in a point");
}

}   // namespace kel
