#include "edgeJoin.h"

#include "../shape/edgeSides.h"
#include "../shape/pcurves.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../spans.h"
#include "../tolerances.h"

#include <BRepTools.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BSplCLib.hxx>
#include <ElCLib.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomConvert.hxx>
#include <GeomConvert_ApproxCurve.hxx>
#include <GeomConvert_CompCurveToBSplineCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <optional>

namespace kel {

namespace {

struct Span
{
  Handle(Geom_Curve) curve;
  double first = 0, last = 0;

  double middle() const { return (first + last) / 2; }
  gp_Pnt at(double parameter) const { return curve->Value(parameter); }
};

// Returns the curve of an edge with its range. A trimmed curve is replaced by its basis curve, because an edge cannot be extended
// beyond the end of a trimmed one.
Span spanOf(const TopoDS_Edge& edge)
{
  Span span;
  span.curve = BRep_Tool::Curve(edge, span.first, span.last);
  while (const auto part = Handle(Geom_TrimmedCurve)::DownCast(span.curve))
    span.curve = part->BasisCurve();
  return span;
}

// Returns the parameter of a point on a line or conic. Nothing for other curves.
std::optional<double> parameterOn(const GeomAdaptor_Curve& curve, const gp_Pnt& point)
{
  switch (curve.GetType())
  {
  case GeomAbs_Line: return ElCLib::Parameter(curve.Line(), point);
  case GeomAbs_Circle: return ElCLib::Parameter(curve.Circle(), point);
  case GeomAbs_Ellipse: return ElCLib::Parameter(curve.Ellipse(), point);
  case GeomAbs_Hyperbola: return ElCLib::Parameter(curve.Hyperbola(), point);
  case GeomAbs_Parabola: return ElCLib::Parameter(curve.Parabola(), point);
  default: return {};
  }
}

// Some of the engine's functions cannot follow an edge across the start of its closed curve. So a circle is rotated to start where
// the edge does, and on other closed curves the range is shifted to the first period.
Span fromItsStart(Span span)
{
  const Handle(Geom_Circle) circle = Handle(Geom_Circle)::DownCast(span.curve);
  if (circle.IsNull())
  {
    const double shift = shiftToFirstPeriod(span.curve, span.first);
    return {span.curve, span.first + shift, span.last + shift};
  }
  const Handle(Geom_Circle) turned = Handle(Geom_Circle)::DownCast(circle->Copy());
  turned->Rotate(circle->Circ().Axis(), span.first);
  span.curve = turned;
  span.last -= span.first;
  span.first = 0;
  return span;
}

// Returns the first span, extended at its end or start to cover the other one. Nothing if the other one does not continue it on the
// same curve.
std::optional<Span> extended(const Span& one, bool atEnd, const Span& other, bool otherFromStart, double slack)
{
  if (one.curve == other.curve && !one.curve->IsPeriodic() && one.curve->IsCN(1) && atEnd == otherFromStart &&
      std::abs(atEnd ? other.first - one.last : one.first - other.last) < Precision::PConfusion())
    return Span{one.curve, std::min(one.first, other.first), std::max(one.last, other.last)};
  const GeomAdaptor_Curve curve(one.curve);
  const auto far = parameterOn(curve, other.at(otherFromStart ? other.last : other.first)),
             halfway = parameterOn(curve, other.at(other.middle()));
  if (!far || !halfway || one.at(*halfway).Distance(other.at(other.middle())) > slack ||
      one.at(*far).Distance(other.at(otherFromStart ? other.last : other.first)) > slack)
    return {};
  // On a closed curve, add full turns until both parameters lie ahead, first the middle of the other span, then its far end.
  const double from = atEnd ? one.last : one.first, sense = atEnd ? 1 : -1;
  const auto ahead = [&](double parameter, double least) {
    double distance = sense * (parameter - from);
    if (curve.IsPeriodic())
      while (distance <= least)
        distance += curve.Period();
    return distance;
  };
  const double half = ahead(*halfway, 0), distance = ahead(*far, half);
  if (half <= 0 || distance <= half ||
      (curve.IsPeriodic() && one.last - one.first + distance > curve.Period() + Precision::PConfusion()))
    return {};
  return fromItsStart(atEnd ? Span{one.curve, one.first, one.last + distance}
                            : Span{one.curve, one.first - distance, one.last});
}

// Inserts a knot close to one end of a spline. Where fitted splines continue each other, their directions differ slightly; with
// this knot, smoothing the joint changes nothing else. An edge that was divided and joined here before already has the knot.
template<class Spline>
void addKnotBeside(bool atEnd, Spline& spline)
{
  constexpr double kShare = 0.0625;   // of the last span
  const int last = spline.NbKnots();
  const double end = spline.Knot(atEnd ? last : 1), next = spline.Knot(atEnd ? last - 1 : 2);
  if (last == 2 || std::abs(next - end) > 2 * kShare * std::abs(spline.Knot(atEnd ? last - 2 : 3) - next))
    spline.InsertKnot(end + kShare * (next - end));
}

// Returns one spline made of two that continue each other smoothly. Nothing if they do not, or if one is no spline.
std::optional<Span> strungTogether(const Span& one, bool atEnd, const Span& other, bool otherFromStart)
{
  const auto isSpline = [](const Span& span) {
    const GeomAbs_CurveType kind = GeomAdaptor_Curve(span.curve).GetType();
    return kind == GeomAbs_BSplineCurve || kind == GeomAbs_BezierCurve;
  };
  if (!isSpline(one) || !isSpline(other))
    return {};
  const gp_Vec direction = one.curve->DN(atEnd ? one.last : one.first, 1) * (atEnd ? 1 : -1),
               onward = other.curve->DN(otherFromStart ? other.first : other.last, 1) * (otherFromStart ? 1 : -1);
  if (direction.Magnitude() < gp::Resolution() || onward.Magnitude() < gp::Resolution() ||
      direction.Angle(onward) > kSmoothAngle)
    return {};
  const auto partOf = [](const Span& span, bool goesOnAtEnd) {
    const Handle(Geom_BSplineCurve) part =
      GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(span.curve, span.first, span.last));
    addKnotBeside(goesOnAtEnd, *part);
    return part;
  };
  const Handle(Geom_BSplineCurve) start = partOf(one, atEnd), end = partOf(other, !otherFromStart);
  GeomConvert_CompCurveToBSplineCurve spline(start);
  if (!spline.Add(end, Precision::Confusion(), atEnd) || spline.BSplineCurve()->Continuity() == GeomAbs_C0)
  {
    spline = GeomConvert_CompCurveToBSplineCurve(start);
    if (!spline.Add(end, kJoinGap, atEnd))
      return {};
  }
  Handle(Geom_Curve) whole(spline.BSplineCurve());
  // The engine cannot round an edge whose spline has a jump in its weights. Fit a smooth curve to it.
  if (whole->Continuity() == GeomAbs_C0)
  {
    constexpr int kMostSpans = 100, kDegree = 9;
    const GeomConvert_ApproxCurve smooth(whole, kArrived, GeomAbs_C1, kMostSpans, kDegree);
    if (smooth.HasResult() && smooth.MaxError() < Precision::Confusion())
      whole = smooth.Curve();
  }
  return Span{whole, whole->FirstParameter(), whole->LastParameter()};
}

constexpr double kMissMargin = 2;   // covers the error between the points that are checked

// Returns the largest distance between a pcurve and its curve, with a margin.
double missOf(const Span& span, const Handle(Geom_Surface) & surface, const Handle(Geom2d_Curve) & pcurve,
              int samples = 16)
{
  // A fitted pcurve may have more spans than its curve, for example a hyperbola. Check each span of the finer one.
  const std::vector<double> own = spansOf(GeomAdaptor_Curve(span.curve, span.first, span.last)),
                            there = spansOf(Geom2dAdaptor_Curve(pcurve, span.first, span.last));
  return kMissMargin *
         gapAlong(span.curve, pcurve, surface, eachDivided(own.size() > there.size() ? own : there, samples));
}

// Lets the pcurve of a joined edge begin and end exactly where those of its parts do. Even a tiny deviation would be a gap in the
// loop.
void meetEnds(const Handle(Geom2d_Curve) & pcurve, const Span& span, const std::vector<gp_Pnt2d>& ends)
{
  const auto spline = Handle(Geom2d_BSplineCurve)::DownCast(pcurve);
  if (spline.IsNull() || spline->IsPeriodic() || std::abs(spline->FirstParameter() - span.first) > kRounding ||
      std::abs(spline->LastParameter() - span.last) > kRounding)
    return;
  for (const int pole : {1, spline->NbPoles()})
    for (const gp_Pnt2d& end : ends)
      if (spline->Pole(pole).Distance(end) < kSamePlace)
        spline->SetPole(pole, end);
}

// One of the edges that were joined to a new one, and its range on that.
struct Portion
{
  TopoDS_Edge edge;
  double first, last;   // parameters on the joined edge; swapped if the part runs against it
};

// Returns the pcurve of a part as a spline with the parameters of the joined edge. Null if it is neither a line nor a plain spline.
Handle(Geom2d_BSplineCurve) placeOf(const Portion& part, const TopoDS_Face& face)
{
  double first = 0, last = 0;
  Handle(Geom2d_Curve) pcurve = BRep_Tool::CurveOnSurface(part.edge, face, first, last);
  while (const auto whole = Handle(Geom2d_TrimmedCurve)::DownCast(pcurve))
    pcurve = whole->BasisCurve();
  Handle(Geom2d_BSplineCurve) place;
  if (const auto spline = Handle(Geom2d_BSplineCurve)::DownCast(pcurve);
      !spline.IsNull() && !spline->IsRational() && !spline->IsPeriodic() &&
      first > spline->FirstParameter() - Precision::PConfusion() &&
      last < spline->LastParameter() + Precision::PConfusion())
  {
    place = Handle(Geom2d_BSplineCurve)::DownCast(spline->Copy());
    place->Segment(std::max(first, spline->FirstParameter()), std::min(last, spline->LastParameter()));
  }
  else if (pcurve.IsNull() || !pcurve->IsKind(STANDARD_TYPE(Geom2d_Line)))
    return {};
  else
  {
    TColgp_Array1OfPnt2d ends(1, 2);
    TColStd_Array1OfReal knots(1, 2);
    TColStd_Array1OfInteger uses(1, 2);
    ends(1) = pcurve->Value(knots(1) = first);
    ends(2) = pcurve->Value(knots(2) = last);
    uses.Init(2);
    place = new Geom2d_BSplineCurve(ends, knots, uses, 1);
  }
  if (part.first > part.last)
    place->Reverse();
  TColStd_Array1OfReal knots = place->Knots();
  BSplCLib::Reparametrize(std::min(part.first, part.last), std::max(part.first, part.last), knots);
  place->SetKnots(knots);
  return place;
}

// Joins the pcurves that two parts have on a face. Null if these do not meet, or are neither lines nor plain splines.
Handle(Geom2d_Curve) strungOn(const TopoDS_Face& face, const Portion& one, const Portion& other)
{
  Handle(Geom2d_BSplineCurve) start = placeOf(one, face), end = placeOf(other, face);
  if (start.IsNull() || end.IsNull())
    return {};
  if (start->FirstParameter() > end->FirstParameter())
    std::swap(start, end);
  if (start->EndPoint().Distance(end->StartPoint()) > kSamePlace)
    return {};
  const int degree = std::max(start->Degree(), end->Degree());
  if (degree == 1 && start->NbPoles() + end->NbPoles() == 4)
  {
    const gp_Vec2d step(start->StartPoint(), end->EndPoint());
    const double length = end->LastParameter() - start->FirstParameter();
    if (std::abs(step.Magnitude() - length) < Precision::PConfusion())
      return new Geom2d_Line(start->StartPoint().Translated(step * (-start->FirstParameter() / length)), step);
  }
  start->IncreaseDegree(degree);
  end->IncreaseDegree(degree);
  if (degree > 1)
  {
    addKnotBeside(true, *start);
    addKnotBeside(false, *end);
  }
  const int before = start->NbPoles(), spans = start->NbKnots();
  if (degree > 1)
  {
    const gp_Pnt2d corner = start->EndPoint();
    const gp_Vec2d derivative =
      (start->DN(start->LastParameter(), 1) + end->DN(end->FirstParameter(), 1)) / (2. * degree);
    end->SetPole(1, corner);
    end->SetPole(2, corner.Translated(derivative * (end->Knot(2) - end->Knot(1))));
    start->SetPole(before - 1, corner.Translated(derivative * (start->Knot(spans - 1) - start->Knot(spans))));
  }
  TColgp_Array1OfPnt2d poles(1, before + end->NbPoles() - 1);
  TColStd_Array1OfReal knots(1, spans + end->NbKnots() - 1);
  TColStd_Array1OfInteger uses(1, knots.Length());
  for (int i = 1; i <= poles.Length(); ++i)
    poles(i) = i <= before ? start->Pole(i) : end->Pole(i - before + 1);
  for (int i = 1; i <= knots.Length(); ++i)
  {
    knots(i) = i <= spans ? start->Knot(i) : end->Knot(i - spans + 1);
    uses(i) = i < spans ? start->Multiplicity(i) : i == spans ? degree : end->Multiplicity(i - spans + 1);
  }
  const Handle(Geom2d_BSplineCurve) whole = new Geom2d_BSplineCurve(poles, knots, uses, degree);
  if (degree > 1)
    whole->RemoveKnot(spans, degree - 1, Precision::PConfusion());
  return Handle(Geom2d_Curve)(whole);
}

// Gives a joined edge its pcurve on a face; two if it is a seam. On a closed surface, the pcurve is shifted to the period in which
// the pcurves of the parts lie. False if these do not continue each other, or if the edge would miss the face.
bool layOn(const TopoDS_Face& face, const TopoDS_Edge& joined, const Span& span, const Portion& start,
           const Portion& end)
{
  const TopoDS_Edge &one = start.edge, &other = end.edge;
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  const bool isSeam = BRep_Tool::IsClosed(one, face);
  if (isSeam != BRep_Tool::IsClosed(other, face))
    return false;
  if (GeomAdaptor_Surface(surface).GetType() == GeomAbs_Plane)
    return true;
  // Joining the pcurves of the parts is faster than computing a new one. Few checks are enough, because both were accurate.
  constexpr int kSamples = 4;
  if (!isSeam)
    if (const Handle(Geom2d_Curve) known = strungOn(face, start, end); !known.IsNull())
      if (const double miss = missOf(span, surface, known, kSamples);
          miss < std::max(kSamePlace, BRep_Tool::Tolerance(joined)))
      {
        BRep_Builder().UpdateEdge(joined, known, face, std::max(miss, BRep_Tool::Tolerance(joined)));
        return true;
      }
  const Handle(Geom2d_Curve) pcurve = projectedPcurve(surface, span.curve, span.first, span.last);
  if (pcurve.IsNull())
    return false;
  const auto roundsOf = [&](const TopoDS_Edge& part) -> std::optional<gp_Vec2d> {
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) before = BRep_Tool::CurveOnSurface(part, face, first, last);
    const GeomAPI_ProjectPointOnCurve foot(spanOf(part).at((first + last) / 2), span.curve, span.first, span.last);
    if (before.IsNull() || foot.NbPoints() == 0)
      return {};
    return periodsBetween(surface, pcurve->Value(foot.LowerDistanceParameter()), before->Value((first + last) / 2));
  };
  const auto isSame = [](const std::optional<gp_Vec2d>& rounds, const std::optional<gp_Vec2d>& there) {
    return rounds && there && (*rounds - *there).Magnitude() < Precision::PConfusion();
  };
  const auto own = roundsOf(one), next = roundsOf(other);
  std::optional<gp_Vec2d> second;
  if (isSeam)
  {
    second = roundsOf(TopoDS::Edge(one.Reversed()));
    const auto across = roundsOf(TopoDS::Edge(other.Reversed()));
    if (!(isSame(own, next) && isSame(second, across)) && !(isSame(own, across) && isSame(second, next)))
      return false;
  }
  else if (!isSame(own, next))
    return false;
  std::vector<gp_Pnt2d> ends;
  for (const TopoDS_Edge& part : {one, other})
  {
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) before = BRep_Tool::CurveOnSurface(part, face, first, last);
    ends.insert(ends.end(), {before->Value(first), before->Value(last)});
  }
  const auto placed = [&](const gp_Vec2d& rounds) {
    const auto there = Handle(Geom2d_Curve)::DownCast(pcurve->Translated(rounds));
    meetEnds(there, span, ends);
    return there;
  };
  const double miss = missOf(span, surface, pcurve);
  if (miss > kJoinGap)
    return false;
  const double tolerance = std::max(miss, BRep_Tool::Tolerance(joined));
  if (isSeam)
    BRep_Builder().UpdateEdge(joined, placed(*own), placed(*second), face, tolerance);
  else
    BRep_Builder().UpdateEdge(joined, placed(*own), face, tolerance);
  return true;
}

