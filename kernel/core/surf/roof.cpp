/*
 * Builds the walls that rise from a closed outline to its inset at the end of a path, like the
 * slopes of a roof. A plan worked out beforehand says which piece of the outline carries which
 * wall and along which borders the walls meet; the builder turns it into geometry within its
 * constructor. It makes surfaces and empty faces first, then the edges of the borders, which
 * neighbouring walls share, and last the wires, which need both. One entry point returns the walls
 * with a way to find them from the edges below. The other lifts the outline by a unit, takes the
 * upper rim and moves it back down, which gives an offset without the pieces that vanish on the
 * way.
 */
#include "roof.h"

#include "patchwork.h"
#include "profileOffset.h"
#include "roofPlan.h"
#include "skin.h"
#include "spans.h"
#include "tolerances.h"

#include "../shape/splines.h"
#include "../shape/wires.h"

#include <BRep_Builder.hxx>
#include <Geom2d_Line.hxx>
#include <GeomAPI.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomConvert_ApproxCurve.hxx>
#include <Geom_Line.hxx>
#include <Geom_OffsetCurve.hxx>
#include <Geom_Plane.hxx>
#include <Standard_Failure.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>
#include <functional>
#include <map>

namespace kel {

namespace {

// Returns three curves with common knots through the three points that a function returns for each parameter. They may have corners
// at the knots in `turns`.
std::vector<Handle(Geom_BSplineCurve)> curvesThrough(const std::function<std::vector<gp_Pnt>(double)>& pointsAt,
                                                     const std::vector<double>& knots, const std::vector<double>& turns)
{
  constexpr int kDegree = 5;
  std::vector<double> flat;
  for (const double knot : knots)
  {
    // Exact comparison works here because the knots are copies of the same numbers. For the same
    // reason a corner must be passed in `knots` and in `turns` with the identical value, and
    // `turns` must be sorted for the binary search.
    const bool isEnd = knot == knots.front() || knot == knots.back();
    // Six equal knots clamp the curve at its ends, five allow a corner, and a single one keeps
    // four continuous derivatives. With knots 0, 4 and 9 and a turn at 4 this gives 6 + 5 + 6 = 17
    // entries, hence 17 - 5 - 1 = 11 poles.
    flat.insert(flat.end(),
                isEnd                                                  ? kDegree + 1
                : std::binary_search(turns.begin(), turns.end(), knot) ? kDegree
                                                                       : 1,
                knot);
  }
  // One place for each pole, so that the system of equations is square.
  const std::vector<double> places = grevilleAbscissae(flat, kDegree);
  // Each row holds nine numbers, three points of three coordinates. One solution serves all three
  // curves, and the poles replace the points in the same array.
  std::vector<double> rows;
  for (const double place : places)
    for (const gp_Pnt& point : pointsAt(place))
      rows.insert(rows.end(), {point.X(), point.Y(), point.Z()});
  if (!solveForPoles(rows.data(), 9, places, flat, kDegree))
    throw Standard_Failure("the outline is too irregular");
  TColgp_Array1OfPnt poles(1, int(places.size()));
  TColStd_Array1OfReal weights(1, poles.Length());
  weights.Init(1);
  std::vector<Handle(Geom_BSplineCurve)> curves;
  for (size_t i = 0; i < 3; ++i)
  {
    for (size_t k = 0; k < places.size(); ++k)
      poles(int(k) + 1) = {rows[9 * k + 3 * i], rows[9 * k + 3 * i + 1], rows[9 * k + 3 * i + 2]};
    const Handle(Geom_BSplineCurve) curve = curveFrom(poles, weights, flat, kDegree);
    // Lowering the multiplicity from 5 to 4 turns a possible corner into a continuous tangent.
    // Where that would move the curve by more than the tolerance, the knot stays as it is. The
    // parametrisation does not change, so the three curves still correspond.
    for (int knot = curve->NbKnots() - 1; knot > 1; --knot)
      if (curve->Multiplicity(knot) == kDegree)
        curve->RemoveKnot(knot, kDegree - 1, kSamePlace / 10);   // if there is no corner after all
    curves.push_back(curve);
  }
  return curves;
}

// Face i stands on piece i of the plan, between the borders i and i + 1 at the outline, the last
// one wrapping round to border 0. The faces hang together because they use the same edge and
// vertex objects, not merely equal ones. The outline is held by reference and must outlive the
// builder.
class RoofBuilder
{
public:
  RoofBuilder(const OutlineCurve& outline, const gp_Vec& path)
    : m_outline(outline), m_path(path), m_distance(outline.distance()), m_plan(roofPlan(outline)),
      m_corners(m_plan.cornerCount)
  {
    const size_t count = m_plan.pieces.size();
    for (size_t i = 0; i < count; ++i)
    {
      m_surfaces.push_back(surfaceOf(i));
      m_planes.push_back(planeOfSurface(m_surfaces[i]));
      // The faces must exist before the first edge is made, since the pcurves of the edges are
      // attached to them. Flat ones get a true plane, which needs no pcurves.
      m_builder.MakeFace(m_faces.emplace_back(),
                         m_planes[i] ? Handle(Geom_Surface)(new Geom_Plane(*m_planes[i])) : m_surfaces[i], kSamePlace);
    }
    // The edges on the left and on the right of each face, from bottom to top.
    std::vector<std::vector<TopoDS_Edge>> onLeft(count), onRight(count);
    for (const Border& border : m_plan.borders)
    {
      if (border.startCorner == border.endCorner)
        continue;
      std::vector<TopoDS_Edge> edges;
      TopoDS_Vertex start = cornerAt(border.startCorner, border.from);
      const TopoDS_Vertex end = cornerAt(border.endCorner, border.to);
      // The distance at which the border changes from a straight line to a ridge. For a border
      // from 0 to 5 whose ridge starts at 2, the line covers 0 to 2 and the ridge 2 to 5. Without
      // a ridge the value is 5, and the line covers everything.
      const double ridgeStart =
        border.ridge ? std::min(border.ridge->startDistance(), border.to.distance) : border.to.distance;
      if (ridgeStart > border.from.distance)
      {
        // Where a ridge follows, the two parts need a vertex between them that is no corner of the
        // plan. On the straight part the places on the outline stay those of its start, and just
        // the distance grows.
        TopoDS_Vertex top = end;
        if (ridgeStart < border.to.distance)
          m_builder.MakeVertex(top, pointOf({border.from.before, border.from.after, ridgeStart}), kSamePlace);
        edges.push_back(straight(border, ridgeStart / m_distance, start, top));
        start = top;
      }
      if (ridgeStart < border.to.distance)
        edges.push_back(ridge(border, start, end));
      // Both neighbours get the same edges. The order from bottom to top relies on the plan
      // listing the lower borders of a face before the upper ones.
      onLeft[border.after].insert(onLeft[border.after].end(), edges.begin(), edges.end());
      onRight[border.before].insert(onRight[border.before].end(), edges.begin(), edges.end());
    }
    for (size_t i = 0; i < count; ++i)
    {
      const RoofPlan::Piece& piece = m_plan.pieces[i];
      const Border &from = m_plan.borders[i], &to = m_plan.borders[(i + 1) % count];   // at the outline
      const Border &left = m_plan.borders[piece.left], &right = m_plan.borders[piece.right];
      TopoDS_Wire wire;
      m_builder.MakeWire(wire);
      // The wire runs along the outline, up on the right, back along the top and down on the left,
      // so the last two are added reversed. The corners are taken without being created here,
      // which requires the loop over the borders to have run.
      m_low.push_back(level(i, 0, from.from, to.from, m_corners[from.startCorner], m_corners[to.startCorner]));
      m_builder.Add(wire, m_low.back());
      for (const TopoDS_Edge& edge : onRight[i])
        m_builder.Add(wire, edge);
      // A used-up face has no edge at the end of the path. An arc of radius 3 whose left border
      // ends at 3 has shrunk to its centre and gets a degenerate edge there. If that border ends
      // at 2, neighbours have cut the face off earlier, and the wire closes only if both borders
      // end in the same corner.
      if (!piece.isUsedUp)
      {
        m_high.push_back(level(i, 1, left.to, right.to, m_corners[left.endCorner], m_corners[right.endCorner]));
        m_builder.Add(wire, m_high.back().Reversed());
      }
      else if (piece.radius <= left.to.distance + kJoinGap)
        m_builder.Add(wire, pole(i, left, right).Reversed());
      for (auto edge = onLeft[i].rbegin(); edge != onLeft[i].rend(); ++edge)
        m_builder.Add(wire, edge->Reversed());
      wire.Closed(true);
      m_builder.Add(m_faces[i], wire);
    }
  }

