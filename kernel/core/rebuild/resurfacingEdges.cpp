#include "resurfacing.h"
#include "surfaceGap.h"

#include "../alarm.h"
#include "../boolean/surfaceCrossing.h"
#include "../planar.h"
#include "../shape/pcurves.h"
#include "../shape/shapes.h"
#include "../shape/splines.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepLib.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <ElSLib.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <GeomAPI_IntSS.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TColStd_HArray1OfReal.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// Returns the part of a cylinder or cone within `reach` of a point, and other surfaces as they are. On unbounded surfaces the
// engine's search for their intersection may never end.
Handle(Geom_Surface) near(const gp_Pnt& place, double reach, const Handle(Geom_Surface) & surface)
{
  const GeomAdaptor_Surface wall(surface);
  double u = 0, v = 0;
  if (wall.GetType() == GeomAbs_Cylinder)
    ElSLib::Parameters(wall.Cylinder(), place, u, v);
  else if (wall.GetType() == GeomAbs_Cone)
    ElSLib::Parameters(wall.Cone(), place, u, v);
  else
    return surface;
  if (!Precision::IsInfinite(wall.LastVParameter()))
    return surface;
  return new Geom_RectangularTrimmedSurface(surface, v - reach, v + reach, false);
}

}   // namespace

// Makes an edge anew between its changed vertices. Lines stay lines, and circles stay circles about their axis, if both surfaces
// contain them; otherwise the edge is the intersection of the surfaces. Fails if the edge would vanish or reverse its direction.
bool Resurfacing::rebuildEdge(const TopoDS_Edge& edge)
{
  const TopoDS_Edge old = TopoDS::Edge(edge.Oriented(TopAbs_FORWARD));
  TopoDS_Vertex start, end;
  TopExp::Vertices(old, start, end);
  if (start.IsNull() || end.IsNull())
    return fail("an edge has no ends");
  const gp_Pnt from = BRep_Tool::Pnt(m_rebuild.vertexNow(start)), to = BRep_Tool::Pnt(m_rebuild.vertexNow(end));
  const bool closed = start.IsSame(end);
  Stretch before;
  before.curve = BRep_Tool::Curve(old, before.first, before.last);
  if (before.curve.IsNull())
  {
    BRep_Tool::Range(old, before.first, before.last);
    m_rebuild.exchangeEdge(old, m_rebuild.edgeBetweenEnds(old, nullptr, before.first, before.last));
    return true;
  }
  if (!closed && from.Distance(to) < 10 * Precision::Confusion())
    return fail("an edge would shrink to nothing");
  m_anyMoved |= !liesOnSurfacesBeside(old, before, BRep_Tool::Tolerance(old));

  Stretch now;
  const GeomAdaptor_Curve kind(before.curve);
  if (connectsPoints(before, from, to) && liesOnSurfacesBeside(old, before, Precision::Confusion()))
    now = before;   // a face beside it was only extended
  else if (kind.GetType() == GeomAbs_Line)
    now = {new Geom_Line(from, gp_Vec(from, to)), 0, from.Distance(to)};
  else if (kind.GetType() == GeomAbs_Circle)
    now = circleThrough(kind.Circle(), before, from, to, closed);
  for (const TopoDS_Shape& face : facesOf(old))
    if (const gp_Trsf* motion = m_motions.Seek(face))
    {
      before.curve = Handle(Geom_Curve)::DownCast(before.curve->Transformed(*motion));
      if (kind.GetType() == GeomAbs_Circle && !liesOnSurfacesBeside(old, now, Precision::Confusion()))
        now = circleThrough(GeomAdaptor_Curve(before.curve).Circle(), before, from, to, closed);
      // If a face slides along its own curvature, its edge moves along unchanged.
      if (now.curve.IsNull() && connectsPoints(before, from, to))
        now = before;
      break;
    }
  const double allowed = isBetweenKeptFreeForms(old) ? kJoinGap : Precision::Confusion();
  if (now.curve.IsNull() && !closed)
    now = prolongedTo(before, from, to, allowed);
  const bool isFree = facesOf(old).Extent() == 1 && !BRep_Tool::IsClosed(old, TopoDS::Face(facesOf(old).First()));
  if (!liesOnSurfacesBeside(old, now, allowed))
  {
    const Handle(Geom_Surface) surface = surfaceOf(facesOf(old).First());
    if (isFree)
    {
      now = fromOldPcurve(old, from, to);
      if (now.curve.IsNull() && m_withFollowingEdges.Contains(facesOf(old).First()))
        now = projectedBetween(before, surface, from, to);
    }
    else if (isSmooth(old))
      // Tangent faces hardly intersect, or do so beside the line in which they touch, so their edge stays over its old position.
      now = projectedBetween(before, surface, from, to);
    else
    {
      if (!touchWithinEdge(old))
        now = intersectionPart(old, before, from, to, closed);
      if (!liesOnSurfacesBeside(old, now, kJoinGap))
        now = tracedIntersection(old, before, from, to);
    }
    if (!liesOnSurfacesBeside(old, now, kJoinGap))
      return fail("the faces at an edge would no longer meet");
    m_approximated.Add(old);
  }
  else if (allowed > Precision::Confusion())
    m_approximated.Add(old);
  if (isFree && !m_withFollowingEdges.Contains(facesOf(old).First()) && !movesPerpendicularly(old, now))
    return fail("a border would not stay where it is");
  // A closed edge may now begin at another point, so the axes around which the edges run are compared.
  const auto directionOf = [&](const Stretch& stretch) {
    return closed ? turningAxisOf(stretch) : stretch.curve->DN((stretch.first + stretch.last) / 2, 1);
  };
  if (now.last - now.first < Precision::PConfusion() || directionOf(before).Dot(directionOf(now)) <= 0)
    return fail("an edge would shrink to nothing");
  if (isSmooth(old) && !staysSmooth(old, now))
  {
    m_areSeamsToBlame = false;
    return fail("a face continues its neighbour smoothly and cannot move alone");
  }
  m_rebuild.exchangeEdge(old, m_rebuild.edgeBetweenEnds(old, now.curve, now.first, now.last));
  return true;
}

