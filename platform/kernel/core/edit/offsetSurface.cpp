/*
 * Finds the surface on which a face lies once it has moved by a signed distance along its outward
 * normal. offsetSurface shifts planes, cylinders, cones, spheres and tori by their own parameters
 * and hands swept surfaces to offsetSwept, which sweeps a parallel of the profile curve again.
 * offsetSpline works on the spline under a face, lengthened at its open borders and joined again
 * at its seams. A null handle means that no surface was found, so callers have to test for it.
 */
#include "offsetSurface.h"

#include "skins.h"

#include "../planar.h"
#include "../shape/edgeOnSurface.h"
#include "../shape/seamAside.h"
#include "../surf/parallelSurface.h"
#include "../surf/splineSurfaces.h"
#include "../surf/splines.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <Precision.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

Handle(Geom_Surface) flatSurface(const TopoDS_Face& face, const gp_Pln& plane)
{
  // `plane` has to point out of the body. A reversed face shows the back of its surface, so the
  // normal is turned round here and the face's orientation turns it out again.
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
  // An end on the axis stays where it is, as a profile drawn past it would make the turned surface
  // cross itself. An end that cannot be extended is left as it was.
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
  // The trimming wrapper would hide the swept type from the cast below.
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
      // The first point off the axis fixes the plane; points on the axis give a zero product and
      // are passed over. For later points the dot product is their distance from that plane.
      if (normal.Magnitude() < Precision::Confusion())
        normal = out.Crossed(across);
      else if (std::abs(out.Dot(gp_Dir(normal))) > Precision::Confusion())
        return {};
    }
    if (normal.Magnitude() < Precision::Confusion())
      return {};
    // The curve's tangent crossed with `across` is the surface's own normal, for extrusions and
    // revolutions alike. That depends on `out` being the first factor above.
    across = normal;
  }
  // The distance counts along the outward side of the face, the parallel along the surface's own
  // normal, so the sign changes for reversed faces.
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
  // Planes come before the check for room, as they have no radius that could be used up.
  if (const std::optional<gp_Pln> plane = planeOf(face))
    return flatSurface(face, plane->Translated(gp_Vec(plane->Axis().Direction()) * distance));
  if (!hasRoom(face, distance))
    return {};

  const BRepAdaptor_Surface surface(face, false);
  // What bulges out grows when moved outwards, what is hollow shrinks: a hole of radius 5 moved by
  // 1 gets radius 4.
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
    // A slide along the axis moves the wall squarely by the slide times the sine of the angle: at
    // 30 degrees, a growth of 1 takes a slide of 2. A negative angle, of a cone that narrows along
    // its axis, turns the slide round.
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
    // The engine knows no ring without a hole. What is left of it is an arc.
    const double end = std::acos(std::max(-ring / tube, -1.0));
    // The arc ends where it meets the axis: with ring 3 and tube 5 the angle is acos(-0.6), about
    // 127 degrees, and 3 + 5 * -0.6 is 0. The clamp is for a tube barely shorter than the ring,
    // whose quotient falls below -1.
    return turnedArc(torus, tube, -end, end);
  }
  case GeomAbs_SurfaceOfExtrusion:
  case GeomAbs_SurfaceOfRevolution: return offsetSwept(face, distance);
  // On null, parallelByFaces goes on to offsetSpline.
  default: return {};
  }
}

Handle(Geom_Surface) offsetSpline(const TopoDS_Face& face, double distance)
{
  const Handle(Geom_BSplineSurface) own = splineUnder(face);
  if (own.IsNull())
    return {};
  const Handle(Geom_BSplineSurface) surface = clamped(own);
  // Asked before the surface grows, as the answer decides both which ways are lengthened and which
  // borders are joined at the end.
  const ClosedWays closed(surface);
  // Each extension builds on the one before, so those along v also fill the corners beyond those
  // along u.
  Handle(Geom_BSplineSurface) longer = surface;
  for (const int direction : {0, 1})
    if (!(direction ? closed.v : closed.u))
      for (const bool atEnd : {false, true})
        if (const Handle(Geom_BSplineSurface) more = prolonged(longer, direction, atEnd, 4 * std::abs(distance));
            !more.IsNull())
          longer = more;
  const Handle(Geom_BSplineSurface) parallel =
    parallelSurface(longer, face.Orientation() == TopAbs_REVERSED ? -distance : distance);
  if (parallel.IsNull())
    return {};
  // A slight kink at the seam makes it gape or overlap, along the surface. Half of that on either side does not show.
  constexpr double kSlight = 0.02;
  const int us = parallel->NbUPoles(), vs = parallel->NbVPoles();
  bool closes = true;
  // The gap is measured before it is closed. At distance 5 it has to be below 0.1, so a pole
  // shifts by less than 0.05; one wider gap and the whole surface is given up.
  const auto join = [&](int u, int v, int otherU, int otherV) {
    const gp_Pnt one = parallel->Pole(u, v), other = parallel->Pole(otherU, otherV);
    const gp_Pnt middle((one.XYZ() + other.XYZ()) / 2);
    closes &= one.Distance(other) < kSlight * std::abs(distance);
    parallel->SetPole(u, v, middle);
    parallel->SetPole(otherU, otherV, middle);
  };
  for (int v = 1; closed.u && v <= vs; v++)
    join(1, v, us, v);
  // Where both ways close, this pass averages corners that the first has already paired, so all
  // four end in one point.
  for (int u = 1; closed.v && u <= us; u++)
    join(u, 1, u, vs);
  return closes ? Handle(Geom_Surface)(parallel) : nullptr;
}

}   // namespace kel
