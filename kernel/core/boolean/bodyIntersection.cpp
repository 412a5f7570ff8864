#include "bodyIntersection.h"

#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../tolerances.h"
#include "alarm.h"
#include "budget.h"
#include "farFeatures.h"
#include "grazes.h"
#include "implicitCrossing.h"
#include "implicitSurface.h"
#include "planar.h"
#include "planeSides.h"
#include "spans.h"
#include "surfaceCrossing.h"

#include <BOPDS_DS.hxx>
#include <BOPDS_Iterator.hxx>
#include <BOPDS_Tools.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <GeomAPI.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <IntTools_Context.hxx>
#include <IntTools_Tools.hxx>
#include <NCollection_IncAllocator.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>
#include <gp.hxx>

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

namespace kel {

namespace {

// Returns how curved a surface is: 0 for planes, 1 for cylinders and cones, 2 for all others. Two faces can only have a closed
// curve in common inside both if the sum is at least 2.
int curvatureClass(const BRepAdaptor_Surface& surface)
{
  return surface.GetType() == GeomAbs_Plane ? 0 : surface.GetType() <= GeomAbs_Cone ? 1 : 2;
}

std::optional<gp_Pnt2d> footOf(const gp_Pnt& point, GeomAPI_ProjectPointOnSurf& surface)
{
  surface.Perform(point);
  if (!surface.IsDone() || surface.NbPoints() == 0)
    return {};
  double u = 0, v = 0;
  surface.LowerDistanceParameters(u, v);
  return gp_Pnt2d(u, v);
}

// Returns the parameters of a point; if it lies on a seam, those on both sides.
std::vector<gp_Pnt2d> onBothSides(const gp_Pnt2d& place, const BRepAdaptor_Surface& surface)
{
  std::vector<gp_Pnt2d> places = {place};
  const auto add = [&](bool isClosed, int along, double first, double last) {
    if (!isClosed)
      return;
    for (size_t i = places.size(); i-- > 0;)
      for (const auto& [from, to] : {std::pair(first, last), std::pair(last, first)})
        if (std::abs(places[i].Coord(along) - from) < kMeetingShare * (last - first))
        {
          gp_Pnt2d other = places[i];
          other.SetCoord(along, other.Coord(along) + to - from);
          places.push_back(other);
        }
  };
  add(surface.IsUClosed(), 1, surface.FirstUParameter(), surface.LastUParameter());
  add(surface.IsVClosed(), 2, surface.FirstVParameter(), surface.LastVParameter());
  return places;
}

std::vector<gp_Pnt> placesOf(const std::vector<TopoDS_Vertex>& vertices)
{
  std::vector<gp_Pnt> places;
  for (const TopoDS_Vertex& vertex : vertices)
    places.push_back(BRep_Tool::Pnt(vertex));
  return places;
}

// Returns how far a face is from another one if most of it is nearly parallel and nearer than `distance`, otherwise nothing. Spline
// surfaces are only compared at equal parameters, which is enough for copies.
std::optional<double> gapBeside(const BRepAdaptor_Surface& face, const BRepAdaptor_Surface& other, double distance)
{
  constexpr int kSteps = 4;
  constexpr double kMostAngle = 0.02;
  const std::optional<ImplicitSurface> form = ImplicitSurface::of(face), otherForm = ImplicitSurface::of(other);
  if (form.has_value() != otherForm.has_value())
    return {};
  int all = 0, near = 0;
  double widest = 0;
  for (const double u : eachDivided({face.FirstUParameter(), face.LastUParameter()}, kSteps))
    for (const double v : eachDivided({face.FirstVParameter(), face.LastVParameter()}, kSteps))
    {
      double gap = 0, sine = 0;
      if (form)
      {
        const gp_XYZ place = form->pointAt({u, v});
        const ImplicitSurface::SignedDistance there = otherForm->distanceTo(place);
        gap = std::abs(there.value);
        sine = form->distanceTo(place).normal.Crossed(there.normal).Modulus();
      }
      else
        gap = face.Value(u, v).Distance(other.Value(u, v));
      ++all;
      if (gap < distance && sine < kMostAngle)
      {
        ++near;
        widest = std::max(widest, gap);
      }
    }
  return 2 * near > all ? std::optional(widest) : std::nullopt;
}

// True if a face is about as far from another one everywhere, like a pin in a wider hole, so that they cannot cross. False for spline
// surfaces.
bool keepsItsDistance(const BRepAdaptor_Surface& face, const BRepAdaptor_Surface& other)
{
  constexpr int kSteps = 4;
  const std::optional<ImplicitSurface> form = ImplicitSurface::of(face), otherForm = ImplicitSurface::of(other);
  if (!form || !otherForm)
    return false;
  double least = INFINITY, most = -INFINITY;   // negative on the inner side
  for (const double u : eachDivided({face.FirstUParameter(), face.LastUParameter()}, kSteps))
    for (const double v : eachDivided({face.FirstVParameter(), face.LastVParameter()}, kSteps))
    {
      const double gap = otherForm->distanceTo(form->pointAt({u, v})).value;
      least = std::min(least, gap);
      most = std::max(most, gap);
    }
  return least > most / 2 || most < least / 2;
}

// Puts a curve into the data of the engine. False if the curve has no length.
bool set(BOPDS_Curve& place, const IntTools_Curve& curve)
{
  Bnd_Box box;
  if (!IntTools_Tools::CheckCurve(curve, box))
    return false;
  place.SetCurve(curve);
  place.SetTolerance(curve.Tolerance());
  box.Enlarge(curve.Tolerance());
  place.SetBox(box);
  return true;
}

void setAll(BOPDS_InterfFF& meeting, const std::vector<IntTools_Curve>& curves)
{
  meeting.ChangeCurves().Clear();
  // The increment is 0 if the engine has found no curve.
  meeting.ChangeCurves().SetIncrement(std::max(1, int(curves.size())));
  for (const IntTools_Curve& curve : curves)
    if (BOPDS_Curve added; set(added, curve))
      meeting.ChangeCurves().Append(added);
}

gp_Pnt middleOf(const IntTools_Curve& curve)
{
  return curve.Curve()->Value((curve.Curve()->FirstParameter() + curve.Curve()->LastParameter()) / 2);
}

// True for a tiny closed curve within which the surfaces overlap so little that they count as touching.
bool isSpeck(const IntTools_Curve& curve, const BRepAdaptor_Surface& one, const BRepAdaptor_Surface& other)
{
  const gp_Pnt start = curve.Curve()->Value(curve.Curve()->FirstParameter()), opposite = middleOf(curve);
  if (!(start.Distance(curve.Curve()->Value(curve.Curve()->LastParameter())) < Precision::Confusion()))
    return false;
  const gp_XYZ middle = (start.XYZ() + opposite.XYZ()) / 2;
  const std::optional<ImplicitSurface> form = ImplicitSurface::of(one), otherForm = ImplicitSurface::of(other);
  return form && otherForm &&
         std::abs(form->distanceTo(middle).value) + std::abs(otherForm->distanceTo(middle).value) < kTouchDistance;
}

// Returns an isoparametric curve of a torus or a surface of revolution, with its pcurves there and on the plane.
IntTools_Curve lineOf(const Handle(Geom_Curve) & line, const Handle(Geom2d_Curve) & onRing, const gp_Pln& plane,
                      bool isRingFirst)
{
  const Handle(Geom2d_Curve) onPlane = GeomAPI::To2d(line, plane);
  return {line, isRingFirst ? onRing : onPlane, isRingFirst ? onPlane : onRing, Precision::Confusion(),
          Precision::Confusion()};
}

// Returns the circle along which a torus touches a plane, from seam to seam. Empty if the torus does not reach the plane or crosses
// it.
std::vector<IntTools_Curve> circleUnder(const BRepAdaptor_Surface& ring, const gp_Pln& plane, bool isRingFirst)
{
  const gp_Torus torus = ring.Torus();
  const double side = gp_Vec(torus.Location(), plane.Location()).Dot(torus.Axis().Direction()) > 0 ? 1 : -1,
               low = ring.FirstVParameter(), v = ElCLib::InPeriod(side * M_PI_2, low, low + 2 * M_PI),
               first = ring.FirstUParameter(), last = ring.LastUParameter();
  for (const double u : {0., M_PI_2, M_PI})
    if (!(plane.Distance(ring.Value(u, v)) < kTouchDistance))
      return {};
  return {lineOf(new Geom_TrimmedCurve(BRep_Tool::Surface(ring.Face())->VIso(v), first, last),
                 new Geom2d_TrimmedCurve(new Geom2d_Line({0, v}, gp::DX2d()), first, last), plane, isRingFirst)};
}

// Returns the profiles in which a plane through the axis cuts a surface of revolution with a closed profile, each in two halves. A
// profile on the seam is left out: it is an edge of the face, and the engine finds it.
std::vector<IntTools_Curve> outlinesIn(const gp_Pln& plane, const BRepAdaptor_Surface& ring, bool isRingFirst)
{
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(ring.Face());
  const gp_Ax1 axis = ring.AxeOfRevolution();
  if (!surface->IsVClosed() || !plane.Axis().IsNormal(axis, Precision::Angular()) ||
      plane.Distance(axis.Location()) > Precision::Confusion())
    return {};
  const double first = ring.FirstUParameter(), last = ring.LastUParameter(), low = ring.FirstVParameter(),
               high = ring.LastVParameter(), middle = (low + high) / 2;
  const gp_Vec along(axis.Direction()), across(plane.Axis().Direction()),
    out(axis.Location(), surface->Value(0, middle));
  const double toPlane = (out - along * out.Dot(along)).AngleWithRef(along.Crossed(across), along);
  std::vector<IntTools_Curve> outlines;
  for (const double turn : {0., M_PI})
  {
    const double u = ElCLib::InPeriod(toPlane + turn, first, first + 2 * M_PI);
    if (u < first + Precision::Angular() || u > last - Precision::Angular())
      continue;
    for (const auto& [from, to] : {std::pair(low, middle), std::pair(middle, high)})
      outlines.push_back(lineOf(new Geom_TrimmedCurve(surface->UIso(u), from, to),
                                new Geom2d_TrimmedCurve(new Geom2d_Line({u, 0}, gp::DY2d()), from, to), plane,
                                isRingFirst));
  }
  return outlines;
}

std::vector<gp_Pnt> polesOf(std::initializer_list<const BRepAdaptor_Surface*> surfaces)
{
  std::vector<gp_Pnt> poles;
  for (const BRepAdaptor_Surface* surface : surfaces)
    if (surface->GetType() == GeomAbs_Sphere)
      for (const double latitude : {-M_PI_2, M_PI_2})
        poles.push_back(surface->Value(0, latitude));
  return poles;
}

// True if a face extends across the seam of its sphere. The engine keeps pcurves within the first period, so they miss the part of
// the face beyond it.
bool passesSeam(const BRepAdaptor_Surface& surface)
{
  return surface.GetType() == GeomAbs_Sphere &&
         (surface.FirstUParameter() < -kSamePlace || surface.LastUParameter() > 2 * M_PI + kSamePlace);
}

// Returns a part of a circle, divided at the poles through which it runs. Empty for other curves, and with `mayStay` for curves
// whose pcurves are good already.
std::vector<Handle(Geom_Curve)> arcsBetween(const std::vector<gp_Pnt>& poles, const IntTools_Curve& curve, bool mayStay)
{
  if (curve.Type() != GeomAbs_Circle)
    return {};
  const gp_Circ circle = GeomAdaptor_Curve(curve.Curve()).Circle();
  const double first = curve.Curve()->FirstParameter(), last = curve.Curve()->LastParameter(),
               angle = Precision::Confusion() / circle.Radius();
  std::vector<double> ends;
  for (const gp_Pnt& pole : poles)
    if (const double at = ElCLib::InPeriod(ElCLib::Parameter(circle, pole), first, first + 2 * M_PI);
        circle.Distance(pole) < Precision::Confusion() && at > first + angle && at < last - angle)
      ends.push_back(at);
  if (mayStay && ends.empty() && curve.Tolerance() <= kSamePlace)
    return {};
  std::sort(ends.begin(), ends.end());
  // A whole circle through one pole stays whole, and begins there.
  const bool beginsAnew = last - first > 2 * M_PI - Precision::PConfusion() && ends.size() == 1 &&
                          std::none_of(poles.begin(), poles.end(), [&](const gp_Pnt& pole) {
                            return pole.Distance(curve.Curve()->Value(first)) < Precision::Confusion();
                          });
  if (beginsAnew)
    return {new Geom_TrimmedCurve(new Geom_Circle(circle.Rotated(circle.Axis(), ends[0])), 0, 2 * M_PI)};
  ends.insert(ends.begin(), first);
  ends.push_back(last);
  std::vector<Handle(Geom_Curve)> arcs;
  for (size_t i = 1; i < ends.size(); ++i)
    arcs.push_back(new Geom_TrimmedCurve(new Geom_Circle(circle), ends[i - 1], ends[i]));
  return arcs;
}

// True if a curve leaves the vertex in direction `way`. Curves that the engine has by formula are always complete.
bool leadsTo(const gp_Vec& way, const IntTools_Curve& curve, const gp_Pnt& corner)
{
  if (curve.Type() != GeomAbs_BSplineCurve)
    return true;
  const auto [start, fromStart] = tangentAt(*curve.Curve(), curve.Curve()->FirstParameter());
  const auto [end, toEnd] = tangentAt(*curve.Curve(), curve.Curve()->LastParameter());
  const bool starts = start.Distance(corner) < kJoinGap, ends = end.Distance(corner) < kJoinGap;
  return (!starts && !ends) || (starts && fromStart.Dot(way) > 0) || (ends && toEnd.Dot(way) < 0);
}

// Returns the distance between a curve and an edge that runs beside it over its whole length; nothing if it does not.
std::optional<double> gapBeside(const TopoDS_Edge& edge, const Geom_Curve& curve, IntTools_Context& context)
{
  constexpr double kBetweenShares = 2;   // allows for larger distances between the sampled points
  const double first = curve.FirstParameter(), last = curve.LastParameter();
  double farthest = 0;
  for (const double share : {0.5, 0.0, 1.0, 0.3, 0.7, 0.15, 0.85})
  {
    double at = 0, distance = 0;
    if (context.ComputePE(curve.Value(first + share * (last - first)), kJoinGap, edge, at, distance) != 0)
      return {};
    farthest = std::max(farthest, distance);
  }
  return kBetweenShares * farthest;
}

// Returns the free-form faces of two bodies that lie on different sides of a plane in which both have faces. Such a face meets the
// other body only in its borders. These edges are known, but the engine would search long for further curves.
TopTools_MapOfShape formsBesidePlane(const std::vector<TopoDS_Shape>& bodies)
{
  TopTools_MapOfShape forms;
  if (bodies.size() != 2)
    return forms;
  for (const TopoDS_Shape& body : bodies)
    for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
      if (BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() > GeomAbs_Torus && !planeOf(TopoDS::Face(face)))
        forms.Add(face);
  if (forms.IsEmpty())
    return forms;
  const auto cornersOf = [](const TopoDS_Shape& body) {
    std::vector<gp_XYZ> corners;
    for (const TopoDS_Shape& corner : entitiesOf(body, TopAbs_VERTEX))
      corners.push_back(BRep_Tool::Pnt(TopoDS::Vertex(corner)).XYZ());
    return corners;
  };
  const std::vector<gp_XYZ> corners = cornersOf(bodies[0]), others = cornersOf(bodies[1]);
  for (const TopoDS_Shape& face : entitiesOf(bodies[0], TopAbs_FACE))
  {
    const std::optional<gp_Pln> end = planeOf(TopoDS::Face(face));   // its axis leads out of the body
    const auto isBefore = [&](const gp_XYZ& place, double least) {
      return end->Axis().Direction().XYZ().Dot(place - end->Location().XYZ()) > least;
    };
    if (!end || std::any_of(corners.begin(), corners.end(), [&](const auto& at) { return isBefore(at, kSamePlace); }) ||
        !std::all_of(others.begin(), others.end(), [&](const auto& at) { return isBefore(at, -kSamePlace); }))
      continue;
    // Few faces get this far, and the first one decides.
    const std::vector<TopoDS_Shape> beyond = entitiesOf(bodies[1], TopAbs_FACE);
    const bool doBorder = sideOf(bodies[0], *end) == PlaneSide::back && sideOf(bodies[1], *end) == PlaneSide::front &&
                          std::any_of(beyond.begin(), beyond.end(),
                                      [&](const TopoDS_Shape& other) { return orientationIn(*end, other) < 0; });
    return doBorder ? forms : TopTools_MapOfShape();
  }
  return {};
}

// Returns the engine's list of pairs that it is going to intersect.
BOPDS_VectorOfPair& pairsOf(BOPDS_Iterator& all, TopAbs_ShapeEnum one, TopAbs_ShapeEnum other)
{
  struct Pairs : BOPDS_Iterator
  {
    static BOPDS_VectorOfPair& at(BOPDS_Iterator& all, int kinds) { return (all.*(&Pairs::myLists))(kinds); }
  };
  return Pairs::at(all, BOPDS_Tools::TypeToInteger(one, other));
}

void setAll(BOPDS_VectorOfPair& pairs, const std::vector<BOPDS_Pair>& left)
{
  pairs.Clear();
  for (const BOPDS_Pair& pair : left)
    pairs.Append(pair);
}

bool isPastFirstTurn(const TopoDS_Edge& edge)
{
  const BRepAdaptor_Curve curve(edge);
  return curve.GetType() == GeomAbs_Ellipse && curve.LastParameter() > 2 * M_PI;
}

}   // namespace

// The engine allocates many small parts. This allocator takes the memory for them in large blocks.
BodyIntersection::BodyIntersection(const std::vector<TopoDS_Shape>& bodies, const Message_ProgressRange& progress,
                                   bool addsTorusCircles, double tolerance)
  : BOPAlgo_PaveFiller(new NCollection_IncAllocator), m_bordering(formsBesidePlane(bodies)),
    m_addsTorusCircles(addsTorusCircles)
{
  std::vector<TopoDS_Shape> all = bodies;
  for (const TopoDS_Shape& place : verticesAtGrazes(bodies))
    all.push_back(place);
  SetArguments(listOf(all));
  SetNonDestructive(true);
  SetFuzzyValue(tolerance);
  // A pair of faces may keep the engine busy forever, without a check for cancellation.
  const Alarm alarm(countSpans(compoundOf(bodies)));
  Perform(progress);
  if (!HasErrors())
    shiftToCommonPeriod(*myDS);
}

Outcome makeFromIntersection(const std::vector<TopoDS_Shape>& bodies, const Message_ProgressRange& progress,
                             const std::function<Outcome(const BodyIntersection&)>& make, double tolerance)
{
  const BodyIntersection intersection(bodies, progress, true, tolerance);
  Outcome made = make(intersection);
  if (made.status == Velt::Ok || !intersection.hasTorusCircle())
    return made;
  const BodyIntersection without(bodies, progress, false, tolerance);
  return make(without);
}

double gapToCopy(const TopoDS_Shape& body, const TopoDS_Shape& other, double distance)
{
  double widest = 0;
  size_t near = 0;
  const std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
  for (const TopoDS_Shape& face : faces)
  {
    std::optional<double> gap;
    for (const TopoDS_Shape& beside : entitiesOf(partNear(boxOf(face), other), TopAbs_FACE))
      gap = std::max(
        gap, gapBeside(BRepAdaptor_Surface(TopoDS::Face(face)), BRepAdaptor_Surface(TopoDS::Face(beside)), distance));
    near += gap.has_value();
    widest = std::max(widest, gap.value_or(0));
  }
  return 2 * near > faces.size() && widest > Precision::Confusion() ? widest : 0;
}

void buildResult(BOPAlgo_Builder& engine, const BOPAlgo_PaveFiller& intersection)
{
  const Alarm alarm(countSpans(compoundOf({intersection.Arguments().begin(), intersection.Arguments().end()})));
  engine.PerformWithFiller(intersection);
}

BodySplitter::BodySplitter(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& tools,
                           const BOPAlgo_PaveFiller& intersection)
{
  SetArguments(listOf({body}));
  SetTools(listOf(tools));
  buildResult(*this, intersection);
}

std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> BodyIntersection::pairsMissingCurves(bool orSearched) const
{
  constexpr int kLeastCurvature = 2;
  std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> pairs;
  for (const BOPDS_InterfFF& meeting : myDS->InterfFF())
  {
    int first = 0, second = 0;
    meeting.Indices(first, second);
    const TopoDS_Shape &one = myDS->Shape(first), &other = myDS->Shape(second);
    const BRepAdaptor_Surface &ground = myContext->SurfaceAdaptor(TopoDS::Face(one)),
                              &wall = myContext->SurfaceAdaptor(TopoDS::Face(other));
    const bool isSearched = ground.GetType() > GeomAbs_Torus || wall.GetType() > GeomAbs_Torus;
    if ((meeting.Curves().IsEmpty() || (orSearched && isSearched)) && !meeting.TangentFaces() &&
        curvatureClass(ground) + curvatureClass(wall) >= kLeastCurvature)
      pairs.emplace_back(one, other);
  }
  return pairs;
}

TopTools_MapOfShape BodyIntersection::facesMissingCurves() const
{
  TopTools_MapOfShape faces;
  for (const auto& [one, other] : pairsMissingCurves(true))
  {
    faces.Add(one);
    faces.Add(other);
  }
  return faces;
}

TopTools_MapOfShape BodyIntersection::facesBesideOthers(double distance) const
{
  TopTools_MapOfShape faces;
  for (const BOPDS_InterfFF& meeting : myDS->InterfFF())
  {
    int first = 0, second = 0;
    meeting.Indices(first, second);
    const TopoDS_Face &one = TopoDS::Face(myDS->Shape(first)), &other = TopoDS::Face(myDS->Shape(second));
    const BRepAdaptor_Surface &ground = myContext->SurfaceAdaptor(one), &wall = myContext->SurfaceAdaptor(other);
    if (std::max(gapBeside(ground, wall, distance), gapBeside(wall, ground, distance)) > Precision::Confusion() &&
        !keepsItsDistance(ground, wall))
    {
      faces.Add(one);
      faces.Add(other);
    }
  }
  return faces;
}

bool BodyIntersection::hasAllCurves() const
{
  if (HasErrors())
    return false;
  const auto pairs = pairsMissingCurves(false);
  return std::none_of(pairs.begin(), pairs.end(), [](const auto& pair) {
    return crossEachOther(pair.first, pair.second, true) && !crossesItself(pair.first) && !crossesItself(pair.second);
  });
}

bool BodyIntersection::meetOnlyInBorders(const BOPDS_Pair& pair) const
{
  int one = 0, other = 0;
  pair.Indices(one, other);
  return m_bordering.Contains(myDS->Shape(one)) || m_bordering.Contains(myDS->Shape(other));
}

// The engine finds where an edge passes through a face, and then searches for this point on the edge again to divide it there. On
// an ellipse whose range extends beyond the first period it fails at the ends of the axes, so the edge is divided here.
void BodyIntersection::PerformEF(const Message_ProgressRange& progress)
{
  BOPDS_VectorOfPair& pairs = pairsOf(*myIterator, TopAbs_EDGE, TopAbs_FACE);
  std::vector<BOPDS_Pair> searched;
  std::copy_if(pairs.begin(), pairs.end(), std::back_inserter(searched),
               [&](const BOPDS_Pair& pair) { return !meetOnlyInBorders(pair); });
  setAll(pairs, searched);
  BOPAlgo_PaveFiller::PerformEF(progress);
  TColStd_MapOfInteger undivided;
  for (const BOPDS_InterfEF& meeting : myDS->InterfEF())
  {
    int edge = 0, face = 0, corner = 0;
    meeting.Indices(edge, face);
    if (!meeting.HasIndexNew(corner) || !isPastFirstTurn(TopoDS::Edge(myDS->Shape(edge))))
      continue;
    myDS->HasShapeSD(corner, corner);
    double from = 0, to = 0;
    meeting.CommonPart().Range1(from, to);
    BOPDS_Pave pave;
    pave.SetIndex(corner);
    pave.SetParameter((from + to) / 2);
    for (const Handle(BOPDS_PaveBlock) & part : myDS->ChangePaveBlocks(edge))
      if (part->Range(from, to); part->Pave1().Index() != corner && part->Pave2().Index() != corner &&
                                 from < pave.Parameter() && pave.Parameter() < to)
      {
        part->AppendExtPave(pave);
        undivided.Add(edge);
      }
  }
  if (!undivided.IsEmpty())
    SplitPaveBlocks(undivided, false);
}

void BodyIntersection::PerformFF(const Message_ProgressRange& progress)
{
  traceCurvesByFormula();
  const int followed = myDS->InterfFF().Length();
  BOPAlgo_PaveFiller::PerformFF(progress);
  // The search between free-form surfaces does not count its steps for the budget. It takes longer the more spans the surfaces
  // have.
  constexpr double kStepsPerSpan = 200;
  const auto countSearch = [](const BRepAdaptor_Surface& surface) {
    const size_t spans = spansOf(surface, true).size() + spansOf(surface, false).size() - 2;
    Budget::ofOperation().spend(kStepsPerSpan * double(spans));
  };
  for (int i = followed; i < myDS->InterfFF().Length(); ++i)
  {
    BOPDS_InterfFF& meeting = myDS->InterfFF()(i);
    int first = 0, second = 0;
    meeting.Indices(first, second);
    const TopoDS_Face &one = TopoDS::Face(myDS->Shape(first)), &other = TopoDS::Face(myDS->Shape(second));
    if (meeting.TangentFaces())
      continue;
    const BRepAdaptor_Surface &ground = myContext->SurfaceAdaptor(one), &wall = myContext->SurfaceAdaptor(other);
    if (ground.GetType() == GeomAbs_Plane && wall.GetType() == GeomAbs_Plane)
      continue;
    if (std::max(ground.GetType(), wall.GetType()) > GeomAbs_Torus)
    {
      countSearch(ground);
      countSearch(wall);
    }
    if (replaceTorusCurves(meeting, ground, wall))
      continue;
    removeTinyCurves(meeting, ground, wall);
    const SurfaceCrossing crossing(ground, wall);
    refineCurves(meeting, crossing);
    joinCurvePieces(meeting, crossing);
    replaceSphereCurves(meeting, ground, wall, crossing);
    addLostCurves(meeting, crossing, one, other);
    increaseTolerancesAlongBorders(meeting, one, other);
  }
}

// Traces the curves of pairs of faces between which the engine would have to search. Pairs for which this fails are left to the
// engine: they may only touch, or a curve could not be traced.
void BodyIntersection::traceCurvesByFormula()
{
  const auto surfaceOf = [&](int face) -> const BRepAdaptor_Surface& {
    return myContext->SurfaceAdaptor(TopoDS::Face(myDS->Shape(face)));
  };
  BOPDS_VectorOfPair& pairs = pairsOf(*myIterator, TopAbs_FACE, TopAbs_FACE);
  std::vector<BOPDS_Pair> searched, left;
  TColStd_MapOfInteger faces;
  for (const BOPDS_Pair& pair : pairs)
  {
    int first = 0, second = 0;
    pair.Indices(first, second);
    const bool isKnown = meetOnlyInBorders(pair),
               isSearched = !isKnown && !meetInConics(surfaceOf(first), surfaceOf(second));
    if (!isKnown)
      (isSearched ? searched : left).push_back(pair);
    for (const int face : {first, second})
      if ((isKnown || isSearched) && faces.Add(face))
        myDS->ChangeFaceInfo(face);   // creates the entry
  }
  if (faces.IsEmpty())
    return;
  myDS->UpdateFaceInfoOn(faces);
  myDS->UpdateFaceInfoIn(faces);
  BOPDS_VectorOfInterfFF& intersection = myDS->InterfFF();
  intersection.SetIncrement(pairs.Length());
  for (const BOPDS_Pair& pair : searched)
  {
    int first = 0, second = 0;
    pair.Indices(first, second);
    BOPDS_InterfFF meeting;
    meeting.SetIndices(first, second);
    const std::optional<std::vector<IntTools_Curve>> curves =
      intersectionCurves(surfaceOf(first), surfaceOf(second), placesOf(commonCorners(meeting)));
    if (!curves || curves->empty())
    {
      left.push_back(pair);
      continue;
    }
    myDS->AddInterf(first, second);
    intersection.Appended().SetIndices(first, second);
    setAll(intersection.ChangeLast(), *curves);
  }
  setAll(pairs, left);
}

// Removes closed curves that are too small to bound anything. Rounding may cause them where a sphere touches another surface.
void BodyIntersection::removeTinyCurves(BOPDS_InterfFF& meeting, const BRepAdaptor_Surface& one,
                                        const BRepAdaptor_Surface& other)
{
  std::vector<IntTools_Curve> curves;
  for (const BOPDS_Curve& curve : meeting.Curves())
    if (!isSpeck(curve.Curve(), one, other))
      curves.push_back(curve.Curve());
  if (int(curves.size()) < meeting.Curves().Size())
    setAll(meeting, curves);
}

// Replaces the curves of a plane with a torus or a surface of revolution in two cases. If a torus touches the plane along a circle,
// the engine finds one circle, two or none, depending on rounding. If the plane contains the axis of a surface of revolution, the
// engine's search may return parts that do not close. False in all other cases.
bool BodyIntersection::replaceTorusCurves(BOPDS_InterfFF& meeting, const BRepAdaptor_Surface& one,
                                          const BRepAdaptor_Surface& other)
{
  const bool isFirst = one.GetType() != GeomAbs_Plane;
  const BRepAdaptor_Surface &ring = isFirst ? one : other, &plane = isFirst ? other : one;
  if (plane.GetType() != GeomAbs_Plane)
    return false;
  std::vector<IntTools_Curve> curves;
  if (ring.GetType() == GeomAbs_SurfaceOfRevolution)
    curves = outlinesIn(plane.Plane(), ring, isFirst);
  else if (ring.GetType() == GeomAbs_Torus)
    curves = circleUnder(ring, plane.Plane(), isFirst);
  if (curves.empty())
    return false;
  if (ring.GetType() == GeomAbs_Torus)
  {
    m_hasTorusCircle = m_addsTorusCircles;
    if (!m_addsTorusCircles)
      curves.clear();
  }
  setAll(meeting, curves);
  return true;
}

// Computes inexact spline curves again. Curves for which this fails are removed if they are far from the faces: the engine has then
// only connected a few points by straight lines.
void BodyIntersection::refineCurves(BOPDS_InterfFF& meeting, const SurfaceCrossing& crossing)
{
  const std::vector<gp_Pnt> ends = placesOf(commonCorners(meeting));
  const auto isLost = [&](BOPDS_Curve& curve) {
    if (curve.Curve().Type() != GeomAbs_BSplineCurve ||
        (curve.Tolerance() <= kSamePlace && !SurfaceCrossing::endsBeside(curve.Curve(), ends)))
      return false;
    if (const std::optional<IntTools_Curve> exact = crossing.refined(curve.Curve(), ends))
    {
      set(curve, *exact);
      return false;
    }
    return curve.Tolerance() > kMeetingShare * GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(curve.Curve().Curve()));
  };
  BOPDS_VectorOfCurve& curves = meeting.ChangeCurves();
  std::vector<BOPDS_Curve> left;
  for (BOPDS_Curve& curve : curves)
    if (!isLost(curve))
      left.push_back(curve);
  if (int(left.size()) == curves.Size())
    return;
  curves.Clear();
  curves.SetIncrement(std::max(1, int(left.size())));   // the increment is 0 if the engine has found no curve
  for (const BOPDS_Curve& curve : left)
    curves.Append(curve);
}

