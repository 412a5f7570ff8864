// Exported functions that read the surface of a face: points, normals, parameters, loops.
#include "geCurveBase.h"
#include "geOcct.h"
#include "gePlane.h"
#include "guardedReads.h"
#include "kelBase.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "nearest.h"
#include "planar.h"
#include "shape/shapes.h"
#include "splineFoot.h"
#include "surf/hostCurves.h"
#include "tolerances.h"
#include "tree/topology.h"

#include "../shape/facePatch.h"

#include <BRepAdaptor_Curve2d.hxx>
#include <BRep_Tool.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>

using namespace kel;

namespace VxModeler {
namespace Topo {
namespace {

// The kel:: prefix is needed: an unqualified call would find this function and hide the one that
// works on a surface. The adaptor is not restricted to the face, since the period belongs to the
// whole surface. A null node gives 0.
double periodOf(const ENTITY* entity, bool u)
{
  return readQuickly<double>(asFace(entity), "period", [&](const TopoDS_Face& face) {
    return kel::periodOf(BRepAdaptor_Surface(face, false), u);
  });
}

// True if the ends of the face's parameter range in u or v coincide in space.
bool isClosed(const ENTITY* entity, bool u)
{
  return readGuarded<bool>(asFace(entity), "isClosed", [&](const TopoDS_Face& face) {
    const FacePatch patch(face);
    // `share` runs along the tested direction and `across` along the other one, both as fractions
    // of the face's range. With `u` true, at(0, 0.35) is the point at the first u and 35% of the
    // way through v.
    const auto at = [&](double share, double across) {
      return patch.surface().Value(patch.uFirst() + (u ? share : across) * (patch.uLast() - patch.uFirst()),
                                   patch.vFirst() + (u ? across : share) * (patch.vLast() - patch.vFirst()));
    };
    // Keeps the largest distance from the start to the middle over the four sampled lines. For a
    // full cylinder of radius 5, tested around its axis, this is 10.
    double length = 0;
    for (double across : {0.1, 0.35, 0.6, 0.85})
    {
      if (at(0, across).Distance(at(1, across)) > Query::resabs())
        return false;
      length = std::max(length, at(0, across).Distance(at(0.5, across)));
    }
    // Where all sampled lines shrink to points, their ends coincide too, but the face is not
    // closed there. So at least one line must have a real extent.
    return length > Query::resabs();
  });
}

// Returns the parameters of a point's foot on the surface, as FacePatch::foot does, but fast for many points.
std::optional<gp_Pnt2d> footOn(const FacePatch& patch, const gp_Pnt& point)
{
  // The spline search comes first. Where it gives no foot, the general search of the patch takes
  // over.
  const std::optional<SplineSearch::Foot> foot = splineFootOf(patch.face(), point);
  if (!foot)
    return patch.foot(point);
  double u = foot->place.X(), v = foot->place.Y();
  patch.wrap(u, v);
  return gp_Pnt2d(u, v);
}

// One C1 interval means that no kink interrupts the surface in this direction. The adaptor is
// restricted to the face here, so a kink outside the face's parameter range does not count.
bool isSmooth(const ENTITY* entity, bool u)
{
  return readGuarded<bool>(asFace(entity), "isC1Continuous", [&](const TopoDS_Face& face) {
    const BRepAdaptor_Surface surface(face, true);
    return (u ? surface.NbUIntervals(GeomAbs_C1) : surface.NbVIntervals(GeomAbs_C1)) == 1;
  });
}

// True if the surface has a tangent plane at a pole, as a sphere has. False for a pointed one, like the apex of a cone.
bool isRoundAt(const BRepAdaptor_Surface& surface, const BRepAdaptor_Curve2d& pole)
{
  // Samples lie at 0, 1/3 and 2/3 of the pole. The end is left out because on a full turn it would
  // repeat the start.
  const double first = pole.FirstParameter(), third = (pole.LastParameter() - first) / 3;
  const auto wayAt = [&](int i) {
    const TangentPlane there = tangentPlaneAt(surface, pole.Value(first + i * third));
    return (there.du + there.dv).Normalized();   // the derivative along the pole is zero
  };
  // Each cross product is the normal of the plane through two neighbouring directions that leave
  // the pole. On a sphere all directions lie in the tangent plane, so both normals agree. On a
  // full cone with a half angle of 45 degrees they differ by about 101 degrees.
  const gp_Vec middle = wayAt(1), one = wayAt(0).Crossed(middle), other = middle.Crossed(wayAt(2));
  // Nearly parallel directions define no plane and give false. The magnitudes must be tested
  // first, because Angle throws for a null vector.
  return one.Magnitude() > kSmoothAngle && other.Magnitude() > kSmoothAngle && one.Angle(other) < kSmoothAngle;
}

}   // namespace

// Both outputs are optional and stay unchanged if the face is not planar. The point is the origin
// of the plane, which need not lie within the face.
bool VxKelFace::isPlanar(VxGePoint3d* point, VxGeVector3d* normal) const
{
  const auto plane = readQuickly<std::optional<gp_Pln>>(asFace(m_entity), "isPlanar", planeOf);
  if (plane && point)
    *point = fromGp(plane->Location());
  if (plane && normal)
    *normal = fromGp(plane->Axis().Direction());
  return plane.has_value();
}

// Reads into local variables first, so `plane` changes only on success.
bool VxKelFace::getPlane(VxGePlane& plane) const
{
  VxGePoint3d point;
  VxGeVector3d normal;
  if (!isPlanar(&point, &normal))
    return false;
  plane.set(point, normal);
  return true;
}

bool VxKelFace::getPlanarFaceNormal(VxGeVector3d& normal) const
{
  return isPlanar(nullptr, &normal);
}

// Bezier surfaces count as splines. A surface extruded or revolved from a spline curve has a type
// of its own and gives false.
bool VxKelFace::isSpline() const
{
  return readQuickly<bool>(asFace(m_entity), "isSpline", [](const TopoDS_Face& face) {
    const GeomAbs_SurfaceType type = BRepAdaptor_Surface(face, false).GetType();
    return type == GeomAbs_BSplineSurface || type == GeomAbs_BezierSurface;
  });
}

bool VxKelFace::isDegenerate() const
{
  return Query::isDegenerate(m_entity);
}

// Measures the distance to the nearest point of the face, so a point that lies outside a border by
// no more than the tolerance still counts as contained.
bool VxKelFace::contains(const VxGePoint3d& point) const
{
  return readGuarded<bool>(asFace(m_entity), "contains", [&](const TopoDS_Face& face) {
    const std::optional<ShapePlace> place = nearestOnFace(FacePatch(face), toGp(point));
    return place && place->distance <= Query::resabs();
  });
}

bool VxKelFace::getSnapCenter(VxGePoint3d& centre) const
{
  using Centre = std::optional<gp_Pnt>;
  const Centre found = readGuarded<Centre>(asFace(m_entity), "getSnapCenter", [&](const TopoDS_Face& face) -> Centre {
    const FacePatch patch(face);
    const BRepAdaptor_Surface& surface = patch.surface();
    // Returns the point of the axis halfway along the face.
    const auto onAxis = [&](const gp_Ax1& axis) {
      const double u = (patch.uFirst() + patch.uLast()) / 2;
      const gp_Pnt low = surface.Value(u, patch.vFirst()), high = surface.Value(u, patch.vLast());
      // The mean of the two vectors still has a part perpendicular to the axis, which the dot
      // product below removes. If the ends of a cylinder lie 2 and 8 along its axis, the result
      // lies 5 along it.
      const gp_Vec middle = (gp_Vec(axis.Location(), low) + gp_Vec(axis.Location(), high)) / 2;
      return axis.Location().Translated(gp_Vec(axis.Direction()) * middle.Dot(axis.Direction()));
    };
    switch (surface.GetType())
    {
    // A plane has no centre of its own, so the centroid of the face is taken.
    case GeomAbs_Plane: return Analyze::centroid(entity(), centre, 0) ? Centre(toGp(centre)) : Centre();
    case GeomAbs_Cylinder: return onAxis(surface.Cylinder().Axis());
    case GeomAbs_Cone: return onAxis(surface.Cone().Axis());
    // The centre of a sphere or torus is that of the whole surface, however small the part that
    // the face covers.
    case GeomAbs_Sphere: return surface.Sphere().Location();
    case GeomAbs_Torus: return surface.Torus().Location();
    default: return {};
    }
  });
  if (found)
    centre = fromGp(*found);
  return found.has_value();
}

std::vector<VxGePoint3d> VxKelFace::getApexes() const
{
  using Tips = std::vector<VxGePoint3d>;
  return readQuickly<Tips>(asFace(m_entity), "getApexes", [](const TopoDS_Face& face) {
    const BRepAdaptor_Surface surface(face, false);
    Tips tips;
    // A degenerated edge has shrunk to a point but still has a curve in parameter space, along
    // which isRoundAt can compare directions. A cone that reaches its tip yields that tip, while
    // the poles of a sphere are dropped.
    for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
      if (const TopoDS_Edge& edge = TopoDS::Edge(shape);
          BRep_Tool::Degenerated(edge) && !isRoundAt(surface, BRepAdaptor_Curve2d(edge, face)))
        tips.push_back(fromGp(BRep_Tool::Pnt(TopExp::FirstVertex(edge))));
    return tips;
  });
}

// The distance is not checked: a point off the surface gets the parameters of its foot. Without a
// foot, `u` and `v` stay unchanged.
bool VxKelFace::paramOf(const VxGePoint3d& point, double& u, double& v) const
{
  const auto foot = readGuarded<std::optional<gp_Pnt2d>>(
    asFace(m_entity), "paramOf", [&](const TopoDS_Face& face) { return footOn(FacePatch(face), toGp(point)); });
  if (foot)
    foot->Coord(u, v);
  return foot.has_value();
}

// Returns the number of derivatives delivered, or -1 on failure, which leaves the outputs
// unchanged. Order 0 gives 0, order 1 gives 2 and higher orders give 5, but without a vector for
// them the result is 0.
int VxKelFace::evaluate(double u, double v, VxGePoint3d& point, std::vector<VxGeVector3d>* derivatives, int order) const
{
  struct Place
  {
    VxGePoint3d point;
    std::vector<VxGeVector3d> derivatives;
  };
  using Found = std::optional<Place>;
  const Found found = readQuickly<Found>(asFace(m_entity), "evaluate", [&](const TopoDS_Face& face) -> Found {
    const FacePatch patch(face);
    double atU = u, atV = v;
    if (!patch.wrap(atU, atV))
      return {};
    gp_Pnt place;
    gp_Vec du, dv, duu, dvv, duv;
    patch.surface().D2(atU, atV, place, du, dv, duu, dvv, duv);
    Place result{fromGp(place), {}};
    if (order > 0)
      result.derivatives = {fromGp(du), fromGp(dv)};
    // The sequence is du, dv, duu, duv, dvv. D2 delivers dvv before duv, so the two are swapped
    // here.
    if (order > 1)
      result.derivatives.insert(result.derivatives.end(), {fromGp(duu), fromGp(duv), fromGp(dvv)});
    return result;
  });
  if (!found)
    return -1;
  point = found->point;
  if (!derivatives)
    return 0;
  *derivatives = found->derivatives;
  return int(derivatives->size());
}

// Unlike evaluate, this does not pass the parameters through wrap, so it cannot reject any. A
// failure yields a default point.
VxGePoint3d VxKelFace::pointAt(double u, double v) const
{
  return readQuickly<VxGePoint3d>(asFace(m_entity), "pointAt", [&](const TopoDS_Face& face) {
    return fromGp(BRepAdaptor_Surface(face, false).Value(u, v));
  });
}

bool VxKelFace::evalNormal(double u, double v, VxGeVector3d& normal) const
{
  using Found = std::optional<gp_Dir>;
  const Found found = readQuickly<Found>(asFace(m_entity), "evalNormal", [&](const TopoDS_Face& face) -> Found {
    const FacePatch patch(face);
    double atU = u, atV = v;
    if (!patch.wrap(atU, atV))
      return {};
    return patch.normal(atU, atV);
  });
  if (found)
    normal = fromGp(*found);
  return found.has_value();
}

bool VxKelFace::evalNormalAtPoint(const VxGePoint3d& point, VxGeVector3d& normal, VxGePoint3d* foot) const
{
  struct Place
  {
    gp_Pnt point;
    gp_Dir normal;
  };
  using Found = std::optional<Place>;
  const Found found = readGuarded<Found>(asFace(m_entity), "evalNormalAtPoint", [&](const TopoDS_Face& face) -> Found {
    const FacePatch patch(face);
    const std::optional<ShapePlace> place = nearestOnFace(patch, toGp(point));
    if (!place)
      return {};
    // Looks up the parameters of the nearest point of the face, not of the given point. So a point
    // beyond a border gets the normal at that border.
    const std::optional<gp_Pnt2d> at = footOn(patch, place->point);
    const std::optional<gp_Dir> there = at ? patch.normal(at->X(), at->Y()) : std::nullopt;
    // Both outputs depend on a foot and a normal being found, so neither is written if one is
    // missing.
    return there ? Found({place->point, *there}) : std::nullopt;
  });
  if (!found)
    return false;
  normal = fromGp(found->normal);
  if (foot)
    *foot = fromGp(found->point);
  return true;
}

bool VxKelFace::isClosedInU() const
{
  return isClosed(m_entity, true);
}
bool VxKelFace::isClosedInV() const
{
  return isClosed(m_entity, false);
}
bool VxKelFace::isC1ContinuousInU() const
{
  return isSmooth(m_entity, true);
}
bool VxKelFace::isC1ContinuousInV() const
{
  return isSmooth(m_entity, false);
}
double VxKelFace::getPeriodU() const
{
  return periodOf(m_entity, true);
}
double VxKelFace::getPeriodV() const
{
  return periodOf(m_entity, false);
}

VxGeSurface* VxKelFace::getSurface() const
{
  // The surface comes without the orientation of the face, so a reversed face gives the same one.
  return readGuarded<VxGeSurface*>(asFace(m_entity), "getSurface",
                                   [](const TopoDS_Face& face) { return fromGeom(BRep_Tool::Surface(face)); });
}

bool VxKelFace::getCurvesLoops(std::vector<std::vector<VxGeCurve3d*>>& loops, bool) const
{
  using Loops = std::vector<std::vector<HostCurve>>;
  const Face* face = asFace(m_entity);
  if (!face)
    return false;
  // A null face leaves `loops` as it was. After this line, a failure leaves it empty.
  loops.clear();
  std::optional<Loops> found = guardedOptional<Loops>("getCurvesLoops", [&]() -> std::optional<Loops> {
    Loops all;
    for (const Loop* loop : face->loops)
    {
      all.emplace_back();
      for (const Coedge* use : *loop)
      {
        // Orients the edge as the loop passes through it, so the conversion sees the direction of
        // the loop rather than that of the edge.
        const TopoDS_Shape along = use->edge->shape.Oriented(use->reversed ? TopAbs_REVERSED : TopAbs_FORWARD);
        // One curve that cannot be converted discards the whole result, so a caller never gets
        // incomplete loops.
        if (!all.back().emplace_back(hostCurveOf(TopoDS::Edge(along))))
          return {};
      }
    }
    return all;
  });
  if (!found)
    return false;
  // Ownership passes to the caller only now, when every curve of every loop exists. Until then the
  // HostCurve objects hold them.
  for (std::vector<HostCurve>& curves : *found)
  {
    loops.emplace_back();
    for (HostCurve& curve : curves)
      loops.back().push_back(curve.release());
  }
  return true;
}

}   // namespace Topo
}   // namespace VxModeler
