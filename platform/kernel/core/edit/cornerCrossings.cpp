/*
 * Widens tolerances where two neighbouring borders of a new face cross again close to their common
 * corner, so that the crossing falls within the corner. coverCornerCrossings finds such pairs with
 * the wire check, reachOver measures how wide the tolerance must be, and bulge supplies that
 * measure for one edge. The shapes are changed in place, so the result passed in is itself the
 * output.
 */
#include "cornerCrossings.h"

#include "../shape/shapes.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepCheck_Wire.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAPI_InterCurveCurve.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>

#include <algorithm>

namespace kel {

namespace {

Handle(Geom2d_Curve) placeOn(const TopoDS_Face& face, const TopoDS_Edge& edge)
{
  // The curve is cut to the range of the edge; otherwise crossings beyond its ends would count. An
  // edge without a curve on this face gives null.
  double first = 0, last = 0;
  const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, face, first, last);
  return curve.IsNull() ? curve : new Geom2d_TrimmedCurve(curve, first, last);
}

// How far the edge leaves the straight way from the corner to its point there.
double bulge(const TopoDS_Edge& edge, double corner, double there)
{
  const BRepAdaptor_Curve curve(edge);
  const gp_Pnt start = curve.Value(corner), end = curve.Value(there);
  // No straight way can be laid through two points that coincide. This is also the case when the
  // crossing found is the corner itself, which then adds nothing.
  if (start.Distance(end) < Precision::Confusion())
    return 0;
  const gp_Lin way(start, gp_Vec(start, end));
  double most = 0;
  // Nine places between the ends are sampled, at tenths of the parameter range. It works in either
  // direction, as the corner may be at the end of the edge.
  for (int i = 1; i < 10; i++)
    most = std::max(most, way.Distance(curve.Value(corner + (there - corner) * i / 10)));
  return most;
}

// What both edges have to reach over, from their common corner to where they cross.
double reachOver(const TopoDS_Face& face, const TopoDS_Edge& one, const TopoDS_Edge& other)
{
  TopoDS_Vertex corner;
  const Handle(Geom2d_Curve) first = placeOn(face, one), second = placeOn(face, other);
  // An infinite reach is above any limit, so the caller leaves such a pair alone.
  if (!TopExp::CommonVertex(one, other, corner) || first.IsNull() || second.IsNull())
    return HUGE_VAL;
  const Geom2dAPI_InterCurveCurve crossings(first, second, Precision::PConfusion());
  double reach = 0;
  for (int i = 1; i <= crossings.NbPoints(); i++)
  {
    const IntRes2d_IntersectionPoint& point = crossings.Intersector().Point(i);
    // The largest value over both edges and all crossings is taken, because one tolerance has to
    // cover them all.
    reach = std::max({reach, bulge(one, BRep_Tool::Parameter(corner, one), point.ParamOnFirst()),
                      bulge(other, BRep_Tool::Parameter(corner, other), point.ParamOnSecond())});
  }
  return reach;
}

}   // namespace

bool coverCornerCrossings(const TopoDS_Shape& result, const TopoDS_Shape& before, double most)
{
  const BRep_Builder builder;
  const TopTools_MapOfShape oldFaces = mapOf(entitiesOf(before, TopAbs_FACE));
  const TopTools_MapOfShape oldEdges = mapOf(entitiesOf(before, TopAbs_EDGE));
  bool hasCovered = false;
  for (const TopoDS_Shape& face : entitiesOf(result, TopAbs_FACE))
    for (const TopoDS_Shape& wire :
         oldFaces.Contains(face) ? std::vector<TopoDS_Shape>() : entitiesOf(face, TopAbs_WIRE))
    {
      TopoDS_Edge pair[2];
      const Handle(BRepCheck_Wire) check = new BRepCheck_Wire(TopoDS::Wire(wire));
      // Pairs with an old edge are passed over, as that edge also belongs to the body before the
      // edit and would change there too.
      if (check->SelfIntersect(TopoDS::Face(face), pair[0], pair[1]) != BRepCheck_SelfIntersectingWire ||
          pair[0].IsNull() || pair[1].IsNull() || oldEdges.Contains(pair[0]) || oldEdges.Contains(pair[1]))
        continue;
      const double reach = reachOver(TopoDS::Face(face), pair[0], pair[1]);
      if (reach > most)
        continue;
      hasCovered = true;
      for (const TopoDS_Edge& edge : pair)
      {
        // These calls only ever raise a tolerance. The vertices follow because a vertex must not
        // have a smaller one than its edges.
        builder.UpdateEdge(edge, reach);
        for (const TopoDS_Shape& vertex : entitiesOf(edge, TopAbs_VERTEX))
          builder.UpdateVertex(TopoDS::Vertex(vertex), reach);
      }
    }
  return hasCovered;
}

}   // namespace kel
