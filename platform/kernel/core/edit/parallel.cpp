#include "parallel.h"

#include "clearance.h"
#include "collisions.h"
#include "descent.h"
#include "filletForm.h"
#include "offsetSurface.h"
#include "parallelWays.h"
#include "reblend.h"
#include "removal.h"
#include "resurface.h"
#include "skins.h"

#include "../guarded.h"
#include "../measure/facePatch.h"
#include "../shape/edgeSides.h"
#include "../shape/places.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../surf/splineFaces.h"
#include "../surf/splineSurfaces.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepLProp_SLProps.hxx>
#include <BRep_Tool.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <iterator>

namespace kel {

std::vector<TopoDS_Shape> swallowedFaces(const TopoDS_Shape& body, double distance)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  std::vector<TopoDS_Shape> swallowed;
  for (const TopoDS_Shape& shape : entitiesOf(body, TopAbs_FACE))
  {
    const TopoDS_Face& face = TopoDS::Face(shape);
    const std::optional<FilletForm> fillet = freeFilletFormOf(facesAt, face);
    if (fillet ? fillet->radius + (fillet->bulgesOut ? distance : -distance) <= kShortestLength
               : !hasRoom(face, distance))
      swallowed.push_back(face);
  }
  return swallowed;
}

bool keepsDistance(const std::vector<TopoDS_Shape>& moved, const std::vector<TopoDS_Shape>& from, double distance,
                   const std::vector<TopoDS_Shape>& openings, double share)
{
  const Clearance clearance(from, std::abs(distance) * (1 - share) - kJoinGap, openings);
  TopTools_MapOfShape seen;
  for (const TopoDS_Shape& face : moved)
  {
    if (const std::optional<FacePoint> inner = innerPoint(TopoDS::Face(face)); inner && !clearance.isKept(inner->point))
      return false;
    for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
      if (seen.Add(vertex) && !clearance.isKept(BRep_Tool::Pnt(TopoDS::Vertex(vertex))))
        return false;
    for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(shape);
      if (!seen.Add(edge) || BRep_Tool::Degenerated(edge))
        continue;
      const BRepAdaptor_Curve curve(edge);
      if (!clearance.isKept(curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2)))
        return false;
    }
  }
  return true;
}

