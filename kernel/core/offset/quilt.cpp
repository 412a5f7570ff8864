#include "faceOffsetWays.h"
#include "moveDirections.h"
#include "newPatches.h"
#include "quiltPatch.h"

#include "../rebuild/offsetSurface.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../shape/splineSurfaces.h"
#include "../spans.h"
#include "../surf/splineFaces.h"
#include "../tolerances.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Line.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <deque>

namespace kel {

namespace {

class Quilt
{
public:
  Quilt(const TopoDS_Shape& body, double distance, Bends bends)
    : m_body(body), m_distance(distance), m_bends(bends), m_facesAt(facesAtEdges(body)), m_rebuild(body)
  {}

  Outcome moved()
  {
    const bool isPastBends = m_bends == Bends::tight;
    if (!takePatches())
      return internalFailure("the body is not made of smooth patches");
    if (const std::optional<Outcome> moved = isPastBends ? movedWithSplinesFor(&Quilt::isCrowded) : std::nullopt)
      return *moved;
    if (isPastBends)
      findDirectionsPastBends();
    else if (!findDirections())
      return internalFailure("the body is not made of smooth patches");
    for (const QuiltPatch& patch : m_patches)
      if (!patch.isFlat() && !movePatch(patch))
        return failure("a face has no room at this distance");
    if (const std::optional<Outcome> moved = isPastBends ? movedWithSplinesFor(&Quilt::isStrained) : std::nullopt)
      return *moved;
    for (const bool onPlane : {false, true})   // edges within planes come last: other edges have moved their vertices
      for (int i = 1; i <= m_facesAt.Extent(); ++i)
        if (isOnPlane(m_facesAt(i)) == onPlane && !moveEdge(TopoDS::Edge(m_facesAt.FindKey(i)), m_facesAt(i)))
          return failure("the faces would no longer meet");
    for (const QuiltPatch& patch : m_patches)
      moveFace(patch);
    return m_rebuild.build();
  }

private:
  bool takePatches()
  {
    bool anyBent = false;
    for (const TopoDS_Shape& shape : entitiesOf(m_body, TopAbs_FACE))
    {
      const TopoDS_Face& face = TopoDS::Face(shape);
      const bool isBent = !splineSurfaceOf(face).IsNull();
      if (isBent ? !fillsParameterRange(face) : BRepAdaptor_Surface(face, false).GetType() != GeomAbs_Plane)
        return false;
      anyBent |= isBent;
    }
    for (int i = 1; i <= m_facesAt.Extent(); ++i)
      if (!isSmooth(TopoDS::Edge(m_facesAt.FindKey(i)), m_facesAt(i)))
        return false;
    for (const TopoDS_Shape& face : entitiesOf(m_body, TopAbs_FACE))
      m_patchOf.Bind(face, &m_patches.emplace_back(TopoDS::Face(face)));
    return anyBent;
  }

  static bool isSmooth(const TopoDS_Edge& edge, const TopTools_ListOfShape& faces)
  {
    if (BRep_Tool::Degenerated(edge) || faces.Extent() > 2 || BRep_Tool::IsClosed(edge, TopoDS::Face(faces.First())))
      return false;   // a patch that meets itself has no corners
    if (faces.Extent() == 1)
      return true;
    constexpr double kCornerKink = 0.3;   // in radians, near vertices at which the mesh was pointed
    for (const auto& [share, kink] : {std::pair(0.1, kCornerKink), {0.5, kPatchKink}, {0.9, kCornerKink}})
    {
      const auto one = sideAt(TopoDS::Face(faces.First()), edge, share),
                 other = sideAt(TopoDS::Face(faces.Last()), edge, share);
      if (!one || !other || one->normal.Angle(other->normal) > kink)
        return false;
    }
    return true;
  }