  std::vector<TopoDS_Face> faces() const { return m_faces; }
  // Index of an edge in the wire from which the outline was made. Several faces can give the same
  // one, if the plan divides an edge into pieces.
  size_t edgeUnder(size_t face) const { return m_outline.edges()[m_plan.pieces[face].edge].source; }
  bool reachesEnd(size_t face) const { return !m_plan.pieces[face].isUsedUp; }
  TopoDS_Wire outline(bool atEnd) const
  {
    TopoDS_Wire wire;
    m_builder.MakeWire(wire);
    for (const TopoDS_Edge& edge : atEnd ? m_high : m_low)
      m_builder.Add(wire, edge);
    wire.Closed(true);
    return wire;
  }

private:
  using Border = RoofPlan::Border;

  // A curve in the parameters of a face.
  struct OnFace
  {
    size_t piece;
    Handle(Geom2d_Curve) place;
  };

  // Converts a place along the closed outline into the U parameter of a face. The place is first
  // shifted by whole periods towards the middle of the piece: with a period of 10 and a piece from
  // 9 to 11, the place 0.5 becomes 10.5, which lies on the piece.
  double paramOn(size_t piece, double place) const
  {
    const RoofPlan::Piece& on = m_plan.pieces[piece];
    return m_outline.paramAt(m_outline.shiftToPeriodNear(place, (on.first + on.last) / 2), on.edge);
  }