// Joins curves that come in two pieces: the engine may cut a closed curve where its search began, which would leave a vertex there.
void BodyIntersection::joinCurvePieces(BOPDS_InterfFF& meeting, const SurfaceCrossing& crossing)
{
  std::vector<IntTools_Curve> curves;
  for (const BOPDS_Curve& curve : meeting.Curves())
    if (curve.Curve().Type() == GeomAbs_BSplineCurve)
      curves.push_back(curve.Curve());
  if (curves.size() < 2 || int(curves.size()) < meeting.Curves().Size())
    return;
  const std::vector<gp_Pnt> ends = placesOf(commonCorners(meeting));
  const size_t all = curves.size();
  for (size_t i = 0; i < curves.size(); ++i)
    for (size_t k = i + 1; k < curves.size();)
      if (const std::optional<IntTools_Curve> whole = crossing.joined(curves[i], curves[k], ends))
      {
        curves[i] = *whole;
        curves.erase(curves.begin() + k);
        k = i + 1;
      }
      else
        ++k;
  if (curves.size() < all)
    setAll(meeting, curves);
}

void BodyIntersection::replaceSphereCurves(BOPDS_InterfFF& meeting, const BRepAdaptor_Surface& one,
                                           const BRepAdaptor_Surface& other, const SurfaceCrossing& crossing)
{
  const std::vector<gp_Pnt> poles = polesOf({&one, &other});
  if (poles.empty())
    return;
  const bool mayStay = !passesSeam(one) && !passesSeam(other);
  std::vector<IntTools_Curve> curves;
  bool isChanged = false;
  for (const BOPDS_Curve& found : meeting.Curves())
  {
    std::vector<IntTools_Curve> exact;
    const std::vector<Handle(Geom_Curve)> arcs = arcsBetween(poles, found.Curve(), mayStay);
    for (const Handle(Geom_Curve) & arc : arcs)
      if (const std::optional<IntTools_Curve> placed = crossing.withPcurves(arc))
        exact.push_back(*placed);
    if (arcs.empty() || exact.size() < arcs.size())
      exact = {found.Curve()};
    else
      isChanged = true;
    curves.insert(curves.end(), exact.begin(), exact.end());
  }
  if (isChanged)
    setAll(meeting, curves);
}