// Returns one edge that replaces both, with the direction of the first. Null if they do not continue each other.
TopoDS_Edge joinedAt(const TopoDS_Vertex& corner, const TopoDS_Edge& one, const TopoDS_Edge& other,
                     const TopTools_ListOfShape& faces)
{
  const auto isClosed = [](const TopoDS_Edge& edge) {
    return TopExp::FirstVertex(edge).IsSame(TopExp::LastVertex(edge));
  };
  if (isClosed(one) || isClosed(other) || BRep_Tool::Degenerated(one) || BRep_Tool::Degenerated(other))
    return {};
  const bool atEnd = TopExp::LastVertex(one).IsSame(corner), otherFromStart = TopExp::FirstVertex(other).IsSame(corner);
  const Span own = spanOf(one), next = spanOf(other);
  if (own.curve.IsNull() || next.curve.IsNull())
    return {};
  const double tolerance = std::max(BRep_Tool::Tolerance(one), BRep_Tool::Tolerance(other));
  std::optional<Span> whole = extended(own, atEnd, next, otherFromStart, std::max(kSamePlace, tolerance));
  if (!whole)
    whole = strungTogether(own, atEnd, next, otherFromStart);
  if (!whole)
    return {};

  const BRep_Builder builder;
  const TopoDS_Vertex farEnd = otherFromStart ? TopExp::LastVertex(other) : TopExp::FirstVertex(other);
  TopoDS_Edge joined;
  builder.MakeEdge(joined, whole->curve, tolerance);
  builder.Add(joined, (atEnd ? TopExp::FirstVertex(one) : farEnd).Oriented(TopAbs_FORWARD));
  builder.Add(joined, (atEnd ? farEnd : TopExp::LastVertex(one)).Oriented(TopAbs_REVERSED));
  builder.Range(joined, whole->first, whole->last);
  const double length = own.last - own.first, middle = atEnd ? whole->first + length : whole->last - length;
  const Portion start = {one, atEnd ? whole->first : middle, atEnd ? middle : whole->last};
  Portion end = {other, atEnd ? middle : whole->first, atEnd ? whole->last : middle};
  if (atEnd != otherFromStart)
    std::swap(end.first, end.last);
  for (const TopoDS_Shape& face : faces)
    if (!layOn(TopoDS::Face(face.Oriented(TopAbs_FORWARD)), joined, *whole, start, end))
      return {};
  return joined;
}

