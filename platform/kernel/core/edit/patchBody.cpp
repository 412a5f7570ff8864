/*
 * Moves the faces of a body of spline patches and flat faces to their distances without
 * intersecting the moved surfaces. Corners are settled first, and their moves fix the ends of the
 * edges. New patches are then fitted to points whose moves are blended from the four edges around
 * them, with finer knots until they miss little enough. Edges are taken from the borders of these
 * patches, or drawn straight between moved corners, and checked against the faces beside them
 * before all faces are exchanged. If only this check fails, the whole is done again with a
 * stricter fit.
 */
#include "patchBody.h"

#include "../budget.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../spans.h"
#include "../surf/splineSurfaces.h"
#include "../tolerances.h"
#include "descent.h"
#include "newPatches.h"
#include "offsetSurface.h"
#include "patchEdge.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Line.hxx>
#include <NCollection_DataMap.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <utility>

namespace kel {

namespace {

// Serves for one call of `moved`, which fills the grounds, edges and rebuild step by step. Each
// step reads what the one before has left: patches need the moves of the corners, and edges need
// the new patches and the moved vertices.
class PatchBody
{
public:
  // `most`: by how much a moved patch may miss its distance where it is looked at.
  PatchBody(const TopoDS_Shape& body, double distance, const Shapes& still, double most)
    : m_body(body), m_facesAt(facesAtEdges(body)), m_rebuild(body), m_most(most)
  {
    // Faces that stay are grounds with distance 0, so corners and edges beside them are found by
    // the same conditions as all others.
    for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
      m_groundOf.Bind(face, &m_grounds.emplace_back(TopoDS::Face(face), contains(still, face) ? 0 : distance));
  }

  Outcome moved()
  {
    if (std::none_of(m_grounds.begin(), m_grounds.end(), isPatch) ||
        !std::all_of(m_grounds.begin(), m_grounds.end(), [&](PatchGround& ground) {
          return isPatch(ground) ? ground.takeSides() : ground.plane.has_value();
        }))
      return noWay("the body is not made of patches");
    moveCorners();
    if (!movePatches())
      return noWay("a face has no room at this distance");
    for (int i = 1; i <= m_facesAt.Extent(); i++)
      if (!moveEdge(TopoDS::Edge(m_facesAt.FindKey(i)), m_facesAt(i)))
      {
        // Set only here, since a closer fit of the patches can help against this but not against
        // the failures above.
        m_missesEdges = true;
        return noWay("the faces would no longer meet");
      }
    for (const PatchGround& ground : m_grounds)
      moveFace(ground);
    return m_rebuild.build();
  }

  bool missesEdges() const { return m_missesEdges; }

private:
  template<class Value>
  using OfShape = NCollection_DataMap<TopoDS_Shape, Value, TopTools_ShapeMapHasher>;

  static bool isPatch(const PatchGround& ground) { return !ground.spline.IsNull(); }

  void moveCorners()
  {
    for (int i = 1; i <= m_facesAt.Extent(); i++)
    {
      std::vector<const PatchGround*> faces;
      for (const TopoDS_Shape& face : m_facesAt(i))
        faces.push_back(m_groundOf.Find(face));
      // Added in the order of m_facesAt, whose indices begin at 1: the edge with index 5 is
      // m_edges[4], which edgeAt relies on.
      m_edges.emplace_back(TopoDS::Edge(m_facesAt.FindKey(i)), faces);
    }
    TopTools_IndexedDataMapOfShapeListOfShape edgesAround, facesAround;
    TopExp::MapShapesAndUniqueAncestors(m_body, TopAbs_VERTEX, TopAbs_EDGE, edgesAround);
    TopExp::MapShapesAndUniqueAncestors(m_body, TopAbs_VERTEX, TopAbs_FACE, facesAround);
    OfShape<gp_XYZ> moves;
    for (int i = 1; i <= facesAround.Extent(); i++)
    {
      const TopoDS_Vertex& corner = TopoDS::Vertex(facesAround.FindKey(i));
      std::vector<Condition> conditions;
      for (const TopoDS_Shape& edge : edgesAround.FindFromKey(corner))
        for (const Condition& one : edgeAt(edge).conditionsAt(BRep_Tool::Parameter(corner, TopoDS::Edge(edge))))
          conditions.push_back(one);
      std::vector<PatchSeat> seats;
      for (const TopoDS_Shape& face : facesAround(i))
        seats.push_back({m_groundOf.Find(face), BRep_Tool::Parameters(corner, TopoDS::Face(face))});
      // The conditions of the edges give a first guess from the old place. `settled` then measures
      // the faces themselves from there, until the corner has its distance from each as well as it
      // can.
      const gp_XYZ from = BRep_Tool::Pnt(corner).XYZ(), now = settled(from + moveBy(conditions), seats, Aside::free);
      moves.Bind(corner, now - from);
      m_rebuild.moveVertex(corner, now);
    }
    // Only after all corners have moved, since an edge needs the moves of both its ends before
    // places between them can be asked for.
    for (int i = 1; i <= m_facesAt.Extent(); i++)
    {
      const TopoDS_Edge edge = TopoDS::Edge(m_facesAt.FindKey(i).Oriented(TopAbs_FORWARD));
      edgeAt(edge).moveEnds(moves.Find(TopExp::FirstVertex(edge)), moves.Find(TopExp::LastVertex(edge)));
    }
  }