  // Offsets the body with some of its flat patches replaced by splines, because a ridge passes them and they cannot
  // stay flat. `mustBend` tells which. Nothing if there are none, or if they cannot be replaced.
  std::optional<Outcome> movedWithSplinesFor(bool (Quilt::*mustBend)(const QuiltPatch&) const) const
  {
    Shapes toBend;
    size_t spans = 1;
    for (const QuiltPatch& patch : m_patches)
      if (!patch.isFlat())
        spans = std::max({spans, patch.spans(0).size() - 1, patch.spans(1).size() - 1});
      else if ((this->*mustBend)(patch))
        toBend.push_back(patch.face());
    if (toBend.empty())
      return {};
    const Outcome fresh = withFlatFacesAsSplines(m_body, toBend, int(spans));
    return fresh.status == Velt::Ok ? std::optional(then(fresh, Quilt(fresh.shape, m_distance, m_bends).moved()))
                                    : std::nullopt;
  }

  // True if another patch is too near to the new position of a vertex of the flat patch.
  bool isCrowded(const QuiltPatch& flat) const
  {
    const double least = std::abs(m_distance) * (1 - kDistanceShare);
    const gp_Vec move = flat.normal({0, 0}) * m_distance;
    const Shapes corners = entitiesOf(flat.face(), TopAbs_VERTEX);
    return std::any_of(corners.begin(), corners.end(), [&](const TopoDS_Shape& corner) {
      const gp_Pnt point = BRep_Tool::Pnt(TopoDS::Vertex(corner)).Translated(move);
      return std::any_of(m_patches.begin(), m_patches.end(),
                         [&](const QuiltPatch& patch) { return patch.nearestPointTo(point, least).has_value(); });
    });
  }

  // True if curved patches beside a flat one have left its offset plane, because they end at a ridge there.
  bool isStrained(const QuiltPatch& flat) const
  {
    constexpr int kPlaces = 8;
    const gp_Pln plane =
      gp_Pln(BRepAdaptor_Surface(flat.face(), false).Plane()).Translated(flat.normal({0, 0}) * m_distance);
    const Shapes edges = entitiesOf(flat.face(), TopAbs_EDGE);
    return std::any_of(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) {
      const Handle(Geom_Curve) border = m_fresh.newCurveOf(TopoDS::Edge(edge), m_facesAt.FindFromKey(edge));
      for (int i = 0; i <= kPlaces && !border.IsNull(); ++i)
        if (const double share = double(i) / kPlaces;
            plane.Distance(border->Value(border->FirstParameter() * (1 - share) + border->LastParameter() * share)) >
            Precision::Confusion())
          return true;
      return false;
    });
  }

  // Finds the directions in which vertices move: the mean normal of the patches around or, if some of these are flat,
  // of the flat ones alone, which then stay flat. False if a patch is curved too much for that.
  bool findDirections()
  {
    const auto facesAround = facesAtVertices(m_body);
    OfShape<gp_Vec> directions;
    for (int i = 1; i <= facesAround.Extent(); ++i)
    {
      const gp_Pnt corner = BRep_Tool::Pnt(TopoDS::Vertex(facesAround.FindKey(i)));
      gp_Vec bent, flat;
      for (const TopoDS_Shape& face : facesAround(i))
      {
        QuiltPatch& patch = *m_patchOf.Find(face);
        (patch.isFlat() ? flat : bent) += patch.normal(patch.placeOf(corner));
        for (const TopoDS_Shape& other : facesAround(i))
          if (const QuiltPatch* beside = m_patchOf.Find(other);
              std::find(patch.nearbyPatches.begin(), patch.nearbyPatches.end(), beside) == patch.nearbyPatches.end())
            patch.nearbyPatches.push_back(beside);
      }
      directions.Bind(facesAround.FindKey(i), (flat.Magnitude() > 0 ? flat : bent).Normalized());
    }

    // A vertex that lies within a side of a patch takes its direction from the ends of that side. Since these may do
    // the same, this takes two passes.
    for (int pass = 0; pass < 2; ++pass)
      for (QuiltPatch& patch : m_patches)
      {
        std::vector<std::pair<TopoDS_Shape, gp_Pnt2d>> within;
        for (const TopoDS_Shape& vertex : entitiesOf(patch.face(), TopAbs_VERTEX))
        {
          const gp_Pnt2d place = patch.placeOf(BRep_Tool::Pnt(TopoDS::Vertex(vertex)));
          const gp_XY shares = patch.sharesOf(place);
          // The search finds a corner only approximately if the sides of the patch are tangent to each other there.
          const auto isEnd = [](double share) { return std::min(share, 1 - share) < kStepAside; };
          if (isEnd(shares.X()) && isEnd(shares.Y()))
            patch.setMoveDirection(shares.X() > 0.5, shares.Y() > 0.5, directions.Find(vertex));
          else if (!patch.isFlat())
            within.emplace_back(vertex, place);
        }
        for (const auto& [vertex, place] : within)
          directions.Bind(vertex, patch.moveDirectionAt(place));
      }
    return std::all_of(m_patches.begin(), m_patches.end(),
                       [](const QuiltPatch& patch) { return patch.isFlat() || patch.hasUsableDirections(); });
  }

