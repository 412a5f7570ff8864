#include "resurface.h"

#include "../shape/edgeSides.h"
#include "descent.h"
#include "rebuild.h"
#include "reshape.h"
#include "skins.h"

#include "../boolean/movedSeams.h"
#include "../boolean/surfaceCrossing.h"
#include "../planar.h"
#include "../shape/cleaning.h"
#include "../shape/shapes.h"
#include "../spans.h"
#include "../surf/parallelSurface.h"
#include "../surf/splineSurfaces.h"
#include "../surf/splines.h"
#include "../tolerances.h"

#include <Adaptor3d_CurveOnSurface.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepLib.hxx>
#include <BRepLib_ValidateEdge.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <GeomAPI_IntSS.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomLib.hxx>
#include <GeomProjLib.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <ShapeConstruct_ProjectCurveOnSurface.hxx>
#include <TColStd_HArray1OfReal.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// How far a point is from a surface, and the direction in which that grows.
struct Gap
{
  double distance = 0;
  gp_Vec away;
};

Gap gapTo(const Handle(Geom_Surface) & surface, const gp_Pnt& point)
{
  const GeomAdaptor_Surface adaptor(surface);
  // Round surfaces are curves turned about an axis: `out` leads from the axis to the point, `up` along it.
  const auto around = [&](const gp_Ax3& axes, double& out, double& up) {
    const gp_Vec way(axes.Location(), point), axis(axes.Direction());
    up = way.Dot(axis);
    const gp_Vec radial = way - axis * up;
    out = radial.Magnitude();
    return out > gp::Resolution() ? radial / out : gp_Vec(axes.XDirection());
  };
  double out = 0, up = 0;
  switch (adaptor.GetType())
  {
  case GeomAbs_Plane: {
    const gp_Vec normal = adaptor.Plane().Axis().Direction();
    return {gp_Vec(adaptor.Plane().Location(), point).Dot(normal), normal};
  }
  case GeomAbs_Cylinder: {
    const gp_Vec radial = around(adaptor.Cylinder().Position(), out, up);
    return {out - adaptor.Cylinder().Radius(), radial};
  }
  case GeomAbs_Cone: {
    const gp_Cone cone = adaptor.Cone();
    const gp_Vec radial = around(cone.Position(), out, up);
    const double lean = cone.SemiAngle();
    return {(out - cone.RefRadius()) * std::cos(lean) - up * std::sin(lean),
            radial * std::cos(lean) - gp_Vec(cone.Axis().Direction()) * std::sin(lean)};
  }
  case GeomAbs_Sphere: {
    const gp_Vec way(adaptor.Sphere().Location(), point);
    const double size = way.Magnitude();
    return {size - adaptor.Sphere().Radius(), size > gp::Resolution() ? way / size : gp_Vec(0, 0, 1)};
  }
  case GeomAbs_Torus: {
    const gp_Torus torus = adaptor.Torus();
    const gp_Vec radial = around(torus.Position(), out, up), axis(torus.Axis().Direction());
    const double across = out - torus.MajorRadius(), size = std::hypot(across, up);
    return {size - torus.MinorRadius(), size > gp::Resolution() ? (radial * across + axis * up) / size : axis};
  }
  default: {
    GeomAPI_ProjectPointOnSurf foot(point, surface);
    if (foot.NbPoints() == 0)
      throw Standard_Failure("a corner lies beside its surface");
    double u = 0, v = 0;
    foot.LowerDistanceParameters(u, v);
    const gp_Pnt on = surface->Value(u, v);
    gp_Dir normal;   // also at a pole
    if (GeomLib::NormEstim(surface, {u, v}, Precision::Confusion(), normal) > 1)
      throw Standard_Failure("a surface has no direction at a corner");
    return {gp_Vec(on, point).Dot(normal), normal};
  }
  }
}

// The smallest step from a point that brings it onto all planes added.
class Step
{
public:
  explicit Step(const gp_Pnt& from) : m_from(from) {}

  // The plane at `distance` behind the point.
  void add(gp_Vec normal, double distance)
  {
    constexpr double kNearlyParallel = 1e-4;
    distance = -distance;
    // What the planes before have settled is taken out.
    for (int i = 0; i < m_count; i++)
    {
      const double share = normal.Dot(m_axes[i]);
      normal -= m_axes[i] * share;
      distance -= m_distances[i] * share;
    }
    const double size = normal.Magnitude();
    if (m_count == 3 || size < kNearlyParallel)
      return;
    m_axes[m_count] = normal / size;
    m_distances[m_count++] = distance / size;
  }

  gp_Pnt end() const
  {
    gp_Pnt point = m_from;
    for (int i = 0; i < m_count; i++)
      point.Translate(m_axes[i] * m_distances[i]);
    return point;
  }

private:
  gp_Pnt m_from;
  gp_Vec m_axes[3];
  double m_distances[3] = {};
  int m_count = 0;
};

// Where a surface closes, a curve runs straight along its end; a projection would jump between both ends. Null for a curve that
// runs elsewhere.
Handle(Geom2d_Curve)
  alongEnd(const Handle(Geom_Surface) & surface, const Handle(Geom_Curve) & curve, double first, double last)
{
  double u[2], v[2];
  surface->Bounds(u[0], u[1], v[0], v[1]);
  const auto isUnder = [&](const Geom2d_Line& line) {
    constexpr double kShares[] = {0, 0.3, 0.6, 1};
    return std::all_of(std::begin(kShares), std::end(kShares), [&](double share) {
      const double parameter = first + share * (last - first);
      const gp_Pnt2d place = line.Value(parameter);
      // A ball answers also beyond its poles, where no face may lie.
      return (surface->IsVClosed() || (place.Y() > v[0] - kRounding && place.Y() < v[1] + kRounding)) &&
             surface->Value(place.X(), place.Y()).Distance(curve->Value(parameter)) < Precision::Confusion();
    });
  };
  for (const bool alongU : {false, true})
    if (alongU ? surface->IsVClosed() : surface->IsUClosed())
      if (const Handle(Geom2d_Line) line = alongU ? new Geom2d_Line(gp_Pnt2d(0, v[0]), gp_Dir2d(1, 0))
                                                  : new Geom2d_Line(gp_Pnt2d(u[0], 0), gp_Dir2d(0, 1));
          isUnder(*line))
        return Handle(Geom2d_Curve)(line);
  return {};
}

