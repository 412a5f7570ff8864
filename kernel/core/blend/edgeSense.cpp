/*
 * Makes chosen edges of a body run the other way while its shape stays the same. withEdgesReversed
 * puts a reversed copy in place of each such edge, then remakes the faces with the edges of their
 * loops in an order that depends on position. Edges that cannot be reversed stay as they are, and
 * it is a failure if none was exchanged. runsTowardsLowerX judges an edge by its direction in
 * space and fits as the choice.
 */
#include "blendSteps.h"

#include "../rebuild/rebuild.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../shape/wires.h"
#include "../spans.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Builder.hxx>
#include <BRep_GCurve.hxx>
#include <BRep_ListIteratorOfListOfCurveRepresentation.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_Tool.hxx>
#include <BSplCLib.hxx>
#include <Geom2dConvert.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <Geom_Line.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// Returns the opposite direction without -0, which in the engine may lead to an angle that is wrong by half a turn.
gp_Dir turnedRound(const gp_Dir& way)
{
  return {0 - way.X(), 0 - way.Y(), 0 - way.Z()};
}
gp_Dir2d turnedRound(const gp_Dir2d& way)
{
  // Only a zero component can turn into -0. Otherwise Reversed just changes the signs, without
  // normalising again as the constructor does.
  return way.X() == 0 || way.Y() == 0 ? gp_Dir2d(0 - way.X(), 0 - way.Y()) : way.Reversed();
}

// Returns an edge that runs the other way. Its curve and its pcurves keep a common parametrisation; null if they cannot.
TopoDS_Edge reversedEdge(const TopoDS_Edge& edge)
{
  const BRep_Builder builder;
  double first = 0, last = 0;
  TopLoc_Location place;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, place, first, last);
  if (curve.IsNull())
    return {};
  // The old end becomes the new start. Before any shift, a line used from 2 to 5 is now used from
  // -5 to -2, and a circle used from 1 to 2 from about 4.28 to 5.28.
  const double shift = shiftToFirstPeriod(curve, curve->ReversedParameter(last)),
               start = curve->ReversedParameter(last) + shift, end = curve->ReversedParameter(first) + shift;
  TopoDS_Edge reversed = TopoDS::Edge(edge.EmptyCopied());
  const Handle(BRep_TEdge) inside = Handle(BRep_TEdge)::DownCast(reversed.TShape());
  for (BRep_ListIteratorOfListOfCurveRepresentation item(inside->ChangeCurves()); item.More(); item.Next())
  {
    const Handle(BRep_GCurve) entry = Handle(BRep_GCurve)::DownCast(item.Value());
    if (entry.IsNull())
      continue;
    if (entry->IsCurve3D())
    {
      entry->Curve3D(curve->Reversed());
      if (const auto line = Handle(Geom_Line)::DownCast(curve); !line.IsNull())
        entry->Curve3D(new Geom_Line(line->Position().Location(), turnedRound(line->Position().Direction())));
      continue;
    }
    Handle(Geom2d_Curve) old = entry->PCurve();
    if (const auto part = Handle(Geom2d_TrimmedCurve)::DownCast(old); !part.IsNull())
      old = part->BasisCurve();
    // A seam has two pcurves on its face, and the steps below replace only one.
    if (entry->IsCurveOnClosedSurface())
      return {};
    if (const auto line = Handle(Geom2d_Line)::DownCast(old); !line.IsNull())
    {
      // The new line gives at t the old point at first + end - t. If 2 to 5 became 5 to 8, its
      // origin is the old point at 10, so 5 still gives 5 and 8 gives 2.
      entry->PCurve(new Geom2d_Line(old->Value(first + end), turnedRound(line->Direction())));
      continue;
    }
    const double ownShift = old->IsPeriodic() ? shift : 0;
    // Plain reversal will do only if it takes the ends of the pcurve to the same parameters as
    // those of the curve. A B-spline over 1 to 2 beside a circle stays at 1 to 2, but has to run
    // from 4.28 to 5.28.
    if (std::abs(old->ReversedParameter(first) + ownShift - end) +
          std::abs(old->ReversedParameter(last) + ownShift - start) <
        Precision::PConfusion())
    {
      entry->PCurve(old->Reversed());
      continue;
    }
    if (!old->IsKind(STANDARD_TYPE(Geom2d_BSplineCurve)))
      return {};
    // Trimming makes the outer knots equal to first and last, so they can be mapped evenly onto
    // the new range: 1, 1.5, 2 become 4.28, 4.78, 5.28.
    const Handle(Geom2d_BSplineCurve) flat =
      Geom2dConvert::CurveToBSplineCurve(new Geom2d_TrimmedCurve(old, first, last));
    flat->Reverse();
    TColStd_Array1OfReal knots(1, flat->NbKnots());
    flat->Knots(knots);
    BSplCLib::Reparametrize(start, end, knots);
    flat->SetKnots(knots);
    entry->PCurve(flat);
  }
  builder.Add(reversed, TopExp::LastVertex(edge).Oriented(TopAbs_FORWARD));
  builder.Add(reversed, TopExp::FirstVertex(edge).Oriented(TopAbs_REVERSED));
  // Range sets the limits of all curves of the edge, so it has to follow their replacement.
  builder.Range(reversed, start, end);
  return reversed;
}

