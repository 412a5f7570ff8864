// Projection of curves onto a body. The curves are extruded along the direction, and these surfaces, the curtains, are
// intersected with the body.
#include "bisection.h"
#include "boolean/bodyIntersection.h"
#include "geOcct.h"
#include "guarded.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "nearest.h"
#include "rays.h"
#include "shape/shapes.h"
#include "shape/splines.h"
#include "spans.h"
#include "tree/topology.h"
#include "workpiece.h"

#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Section.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Tool.hxx>
#include <BndLib_Add3dCurve.hxx>
#include <ElCLib.hxx>
#include <Extrema_ExtPC.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <ShapeAnalysis_FreeBounds.hxx>
#include <TopTools_HSequenceOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <limits>
#include <optional>

using namespace kel;

namespace {

// Tolerances for a body about 100 in size.
constexpr double kSameSight = 1e-5;   // points that are nearer than this to a line of sight lie on it
// Points on a line of sight that are nearer than this to each other are the same. Errors are larger here, on steep faces.
constexpr double kSameHeight = 1e-3;

// An intersection curve of the body and a curtain, and its projection to a plane perpendicular to the direction.
struct Trail
{
  TopoDS_Edge edge;
  Handle(Geom_BSplineCurve) curve, flat;   // with the same parameters
  std::vector<double> bounds;              // parameters of the ends, and where `flat` reverses its direction
};

class Projection
{
public:
  Projection(const TopoDS_Shape& body, const TopoDS_Shape& curve, const gp_Dir& direction)
    : m_body(body), m_faces(entitiesOf(body, TopAbs_FACE)), m_curve(curve), m_direction(direction)
  {
    Bnd_Box box = boxOf(body);
    box.Add(boxOf(curve));
    m_reach = 2 * std::sqrt(box.SquareExtent()) + 1;
    for (const TopoDS_Shape& edge : entitiesOf(curve, TopAbs_EDGE))
      if (!isUpright(TopoDS::Edge(edge)))   // its projection would be a point
        m_edges.push_back(TopoDS::Edge(edge));
  }

  // Projects the curve. Each edge is extruded in `perEdge` parts.
  Outcome run(int perEdge) const
  {
    const gp_Vec reach = gp_Vec(m_direction) * m_reach;
    std::vector<TopoDS_Shape> curtains;
    for (const TopoDS_Edge& edge : m_edges)
    {
      gp_Trsf back;
      back.SetTranslation(-reach);
      double first, last;
      const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
      const double step = (last - first) / perEdge;
      for (int i = 0; i < perEdge; ++i)
      {
        const TopoDS_Shape part = perEdge == 1
                                    ? TopoDS_Shape(edge)
                                    : BRepBuilderAPI_MakeEdge(curve, first + i * step, first + (i + 1) * step).Shape();
        curtains.push_back(BRepPrimAPI_MakePrism(part.Moved(back), reach * 2).Shape());
      }
    }
    Outcome result;
    result.shape = compoundOf({});
    if (curtains.empty())
      return result;

    const TopoDS_Shape wall = compoundOf(curtains);
    const BodyIntersection meetings({m_body, wall});
    if (meetings.HasErrors())
      return failure("the curve cannot be laid on the body");
    BRepAlgoAPI_Section section(m_body, wall, meetings);
    if (section.HasErrors())
      return failure("the curve cannot be laid on the body");
    std::vector<Trail> trails;
    for (const TopoDS_Shape& edge : entitiesOf(section.Shape(), TopAbs_EDGE))
      if (!isUpright(TopoDS::Edge(edge)) &&   // not along walls parallel to the direction
          GCPnts_AbscissaPoint::Length(BRepAdaptor_Curve(TopoDS::Edge(edge))) > kSameSight)   // not mere contacts
        trails.push_back(trailOf(TopoDS::Edge(edge)));
    std::vector<gp_Pnt> ends;
    for (const Trail& trail : trails)
      for (const double bound : trail.bounds)
        if (const gp_Pnt end = trail.flat->Value(bound);
            std::none_of(ends.begin(), ends.end(), [&](const gp_Pnt& known) { return known.IsEqual(end, kSameSight); }))
          ends.push_back(end);
    Handle(TopTools_HSequenceOfShape) pieces = new TopTools_HSequenceOfShape, wires;
    for (const Trail& trail : trails)
      for (const TopoDS_Edge& piece : seenOf(trail, ends))
        pieces->Append(piece);
    if (pieces->IsEmpty())
      return result;
    ShapeAnalysis_FreeBounds::ConnectEdgesToWires(pieces, kJoinGap, false, wires);
    std::vector<TopoDS_Shape> all;
    for (int i = 1; i <= wires->Length(); ++i)
      all.push_back(wires->Value(i));
    result.shape = all.size() == 1 ? all[0] : compoundOf(all);
    return result;
  }

