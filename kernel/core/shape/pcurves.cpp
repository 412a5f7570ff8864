#include "pcurves.h"

#include "../spans.h"
#include "../tolerances.h"
#include "shapes.h"

#include <Adaptor3d_CurveOnSurface.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepLib_ValidateEdge.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom2d_Line.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomLib.hxx>
#include <GeomProjLib.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <ShapeConstruct_ProjectCurveOnSurface.hxx>
#include <TColStd_HArray1OfReal.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// The periods of a closed surface; 0 in a direction in which it is open.
class Periods
{
public:
  explicit Periods(const Handle(Geom_Surface) & surface)
  {
    double u[2], v[2];
    surface->Bounds(u[0], u[1], v[0], v[1]);
    const ClosedDirections closed(surface);
    m_length = {closed.u ? u[1] - u[0] : 0, closed.v ? v[1] - v[0] : 0};
  }

  gp_Vec2d between(const gp_Pnt2d& from, const gp_Pnt2d& to) const
  {
    const auto whole = [](double length, double distance) {
      return length > 0 ? length * std::round(distance / length) : 0;
    };
    return {whole(m_length.X(), to.X() - from.X()), whole(m_length.Y(), to.Y() - from.Y())};
  }

private:
  gp_Vec2d m_length;
};

// Returns the straight pcurve through `start` in direction `direction`, if the curve runs there. Null otherwise.
Handle(Geom2d_Curve) straightOn(const Handle(Geom_Surface) & surface, const Handle(Geom_Curve) & curve, double first,
                                double last, const gp_Pnt2d& start, const gp_Dir2d& direction)
{
  const Handle(Geom2d_Line) line = new Geom2d_Line(start, direction);
  double u[2], v[2];
  surface->Bounds(u[0], u[1], v[0], v[1]);
  constexpr double kShares[] = {0, 0.3, 0.6, 1};
  const bool isUnder = std::all_of(std::begin(kShares), std::end(kShares), [&](double share) {
    const double parameter = first + share * (last - first);
    const gp_Pnt2d place = line->Value(parameter);
    // A sphere can also be evaluated beyond its poles, where no face may lie.
    return (surface->IsVClosed() || (place.Y() > v[0] - kRounding && place.Y() < v[1] + kRounding)) &&
           surface->Value(place.X(), place.Y()).Distance(curve->Value(parameter)) < Precision::Confusion();
  });
  return isUnder ? Handle(Geom2d_Curve)(line) : nullptr;
}

// Returns the pcurve of a curve along the seam of a closed surface. A projection would jump between both sides of the seam. Null
// for all other curves.
Handle(Geom2d_Curve)
  alongEnd(const Handle(Geom_Surface) & surface, const Handle(Geom_Curve) & curve, double first, double last)
{
  double u[2], v[2];
  surface->Bounds(u[0], u[1], v[0], v[1]);
  Handle(Geom2d_Curve) line;
  if (surface->IsUClosed())
    line = straightOn(surface, curve, first, last, {u[0], 0}, {0, 1});
  if (line.IsNull() && surface->IsVClosed())
    line = straightOn(surface, curve, first, last, {0, v[0]}, {1, 0});
  return line;
}

// Returns the pcurve of a line on a cylinder or cone, or of a circle on a surface of revolution, if this is a parameter line. Null
// otherwise. A projection would fail for lines close to the apex, and for circles, where the few points that it uses may lie half a
// turn apart. The line may also lie on the seam.
Handle(Geom2d_Curve)
  alongParameter(const Handle(Geom_Surface) & surface, const Handle(Geom_Curve) & curve, double first, double last)
{
  const GeomAbs_SurfaceType kind = GeomAdaptor_Surface(surface).GetType();
  const GeomAbs_CurveType course = GeomAdaptor_Curve(curve).GetType();
  const bool isRuling = course == GeomAbs_Line && (kind == GeomAbs_Cylinder || kind == GeomAbs_Cone);
  if (!isRuling && (course != GeomAbs_Circle || kind != GeomAbs_SurfaceOfRevolution))
    return {};
  const double middle = (first + last) / 2;
  const gp_Pnt2d place = ShapeAnalysis_Surface(surface).ValueOfUV(curve->Value(middle), Precision::Confusion());
  for (const bool isUpright : {true, false})
    for (const double beside : {0., isUpright ? place.X() : place.Y()})
      for (const double sense : {1., -1.})
        if (const Handle(Geom2d_Curve) line =
              isUpright ? straightOn(surface, curve, first, last, {beside, place.Y() - sense * middle}, {0, sense})
                        : straightOn(surface, curve, first, last, {place.X() - sense * middle, beside}, {sense, 0});
            !line.IsNull())
          return line;
  return {};
}