  // Returns the ruled surface between a piece of the outline and its offset at the end of the path. Where the offset runs
  // backwards, the face ends before it. Neither curve has weights, with which the surface would not rise evenly.
  Handle(Geom_BSplineSurface) surfaceOf(size_t piece) const
  {
    const auto& [edge, first, last, radius, left, right, isUsedUp] = m_plan.pieces[piece];
    const Handle(Geom_BSplineCurve) outline =
      splineOf(m_outline.edges()[edge].curve, m_outline.paramAt(first, edge), m_outline.paramAt(last, edge));
    // Approximation keeps the parameters of the curve. So equal parameters on the outline and on
    // its offset belong together, and the rulings join each point to its own offset.
    const auto fitted = [](const Handle(Geom_Curve) & curve) -> Handle(Geom_Curve) {
      GeomConvert_ApproxCurve fit(curve, kSamePlace / 10, GeomAbs_C1, 200, 8);
      if (!fit.HasResult())
        throw Standard_Failure("the outline is too irregular");
      return fit.Curve();
    };
    // The engine offsets towards the tangent crossed with the up direction, which is to the right
    // seen from above. The minus sign turns this to the left. U is the parameter of the outline,
    // and V grows from 0 there to 1 at the end of the path.
    const Handle(Geom_Curve) low = fitted(outline),
                             high = fitted(new Geom_OffsetCurve(outline, -m_distance, m_outline.up()));
    high->Translate(m_path);
    return ruledSurfaces(ribbonOf({low, high})).front();
  }