  // Returns the number of errors in a projection: edges that are there twice, and samples of the curve whose projection
  // is missing. The engine makes such errors if a curtain ends at a silhouette of the body. A sample counts only if
  // another one right beside it fails as well, because a single one may just miss the body at its border.
  int countErrors(const TopoDS_Shape& laid) const
  {
    constexpr int kPlaces = 24;         // along each edge
    constexpr double kCovered = 1e-2;   // largest distance between a projected edge and a point on it
    const std::vector<TopoDS_Shape> lines = entitiesOf(laid, TopAbs_EDGE);
    const auto isOnLine = [&](const gp_Pnt& point, const TopoDS_Shape* butNot) {
      return std::any_of(lines.begin(), lines.end(), [&](const TopoDS_Shape& line) {
        return &line != butNot && nearestOn(BRepAdaptor_Curve(TopoDS::Edge(line)), point).distance <= kCovered;
      });
    };
    int errors = 0;
    for (const TopoDS_Shape& line : lines)
    {
      const BRepAdaptor_Curve curve(TopoDS::Edge(line));
      errors += isOnLine(curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2), &line);
    }
    for (const TopoDS_Edge& edge : m_edges)
    {
      const BRepAdaptor_Curve curve(edge);
      const double first = curve.FirstParameter(), range = curve.LastParameter() - first;
      const auto isMissing = [&](double share) {
        const std::vector<gp_Pnt> seen = seenFrom(curve.Value(first + share * range));
        return std::any_of(seen.begin(), seen.end(), [&](const gp_Pnt& point) { return !isOnLine(point, nullptr); });
      };
      for (int i = 0; i < kPlaces; ++i)
        if (const double share = (i + 0.5) / kPlaces; isMissing(share) && isMissing(share + kStepAside))
          ++errors;
    }
    return errors;
  }

private:
  // Returns the nearest points of the body in the direction and against it.
  std::vector<gp_Pnt> seenFrom(const gp_Pnt& point) const
  {
    std::optional<RayCrossing> ahead, behind;
    for (const TopoDS_Shape& face : m_faces)
      for (const RayCrossing& crossing : crossingsOf(TopoDS::Face(face), gp_Lin(point, m_direction), -m_reach))
        if (std::optional<RayCrossing>& nearest = crossing.t > 0 ? ahead : behind;
            !nearest || std::abs(crossing.t) < std::abs(nearest->t))
          nearest = crossing;
    std::vector<gp_Pnt> places;
    for (const auto& place : {ahead, behind})
      if (place)
        places.push_back(place->point);
    return places;
  }

  bool isUpright(const TopoDS_Edge& edge) const
  {
    const BRepAdaptor_Curve curve(edge);
    return curve.GetType() == GeomAbs_Line && curve.Line().Direction().IsParallel(m_direction, kParallel);
  }

  // True if no part of the body lies between the curve and this point of its projection.
  bool isSeen(const gp_Pnt& point) const
  {
    const gp_Lin line(point, m_direction);
    BRepExtrema_DistShapeShape meeting(BRepBuilderAPI_MakeEdge(line, -m_reach, m_reach).Edge(), m_curve);
    if (!meeting.IsDone() || meeting.NbSolution() < 1)
      return false;
    const double curve = ElCLib::Parameter(line, meeting.PointOnShape1(1));
    for (const TopoDS_Shape& face : m_faces)
      for (const RayCrossing& crossing : crossingsOf(TopoDS::Face(face), line, -m_reach))
        if (std::abs(crossing.t) > kSameHeight && crossing.t * curve > 0 &&
            std::abs(crossing.t) < std::abs(curve) - kSameHeight)
          return false;
    return true;
  }

  Trail trailOf(const TopoDS_Edge& edge) const
  {
    Trail trail;
    trail.edge = edge;
    double first, last;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
    trail.curve = splineOf(curve, first, last);
    trail.flat = Handle(Geom_BSplineCurve)::DownCast(trail.curve->Copy());
    const gp_XYZ sight = m_direction.XYZ();
    for (int i = 1; i <= trail.flat->NbPoles(); ++i)
      trail.flat->SetPole(i, trail.flat->Pole(i).XYZ() - sight * trail.flat->Pole(i).XYZ().Dot(sight));

    // The projection reverses its direction where the curve runs along the line of sight.
    const auto way = [&](double param) { return trail.flat->DN(param, 1); };
    const std::vector<double> params = sampleParams(GeomAdaptor_Curve(trail.flat), 16);
    double fastest = 0;
    for (const double param : params)
      fastest = std::max(fastest, way(param).Magnitude());
    trail.bounds.push_back(params.front());
    std::optional<double> before;     // last parameter with a usable derivative
    constexpr double kStill = 1e-4;   // relative length below which a derivative has no direction
    for (const double param : params)
    {
      if (way(param).Magnitude() <= kStill * fastest)
        continue;
      if (before && way(*before).Dot(way(param)) < 0)
        trail.bounds.push_back(bisected(*before, param, [&](double t) { return way(t).Dot(way(*before)) > 0; }).second);
      before = param;
    }
    trail.bounds.push_back(params.back());
    return trail;
  }

