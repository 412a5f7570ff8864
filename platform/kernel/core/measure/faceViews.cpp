// A face as a piece of a surface: points, normals and parameters.
#include "kelMeasure.h"
#include "kelTopo.h"

#include "facePatch.h"
#include "guarded.h"
#include "kelBase.h"
#include "mass.h"
#include "nearest.h"
#include "planar.h"
#include "topology.h"

#include "geCurveBase.h"
#include "geOcct.h"
#include "gePlane.h"

#include <BRep_Tool.hxx>

using namespace kel;

namespace VxModeler {
namespace Topo {
namespace {

// Answers from one face, or `none` for anything else and when the engine fails.
template<class R, class F>
R ask(const ENTITY* entity, const char* operation, R none, F&& f, Guard against = Guard::faults)
{
  // R is taken from `none`, so callers pass a typed empty value where the answer is optional. What
  // `f` returns is turned into R inside the guard, so a failure there gives `none` too.
  const Face* face = asFace(entity);
  return face ? guarded(
                  operation, none, [&] { return R(f(face->shape)); }, against)
              : none;
}

template<class R, class F>
R readOff(const ENTITY* entity, const char* operation, R none, F&& f)
{
  // Like ask() but with the narrower-named guard Guard::exceptions, for questions that read a
  // surface or evaluate it at given parameters.
  return ask(entity, operation, none, f, Guard::exceptions);
}

std::optional<gp_Pln> planeOfFace(const ENTITY* entity, const char* operation)
{
  return readOff(entity, operation, std::optional<gp_Pln>(), [](const TopoDS_Face& face) { return planeOf(face); });
}

double periodOf(const ENTITY* entity, bool u)
{
  // The whole surface is asked, not the piece the face takes of it: half a cylinder still has a
  // period of 2 pi in u. 0 stands for no period, for no face and for a failure.
  return readOff(entity, "period", 0.0, [&](const TopoDS_Face& face) {
    const BRepAdaptor_Surface surface(face, false);
    return u ? (surface.IsUPeriodic() ? surface.UPeriod() : 0) : (surface.IsVPeriodic() ? surface.VPeriod() : 0);
  });
}

// The face comes back to where it began.
bool isClosed(const ENTITY* entity, bool u)
{
  return ask(entity, "isClosed", false, [&](const TopoDS_Face& face) {
    const FacePatch patch(face);
    // `share` runs along the direction in question and `across` along the other, both from 0 to 1
    // over the face's own range.
    const auto at = [&](double share, double across) {
      return patch.surface().Value(patch.uFirst() + (u ? share : across) * (patch.uLast() - patch.uFirst()),
                                   patch.vFirst() + (u ? across : share) * (patch.vLast() - patch.vFirst()));
    };
    // Start and end must meet on each of four lines, which keep off the borders because a whole
    // border may shrink to a point, as at the tip of a cone. The halfway distance shows that the
    // face really goes somewhere in between. A full cylinder of radius 5 has ends that meet and a
    // halfway point 10 away, so it is closed; half of one has ends 10 apart and is not.
    double length = 0;
    for (double across : {0.1, 0.35, 0.6, 0.85})
    {
      if (at(0, across).Distance(at(1, across)) > Query::resabs())
        return false;
      length = std::max(length, at(0, across).Distance(at(0.5, across)));
    }
    return length > Query::resabs();
  });
}

bool isSmooth(const ENTITY* entity, bool u)
{
  return ask(entity, "isC1Continuous", false, [&](const TopoDS_Face& face) {
    // Restricted to the face here, so that a kink in a part of the surface the face does not use
    // does not count. A single C1 interval means there is no break.
    const BRepAdaptor_Surface surface(face, true);
    return (u ? surface.NbUIntervals(GeomAbs_C1) : surface.NbVIntervals(GeomAbs_C1)) == 1;
  });
}

}   // namespace

bool VxKelFace::isPlanar(VxGePoint3d* point, VxGeVector3d* normal) const
{
  // Either pointer may be null, and neither target is written unless the face is planar.
  const std::optional<gp_Pln> plane = planeOfFace(m_entity, "isPlanar");
  if (plane && point)
    *point = fromGp(plane->Location());
  if (plane && normal)
    *normal = fromGp(plane->Axis().Direction());
  return plane.has_value();
}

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

bool VxKelFace::isSpline() const
{
  return readOff(m_entity, "isSpline", false, [](const TopoDS_Face& face) {
    // Judged by the kind of surface alone, so a spline that happens to be flat counts as well.
    const GeomAbs_SurfaceType type = BRepAdaptor_Surface(face, false).GetType();
    return type == GeomAbs_BSplineSurface || type == GeomAbs_BezierSurface;
  });
}

bool VxKelFace::isDegenerate() const
{
  return Query::isDegenerate(m_entity);
}

bool VxKelFace::contains(const VxGePoint3d& point) const
{
  return ask(m_entity, "contains", false, [&](const TopoDS_Face& face) {
    // The distance is to the face within its borders, so a point over a hole is not contained,
    // while one on the border is.
    const std::optional<ShapePlace> place = nearestOn(face, toGp(point));
    return place && place->distance <= Query::resabs();
  });
}

bool VxKelFace::getSnapCenter(VxGePoint3d& centre) const
{
  const auto found =
    ask(m_entity, "getSnapCenter", std::optional<gp_Pnt>(), [](const TopoDS_Face& face) -> std::optional<gp_Pnt> {
      const FacePatch patch(face);
      const BRepAdaptor_Surface& surface = patch.surface();
      // Where the axis of a round face is in the middle of it.
      const auto onAxis = [&](const gp_Ax1& axis) {
        // Any u would do: what points away from the axis drops out in the product with its
        // direction, and only the height is left. For a cylinder whose axis starts at height 0,
        // with ends at 2 and 6, the answer lies on the axis at 4.
        const double u = (patch.uFirst() + patch.uLast()) / 2;
        const gp_Pnt low = surface.Value(u, patch.vFirst()), high = surface.Value(u, patch.vLast());
        const gp_Vec middle = (gp_Vec(axis.Location(), low) + gp_Vec(axis.Location(), high)) / 2;
        return axis.Location().Translated(gp_Vec(axis.Direction()) * middle.Dot(axis.Direction()));
      };
      // A sphere or torus gives the centre of the whole surface, however small the face is. Other
      // kinds, splines among them, have no such centre and leave `centre` unwritten.
      switch (surface.GetType())
      {
      case GeomAbs_Plane: return massOf({face}).centre;
      case GeomAbs_Cylinder: return onAxis(surface.Cylinder().Axis());
      case GeomAbs_Cone: return onAxis(surface.Cone().Axis());
      case GeomAbs_Sphere: return surface.Sphere().Location();
      case GeomAbs_Torus: return surface.Torus().Location();
      default: return {};
      }
    });
  if (found)
    centre = fromGp(*found);
  return found.has_value();
}

bool VxKelFace::paramOf(const VxGePoint3d& point, double& u, double& v) const
{
  // The borders of the face are not looked at, so a point beside it or over a hole can still get
  // parameters. contains() tells whether it lies on the face.
  const auto foot = ask(m_entity, "paramOf", std::optional<gp_Pnt2d>(),
                        [&](const TopoDS_Face& face) { return FacePatch(face).foot(toGp(point)); });
  if (foot)
    foot->Coord(u, v);
  return foot.has_value();
}

int VxKelFace::evaluate(double u, double v, VxGePoint3d& point, std::vector<VxGeVector3d>* derivatives, int order) const
{
  struct Place
  {
    VxGePoint3d point;
    std::vector<VxGeVector3d> derivatives;
  };
  // The answer is -1 on failure, else the number of derivatives stored: 0 for order 0 or without a
  // vector to fill, 2 for order 1, 5 from order 2 on. What the vector held before is replaced.
  const auto found = readOff(m_entity, "evaluate", std::optional<Place>(), [&](const TopoDS_Face& face) {
    const FacePatch patch(face);
    double atU = u, atV = v;
    // On a full cylinder with u from 0 to 2 pi, a u of 7 is brought to about 0.717. Parameters
    // that no whole turns bring into the range are a failure, not clamped to its end.
    if (!patch.wrap(atU, atV))
      return std::optional<Place>();
    gp_Pnt place;
    gp_Vec du, dv, duu, dvv, duv;
    patch.surface().D2(atU, atV, place, du, dv, duu, dvv, duv);
    Place result{fromGp(place), {}};
    if (order > 0)
      result.derivatives = {fromGp(du), fromGp(dv)};
    // D2 hands out the mixed derivative last, but the caller gets it between the two pure ones:
    // du, dv, duu, duv, dvv.
    if (order > 1)
      result.derivatives.insert(result.derivatives.end(), {fromGp(duu), fromGp(duv), fromGp(dvv)});
    return std::optional<Place>(result);
  });
  if (!found)
    return -1;
  point = found->point;
  if (!derivatives)
    return 0;
  *derivatives = found->derivatives;
  return int(derivatives->size());
}

bool VxKelFace::evalNormal(double u, double v, VxGeVector3d& normal) const
{
  const auto found =
    readOff(m_entity, "evalNormal", std::optional<gp_Dir>(), [&](const TopoDS_Face& face) -> std::optional<gp_Dir> {
      const FacePatch patch(face);
      double atU = u, atV = v;
      // Only the range is tested, not the loops, so parameters that fall in a hole of the face
      // still give a normal.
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
  const auto found =
    ask(m_entity, "evalNormalAtPoint", std::optional<Place>(), [&](const TopoDS_Face& face) -> std::optional<Place> {
      // Two searches are needed. nearestOn() finds the closest place on the face with its borders,
      // but a normal is asked for by parameters, and foot() finds those for the place just found.
      // The place is not limited by distance, so a far point gets an answer too. `foot` receives
      // the place on the face, not the given point.
      const std::optional<ShapePlace> place = nearestOn(face, toGp(point));
      if (!place)
        return {};
      const FacePatch patch(face);
      const std::optional<gp_Pnt2d> at = patch.foot(place->point);
      // Fails where the surface has no normal, as at the tip of a cone, even though the nearest
      // place was found.
      const std::optional<gp_Dir> there = at ? patch.normal(at->X(), at->Y()) : std::nullopt;
      return there ? std::optional<Place>(Place{place->point, *there}) : std::nullopt;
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
  // This is the surface the face lies on, moved to where the face is. The loops and the
  // orientation of the face are not part of it, so its normal may point against that of
  // evalNormal(). Null for anything but a face and on failure.
  return ask(m_entity, "getSurface", static_cast<VxGeSurface*>(nullptr),
             [](const TopoDS_Face& face) { return fromGeom(BRep_Tool::Surface(face)); });
}

}   // namespace Topo
}   // namespace VxModeler