bool comesBefore(const gp_Pnt& one, const gp_Pnt& other)
{
  // Differences up to kSamePlace count as none, so a rounding error in X does not outweigh a real
  // difference in Y.
  for (int i = 1; i <= 3; ++i)
    if (std::abs(one.Coord(i) - other.Coord(i)) > kSamePlace)
      return one.Coord(i) < other.Coord(i);
  return false;
}

// Returns the face with the edges of each loop in the order in which they run, beginning at an edge that only depends on its
// position. Some of the engine's results depend on this order, and after a boolean it depends on how the bodies were made.
TopoDS_Face inOrder(const TopoDS_Face& face)
{
  const BRep_Builder builder;
  const TopoDS_Shape forward = face.Oriented(TopAbs_FORWARD);
  TopoDS_Shape ordered = forward.EmptyCopied();
  for (TopoDS_Iterator border(forward); border.More(); border.Next())
  {
    std::vector<TopoDS_Edge> edges = edgesAlong(border.Value().Oriented(TopAbs_FORWARD));
    // The cyclic order stays: if C comes before the others in A, B, C, D, the loop becomes C, D,
    // A, B.
    std::rotate(edges.begin(),
                std::min_element(edges.begin(), edges.end(),
                                 [](const auto& a, const auto& b) { return comesBefore(middleOf(a), middleOf(b)); }),
                edges.end());
    TopoDS_Shape wire = border.Value().EmptyCopied().Oriented(TopAbs_FORWARD);
    for (const TopoDS_Edge& edge : edges)
      builder.Add(wire, edge);
    wire.Closed(border.Value().Closed());
    builder.Add(ordered, wire.Oriented(border.Value().Orientation()));
  }
  return TopoDS::Face(ordered.Oriented(face.Orientation()));
}

}   // namespace

// X decides, then Y, then Z if the earlier ones agree. From (5, 0, 0) to (1, 3, 0) the way is (-4,
// 3, 0), which gives true; from (2, 0, 0) to (2, 3, 0) Y decides and gives false.
bool runsTowardsLowerX(const TopoDS_Edge& edge)
{
  const BRepAdaptor_Curve curve(edge);
  const double first = curve.FirstParameter(), third = (curve.LastParameter() - first) / 3;
  gp_Vec way(curve.Value(first), curve.Value(first + 3 * third));
  if (way.Magnitude() < kSamePlace)   // the edge is closed
    way = gp_Vec(curve.Value(first + third), curve.Value(first + 2 * third));
  for (int i = 1; i <= 3; ++i)
    if (std::abs(way.Coord(i)) > kSamePlace)
      return way.Coord(i) < 0;
  return false;
}

Outcome withEdgesReversed(const TopoDS_Shape& body, const std::function<bool(const TopoDS_Edge&)>& isChosen)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  Rebuild rebuild(body);
  bool isAnyChosen = false;
  for (int i = 1; i <= facesAt.Extent(); ++i)
  {
    const TopoDS_Edge edge = TopoDS::Edge(facesAt.FindKey(i).Oriented(TopAbs_FORWARD));
    if (facesAt(i).Extent() != 2 || BRep_Tool::Degenerated(edge) || !isChosen(edge))
      continue;
    const TopoDS_Edge reversed = reversedEdge(edge);
    if (reversed.IsNull())
      continue;
    // The new edge goes in reversed where the old one was forward, so the loops are still walked
    // in the same direction.
    rebuild.exchangeEdge(edge, TopoDS::Edge(reversed.Reversed()));
    isAnyChosen = true;
  }
  if (!isAnyChosen)
    return internalFailure("no edge has to run the other way");
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    rebuild.exchangeFace(
      face,
      {inOrder(rebuild.withLoopsOf(TopoDS::Face(face), TopoDS::Face(face.Oriented(TopAbs_FORWARD).EmptyCopied())))});
  return rebuild.build();
}

}   // namespace kel