  // Returns the visible parts of a trail, which are those without any part of the body between them and the curve.
  // Visibility can only change where the end of another trail lies on the same line of sight, so each part between such
  // places is tested once.
  std::vector<TopoDS_Edge> seenOf(const Trail& trail, const std::vector<gp_Pnt>& ends) const
  {
    std::vector<double> cuts = trail.bounds;
    constexpr double kShortest = 1e-7;
    const double least = kShortest * (cuts.back() - cuts.front());
    for (size_t i = 1; i < trail.bounds.size(); ++i)
    {
      if (trail.bounds[i] - trail.bounds[i - 1] < least)
        continue;   // a reversal at the very end is due to rounding
      const GeomAdaptor_Curve piece(trail.flat, trail.bounds[i - 1], trail.bounds[i]);
      Bnd_Box box;
      BndLib_Add3dCurve::Add(piece, kSameSight, box);
      for (const gp_Pnt& end : ends)
        if (!box.IsOut(end))
        {
          const Extrema_ExtPC feet(end, piece);
          for (int foot = 1; feet.IsDone() && foot <= feet.NbExt(); ++foot)
            if (feet.SquareDistance(foot) < kSameSight * kSameSight)
              cuts.push_back(feet.Point(foot).Parameter());
        }
    }
    std::sort(cuts.begin(), cuts.end());
    cuts.erase(std::unique(cuts.begin(), cuts.end(), [=](double a, double b) { return b - a < least; }), cuts.end());

    std::vector<TopoDS_Edge> parts;
    const auto finish = [&](size_t from, size_t to) {
      if (from < to)
        parts.push_back(partOf(trail, cuts[from], cuts[to]));
    };
    size_t from = 0;
    for (size_t i = 1; i < cuts.size(); ++i)
      if (!isSeen(trail.curve->Value((cuts[i - 1] + cuts[i]) / 2)))
      {
        finish(from, i - 1);
        from = i;
      }
    finish(from, cuts.size() - 1);
    return parts;
  }

  static TopoDS_Edge partOf(const Trail& trail, double from, double to)
  {
    double first, last;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(trail.edge, first, last);
    const auto paramAt = [&](double param) {
      if (param == trail.bounds.front() || param == trail.bounds.back())
        return param == trail.bounds.front() ? first : last;
      return GeomAPI_ProjectPointOnCurve(trail.curve->Value(param), curve, first, last).LowerDistanceParameter();
    };
    const double start = paramAt(from), end = paramAt(to);
    return start == first && end == last ? trail.edge : BRepBuilderAPI_MakeEdge(curve, start, end).Edge();
  }

  TopoDS_Shape m_body;
  std::vector<TopoDS_Shape> m_faces;
  TopoDS_Shape m_curve;
  std::vector<TopoDS_Edge> m_edges;   // edges of m_curve, except those along the direction
  gp_Dir m_direction;
  double m_reach;
};

}   // namespace

Velt::ErrorStatus VxModeler::VxApp::projectCurveOnBody(BODY* one, BODY* other, const VxGeVector3d& direction,
                                                       ENTITY*& result)
{
  // Callers pass the body and the curve in either order.
  const Body *body = asBody(one), *curve = asBody(other);
  if (body && curve && body->faces.empty())
    std::swap(body, curve);
  result = nullptr;
  if (!body || !curve || body->faces.empty() || !curve->faces.empty() || curve->edges.empty() ||
      !(direction.length() > gp::Resolution()) || !std::isfinite(direction.length()))
    return Velt::InvalidInput;
  BODY* made = nullptr;
  const ES status =
    create(made, guarded("projectCurveOnBody", [&] {
             return runInOwnPose(body->shape, {compoundOf({curve->shape})}, [&](const Workpiece& piece) {
               const gp_Dir along = piece.axis(gp_Ax1(gp_Pnt(), gp_Dir(toGp(direction)))).Direction();
               const Projection projection(piece.body, piece.parts[0], along);
               // Shorter curtains have simpler intersections with the body, so finer divisions are
               // tried until one has no errors.
               Outcome best;
               int fewest = std::numeric_limits<int>::max();
               for (const int perEdge : {1, 3, 8})
               {
                 Outcome laid = guarded("curtains", [&] { return projection.run(perEdge); });
                 const int errors = laid.status == Velt::Ok ? projection.countErrors(laid.shape) : fewest - 1;
                 if (errors < fewest)
                   best = std::move(laid);
                 fewest = std::min(fewest, errors);
                 if (fewest == 0)
                   break;
               }
               return best;
             });
           }));
  result = made;
  return status;
}
