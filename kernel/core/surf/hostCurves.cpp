#include "hostCurves.h"

#include "geEntities.h"
#include "geOcct.h"
#include "pathFrames.h"
#include "tolerances.h"

#include "../shape/wires.h"

#include <BRep_Tool.hxx>
#include <TopExp.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// Moves the ends of a curve to the vertices of its edge. Edges may miss their vertices by a tolerance, which would leave gaps
// between the curves of a drawing. Lines and splines are made to end exactly at the vertices; the correction of a spline fades out
// towards its other end. Arcs keep their shape and end beside the vertices.
void drawTo(const VxGePoint3d& start, const VxGePoint3d& end, HostCurve& curve)
{
  if (curve->type() == VxGe::kLineSeg3d)
    curve = std::make_unique<VxGeLineSeg3d>(start, end);
  const bool isArc = curve->type() == VxGe::kCircArc3d || curve->type() == VxGe::kEllipArc3d;
  if (!isArc && curve->type() != VxGe::kSplineEnt3d)
    return;
  VxGeInterval range;
  VxGePoint3d ends[2];
  VxGeVector3d derivatives[2];
  curve->getInterval(range);
  curve->evaluate(range.lowerBound(), ends[0], &derivatives[0], 1);
  curve->evaluate(range.upperBound(), ends[1], &derivatives[1], 1);
  const VxGeVector3d atStart = start - ends[0], atEnd = end - ends[1];
  if (std::max(atStart.length(), atEnd.length()) < kRounding)
    return;
  if (isArc)
  {
    auto& arc = static_cast<VxGeArcEnt3d&>(*curve);
    const double first = arc.startAng() + atStart.dotProduct(derivatives[0]) / derivatives[0].lengthSqrd();
    const double last = arc.endAng() + atEnd.dotProduct(derivatives[1]) / derivatives[1].lengthSqrd();
    if (first < last && !start.isEqualTo(end))   // otherwise the arc is tiny or a full circle
      arc.setAngles(first, last);
    return;
  }
  const auto& spline = static_cast<const VxGeNurbCurve3d&>(*curve);
  if (spline.isPeriodic())
    return;
  const VxGeKnotVector knots = spline.knots();
  VxGePoint3dArray points;
  for (int i = 0; i < spline.numControlPoints(); ++i)
  {
    double place = 0;   // parameter that belongs to the control point: the mean of its knots
    for (int k = 1; k <= spline.degree(); ++k)
      place += knots[i + k] / spline.degree();
    const double share = (place - range.lowerBound()) / range.length();
    points.append(spline.controlPointAt(i) + atStart * (1 - share) + atEnd * share);
  }
  curve = std::make_unique<VxGeNurbCurve3d>(spline.degree(), knots, points, spline.weights());
}

// Appends a copy of the curve, or of each piece of a composite curve.
void appendPieces(const VxGeCurve3d& curve, std::vector<HostCurve>& pieces)
{
  if (curve.type() != VxGe::kCompositeCurve3d)
  {
    pieces.emplace_back(curve.copy());
    return;
  }
  const auto& chain = static_cast<const VxGeCompositeCurve3d&>(curve);
  for (int i = 0; i < chain.count(); ++i)
    appendPieces(*chain.at(i), pieces);
}

struct Ends
{
  VxGePoint3d start, end;
  bool isKnown;

  explicit Ends(const VxGeCurve3d& curve) : isKnown(curve.hasStartPoint(start) && curve.hasEndPoint(end)) {}
};

// Joins two pieces after a tiny one between them was dropped. Two lines are extended to their intersection. Otherwise one piece is
// moved to the end of the other; an arc stays where it is.
void drawTogether(HostCurve& one, HostCurve& next)
{
  const Ends own(*one), others(*next);
  VxGePoint3d corner = next->type() == VxGe::kCircArc3d || next->type() == VxGe::kEllipArc3d ? others.start : own.end;
  if (one->type() == VxGe::kLineSeg3d && next->type() == VxGe::kLineSeg3d)
    if (VxGePoint3d crossing; VxGeLine3d(own.start, own.end - own.start)
                                .intersectWith(VxGeLine3d(others.start, others.end - others.start), crossing) &&
                              crossing.distanceTo(own.end) <= 2 * others.start.distanceTo(own.end))
      corner = crossing;
  drawTo(own.start, corner, one);
  drawTo(corner, others.end, next);
}

double sizeOf(const std::vector<HostCurve>& pieces)
{
  double size = 0;
  const VxGePoint3d start = Ends(*pieces.front()).start;
  for (const HostCurve& piece : pieces)
    size = std::max(size, Ends(*piece).end.distanceTo(start));
  return size;
}

