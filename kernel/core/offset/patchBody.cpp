/*
 * Offsets bodies whose faces are all spline patches or planes, by moving vertices first, then
 * surfaces, then edges, and by putting the faces together last. Each step builds on the one
 * before: the moves of the vertices fix the ends of the edges, and the moves of the edges shape
 * the patches or tell how far these must extend. Patches are either rebuilt between their moved
 * edges or offset one by one beyond them. The second way serves bodies in which a vertex of four
 * faces has to fall into two. An edge is accepted only if it keeps the distance from its faces at
 * a few tested points, otherwise the attempt fails.
 */
#include "faceOffsetWays.h"
#include "newPatches.h"
#include "patchEdge.h"
#include "splitVertices.h"

#include "../budget.h"
#include "../rebuild/offsetSurface.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/pcurves.h"
#include "../shape/shapes.h"
#include "../shape/splineSurfaces.h"
#include "../shape/splines.h"
#include "../spans.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Line.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <utility>

namespace kel {

namespace {

// Makes one attempt at moving one body. It changes its own Rebuild on the way, so a further
// attempt, with another limit or a body with split vertices, needs a new object. Either movedWhole
// or movedFreely is called, while verticesToSplit only measures and moves nothing.
class PatchBody
{
public:
  // `most` is by how much a moved patch may miss its distance at the points that are tested.
  PatchBody(const TopoDS_Shape& body, double distance, const Shapes& still, double most)
    : m_body(body), m_facesAt(facesAtEdges(body)), m_rebuild(body), m_most(most)
  {
    // The map keeps pointers into the deque, which stay valid because a deque does not relocate
    // its elements when it grows at the end. Faces in `still` take part with distance 0, so their
    // neighbours are fitted to them where they are.
    for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
      m_movingFaceOf.Bind(face, &m_movingFaces.emplace_back(TopoDS::Face(face), contains(still, face) ? 0 : distance));
    // A single face that is neither a patch with its side edges nor a plane makes the body
    // unsuitable. movedAt needs these side edges, so movedWhole may be called only if this is
    // true.
    m_isWhole = std::all_of(m_movingFaces.begin(), m_movingFaces.end(), [](MovingFace& moving) {
      return isPatch(moving) ? moving.findSideEdges() : moving.plane.has_value();
    });
  }

  bool isMadeOfWholePatches() const { return m_isWhole; }

  // Returns the vertices that have to split into two.
  std::vector<VertexOfFourFaces> verticesToSplit()
  {
    takeEdges();
    std::vector<VertexOfFourFaces> split;
    for (const auto& [vertex, edges] : m_vertices)
      if (const std::optional<VertexOfFourFaces> around = vertexOfFourFaces(vertex, edges, m_facesAt))
        if (const std::optional<VertexOfFourFaces> own = splitAt(*around))
          split.push_back(*own);
    return split;
  }

  // Moves each patch between its edges. So neighbours keep common edges, also where they are tangent to each other.
  Outcome movedWhole()
  {
    moveVertices();
    return movePatches() ? metAgain() : internalFailure("a face has no room at this distance");
  }

  // Offsets each patch by itself, extended beyond its edges, which then lie where it meets its neighbours.
  Outcome movedFreely()
  {
    moveVertices();
    return moveSurfaces() ? metAgain() : internalFailure("a face has no room at this distance");
  }

  // True only after an attempt that found surfaces but failed at an edge. offsetPatches tries
  // again with a lower limit in this case alone, not when a patch has no room.
  bool missesEdges() const { return m_missesEdges; }

private:
  static bool isPatch(const MovingFace& moving) { return !moving.spline.IsNull(); }

  Outcome metAgain()
  {
    // Edges go before faces: moveFace projects the new curves of the edges onto extended surfaces,
    // so it must find them in the rebuild already.
    for (int i = 1; i <= m_facesAt.Extent(); ++i)
      if (!moveEdge(TopoDS::Edge(m_facesAt.FindKey(i)), m_facesAt(i)))
      {
        m_missesEdges = true;
        return internalFailure("the faces would no longer meet");
      }
    for (const MovingFace& moving : m_movingFaces)
      moveFace(moving);
    return m_rebuild.build();
  }

