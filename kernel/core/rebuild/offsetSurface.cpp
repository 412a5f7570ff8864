#include "offsetSurface.h"

#include "engineOffset.h"

#include "../planar.h"
#include "../shape/pcurves.h"
#include "../shape/shapes.h"
#include "../shape/splineSurfaces.h"
#include "../shape/splines.h"
#include "../shape/surfaceSeams.h"
#include "../tolerances.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <optional>

namespace kel {

Handle(Geom_Surface) flatSurface(const TopoDS_Face& face, const gp_Pln& plane)
{
  const gp_Dir out = plane.Axis().Direction();
  return new Geom_Plane(plane.Location(), face.Orientation() == TopAbs_REVERSED ? out.Reversed() : out);
}

Handle(Geom_Surface) bareSurface(const TopoDS_Face& face)
{
  Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  if (const auto trimmed = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface); !trimmed.IsNull())
    surface = trimmed->BasisSurface();
  return surface;
}

Handle(Geom_Surface) sweptLike(const Handle(Geom_SweptSurface) & swept, const Handle(Geom_Curve) & outline)
{
  if (outline.IsNull())
    return {};
  if (const auto turned = Handle(Geom_SurfaceOfRevolution)::DownCast(swept); !turned.IsNull())
    return new Geom_SurfaceOfRevolution(outline, turned->Axis());
  return new Geom_SurfaceOfLinearExtrusion(outline, swept->Direction());
}

namespace {

// Extends an open curve at both ends, except at an end that lies on the axis of revolution.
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

// Returns the normal of the plane in which the outline of a swept surface is offset. Nothing if the outline does not lie in one
// plane with the axis of revolution.
std::optional<gp_Dir> acrossOutline(const Handle(Geom_SweptSurface) & swept)
{
  const auto turned = Handle(Geom_SurfaceOfRevolution)::DownCast(swept);
  if (turned.IsNull())
    return swept->Direction();
  constexpr int kSteps = 20;
  const Handle(Geom_Curve) curve = swept->BasisCurve();
  gp_Vec normal;
  for (int i = 0; i <= kSteps; ++i)
  {
    const double share = double(i) / kSteps;
    const gp_Vec out(turned->Axis().Location(),
                     curve->Value(curve->FirstParameter() * (1 - share) + curve->LastParameter() * share));
    if (normal.Magnitude() < Precision::Confusion())
      normal = out.Crossed(swept->Direction());
    else if (std::abs(out.Dot(gp_Dir(normal))) > Precision::Confusion())
      return {};
  }
  return normal.Magnitude() < Precision::Confusion() ? std::nullopt : std::optional(gp_Dir(normal));
}

// Makes the offset of an outline end on the axis of revolution again, like the outline itself. If the outline meets the axis at an
// angle, its offset ends before the axis or beyond it.
Handle(Geom_BSplineCurve)
  endingOn(const gp_Ax1& axis, const gp_Dir& across, const Geom_Curve& outline, Handle(Geom_BSplineCurve) parallel)
{
  constexpr int kHalvings = 60;
  const gp_Vec side = axis.Direction().Crossed(across);
  const double middle = (outline.FirstParameter() + outline.LastParameter()) / 2;
  const double sense = gp_Vec(axis.Location(), outline.Value(middle)).Dot(side) > 0 ? 1 : -1;
  const auto radiusAt = [&](double at) { return sense * gp_Vec(axis.Location(), parallel->Value(at)).Dot(side); };
  for (const bool atEnd : {false, true})
  {
    const auto endOf = [&](const Geom_Curve& curve) { return atEnd ? curve.LastParameter() : curve.FirstParameter(); };
    const double gap = radiusAt(endOf(*parallel));
    if (gp_Lin(axis).Distance(outline.Value(endOf(outline))) > Precision::Confusion() || 2 * std::abs(gap) < kJoinGap)
      continue;
    const gp_Vec way = tangentAt(*parallel, endOf(*parallel)).derivative;
    const double speed = way.Dot(side) * sense * (atEnd ? -1 : 1);
    if (gap > 0 && speed > 0)
      if (const auto more = extended(parallel, 2 * gap * way.Magnitude() / speed, atEnd, Extension::natural);
          !more.IsNull())
      {
        // An extension at the start shifts all parameters. They are shifted back, because the pcurves of the face's edges refer to
        // the old ones.
        const double shift = atEnd ? 0 : parallel->LastParameter() - more->LastParameter();
        TColStd_Array1OfReal knots = more->Knots();
        for (double& knot : knots)
          knot += shift;
        more->SetKnots(knots);
        parallel = more;
      }
    double inside = (parallel->FirstParameter() + parallel->LastParameter()) / 2, beyond = endOf(*parallel);
    if (radiusAt(inside) < 0 || radiusAt(beyond) > 0)
      continue;
    for (int i = 0; i < kHalvings; ++i)
      (radiusAt((inside + beyond) / 2) > 0 ? inside : beyond) = (inside + beyond) / 2;
    parallel->Segment(atEnd ? parallel->FirstParameter() : inside, atEnd ? inside : parallel->LastParameter());
  }
  return parallel;
}

// Offsets the extruded or revolved surface of a face by offsetting its outline. The result extends beyond the edges of the face,
// because the faces around it may have moved as well.
Handle(Geom_Surface) offsetSwept(const TopoDS_Face& face, double distance)
{
  const auto swept = Handle(Geom_SweptSurface)::DownCast(bareSurface(face));
  const std::optional<gp_Dir> across = swept.IsNull() ? std::nullopt : acrossOutline(swept);
  if (!across)
    return {};
  const auto turned = Handle(Geom_SurfaceOfRevolution)::DownCast(swept);
  const Handle(Geom_BSplineCurve) parallel =
    offsetCurve(longer(swept->BasisCurve(), 4 * std::abs(distance), turned),
                face.Orientation() == TopAbs_REVERSED ? -distance : distance, *across);
  const std::vector<TopoDS_Shape> borders = entitiesOf(face, TopAbs_EDGE);
  const bool hasApex = std::any_of(borders.begin(), borders.end(), [](const TopoDS_Shape& border) {
    return BRep_Tool::Degenerated(TopoDS::Edge(border));
  });
  return sweptLike(swept, turned.IsNull() || parallel.IsNull() || !hasApex
                            ? parallel
                            : endingOn(turned->Axis(), *across, *swept->BasisCurve(), parallel));
}

}   // namespace

