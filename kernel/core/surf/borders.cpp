// Exported functions about the borders of sheets and the ends of curves: extended surfaces, curves that blend two
// others, and the directions in which surfaces leave their borders.
#include "extend.h"
#include "geOcct.h"
#include "guarded.h"
#include "kelSurf.h"
#include "neighbour.h"
#include "tree/topology.h"
#include "workpiece.h"

#include "../measure/nearest.h"
#include "../shape/shapes.h"
#include "../shape/splines.h"
#include "../shape/wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <Geom_BezierCurve.hxx>
#include <Precision.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

using namespace kel;

namespace {

// Returns the point, the tangent out of the edge and the curvature at one of its ends.
CurvePoint leavingAt(const TopoDS_Edge& edge, bool atEnd)
{
  const BRepAdaptor_Curve curve(edge);
  CurvePoint end = curvePointAt(curve, atEnd ? curve.LastParameter() : curve.FirstParameter());
  if (!atEnd)
    end.along.Reverse();
  return end;
}

}   // namespace

namespace VxModeler::VxApp {

ES extendSurface(BODY* sheet, const VxArray<EDGE*>& edges, double distance, unsigned option, BODY*& extension)
{
  constexpr unsigned kApart = 2;
  extension = nullptr;
  Body* body = asBody(sheet);
  if (!body || edges.isEmpty() || commonBody(edges.asArrayPtr(), size_t(edges.length())) != body)
    return Velt::InvalidInput;
  std::vector<Neighbour> borders;
  TopTools_MapOfShape known;   // an edge that is named twice is extended once
  for (const EDGE* entity : edges)
  {
    const Edge* edge = asEdge(entity);
    if (edge->uses.size() != 1 || !edge->uses.front()->loop)
      return Velt::InvalidInput;   // only a free border can be extended
    if (known.Add(edge->shape))
      borders.push_back(neighbourAt(*edge->uses.front()));
  }
  const TopoDS_Shape shape = shapeOf(*body);
  Outcome extended = guarded("extendSurface", [&] {
    return runInOwnPose(shape, {}, [&](const Workpiece& piece) {
      std::vector<Neighbour> there;
      for (const Neighbour& border : borders)
        there.push_back(imageOf(border, piece.image));
      const double length = piece.length(distance);
      return option & kApart ? extensionStrips(there, length) : extend(piece.body, there, length);
    });
  });
  return option & kApart ? create(extension, std::move(extended), {body}) : commit(*body, std::move(extended));
}

ES createBlendCurve(const EDGE* first, const EDGE* second, int continuity, bool atEnd, bool otherAtEnd, int& degree,
                    bool& rational, bool& closed, bool& periodic, VxArray<VxGePoint3d>& points, VxArray<double>& knots,
                    VxArray<double>& weights)
{
  const TopoDS_Shape shapes[] = {shapeOf(first), shapeOf(second)};
  if (shapes[0].IsNull() || shapes[1].IsNull() || continuity < 0)
    return Velt::InvalidInput;
  constexpr int kDegree = 5;
  return guarded("createBlendCurve", Status(Velt::KernelFailure), [&]() -> Status {
    const CurvePoint from = leavingAt(TopoDS::Edge(shapes[0]), atEnd),
                     to = leavingAt(TopoDS::Edge(shapes[1]), otherAtEnd);
    const double gap = from.point.Distance(to.point);
    if (gap < Precision::Confusion())
      return Velt::InvalidInput;
    // A Bezier curve of the least degree that has the requested continuity at both ends.
    std::vector<gp_Pnt> poles = {from.point, to.point};
    if (continuity > 0)
    {
      const double step = gap / (continuity > 1 ? 5 : 3);
      poles.insert(poles.begin() + 1, {from.point.Translated(from.along * step), to.point.Translated(to.along * step)});
    }
    if (continuity > 1)
    {
      const auto next = [&](const CurvePoint& end) {
        return end.point.Translated(end.along * (2 * gap / 5) + end.curvature * (gap * gap / 20));
      };
      poles.insert(poles.begin() + 2, {next(from), next(to)});
    }
    Geom_BezierCurve curve(TColgp_Array1OfPnt(poles.front(), 1, int(poles.size())));
    curve.Increase(kDegree);
    degree = kDegree;
    rational = closed = periodic = false;
    points.removeAll();
    for (int i = 1; i <= curve.NbPoles(); ++i)
      points.append(fromGp(curve.Pole(i)));
    knots.removeAll();
    for (int i = 0; i < 2 * (kDegree + 1); ++i)
      knots.append(i > kDegree);
    weights.removeAll();
    return Velt::Ok;
  });
}

ES compareTakeoffVectors(const EDGE* edge, const COEDGE* sideA, const COEDGE* sideB, const VxArray<EDGE*>& borders,
                         double& a, double& b)
{
  a = b = 0;
  const TopoDS_Shape shape = shapeOf(edge);
  const Coedge *onA = asCoedge(sideA), *onB = asCoedge(sideB);
  if (shape.IsNull() || !onA || !onB || !onA->loop || !onB->loop || borders.isEmpty())
    return Velt::InvalidInput;
  std::vector<Neighbour> leaving;
  for (const EDGE* entity : borders)
    if (const Edge* border = asEdge(entity); border && !border->uses.empty() && border->uses.front()->loop)
      leaving.push_back(neighbourAt(*border->uses.front()));
  const Neighbour besideA = neighbourAt(*onA), besideB = neighbourAt(*onB);
  return guarded("compareTakeoffVectors", Status(Velt::KernelFailure), [&]() -> Status {
    const gp_Pnt middle = middleOf(TopoDS::Edge(shape));
    const gp_Vec into = -continuationAt(leaving, middle).direction;   // into the surface to which `borders` belong
    a = into.Dot(continuationAt({besideA}, middle).direction);
    b = into.Dot(continuationAt({besideB}, middle).direction);
    return Velt::Ok;
  });
}

ES getDraftAngleVector(const BODY* entity, const VxGePoint3d& at, bool isPoint, const VxGeVector3d& view,
                       const VxGeVector3d& across, VxGeVector3d& leaving, VxGeVector3d& normal)
{
  const Body* body = asBody(entity);
  if (!body || body->faces.empty())
    return Velt::InvalidInput;
  std::vector<Neighbour> uses;
  for (const Coedge* coedge : body->coedges)
    if (coedge->loop)
      uses.push_back(neighbourAt(*coedge));
  const TopoDS_Shape shape = shapeOf(*body);
  return guarded("getDraftAngleVector", Status(Velt::KernelFailure), [&]() -> Status {
    const gp_Pnt point = toGp(at);
    const Bnd_Box box = boxOf(shape);
    const gp_Pnt middle((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2);
    if (isPoint || uses.empty())
    {
      // From a point, the surface leaves in all directions: return the one towards its middle, perpendicular to
      // `across`.
      const gp_Vec plane = toGp(across), inward(point, middle);
      const gp_Vec direction = inward - plane * (inward.Dot(plane) / plane.SquareMagnitude());
      if (direction.Magnitude() < Precision::Confusion())
        return Velt::KernelFailure;
      leaving = fromGp(direction.Normalized());
      normal = fromGp(plane.Crossed(direction).Normalized());
      return Velt::Ok;
    }
    // Several faces may meet at the edge of the section, among them its cap. Take the face that rises most steeply out
    // of the section.
    double nearest = Precision::Infinite(), steepest = -1;
    for (const Neighbour& use : uses)
      nearest = std::min(nearest, nearestOn(BRepAdaptor_Curve(use.edge), point).distance);
    const gp_Vec away = toGp(view).Crossed(toGp(across));
    for (const Neighbour& use : uses)
      if (nearestOn(BRepAdaptor_Curve(use.edge), point).distance < nearest + Precision::Approximation())
      {
        const Continuation there = continuationAt({use}, point);
        if (const double rise = std::abs(there.direction.Dot(away)); rise > steepest)
        {
          steepest = rise;
          leaving = fromGp(-there.direction);
          // The normal of a solid's face points outward already. That of a sheet's face is reversed if it points away
          // from `across`.
          const bool inward = !hasEntities(shape, TopAbs_SOLID) && there.normal.Dot(toGp(across)) < 0;
          normal = fromGp(inward ? -there.normal : there.normal);
        }
      }
    return Velt::Ok;
  });
}

}   // namespace VxModeler::VxApp