// A smooth line through the places of some points along the curve, found from the middle to both ends: an end may lie on a seam.
Handle(Geom2d_Curve)
  traced(const Handle(Geom_Surface) & surface, const Handle(Geom_Curve) & curve, double first, double last, int steps)
{
  const std::vector<double> parameters = alongSpans(GeomAdaptor_Curve(curve, first, last), steps);
  const int count = int(parameters.size()), middle = (count + 1) / 2;
  const Handle(TColStd_HArray1OfReal) at =
    new TColStd_HArray1OfReal(TColStd_Array1OfReal(parameters.front(), 1, count));
  const Handle(TColgp_HArray1OfPnt2d) places = new TColgp_HArray1OfPnt2d(1, count);
  ShapeAnalysis_Surface finder(surface);
  places->SetValue(middle, finder.ValueOfUV(curve->Value(at->Value(middle)), Precision::Confusion()));
  for (int i = middle + 1; i <= count; i++)
    places->SetValue(i, finder.NextValueOfUV(places->Value(i - 1), curve->Value(at->Value(i)), Precision::Confusion()));
  for (int i = middle - 1; i > 0; i--)
    places->SetValue(i, finder.NextValueOfUV(places->Value(i + 1), curve->Value(at->Value(i)), Precision::Confusion()));
  Geom2dAPI_Interpolate line(places, at, false, Precision::PConfusion());
  line.Perform();
  return line.IsDone() ? Handle(Geom2d_Curve)(line.Curve()) : nullptr;
}