// Returns a smooth pcurve through the projections of some points of the curve. These are found from the middle to both ends,
// because an end may lie on the seam. Null if the curve leaves the surface.
Handle(Geom2d_Curve)
  traced(const Handle(Geom_Surface) & surface, const Handle(Geom_Curve) & curve, const std::vector<double>& parameters)
{
  const int count = int(parameters.size()), middle = (count + 1) / 2;
  const Handle(TColStd_HArray1OfReal) at =
    new TColStd_HArray1OfReal(TColStd_Array1OfReal(parameters.front(), 1, count));
  const Handle(TColgp_HArray1OfPnt2d) places = new TColgp_HArray1OfPnt2d(1, count);
  ShapeAnalysis_Surface finder(surface);
  const Periods periods(surface);
  const bool hasPoles = GeomAdaptor_Surface(surface).GetType() != GeomAbs_SurfaceOfExtrusion;
  // A point on the seam has two places: take the one next to the last place. At an apex or pole any u is right: keep the last one.
  const auto next = [&](const gp_Pnt2d& last, int i) {
    gp_Pnt2d place = finder.NextValueOfUV(last, curve->Value(at->Value(i)), Precision::Confusion());
    if (hasPoles && tangentPlaneAt(*surface, place).du.Magnitude() < Precision::Confusion())
      place.SetX(last.X());
    return place.Translated(periods.between(place, last));
  };
  places->SetValue(middle, finder.ValueOfUV(curve->Value(at->Value(middle)), Precision::Confusion()));
  for (int i = middle + 1; i <= count; ++i)
    places->SetValue(i, next(places->Value(i - 1), i));
  for (int i = middle - 1; i > 0; --i)
    places->SetValue(i, next(places->Value(i + 1), i));
  for (int i = 2; i <= count; ++i)
    if (places->Value(i).Distance(places->Value(i - 1)) <= Precision::PConfusion())
      return {};   // the curve has reached the end of the surface
  Geom2dAPI_Interpolate line(places, at, false, Precision::PConfusion());
  line.Perform();
  return line.IsDone() ? Handle(Geom2d_Curve)(line.Curve()) : nullptr;
}

// Like `traced`, with more points wherever the pcurve is inaccurate, as it is where a curve passes close to the pole of a sphere.
// Null for a curve through a pole.
Handle(Geom2d_Curve)
  tracedClosely(const Handle(Geom_Surface) & surface, const Handle(Geom_Curve) & curve, double first, double last)
{
  constexpr int kMostRounds = 14;
  constexpr size_t kMostPoints = 2000;   // the number would grow without end for a curve that misses the surface
  std::vector<double> parameters = sampleParams(GeomAdaptor_Curve(curve, first, last), 8);
  for (int round = 0; round < kMostRounds && parameters.size() < kMostPoints; ++round)
  {
    const Handle(Geom2d_Curve) line = traced(surface, curve, parameters);
    if (line.IsNull())
      return {};
    std::vector<double> finer = {first};
    for (size_t i = 1; i < parameters.size(); ++i)
    {
      const double halfway = (parameters[i - 1] + parameters[i]) / 2;
      const gp_Pnt2d place = line->Value(halfway);
      if (surface->Value(place.X(), place.Y()).Distance(curve->Value(halfway)) > Precision::Confusion() / 2)
        finer.push_back(halfway);
      finer.push_back(parameters[i]);
    }
    if (finer.size() == parameters.size())
      return line;
    parameters = std::move(finer);
  }
  return {};
}

}   // namespace

ClosedDirections::ClosedDirections(const Handle(Geom_Surface) & surface)
{
  GeomLib::IsClosed(surface, Precision::Confusion(), u, v);
}

Handle(Geom2d_Curve) pcurveOf(const TopoDS_Shape& edge, const TopoDS_Shape& face)
{
  double first = 0, last = 0;
  return BRep_Tool::CurveOnSurface(TopoDS::Edge(edge), TopoDS::Face(face.Oriented(TopAbs_FORWARD)), first, last);
}

