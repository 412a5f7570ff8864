#include "resurfacing.h"

#include "descent.h"
#include "surfaceGap.h"

#include "../attempts.h"
#include "../boolean/healing.h"
#include "../boolean/movedSeams.h"
#include "../budget.h"
#include "../shape/seamAside.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"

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

// Lines in which a round surface closes, also where something covers them: places from 0 to 1. That of a ball leads from pole to
// pole; a ring has another one where it is widest.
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

// Whether a surface has parts of the line on both sides.
bool crosses(const Handle(Geom_Surface) & surface, const Seam& seam)
{
  constexpr int kSteps = 40;
  const auto heightAt = [&](double share) { return gapTo(surface, seam(share)).distance; };
  const bool isBehind = heightAt(0) < 0;
  double nearest = 0, least = HUGE_VAL;
  for (int i = 0; i <= kSteps; i++)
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
  // It may come through between two looks and go back.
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

// Whether a face has a corner at which a seam of the other one goes by.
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

// A border cannot pass a seam, nor a pole, nor where a ring is widest.
enum class Crossed { none, seam, widest, pole };

Crossed crossedBy(const NewSurface& moved, const TopoDS_Face& beside)
{
  const BRepAdaptor_Surface round(beside);
  const std::vector<Seam> seams = seamsOf(round);
  if (seams.empty())
    return Crossed::none;
  const Crossed any = seams.size() > 1 ? Crossed::widest : Crossed::seam;
  const Handle(Geom_Surface) before = BRep_Tool::Surface(TopoDS::Face(moved.face));
  // Splines are not looked at: where they end nobody could tell the side.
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

// Whether a border of a face runs through its own pole. Of a face that moves it would not find the way there.
bool isBorderedAtPole(const TopoDS_Face& face)
{
  TopTools_MapOfShape poles, corners;
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
    if (!BRep_Tool::IsClosed(TopoDS::Edge(edge), face))
      for (TopExp_Explorer end(edge, TopAbs_VERTEX); end.More(); end.Next())
        (BRep_Tool::Degenerated(TopoDS::Edge(edge)) ? poles : corners).Add(end.Current());
  return poles.HasIntersection(corners);
}

// Round faces that stay, beside those that move over their seams, and those of them whose poles are passed; balls that move come
// with these when a border runs through a pole. Rings that are passed where they are widest come a second time.
struct FacesCrossed
{
  TopTools_MapOfShape seams, poles, rings;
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
          if (crossed == Crossed::widest)
            found.rings.Add(beside);
        }
  }
  return found;
}

// With the seams of the round faces out of the way. That of a ring which is passed where it is widest always lies there: so it is
// an arc turned about the axis for the while.
Outcome resurfaceAside(const TopoDS_Shape& body, const std::vector<NewSurface>& surfaces,
                       const TopTools_MapOfShape& round, const TopTools_MapOfShape& rings)
{
  const auto lengths = [](const TopoDS_Shape& shape) {   // edges that have one: poles come out from under what moves
    const std::vector<TopoDS_Shape> edges = entitiesOf(shape, TopAbs_EDGE);
    return std::count_if(edges.begin(), edges.end(),
                         [](const TopoDS_Shape& edge) { return !BRep_Tool::Degenerated(TopoDS::Edge(edge)); });
  };
  constexpr double kBeside = 0.1;   // ribs or holes all around may have corners at every quarter
  std::optional<Outcome> divided;   // whose seam divides another border
  for (const double angle : {M_PI, M_PI_2, -M_PI_2, kBeside, -kBeside})
  {
    if (Budget::ofOperation().isSpent())
      return noTimeLeft();
    Grounds grounds, ringsAfter;
    for (TopTools_MapOfShape::Iterator face(round); face.More(); face.Next())
    {
      const Handle(Geom_Surface) turned = turnedInItself(BRep_Tool::Surface(TopoDS::Face(face.Value())), angle);
      grounds.Bind(face.Value(), turned);
      if (!rings.Contains(face.Value()))
        continue;
      const gp_Torus ring = GeomAdaptor_Surface(turned).Torus();
      grounds.ChangeFind(face.Value()) = turnedArc(ring, ring.MinorRadius(), angle, angle + 2 * M_PI);
      ringsAfter.Bind(face.Value(), turned);
    }
    Outcome laid = withSeamsAside(body, grounds);
    if (laid.status != Velt::Ok)
      continue;
    const bool isDivided = lengths(laid.shape) > lengths(body);
    std::vector<NewSurface> there = surfaces;
    for (NewSurface& entry : there)
    {
      if (round.Contains(entry.face))
        entry.surface = turnedInItself(entry.surface, angle);
      entry.face = heirsOf(laid.history, entry.face).front();
    }
    Outcome moved = accept(Resurfacing(laid.shape, there).run(), {laid.shape});   // else it has passed them here, too
    if (moved.status != Velt::Ok)
      continue;
    moved = then(std::move(laid), std::move(moved));
    if (isDivided)   // the seam lay at a corner, and may go back there
      moved = withoutSeamsBetween(std::move(moved), {body});
    Grounds back;
    for (Grounds::Iterator ring(ringsAfter); ring.More(); ring.Next())
      for (const TopoDS_Shape& now : heirsOf(moved.history, ring.Key()))
        back.Bind(now, ring.Value());
    if (!back.IsEmpty())
    {
      Outcome whole = laidAnew(moved.shape, back);
      if (whole.status != Velt::Ok)
        continue;
      moved = then(std::move(moved), std::move(whole));
    }
    if (lengths(moved.shape) <= lengths(body))
      return moved;
    if (!divided)
      divided = std::move(moved);
  }
  return divided ? *divided : noWay("the seams are in the way everywhere");
}