// The curve by the parameters of the surface. Where a surface closes the engine's quick way may jump over the seam.
Handle(Geom2d_Curve)
  curveOn(const Handle(Geom_Surface) & surface, const Handle(Geom_Curve) & curve, double first, double last)
{
  // It does so in the last of its spans, which may be short. And where a round curve begins anew in the middle of an edge, it
  // may end.
  const auto missesBy = [&](const Handle(Geom2d_Curve) & flat) {
    if (flat.IsNull() || (!flat->IsPeriodic() && (flat->FirstParameter() > first + Precision::PConfusion() ||
                                                  flat->LastParameter() < last - Precision::PConfusion())))
      return HUGE_VAL;
    constexpr int kLooks = 8;
    double most = 0;
    const std::vector<double> spans = spansOf(Geom2dAdaptor_Curve(flat, first, last));
    for (size_t span = 1; span < spans.size(); span++)
      for (int i = 0; i <= kLooks; i++)
      {
        const double at = spans[span - 1] + (spans[span] - spans[span - 1]) * i / kLooks;
        const gp_Pnt2d place = flat->Value(at);
        most = std::max(most, surface->Value(place.X(), place.Y()).Distance(curve->Value(at)));
      }
    return most;
  };
  if (const Handle(Geom2d_Curve) straight = alongEnd(surface, curve, first, last); !straight.IsNull())
    return straight;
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
  // On what a curve sweeps over the engine's quick way may take minutes. Lines that meet the surface only roughly cannot be
  // traced any better by more points.
  const GeomAbs_SurfaceType kind = GeomAdaptor_Surface(surface).GetType();
  if (kind != GeomAbs_SurfaceOfExtrusion && kind != GeomAbs_SurfaceOfRevolution)
    isGood(GeomProjLib::Curve2d(curve, first, last, surface), kJoinGap);
  else
    for (int steps = 2; steps <= 32; steps *= 4)
      if (const double before = least; isGood(traced(surface, curve, first, last, steps), Precision::Confusion()) ||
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

// The surface itself says no as soon as its ends differ by rounding, as they do when it was turned.
struct Closed
{
  explicit Closed(const Handle(Geom_Surface) & surface) { GeomLib::IsClosed(surface, Precision::Confusion(), u, v); }
  Standard_Boolean u = false, v = false;
};

// On a surface that closes the engine stops a hair before the seam. The rest is too short to leave the surface.
Handle(Geom_Curve) closedAt(const gp_Pnt& point, const Handle(Geom_Curve) & curve)
{
  constexpr double kHair = 1e-3;
  const auto spline = Handle(Geom_BSplineCurve)::DownCast(curve);
  if (spline.IsNull() || spline->IsPeriodic() || spline->StartPoint().Distance(point) > kHair ||
      spline->EndPoint().Distance(point) > kHair)
    return curve;
  const Handle(Geom_BSplineCurve) closed = Handle(Geom_BSplineCurve)::DownCast(spline->Copy());
  closed->SetPole(1, point);
  closed->SetPole(closed->NbPoles(), point);
  return Handle(Geom_Curve)(closed);
}

class Resurfacing
{
public:
  Resurfacing(const TopoDS_Shape& body, const std::vector<NewSurface>& surfaces)
    : m_body(body), m_rebuild(body), m_facesAt(facesAtEdges(body))
  {
    TopExp::MapShapesAndUniqueAncestors(body, TopAbs_VERTEX, TopAbs_FACE, m_facesAround);
    TopExp::MapShapesAndUniqueAncestors(body, TopAbs_VERTEX, TopAbs_EDGE, m_edgesAround);
    for (const NewSurface& entry : surfaces)
    {
      m_surfaces.Bind(entry.face, entry.surface);
      if (entry.motion.Form() != gp_Identity)
        m_motions.Bind(entry.face, entry.motion);
    }
  }

  // Strips of faces of which only the line remains where their neighbours meet.
  bool collapse(const std::vector<TopoDS_Shape>& strips)
  {
    for (const TopoDS_Shape& strip : strips)
      m_gone.Add(strip);
    for (const TopoDS_Shape& strip : strips)
      if (!narrow(TopoDS::Face(strip)))
        return false;
    return joinCorners(strips);
  }

  // Faces of which only the point remains where all around meet.
  bool shrink(const std::vector<TopoDS_Shape>& faces)
  {
    for (const TopoDS_Shape& face : faces)
    {
      m_gone.Add(face);
      for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
        m_vanished.Add(edge);
    }
    constexpr int kLeast = 3;   // two meet along a line
    return joinCorners(faces, kLeast);
  }

  Outcome run()
  {
    if (!m_gone.IsEmpty())
      m_anyMoved = true;
    for (Surfaces::Iterator face(m_surfaces); face.More(); face.Next())
      for (const TopoDS_Shape& vertex : entitiesOf(face.Key(), TopAbs_VERTEX))
        if (m_done.Add(vertex) && !placeCorner({vertex}))
          return failure("the faces around do not meet in corners any more");
    for (int i = 1; i <= m_facesAt.Extent(); i++)
      if (const TopoDS_Shape& edge = m_facesAt.FindKey(i); m_vanished.Contains(edge))
        m_rebuild.exchangeEdge(edge, {});
      else if (!m_twins.IsBound(edge) && isAffected(edge, m_facesAt(i)) && !makeEdge(TopoDS::Edge(edge)))
        return failure(m_why);
    for (Twins::Iterator twin(m_twins); twin.More(); twin.Next())
      if (!followTwin(TopoDS::Edge(twin.Key()), TopoDS::Edge(twin.Value())))
        return failure("an edge would be used up");
    if (!m_anyMoved)
      return noWay("nothing would move");
    for (const TopoDS_Shape& face : entitiesOf(m_body, TopAbs_FACE))
      if (m_gone.Contains(face))
        m_rebuild.exchangeFace(face, {});
      else
        makeFace(TopoDS::Face(face));
    return m_rebuild.build();
  }

private:
  using Surfaces = NCollection_DataMap<TopoDS_Shape, Handle(Geom_Surface), TopTools_ShapeMapHasher>;
  using Twins = NCollection_DataMap<TopoDS_Shape, TopoDS_Shape, TopTools_ShapeMapHasher>;

  // Corners of vanished faces that hang together by vanished edges become one. So many faces have to meet there.
  bool joinCorners(const std::vector<TopoDS_Shape>& vanished, int least = 0)
  {
    TopTools_MapOfShape known;
    for (const TopoDS_Shape& face : vanished)
      for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
      {
        if (!known.Add(vertex))
          continue;
        std::vector<TopoDS_Shape> corner = {vertex};
        TopTools_MapOfShape around;
        for (size_t i = 0; i < corner.size(); i++)
        {
          for (const TopoDS_Shape& other : m_facesAround.FindFromKey(corner[i]))
            if (!m_gone.Contains(other))
              around.Add(other);
          for (const TopoDS_Shape& edge : m_edgesAround.FindFromKey(corner[i]))
            if (m_vanished.Contains(edge))
              for (const TopoDS_Shape& end : entitiesOf(edge, TopAbs_VERTEX))
                if (known.Add(end))
                  corner.push_back(end);
        }
        if (around.Extent() < least || !placeCorner(corner))
          return false;
      }
    return true;
  }

  // Finds the two borders along a strip; the others go.
  bool narrow(const TopoDS_Face& strip)
  {
    std::vector<TopoDS_Edge> along;
    for (const TopoDS_Shape& edge : entitiesOf(strip, TopAbs_EDGE))
    {
      const TopoDS_Face next = faceAcross(m_facesAt, TopoDS::Edge(edge), strip);
      if (next.IsNull() || m_gone.Contains(next))
        m_vanished.Add(edge);
      else
        along.push_back(TopoDS::Edge(edge));
    }
    if (along.empty())
      return true;   // a corner between strips
    const auto lengthOf = [](const TopoDS_Edge& edge) { return GCPnts_AbscissaPoint::Length(BRepAdaptor_Curve(edge)); };
    const auto touch = [](const TopoDS_Edge& one, const TopoDS_Edge& other) {
      TopoDS_Vertex common;
      return TopExp::CommonVertex(one, other, common);
    };
    size_t first = 0, second = 0;
    double longest = 0;
    for (size_t i = 0; i < along.size(); i++)
      for (size_t k = i + 1; k < along.size(); k++)
        if (const double length = lengthOf(along[i]) + lengthOf(along[k]);
            !touch(along[i], along[k]) && length > longest)
        {
          longest = length;
          first = i;
          second = k;
        }
    if (second == 0)
      return false;
    for (size_t i = 0; i < along.size(); i++)
      if (i != first && i != second)
        m_vanished.Add(along[i]);
    m_twins.Bind(along[second], along[first]);
    TopTools_ListOfShape& between = *m_between.Bound(along[first], {});
    for (size_t i : {first, second})
      between.Append(faceAcross(m_facesAt, along[i], strip));
    return !lieOnOneSurface(TopoDS::Face(between.First()), TopoDS::Face(between.Last()));
  }

  // The other border of a strip becomes the same edge.
  bool followTwin(const TopoDS_Edge& edge, const TopoDS_Edge& twin)
  {
    const TopoDS_Edge now = m_rebuild.edgeNow(twin);
    const BRepAdaptor_Curve old(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)));
    double first = 0, last = 0;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(now, first, last);
    gp_Pnt point;
    gp_Vec way, wayNow;
    old.D1((old.FirstParameter() + old.LastParameter()) / 2, point, way);
    const GeomAPI_ProjectPointOnCurve foot(point, curve);
    if (foot.NbPoints() == 0)
      return false;
    curve->D1(foot.LowerDistanceParameter(), point, wayNow);
    m_rebuild.exchangeEdge(edge, TopoDS::Edge(now.Oriented(way.Dot(wayNow) > 0 ? TopAbs_FORWARD : TopAbs_REVERSED)));
    if (m_loose.Contains(twin))
      m_loose.Add(edge);
    return true;
  }

  const TopTools_ListOfShape& facesOf(const TopoDS_Shape& edge) const
  {
    const TopTools_ListOfShape* between = m_between.Seek(edge);
    return between ? *between : m_facesAt.FindFromKey(edge);
  }

  Handle(Geom_Surface) surfaceOf(const TopoDS_Shape& face) const
  {
    const Handle(Geom_Surface)* fresh = m_surfaces.Seek(face);
    return fresh ? *fresh : BRep_Tool::Surface(TopoDS::Face(face));
  }

  bool isAffected(const TopoDS_Shape& edge, const TopTools_ListOfShape& faces) const
  {
    for (const TopoDS_Shape& face : faces)
      if (m_surfaces.IsBound(face))
        return true;
    for (TopExp_Explorer vertex(edge, TopAbs_VERTEX); vertex.More(); vertex.Next())
      if (m_rebuild.isMoved(vertex.Current()))
        return true;
    return false;
  }

  // One corner, or several that become one.
  bool placeCorner(const std::vector<TopoDS_Shape>& vertices)
  {
    std::vector<Handle(Geom_Surface)> surfaces;
    TopTools_MapOfShape known = m_gone;
    gp_XYZ middle;
    for (const TopoDS_Shape& vertex : vertices)
    {
      middle += BRep_Tool::Pnt(TopoDS::Vertex(vertex)).XYZ() / double(vertices.size());
      for (const TopoDS_Shape& face : m_facesAround.FindFromKey(vertex))
        if (known.Add(face))
          surfaces.push_back(surfaceOf(face));
    }
    // The corner is sought by steps: at each, the surfaces count as planes at their nearest points, and the guides are
    // planes already; the next point is the one nearest to here that lies on all of them.
    gp_Pnt point(middle);
    // Seams and free borders keep to the upright plane that they stand in. So does an edge where faces continue each
    // other: the surfaces alone would let it slip sideways.
    std::vector<gp_Ax1> guides;
    for (const TopoDS_Shape& vertex : vertices)
      for (const TopoDS_Shape& edge : m_edgesAround.FindFromKey(vertex))
      {
        if (BRep_Tool::Degenerated(TopoDS::Edge(edge)))
        {
          for (const Handle(Geom_Surface) & surface : surfaces)
            if (const GeomAdaptor_Surface cone(surface); cone.GetType() == GeomAbs_Cone)
              return settle(vertices, cone.Cone().Apex());
          continue;
        }
        const TopTools_ListOfShape& faces = m_facesAt.FindFromKey(edge);
        if (m_gone.Contains(faces.First()) || m_gone.Contains(faces.Last()) ||
            (faces.Extent() != 1 && !isSmooth(TopoDS::Edge(edge))))
          continue;
        const bool atStart = TopExp::FirstVertex(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD))).IsSame(vertex);
        if (const auto side = sideAt(TopoDS::Face(faces.First()), TopoDS::Edge(edge), atStart ? 0 : 1))
          guides.push_back(gp_Ax1(BRep_Tool::Pnt(TopoDS::Vertex(vertex)), side->into).Transformed(commonMotion(faces)));
      }

    for (const TopoDS_Shape& face : m_facesAround.FindFromKey(vertices[0]))
      if (const gp_Trsf* motion = m_motions.Seek(face))
      {
        point.Transform(*motion);
        if (isOnWay(vertices, point) && areAt(surfaces, point))
          return settle(vertices, point);
        break;
      }
    constexpr int kSteps = 30;
    for (int i = 0; i < kSteps; i++)
    {
      Step step(point);
      for (const Handle(Geom_Surface) & surface : surfaces)
      {
        const Gap gap = gapTo(surface, point);
        step.add(gap.away, gap.distance);
      }
      for (const gp_Ax1& guide : guides)
        step.add(guide.Direction(), gp_Vec(guide.Location(), point).Dot(guide.Direction()));
      const gp_Pnt next = step.end();
      const double way = next.Distance(point);
      point = next;
      if (way < kArrived)
        break;
    }
    return areAt(surfaces, point) && settle(vertices, point);
  }

  static bool areAt(const std::vector<Handle(Geom_Surface)>& surfaces, const gp_Pnt& point)
  {
    return std::all_of(surfaces.begin(), surfaces.end(), [&](const Handle(Geom_Surface) & surface) {
      return std::abs(gapTo(surface, point).distance) < Precision::Confusion();
    });
  }

  // Whether all lines that need a guide go on to the point along their own curves, or are moved with it.
  bool isOnWay(const std::vector<TopoDS_Shape>& vertices, const gp_Pnt& point)
  {
    for (const TopoDS_Shape& vertex : vertices)
      for (const TopoDS_Shape& edge : m_edgesAround.FindFromKey(vertex))
      {
        double first = 0, last = 0;
        const Handle(Geom_Curve) curve = BRep_Tool::Curve(TopoDS::Edge(edge), first, last);
        const TopTools_ListOfShape& faces = m_facesAt.FindFromKey(edge);
        if (curve.IsNull() || commonMotion(faces).Form() != gp_Identity ||
            (faces.Extent() != 1 && !isSmooth(TopoDS::Edge(edge))))
          continue;
        const GeomAPI_ProjectPointOnCurve foot(point, curve);
        if (foot.NbPoints() == 0 || foot.LowerDistance() > Precision::Confusion())
          return false;
      }
    return true;
  }

  // By which all of them go.
  gp_Trsf commonMotion(const TopTools_ListOfShape& faces) const
  {
    const gp_Trsf* first = m_motions.Seek(faces.First());
    for (const TopoDS_Shape& face : faces)
      if (const gp_Trsf* other = m_motions.Seek(face); !first || !other || !isSameMotion(*other, *first))
        return {};
    return *first;
  }

  bool isSmooth(const TopoDS_Edge& edge)
  {
    if (m_between.IsBound(edge))
      return false;
    if (const bool* known = m_smooth.Seek(edge))
      return *known;
    const TopTools_ListOfShape& faces = m_facesAt.FindFromKey(edge);
    const bool smooth =
      faces.Extent() == 2 && meetSmoothly(TopoDS::Face(faces.First()), TopoDS::Face(faces.Last()), edge);
    m_smooth.Bind(edge, smooth);
    return smooth;
  }

  // Where faces continued each other they still have to: the edge has no other reason to be there.
  bool staysSmooth(const TopoDS_Edge& edge, const gp_Pnt& point)
  {
    const TopTools_ListOfShape& faces = m_facesAt.FindFromKey(edge);
    return gapTo(surfaceOf(faces.First()), point).away.Crossed(gapTo(surfaceOf(faces.Last()), point).away).Magnitude() <
           kSmoothAngle;
  }

  bool settle(const std::vector<TopoDS_Shape>& vertices, const gp_Pnt& now)
  {
    if (vertices.size() > 1)
      m_rebuild.joinVertices(vertices, now);
    else if (now.Distance(BRep_Tool::Pnt(TopoDS::Vertex(vertices[0]))) > Precision::Confusion())
      m_rebuild.moveVertex(vertices[0], now);
    const TopoDS_Vertex& vertex = TopoDS::Vertex(vertices[0]);
    m_anyMoved |= now.Distance(BRep_Tool::Pnt(vertex)) > BRep_Tool::Tolerance(vertex);
    return true;
  }

  // --- edges ---

  struct Stretch
  {
    Handle(Geom_Curve) curve;
    double first = 0, last = 0;
  };

  bool makeEdge(const TopoDS_Edge& edge)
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
    m_anyMoved |= !liesOnBoth(old, before, BRep_Tool::Tolerance(old));

    Stretch now;
    const GeomAdaptor_Curve kind(before.curve);
    if (kind.GetType() == GeomAbs_Line)
      now = {new Geom_Line(from, gp_Vec(from, to)), 0, from.Distance(to)};
    else if (kind.GetType() == GeomAbs_Circle)
      now = circleThrough(kind.Circle(), before, from, to, closed);
    for (const TopoDS_Shape& face : facesOf(old))
      if (const gp_Trsf* motion = m_motions.Seek(face))
      {
        before.curve = Handle(Geom_Curve)::DownCast(before.curve->Transformed(*motion));
        if (kind.GetType() == GeomAbs_Circle && !liesOnBoth(old, now, Precision::Confusion()))
          now = circleThrough(GeomAdaptor_Curve(before.curve).Circle(), before, from, to, closed);
        // Where a wall goes on along its own bend, its border is carried along as it is.
        if (now.curve.IsNull() && before.curve->Value(before.first).Distance(from) < Precision::Confusion() &&
            before.curve->Value(before.last).Distance(to) < Precision::Confusion())
          now = before;
        break;
      }
    if (!liesOnBoth(old, now, Precision::Confusion()))
    {
      const bool isFree = facesOf(old).Extent() == 1 && !BRep_Tool::IsClosed(old, TopoDS::Face(facesOf(old).First()));
      now = isFree ? alongSurface(old, from, to) : crossing(old, before, from, to, closed);
      if (!isFree && !closed && !liesOnBoth(old, now, kJoinGap))
        now = followed(old, before, from, to);
      if (!liesOnBoth(old, now, kJoinGap))
        return fail("the faces at an edge do not meet any more");
      m_loose.Add(old);
    }
    gp_Pnt point;
    gp_Vec way, wayNow;
    before.curve->D1((before.first + before.last) / 2, point, way);
    now.curve->D1((now.first + now.last) / 2, point, wayNow);
    if (now.last - now.first < Precision::PConfusion() || way.Dot(wayNow) <= 0)
      return fail("an edge would be used up");
    if (isSmooth(old) && !staysSmooth(old, point))
      return fail("a face continues its neighbour smoothly and cannot move alone");
    m_rebuild.exchangeEdge(old, m_rebuild.edgeBetweenEnds(old, now.curve, now.first, now.last));
    return true;
  }

  // About the same axis.
  static Stretch circleThrough(const gp_Circ& old, const Stretch& before, const gp_Pnt& from, const gp_Pnt& to,
                               bool closed)
  {
    gp_Circ circle = old;
    const gp_Vec axis(old.Axis().Direction());
    circle.SetLocation(old.Location().Translated(axis * gp_Vec(old.Location(), from).Dot(axis)));
    const double radius = circle.Location().Distance(from);
    if (radius < 10 * Precision::Confusion())
      return {};
    circle.SetRadius(radius);
    const auto near = [&](const gp_Pnt& point, double place) {
      const double parameter = ElCLib::Parameter(circle, point);
      return parameter + 2 * M_PI * std::round((place - parameter) / (2 * M_PI));
    };
    const double first = near(from, before.first);
    return {new Geom_Circle(circle), first, closed ? first + before.last - before.first : near(to, before.last)};
  }

  // A free border keeps its place on the surface. Null where the new one is not measured like the old.
  Stretch alongSurface(const TopoDS_Edge& border, const gp_Pnt& from, const gp_Pnt& to) const
  {
    const TopoDS_Face& face = TopoDS::Face(facesOf(border).First());
    Stretch now;
    const Handle(Geom2d_Curve) flat = BRep_Tool::CurveOnSurface(border, face, now.first, now.last);
    Adaptor3d_CurveOnSurface line(new Geom2dAdaptor_Curve(flat, now.first, now.last),
                                  new GeomAdaptor_Surface(surfaceOf(face)));
    double most = 0, mean = 0;
    GeomLib::BuildCurve3d(Precision::Confusion(), line, now.first, now.last, now.curve, most, mean);
    const bool meetsEnds = !now.curve.IsNull() && now.curve->Value(now.first).Distance(from) < kJoinGap &&
                           now.curve->Value(now.last).Distance(to) < kJoinGap;
    return meetsEnds ? now : Stretch();
  }

  // Where the surfaces beside an edge cross, or one of them closes.
  std::vector<Handle(Geom_Curve)> linesBetween(const TopoDS_Edge& old) const
  {
    const TopTools_ListOfShape& faces = facesOf(old);
    const Handle(Geom_Surface) one = surfaceOf(faces.First()), other = surfaceOf(faces.Last());
    if (faces.First().IsSame(faces.Last()) && BRep_Tool::IsClosed(old, TopoDS::Face(faces.First())))
    {
      double u0, u1, v0, v1;
      one->Bounds(u0, u1, v0, v1);
      return {Closed(BRep_Tool::Surface(TopoDS::Face(faces.First()))).u ? one->UIso(u0) : one->VIso(v0)};
    }
    std::vector<Handle(Geom_Curve)> lines;
    if (faces.Extent() == 2)
      if (const GeomAPI_IntSS section(one, other, Precision::Confusion()); section.IsDone())
        for (int i = 1; i <= section.NbLines(); i++)
          lines.push_back(section.Line(i));
    return lines;
  }

  // Where the surfaces cross, from one end to the other.
  Stretch crossing(const TopoDS_Edge& old, const Stretch& before, const gp_Pnt& from, const gp_Pnt& to,
                   bool closed) const
  {
    gp_Pnt middle;
    gp_Vec way;
    before.curve->D1((before.first + before.last) / 2, middle, way);
    // A seam cuts the crossing into pieces with the same ends: the nearest one is meant.
    Stretch nearest;
    double least = HUGE_VAL;
    for (Handle(Geom_Curve) curve : linesBetween(old))
    {
      if (const auto part = Handle(Geom_TrimmedCurve)::DownCast(curve); !part.IsNull())
        curve = part->BasisCurve();
      if (closed)
        curve = closedAt(from, curve);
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
      gp_Pnt point;
      gp_Vec along;
      curve->D1(beside.LowerDistanceParameter(), point, along);
      if (along.Dot(way) < 0)
      {
        first = curve->ReversedParameter(first);
        last = curve->ReversedParameter(last);
        curve = curve->Reversed();
      }
      // The engine starts a line that closes where it likes, also in the middle of an edge.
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
      }
      else if (closed)
      {
        // The engine starts it where it likes.
        first = curve->FirstParameter();
        last = curve->LastParameter();
        if (curve->Value(first).Distance(from) > kJoinGap || curve->Value(last).Distance(from) > kJoinGap)
          continue;
      }
      const double away = last > first ? curve->Value((first + last) / 2).Distance(middle) : HUGE_VAL;
      if (away < least)
      {
        nearest = {curve, first, last};
        least = away;
      }
    }
    return nearest;
  }

  // The same, where the engine has not found all of it or only came near.
  Stretch followed(const TopoDS_Edge& old, const Stretch& before, const gp_Pnt& from, const gp_Pnt& to) const
  {
    const TopTools_ListOfShape& faces = facesOf(old);
    if (faces.Extent() != 2)
      return {};
    const double reach = 10 * sizeOf(old);
    const auto near = [&](const TopoDS_Shape& face, BRepAdaptor_Surface& side) {
      const Handle(Geom_Surface) surface = surfaceOf(face);
      const gp_Pnt2d at = ShapeAnalysis_Surface(surface).ValueOfUV(from, Precision::Confusion());
      double u[2], v[2];
      surface->Bounds(u[0], u[1], v[0], v[1]);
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
    gp_Pnt point;
    gp_Vec way;
    before.curve->D1(before.first, point, way);
    const std::optional<SurfaceCrossing::Station> start = crossing.stationAt(from, way, here, there);
    gp_Vec along = start ? crossing.directionAt(*start) : gp_Vec();
    if (along.Magnitude() < gp::Resolution())
      return {};
    if (along.Dot(way) < 0)
      along.Reverse();
    const std::optional<IntTools_Curve> curve = crossing.followed(*start, along, {to});
    return curve ? Stretch{curve->Curve(), curve->Curve()->FirstParameter(), curve->Curve()->LastParameter()}
                 : Stretch();
  }

  bool liesOnBoth(const TopoDS_Edge& old, const Stretch& stretch, double tolerance) const
  {
    if (stretch.curve.IsNull())
      return false;
    for (const TopoDS_Shape& face : facesOf(old))
    {
      const Handle(Geom_Surface) surface = surfaceOf(face);
      for (double share : {0.15, 0.4, 0.65, 0.9})
      {
        const gp_Pnt point = stretch.curve->Value(stretch.first + share * (stretch.last - stretch.first));
        if (!(std::abs(gapTo(surface, point).distance) < tolerance))
          return false;
      }
    }
    return true;
  }

  // --- faces ---

  void makeFace(const TopoDS_Face& old)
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
        putOnSurface(edge, old, fresh);
    m_rebuild.exchangeFace(old, {m_rebuild.bounded(old, fresh)});
  }

  void putOnSurface(const TopoDS_Edge& old, const TopoDS_Face& face, const TopoDS_Face& fresh) const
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
        // An edge without length runs across the parameters at a tip or pole. Of cones and turned curves it has moved there.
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
        }
        return new Geom2d_Line(start.Translated(way * -low), way);
      }
      Handle(Geom2d_Curve) now = curveOn(surface, curve, first, last);
      if (const auto part = Handle(Geom2d_TrimmedCurve)::DownCast(now); !part.IsNull())
        now = part->BasisCurve();
      if (now.IsNull())
        throw Standard_Failure("an edge has no place on its face");
      // Surfaces that close repeat themselves. The edge stays on the round, or on the end, where it was.
      const gp_Pnt2d was = before->Value((low + high) / 2), is = now->Value((first + last) / 2);
      double u[2], v[2];
      surface->Bounds(u[0], u[1], v[0], v[1]);
      const Closed closed(surface);
      const auto rounds = [](bool closed, double period, double way) {
        return closed ? period * std::round(way / period) : 0;
      };
      const gp_Vec2d shift(rounds(closed.u, u[1] - u[0], was.X() - is.X()),
                           rounds(closed.v, v[1] - v[0], was.Y() - is.Y()));
      return Handle(Geom2d_Curve)::DownCast(now->Translated(shift));
    };
    BRep_Builder builder;
    const double tolerance = BRep_Tool::Tolerance(edge);
    if (BRep_Tool::IsClosed(old, plain))
      builder.UpdateEdge(edge, placeOn(TopAbs_FORWARD), placeOn(TopAbs_REVERSED), fresh, tolerance);
    else
      builder.UpdateEdge(edge, placeOn(TopAbs_FORWARD), fresh, tolerance);
    if (m_loose.Contains(old))
    {
      builder.SameParameter(edge, false);
      BRepLib::SameParameter(edge, kJoinGap);
    }
    if (!curve.IsNull())
      settleTolerance(edge, fresh);
  }

  // What few looks have found on both faces may still miss them between those by a little more than the edge says.
  static void settleTolerance(const TopoDS_Edge& edge, const TopoDS_Face& face)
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

  bool fail(const char* why)
  {
    m_why = why;
    return false;
  }

  TopoDS_Shape m_body;
  Rebuild m_rebuild;
  FacesAtEdges m_facesAt;
  TopTools_IndexedDataMapOfShapeListOfShape m_facesAround, m_edgesAround;   // of vertices
  Surfaces m_surfaces;
  NCollection_DataMap<TopoDS_Shape, gp_Trsf, TopTools_ShapeMapHasher> m_motions;   // of faces
  NCollection_DataMap<TopoDS_Shape, bool, TopTools_ShapeMapHasher> m_smooth;       // edges looked at
  TopTools_MapOfShape m_gone, m_vanished;   // strips that are taken away, and edges with them
  Twins m_twins;                            // the second border of a strip to the first
  NCollection_DataMap<TopoDS_Shape, TopTools_ListOfShape, TopTools_ShapeMapHasher> m_between;   // of the first one
  TopTools_MapOfShape m_done;
  TopTools_MapOfShape m_loose;   // edges known only to within a tolerance
  bool m_anyMoved = false;
  const char* m_why = "";
};