  PatchEdge& edgeAt(const TopoDS_Shape& edge) { return m_edges[size_t(m_facesAt.FindIndex(edge)) - 1]; }

  gp_Pnt movedAt(const PatchGround& patch, double u, double v)
  {
    const double shares[2] = {(u - patch.bounds[0]) / (patch.bounds[1] - patch.bounds[0]),
                              (v - patch.bounds[2]) / (patch.bounds[3] - patch.bounds[2])};
    const auto atSide = [&](size_t side, double share) {   // of the way along it
      const TopoDS_Edge& edge = patch.sides[side];
      double first = 0, last = 0;
      const Handle(Geom2d_Curve) way = BRep_Tool::CurveOnSurface(edge, patch.face, first, last);
      const size_t along = side < 2 ? 1 : 0;
      // Sides 0 and 1 lie at the bounds of u and run along v, sides 2 and 3 the other way round.
      // An edge may run against the parameter: from 1 to 0, the place 0.25 gives (0.25 - 1) / (0 -
      // 1) = 0.75 of its range. The clamp keeps rounding from leading beyond the ends.
      const double start = way->Value(first).Coord(int(along) + 1), end = way->Value(last).Coord(int(along) + 1),
                   there = patch.bounds[2 * along] * (1 - share) + patch.bounds[2 * along + 1] * share;
      return edgeAt(edge).moveAt(first + (last - first) * std::clamp((there - start) / (end - start), 0., 1.));
    };
    const auto [x, y] = shares;
    // Blends the moves of opposite sides both ways and takes off the blend of the corners, which
    // is in both. If all sides move by m, this gives m + m - m = m; at a side it gives just the
    // move of that side.
    const gp_XYZ between = atSide(0, y) * (1 - x) + atSide(1, y) * x + atSide(2, x) * (1 - y) + atSide(3, x) * y -
                           (atSide(0, 0) * (1 - x) + atSide(1, 0) * x) * (1 - y) -
                           (atSide(0, 1) * (1 - x) + atSide(1, 1) * x) * y;
    // Points on the border keep the move of their edge. Settled for one patch alone, they would
    // part from those of the neighbour.
    const bool isBorder = x <= 0 || x >= 1 || y <= 0 || y >= 1;
    const gp_XYZ start = patch.spline->Value(u, v).XYZ() + between;
    return isBorder ? start : settled(start, {{&patch, {u, v}}}, Aside::calm);
  }

  static constexpr int kDegree = 3;

  static std::array<std::vector<double>, 2> knotsOf(const PatchGround& patch, int spans)
  {
    std::array<std::vector<double>, 2> knots;
    for (const size_t k : {0, 1})
    {
      const double low = patch.bounds[2 * k], high = patch.bounds[2 * k + 1];
      const std::vector<double> own = spansOf(GeomAdaptor_Surface(patch.spline), k == 0, low, high);
      // Divides each span of the patch's own into equally many, so that there are at least
      // `spans`. With 3 of its own and 8 asked for, 1 + 7 / 3 = 3 parts each make 9.
      knots[k] = eachDivided(own, 1 + (spans - 1) / int(own.size() - 1));
      // With the end itself this makes each end knot fourfold, as degree 3 needs for the surface
      // to reach its border.
      knots[k].insert(knots[k].begin(), kDegree, low);
      knots[k].insert(knots[k].end(), kDegree, high);
    }
    return knots;
  }

  // With as many spans as it takes, and as many for all: then neighbours have one border, which goes on as one beyond its ends.
  bool movePatches()
  {
    constexpr int kFewestSpans = 4, kMostSpans = 32, degrees[2] = {kDegree, kDegree};
    size_t before = 0;
    double off = INFINITY;
    bool isFair = false;
    // Tries 4, 8, 16 and 32 spans. A round is fit for use at kJoinGap, but when m_most is smaller
    // the search goes on for a better one, and what was found before stays if no later round is
    // fit.
    for (int spans = kFewestSpans; spans <= kMostSpans && off > m_most; spans *= 2)
    {
      size_t all = 0;
      for (const PatchGround& patch : m_grounds)
        if (isPatch(patch))
          for (const std::vector<double>& knots : knotsOf(patch, spans))
            all += knots.size();
      if (std::exchange(before, all) == all)
        continue;   // they have more of their own
      off = 0;
      std::vector<std::pair<TopoDS_Face, Handle(Geom_BSplineSurface)>> moved;
      // One patch that misses by more than kJoinGap spoils the round, so the rest are not fitted.
      for (const PatchGround& patch : m_grounds)
        if (isPatch(patch) && off <= kJoinGap)
        {
          if (Budget::ofOperation().isSpent())
            return false;
          const Handle(Geom_BSplineSurface) surface = surfaceLike(
            [&](double u, double v) { return movedAt(patch, u, v); }, degrees, knotsOf(patch, spans).data());
          if (surface.IsNull())
            return false;
          moved.emplace_back(patch.face, surface);
          off = std::max(off, missOf(surface, patch));
        }
      if (off > kJoinGap)
        continue;
      isFair = true;
      for (const auto& [face, surface] : moved)
        m_fresh.add(face, surface);
    }
    return isFair;
  }