// On closed surfaces, the engine's fast projection may jump across the seam. So its result is checked, and slower methods are tried
// if it is wrong.
Handle(Geom2d_Curve)
  projectedPcurve(const Handle(Geom_Surface) & surface, const Handle(Geom_Curve) & curve, double first, double last)
{
  // Returns the largest distance between a pcurve and the curve. Every span is checked, because the jump may happen in the last
  // one, which may be short. The pcurve may also end too early, where a closed curve has its start point in the middle of the edge.
  const auto missesBy = [&](const Handle(Geom2d_Curve) & flat) {
    if (flat.IsNull() || (!flat->IsPeriodic() && (flat->FirstParameter() > first + Precision::PConfusion() ||
                                                  flat->LastParameter() < last - Precision::PConfusion())))
      return HUGE_VAL;
    constexpr int kSamples = 8;
    return gapAlong(curve, flat, surface, eachDivided(spansOf(Geom2dAdaptor_Curve(flat, first, last)), kSamples));
  };
  for (const auto straight : {alongEnd, alongParameter})
    if (const Handle(Geom2d_Curve) line = straight(surface, curve, first, last); !line.IsNull())
      return line;
  Handle(Geom2d_Curve) best;
  double least = HUGE_VAL;
  const auto isGood = [&](const Handle(Geom2d_Curve) & line, double enough) {
    if (const double miss = missesBy(line); miss < least || best.IsNull())
    {
      best = line;
      least = miss;
    }
    return least < enough;
  };
  // On extruded and revolved surfaces, the engine's fast projection may take minutes, so the curve is traced instead. If it does
  // not lie closely on the surface, more points do not help. So the finest steps are only tried if the error is already small.
  constexpr double kNearMiss = 10 * kJoinGap;
  const GeomAbs_SurfaceType kind = GeomAdaptor_Surface(surface).GetType();
  if (kind != GeomAbs_SurfaceOfExtrusion && kind != GeomAbs_SurfaceOfRevolution)
  {
    if (!isGood(GeomProjLib::Curve2d(curve, first, last, surface), Precision::Confusion()) && kind <= GeomAbs_Torus)
      isGood(tracedClosely(surface, curve, first, last), kJoinGap);
  }
  else
    for (int steps = 2; steps <= 32 || (steps <= 128 && least > kJoinGap && least < kNearMiss); steps *= 4)
      if (const double before = least;
          isGood(traced(surface, curve, sampleParams(GeomAdaptor_Curve(curve, first, last), steps)),
                 Precision::Confusion()) ||
          (least < kJoinGap && least > before / 2))
        break;
  if (least < kJoinGap)
    return best;
  ShapeConstruct_ProjectCurveOnSurface careful;
  careful.Init(surface, Precision::Confusion());
  Handle(Geom_Curve) own = curve;
  Handle(Geom2d_Curve) slow;
  if (careful.Perform(own, first, last, slow))
    isGood(slow, kJoinGap);
  return best;
}

Handle(Geom_Curve)
  curveInSpace(const Handle(Geom2d_Curve) & flat, double first, double last, const Handle(Geom_Surface) & surface)
{
  Adaptor3d_CurveOnSurface line(new Geom2dAdaptor_Curve(flat, first, last), new GeomAdaptor_Surface(surface));
  Handle(Geom_Curve) curve;
  double most = 0, mean = 0;
  GeomLib::BuildCurve3d(Precision::Confusion(), line, first, last, curve, most, mean);
  return curve;
}

gp_Vec2d periodsBetween(const Handle(Geom_Surface) & surface, const gp_Pnt2d& from, const gp_Pnt2d& to)
{
  return Periods(surface).between(from, to);
}

double gapAlong(const Handle(Geom_Curve) & curve, const Handle(Geom2d_Curve) & pcurve,
                const Handle(Geom_Surface) & surface, const std::vector<double>& parameters)
{
  double most = 0;
  for (const double at : parameters)
  {
    const gp_Pnt2d place = pcurve->Value(at);
    most = std::max(most, surface->Value(place.X(), place.Y()).Distance(curve->Value(at)));
  }
  return most;
}

TopoDS_Edge makeDegenerateEdge(const TopoDS_Face& ground, const TopoDS_Vertex& corner, double v, double first,
                               double last)
{
  const BRep_Builder builder;
  TopoDS_Edge edge;
  builder.MakeEdge(edge);
  builder.UpdateEdge(edge, new Geom2d_Line({0, v}, gp::DX2d()), ground, Precision::Confusion());
  builder.Add(edge, corner.Oriented(TopAbs_FORWARD));
  builder.Add(edge, corner.Oriented(TopAbs_REVERSED));
  builder.Range(edge, first, last);
  builder.Degenerated(edge, true);
  return edge;
}