// Returns the axis around which a closed curve runs counter-clockwise.
gp_Vec Resurfacing::turningAxisOf(const Stretch& loop)
{
  constexpr int kSteps = 16;
  const auto at = [&](int step) { return loop.curve->Value(loop.first + (loop.last - loop.first) * step / kSteps); };
  gp_Vec turn;
  for (int step = 1; step < kSteps - 1; ++step)
    turn += gp_Vec(at(0), at(step)).Crossed(gp_Vec(at(0), at(step + 1)));
  return turn;
}

bool Resurfacing::connectsPoints(const Stretch& stretch, const gp_Pnt& from, const gp_Pnt& to)
{
  return stretch.curve->Value(stretch.first).Distance(from) < Precision::Confusion() &&
         stretch.curve->Value(stretch.last).Distance(to) < Precision::Confusion();
}

// Extends the curve of an edge to its new vertices, along straight lines as the surfaces beside it were extended. Null if the
// vertices are farther from it than `allowed`.
Resurfacing::Stretch Resurfacing::prolongedTo(const Stretch& before, const gp_Pnt& from, const gp_Pnt& to,
                                              double allowed)
{
  const auto between = [&](const Handle(Geom_Curve) & curve) -> Stretch {
    const GeomAPI_ProjectPointOnCurve start(from, curve), end(to, curve);
    if (start.NbPoints() == 0 || end.NbPoints() == 0 || std::max(start.LowerDistance(), end.LowerDistance()) > allowed)
      return {};
    return {curve, start.LowerDistanceParameter(), end.LowerDistanceParameter()};
  };
  if (const Stretch own = between(before.curve); !before.curve->IsPeriodic() && own.first < own.last)
    return own;   // the edge had used only a part of its curve
  Handle(Geom_BSplineCurve) curve = splineOf(before.curve, before.first, before.last);
  for (const bool atEnd : {false, true})
  {
    const gp_Pnt& end = atEnd ? to : from;
    const double gap = end.Distance(atEnd ? curve->EndPoint() : curve->StartPoint());
    if (const Handle(Geom_BSplineCurve) more = extended(curve, 1.01 * gap, atEnd, Extension::line); !more.IsNull())
      curve = more;
  }
  return between(curve);
}

