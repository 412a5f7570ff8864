#include "faceOffsets.h"

#include "clearance.h"
#include "faceOffsetWays.h"

#include "../blend/filletForm.h"
#include "../blend/reblend.h"
#include "../guarded.h"
#include "../rebuild/collisions.h"
#include "../rebuild/engineOffset.h"
#include "../rebuild/noses.h"
#include "../rebuild/offsetSurface.h"
#include "../rebuild/removal.h"
#include "../rebuild/resurface.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/facePatch.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/splineSurfaces.h"
#include "../surf/splineFaces.h"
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

// True if the face fills the corner between these rounds alone, or if it continues one of them and narrows to a point, as at the
// transition to a bevel or to a round of the opposite sense.
static bool isAtEndOf(const TopTools_MapOfShape& rounds, const TopoDS_Shape& face, const FacesAtEdges& facesAt)
{
  const Shapes edges = entitiesOf(face, TopAbs_EDGE);
  const auto isPoint = [](const TopoDS_Shape& edge) { return BRep_Tool::Degenerated(TopoDS::Edge(edge)); };
  const auto isEnd = [&](const TopoDS_Shape& edge) {
    const TopoDS_Face next = faceAcross(facesAt, TopoDS::Edge(edge), face);
    return !next.IsNull() && rounds.Contains(next) && !mayBeFilletAlong(facesAt, next, TopoDS::Edge(edge));
  };
  const auto points = std::count_if(edges.begin(), edges.end(), isPoint),
             ends = std::count_if(edges.begin(), edges.end(), isEnd), sides = int(edges.size()) - points - ends;
  return sides == 0 ? isCornerBetweenFillets(facesAt, TopoDS::Face(face)) : sides == 2 && points == 1 && ends == 1;
}

std::vector<TopoDS_Shape> swallowedFaces(const TopoDS_Shape& body, double distance)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  std::vector<TopoDS_Shape> swallowed;
  for (const TopoDS_Shape& shape : entitiesOf(body, TopAbs_FACE))
  {
    const TopoDS_Face& face = TopoDS::Face(shape);
    const std::optional<FilletForm> fillet = splineFilletFormOf(facesAt, face);
    if (fillet ? fillet->radius + (fillet->bulgesOut ? distance : -distance) <= kShortestLength
               : !survivesOffset(face, distance))
      swallowed.push_back(face);
  }
  if (swallowed.empty())
    return swallowed;
  const TopTools_MapOfShape rounds = mapOf(swallowed);
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (!rounds.Contains(face) && isAtEndOf(rounds, face, facesAt))
      swallowed.push_back(face);
  return swallowed;
}

bool keepsDistance(const std::vector<TopoDS_Shape>& moved, const std::vector<TopoDS_Shape>& from, double distance,
                   const std::vector<TopoDS_Shape>& openings, double share)
{
  const Clearance clearance(from, std::abs(distance) * (1 - share) - kJoinGap, openings);
  TopTools_MapOfShape seen;
  for (const TopoDS_Shape& face : moved)
  {
    if (const std::optional<FacePoint> inner = innerPoint(TopoDS::Face(face));
        inner && !clearance.isClear(inner->point))
      return false;
    for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
      if (seen.Add(vertex) && !clearance.isClear(BRep_Tool::Pnt(TopoDS::Vertex(vertex))))
        return false;
    for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(shape);
      if (!seen.Add(edge) || BRep_Tool::Degenerated(edge))
        continue;
      const BRepAdaptor_Curve curve(edge);
      if (!clearance.isClear(curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2)))
        return false;
    }
  }
  return true;
}