// Drops pieces that are too short for an edge, and joins the pieces beside them. They come from vertices that lie nearly in one
// place.
void dropSpecks(std::vector<HostCurve>& pieces, double size)
{
  constexpr double kShare = 1e-8;   // of the size: large outlines are scaled down before they are worked on
  std::vector<Ends> ends;
  for (const HostCurve& piece : pieces)
  {
    ends.emplace_back(*piece);
    if (!ends.back().isKnown)
      return;
  }
  const double least = std::max(kShortestLength, kShare * size);
  const bool closes = ends.back().end.distanceTo(ends.front().start) <= least;
  const auto isSpeck = [&](size_t i) {
    VxGeInterval range;
    return ends[i].start.distanceTo(ends[i].end) <= least && pieces[i]->getInterval(range) &&
           pieces[i]->length(range.lowerBound(), range.upperBound()) <= least;
  };
  std::vector<HostCurve> left;
  bool isBehind = false, isFirstBehind = false;
  for (size_t i = 0; i < pieces.size(); ++i)
    if (isSpeck(i))
      isBehind = true;
    else
    {
      if (isBehind && !left.empty())
        drawTogether(left.back(), pieces[i]);
      isFirstBehind = left.empty() ? isBehind : isFirstBehind;
      isBehind = false;
      left.push_back(std::move(pieces[i]));
    }
  if (closes && left.size() > 1 && (isBehind || isFirstBehind))
    drawTogether(left.back(), left.front());
  pieces = std::move(left);
}

constexpr double kFar = 500;   // least radius of a nearly straight arc, as a multiple of the outline's size

// Turns a nearly straight arc into a rational spline. The centre of such an arc is so far away that rounding errors there shift its
// intersections or lose them, whereas the control points of the spline are near.
void bringNear(HostCurve& side, double size)
{
  VxGeInterval range;
  if (side->type() != VxGe::kCircArc3d || !side->getInterval(range))
    return;
  const auto& arc = static_cast<const VxGeCircArc3d&>(*side);
  if (arc.radius() < kFar * size)
    return;
  const VxGePoint3d start = arc.evalPoint(range.lowerBound()), end = arc.evalPoint(range.upperBound());
  const double length = start.distanceTo(end), half = std::asin(length / (2 * arc.radius()));
  // The intersection of the tangents at both ends.
  const VxGeVector3d chord = end - start, outwards = chord.crossProduct(arc.normal()).normal();
  const VxGePoint3d tip = start + chord / 2 + outwards * (length / 2 * std::tan(half));
  VxGeKnotVector knots;
  for (const double knot : {0., 0., 0., length, length, length})
    knots.append(knot);
  VxGePoint3dArray points;
  VxArray<double> weights;
  for (const VxGePoint3d& point : {start, tip, end})
  {
    points.append(point);
    weights.append(points.length() == 2 ? std::cos(half) : 1);
  }
  side = std::make_unique<VxGeNurbCurve3d>(2, knots, points, weights);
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

HostCurve hostCurveForDrawing(const TopoDS_Shape& shape)
{
  HostCurve curve = hostCurveOf(shape);
  if (!curve || curve->type() != VxGe::kSplineEnt3d)
    return curve;
  const auto& spline = static_cast<const VxGeNurbCurve3d&>(*curve);
  if (spline.degree() != 2 || spline.numControlPoints() != 3 || spline.weights().isEmpty())
    return curve;
  const VxGePoint3d start = spline.controlPointAt(0), end = spline.controlPointAt(2);
  const VxGeVector3d chord = end - start, bow = spline.controlPointAt(1) - (start + chord / 2);
  const double half = std::atan(2 * bow.length() / chord.length());
  const double radius = chord.length() / (2 * std::sin(half));
  // Only its weights tell an arc from other conics, which look almost the same when they are nearly straight.
  const VxArray<double> weights = spline.weights();
  const double weight = weights[1] / std::sqrt(weights[0] * weights[2]), bend = 1 - std::cos(half);
  constexpr double kLikeness = 0.01;
  if (half < kRounding || radius < kFar * chord.length() || std::abs(1 - weight - bend) > kLikeness * bend)
    return curve;
  const VxGePoint3d centre = start + chord / 2 - bow.normal() * (radius * std::cos(half));
  const VxGeVector3d toStart = (start - centre).normal();
  return std::make_unique<VxGeCircArc3d>(centre, toStart.crossProduct(chord).normal(), toStart, radius, 0, 2 * half);
}

TopoDS_Edge edgeAlong(const VxGeCurve3d& curve)
{
  double first = 0, last = 0;
  const Handle(Geom_Curve) engineCurve = toGeom(curve, first, last);
  return edgeAlong(engineCurve, first, last);
}

Outcome wireAlong(const VxGeCurve3d* const* curves, int count)
{
  const auto refuse = [] { return failure("a curve has no length or no end", Velt::InvalidInput); };
  std::vector<TopoDS_Edge> edges;
  for (int i = 0; i < count; ++i)
  {
    if (!curves[i])
      return refuse();
    std::vector<HostCurve> pieces;
    appendPieces(*curves[i], pieces);
    if (pieces.size() > 1)
    {
      const double size = sizeOf(pieces);
      dropSpecks(pieces, size);
      for (HostCurve& piece : pieces)
        bringNear(piece, size);
    }
    if (pieces.empty())
      return refuse();
    for (const HostCurve& piece : pieces)
      if (edges.push_back(edgeAlong(*piece)); edges.back().IsNull())
        return refuse();
  }
  return wireOf(edges);
}

Outcome wireWithCorners(const VxGeCurve3d& curve)
{
  const VxGeCurve3d* const one = &curve;
  Outcome wire = wireAlong(&one, 1);
  if (wire.status != Velt::Ok)
    return wire;
  const std::vector<TopoDS_Edge> edges = edgesAlong(wire.shape), pieces = smoothPieces(edges);
  return pieces.size() > edges.size() ? wireOf(pieces) : wire;
}

}   // namespace kel
