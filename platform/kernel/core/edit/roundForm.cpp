/*
 * Recognises spline faces made of circular arcs of one radius along a bent path, and tells the
 * radius, the direction of the arcs and the side to which they bulge. roundFormOf asks arcsOf,
 * which samples the face through arcAt at several stations, first with arcs along u, then along v.
 * A form that is found is still refused when a neighbouring spline beside its path ends at the
 * shared edge.
 */
#include "roundForm.h"

#include "../shape/shapes.h"
#include "../surf/splineFaces.h"
#include "../tolerances.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace kel {

namespace {

constexpr double kSameArc = 1e-6;     // as a share of its chord
constexpr double kLeastBend = 0.05;   // a wall that hardly bends is as near to an arc

struct Arc
{
  gp_Pnt start, middle;   // of it, and of its circle
  double radius = 0;
};

// Through three points of the surface, at a share of its length. None where others between them lie elsewhere, as in the profile of
// a vase: that is the same all around.
std::optional<Arc> arcAt(const BRepAdaptor_Surface& surface, bool acrossU, double along)
{
  const auto at = [&](double across) {
    const double u = acrossU ? across : along, v = acrossU ? along : across;
    return surface.Value(surface.FirstUParameter() * (1 - u) + surface.LastUParameter() * u,
                         surface.FirstVParameter() * (1 - v) + surface.LastVParameter() * v);
  };
  const gp_Pnt start = at(0);
  const gp_Vec half(start, at(0.5)), whole(start, at(1)), axis = half.Crossed(whole);
  // The first test bounds the sine between the two chords: an arc that the middle point halves
  // drops out below about 0.2 radians. Where the points coincide both sides of it are zero, and
  // the second test catches that.
  if (axis.Magnitude() < kLeastBend * half.Magnitude() * whole.Magnitude() || axis.Magnitude() < gp::Resolution())
    return {};
  // The way from start to the centre of the circle through the three points. For (0,0), (1,1) and
  // (2,0) it is (1,0), so the radius is 1.
  const gp_Vec in = (axis.Crossed(half) * whole.SquareMagnitude() + whole.Crossed(axis) * half.SquareMagnitude()) /
                    (2 * axis.SquareMagnitude());
  const Arc arc{start, start.Translated(in), in.Magnitude()};
  const auto isOn = [&](double across) {
    return std::abs(at(across).Distance(arc.middle) - arc.radius) < kSameArc * whole.Magnitude();
  };
  return isOn(0.25) && isOn(0.75) ? std::optional(arc) : std::nullopt;
}

// Whether a spline under the face has its own bound at an edge.
bool endsAt(const TopoDS_Face& face, const TopoDS_Edge& edge)
{
  // Without the face's restriction, so that the bounds are those of the spline and not of the
  // trimmed face.
  const BRepAdaptor_Surface surface(face, false);
  if (surface.GetType() != GeomAbs_BSplineSurface)
    return false;
  double first = 0, last = 0;
  const gp_Pnt2d at = BRep_Tool::CurveOnSurface(edge, face, first, last)->Value((first + last) / 2);
  const auto isBound = [](double place, double low, double high) {
    return std::min(std::abs(place - low), std::abs(high - place)) < kSameShare * (high - low);
  };
  return (!surface.IsUPeriodic() && isBound(at.X(), surface.FirstUParameter(), surface.LastUParameter())) ||
         (!surface.IsVPeriodic() && isBound(at.Y(), surface.FirstVParameter(), surface.LastVParameter()));
}

std::optional<RoundForm> arcsOf(const TopoDS_Face& face)
{
  constexpr std::array<double, 5> kStations{0.25, 0.4, 0.5, 0.6, 0.75};   // towards an end it may run out
  constexpr double kSameRadius = 1e-4;                                    // as a share
  const BRepAdaptor_Surface surface(face);
  if (surface.GetType() != GeomAbs_BSplineSurface)
    return {};
  for (const bool acrossU : {true, false})
  {
    std::vector<Arc> arcs;
    // The first arc is compared with itself and passes. A station that fails leaves the count
    // short, which rules out this direction.
    for (const double station : kStations)
      if (const std::optional<Arc> arc = arcAt(surface, acrossU, station);
          arc && std::abs(arc->radius - (arcs.empty() ? *arc : arcs[0]).radius) < kSameRadius * arc->radius)
        arcs.push_back(*arc);
    if (arcs.size() < kStations.size())
      continue;
    const Arc& middle = arcs[kStations.size() / 2];
    const gp_Vec half(arcs.front().start, middle.start), whole(arcs.front().start, arcs.back().start);
    // The arcs start along one line here, so the form is straight along the edge.
    if (whole.Crossed(half).Magnitude() < Precision::Angular() * whole.SquareMagnitude())
      continue;
    gp_Pnt point;
    gp_Vec du, dv;
    surface.D1((surface.FirstUParameter() + surface.LastUParameter()) / 2,
               (surface.FirstVParameter() + surface.LastVParameter()) / 2, point, du, dv);
    // The adaptor ignores the face's orientation, so du x dv is the surface's own normal. The form
    // bulges when that leads away from the arc's centre on a forward face, or towards it on a
    // reversed one.
    const bool isOutward = gp_Vec(middle.middle, point).Dot(du.Crossed(dv)) > 0;
    return RoundForm{middle.radius, acrossU, isOutward == (face.Orientation() != TopAbs_REVERSED)};
  }
  return {};
}

}   // namespace

std::optional<RoundForm> roundFormOf(const FacesAtEdges& facesAt, const TopoDS_Face& face)
{
  const std::optional<RoundForm> form = arcsOf(face);
  if (!form)
    return {};
  for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
  {
    const TopoDS_Edge& edge = TopoDS::Edge(shape);
    const int bound = boundOf(edge, face);
    // Arcs along u pair with bounds below 2, arcs along v with those from 2 on; a negative bound
    // fits neither.
    const bool isAlong = bound >= 0 && (bound < 2) == form->acrossU;
    if (const TopoDS_Face next = faceAcross(facesAt, edge, face); isAlong && !next.IsNull() && endsAt(next, edge))
      return {};
  }
  return form;
}

}   // namespace kel