TopoDS_Edge makeSeam(const TopoDS_Face& ground, bool isAlongU, double begin, const SeamEnd& start, const SeamEnd& end)
{
  constexpr int kSamples = 32;
  constexpr double kMargin = 2;
  const BRep_Builder builder;
  const Handle(Geom_Surface)& surface = BRep_Tool::Surface(ground);
  double low[2], high[2];
  surface->Bounds(low[0], high[0], low[1], high[1]);
  const auto placeAt = [&](double across, double along) {
    return isAlongU ? gp_Pnt2d(along, across) : gp_Pnt2d(across, along);
  };
  const Handle(Geom_Curve) curve = isAlongU ? surface->VIso(begin) : surface->UIso(begin);
  const gp_Dir2d direction = isAlongU ? gp::DX2d() : gp::DY2d();
  const Handle(Geom2d_Curve) here = new Geom2d_Line(placeAt(begin, 0), direction),
                             around = new Geom2d_Line(placeAt(begin + high[isAlongU] - low[isAlongU], 0), direction);
  // The engine only approximates the parameter lines of offset surfaces.
  const double miss = gapAlong(curve, here, surface, eachDivided({start.place, end.place}, kSamples)),
               tolerance = std::max(kMargin * miss, Precision::Confusion());
  TopoDS_Edge seam;
  builder.MakeEdge(seam, curve, tolerance);
  // The seam has the face to its left where it is used forward.
  builder.UpdateEdge(seam, isAlongU ? here : around, isAlongU ? around : here, ground, tolerance);
  builder.Add(seam, start.corner.Oriented(TopAbs_FORWARD));
  builder.Add(seam, end.corner.Oriented(TopAbs_REVERSED));
  builder.Range(seam, start.place, end.place);
  return seam;
}

void coverGapByTolerance(const TopoDS_Edge& edge, const TopoDS_Face& face)
{
  double first = 0, last = 0;
  const Handle(Geom2d_Curve) flat = BRep_Tool::CurveOnSurface(edge, face, first, last);
  BRepLib_ValidateEdge gap(new BRepAdaptor_Curve(edge),
                           new Adaptor3d_CurveOnSurface(new Geom2dAdaptor_Curve(flat, first, last),
                                                        new GeomAdaptor_Surface(BRep_Tool::Surface(face))),
                           true);
  gap.Process();
  double tolerance = BRep_Tool::Tolerance(edge);
  gap.UpdateTolerance(tolerance);
  if (tolerance < kJoinGap)
    BRep_Builder().UpdateEdge(edge, tolerance);
}

void improvePcurve(const TopoDS_Edge& edge, const TopoDS_Face& face)
{
  constexpr int kSamples = 16;
  double first = 0, last = 0;
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  const Handle(Geom2d_Curve) before = BRep_Tool::CurveOnSurface(edge, face, first, last);
  const double middle = (first + last) / 2;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
  if (curve.IsNull() || GeomAdaptor_Surface(surface).GetType() == GeomAbs_Plane ||
      gapAlong(curve, before, surface, eachDivided({first, last}, kSamples)) <= kSamePlace + BRep_Tool::Tolerance(edge))
    return;
  const Handle(Geom2d_Curve) line = projectedPcurve(surface, curve, first, last);
  if (line.IsNull())
    return;
  const gp_Vec2d periods = periodsBetween(surface, line->Value(middle), before->Value(middle));
  BRep_Builder().UpdateEdge(edge, Handle(Geom2d_Curve)::DownCast(line->Translated(periods)), face,
                            BRep_Tool::Tolerance(edge));
}

// True if the edge has a pcurve on the plane that lies far from the edge itself.
static bool isStray(const TopoDS_Edge& edge, const TopoDS_Face& face, const gp_Pln& plane)
{
  double first = 0, last = 0, from = 0, to = 0;
  bool isKept = false;
  const Handle(Geom2d_Curve) there = BRep_Tool::CurveOnSurface(edge, face, first, last, &isKept);
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, from, to);
  if (!isKept || there.IsNull() || curve.IsNull())
    return false;
  constexpr double kFar = 100;   // times the edge's tolerance
  const auto isOff = [&](double onPlane, double own) {
    const gp_Pnt2d place = there->Value(onPlane);
    return ElSLib::Value(place.X(), place.Y(), plane).Distance(curve->Value(own)) > kFar * BRep_Tool::Tolerance(edge);
  };
  return isOff(first, from) || isOff(last, to);
}

void dropStrayPcurves(const TopoDS_Shape& made, const TopoDS_Shape& before)
{
  const TopTools_MapOfShape old = mapOf(entitiesOf(before, TopAbs_EDGE));
  for (const TopoDS_Shape& shape : entitiesOf(made, TopAbs_FACE))
  {
    const TopoDS_Face face = TopoDS::Face(shape);
    const BRepAdaptor_Surface surface(face, false);
    if (surface.GetType() != GeomAbs_Plane)
      continue;
    for (TopExp_Explorer item(face, TopAbs_EDGE); item.More(); item.Next())
      if (const TopoDS_Edge edge = TopoDS::Edge(item.Current());
          !old.Contains(edge) && isStray(edge, face, surface.Plane()))
        BRep_Builder().UpdateEdge(edge, Handle(Geom2d_Curve)(), face, BRep_Tool::Tolerance(edge));
  }
}

}   // namespace kel