// Two edges that may continue each other at a vertex: borders between faces, or seams.
struct Passage
{
  TopoDS_Vertex corner;
  TopoDS_Shape edge, next;
};

// Returns the edges that may continue each other at a vertex: the two borders if there are just two, and likewise the two seams.
// Seams and degenerate edges of faces that only touch the border there do not count.
std::vector<Passage> passagesAt(const TopoDS_Vertex& corner, const TopTools_ListOfShape& edges,
                                const FacesAtEdges& facesAt)
{
  std::vector<TopoDS_Shape> borders, seams;
  TopTools_MapOfShape touching;
  for (const TopoDS_Shape& shape : edges)
  {
    const TopoDS_Edge& edge = TopoDS::Edge(shape);
    const TopTools_ListOfShape* const faces = facesAt.Seek(edge);
    const bool isTip = BRep_Tool::Degenerated(edge),
               isSeam = faces && faces->Extent() == 1 && BRepTools::IsReallyClosed(edge, TopoDS::Face(faces->First()));
    if (faces && (isSeam || isTip))
      touching.Add(faces->First());
    if (!isTip)
      (isSeam ? seams : borders).push_back(edge);
  }
  std::vector<Passage> passages;
  const auto isBeside = [&](const TopoDS_Shape& edge) {
    const TopTools_ListOfShape* const faces = facesAt.Seek(edge);
    return faces &&
           std::any_of(faces->begin(), faces->end(), [&](const auto& face) { return touching.Contains(face); });
  };
  if (std::any_of(borders.begin(), borders.end(), isBeside))
    return passages;
  for (const std::vector<TopoDS_Shape>& both : {borders, seams})
    if (both.size() == 2)
      passages.push_back({corner, both[0], both[1]});
  return passages;
}

}   // namespace