  gp_Pnt pointOf(const Meeting& meeting) const
  {
    const OutlineCurve::LocalGeometry before = m_outline.at(meeting.before, true),
                                      after = m_outline.at(meeting.after, false);
    // The meeting is computed from the edge before it and from the edge after it, and the mean
    // evens out small differences. The height follows the distance: at 2 of 8 the point has risen
    // by a quarter of the path.
    const gp_XYZ both =
      before.point.XYZ() + after.point.XYZ() + (before.inward + after.inward).XYZ() * meeting.distance;
    return gp_Pnt(both / 2).Translated(m_path * (meeting.distance / m_distance));
  }

  // The first call for a corner fixes its position, and later calls get that vertex whatever their
  // meeting says. The wider tolerance leaves room for borders that reach the corner with slightly
  // different points.
  TopoDS_Vertex cornerAt(size_t corner, const Meeting& meeting)
  {
    if (m_corners[corner].IsNull())
      m_builder.MakeVertex(m_corners[corner], pointOf(meeting), 2 * kSamePlace);
    return m_corners[corner];
  }

  TopoDS_Edge edgeBetween(const TopoDS_Vertex& start, const TopoDS_Vertex& end, const Handle(Geom_Curve) & curve,
                          double first, double last, const std::vector<OnFace>& places) const
  {
    TopoDS_Edge edge;
    // Next to flat faces alone the edge is taken to be straight, and the curve supplies just its
    // two end points. The line is parametrised by length, so its range starts at 0 instead of
    // `first`.
    const bool isFlat =
      std::all_of(places.begin(), places.end(), [&](const OnFace& place) { return m_planes[place.piece].has_value(); });
    if (isFlat)
    {
      const gp_Pnt from = curve->Value(first);
      const gp_Vec whole(from, curve->Value(last));
      m_builder.MakeEdge(edge, new Geom_Line(from, gp_Dir(whole)), kSamePlace);
      m_builder.Range(edge, 0, whole.Magnitude());
    }
    else
    {
      m_builder.MakeEdge(edge, curve, kSamePlace);
      m_builder.Range(edge, first, last);
      // Curve and pcurves must run through the same point at the same parameter, as one range from
      // `first` to `last` serves them all.
      for (const auto& [piece, place] : places)
        if (!m_planes[piece])
        {
          m_builder.UpdateEdge(edge, place, m_faces[piece], kSamePlace);
          m_builder.Range(edge, m_faces[piece], first, last);
        }
    }
    m_builder.Add(edge, start.Oriented(TopAbs_FORWARD));
    m_builder.Add(edge, end.Oriented(TopAbs_REVERSED));
    return edge;
  }

  // Returns the edge of a face along the outline, or along the rest of its offset at the end.
  TopoDS_Edge level(size_t piece, double height, const Meeting& from, const Meeting& to, const TopoDS_Vertex& start,
                    const TopoDS_Vertex& end) const
  {
    // The piece comes after the border at its start and before the one at its end, which decides
    // the side of each meeting that is used. The pcurve has U equal to its parameter, just like
    // the isoline.
    return edgeBetween(start, end, m_surfaces[piece]->VIso(height), paramOn(piece, from.after),
                       paramOn(piece, to.before), {{piece, new Geom2d_Line({0, height}, {1, 0})}});
  }

  // Returns the degenerate edge at the centre of an arc, to which the face shrinks.
  TopoDS_Edge pole(size_t piece, const Border& left, const Border& right) const
  {
    TopoDS_Edge edge;
    m_builder.MakeEdge(edge);
    m_builder.Degenerated(edge, true);
    // The edge has no curve in space, only a line across the face at the V where all its rulings
    // meet. For an arc that shrinks to its centre at 3 of 12, this is 0.25.
    m_builder.UpdateEdge(edge, new Geom2d_Line({0, left.to.distance / m_distance}, {1, 0}), m_faces[piece], kSamePlace);
    m_builder.Range(edge, m_faces[piece], paramOn(piece, left.to.after), paramOn(piece, right.to.before));
    m_builder.Add(edge, m_corners[left.endCorner].Oriented(TopAbs_FORWARD));
    m_builder.Add(edge, m_corners[right.endCorner].Oriented(TopAbs_REVERSED));
    return edge;
  }