// Returns the arc between two points about the axis of an old circle. Null if there is none.
Resurfacing::Stretch Resurfacing::circleThrough(const gp_Circ& old, const Stretch& before, const gp_Pnt& from,
                                                const gp_Pnt& to, bool closed)
{
  gp_Circ circle = old;
  const gp_Vec axis(old.Axis().Direction());
  circle.SetLocation(old.Location().Translated(axis * gp_Vec(old.Location(), from).Dot(axis)));
  const double radius = circle.Location().Distance(from);
  if (radius < 10 * Precision::Confusion())
    return {};
  circle.SetRadius(radius);
  if (circle.Distance(to) > kJoinGap)
    return {};
  const auto near = [&](const gp_Pnt& point, double place) {
    const double parameter = ElCLib::Parameter(circle, point);
    return parameter + 2 * M_PI * std::round((place - parameter) / (2 * M_PI));
  };
  const double first = near(from, before.first);
  return {new Geom_Circle(circle), first, closed ? first + before.last - before.first : near(to, before.last)};
}

// Returns the curve that a free edge has on the new surface of its face with its old pcurve. Null if it does not lead from one
// vertex to the other: the new surface has other parameters, or a vertex has moved elsewhere.
Resurfacing::Stretch Resurfacing::fromOldPcurve(const TopoDS_Edge& border, const gp_Pnt& from, const gp_Pnt& to) const
{
  const TopoDS_Face& face = TopoDS::Face(facesOf(border).First());
  double first = 0, last = 0;
  const Handle(Geom2d_Curve) flat = BRep_Tool::CurveOnSurface(border, face, first, last);
  return fromPcurve(flat, first, last, surfaceOf(face), from, to);
}

// Projects the old curve of an edge onto a surface, and shifts it gradually so that it leads from one new vertex to the other.
Resurfacing::Stretch Resurfacing::projectedBetween(const Stretch& before, const Handle(Geom_Surface) & surface,
                                                   const gp_Pnt& from, const gp_Pnt& to)
{
  constexpr int kSteps = 32;
  ShapeAnalysis_Surface feet(surface);
  const auto next = [&](const gp_Pnt2d& near, const gp_Pnt& point) {
    gp_Pnt2d foot = feet.NextValueOfUV(near, point, Precision::Confusion());
    if (surface->IsUPeriodic())
      foot.SetX(foot.X() + surface->UPeriod() * std::round((near.X() - foot.X()) / surface->UPeriod()));
    if (surface->IsVPeriodic())
      foot.SetY(foot.Y() + surface->VPeriod() * std::round((near.Y() - foot.Y()) / surface->VPeriod()));
    return foot;
  };
  const Handle(TColgp_HArray1OfPnt2d) points = new TColgp_HArray1OfPnt2d(1, kSteps + 1);
  const Handle(TColStd_HArray1OfReal) places = new TColStd_HArray1OfReal(1, kSteps + 1);
  gp_Pnt2d foot = feet.ValueOfUV(before.curve->Value(before.first), Precision::Confusion());
  for (int i = 0; i <= kSteps; ++i)
  {
    places->SetValue(i + 1, before.first + (before.last - before.first) * i / kSteps);
    points->SetValue(i + 1, foot = next(foot, before.curve->Value(places->Value(i + 1))));
  }
  const gp_Vec2d atStart(points->First(), next(points->First(), from)), atEnd(points->Last(), next(points->Last(), to));
  for (int i = 0; i <= kSteps; ++i)
    points->ChangeValue(i + 1).Translate(atStart * (1 - double(i) / kSteps) + atEnd * (double(i) / kSteps));
  Geom2dAPI_Interpolate line(points, places, false, Precision::PConfusion());
  line.Perform();
  return line.IsDone() ? fromPcurve(line.Curve(), before.first, before.last, surface, from, to) : Stretch();
}