// The line in which a round surface closes, also where something covers it. Of a ball it leads from pole to pole.
std::vector<gp_Pnt> seamOf(const TopoDS_Face& face)
{
  const BRepAdaptor_Surface surface(face);
  const bool isBall = surface.GetType() == GeomAbs_Sphere;
  if (surface.GetType() == GeomAbs_Plane || surface.GetType() > GeomAbs_Torus)
    return {};
  const double low = isBall ? -M_PI_2 : surface.FirstVParameter(), high = isBall ? M_PI_2 : surface.LastVParameter();
  constexpr int kSteps = 40;
  std::vector<gp_Pnt> line;
  for (int i = 0; i <= kSteps; i++)
    line.push_back(surface.Value(0, low + (high - low) * i / kSteps));
  return line;
}

// A border cannot pass a seam, nor a pole.
enum class Crossed { none, seam, pole };

Crossed crossedBy(const NewSurface& moved, const TopoDS_Face& beside)
{
  const std::vector<gp_Pnt> seam = seamOf(beside);
  if (seam.empty())
    return Crossed::none;
  const Handle(Geom_Surface) before = BRep_Tool::Surface(TopoDS::Face(moved.face));
  // Splines are not looked at: where they end nobody could tell the side.
  if (GeomAdaptor_Surface(before).GetType() > GeomAbs_Torus ||
      GeomAdaptor_Surface(moved.surface).GetType() > GeomAbs_Torus)
    return Crossed::seam;
  const auto isBehind = [&](const Handle(Geom_Surface) & surface, const gp_Pnt& point) {
    return gapTo(surface, point).distance < 0;
  };
  if (BRepAdaptor_Surface(beside, false).GetType() == GeomAbs_Sphere)
    for (const gp_Pnt& pole : {seam.front(), seam.back()})
      if (isBehind(before, pole) != isBehind(moved.surface, pole))
        return Crossed::pole;
  for (const Handle(Geom_Surface) & surface : {before, moved.surface})
    if (std::any_of(seam.begin(), seam.end(),
                    [&](const gp_Pnt& point) { return isBehind(surface, point) != isBehind(surface, seam[0]); }))
      return Crossed::seam;
  return Crossed::none;
}