Handle(Geom_Surface) offsetSweptSurface(const Handle(Geom_SweptSurface) & swept, double distance)
{
  const std::optional<gp_Dir> across = acrossOutline(swept);
  return across ? sweptLike(swept, offsetCurve(swept->BasisCurve(), distance, *across)) : nullptr;
}

Handle(Geom_Surface) asSwept(const Handle(Geom_Surface) & surface)
{
  const auto moved = Handle(Geom_OffsetSurface)::DownCast(surface);
  const auto swept = moved.IsNull() ? nullptr : Handle(Geom_SweptSurface)::DownCast(moved->BasisSurface());
  if (swept.IsNull())
    return {};
  constexpr int kSteps = 16;
  double left = 0, right = 0, low = 0, high = 0;
  swept->Bounds(left, right, low, high);
  const double start = std::max(left, 0.), from = swept->BasisCurve()->FirstParameter(),
               length = swept->BasisCurve()->LastParameter() - from;
  const bool isTurned = swept->IsKind(STANDARD_TYPE(Geom_SurfaceOfRevolution));
  for (const double side : {1, -1})
  {
    const Handle(Geom_Surface) same = offsetSweptSurface(swept, side * moved->Offset());
    if (same.IsNull())
      return {};
    double miss = 0;
    for (int i = 0; i <= kSteps; ++i)
    {
      const double along = from + length * i / kSteps, u = isTurned ? start : along, v = isTurned ? along : 0;
      miss = std::max(miss, same->Value(u, v).Distance(moved->Value(u, v)));
    }
    if (miss < Precision::Confusion())
      return same;
  }
  return {};
}

Handle(Geom_Surface) offsetSurface(const TopoDS_Face& face, double distance)
{
  if (const std::optional<gp_Pln> plane = planeOf(face))
    return flatSurface(face, plane->Translated(gp_Vec(plane->Axis().Direction()) * distance));
  if (!survivesOffset(face, distance))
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
    // The engine has no torus without a hole, so the result is a revolved arc that ends at the axis. If the arc would close there,
    // it ends a little earlier.
    constexpr double kOpen = 0.95 * M_PI;
    const double end = std::min(std::acos(std::max(-ring / tube, -1.0)), kOpen);
    return torusAsRevolution(torus, tube, -end, end);
  }
  case GeomAbs_SurfaceOfExtrusion:
  case GeomAbs_SurfaceOfRevolution: return offsetSwept(face, distance);
  default: return {};
  }
}

Handle(Geom_Surface) offsetSpline(const TopoDS_Face& face, double distance)
{
  const Handle(Geom_BSplineSurface) own = splineSurfaceOf(face);
  if (own.IsNull())
    return {};
  const Handle(Geom_BSplineSurface) surface = clamped(own);
  const ClosedDirections closed(surface);
  const auto extendedBy = [&](double length) {
    Handle(Geom_BSplineSurface) longer = surface;
    for (const int direction : {0, 1})
      if (!(direction ? closed.v : closed.u))
        for (const bool atEnd : {false, true})
          if (const Handle(Geom_BSplineSurface) more = prolonged(longer, direction, atEnd, length); !more.IsNull())
            longer = more;
    return longer;
  };
  const double along = face.Orientation() == TopAbs_REVERSED ? -distance : distance;
  Handle(Geom_BSplineSurface) parallel = offsetSplineSurface(extendedBy(4 * std::abs(distance)), along);
  // Tight corners between fillets fold up if they are extended that far.
  if (parallel.IsNull())
    parallel = offsetSplineSurface(extendedBy(std::abs(distance)), along);
  if (parallel.IsNull())
    return {};
  // If the surface is not quite smooth at its seam, its offset gapes or overlaps there. If this is slight, both sides are moved to
  // the middle.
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
  for (int v = 1; closed.u && v <= vs; ++v)
    join(1, v, us, v);
  for (int u = 1; closed.v && u <= us; ++u)
    join(u, 1, u, vs);
  return closes ? Handle(Geom_Surface)(parallel) : nullptr;
}

}   // namespace kel