// Returns the curve in space of a pcurve. Null if it does not lead from one point to the other.
Resurfacing::Stretch Resurfacing::fromPcurve(const Handle(Geom2d_Curve) & flat, double first, double last,
                                             const Handle(Geom_Surface) & surface, const gp_Pnt& from, const gp_Pnt& to)
{
  const Stretch now{curveInSpace(flat, first, last, surface), first, last};
  const bool meetsEnds = !now.curve.IsNull() && now.curve->Value(now.first).Distance(from) < kJoinGap &&
                         now.curve->Value(now.last).Distance(to) < kJoinGap;
  return meetsEnds ? now : Stretch();
}

// True if a free edge has only moved perpendicularly to its face. The edge is inclined if a vertex at its end could not do so.
bool Resurfacing::movesPerpendicularly(const TopoDS_Edge& border, const Stretch& now) const
{
  const TopoDS_Face& face = TopoDS::Face(facesOf(border).First());
  if (m_motions.IsBound(face))
    return true;
  constexpr double kLean = 0.01;
  for (const double share : {0.25, 0.5, 0.75})
    if (const auto side = sideAt(face, border, share))
    {
      const GeomAPI_ProjectPointOnCurve foot(side->point, now.curve, now.first, now.last);
      if (foot.NbPoints() == 0)
        continue;
      const gp_Vec way(side->point, foot.NearestPoint());
      if (std::abs(way.Dot(side->into)) > std::max(kLean * way.Magnitude(), kJoinGap))
        return false;
    }
  return true;
}

// True if an edge between two offset faces is convex in one part and concave in another. In between the faces stay tangent to each
// other, so the engine would search for seconds and find only pieces of their intersection.
bool Resurfacing::touchWithinEdge(const TopoDS_Edge& edge) const
{
  const TopoDS_Face &one = TopoDS::Face(facesOf(edge).First()), &other = TopoDS::Face(facesOf(edge).Last());
  if (!m_moving.Contains(one) || !m_moving.Contains(other))
    return false;
  constexpr int kSteps = 12;
  bool isConvex = false, isConcave = false;
  for (int i = 0; i < kSteps; ++i)
  {
    const double share = (i + 0.5) / kSteps;
    const auto here = sideAt(one, edge, share), there = sideAt(other, edge, share);
    const double bend = here && there ? here->normal.Dot(there->into) : 0;
    isConvex |= bend < -kSmoothAngle;
    isConcave |= bend > kSmoothAngle;
  }
  return isConvex && isConcave;
}

// Returns the seam of the surface that the face of an edge has now. Null if the edge is no seam.
Handle(Geom_Curve) Resurfacing::seamNow(const TopoDS_Edge& old) const
{
  const TopTools_ListOfShape& faces = facesOf(old);
  if (!faces.First().IsSame(faces.Last()) || !BRep_Tool::IsClosed(old, TopoDS::Face(faces.First())))
    return {};
  const Handle(Geom_Surface) surface = surfaceOf(faces.First());
  double u0, u1, v0, v1;
  surface->Bounds(u0, u1, v0, v1);
  return ClosedDirections(BRep_Tool::Surface(TopoDS::Face(faces.First()))).u ? surface->UIso(u0) : surface->VIso(v0);
}

// Returns the curves in which the surfaces beside an edge intersect, or the seam if the edge is one.
std::vector<Handle(Geom_Curve)> Resurfacing::surfaceIntersections(const TopoDS_Edge& old) const
{
  const TopTools_ListOfShape& faces = facesOf(old);
  Handle(Geom_Surface) one = surfaceOf(faces.First()), other = surfaceOf(faces.Last());
  if (const Handle(Geom_Curve) seam = seamNow(old); !seam.IsNull())
    return {seam};
  if (faces.Extent() != 2)
    return {};
  if (!planeOf(TopoDS::Face(faces.First())) && !planeOf(TopoDS::Face(faces.Last())))
  {
    const BRepAdaptor_Curve edge(old);
    const gp_Pnt place = edge.Value(edge.FirstParameter());
    const double reach = 4 * sizeOf(m_body);
    one = near(place, reach, one);
    other = near(place, reach, other);
  }
  GeomAPI_IntSS section;
  {
    const Alarm alarm;   // the search may never end
    section.Perform(one, other, Precision::Confusion());
  }
  std::vector<Handle(Geom_Curve)> lines;
  for (int i = 1; section.IsDone() && i <= section.NbLines(); ++i)
    lines.push_back(section.Line(i));
  return lines;
}