// Round faces that stay, beside those that move over their seams.
TopTools_MapOfShape facesCrossed(const TopoDS_Shape& body, const std::vector<NewSurface>& surfaces, Crossed least)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  TopTools_MapOfShape moving, found;
  for (const NewSurface& entry : surfaces)
    moving.Add(entry.face);
  for (const NewSurface& entry : surfaces)
    for (const TopoDS_Shape& edge : entitiesOf(entry.face, TopAbs_EDGE))
      for (const TopoDS_Shape& beside : facesAt.FindFromKey(edge))
        if (!moving.Contains(beside) && !found.Contains(beside) && crossedBy(entry, TopoDS::Face(beside)) >= least)
          found.Add(beside);
  return found;
}

// Borders that began where a seam ended begin with it elsewhere.
Outcome withSeamsAside(const TopoDS_Shape& body, const TopTools_MapOfShape& faces, double angle)
{
  std::vector<gp_Pnt> ends;
  for (TopTools_MapOfShape::Iterator face(faces); face.More(); face.Next())
    for (const TopoDS_Shape& edge : entitiesOf(face.Value(), TopAbs_EDGE))
      if (BRep_Tool::IsClosed(TopoDS::Edge(edge), TopoDS::Face(face.Value())))
        for (const TopoDS_Shape& vertex : entitiesOf(edge, TopAbs_VERTEX))
          ends.push_back(BRep_Tool::Pnt(TopoDS::Vertex(vertex)));
  Outcome laid = withSeamsMoved(body, faces, angle);
  if (laid.status != Velt::Ok)
    return laid;
  TopTools_MapOfShape keep;
  for (const TopoDS_Shape& vertex : entitiesOf(laid.shape, TopAbs_VERTEX))
    if (std::none_of(ends.begin(), ends.end(), [&](const gp_Pnt& end) {
          return end.Distance(BRep_Tool::Pnt(TopoDS::Vertex(vertex))) < Precision::Confusion();
        }))
      keep.Add(vertex);
  Outcome joined = joinEdges(laid.shape, keep);
  return then(std::move(laid), std::move(joined));
}

}   // namespace

