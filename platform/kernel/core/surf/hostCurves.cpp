#include "hostCurves.h"

#include "tolerances.h"
#include "wires.h"

#include "geEntities.h"
#include "geOcct.h"

#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>

namespace kel {

namespace {

// Vertices that came about in one place leave pieces that are too short for an edge. Their neighbours meet without them.
bool isSpeck(const VxGeCurve3d& curve)
{
  VxGeInterval range;
  return curve.getInterval(range) && range.isBounded() &&
         curve.length(range.lowerBound(), range.upperBound()) <= Precision::Confusion();
}

// One edge for each piece of a chain, one for any other curve. False when a piece is no usable curve.
bool appendEdges(const VxGeCurve3d& curve, std::vector<TopoDS_Edge>& edges)
{
  if (curve.type() == VxGe::kCompositeCurve3d)
  {
    const auto& chain = static_cast<const VxGeCompositeCurve3d&>(curve);
    const size_t before = edges.size();
    for (int i = 0; i < chain.count(); i++)
      if (!isSpeck(*chain.at(i)) && !appendEdges(*chain.at(i), edges))
        return false;
    return edges.size() > before;
  }
  edges.push_back(edgeAlong(curve));
  return !edges.back().IsNull();
}

// Edges end at their vertices only to within a tolerance, which curves of the drawing have not: these would leave gaps. So
// lines and splines are drawn to both vertices; a spline by as much as it misses them, and less and less on the way to the
// other end. Arcs keep their shape.
void drawTo(const VxGePoint3d& start, const VxGePoint3d& end, HostCurve& curve)
{
  if (curve->type() == VxGe::kLineSeg3d)
    curve = std::make_unique<VxGeLineSeg3d>(start, end);
  if (curve->type() != VxGe::kSplineEnt3d)
    return;
  const auto& spline = static_cast<const VxGeNurbCurve3d&>(*curve);
  VxGeInterval range;
  VxGePoint3d ends[2];
  spline.getInterval(range);
  spline.evaluate(range.lowerBound(), ends[0], nullptr, 0);
  spline.evaluate(range.upperBound(), ends[1], nullptr, 0);
  const VxGeVector3d atStart = start - ends[0], atEnd = end - ends[1];
  if (spline.isPeriodic() || std::max(atStart.length(), atEnd.length()) < kRounding)
    return;
  const VxGeKnotVector knots = spline.knots();
  VxGePoint3dArray points;
  for (int i = 0; i < spline.numControlPoints(); i++)
  {
    double place = 0;   // of the point among the parameters
    for (int k = 1; k <= spline.degree(); k++)
      place += knots[i + k] / spline.degree();
    const double share = (place - range.lowerBound()) / range.length();
    points.append(spline.controlPointAt(i) + atStart * (1 - share) + atEnd * share);
  }
  curve = std::make_unique<VxGeNurbCurve3d>(spline.degree(), knots, points, spline.weights());
}

}   // namespace

HostCurve hostCurveOf(const TopoDS_Edge& edge)
{
  double first, last;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
  HostCurve result(fromGeom(curve, first, last));
  const TopoDS_Vertex ends[] = {TopExp::FirstVertex(edge), TopExp::LastVertex(edge)};
  if (result && !ends[0].IsNull() && !ends[1].IsNull())
    drawTo(fromGp(BRep_Tool::Pnt(ends[0])), fromGp(BRep_Tool::Pnt(ends[1])), result);
  if (result && edge.Orientation() == TopAbs_REVERSED)
    result->reverseParam();
  return result;
}

HostCurve hostCurveOf(const TopoDS_Shape& shape)
{
  const std::vector<TopoDS_Wire> wires = wiresOf(shape);
  if (wires.size() != 1)
    return nullptr;
  std::vector<HostCurve> owned;
  VxArray<VxGeCurve3d*> pieces;
  VxArray<int> flags;
  for (const TopoDS_Edge& edge : edgesAlong(wires.front()))
  {
    owned.push_back(hostCurveOf(edge));
    if (!owned.back())
      return nullptr;
    pieces.append(owned.back().get());
    flags.append(0);
  }
  if (owned.size() == 1)
    return std::move(owned.front());
  return std::make_unique<VxGeCompositeCurve3d>(pieces, flags);
}

TopoDS_Edge edgeAlong(const VxGeCurve3d& curve)
{
  double first = 0, last = 0;
  const Handle(Geom_Curve) engineCurve = toGeom(curve, first, last);
  return edgeAlong(engineCurve, first, last);
}

Outcome wireAlong(const VxGeCurve3d* const* curves, int count)
{
  std::vector<TopoDS_Edge> edges;
  for (int i = 0; i < count; i++)
    if (!curves[i] || !appendEdges(*curves[i], edges))
      return failure("a curve has no length or no end", Velt::InvalidInput);
  return wireOf(edges);
}

}   // namespace kel