  // Finds directions in which points do not meet on their way, even if the skin is curved more tightly than the
  // distance.
  void findDirectionsPastBends()
  {
    constexpr double kPieceShare = 0.3;   // of the distance
    std::vector<MoveDirections::Piece> skin;
    for (const QuiltPatch& patch : m_patches)
      patch.addPieces(skin, kPieceShare * std::abs(m_distance));
    const MoveDirections directions(skin, m_distance);
    constexpr double kFineShare = 0.5;   // of the distance: smaller spans can follow ridges without being divided
    m_isDivided = std::any_of(m_patches.begin(), m_patches.end(), [&](const QuiltPatch& patch) {
      return !patch.isFlat() && patch.spanSize() > kFineShare * std::abs(m_distance);
    });
    gp_Vec direction;
    for (QuiltPatch& patch : m_patches)
    {
      if (!patch.isFlat())
        patch.setMoveDirections(
          [&](const gp_Pnt& place) { return direction = directions.directionAt(place, direction); });
      for (const QuiltPatch& other : m_patches)
        if (&other != &patch)
          patch.nearbyPatches.push_back(&other);
    }
  }

  // Moves a point of the patch in its direction until it has the distance from all patches around, and returns that
  // place. Nothing if before that it no longer gets farther away from them.
  std::optional<gp_Pnt> moved(const QuiltPatch& patch, const gp_Pnt2d& place) const
  {
    constexpr int kSteps = 30;
    constexpr double kLeastSlope = 0.03, kFarthest = 6;
    const double wanted = std::abs(m_distance);
    const gp_Pnt from = patch.spline()->Value(place.X(), place.Y());
    const gp_Vec direction = patch.moveDirectionAt(place).Normalized() * (m_distance < 0 ? -1 : 1);
    double length = wanted, low = 0, high = INFINITY;
    const QuiltPatch* nearest = &patch;
    for (int i = 0; i < kSteps && length < kFarthest * wanted; ++i)
    {
      const gp_Pnt point = from.Translated(direction * length);
      gp_Pnt foot = from;
      if (const std::optional<gp_Pnt> again = nearest->nearestPointTo(point, length))
        foot = *again;   // most other patches then need no search, because they are too far away
      for (const QuiltPatch* beside : patch.nearbyPatches)
        if (beside != nearest)
          if (const std::optional<gp_Pnt> nearer = beside->nearestPointTo(point, foot.Distance(point)))
          {
            foot = *nearer;
            nearest = beside;
          }
      const double reached = foot.Distance(point), slope = gp_Vec(foot, point).Dot(direction) / reached;
      if (std::min(std::abs(wanted - reached), high - low) < 0.01 * Precision::Confusion())
        return point;
      if (reached < wanted && !(slope > kLeastSlope))
        return {};
      (reached < wanted ? low : high) = length;
      length += (wanted - reached) / slope;
      if (!(length > low && length < high))   // the step has passed a ridge
        length = (low + high) / 2;
    }
    return {};
  }

