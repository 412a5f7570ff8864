/*
 * Runs an edit on a body in which certain closed edges are cut in two, and joins the halves again
 * afterwards. These edges meet themselves in a corner at a vertex of the edited edges, without
 * being among those. The cuts go into a history that is chained with the outcome of the edit. If
 * no edge needs a cut, the edit gets the body itself.
 */
#include "blendSteps.h"

#include "../join/faceJoin.h"
#include "../shape/descent.h"
#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>

namespace kel {

namespace {

bool closesInCorner(const TopoDS_Edge& edge)
{
  // IsSame ignores orientation, in which the two ends of a closed edge differ although the vertex
  // is the same.
  if (BRep_Tool::Degenerated(edge) || !TopExp::FirstVertex(edge).IsSame(TopExp::LastVertex(edge)))
    return false;
  const BRepAdaptor_Curve curve(edge);
  const gp_Vec start = tangentAt(curve, curve.FirstParameter()).derivative,
               end = tangentAt(curve, curve.LastParameter()).derivative;
  // Angle throws for a vector without length, so the lengths are tested first. A circle closes
  // with equal tangents, angle 0, and does not count.
  return start.Magnitude() > Precision::Confusion() && end.Magnitude() > Precision::Confusion() &&
         start.Angle(end) > kCornerAngle;
}

// Divides an edge in the middle. Both halves keep its curves.
TopoDS_Shape halvesOf(const TopoDS_Edge& loop)
{
  const BRep_Builder builder;
  const BRepAdaptor_Curve curve(loop);
  // This is the middle of the parameters, not of the length: 0 to 10 is divided into 0 to 5 and 5
  // to 10.
  const double first = curve.FirstParameter(), last = curve.LastParameter(), half = (first + last) / 2;
  const TopoDS_Shape corner = TopExp::FirstVertex(loop);
  TopoDS_Vertex middle;
  builder.MakeVertex(middle, curve.Value(half), BRep_Tool::Tolerance(loop));
  TopoDS_Wire halves;
  builder.MakeWire(halves);
  const auto add = [&](const TopoDS_Shape& start, const TopoDS_Shape& end, double from, double to) {
    TopoDS_Edge piece = TopoDS::Edge(loop.EmptyCopied());
    builder.Add(piece, start.Oriented(TopAbs_FORWARD));
    builder.Add(piece, end.Oriented(TopAbs_REVERSED));
    builder.Range(piece, from, to);
    builder.Add(halves, piece);
  };
  add(corner, middle, first, half);
  add(middle, corner, half, last);
  return halves;
}

}   // namespace

Outcome withClosedEdgesDivided(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& edges,
                               const std::function<Outcome(const Outcome& divided)>& edit)
{
  const TopTools_MapOfShape own = mapOf(edges), corners = mapOf(entitiesOf(compoundOf(edges), TopAbs_VERTEX));
  const Handle(BRepTools_ReShape) exchange = new BRepTools_ReShape;
  Outcome divided;
  divided.history = new BRepTools_History;
  for (const TopoDS_Shape& shape : entitiesOf(body, TopAbs_EDGE))
    if (const TopoDS_Edge edge = TopoDS::Edge(shape.Oriented(TopAbs_FORWARD));
        !own.Contains(edge) && closesInCorner(edge) && corners.Contains(TopExp::FirstVertex(edge)))
    {
      const TopoDS_Shape halves = halvesOf(edge);
      exchange->Replace(edge, halves);
      for (const TopoDS_Shape& half : entitiesOf(halves, TopAbs_EDGE))
        divided.history->AddModified(edge, half);
    }
  divided.shape = divided.history->HasModified() ? exchange->Apply(body) : body;
  if (divided.shape.IsSame(body))
    return edit(divided);
  // Apply has rebuilt the faces at the divided edges, and Value can name their successors only
  // after that.
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (const TopoDS_Shape now = exchange->Value(face); !now.IsSame(face))
      divided.history->AddModified(face, now);
  Outcome result = then(divided, withSourcesIn(body, divided, edit(divided)));
  if (result.status != Velt::Ok)
    return result;
  // Vertices that the divided body has and the given one lacks are the middles made above, so no
  // other place is joined.
  const Shapes middles = without(entitiesOf(divided.shape, TopAbs_VERTEX), entitiesOf(body, TopAbs_VERTEX));
  return withEdgesJoinedAt(mapOf(middles), std::move(result));
}

}   // namespace kel
