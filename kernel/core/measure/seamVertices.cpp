/*
 * Finds the points where a seam splits an otherwise smooth edge, then merges the drawing pieces
 * that end there. The two steps share only the list of points: the first searches the topology of
 * the body, the second compares curve ends by distance. Arcs of one circle stay a circle, other
 * curves become a spline.
 */
#include "seamVertices.h"

#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <GeomConvert_CompCurveToBSplineCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <cmath>
#include <optional>

namespace kel {
namespace {

// True if two different edges continue each other at their common vertex without a corner.
bool continueEachOther(const TopoDS_Edge& one, const TopoDS_Edge& other, const TopoDS_Vertex& corner)
{
  constexpr double kKink = 0.01;   // sine of the angle; intersection curves are less exact at their ends
  const auto wayOf = [&](const TopoDS_Edge& edge) {
    return BRepAdaptor_Curve(edge).DN(BRep_Tool::Parameter(corner, edge), 1);
  };
  const gp_Vec way = wayOf(one), onward = wayOf(other);
  // The size of the cross product is the same whether the curves run towards the vertex or away
  // from it. An edge closed at a single vertex is listed there twice, and IsSame rejects it.
  return !one.IsSame(other) && way.Crossed(onward).Magnitude() <= kKink * way.Magnitude() * onward.Magnitude();
}

// Returns the first piece extended by the other one at its start or end. Nothing if they cannot be joined.
std::optional<CurvePiece> joinedPiece(const CurvePiece& one, bool atStart, const CurvePiece& other)
{
  const Handle(Geom_Circle) round = Handle(Geom_Circle)::DownCast(one.curve),
                            same = Handle(Geom_Circle)::DownCast(other.curve);
  if (!round.IsNull() && !same.IsNull() && round->Location().Distance(same->Location()) <= kSamePlace &&
      std::abs(round->Radius() - same->Radius()) <= kSamePlace)
  {
    // Only the angle that the other arc spans counts, not where its parameters start. If this one
    // runs from 0 to 1 and the other spans 2, the result is -2 to 1 at the start, or 0 to 3 at the
    // end.
    const double more = other.last - other.first;
    return CurvePiece{one.curve, atStart ? one.first - more : one.first, atStart ? one.last : one.last + more};
  }
  GeomConvert_CompCurveToBSplineCurve spline(new Geom_TrimmedCurve(one.curve, one.first, one.last));
  if (!spline.Add(new Geom_TrimmedCurve(other.curve, other.first, other.last), kSamePlace, !atStart))
    return {};
  // The spline has its own parameters, so the old ranges no longer apply.
  const Handle(Geom_Curve) whole(spline.BSplineCurve());
  return CurvePiece{whole, whole->FirstParameter(), whole->LastParameter()};
}

}   // namespace

std::vector<gp_Pnt> seamVerticesOf(const TopoDS_Shape& body, const TopTools_IndexedMapOfShape& edges)
{
  std::vector<gp_Pnt> corners;
  TopTools_IndexedDataMapOfShapeListOfShape edgesAt;
  for (int i = 1; i <= edges.Extent(); ++i)
    TopExp::MapShapesAndAncestors(edges(i), TopAbs_VERTEX, TopAbs_EDGE, edgesAt);
  // The explorer meets a seam twice in its face, once per orientation. Without this set, the point
  // would be returned again.
  TopTools_MapOfShape met;
  for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next())
    for (TopExp_Explorer seam(face.Current(), TopAbs_EDGE); seam.More(); seam.Next())
      if (!edges.Contains(seam.Current()) &&
          BRep_Tool::IsClosed(TopoDS::Edge(seam.Current()), TopoDS::Face(face.Current())))
        for (TopExp_Explorer end(seam.Current(), TopAbs_VERTEX); end.More(); end.Next())
          if (const TopTools_ListOfShape* const meeting = edgesAt.Seek(end.Current());
              meeting && met.Add(end.Current()) && meeting->Extent() == 2 &&
              continueEachOther(TopoDS::Edge(meeting->First()), TopoDS::Edge(meeting->Last()),
                                TopoDS::Vertex(end.Current())))
            corners.push_back(BRep_Tool::Pnt(TopoDS::Vertex(end.Current())));
  return corners;
}

std::vector<DrawingPiece> joinDrawingPiecesAt(const std::vector<gp_Pnt>& corners, std::vector<DrawingPiece> pieces)
{
  for (const gp_Pnt& corner : corners)
  {
    // Collected anew for each corner, because a join changes ranges and indices.
    std::vector<std::pair<size_t, bool>> ends;
    for (size_t i = 0; i < pieces.size(); ++i)
      for (const bool atStart : {true, false})
        if (const auto& [curve, first, last] = pieces[i].curve;
            curve->Value(atStart ? first : last).Distance(corner) <= kSamePlace)
          ends.emplace_back(i, atStart);
    // A closed piece can have both ends here, which leaves nothing to join. With three or more
    // ends, the pair would be ambiguous.
    if (ends.size() != 2 || ends[0].first == ends[1].first)
      continue;
    DrawingPiece& one = pieces[ends[0].first];
    const DrawingPiece& other = pieces[ends[1].first];
    if (one.kind != other.kind || one.visible != other.visible || one.body != other.body)
      continue;
    if (const auto whole = joinedPiece(one.curve, ends[0].second, other.curve))
    {
      one.curve = *whole;
      // Ends are gathered by ascending index, so the erased piece comes after the extended one.
      // `other` is invalid from here on.
      pieces.erase(pieces.begin() + ends[1].first);
    }
  }
  return pieces;
}

}   // namespace kel