namespace {

// True if the test holds at any of many points all over a face.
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

// True if some point of the face, moved by the distance, keeps clear of the others, and lies within the solid if one is given.
bool hasPlace(const TopoDS_Shape& face, double distance, const Clearance& others,
              const PointClassifier* solid = nullptr)
{
  // A bit farther, so that faces that would just meet have no room.
  const double beyond = distance * (1 + kDistanceShare);
  return anyPlaceIn(face, [&](const FacePatch& patch, double u, double v) {
    const std::optional<gp_Dir> normal = patch.normal(u, v);
    if (!normal)
      return false;
    const gp_Pnt place = patch.surface().Value(u, v).Translated(gp_Vec(*normal) * beyond);
    return others.isClear(place) && (!solid || solid->classify(place) != TopAbs_OUT);
  });
}

// Returns the test whether points keep the distance from all of these faces.
Clearance roomBetween(const Shapes& faces, double distance, const Shapes& still)
{
  // Slightly more than the distance, so that faces that would just meet are too near to each other.
  constexpr double kInside = 0.1 * kDistanceShare;
  return Clearance(faces, std::abs(distance) * (1 + kInside), still);
}

// Returns the faces that have no place left at the distance because others are too near: the side faces of a slot that closes, the
// top of a rib that becomes too thin.
Shapes crowdedFaces(const TopoDS_Shape& body, double distance, const Shapes& still)
{
  const Shapes faces = without(entitiesOf(body, TopAbs_FACE), still);
  const Clearance others = roomBetween(faces, distance, still);
  Shapes crowded;
  std::copy_if(faces.begin(), faces.end(), std::back_inserter(crowded),
               [&](const TopoDS_Shape& face) { return !hasPlace(face, distance, others); });
  return crowded;
}

// True if no face has a place left at the distance within the solid. Places beyond an opening do not count.
bool isTooThin(const TopoDS_Shape& solid, double distance, const Shapes& openings)
{
  const Shapes faces = without(entitiesOf(solid, TopAbs_FACE), openings);
  const Clearance others = roomBetween(faces, distance, openings);
  const PointClassifier inside(solid);
  return std::none_of(faces.begin(), faces.end(),
                      [&](const TopoDS_Shape& face) { return hasPlace(face, distance, others, &inside); });
}

// True if a free-form surface is curved more tightly than the distance somewhere, so that its offset folds back on itself, and no
// other face is in its way there.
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
    return others->isClear(bend.Value().Translated(gp_Vec(bend.Normal()) * along));
  });
}

// True if the moved faces keep the distance also from those that have been left out. Tests points all over the faces, because these
// were moved without regard to the others.
bool isClearOf(const Shapes& gone, const Shapes& moved, double distance, const Shapes& still)
{
  const Clearance clearance(gone, std::abs(distance) * (1 - kDistanceShare) - kJoinGap, still);
  return std::none_of(moved.begin(), moved.end(), [&](const TopoDS_Shape& face) {
    return anyPlaceIn(face, [&](const FacePatch& patch, double u, double v) {
      return !clearance.isClear(patch.surface().Value(u, v));
    });
  });
}

// Removes the faces that have no room at the distance, and offsets the rest.
Outcome offsetWithout(const Shapes& gone, const TopoDS_Shape& body, double distance, const Shapes& still,
                      FreeBorders borders)
{
  Outcome simpler = removeFaces(body, gone);
  if (simpler.status != Velt::Ok)
    return failure("a face has no room at this distance, and those around it cannot close the gap");
  Outcome moved = offsetAllFaces(simpler.shape, distance, heirsOfAll(simpler.history, still), borders);
  return then(std::move(simpler), std::move(moved));
}

// Offsets a sheet that is a single spline. Its edges keep their pcurves.
Outcome offsetSingleSpline(const TopoDS_Shape& sheet, double distance)
{
  const Shapes faces = entitiesOf(sheet, TopAbs_FACE);
  const TopoDS_Face face = faces.size() == 1 ? TopoDS::Face(faces[0]) : TopoDS_Face();
  const Handle(Geom_BSplineSurface) surface = splineSurfaceOf(face);
  if (surface.IsNull())
    return internalFailure("not one spline");
  Outcome moved =
    replaceSurface(face, offsetSplineSurface(surface, face.Orientation() == TopAbs_REVERSED ? -distance : distance));
  moved.sameEntities = false;
  return moved;
}

// Offsets a body, except for the faces in `still`, in the first way that leads to a sound result.
//
// If faces have no room at the distance, they are left out and the rest is moved. If all have room, their surfaces are offset and
// intersected anew, which keeps every face. If faces come to meet other ones than before, the body is put together of cells, which
// is exact. The engine's own offset is tried for free-form surfaces and for sheets alone: of other solids it has never found one
// that the ways before it had not.
class BodyOffset
{
public:
  BodyOffset(const TopoDS_Shape& body, double distance, const Shapes& still, FreeBorders borders)
    : m_body(body), m_distance(distance), m_still(still), m_borders(borders),
      m_moving(without(entitiesOf(body, TopAbs_FACE), still)),
      m_swallowed(without(swallowedFaces(body, distance), still))
  {}

