/*
 * Draws fillets back from the corners where they meet and closes each gap with one smooth face.
 * The corners are treated in turn, each on the result of the last. At a corner, each fillet is cut
 * across at its setback, curves on the flat faces join the arcs to a loop, and the loop is
 * imprinted on the blended body. A patch then replaces the faces inside it. Edges and flat faces
 * are looked up in the body before blending, fillet faces in the `made` list of the blended one.
 */
#include "blendSteps.h"

#include "../boolean/cuts.h"
#include "../planar.h"
#include "../rebuild/lengths.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../solid/stitch.h"
#include "../surf/patch.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Section.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom_BezierCurve.hxx>
#include <Precision.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Solid.hxx>

#include <algorithm>

namespace kel {

namespace {

// The end of a fillet at its setback from a corner.
struct End
{
  TopoDS_Edge edge;   // that was rounded
  gp_Dir away;        // along the edge, away from the corner
  TopoDS_Edge arc;    // across the fillet
};

// Returns the end of a fillet before a corner; nothing if the fillet does not reach as far as its setback.
std::optional<End> endOf(const EdgeBlend& fillet, const TopoDS_Vertex& corner, const Outcome& blended)
{
  const BRepAdaptor_Curve curve(fillet.edge);
  // The start setback belongs to the start of the edge's curve, so the edge is taken forward here,
  // as in `applySetbacks`.
  const bool atStart = TopExp::FirstVertex(TopoDS::Edge(fillet.edge.Oriented(TopAbs_FORWARD))).IsSame(corner);
  const double setback = atStart ? fillet.startSetback : fillet.endSetback;
  // A negative length is measured backwards from the last parameter. On a straight edge of length
  // 10, an end setback of 3 gives the place at 7.
  const GCPnts_AbscissaPoint place(curve, atStart ? setback : -setback,
                                   atStart ? curve.FirstParameter() : curve.LastParameter());
  const auto [point, along] = tangentAt(curve, place.Parameter());
  const gp_Dir away = atStart ? along : -along;

  Shapes faces;
  for (const Made& made : blended.made)
    if (made.sources[0].IsSame(fillet.edge))
      faces.push_back(made.what);
  // The last argument delays the computation, because the approximation has to be chosen before
  // `Build`.
  BRepAlgoAPI_Section section(compoundOf(faces), gp_Pln(point, away), false);
  section.Approximation(true);
  section.Build();
  const Shapes arcs = section.HasErrors() ? Shapes() : entitiesOf(section.Shape(), TopAbs_EDGE);
  // There is no arc if the fillet stops before the plane, and there are several if its section is
  // in pieces. The loop needs exactly one per fillet.
  if (arcs.size() != 1)
    return {};
  return End{fillet.edge, away, TopoDS::Edge(arcs[0])};
}

// Returns the end of the arc that lies in a plane.
std::optional<gp_Pnt> cornerOn(const gp_Pln& plane, const End& end)
{
  // The fillet touches the flat face along its border, so one end of the arc lies in the plane.
  // The tolerance is wider than usual because the arc is approximated.
  for (const TopoDS_Shape& vertex : entitiesOf(end.arc, TopAbs_VERTEX))
    if (const gp_Pnt point = BRep_Tool::Pnt(TopoDS::Vertex(vertex));
        plane.Distance(point) < 10 * Precision::Confusion())
      return point;
  return {};
}

// Returns a curve on the flat face between two fillets, from the end of one to the end of the other and tangent to
// both. Null if there is none.
TopoDS_Shape curveBetween(const gp_Pln& plane, const End& one, const End& other)
{
  const std::optional<gp_Pnt> from = cornerOn(plane, one), to = cornerOn(plane, other);
  // Parallel directions have no cross product to divide by, and their lines do not meet in one
  // point.
  const gp_Vec turn = gp_Vec(one.away).Crossed(other.away);
  if (!from || !to || turn.Magnitude() < Precision::Angular())
    return {};
  const gp_Vec way(*from, *to);
  // Solves from + first * one.away = to + second * other.away for the point where the borders of
  // the two fillets meet. With the corner at the origin, edges along x and y, radius 1 and
  // setbacks 3, `from` is (3, 1) and `to` is (1, 3). Both lengths are -2, and the point is (1, 1).
  const double first = way.Crossed(other.away).Dot(turn) / turn.SquareMagnitude();
  const double second = way.Crossed(one.away).Dot(turn) / turn.SquareMagnitude();
  // The point must lie behind both ends, towards the corner. With setbacks of 1 in the example,
  // both ends are at (1, 1) already and the lengths are 0.
  if (first > -Precision::Confusion() || second > -Precision::Confusion())
    return {};   // the setbacks are too short to separate the fillets there
  TColgp_Array1OfPnt poles(1, 3);
  poles(1) = *from;
  // A Bezier curve leaves its first pole towards the second and arrives at the last one from
  // there. So the meeting point as middle pole makes it tangent to both borders.
  poles(2) = from->Translated(gp_Vec(one.away) * first);
  poles(3) = *to;
  return BRepBuilderAPI_MakeEdge(new Geom_BezierCurve(poles)).Edge();
}

// Returns the faces that lie inside the lines, beginning with `first`.
Shapes within(const TopTools_MapOfShape& lines, const FacesAtEdges& facesAt, const TopoDS_Shape& first)
{
  Shapes inside{first};
  // `inside` grows during the loop, so it is walked by index. The lines must form a closed loop,
  // or the walk would leave through the gap and collect faces outside.
  for (size_t i = 0; i < inside.size(); ++i)
    for (const TopoDS_Shape& edge : entitiesOf(inside[i], TopAbs_EDGE))
      if (!lines.Contains(edge))
        if (const TopoDS_Face next = faceAcross(facesAt, TopoDS::Edge(edge), inside[i]);
            !next.IsNull() && !contains(inside, next))
          inside.push_back(next);
  return inside;
}

// Replaces all faces inside the lines by one smooth face.
Outcome fillAgain(const TopoDS_Shape& body, const Shapes& inside, const TopTools_MapOfShape& lines,
                  const TopoDS_Shape& corner)
{
  Shapes solids = entitiesOf(body, TopAbs_SOLID);
  // A body may have several solids. Only the one with the corner is rebuilt, and the others are
  // put back beside it unchanged.
  const auto solid = std::find_if(solids.begin(), solids.end(), [&](const TopoDS_Shape& one) {
    return contains(entitiesOf(one, TopAbs_FACE), inside[0]);
  });
  if (solid == solids.end())
    return failure("only corners of solids can be drawn back");

  Outcome open;
  open.history = new BRepTools_History;
  Shapes rest;
  std::vector<PatchBorder> borders;
  for (const TopoDS_Shape& face : entitiesOf(*solid, TopAbs_FACE))
  {
    if (contains(inside, face))
    {
      open.history->Remove(face);
      continue;
    }
    rest.push_back(face);
    // Borders are gathered from the faces that stay, so each line comes with the face outside the
    // loop that the patch has to continue.
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
      if (lines.Contains(edge.Current()))
        borders.push_back({TopoDS::Edge(edge.Current()), {{TopoDS::Edge(edge.Current()), TopoDS::Face(face)}}});
  }
  const Outcome fill = patch(borders, {});
  if (fill.status != Velt::Ok)
    return fill;
  open.shape = compoundOf(rest);

  Outcome result = failure("the corner does not close");
  // The patch may face inwards or outwards. It is tried as it is, then reversed, and the first
  // solid without flaws is taken. If neither is sound, the failure set above remains.
  for (const bool turned : {false, true})
  {
    const TopoDS_Shape face = turned ? fill.shape.Reversed() : fill.shape;
    Outcome closed = stitch(open.shape, face);
    if (closed.status != Velt::Ok)
      return closed;
    TopoDS_Solid fresh;
    BRep_Builder builder;
    builder.MakeSolid(fresh);
    for (const TopoDS_Shape& shell : shellsOf(entitiesOf(closed.shape, TopAbs_FACE)))
      builder.Add(fresh, shell);
    if (!flawOf(fresh, {body}).empty())
      continue;
    // These are the faces of the patch before stitching, so they are recorded in `open`, the step
    // before the stitch. Their source is the corner, like that of the face they replace.
    for (const TopoDS_Shape& part : entitiesOf(face, TopAbs_FACE))
      open.made.push_back({part, Role::blend, 0, 0, {corner}});
    *solid = fresh;
    closed.shape = bodyForm(compoundOf(solids));
    result = then(open, std::move(closed));
    break;
  }
  return result;
}

Outcome applySetbacksAt(const TopoDS_Shape& body, const TopoDS_Vertex& corner, const std::vector<EdgeBlend>& fillets,
                        const Outcome& blended)
{
  TopoDS_Shape lines, middle;
  std::vector<End> ends;
  for (const EdgeBlend& fillet : fillets)
    if (contains(entitiesOf(fillet.edge, TopAbs_VERTEX), corner))
    {
      const std::optional<End> end = endOf(fillet, corner, blended);
      if (!end)
        return failure("a setback reaches beyond its fillet");
      ends.push_back(*end);
    }
  Shapes border;
  for (const End& end : ends)
    border.push_back(end.arc);
  // Each flat face between two fillets gives one curve. At the corner of a box, three arcs and
  // three curves make a loop of six lines.
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
  {
    std::vector<const End*> beside;
    const Shapes edges = entitiesOf(face, TopAbs_EDGE);
    for (const End& end : ends)
      if (contains(edges, end.edge))
        beside.push_back(&end);
    if (beside.empty())
      continue;
    const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(face));
    // A face with only one of the rounded edges would leave the loop open, and `curveBetween` can
    // only work in a plane.
    if (!plane || beside.size() != 2)
      return failure("not all edges of a corner are drawn back, or a face there is bent");
    border.push_back(curveBetween(*plane, *beside[0], *beside[1]));
    if (border.back().IsNull())
      return failure("a setback is too short for the corner");
  }
  // The face that the blend made for the vertex itself lies in the middle of the loop. The search
  // for the faces to replace begins there.
  for (const Made& made : blended.made)
    if (made.sources[0].IsSame(corner))
      middle = made.what;
  if (ends.size() < 3 || middle.IsNull())
    return failure("there is no corner between fillets to draw back");