// Moved faces whose own seams have come to lie across their borders.
TopTools_MapOfShape passedInThemselves(const Outcome& result, const std::vector<NewSurface>& moved)
{
  TopTools_MapOfShape faces;
  for (const NewSurface& entry : moved)
    for (const TopoDS_Shape& now : heirsOf(result.history, entry.face))
    {
      const Handle(Geom_Surface) surface = BRep_Tool::Surface(TopoDS::Face(now));
      if (!surface->IsUPeriodic() || turnedInItself(surface, M_PI).IsNull())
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

// Faces whose seams end at corners of those that move. Such a corner may leave the seam. So may the corner of a hole through which
// the seam of the moved face itself runs.
TopTools_MapOfShape tiedToCorners(const TopoDS_Shape& body, const std::vector<NewSurface>& moved)
{
  const auto countSeams = [](const TopoDS_Shape& face, const TopoDS_Shape& corner) {
    const Shapes edges = entitiesOf(face, TopAbs_EDGE);
    return std::count_if(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) {
      return BRep_Tool::IsClosed(TopoDS::Edge(edge), TopoDS::Face(face)) &&
             contains(entitiesOf(edge, TopAbs_VERTEX), corner);
    });
  };
  const auto facesAround = facesAtCorners(body);
  TopTools_MapOfShape corners, tied;
  for (const NewSurface& entry : moved)
    for (const TopoDS_Shape& corner : entitiesOf(entry.face, TopAbs_VERTEX))
      if (facesAround.FindFromKey(corner).Extent() > 2 || countSeams(entry.face, corner) > 1)
        corners.Add(corner);
  for (TopTools_MapOfShape::Iterator corner(corners); corner.More(); corner.Next())
    for (const TopoDS_Shape& face : facesAround.FindFromKey(corner.Value()))
      if (countSeams(face, corner.Value()) > 0 &&
          !turnedInItself(BRep_Tool::Surface(TopoDS::Face(face)), M_PI).IsNull())
        tied.Add(face);
  return tied;
}

}   // namespace

// Poles go out of the way first: a face that has moved over one may meet the ball all the same, and leave a wrong body. A
// border that has passed a seam may come out, too, and then not fit its faces.
Outcome resurface(const TopoDS_Shape& body, const std::vector<NewSurface>& moved)
{
  const FacesCrossed over = facesCrossed(body, moved);
  const std::vector<NewSurface> surfaces = withLongerNeighbours(body, moved);
  TopTools_MapOfShape round = over.seams;
  const auto asTheyLie = [&] {
    Outcome result = Resurfacing(body, surfaces).run();
    if (result.status != Velt::Ok)
      return result;
    const TopTools_MapOfShape passed = passedInThemselves(result, moved);
    if (!passed.IsEmpty())
    {
      round.Unite(passed);
      return noWay("a border passes a seam");
    }
    return over.seams.IsEmpty() ? result : accept(std::move(result), {body});
  };
  const auto aside = [&] {
    round.Unite(tiedToCorners(body, moved));
    return round.IsEmpty() ? noWay("no seam is in the way") : resurfaceAside(body, surfaces, round, over.rings);
  };
  std::vector<Way> ways = {{"as they lie", asTheyLie}, {"seams out of the way", aside}};
  if (!over.poles.IsEmpty())
    ways.insert(ways.begin(),
                {"poles out of the way", [&] { return resurfaceAside(body, surfaces, over.poles, over.rings); }});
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