// Returns the intersection of the surfaces beside an edge, from one vertex to the other.
Resurfacing::Stretch Resurfacing::intersectionPart(const TopoDS_Edge& old, const Stretch& before, const gp_Pnt& from,
                                                   const gp_Pnt& to, bool closed) const
{
  const auto [middle, way] = tangentAt(*before.curve, (before.first + before.last) / 2);
  // A seam may divide the intersection into pieces with the same ends. The one nearest to the old edge is taken.
  Stretch nearest;
  double least = HUGE_VAL;
  for (Handle(Geom_Curve) curve : surfaceIntersections(old))
  {
    if (const auto part = Handle(Geom_TrimmedCurve)::DownCast(curve); !part.IsNull())
      curve = part->BasisCurve();
    const auto placeOf = [&](const gp_Pnt& point, double& place) {
      const GeomAPI_ProjectPointOnCurve foot(point, curve);
      if (foot.NbPoints() == 0 || foot.LowerDistance() > kJoinGap)
        return false;
      place = foot.LowerDistanceParameter();
      return true;
    };
    const GeomAPI_ProjectPointOnCurve beside(middle, curve);
    double first = 0, last = 0;
    const bool hasOwnEnds = closed && !curve->IsPeriodic();
    if (beside.NbPoints() == 0 || (!hasOwnEnds && !(placeOf(from, first) && placeOf(to, last))))
      continue;
    double halfway = beside.LowerDistanceParameter();
    const bool isBack =
      closed ? turningAxisOf({curve, curve->FirstParameter(), curve->LastParameter()}).Dot(turningAxisOf(before)) < 0
             : tangentAt(*curve, halfway).derivative.Dot(way) < 0;
    if (isBack)
    {
      first = curve->ReversedParameter(first);
      last = curve->ReversedParameter(last);
      halfway = curve->ReversedParameter(halfway);
      curve = curve->Reversed();
    }
    // The engine may begin a closed curve anywhere, also in the middle of the edge.
    if (const auto spline = Handle(Geom_BSplineCurve)::DownCast(curve);
        !closed && last < first && !spline.IsNull() && spline->IsClosed())
    {
      const Handle(Geom_BSplineCurve) round = Handle(Geom_BSplineCurve)::DownCast(spline->Copy());
      round->SetPeriodic();
      curve = round;
    }
    if (curve->IsPeriodic())
    {
      const double period = curve->Period();
      while (last <= first + Precision::PConfusion())
        last += period;
      if (closed)
        last = first + period;
      else if (const auto part = Handle(Geom_BSplineCurve)::DownCast(curve->Copy()); !part.IsNull())
      {
        part->Segment(first, last);   // otherwise the engine loses pieces of an edge that passes the end of the period
        curve = part;
        first = curve->FirstParameter();
        last = curve->LastParameter();
      }
    }
    else if (closed)
    {
      // The engine may begin a closed curve anywhere; it fits only if it begins at the vertex.
      first = curve->FirstParameter();
      last = curve->LastParameter();
      if (curve->Value(first).Distance(from) > kJoinGap || curve->Value(last).Distance(from) > kJoinGap)
        continue;
    }
    else if (halfway < first || halfway > last ||
             beside.LowerDistance() > std::min(middle.Distance(from), middle.Distance(to)))
      continue;   // the curve begins within the edge, and leads from one vertex to the other the wrong way round
    const double away = last > first ? curve->Value((first + last) / 2).Distance(middle) : HUGE_VAL;
    if (away < least)
    {
      nearest = {curve, first, last};
      least = away;
    }
  }
  return nearest;
}