  bool movePatch(const QuiltPatch& patch)
  {
    constexpr int kDegree = 3;
    const int degrees[2] = {kDegree, kDegree};
    std::vector<double> knots[2];
    for (const int k : {0, 1})
    {
      knots[k] = eachDivided(patch.spans(k), m_isDivided ? 2 : 1);
      knots[k].insert(knots[k].begin(), kDegree, patch.spans(k).front());
      knots[k].insert(knots[k].end(), kDegree, patch.spans(k).back());
    }
    bool hasRoom = true;
    const Handle(Geom_BSplineSurface) surface = interpolatingSurface(
      [&](double u, double v) {
        const std::optional<gp_Pnt> point = hasRoom ? moved(patch, {u, v}) : std::nullopt;
        hasRoom &= point.has_value();
        return point.value_or(gp_Pnt());
      },
      degrees, knots);
    m_fresh.add(patch.face(), surface);
    return hasRoom && !surface.IsNull();
  }

  bool isOnPlane(const TopTools_ListOfShape& faces) const
  {
    return std::all_of(faces.begin(), faces.end(), [&](const auto& face) { return m_patchOf.Find(face)->isFlat(); });
  }

  // Moves an edge to where the new surfaces beside it end. These agree there up to the error of approximation.
  bool moveEdge(const TopoDS_Edge& old, const TopTools_ListOfShape& faces)
  {
    double first = 0, last = 0;
    Handle(Geom_Curve) curve = BRep_Tool::Curve(old, first, last);
    const auto flat =
      std::find_if(faces.begin(), faces.end(), [&](const auto& face) { return m_patchOf.Find(face)->isFlat(); });
    if (flat != faces.end() && m_bends != Bends::tight)
      curve = Handle(Geom_Curve)::DownCast(curve->Translated(m_patchOf.Find(*flat)->normal({0, 0}) * m_distance));
    else if (isOnPlane(faces))
    {
      for (const TopoDS_Vertex& end : {TopExp::FirstVertex(old), TopExp::LastVertex(old)})
        if (!m_rebuild.isMoved(end))   // all faces around it lie in this plane
          m_rebuild.moveVertex(end, BRep_Tool::Pnt(end).Translated(m_patchOf.Find(*flat)->normal({0, 0}) * m_distance));
      const gp_Pnt from = BRep_Tool::Pnt(m_rebuild.vertexNow(TopExp::FirstVertex(old))),
                   to = BRep_Tool::Pnt(m_rebuild.vertexNow(TopExp::LastVertex(old)));
      first = 0;
      last = from.Distance(to);
      if (last < Precision::Confusion())
        return false;
      curve = new Geom_Line(from, gp_Vec(from, to));
    }
    else
      curve = m_fresh.newCurveOf(old, faces);
    if (curve.IsNull())
      return false;
    m_fresh.exchangeEdge(old, faces, curve, first, last);
    return true;
  }

  void moveFace(const QuiltPatch& patch)
  {
    if (!patch.isFlat())
      return m_fresh.exchangeFace(patch.face());
    TopoDS_Face fresh;
    BRep_Builder().MakeFace(fresh, offsetSurface(patch.face(), m_distance), Precision::Confusion());
    m_rebuild.exchangeFace(patch.face(), {m_rebuild.withLoopsOf(patch.face(), fresh)});
  }

  TopoDS_Shape m_body;
  double m_distance;
  Bends m_bends;
  bool m_isDivided = false;   // spans are halved
  FacesAtEdges m_facesAt;
  Rebuild m_rebuild;
  std::deque<QuiltPatch> m_patches;
  OfShape<QuiltPatch*> m_patchOf;
  NewPatches m_fresh{m_rebuild};   // for curved patches
};

}   // namespace

Outcome offsetSmoothPatches(const TopoDS_Shape& body, double distance, Bends bends)
{
  return Quilt(body, distance, bends).moved();
}

}   // namespace kel