  TopoDS_Edge straight(const Border& border, double height, const TopoDS_Vertex& start, const TopoDS_Vertex& end) const
  {
    // Both places on the outline stay fixed along the border, so it is a line of constant U on
    // either face, with V as the common parameter. It begins at V = 0 and therefore fits just a
    // border that starts at the outline.
    const double before = paramOn(border.before, border.from.before), after = paramOn(border.after, border.from.after);
    return edgeBetween(
      start, end, m_surfaces[border.after]->UIso(after), 0, height,
      {{border.before, new Geom2d_Line({before, 0}, {0, 1})}, {border.after, new Geom2d_Line({after, 0}, {0, 1})}});
  }

  // Returns where the curve of a ridge may not be smooth, because the curvature of the outline below jumps.
  std::vector<double> turnsOf(const Border& border) const
  {
    std::vector<double> turns;
    for (const bool arriving : {true, false})
    {
      const size_t edge = m_plan.pieces[arriving ? border.before : border.after].edge;
      // Knots of the outline on both sides count, each translated into progress along the ridge.
      // Those for which the ridge gives no progress are left out.
      for (const double knot : spansOf(GeomAdaptor_Curve(m_outline.edges()[edge].curve)))
        if (const std::optional<double> progress = border.ridge->progressAt(m_outline.placeAt(knot, edge), arriving))
          turns.push_back(*progress);
    }
    std::sort(turns.begin(), turns.end());
    return turns;
  }

  // Returns the edge of a ridge. Its curve in space and its pcurves are made together, so that they have the same parametrisation.
  TopoDS_Edge ridge(const Border& border, const TopoDS_Vertex& start, const TopoDS_Vertex& end) const
  {
    // Packs U and V into a point with Z = 0, so that the pcurves go through the same fit as the
    // curve in space. They are projected back to two dimensions at the end.
    const auto onFace = [&](size_t piece, double place, double distance) {
      return gp_Pnt(paramOn(piece, place), distance / m_distance, 0);
    };
    const auto at = [&](double progress) -> std::vector<gp_Pnt> {
      const Meeting meeting = border.ridge->at(progress);
      return {pointOf(meeting), onFace(border.before, meeting.before, meeting.distance),
              onFace(border.after, meeting.after, meeting.distance)};
    };
    const double whole = border.ridge->progressTo(border.to), shortest = 1e-4 * whole;
    const std::vector<double> turns = turnsOf(border);
    std::vector<double> knots = {0};
    // Turns closer than this to the previous knot or to an end would make spans too thin to fit.
    // With a length of 50 the limit is 0.005, so of turns at 10 and 10.003 only the first becomes
    // a knot.
    for (const double turn : turns)
      if (turn - knots.back() > shortest && whole - turn > shortest)
        knots.push_back(turn);
    knots.push_back(whole);
    for (;;)
    {
      const std::vector<Handle(Geom_BSplineCurve)> curves = curvesThrough(at, knots, turns);
      // Compares the point in space with the points that the pcurves give on both faces at the
      // same parameter, so a shift along the ridge counts as a miss too.
      const auto missAt = [&](double progress) {
        const gp_Pnt point = curves[0]->Value(progress), one = curves[1]->Value(progress),
                     other = curves[2]->Value(progress);
        return std::max(point.Distance(m_surfaces[border.before]->Value(one.X(), one.Y())),
                        point.Distance(m_surfaces[border.after]->Value(other.X(), other.Y())));
      };
      std::vector<double> more;
      for (size_t i = 1; i < knots.size(); ++i)
      {
        constexpr int kLooks = 5;
        const double step = knots[i] - knots[i - 1];
        double miss = 0;
        // Looks within the span, away from its knots: between 10 and 20 at 11, 13, 15, 17 and 19.
        for (int look = 0; look < kLooks; ++look)
          miss = std::max(miss, missAt(knots[i - 1] + step * (look + 0.5) / kLooks));
        if (miss > kSamePlace / 2)
          more.push_back(knots[i - 1] + step / 2);
        // Ends the refinement. A ridge without turns has spans below the limit after 14 halvings,
        // as 2^14 = 16384 exceeds 10000.
        if (miss > kSamePlace / 2 && step < shortest)
          throw Standard_Failure("the outline is too irregular");
      }
      if (more.empty())
        return edgeBetween(
          start, end, curves[0], 0, whole,
          {{border.before, GeomAPI::To2d(curves[1], gp_Pln())}, {border.after, GeomAPI::To2d(curves[2], gp_Pln())}});
      // Added after the loop, which still reads the old spans. The new knots must be sorted in,
      // because the next fit expects them ascending.
      knots.insert(knots.end(), more.begin(), more.end());
      std::sort(knots.begin(), knots.end());
    }
  }