  void takeEdges()
  {
    // Both verticesToSplit and moveVertices call this, in either order, but the lists may be
    // filled only once.
    if (!m_edges.empty())
      return;
    for (int i = 1; i <= m_facesAt.Extent(); ++i)
    {
      std::vector<const MovingFace*> faces;
      for (const TopoDS_Shape& face : m_facesAt(i))
        faces.push_back(m_movingFaceOf.Find(face));
      // Added in the order of m_facesAt, because edgeAt turns an index there into a position here.
      m_edges.emplace_back(TopoDS::Edge(m_facesAt.FindKey(i)), faces);
    }
    const EdgesAtVertices edgesAround = edgesAtVertices(m_body);
    for (int i = 1; i <= edgesAround.Extent(); ++i)
      m_vertices.emplace_back(TopoDS::Vertex(edgesAround.FindKey(i)),
                              Shapes(edgesAround(i).begin(), edgesAround(i).end()));
  }

  // Returns the new place of a vertex, where it has its distance from each of these faces. The search begins where `edges`, which
  // end at the vertex, estimate that place.
  gp_XYZ placeOf(const TopoDS_Vertex& vertex, const Shapes& faces, const Shapes& edges)
  {
    // Every edge contributes its conditions at the parameter of the vertex. Their least squares
    // solution gives only a first guess, from which pointAtDistances searches for the place that
    // fits the faces themselves.
    std::vector<MoveCondition> conditions;
    for (const TopoDS_Shape& edge : edges)
      for (const MoveCondition& one : edgeAt(edge).conditionsAt(BRep_Tool::Parameter(vertex, TopoDS::Edge(edge))))
        conditions.push_back(one);
    std::vector<FootOnFace> feet;
    for (const TopoDS_Shape& face : faces)
      feet.push_back({m_movingFaceOf.Find(face), BRep_Tool::Parameters(vertex, TopoDS::Face(face))});
    return pointAtDistances(BRep_Tool::Pnt(vertex).XYZ() + leastSquaresMove(conditions), feet, Damping::weak);
  }

  // Returns the vertex with its faces numbered so that the first and the third come to meet when it splits. Of both pairs of
  // opposite faces, chooses the one that leaves more room. Nothing if the vertex does not split.
  std::optional<VertexOfFourFaces> splitAt(const VertexOfFourFaces& around)
  {
    // If the new edge would be no longer than this, the two places count as one and the vertex
    // stays whole.
    constexpr double kShortest = 10 * kJoinGap;
    std::optional<VertexOfFourFaces> best;
    double most = 0;
    for (const VertexOfFourFaces& split : {around, around.withNextFaceFirst()})
    {
      const auto& [vertex, faces, edges] = split;
      // Both places belong to the first and the third face, so the new edge between them lies
      // where these two meet. The second face holds one end and the fourth face the other.
      const gp_XYZ newEdge = placeOf(vertex, {faces[2], faces[3], faces[0]}, {edges[2], edges[3]}) -
                             placeOf(vertex, {faces[0], faces[1], faces[2]}, {edges[0], edges[1]});
      // As `most` starts at 0, a numbering without positive room is never chosen.
      if (const double room = split.roomFor(newEdge); room > most && newEdge.Modulus() > kShortest)
      {
        best = split;
        most = room;
      }
    }
    return best;
  }

  void moveVertices()
  {
    takeEdges();
    OfShape<gp_XYZ> moves;
    for (const auto& [vertex, edges] : m_vertices)
    {
      // Neighbouring edges share faces, so the map lets each face count once in the search for the
      // new place.
      TopTools_MapOfShape around;
      Shapes faces;
      for (const TopoDS_Shape& edge : edges)
        for (const TopoDS_Shape& face : m_facesAt.FindFromKey(edge))
          if (around.Add(face))
            faces.push_back(face);
      const gp_XYZ now = placeOf(vertex, faces, edges);
      moves.Bind(vertex, now - BRep_Tool::Pnt(vertex).XYZ());
      m_rebuild.moveVertex(vertex, now);
    }
    // Needs the moves of all vertices, hence a second loop. The edge is taken forward so that its
    // first and last vertex belong to its first and last parameter.
    for (int i = 1; i <= m_facesAt.Extent(); ++i)
    {
      const TopoDS_Edge edge = TopoDS::Edge(m_facesAt.FindKey(i).Oriented(TopAbs_FORWARD));
      edgeAt(edge).setEndMoves(moves.Find(TopExp::FirstVertex(edge)), moves.Find(TopExp::LastVertex(edge)));
    }
  }