namespace {

// With the seams of the round faces out of the way.
Outcome resurfaceAside(const TopoDS_Shape& body, const std::vector<NewSurface>& surfaces,
                       const TopTools_MapOfShape& round)
{
  const auto lengths = [](const TopoDS_Shape& shape) {   // edges that have one: poles come out from under what moves
    const std::vector<TopoDS_Shape> edges = entitiesOf(shape, TopAbs_EDGE);
    return std::count_if(edges.begin(), edges.end(),
                         [](const TopoDS_Shape& edge) { return !BRep_Tool::Degenerated(TopoDS::Edge(edge)); });
  };
  for (const double angle : {M_PI, M_PI_2, -M_PI_2})
  {
    Outcome laid = withSeamsAside(body, round, angle);
    if (laid.status != Velt::Ok || lengths(laid.shape) > lengths(body))
      continue;   // there it divides another border
    std::vector<NewSurface> there = surfaces;
    for (NewSurface& entry : there)
      entry.face = heirsOf(laid.history, entry.face).front();
    if (Outcome moved = Resurfacing(laid.shape, there).run(); moved.status == Velt::Ok)
      return then(std::move(laid), std::move(moved));
  }
  return noWay("the seams are in the way everywhere");
}

}   // namespace

Outcome resurface(const TopoDS_Shape& body, const std::vector<NewSurface>& surfaces)
{
  const TopTools_MapOfShape overPoles = facesCrossed(body, surfaces, Crossed::pole);
  if (!overPoles.IsEmpty())
    if (Outcome moved = resurfaceAside(body, surfaces, overPoles); moved.status == Velt::Ok)
      return moved;
  Outcome moved = Resurfacing(body, surfaces).run();
  if (moved.status == Velt::Ok)
    return moved;
  const TopTools_MapOfShape overSeams = facesCrossed(body, surfaces, Crossed::seam);
  if (!overSeams.IsEmpty())
    if (Outcome aside = resurfaceAside(body, surfaces, overSeams); aside.status == Velt::Ok)
      return aside;
  return moved;
}