  static double missOf(const Handle(Geom_BSplineSurface) & surface, const PatchGround& patch)
  {
    constexpr int kLooks = 7;
    constexpr double kBesideKnots = 0.41;
    const auto placeOf = [&](size_t along, int look) {   // the first and the last on the borders
      // Looks -1 and 7 are clamped to shares 0 and 1, and those between lie at 0.41 / 7 to 6.41 /
      // 7: 9 each way, 81 in all.
      const double share = std::clamp((look + kBesideKnots) / kLooks, 0., 1.);
      return patch.bounds[2 * along] * (1 - share) + patch.bounds[2 * along + 1] * share;
    };
    double most = 0;
    for (int i = -1; i <= kLooks; i++)
      for (int k = -1; k <= kLooks; k++)
      {
        // The new surface has the parameters of the old one, so the same place is a good start for
        // the search of the foot.
        gp_Pnt2d place(placeOf(0, i), placeOf(1, k));
        const gp_XYZ point = surface->Value(place.X(), place.Y()).XYZ();
        most = std::max(most, std::abs(patch.missAt(point, place).length));
      }
    return most;
  }

  bool moveEdge(const TopoDS_Edge& old, const TopTools_ListOfShape& faces)
  {
    double first = 0, last = 0;
    const Handle(Geom_Curve) before = BRep_Tool::Curve(old, first, last);
    Handle(Geom_Curve) curve = m_fresh.borderAt(old, faces);
    if (curve.IsNull() && GeomAdaptor_Curve(before).GetType() == GeomAbs_Line)   // between flat faces
    {
      const gp_Pnt from = BRep_Tool::Pnt(m_rebuild.vertexNow(TopExp::FirstVertex(old))),
                   to = BRep_Tool::Pnt(m_rebuild.vertexNow(TopExp::LastVertex(old)));
      // The line has its own range, from 0 to its length, while a border of a patch is read over
      // the range of the old edge. Corners that have come together leave no curve, and the edge
      // fails.
      first = 0;
      last = from.Distance(to);
      if (last > Precision::Confusion())
        curve = new Geom_Line(from, gp_Vec(from, to));
    }
    const auto isMissed = [&](const TopoDS_Shape& face) {
      const PatchGround& ground = *m_groundOf.Find(face);
      double low = 0, high = 0;
      BRep_Tool::Range(old, low, high);
      // Shares bring both ranges together: for an old edge from 2 to 6 and a new line from 0 to 5,
      // 0.3 compares the point at 1.5 with the foot from 3.2.
      for (const double share : {0., 0.3, 0.7, 1.})
        if (!ground.isAtDistance(curve->Value(first + (last - first) * share),
                                 ground.placeOn(old, low + (high - low) * share), kJoinGap))
          return true;
      return false;
    };
    if (curve.IsNull() || std::any_of(faces.begin(), faces.end(), isMissed))
      return false;
    m_fresh.exchangeEdge(old, faces, curve, first, last);
    return true;
  }

  void moveFace(const PatchGround& ground)
  {
    if (!ground.spline.IsNull())
      return m_fresh.exchangeFace(ground.face);
    TopoDS_Face fresh;
    BRep_Builder().MakeFace(fresh, offsetSurface(ground.face, ground.distance), Precision::Confusion());
    m_rebuild.exchangeFace(ground.face, {m_rebuild.bounded(ground.face, fresh)});
  }

  TopoDS_Shape m_body;
  FacesAtEdges m_facesAt;
  Rebuild m_rebuild;
  // A deque, because m_groundOf and the edges keep pointers to its elements, which must stay valid
  // while more are added.
  std::deque<PatchGround> m_grounds;
  OfShape<PatchGround*> m_groundOf;
  std::deque<PatchEdge> m_edges;   // by their places in m_facesAt
  // Made from m_rebuild, so it has to be declared after it.
  NewPatches m_fresh{m_rebuild};
  double m_most;
  bool m_missesEdges = false;
};

}   // namespace

// The second try needs a new PatchBody, as the first has already changed its rebuild.
Outcome parallelOfPatches(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still)
{
  PatchBody patches(body, distance, still, kJoinGap);
  Outcome moved = patches.moved();
  // Between the places that were looked at a patch may be worse.
  constexpr double kCloser = kJoinGap / 3;
  return patches.missesEdges() ? PatchBody(body, distance, still, kCloser).moved() : moved;
}

}   // namespace kel