// Traces the intersection of the surfaces beside an edge from one vertex to the other, if `intersectionPart` has not found all of
// it, or not exactly enough.
Resurfacing::Stretch Resurfacing::tracedIntersection(const TopoDS_Edge& old, const Stretch& before, const gp_Pnt& from,
                                                     const gp_Pnt& to) const
{
  const TopTools_ListOfShape& faces = facesOf(old);
  if (faces.Extent() != 2)
    return {};
  const double reach = 10 * sizeOf(old);
  const gp_Vec direction = tangentAt(*before.curve, before.first).derivative;
  const auto near = [&](const TopoDS_Shape& face, BRepAdaptor_Surface& side) {
    const Handle(Geom_Surface) surface = surfaceOf(face);
    gp_Pnt2d at = ShapeAnalysis_Surface(surface).ValueOfUV(from, Precision::Confusion());
    double u[2], v[2];
    surface->Bounds(u[0], u[1], v[0], v[1]);
    // A point on the seam has two parameters. Begin at the one from which the edge leads into the surface.
    gp_Pnt point;
    gp_Vec alongU, alongV;
    surface->D1(at.X(), at.Y(), point, alongU, alongV);
    const auto entered = [&](const double(&bounds)[2], double place, const gp_Vec& along) {
      const bool isOnSeam = std::min(place - bounds[0], bounds[1] - place) * along.Magnitude() < kJoinGap;
      return isOnSeam ? bounds[along.Dot(direction) < 0] : place;
    };
    const ClosedDirections closed(surface);
    if (closed.u && !surface->IsUPeriodic())
      at.SetX(entered(u, at.X(), alongU));
    if (closed.v && !surface->IsVPeriodic())
      at.SetY(entered(v, at.Y(), alongV));
    const auto limit = [&](double(&bounds)[2], bool isPeriodic, double middle) {
      const double way = isPeriodic ? bounds[1] - bounds[0] : reach;
      bounds[0] = isPeriodic ? middle - way : std::max(bounds[0], middle - way);
      bounds[1] = isPeriodic ? middle + way : std::min(bounds[1], middle + way);
    };
    limit(u, surface->IsUPeriodic(), at.X());
    limit(v, surface->IsVPeriodic(), at.Y());
    side.ChangeSurface().Load(surface, u[0], u[1], v[0], v[1]);
    return at;
  };
  BRepAdaptor_Surface one, other;
  const gp_Pnt2d here = near(faces.First(), one), there = near(faces.Last(), other);
  const SurfaceCrossing crossing(one, other);
  const std::optional<SurfaceCrossing::Station> start = crossing.stationAt(from, direction, here, there);
  gp_Vec along = start ? crossing.directionAt(*start) : gp_Vec();
  if (along.Magnitude() < gp::Resolution())
    return {};
  if (along.Dot(direction) < 0)
    along.Reverse();
  const std::optional<IntTools_Curve> curve = crossing.tracedFrom(*start, along, {to});
  return curve ? Stretch{curve->Curve(), curve->Curve()->FirstParameter(), curve->Curve()->LastParameter()} : Stretch();
}

bool Resurfacing::liesOnSurfacesBeside(const TopoDS_Edge& old, const Stretch& stretch, double tolerance)
{
  if (stretch.curve.IsNull())
    return false;
  for (const TopoDS_Shape& face : facesOf(old))
  {
    SurfaceGaps& gaps = gapsTo(face);
    for (double share : {0.15, 0.4, 0.65, 0.9})
    {
      const gp_Pnt point = stretch.curve->Value(stretch.first + share * (stretch.last - stretch.first));
      if (!(std::abs(gaps.to(point).distance) < tolerance))
        return false;
    }
  }
  return true;
}