  // Indices in the map count from 1, positions in the deque from 0. The edge must belong to the
  // body, as an unknown one has index 0, and takeEdges must have run.
  PatchEdge& edgeAt(const TopoDS_Shape& edge) { return m_edges[size_t(m_facesAt.FindIndex(edge)) - 1]; }

  // Blends the moves of the four sides over the patch: both pairs of opposite sides are blended
  // linearly and added, then the blend of the corners is subtracted, since it was counted twice.
  // If all sides move by the same m, this gives m + m - m = m.
  gp_Pnt movedAt(const MovingFace& patch, double u, double v)
  {
    const double shares[2] = {(u - patch.bounds[0]) / (patch.bounds[1] - patch.bounds[0]),
                              (v - patch.bounds[2]) / (patch.bounds[3] - patch.bounds[2])};
    const auto atSide = [&](size_t side, double share) {   // how the edge on this side moves, at a share of its length
      const TopoDS_Edge& edge = patch.sides[side];
      double first = 0, last = 0;
      const Handle(Geom2d_Curve) pcurve = BRep_Tool::CurveOnSurface(edge, patch.face, first, last);
      // Sides 0 and 1 lie at the ends of u and run along v; sides 2 and 3 lie at the ends of v and
      // run along u.
      const size_t along = side < 2 ? 1 : 0;
      const double start = pcurve->Value(first).Coord(int(along) + 1), end = pcurve->Value(last).Coord(int(along) + 1),
                   there = patch.bounds[2 * along] * (1 - share) + patch.bounds[2 * along + 1] * share;
      // Finds the edge parameter by linear interpolation, whichever way the edge runs. If v falls
      // from 1 to 0 along it, v = 0.25 lies at a share of 0.75. The clamp keeps rounding from
      // leaving the edge.
      return edgeAt(edge).moveAt(first + (last - first) * std::clamp((there - start) / (end - start), 0., 1.));
    };
    const auto [x, y] = shares;
    const gp_XYZ between = atSide(0, y) * (1 - x) + atSide(1, y) * x + atSide(2, x) * (1 - y) + atSide(3, x) * y -
                           (atSide(0, 0) * (1 - x) + atSide(1, 0) * x) * (1 - y) -
                           (atSide(0, 1) * (1 - x) + atSide(1, 1) * x) * y;
    // Border points stay where the edge moves them, even if they miss the distance a little.
    // Correcting them for each patch alone could pull neighbours apart; only inner points are
    // brought to their exact distance.
    const bool isBorder = x <= 0 || x >= 1 || y <= 0 || y >= 1;
    const gp_XYZ start = patch.spline->Value(u, v).XYZ() + between;
    return isBorder ? start : pointAtDistances(start, {{&patch, {u, v}}}, Damping::strong);
  }

  static constexpr int kDegree = 3;

  static std::array<std::vector<double>, 2> knotsOf(const MovingFace& patch, int spans)
  {
    std::array<std::vector<double>, 2> knots;
    for (const size_t k : {0, 1})
    {
      const double low = patch.bounds[2 * k], high = patch.bounds[2 * k + 1];
      const std::vector<double> own = spansOf(GeomAdaptor_Surface(patch.spline), k == 0, low, high);
      // Divides each span of the patch so that there are at least `spans` in all, rounding up.
      // With 8 wanted and 3 present, each is divided into 1 + 7 / 3 = 3, which makes 9; with 4
      // wanted and 5 present, all 5 stay undivided.
      knots[k] = eachDivided(own, 1 + (spans - 1) / int(own.size() - 1));
      // The end knots then occur four times, one more than the degree, so that the surface ends
      // exactly at the bounds of the patch.
      knots[k].insert(knots[k].begin(), kDegree, low);
      knots[k].insert(knots[k].end(), kDegree, high);
    }
    return knots;
  }