Outcome joinEdges(const TopoDS_Shape& body, const TopTools_MapOfShape& keep, bool isExaminedLater)
{
  Outcome unchanged = sameEntities(body);
  const EdgesAtVertices edgesAt = edgesAtVertices(body);
  const FacesAtEdges facesAt = facesAtEdges(body);
  std::vector<Passage> passages;
  for (int i = 1; i <= edgesAt.Extent(); ++i)
    if (const TopoDS_Vertex& corner = TopoDS::Vertex(edgesAt.FindKey(i)); !keep.Contains(corner))
      for (Passage& passage : passagesAt(corner, edgesAt(i), facesAt))
        passages.push_back(std::move(passage));
  if (passages.empty())
    return unchanged;

  struct Chain
  {
    TopoDS_Edge now;
    std::vector<TopoDS_Shape> parts;   // the first one sets the direction
  };
  std::vector<Chain> chains;
  TopTools_DataMapOfShapeInteger chainOf;
  const auto chainAt = [&](const TopoDS_Shape& edge) {
    if (const int* const known = chainOf.Seek(edge))
      return *known;
    chainOf.Bind(edge, int(chains.size()));
    chains.push_back({TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)), {edge.Oriented(TopAbs_FORWARD)}});
    return int(chains.size()) - 1;
  };
  bool isJoined = false;
  for (const auto& [corner, edge, next] : passages)
  {
    const TopTools_ListOfShape* const faces = facesAt.Seek(edge);
    const TopTools_ListOfShape* const beside = facesAt.Seek(next);
    if (!faces || !beside || faces->IsEmpty() || faces->Extent() != beside->Extent() ||
        !mapOf({faces->begin(), faces->end()}).IsEqual(mapOf({beside->begin(), beside->end()})))
      continue;
    const int one = chainAt(edge), other = chainAt(next);
    if (one == other)
      continue;
    const TopoDS_Edge joined = joinedAt(corner, chains[size_t(one)].now, chains[size_t(other)].now, *faces);
    if (joined.IsNull())
      continue;
    isJoined = true;
    chains[size_t(one)].now = joined;
    for (const TopoDS_Shape& part : chains[size_t(other)].parts)
    {
      chains[size_t(one)].parts.push_back(part);
      chainOf.ChangeFind(part) = one;
    }
    chains[size_t(other)].parts.clear();
  }
  if (!isJoined)
    return unchanged;

  const Handle(BRepTools_ReShape) exchange = new BRepTools_ReShape;
  Outcome result = unchanged;
  result.history = new BRepTools_History;
  for (const Chain& chain : chains)
    for (size_t i = 0; i < chain.parts.size() && chain.parts.size() > 1; ++i)
    {
      if (i == 0)
        exchange->Replace(chain.parts[i], chain.now);
      else
        exchange->Remove(chain.parts[i]);
      result.history->AddModified(chain.parts[i], chain.now);
    }
  result.shape = exchange->Apply(body);
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (const TopoDS_Shape now = exchange->Value(face); !now.IsNull() && !now.IsSame(face))
      result.history->AddModified(face, now);
  const TopTools_MapOfShape left = mapOf(entitiesOf(result.shape, TopAbs_VERTEX));
  for (const Passage& passage : passages)
    if (!left.Contains(passage.corner))
      result.history->Remove(passage.corner);
  if (isExaminedLater)
    return result;
  result = acceptIfSound(std::move(result), {body});
  return result.status == Velt::Ok ? result : unchanged;
}

}   // namespace kel