  const OutlineCurve& m_outline;
  const gp_Vec m_path;
  // Heights are fractions of this distance, so it must not be zero.
  const double m_distance;
  // Must stay declared before `m_corners`, whose size is taken from it during initialisation.
  const RoofPlan m_plan;
  const BRep_Builder m_builder{};
  std::vector<TopoDS_Vertex> m_corners;
  std::vector<Handle(Geom_BSplineSurface)> m_surfaces;
  std::vector<std::optional<gp_Pln>> m_planes;   // of the surfaces that are flat
  std::vector<TopoDS_Face> m_faces;
  std::vector<TopoDS_Edge> m_low, m_high;
};

}   // namespace

SweptSides roofSides(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& path, double inset)
{
  const OutlineCurve outline(wire, insetPlaneOf(wire, face, path).Axis().Direction(), inset);
  const RoofBuilder roof(outline, path);
  SweptSides sides;
  const std::vector<TopoDS_Face> faces = roof.faces();
  sides.faces.assign(faces.begin(), faces.end());
  std::vector<size_t> under;   // index of the edge below each face
  for (size_t i = 0; i < faces.size(); ++i)
    under.push_back(roof.edgeUnder(i));
  // The function outlives the builder and the outline, so it holds its own copies. For an edge of
  // the wire it returns all faces above it, and for any other shape an empty list.
  sides.swept = {wire, roof.outline(false), roof.outline(true),
                 [faces, under, edges = edgesAlong(wire)](const TopoDS_Shape& part) {
                   TopTools_ListOfShape made;
                   for (size_t i = 0; i < faces.size(); ++i)
                     if (part.IsSame(edges[under[i]]))
                       made.Append(faces[i]);
                   return made;
                 }};
  return sides;
}

Outcome trimmedOffset(const TopoDS_Wire& wire, const gp_Pln& plane, double distance)
{
  const gp_Vec up(plane.Axis().Direction());
  const OutlineCurve outline(wire, up, distance);
  // The height of the walls does not matter here, as long as it is not zero. One unit up is undone
  // by `down`.
  const RoofBuilder roof(outline, up);
  gp_Trsf down;
  down.SetTranslation(-up);
  const std::vector<TopoDS_Edge> sources = edgesAlong(wire);
  std::vector<TopoDS_Edge> origins;
  // Collects the source edges in the order in which the builder fills the upper rim. If face 2 of
  // five is used up, the entries belong to faces 0, 1, 3 and 4. They fit the edges of the result
  // only while both skip the same faces.
  for (size_t face = 0; face < roof.faces().size(); ++face)
    if (roof.reachesEnd(face))
      origins.push_back(sources[roof.edgeUnder(face)]);
  return wireOf(edgesAlong(roof.outline(true).Moved(down)), origins);
}

}   // namespace kel