void Resurfacing::rebuildFace(const TopoDS_Face& old)
{
  const Handle(Geom_Surface)* own = m_surfaces.Seek(old);
  std::vector<TopoDS_Edge> changed;
  for (const TopoDS_Shape& edge : entitiesOf(old, TopAbs_EDGE))
    if (m_rebuild.isExchanged(edge))
      changed.push_back(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)));
  if (!own && changed.empty())
    return;
  changed.erase(std::remove_if(changed.begin(), changed.end(),
                               [&](const TopoDS_Edge& edge) { return m_rebuild.edgeNow(edge).IsNull(); }),
                changed.end());

  TopLoc_Location location;
  const Handle(Geom_Surface) surface = own ? *own : BRep_Tool::Surface(old, location);
  BRep_Builder builder;
  TopoDS_Face fresh;
  builder.MakeFace(fresh, surface, location, Precision::Confusion());
  if (GeomAdaptor_Surface(surface).GetType() != GeomAbs_Plane)
    for (const TopoDS_Edge& edge : changed)
      addPcurves(edge, old, fresh);
  m_rebuild.exchangeFace(old, {m_rebuild.withLoopsOf(old, fresh)});
}

void Resurfacing::addPcurves(const TopoDS_Edge& old, const TopoDS_Face& face, const TopoDS_Face& fresh) const
{
  const TopoDS_Face plain = TopoDS::Face(face.Oriented(TopAbs_FORWARD));
  const TopoDS_Edge edge = m_rebuild.edgeNow(old);
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(fresh);
  double first = 0, last = 0;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
  const auto placeOn = [&](TopAbs_Orientation side) -> Handle(Geom2d_Curve) {
    double low = 0, high = 0;
    const Handle(Geom2d_Curve) before = BRep_Tool::CurveOnSurface(TopoDS::Edge(old.Oriented(side)), plain, low, high);
    if (curve.IsNull())
    {
      // A degenerate edge runs along u at an apex or pole. On cones and revolved curves its v has changed.
      const GeomAdaptor_Surface turned(surface);
      const bool isCone = turned.GetType() == GeomAbs_Cone;
      if (!isCone && turned.GetType() != GeomAbs_SurfaceOfRevolution)
        return before;
      gp_Pnt2d start;
      gp_Vec2d way;
      before->D1(low, start, way);
      if (isCone)
        start.SetY(-turned.Cone().RefRadius() / std::sin(turned.Cone().SemiAngle()));
      else
      {
        const gp_Pnt pole = BRep_Tool::Pnt(TopExp::FirstVertex(edge));
        const auto away = [&](double v) { return turned.Value(start.X(), v).Distance(pole); };
        const double ends[] = {turned.FirstVParameter(), turned.LastVParameter()};
        start.SetY(ends[away(ends[0]) > away(ends[1])]);
        if (turned.Value(start.X() + M_PI, start.Y()).Distance(pole) > kJoinGap)
          throw Standard_Failure("a tip would open");
      }
      return new Geom2d_Line(start.Translated(way * -low), way);
    }
    Handle(Geom2d_Curve) now = projectedPcurve(surface, curve, first, last);
    if (const auto part = Handle(Geom2d_TrimmedCurve)::DownCast(now); !part.IsNull())
      now = part->BasisCurve();
    if (now.IsNull())
      throw Standard_Failure("an edge has no place on its face");
    // Periodic surfaces have several pcurves for an edge. Take the one in the period where the old pcurve was, and for a seam at
    // the same bound.
    const gp_Pnt2d was = before->Value((low + high) / 2), is = now->Value((first + last) / 2);
    return Handle(Geom2d_Curve)::DownCast(now->Translated(periodsBetween(surface, is, was)));
  };
  BRep_Builder builder;
  const double tolerance = BRep_Tool::Tolerance(edge);
  if (BRep_Tool::IsClosed(old, plain))
    builder.UpdateEdge(edge, placeOn(TopAbs_FORWARD), placeOn(TopAbs_REVERSED), fresh, tolerance);
  else
    builder.UpdateEdge(edge, placeOn(TopAbs_FORWARD), fresh, tolerance);
  if (m_approximated.Contains(old))
  {
    builder.SameParameter(edge, false);
    const Alarm alarm;
    BRepLib::SameParameter(edge, kJoinGap);
  }
  if (!curve.IsNull())
    coverGapByTolerance(edge, fresh);
}

}   // namespace kel