  // Approximates the moved patches with as many spans as it takes. All have the same number: then neighbours get the same curve
  // along their common edge.
  bool movePatches()
  {
    constexpr int kFewestSpans = 4, kMostSpans = 32, degrees[2] = {kDegree, kDegree};
    size_t before = 0;
    double off = INFINITY;
    bool isFair = false;
    // Two limits are at work. A round that misses by no more than kJoinGap is kept, but the search
    // goes on with more spans until it comes below m_most. If that is never reached, the kept
    // result still counts.
    for (int spans = kFewestSpans; spans <= kMostSpans && off > m_most; spans *= 2)
    {
      size_t all = 0;
      for (const MovingFace& patch : m_movingFaces)
        if (isPatch(patch))
          for (const std::vector<double>& knots : knotsOf(patch, spans))
            all += knots.size();
      if (std::exchange(before, all) == all)
        continue;   // no more knots than before, because the patches themselves have more spans
      off = 0;
      std::vector<std::pair<TopoDS_Face, Handle(Geom_BSplineSurface)>> moved;
      // Once a patch misses by too much, the rest of this round is skipped, because all patches
      // must have the same number of spans.
      for (const MovingFace& patch : m_movingFaces)
        if (isPatch(patch) && off <= kJoinGap)
        {
          // Running out of budget fails the whole attempt, even if an earlier round was good
          // enough.
          if (Budget::ofOperation().isSpent())
            return false;
          const Handle(Geom_BSplineSurface) surface = interpolatingSurface(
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

  // Offsets each patch, extended as far as its edges have moved.
  bool moveSurfaces()
  {
    for (const MovingFace& patch : m_movingFaces)
      if (isPatch(patch))
      {
        // The distance leads along the normal of the face, which is opposite to that of its
        // surface if the face is reversed.
        const bool isReversed = patch.face.Orientation() == TopAbs_REVERSED;
        const Handle(Geom_BSplineSurface) surface =
          offsetSplineSurface(patch.spline, isReversed ? -patch.distance : patch.distance, reachOf(patch));
        if (surface.IsNull())
          return false;
        m_surfaces.Bind(patch.face, surface);
      }
    return true;
  }

  std::array<double, 4> reachOf(const MovingFace& patch)
  {
    constexpr int kSteps = 16;
    // Margin as a share of the face, also if its edges do not move: a tiny span at its end would do harm.
    constexpr double kMore = 0.02;
    // Starts from the bounds of the patch, so the reach can grow but never shrink, even where
    // edges move inwards.
    std::array<double, 4> reach = patch.bounds;
    for (const TopoDS_Shape& shape : entitiesOf(patch.face, TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(shape);
      const BRepAdaptor_Curve curve(edge);
      for (const double at : eachDivided({curve.FirstParameter(), curve.LastParameter()}, kSteps))
      {
        // The search for the foot of the moved point starts at the old place of the edge on the
        // patch. The foot may lie outside the bounds, and this is what widens the reach.
        gp_Pnt2d foot = patch.placeAlong(edge, at);
        patch.distanceConditionAt(curve.Value(at).XYZ() + edgeAt(edge).moveAt(at), foot);
        for (const size_t k : {0, 1})
        {
          reach[2 * k] = std::min(reach[2 * k], foot.Coord(int(k) + 1));
          reach[2 * k + 1] = std::max(reach[2 * k + 1], foot.Coord(int(k) + 1));
        }
      }
    }
    for (const size_t k : {0, 1})
    {
      // The margin is taken from the widened range: if 0 to 1 has become -0.1 to 1.1, it is 0.02 *
      // 1.2 = 0.024 at either end.
      const double more = kMore * (reach[2 * k + 1] - reach[2 * k]);
      reach[2 * k] -= more;
      reach[2 * k + 1] += more;
    }
    return reach;
  }

  static double missOf(const Handle(Geom_BSplineSurface) & surface, const MovingFace& patch)
  {
    constexpr int kLooks = 7;
    constexpr double kBesideKnots = 0.41;
    // Looks 0 to 6 lie at shares from 0.41 / 7 = 0.059 to 6.41 / 7 = 0.916, which avoids evenly
    // spaced knots. The looks before and after them are clamped to 0 and 1.
    const auto placeOf = [&](size_t along, int look) {   // -1 and kLooks lie on the edges
      const double share = std::clamp((look + kBesideKnots) / kLooks, 0., 1.);
      return patch.bounds[2 * along] * (1 - share) + patch.bounds[2 * along + 1] * share;
    };
    double most = 0;
    for (int i = -1; i <= kLooks; ++i)
      for (int k = -1; k <= kLooks; ++k)
      {
        gp_Pnt2d place(placeOf(0, i), placeOf(1, k));
        const gp_XYZ point = surface->Value(place.X(), place.Y()).XYZ();
        most = std::max(most, std::abs(patch.distanceConditionAt(point, place).length));
      }
    return most;
  }

  bool lieInOnePlane(const TopTools_ListOfShape& faces) const
  {
    // For a free edge, first and last are the same face. For two faces, equal normals are enough,
    // since both planes contain the common edge.
    const MovingFace &one = *m_movingFaceOf.Find(faces.First()), &other = *m_movingFaceOf.Find(faces.Last());
    return one.plane && other.plane &&
           one.plane->Axis().Direction().IsEqual(other.plane->Axis().Direction(), kParallel);
  }

  bool moveEdge(const TopoDS_Edge& old, const TopTools_ListOfShape& faces)
  {
    double first = 0, last = 0;
    BRep_Tool::Range(old, first, last);
    Handle(Geom_Curve) curve = m_fresh.newCurveOf(old, faces);
    // An edge between planes is straight, unless both are the same. A free edge of a flat face may be curved, too.
    const bool isBentInPlane = BRepAdaptor_Curve(old).GetType() != GeomAbs_Line && lieInOnePlane(faces);
    if (isBentInPlane ||
        std::any_of(faces.begin(), faces.end(), [&](const auto& face) { return isPatch(*m_movingFaceOf.Find(face)); }))
      curve = curve.IsNull() ? curveOver(old) : curve;
    else
    {
      // A straight edge is drawn anew between its moved vertices, with its length as parameter
      // range. If the vertices have fallen together, no line is made here.
      const gp_Pnt from = BRep_Tool::Pnt(m_rebuild.vertexNow(TopExp::FirstVertex(old))),
                   to = BRep_Tool::Pnt(m_rebuild.vertexNow(TopExp::LastVertex(old)));
      first = 0;
      last = from.Distance(to);
      if (last > Precision::Confusion())
        curve = new Geom_Line(from, gp_Vec(from, to));
    }
    // Compares points at the same share of both ranges, since a new line has other parameters than
    // the old edge. If the old range is 2 to 6 and the new one 0 to 5, a share of 0.3 pairs 3.2
    // with 1.5.
    const auto isMissed = [&](const TopoDS_Shape& face) {
      const MovingFace& moving = *m_movingFaceOf.Find(face);
      double low = 0, high = 0;
      BRep_Tool::Range(old, low, high);
      for (const double share : {0., 0.3, 0.7, 1.})
        if (!moving.isAtDistance(curve->Value(first + (last - first) * share),
                                 moving.placeAlong(old, low + (high - low) * share), kJoinGap))
          return true;
      return false;
    };
    if (curve.IsNull() || std::any_of(faces.begin(), faces.end(), isMissed))
      return false;
    // Reached only when the curve fits all its faces, so the rebuild never receives an edge that
    // failed the test.
    m_fresh.exchangeEdge(old, faces, curve, first, last);
    return true;
  }

  // Returns the curve of the moved edge, with the parameters of the old one.
  Handle(Geom_Curve) curveOver(const TopoDS_Edge& old)
  {
    constexpr int kFewestSpans = 4, kMostSpans = 64;
    const BRepAdaptor_Curve before(old);
    const double first = before.FirstParameter(), last = before.LastParameter();
    const auto place = [&](double at) { return gp_Pnt(before.Value(at).XYZ() + edgeAt(old).moveAt(at)); };
    const gp_XYZ shift = edgeAt(old).moveAt(first);
    const std::vector<double> looks = eachDivided({first, last}, kFewestSpans);
    const bool isOnlyShifted = std::all_of(
      looks.begin(), looks.end(), [&](double at) { return (edgeAt(old).moveAt(at) - shift).Modulus() < kSamePlace; });
    if (isOnlyShifted)   // so a circle stays a circle
    {
      double from = 0, to = 0;
      return Handle(Geom_Curve)::DownCast(BRep_Tool::Curve(old, from, to)->Translated(gp_Vec(shift)));
    }
    // Doubles the spans from 4 up to 64 until the curve fits. If even 64 are not enough, the last
    // curve is returned all the same, and the test in moveEdge decides about it.
    Handle(Geom_BSplineCurve) curve;
    double off = INFINITY;
    for (int spans = kFewestSpans; spans <= kMostSpans && off > kSamePlace; spans *= 2)
    {
      std::vector<double> knots = eachDivided({first, last}, spans);
      knots.insert(knots.begin(), kDegree, first);
      knots.insert(knots.end(), kDegree, last);
      curve = interpolatingCurve(place, kDegree, knots);
      off = 0;
      for (int i = 0; i < spans; ++i)
      {
        // Looks at the middle of each span, away from the knots, where an interpolating curve may
        // stray from the true place.
        const double between = first + (last - first) * (i + 0.5) / spans;
        off = std::max(off, curve->Value(between).Distance(place(between)));
      }
    }
    return curve;
  }

  void moveFace(const MovingFace& moving)
  {
    // Three cases: a patch moved between its edges is left to m_fresh, a patch with an extended
    // surface gets that one, and any other face gets the offset of its own surface.
    const Handle(Geom_Surface)* const longer = m_surfaces.Seek(moving.face);
    if (isPatch(moving) && !longer)
      return m_fresh.exchangeFace(moving.face);
    const Handle(Geom_Surface) surface = longer ? *longer : offsetSurface(moving.face, moving.distance);
    const BRep_Builder builder;
    TopoDS_Face fresh;
    builder.MakeFace(fresh, surface, Precision::Confusion());
    if (longer)
      for (const TopoDS_Shape& old : entitiesOf(moving.face, TopAbs_EDGE))
      {
        const TopoDS_Edge edge = m_rebuild.edgeNow(old);
        double first = 0, last = 0;
        const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
        // An extended patch has a new surface, on which its edges have no curves yet. Without
        // them, its loops would have no place in the parameters of the surface.
        const Handle(Geom2d_Curve) pcurve = projectedPcurve(surface, curve, first, last);
        if (pcurve.IsNull())
          throw Standard_Failure("an edge has no place on its face");
        builder.UpdateEdge(edge, pcurve, fresh, BRep_Tool::Tolerance(edge));
        // The edge was only tested at a few points to within kJoinGap, so its tolerance has to
        // cover what separates it from this face.
        coverGapByTolerance(edge, fresh);
      }
    m_rebuild.exchangeFace(moving.face, {m_rebuild.withLoopsOf(moving.face, fresh)});
  }

  TopoDS_Shape m_body;
  FacesAtEdges m_facesAt;
  // Must be declared before m_fresh, which is initialised with it.
  Rebuild m_rebuild;
  std::deque<MovingFace> m_movingFaces;
  OfShape<MovingFace*> m_movingFaceOf;
  std::deque<PatchEdge> m_edges;                              // in the order of m_facesAt
  std::vector<std::pair<TopoDS_Vertex, Shapes>> m_vertices;   // each with the edges around it
  NewPatches m_fresh{m_rebuild};                              // for patches moved between their edges
  OfShape<Handle(Geom_Surface)> m_surfaces;                   // for patches that extend beyond their edges
  double m_most;
  bool m_isWhole = false;
  bool m_missesEdges = false;
};

}   // namespace

Outcome offsetPatches(const TopoDS_Shape& body, double distance, const Shapes& still, VertexMode vertices)
{
  PatchBody patches(body, distance, still, kJoinGap);
  if (!patches.isMadeOfWholePatches())
    return internalFailure("the body is not made of patches");
  if (vertices == VertexMode::split)
  {
    // Only the places are worked out here. The faces are moved by a second PatchBody, since
    // splitting changes the edges and vertices on which this one is built.
    const std::vector<VertexOfFourFaces> apart = patches.verticesToSplit();
    if (apart.empty())
      return internalFailure("no corner falls into two");
    Outcome split = withVerticesSplit(body, apart);
    // The faces that stay still are looked up by their heirs, because splitting may have replaced
    // them.
    Outcome moved = PatchBody(split.shape, distance, heirsOfAll(split.history, still), kJoinGap).movedFreely();
    return then(std::move(split), std::move(moved));
  }
  Outcome moved = patches.movedWhole();
  // Between the tested points a patch may miss its distance by more. If edges miss it for that reason, try again with a lower
  // limit.
  constexpr double kCloser = kJoinGap / 3;
  return patches.missesEdges() ? PatchBody(body, distance, still, kCloser).movedWhole() : moved;
}

}   // namespace kel