Outcome collapse(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& strips)
{
  Resurfacing rest(body, {});
  return rest.collapse(strips) ? rest.run() : failure("the faces beside do not meet in an edge");
}

Outcome shrink(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)
{
  Resurfacing rest(body, {});
  return rest.shrink(faces) ? rest.run() : failure("the faces around do not meet in a point");
}

Handle(Geom_Surface) flatSurface(const TopoDS_Face& face, const gp_Pln& plane)
{
  const gp_Dir out = plane.Axis().Direction();
  return new Geom_Plane(plane.Location(), face.Orientation() == TopAbs_REVERSED ? out.Reversed() : out);
}

namespace {

// An open curve that goes on at both ends, but for one that lies on the axis.
Handle(Geom_Curve)
  longer(const Handle(Geom_Curve) & curve, double length, const Handle(Geom_SurfaceOfRevolution) & turned)
{
  const double first = curve->FirstParameter(), last = curve->LastParameter();
  if (curve->Value(first).Distance(curve->Value(last)) < Precision::Confusion())
    return curve;
  Handle(Geom_BSplineCurve) spline = splineOf(curve, first, last);
  for (const bool atEnd : {false, true})
    if (turned.IsNull() || gp_Lin(turned->Axis()).Distance(curve->Value(atEnd ? last : first)) > Precision::Confusion())
      if (const Handle(Geom_BSplineCurve) more = extended(spline, length, atEnd, Extension::natural); !more.IsNull())
        spline = more;
  return spline;
}

// A curve moved along a line or turned about an axis: the same done with the curve's parallel. It goes on beyond the face's
// borders, to where the faces around may have moved.
Handle(Geom_Surface) offsetSwept(const TopoDS_Face& face, double distance)
{
  Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  if (const auto part = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface); !part.IsNull())
    surface = part->BasisSurface();
  const auto swept = Handle(Geom_SweptSurface)::DownCast(surface);
  if (swept.IsNull())
    return {};
  const Handle(Geom_Curve) curve = swept->BasisCurve();
  const auto turned = Handle(Geom_SurfaceOfRevolution)::DownCast(surface);
  gp_Dir across = swept->Direction();   // both to the curve and to its way to the parallel
  if (!turned.IsNull())
  {
    // Only a curve in one plane with the axis has its parallel there too.
    constexpr int kSteps = 20;
    gp_Vec normal;
    for (int i = 0; i <= kSteps; i++)
    {
      const double share = double(i) / kSteps;
      const gp_Vec out(turned->Axis().Location(),
                       curve->Value(curve->FirstParameter() * (1 - share) + curve->LastParameter() * share));
      if (normal.Magnitude() < Precision::Confusion())
        normal = out.Crossed(across);
      else if (std::abs(out.Dot(gp_Dir(normal))) > Precision::Confusion())
        return {};
    }
    if (normal.Magnitude() < Precision::Confusion())
      return {};
    across = normal;
  }
  const Handle(Geom_BSplineCurve) parallel =
    parallelCurve(longer(curve, 4 * std::abs(distance), turned),
                  face.Orientation() == TopAbs_REVERSED ? -distance : distance, across);
  if (parallel.IsNull())
    return {};
  if (turned.IsNull())
    return new Geom_SurfaceOfLinearExtrusion(parallel, swept->Direction());
  return new Geom_SurfaceOfRevolution(parallel, turned->Axis());
}

}   // namespace