  Outcome run()
  {
    const bool haveRoom = m_swallowed.empty(), isSheet = kindOf(m_body) == BodyKind::sheet;
    if (haveRoom)
      if (const Shapes folding = foldingFaces(); !folding.empty())
        return movedPastFolds(folding);
    const bool hasFreeForms = std::any_of(m_moving.begin(), m_moving.end(), [](const TopoDS_Shape& face) {
      return BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() > GeomAbs_Torus;
    });
    const bool isForEngine = hasFreeForms || (isSheet && m_still.empty() && m_borders == FreeBorders::keepPlace);
    const struct
    {
      bool applies;
      Way way;
    } all[] = {
      {!haveRoom, {"without rounds", [&] { return leaveOut(m_swallowed); }}},
      {haveRoom && isSheet, {"one spline", [&] { return checked(offsetSingleSpline(m_body, m_distance)); }}},
      {haveRoom && hasFreeForms, {"patches between their edges", [&] { return patchesMoved(VertexMode::whole); }}},
      {haveRoom && hasFreeForms, {"patches whose corners split", [&] { return patchesMoved(VertexMode::split); }}},
      {haveRoom && hasFreeForms && !isSheet, {"between fillets", [&] { return movedBetweenFillets({}); }}},
      {haveRoom, {"surfaces moved", [&] { return surfacesMoved(); }}},
      {haveRoom && !hasFreeForms && m_borders == FreeBorders::meetCorners,
       {"corners split", [&] { return patchesMoved(VertexMode::split); }}},
      {haveRoom && hasFreeForms && !isSheet, {"features apart", [&] { return featuresSeparately(); }}},
      {haveRoom && hasFreeForms && !isSheet, {"parted at noses", [&] { return movedInParts(Noses::exact); }}},
      {!isSheet, {"cells", [&] { return offsetByCells(m_body, m_distance, m_still); }}},
      {haveRoom && isForEngine, {"moved by the engine", [&] { return movedByEngine(); }}},
      {haveRoom && hasFreeForms && !isSheet,
       {"parted at approximated noses", [&] { return movedInParts(Noses::approximated); }}},
      {haveRoom && hasFreeForms && !isSheet, {"with corners between fillets", [&] { return movedWithCorners(); }}},
      {!isSheet, {"without crowded faces", [&] { return leaveOutCrowded(); }}},
    };
    std::vector<Way> ways;
    for (const auto& [applies, way] : all)
      if (applies)
        ways.push_back(way);
    return tryWays(ways, [&, check = editCheck(m_body)](Outcome moved) {
      Outcome result = check(std::move(moved));
      m_isRefused |= result.status != Velt::Ok && result.isForUser;
      return result;
    });
  }

private:
  Outcome patchesMoved(VertexMode vertices) const
  {
    return withAllFaces(offsetPatches(m_body, m_distance, m_still, vertices));
  }

  // Offsets a body with free-form faces that would fold back on themselves. Faces of a thin feature may do so, because the feature
  // disappears as a whole, and so may those that fill corners between fillets, because they are made again. Fails for others.
  Outcome movedPastFolds(const Shapes& folding)
  {
    if (without(folding, crowded()).empty())
      return editCheck(m_body)(leaveOut(crowded()));
    if (kindOf(m_body) != BodyKind::sheet && without(folding, corners()).empty())
      if (Outcome moved = editCheck(m_body)(movedWithCorners()); moved.status == Velt::Ok)
        return moved;
    return failure("a face would bend back on itself");
  }

  // Returns the faces that fill corners between fillets.
  Shapes corners() const
  {
    const FacesAtEdges facesAt = facesAtEdges(m_body);
    Shapes corners;
    std::copy_if(m_moving.begin(), m_moving.end(), std::back_inserter(corners),
                 [&](const TopoDS_Shape& face) { return isCornerBetweenFillets(facesAt, TopoDS::Face(face)); });
    return corners;
  }

  Outcome movedWithCorners() const
  {
    const Shapes all = corners();
    return all.empty() ? internalFailure("no face fills a corner between fillets") : movedBetweenFillets(all);
  }

  Outcome movedBetweenFillets(const Shapes& corners) const
  {
    // Share by which new fillets may miss the distance: the engine lays their arcs in planes perpendicular to the rounded edge.
    constexpr double kFilletShare = 0.03;
    const auto move = [&](const TopoDS_Shape& plain, const Shapes& there) {
      return offsetAllFaces(plain, m_distance, there);
    };
    const Outcome moved = checked(offsetAndReblend(m_body, m_distance, m_still, corners, move), kFilletShare, corners);
    return moved.status == Velt::Ok ? moved : internalFailure(moved.why);
  }

  Outcome surfacesMoved() const
  {
    std::vector<NewSurface> surfaces;
    for (const TopoDS_Shape& face : m_moving)
    {
      surfaces.push_back(
        {face, offsetSurface(TopoDS::Face(face), m_distance), {}, m_borders == FreeBorders::meetCorners});
      if (surfaces.back().surface.IsNull())
        surfaces.back().surface = offsetSpline(TopoDS::Face(face), m_distance);
      if (surfaces.back().surface.IsNull())
        return internalFailure("a face has no surface at this distance");
    }
    const Outcome moved = resurface(m_body, surfaces);
    return moved.status == Velt::Ok ? withAllFaces(moved)
                                    // Not for the user: the reason speaks of corners, not of the distance.
                                    : internalFailure(moved.why);
  }

  Outcome featuresSeparately() const
  {
    return checked(offsetFeaturesSeparately(m_body, m_distance, m_still,
                                            [](const TopoDS_Shape& part, double distance, const Shapes& rest) {
                                              return offsetAllFaces(part, distance, rest);
                                            }));
  }