namespace {

// Whether there is such a place among many all over a face.
template<class Test>
bool anyPlaceIn(const TopoDS_Shape& face, Test&& isSuch)
{
  constexpr int kSteps = 8;
  const FacePatch patch(TopoDS::Face(face));
  const std::vector<double> vs = patch.samples(false, kSteps);
  for (const double u : patch.samples(true, kSteps))
    for (const double v : vs)
      if (patch.contains({u, v}) && isSuch(patch, u, v))
        return true;
  return false;
}

// Whether others leave the face a place at the distance, and within the solid where one is given.
bool hasPlace(const TopoDS_Shape& face, double distance, const Clearance& others, const Locator* solid = nullptr)
{
  const double beyond = distance * (1 + kDistanceShare);   // walls that just meet are gone as well
  return anyPlaceIn(face, [&](const FacePatch& patch, double u, double v) {
    const std::optional<gp_Dir> normal = patch.normal(u, v);
    if (!normal)
      return false;
    const gp_Pnt place = patch.surface().Value(u, v).Translated(gp_Vec(*normal) * beyond);
    return others.isKept(place) && (!solid || solid->locate(place) != TopAbs_OUT);
  });
}

// What is near to faces at the distance.
Clearance roomBetween(const Shapes& faces, double distance, const Shapes& still)
{
  constexpr double kInside = 0.1 * kDistanceShare;   // of walls that just meet
  return Clearance(faces, std::abs(distance) * (1 + kInside), still);
}

// Faces that have no place left at the distance because others are as near: the walls of a slot that closes, the top of a
// rib that becomes too thin.
Shapes crowdedFaces(const TopoDS_Shape& body, double distance, const Shapes& still)
{
  const Shapes faces = without(entitiesOf(body, TopAbs_FACE), still);
  const Clearance others = roomBetween(faces, distance, still);
  Shapes crowded;
  std::copy_if(faces.begin(), faces.end(), std::back_inserter(crowded),
               [&](const TopoDS_Shape& face) { return !hasPlace(face, distance, others); });
  return crowded;
}

// Whether no face has a place left at the distance but past an opening.
bool isTooThin(const TopoDS_Shape& solid, double distance, const Shapes& openings)
{
  const Shapes faces = without(entitiesOf(solid, TopAbs_FACE), openings);
  const Clearance others = roomBetween(faces, distance, openings);
  const Locator inside(solid);
  return std::none_of(faces.begin(), faces.end(),
                      [&](const TopoDS_Shape& face) { return hasPlace(face, distance, others, &inside); });
}

// Whether a spline or another free surface would bend back on itself where no other face is in its way.
bool foldsUp(const TopoDS_Shape& face, const TopoDS_Shape& body, double distance)
{
  if (BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() <= GeomAbs_Torus)
    return false;
  const double along = face.Orientation() == TopAbs_REVERSED ? -distance : distance;
  std::optional<Clearance> others;
  return anyPlaceIn(face, [&](const FacePatch& patch, double u, double v) {
    BRepLProp_SLProps bend(patch.surface(), u, v, 2, Precision::Confusion());
    if (!bend.IsCurvatureDefined() || std::max(along * bend.MaxCurvature(), along * bend.MinCurvature()) < 1)
      return false;
    if (!others)
      others.emplace(without(entitiesOf(body, TopAbs_FACE), {face}), std::abs(distance));
    return others->isKept(bend.Value().Translated(gp_Vec(bend.Normal()) * along));
  });
}

// Whether the moved faces are far enough also from those that have been left out. All over: they were moved without them.
bool isClearOf(const Shapes& gone, const Shapes& moved, double distance, const Shapes& still)
{
  const Clearance clearance(gone, std::abs(distance) * (1 - kDistanceShare) - kJoinGap, still);
  return std::none_of(moved.begin(), moved.end(), [&](const TopoDS_Shape& face) {
    return anyPlaceIn(
      face, [&](const FacePatch& patch, double u, double v) { return !clearance.isKept(patch.surface().Value(u, v)); });
  });
}

// The body without the faces that have no place at the distance, moved.
Outcome parallelWithout(const Shapes& gone, const TopoDS_Shape& body, double distance, const Shapes& still,
                        FreeBorders borders)
{
  Outcome simpler = removeFaces(body, gone);
  if (simpler.status != Velt::Ok)
    return failure("a face has no room at this distance, and those around it cannot close the gap");
  Outcome moved = parallelBody(simpler.shape, distance, heirsOfAll(simpler.history, still), borders);
  return then(std::move(simpler), std::move(moved));
}

// A sheet of one spline: its borders keep their places on the surface.
Outcome parallelOfSpline(const TopoDS_Shape& sheet, double distance)
{
  const Shapes faces = entitiesOf(sheet, TopAbs_FACE);
  const TopoDS_Face face = faces.size() == 1 ? TopoDS::Face(faces[0]) : TopoDS_Face();
  const Handle(Geom_BSplineSurface) surface = splineUnder(face);
  if (surface.IsNull())
    return noWay("not one spline");
  Outcome moved =
    movedOnto(face, parallelSurface(surface, face.Orientation() == TopAbs_REVERSED ? -distance : distance));
  moved.sameEntities = false;
  return moved;
}

// Faces without room at the distance are left out, and the rest moves. Where all have room, the surfaces are moved and met
// again, which keeps every face. Where faces come to meet others, the cells are exact. The engine serves for free forms alone:
// of other solids it has never found one that the ways before it had not.
Outcome parallelByFaces(const TopoDS_Shape& body, double distance, const Shapes& still, FreeBorders borders)
{
  const Shapes moving = without(entitiesOf(body, TopAbs_FACE), still);
  const auto checked = [&](Outcome moved) {
    if (moved.status == Velt::Ok && !keepsDistance(heirsOfAll(moved.history, moving), moving, distance, still))
      return failure("faces would pass each other");
    return moved;
  };
  const auto leaveOut = [&](const Shapes& gone) {
    Outcome moved = parallelWithout(gone, body, distance, still, borders);
    if (moved.status == Velt::Ok &&
        !(kindOf(body) == BodyKind::solid ? isAtDistance(moved.shape, body, distance, still)
                                          : isClearOf(gone, heirsOfAll(moved.history, moving), distance, still)))
      return failure("a face has no room at this distance, and those around it cannot close the gap");
    return moved;
  };

  std::optional<Shapes> known;   // they take long to find
  const auto crowded = [&]() -> const Shapes& {
    if (!known)
      known = crowdedFaces(body, distance, still);
    return *known;
  };
  const Shapes swallowed = without(swallowedFaces(body, distance), still);
  if (swallowed.empty())
  {
    const FacesAtEdges facesAt = facesAtEdges(body);
    Shapes folding;
    std::copy_if(moving.begin(), moving.end(), std::back_inserter(folding), [&](const TopoDS_Shape& face) {
      return !freeFilletFormOf(facesAt, TopoDS::Face(face)) &&
             foldsUp(face, body, distance);   // fillets are made again
    });
    // A thin feature that goes as a whole may do so.
    if (!folding.empty())
      return without(folding, crowded()).empty() ? soundEdit(body)(leaveOut(crowded()))
                                                 : failure("a face would bend back on itself");
  }

  const auto whole = [&](Outcome moved) {
    if (moved.status == Velt::Ok && entitiesOf(moved.shape, TopAbs_FACE).size() != moving.size() + still.size())
      return failure("a face would vanish");
    return checked(std::move(moved));
  };
  const auto meetAgain = [&] {
    std::vector<NewSurface> surfaces;
    for (const TopoDS_Shape& face : moving)
    {
      surfaces.push_back({face, offsetSurface(TopoDS::Face(face), distance), {}, borders == FreeBorders::meetCorners});
      if (surfaces.back().surface.IsNull())
        surfaces.back().surface = offsetSpline(TopoDS::Face(face), distance);
      if (surfaces.back().surface.IsNull())
        return noWay("a face has no surface at this distance");
    }
    const Outcome moved = resurface(body, surfaces);
    return moved.status == Velt::Ok ? whole(moved)
                                    : noWay(moved.why);   // of corners, but it is the distance that is wrong
  };
  const auto betweenFillets = [&] {
    const auto move = [&](const TopoDS_Shape& plain, const Shapes& there) {
      return parallelBody(plain, distance, there);
    };
    const Outcome moved = movedBetweenBlends(body, distance, still, move);
    if (moved.status != Velt::Ok)
      return noWay(moved.why);
    constexpr double kFilletShare = 0.03;   // the engine lays their arcs across the old edge
    return keepsDistance(heirsOfAll(moved.history, moving), moving, distance, still, kFilletShare)
             ? moved
             : noWay("faces would pass each other");
  };
  const auto featuresApart = [&] {
    const auto alone = [](const TopoDS_Shape& part, double way, const Shapes& rest) {
      return parallelBody(part, way, rest);
    };
    return checked(movedApart(body, distance, still, alone));
  };
  const auto leaveOutCrowded = [&] {
    if (distance < 0 && isTooThin(body, distance, still))
      return failure("the body is too thin for that");
    Shapes gone = without(crowded(), swallowed);
    if (gone.empty())
      return swallowed.empty() ? noWay("every face has room") : failure("a round face has no room at this distance");
    gone.insert(gone.end(), swallowed.begin(), swallowed.end());
    return leaveOut(gone);
  };
  bool isRefused = false;
  const auto sound = [&, check = soundEdit(body)](Outcome moved) {
    Outcome result = check(std::move(moved));
    isRefused |= result.status != Velt::Ok && result.isForUser;
    return result;
  };
  const auto move = [&] {
    // It may work for minutes on a face that has no place left.
    if (!crowded().empty())
      return noWay("a face has no place left");
    if (isRefused && !still.empty())   // such as for faces that would pass each other, which the engine may hide
      return noWay("another way has been refused for a reason");
    return whole(moveSkin(body, distance, still));
  };
  const bool isSheet = kindOf(body) == BodyKind::sheet;
  const bool hasFreeForms = std::any_of(moving.begin(), moving.end(), [](const TopoDS_Shape& face) {
    return BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() > GeomAbs_Torus;
  });
  std::vector<Way> ways;
  if (!swallowed.empty())
    ways.push_back({"without rounds", [&] { return leaveOut(swallowed); }});
  if (swallowed.empty() && isSheet)
    ways.push_back({"one spline", [&] { return checked(parallelOfSpline(body, distance)); }});
  if (swallowed.empty() && hasFreeForms)
    for (const auto& [name, corners] :
         {std::pair("patches between their edges", Corners::whole), {"patches whose corners split", Corners::split}})
      ways.push_back({name, [&, kind = corners] { return whole(parallelOfPatches(body, distance, still, kind)); }});
  if (swallowed.empty() && !isSheet && hasFreeForms)
    ways.push_back({"between fillets", betweenFillets});
  if (swallowed.empty())
    ways.push_back({"surfaces moved", meetAgain});
  if (swallowed.empty() && !hasFreeForms && borders == FreeBorders::meetCorners)
    ways.push_back({"corners split", [&] { return whole(parallelOfPatches(body, distance, still, Corners::split)); }});
  if (swallowed.empty() && !isSheet && hasFreeForms)
    ways.push_back({"features apart", featuresApart});
  if (!isSheet)
    ways.push_back({"cells", [&] { return parallelOfCells(body, distance, still); }});
  if (swallowed.empty() && ((isSheet && still.empty() && borders == FreeBorders::keepPlace) || hasFreeForms))
    ways.push_back({"moved by the engine", move});
  if (!isSheet)
    ways.push_back({"without crowded faces", leaveOutCrowded});
  return tryWays(ways, sound);
}

}   // namespace

Outcome parallelTogether(const TopoDS_Shape& body, double distance)
{
  constexpr double kRidgeShare = 1e-2;   // by which patches miss a ridge that arises within them
  const Shapes moving = entitiesOf(body, TopAbs_FACE);
  const auto together = [&](Bends bends) {
    Outcome moved = parallelOfQuilt(body, distance, bends);
    if (moved.status != Velt::Ok)
      return moved;
    if (!keepsDistance(heirsOfAll(moved.history, moving), moving, distance, {},
                       bends == Bends::tight ? kRidgeShare : kDistanceShare))
      return failure("faces would pass each other");
    return moved;
  };
  return tryWays({{"patches together", [&] { return together(Bends::wide); }},
                  {"patches past their bends", [&] { return together(Bends::tight); }}},
                 soundEdit(body));
}

Outcome parallelBody(const TopoDS_Shape& body, double distance, const Shapes& still, FreeBorders borders)
{
  if (still.empty() && bordersOf(body).empty())
    if (Outcome together = parallelTogether(body, distance); together.status == Velt::Ok || together.isForUser)
      return together;
  return parallelByFaces(body, distance, still, borders);
}

}   // namespace kel