Handle(Geom_Surface) offsetSurface(const TopoDS_Face& face, double distance)
{
  if (const std::optional<gp_Pln> plane = planeOf(face))
    return flatSurface(face, plane->Translated(gp_Vec(plane->Axis().Direction()) * distance));
  if (!hasRoom(face, distance))
    return {};

  const BRepAdaptor_Surface surface(face, false);
  const double grow = bulgesOut(face) ? distance : -distance;
  switch (surface.GetType())
  {
  case GeomAbs_Cylinder: {
    gp_Cylinder cylinder = surface.Cylinder();
    cylinder.SetRadius(cylinder.Radius() + grow);
    return new Geom_CylindricalSurface(cylinder);
  }
  case GeomAbs_Cone: {
    gp_Cone cone = surface.Cone();
    cone.Translate(gp_Vec(cone.Axis().Direction()) * (-grow / std::sin(cone.SemiAngle())));
    return new Geom_ConicalSurface(cone);
  }
  case GeomAbs_Sphere: {
    gp_Sphere sphere = surface.Sphere();
    sphere.SetRadius(sphere.Radius() + grow);
    return new Geom_SphericalSurface(sphere);
  }
  case GeomAbs_Torus: {
    gp_Torus torus = surface.Torus();
    const double tube = torus.MinorRadius() + grow, ring = torus.MajorRadius();
    if (tube < ring - Precision::Confusion())
    {
      torus.SetMinorRadius(tube);
      return new Geom_ToroidalSurface(torus);
    }
    // The engine knows no ring without a hole. What is left of it is an arc that turns about the axis.
    const gp_Ax3 axes = torus.Position();
    const gp_Dir out = axes.XDirection(), axis = out.Crossed(axes.YDirection());
    const gp_Ax2 across(axes.Location().Translated(gp_Vec(out) * ring), out.Crossed(axes.Direction()), out);
    const double end = std::acos(std::max(-ring / tube, -1.0));
    return new Geom_SurfaceOfRevolution(new Geom_TrimmedCurve(new Geom_Circle(across, tube), -end, end),
                                        gp_Ax1(axes.Location(), axis));
  }
  case GeomAbs_SurfaceOfExtrusion:
  case GeomAbs_SurfaceOfRevolution: return offsetSwept(face, distance);
  default: return {};
  }
}

Handle(Geom_Surface) offsetSpline(const TopoDS_Face& face, double distance)
{
  constexpr int kContinuity = 2;
  const Handle(Geom_BSplineSurface) own = splineUnder(face);
  if (own.IsNull())
    return {};
  const Handle(Geom_BSplineSurface) surface = clamped(own);
  const Closed closed(surface);
  Handle(Geom_BoundedSurface) longer = Handle(Geom_BSplineSurface)::DownCast(surface->Copy());
  for (const bool alongU : {true, false})
    if (!(alongU ? closed.u : closed.v))
      for (const bool atEnd : {false, true})
        GeomLib::ExtendSurfByLength(longer, 4 * std::abs(distance), kContinuity, alongU, atEnd);
  const Handle(Geom_BSplineSurface) parallel = parallelSurface(
    Handle(Geom_BSplineSurface)::DownCast(longer), face.Orientation() == TopAbs_REVERSED ? -distance : distance);
  if (parallel.IsNull())
    return {};
  // A slight kink at the seam makes it gape or overlap, along the surface. Half of that on either side does not show.
  constexpr double kSlight = 0.02;
  const int us = parallel->NbUPoles(), vs = parallel->NbVPoles();
  bool closes = true;
  const auto join = [&](int u, int v, int otherU, int otherV) {
    const gp_Pnt one = parallel->Pole(u, v), other = parallel->Pole(otherU, otherV);
    const gp_Pnt middle((one.XYZ() + other.XYZ()) / 2);
    closes &= one.Distance(other) < kSlight * std::abs(distance);
    parallel->SetPole(u, v, middle);
    parallel->SetPole(otherU, otherV, middle);
  };
  for (int v = 1; closed.u && v <= vs; v++)
    join(1, v, us, v);
  for (int u = 1; closed.v && u <= us; u++)
    join(u, 1, u, vs);
  return closes ? Handle(Geom_Surface)(parallel) : nullptr;
}

}   // namespace kel