std::vector<TopoDS_Vertex> BodyIntersection::commonCorners(const BOPDS_InterfFF& meeting) const
{
  int first = 0, second = 0;
  meeting.Indices(first, second);
  TColStd_MapOfInteger all, common;
  BOPDS_IndexedMapOfPaveBlock edges;
  BOPDS_MapOfPaveBlock commonEdges;
  myDS->SubShapesOnIn(first, second, all, common, edges, commonEdges);
  std::vector<TopoDS_Vertex> corners;
  for (TColStd_MapOfInteger::Iterator vertex(common); vertex.More(); vertex.Next())
    corners.push_back(TopoDS::Vertex(myDS->Shape(vertex.Value())));
  return corners;
}

void BodyIntersection::addLostCurves(BOPDS_InterfFF& meeting, const SurfaceCrossing& crossing, const TopoDS_Face& one,
                                     const TopoDS_Face& other)
{
  const BRepAdaptor_Surface &ground = myContext->SurfaceAdaptor(one), &wall = myContext->SurfaceAdaptor(other);
  const std::vector<TopoDS_Vertex> corners = commonCorners(meeting);
  const std::vector<gp_Pnt> ends = placesOf(corners);
  for (size_t i = 0; i < corners.size(); ++i)
  {
    const gp_Pnt& end = ends[i];
    const auto isKnown = [&](const gp_Vec& way) {
      double at = 0;
      return std::any_of(meeting.Curves().begin(), meeting.Curves().end(), [&](const BOPDS_Curve& curve) {
        return myContext->IsVertexOnLine(corners[i], curve.Curve(), curve.Tolerance(), at) &&
               leadsTo(way, curve.Curve(), end);
      });
    };
    const std::optional<gp_Pnt2d> here = footOf(end, myContext->ProjPS(one)),
                                  there = footOf(end, myContext->ProjPS(other));
    if (!here || !there)
      continue;
    const gp_Vec direction = crossing.directionAt({end, *here, *there});
    const auto traced = [&](const gp_Vec& way) -> std::optional<IntTools_Curve> {
      for (const gp_Pnt2d& own : onBothSides(*here, ground))
        for (const gp_Pnt2d& across : onBothSides(*there, wall))
          if (const std::optional<IntTools_Curve> curve = crossing.tracedFrom({end, own, across}, way, ends))
            return curve;
      return {};
    };
    for (const gp_Vec& way : {direction, -direction})
      if (const std::optional<IntTools_Curve> curve = isKnown(way) ? std::nullopt : traced(way))
        if (BOPDS_Curve added;
            set(added, *curve) &&
            myContext->IsValidBlockForFaces(curve->Curve()->FirstParameter(), curve->Curve()->LastParameter(), *curve,
                                            one, other, curve->Tolerance()))
        {
          meeting.ChangeCurves().SetIncrement(1);   // the increment is 0 if the engine has found no curve
          meeting.ChangeCurves().Append(added);
        }
  }
}

// Increases the tolerance of curves that run along a border, so that the engine takes both for one. Otherwise they would cross
// again and again, for example where a thread runs out in a chamfer and its floor meets the end face just at the rim.
void BodyIntersection::increaseTolerancesAlongBorders(BOPDS_InterfFF& meeting, const TopoDS_Face& one,
                                                      const TopoDS_Face& other)
{
  for (BOPDS_Curve& curve : meeting.ChangeCurves())
    for (const TopoDS_Face& face : {one, other})
      for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
        if (curve.Curve().Type() == GeomAbs_BSplineCurve && !BRep_Tool::Degenerated(TopoDS::Edge(edge)))
          if (const std::optional<double> gap = gapBeside(TopoDS::Edge(edge), *curve.Curve().Curve(), *myContext))
            curve.SetTolerance(std::max(curve.Tolerance(), *gap));
}

}   // namespace kel
