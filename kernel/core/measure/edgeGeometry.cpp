// Exported functions that read the curve of an edge: end points, tangents, parameters and nearest points, in the
// direction of the edge.
#include "geOcct.h"
#include "guardedReads.h"
#include "kelBase.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "nearest.h"
#include "tree/topology.h"

#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>

#include <algorithm>

using namespace kel;

namespace VxModeler {
namespace Topo {
namespace {

// The kel:: on the inner call is needed: within this namespace the function hides the one of the
// same name in kel, which takes a curve and a point.
std::optional<CurvePlace> nearestOn(const ENTITY* entity, const char* operation, const VxGePoint3d& point)
{
  return readGuarded<std::optional<CurvePlace>>(
    asEdge(entity), operation, [&](const BRepAdaptor_Curve& curve) { return kel::nearestOn(curve, toGp(point)); });
}

VxGePoint3d endPoint(const ENTITY* entity, const char* operation, bool start)
{
  // Return the vertex if there is one: edges that meet share it exactly, but their curves may miss it by the tolerance.
  if (const Edge* edge = asEdge(entity))
    if (const Vertex* vertex = start ? edge->start : edge->end)
      return fromGp(BRep_Tool::Pnt(vertex->shape));
  // Reached when the edge has no vertex at that end; the point then comes from the curve at the
  // limit of its parameter range.
  return readQuickly<VxGePoint3d>(asEdge(entity), operation, [&](const BRepAdaptor_Curve& curve) {
    return fromGp(curve.Value(start ? curve.FirstParameter() : curve.LastParameter()));
  });
}

// Differentiates the curve at one limit of its range. The first derivative points towards
// increasing parameters, so a start tangent leads into the edge and an end tangent out of it. Pass
// null for the curvature if it is not wanted.
VxGeVector3d endTangent(const ENTITY* entity, const char* operation, bool start, VxGeVector3d* curvature)
{
  struct Course
  {
    VxGeVector3d tangent, curvature;
  };
  const Course course = readQuickly<Course>(asEdge(entity), operation, [&](const BRepAdaptor_Curve& curve) {
    gp_Pnt point;
    gp_Vec first, second;
    curve.D2(start ? curve.FirstParameter() : curve.LastParameter(), point, first, second);
    // This is the squared length of the first derivative, which both divisions below rely on.
    const double speed = first.SquareMagnitude();
    if (speed < gp::Resolution())
      return Course{fromGp(second.Magnitude() > gp::Resolution() ? second.Normalized() : second), {}};
    // Subtracting the part of the second derivative that lies along the tangent leaves the bend
    // alone, whatever the pace of the parameter. For a circle of radius 2 with the angle as
    // parameter, both derivatives have length 2, so the result has length 2 / 4 = 0.5, one over
    // the radius.
    return Course{fromGp(first.Normalized()), fromGp((second - first * (second.Dot(first) / speed)) / speed)};
  });
  if (curvature)
    *curvature = course.curvature;
  return course.tangent;
}

}   // namespace

VxGePoint3d VxKelEdge::getStartPoint(bool) const
{
  return endPoint(m_entity, "getStartPoint", true);
}
VxGePoint3d VxKelEdge::getEndPoint(bool) const
{
  return endPoint(m_entity, "getEndPoint", false);
}

VxGePoint3d VxKelEdge::getMidPoint() const
{
  // Halves the parameter range, not the length: where the curve runs at uneven pace, the point is
  // not halfway along it.
  return readQuickly<VxGePoint3d>(asEdge(m_entity), "getMidPoint", [](const BRepAdaptor_Curve& curve) {
    return fromGp(curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2));
  });
}

VxGeVector3d VxKelEdge::getStartTangent(bool, VxGeVector3d* curvature) const
{
  return endTangent(m_entity, "getStartTangent", true, curvature);
}

VxGeVector3d VxKelEdge::getEndTangent(bool, VxGeVector3d* curvature) const
{
  return endTangent(m_entity, "getEndTangent", false, curvature);
}

// If the entity is no edge, first and last keep their old values, so check the result before
// reading them.
bool VxKelEdge::getParamRange(double& first, double& last) const
{
  const Edge* edge = asEdge(m_entity);
  if (edge)
    BRep_Tool::Range(edge->shape, first, last);
  return edge;
}

// Returns the number of derivatives computed, or -1 on failure, which leaves the outputs
// untouched. Zero is a success: the point alone was wanted. A count of 12 yields 9, and element 0
// holds the first derivative.
int VxKelEdge::evaluate(double t, VxGePoint3d& point, std::vector<VxGeVector3d>* derivatives, size_t count) const
{
  struct Place
  {
    VxGePoint3d point;
    std::vector<VxGeVector3d> derivatives;
  };
  double first, last;
  // The range is widened by a rounding share of its length at both ends. The negated test also
  // turns away a NaN, for which both comparisons are false.
  if (!getParamRange(first, last) ||
      !(t >= first - kRounding * (last - first) && t <= last + kRounding * (last - first)))
    return -1;
  // Some curves of the engine have no higher derivatives than the ninth.
  const size_t wanted = derivatives ? std::min<size_t>(count, 9) : 0;
  const auto place =
    readQuickly<std::optional<Place>>(asEdge(m_entity), "evaluate", [&](const BRepAdaptor_Curve& curve) {
      Place found{fromGp(curve.Value(t)), {}};
      for (size_t order = 1; order <= wanted; ++order)
        found.derivatives.push_back(fromGp(curve.DN(t, int(order))));
      return found;
    });
  if (!place)
    return -1;
  point = place->point;
  if (derivatives)
    *derivatives = place->derivatives;
  return int(wanted);
}

bool VxKelEdge::paramOf(const VxGePoint3d& point, double& t, double tolerance) const
{
  const std::optional<CurvePlace> place = nearestOn(m_entity, "paramOf", point);
  // A tolerance below the engine's resolution is raised to it, so passing 0 still accepts points
  // that coincide with the curve.
  if (!place || !(place->distance <= std::max(tolerance, Query::resabs())))
    return false;
  t = place->t;
  return true;
}

bool VxKelEdge::getPerpPoint(const VxGePoint3d& point, VxGePoint3d& foot, double& t, bool, bool) const
{
  using Foot = std::optional<CurvePlace>;
  const Foot place = readGuarded<Foot>(asEdge(m_entity), "getPerpPoint", [&](const BRepAdaptor_Curve& curve) {
    if (curve.GetType() != GeomAbs_Line)
      return kel::nearestOn(curve, toGp(point));
    // A straight edge is treated as an endless line, so the foot and t may lie beyond its ends. If
    // it covers parameters 0 to 10, a point beside 15 gives t = 15.
    const double along = ElCLib::Parameter(curve.Line(), toGp(point));
    // The zero is a filler; the distance is not read below.
    return CurvePlace{along, ElCLib::Value(along, curve.Line()), 0};
  });
  if (!place)
    return false;
  foot = fromGp(place->point);
  t = place->t;
  return true;
}

bool VxKelEdge::distance(const VxGePoint3d& point, double& distance, VxGePoint3d& closest) const
{
  const std::optional<CurvePlace> place = nearestOn(m_entity, "distance", point);
  if (!place)
    return false;
  distance = place->distance;
  closest = fromGp(place->point);
  return true;
}

}   // namespace Topo

bool Geom::getClosestPointOnEdge(const VxGePoint3d& point, const EDGE* edge, VxGePoint3d& closest, double& t)
{
  double distance;
  // The first search yields no parameter, so a second one starts from the point found. If only the
  // second fails, closest has already been overwritten although the result is false.
  return Topo::VxKelEdge(edge).distance(point, distance, closest) &&
         Topo::VxKelEdge(edge).paramOf(closest, t, Query::resabs());
}

}   // namespace VxModeler
