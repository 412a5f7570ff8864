/*
 * Decides from the geometry of a face and its neighbours whether it can be a fillet, and which
 * faces and which edge belong to it. Analytic surfaces are judged by their type, while spline
 * surfaces are sampled and must show equal circular sections. Either way the result is a
 * FilletForm, whose `arcsAlongU` tells the border across which a fillet leans on a support from
 * the one where it ends. The queries about corners, supports and the middle line build on that.
 */
#include "filletForm.h"

#include "../join/cleaning.h"
#include "../measure/nearest.h"
#include "../rebuild/engineOffset.h"
#include "../shape/descent.h"
#include "../shape/facePatch.h"
#include "../shape/shapes.h"
#include "../surf/splineFaces.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>
#include <gp_Ax1.hxx>
#include <gp_Circ.hxx>
#include <gp_Pnt.hxx>
#include <gp_Torus.hxx>
#include <gp_Vec.hxx>

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace kel {

namespace {

constexpr double kSameArc = 1e-6;     // as a share of its chord
// If the middle parameter halves the arc, this is the sine of a quarter of its angle, so arcs of
// less than about 11.5 degrees are rejected.
constexpr double kLeastBend = 0.05;   // sine; sections that are hardly curved all look like arcs

struct Arc
{
  gp_Pnt start, middle;   // start of the arc, centre of its circle
  double radius = 0;
};

// Returns the arc that a cross-section of the surface forms, at a share of its length. Nothing if the section is no arc: the wall
// of a vase also has the same section all around.
std::optional<Arc> arcAt(const BRepAdaptor_Surface& surface, bool arcsAlongU, double along)
{
  const auto at = [&](double across) {
    const double u = arcsAlongU ? across : along, v = arcsAlongU ? along : across;
    return surface.Value(surface.FirstUParameter() * (1 - u) + surface.LastUParameter() * u,
                         surface.FirstVParameter() * (1 - v) + surface.LastVParameter() * v);
  };
  const gp_Pnt start = at(0);
  // Two chords from the start span the plane of the section. If they are nearly parallel or have
  // no length, there is no circle, and the division below would fail.
  const gp_Vec half(start, at(0.5)), whole(start, at(1)), axis = half.Crossed(whole);
  if (axis.Magnitude() < kLeastBend * half.Magnitude() * whole.Magnitude() || axis.Magnitude() < gp::Resolution())
    return {};
  // This is the centre of the circle through the three points, relative to the start. For points
  // (0,0), (1,1) and (2,0), `half` is (1,1), `whole` is (2,0) and `axis` is -2 along z, which
  // gives (8,0) / 8 = (1,0) and a radius of 1.
  const gp_Vec in = (axis.Crossed(half) * whole.SquareMagnitude() + whole.Crossed(axis) * half.SquareMagnitude()) /
                    (2 * axis.SquareMagnitude());
  const Arc arc{start, start.Translated(in), in.Magnitude()};
  const auto isOn = [&](double across) {
    return std::abs(at(across).Distance(arc.middle) - arc.radius) < kSameArc * whole.Magnitude();
  };
  // The points at 0, 0.5 and 1 lie on the circle by construction, so only points between them can
  // show that the section is another curve.
  return isOn(0.25) && isOn(0.75) ? std::optional(arc) : std::nullopt;
}

// True if the face lies on a spline surface that ends at this edge.
bool endsAt(const TopoDS_Face& face, const TopoDS_Edge& edge)
{
  // With `false` the bounds are those of the whole surface, so an edge that merely trims the face
  // somewhere inside does not count.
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

std::optional<FilletForm> arcsOf(const TopoDS_Face& face)
{
  constexpr std::array<double, 5> kStations{0.25, 0.4, 0.5, 0.6, 0.75};   // towards its ends a fillet may run out
  constexpr double kSameRadius = 1e-4;                                    // as a share of the radius
  // Here the adaptor is limited to the bounds of the face, so the stations are shares of the part
  // in use.
  const BRepAdaptor_Surface surface(face);
  if (surface.GetType() != GeomAbs_BSplineSurface)
    return {};
  for (const bool arcsAlongU : {true, false})
  {
    std::vector<Arc> arcs;
    // Each arc is compared with the first one found. A station without an arc or with another
    // radius adds nothing, so the count falls short and this direction is given up.
    for (const double station : kStations)
      if (const std::optional<Arc> arc = arcAt(surface, arcsAlongU, station);
          arc && std::abs(arc->radius - (arcs.empty() ? *arc : arcs[0]).radius) < kSameRadius * arc->radius)
        arcs.push_back(*arc);
    if (arcs.size() < kStations.size())
      continue;
    const Arc& middle = arcs[kStations.size() / 2];
    const gp_Vec half(arcs.front().start, middle.start), whole(arcs.front().start, arcs.back().start);
    // The cross product vanishes if the arcs at the first, middle and last station start in one
    // line, which is how a surface that is straight along the edge is noticed.
    if (whole.Crossed(half).Magnitude() < Precision::Angular() * whole.SquareMagnitude())
      continue;
    gp_Pnt point;
    gp_Vec du, dv;
    surface.D1((surface.FirstUParameter() + surface.LastUParameter()) / 2,
               (surface.FirstVParameter() + surface.LastVParameter()) / 2, point, du, dv);
    // The face bulges out if its normal points away from the centre of the arc. A reversed face
    // has the opposite normal to du x dv: if that product points to the centre and the face is
    // reversed, both sides of the comparison are false and the result is true.
    const bool isOutward = gp_Vec(middle.middle, point).Dot(du.Crossed(dv)) > 0;
    return FilletForm{middle.radius, arcsAlongU, isOutward == (face.Orientation() != TopAbs_REVERSED)};
  }
  return {};
}

// True if the arcs end at this border of the face, which then runs along the rounded edge.
bool endAt(const FilletForm& form, const TopoDS_Edge& border, const TopoDS_Face& face)
{
  const int bound = parameterBoundOf(border, face);
  return bound >= 0 && (bound < 2) == form.arcsAlongU;
}

struct Ring
{
  gp_Ax1 axis;
  double tube;
};

// Returns the axis and the radius of the tube for a torus. A fillet that would cross itself as a torus is a surface of revolution
// with an arc for its profile, which counts as well.
std::optional<Ring> ringOf(const BRepAdaptor_Surface& surface)
{
  if (surface.GetType() == GeomAbs_Torus)
    return Ring{surface.Torus().Axis(), surface.Torus().MinorRadius()};
  if (surface.GetType() == GeomAbs_SurfaceOfRevolution && surface.BasisCurve()->GetType() == GeomAbs_Circle)
    return Ring{surface.AxeOfRevolution(), surface.BasisCurve()->Circle().Radius()};
  return {};
}

bool kinksLessThan(double angle, const TopoDS_Face& one, const TopoDS_Face& other, const TopoDS_Edge& edge)
{
  // If either side cannot be determined the answer is false, so an unknown angle counts as a kink.
  const auto here = sideAt(one, edge), there = sideAt(other, edge);
  return here && there && here->normal.Angle(there->normal) < angle;
}

}   // namespace

std::optional<FilletForm> splineFilletFormOf(const FacesAtEdges& facesAt, const TopoDS_Face& face)
{
  const std::optional<FilletForm> form = arcsOf(face);
  if (!form)
    return {};
  for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
  {
    const TopoDS_Edge& edge = TopoDS::Edge(shape);
    if (const TopoDS_Face next = faceAcross(facesAt, edge, face);
        endAt(*form, edge, face) && !next.IsNull() && endsAt(next, edge))
      return {};
  }
  return form;
}

std::optional<FilletForm> filletFormOf(const FacesAtEdges& facesAt, const TopoDS_Face& face)
{
  const BRepAdaptor_Surface surface(face, false);
  if (surface.GetType() == GeomAbs_Cylinder)
    return FilletForm{surface.Cylinder().Radius(), true, bulgesOut(face)};
  // On these surfaces u turns about the axis and v follows the profile, so the arcs run along v.
  // On a cylinder u itself is the angle of the arc.
  if (const std::optional<Ring> ring = ringOf(surface))
    return FilletForm{ring->tube, false, bulgesOut(face)};
  return splineFilletFormOf(facesAt, face);
}

bool mayBeFilletAlong(const FacesAtEdges& facesAt, const TopoDS_Face& face, const TopoDS_Edge& edge)
{
  const BRepAdaptor_Surface surface(face, false);
  const BRepAdaptor_Curve border(edge);
  if (surface.GetType() == GeomAbs_Cylinder)
    return border.GetType() == GeomAbs_Line;
  // The axis through the centre of the circle borrows the direction of the ring, so IsCoaxial only
  // tests whether that centre lies on the axis. IsParallel then compares the real directions and
  // accepts opposite ones too. Circles around the tube of a torus fail, as their centres lie off
  // the axis.
  if (const std::optional<Ring> ring = ringOf(surface))
    return border.GetType() == GeomAbs_Circle &&
           ring->axis.IsCoaxial(gp_Ax1(border.Circle().Location(), ring->axis.Direction()), Precision::Angular(),
                                Precision::Confusion()) &&
           ring->axis.IsParallel(border.Circle().Axis(), Precision::Angular());
  const std::optional<FilletForm> form = splineFilletFormOf(facesAt, face);
  return form && endAt(*form, edge, face);
}

bool meetNearlySmoothly(const TopoDS_Face& one, const TopoDS_Face& other, const TopoDS_Edge& edge)
{
  return kinksLessThan(kPatchKink, one, other, edge);
}

bool mayBeFittedToEachOther(const TopoDS_Face& one, const TopoDS_Face& other, const TopoDS_Edge& edge)
{
  constexpr double kFittedKink = 0.2;
  return kinksLessThan(kFittedKink, one, other, edge);
}

bool isCornerBetweenFillets(const FacesAtEdges& facesAt, const TopoDS_Face& face)
{
  // GeomAbs lists plane, cylinder, cone, sphere and torus first, so the comparison rules out all
  // of these and leaves the more general surfaces.
  if (BRepAdaptor_Surface(face, false).GetType() <= GeomAbs_Torus || filletFormOf(facesAt, face))
    return false;
  const std::vector<TopoDS_Shape> edges = entitiesOf(face, TopAbs_EDGE);
  return std::all_of(edges.begin(), edges.end(), [&](const TopoDS_Shape& shape) {
    const TopoDS_Edge& edge = TopoDS::Edge(shape);
    const TopoDS_Face next = faceAcross(facesAt, edge, face);
    // A degenerated edge is a mere point and needs no neighbour. Each other edge must have a
    // fillet across it that ends there instead of running along it.
    return BRep_Tool::Degenerated(edge) ||
           (!next.IsNull() && filletFormOf(facesAt, next) && !mayBeFilletAlong(facesAt, next, edge) &&
            mayBeFittedToEachOther(face, next, edge));
  });
}

TopoDS_Face smoothNeighbour(const FacesAtEdges& facesAt, const TopoDS_Face& face, const TopoDS_Edge& edge)
{
  const TopoDS_Face next = faceAcross(facesAt, edge, face);
  // The wider angle is granted only if one of the two faces is a spline fillet. Between other
  // faces even a slight kink ends the continuation.
  const bool goesOn = !next.IsNull() && (meetSmoothly(face, next, edge) ||
                                         (meetNearlySmoothly(face, next, edge) &&
                                          (splineFilletFormOf(facesAt, face) || splineFilletFormOf(facesAt, next))));
  return goesOn ? next : TopoDS_Face();
}

std::vector<TopoDS_Shape> supportFacesOf(const FacesAtEdges& facesAt, const TopoDS_Face& fillet)
{
  std::vector<TopoDS_Shape> between;
  // Pieces of a support that lie on one surface count once, so two results mean that the fillet
  // leans on two different surfaces.
  for (const TopoDS_Shape& edge : entitiesOf(fillet, TopAbs_EDGE))
    if (const TopoDS_Face next = smoothNeighbour(facesAt, fillet, TopoDS::Edge(edge));
        !next.IsNull() && mayBeFilletAlong(facesAt, fillet, TopoDS::Edge(edge)) &&
        std::none_of(between.begin(), between.end(), [&](const TopoDS_Shape& known) {
          return known.IsSame(next) || lieOnOneSurface(TopoDS::Face(known), next);
        }))
      between.push_back(next);
  return between;
}

TopoDS_Shape nearestEdgeBetween(const std::vector<EdgeWithFaces>& edges, const std::vector<TopoDS_Shape>& one,
                                const std::vector<TopoDS_Shape>& other, const gp_Pnt& place)
{
  TopoDS_Shape nearest;
  double least = HUGE_VAL;
  for (const auto& [edge, a, b] : edges)
    if ((contains(one, a) && contains(other, b)) || (contains(one, b) && contains(other, a)))
      if (const double distance = nearestOn(BRepAdaptor_Curve(edge), place).distance; distance < least)
      {
        least = distance;
        nearest = edge;
      }
  return nearest;
}

std::optional<FacePoint> middleOfFillet(const TopoDS_Shape& body, const TopoDS_Face& face, const gp_Pnt& near)
{
  const FacePatch patch(face);
  const std::optional<gp_Pnt2d> foot = patch.foot(near);
  const FacesAtEdges facesAt = facesAtEdges(body);
  const std::optional<FilletForm> form = filletFormOf(facesAt, face);
  if (!form || supportFacesOf(facesAt, face).size() < 2 || !foot)
    return {};
  // Across the fillet the point takes the middle of the range, along it the foot of `near`,
  // clamped to the patch. With arcs along u from 0 to 1.5 and a foot at v = 12 on a patch that
  // ends at v = 10, the result is u = 0.75, v = 10.
  const double u =
    form->arcsAlongU ? (patch.uFirst() + patch.uLast()) / 2 : std::clamp(foot->X(), patch.uFirst(), patch.uLast());
  const double v =
    form->arcsAlongU ? std::clamp(foot->Y(), patch.vFirst(), patch.vLast()) : (patch.vFirst() + patch.vLast()) / 2;
  const std::optional<gp_Dir> normal = patch.normal(u, v);
  return normal ? std::optional(FacePoint{patch.surface().Value(u, v), *normal}) : std::nullopt;
}

}   // namespace kel