  Outcome drawn = imprint(blended.shape, compoundOf(border));
  if (drawn.status != Velt::Ok)
    return drawn;
  TopTools_MapOfShape loop;
  // Imprinting may split or replace the lines, so the loop is made of the edges that they became
  // in the body.
  for (const TopoDS_Shape& line : border)
    for (const TopoDS_Shape& now : heirsOf(drawn.history, line))
      loop.Add(now);
  const Shapes centre = heirsOf(drawn.history, middle);
  // If the lines cut the middle face into pieces, they do not run around it.
  if (centre.size() != 1)
    return failure("a setback is too short for the corner");
  Outcome filled = fillAgain(drawn.shape, within(loop, facesAtEdges(drawn.shape), centre[0]), loop, corner);
  return then(std::move(drawn), std::move(filled));
}

}   // namespace

Outcome applySetbacks(const TopoDS_Shape& body, const std::vector<EdgeBlend>& fillets, Outcome blended)
{
  std::vector<TopoDS_Vertex> corners;
  for (const EdgeBlend& fillet : fillets)
  {
    TopoDS_Vertex start, end;
    TopExp::Vertices(TopoDS::Edge(fillet.edge.Oriented(TopAbs_FORWARD)), start, end);
    // A corner is listed once, however many fillets ask for it. One setback is enough, but then
    // the setbacks of all fillets there are applied.
    for (const auto& [corner, setback] : {std::pair(start, fillet.startSetback), std::pair(end, fillet.endSetback)})
      if (isLength(setback) &&
          std::none_of(corners.begin(), corners.end(),
                       [&, &corner = corner](const TopoDS_Vertex& one) { return one.IsSame(corner); }))
        corners.push_back(corner);
  }
  for (const TopoDS_Vertex& corner : corners)
  {
    const auto arriving = std::count_if(fillets.begin(), fillets.end(), [&](const EdgeBlend& fillet) {
      return contains(entitiesOf(fillet.edge, TopAbs_VERTEX), corner);
    });
    // Where a single fillet ends, its setback is ignored. Two fillets do go on, but
    // `applySetbacksAt` fails for fewer than three.
    if (arriving < 2)
      continue;
    // `body` and the edges stay those before blending, while `blended` already contains the
    // corners done so far. If one corner fails, the whole operation does.
    Outcome next = applySetbacksAt(body, corner, fillets, blended);
    if (next.status != Velt::Ok)
      return next;
    blended = then(std::move(blended), std::move(next));
  }
  return blended;
}

}   // namespace kel