  Outcome movedInParts(Noses which) const
  {
    const auto move = [&](const Outcome& divided) {
      return offsetAllFaces(divided.shape, m_distance, heirsOfAll(divided.history, m_still), m_borders);
    };
    return editDividedAtNoses(m_body, entitiesOf(m_body, TopAbs_FACE), move, which);
  }

  Outcome movedByEngine()
  {
    // The engine may work for minutes on a face that has no place left.
    if (!crowded().empty())
      return internalFailure("a face has no place left");
    if (m_isRefused && !m_still.empty())   // the engine might hide the fault, such as faces that pass each other
      return internalFailure("another way has been refused for a reason");
    return withAllFaces(offsetSkin(m_body, m_distance, m_still));
  }

  Outcome leaveOutCrowded()
  {
    if (m_distance < 0 && isTooThin(m_body, m_distance, m_still))
      return failure("the body is too thin for that");
    Shapes gone = without(crowded(), m_swallowed);
    if (gone.empty())
      return m_swallowed.empty() ? internalFailure("every face has room")
                                 : failure("a round face has no room at this distance");
    gone.insert(gone.end(), m_swallowed.begin(), m_swallowed.end());
    return leaveOut(gone);
  }

  Outcome leaveOut(const Shapes& gone) const
  {
    Outcome moved = offsetWithout(gone, m_body, m_distance, m_still, m_borders);
    // If a narrow round has disappeared from between wider ones, these meet slightly too near to the face that filled their corner.
    if (moved.status == Velt::Ok && !(kindOf(m_body) == BodyKind::solid
                                        ? isAtDistance(moved.shape, m_body, m_distance, m_still, corners())
                                        : isClearOf(gone, heirsOfAll(moved.history, m_moving), m_distance, m_still)))
      return failure("a face has no room at this distance, and those around it cannot close the gap");
    return moved;
  }

  // Returns the free-form faces that would fold back on themselves, except for fillets, which are made again.
  Shapes foldingFaces() const
  {
    const FacesAtEdges facesAt = facesAtEdges(m_body);
    Shapes folding;
    std::copy_if(m_moving.begin(), m_moving.end(), std::back_inserter(folding), [&](const TopoDS_Shape& face) {
      return !splineFilletFormOf(facesAt, TopoDS::Face(face)) && foldsUp(face, m_body, m_distance);
    });
    return folding;
  }

  const Shapes& crowded()
  {
    if (!m_crowded)
      m_crowded = crowdedFaces(m_body, m_distance, m_still);
    return *m_crowded;
  }

  Outcome checked(Outcome moved, double share = kDistanceShare, const Shapes& loose = {}) const
  {
    if (moved.status == Velt::Ok &&
        !keepsDistance(heirsOfAll(moved.history, m_moving), without(m_moving, loose), m_distance, m_still, share))
      return failure("faces would pass each other");
    return moved;
  }

  // Fails if the number of faces has changed, or if the distance is not kept.
  Outcome withAllFaces(Outcome moved) const
  {
    if (moved.status == Velt::Ok && entitiesOf(moved.shape, TopAbs_FACE).size() != m_moving.size() + m_still.size())
      return failure("a face would vanish");
    return checked(std::move(moved));
  }

  TopoDS_Shape m_body;
  double m_distance;
  Shapes m_still;
  FreeBorders m_borders;
  Shapes m_moving, m_swallowed;
  std::optional<Shapes> m_crowded;   // they take long to find
  bool m_isRefused = false;          // by one of the ways, for a reason that a user understands
};

}   // namespace

Outcome offsetSmoothBody(const TopoDS_Shape& body, double distance)
{
  constexpr double kRidgeShare = 1e-2;   // by which patches may miss the distance at a ridge that arises within them
  const Shapes moving = entitiesOf(body, TopAbs_FACE);
  const auto together = [&](Bends bends) {
    Outcome moved = offsetSmoothPatches(body, distance, bends);
    if (moved.status != Velt::Ok)
      return moved;
    if (!keepsDistance(heirsOfAll(moved.history, moving), moving, distance, {},
                       bends == Bends::tight ? kRidgeShare : kDistanceShare))
      return failure("faces would pass each other");
    return moved;
  };
  return tryWays({{"patches together", [&] { return together(Bends::wide); }},
                  {"patches past their bends", [&] { return together(Bends::tight); }}},
                 editCheck(body));
}

Outcome offsetAllFaces(const TopoDS_Shape& body, double distance, const Shapes& still, FreeBorders borders)
{
  if (still.empty() && bordersOf(body).empty())
    if (Outcome together = offsetSmoothBody(body, distance); together.status == Velt::Ok || together.isForUser)
      return together;
  return BodyOffset(body, distance, still, borders).run();
}

}   // namespace kel
