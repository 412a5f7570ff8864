/*
 * Converts transforms, curves and surfaces to and from Open CASCADE by testing the kind of the
 * source and building its counterpart. Curves without a direct counterpart go through a spline,
 * and surfaces that are not planes stay wrapped engine handles. A curve travels with its bounds,
 * since the engine's lines, circles and ellipses have none. toGeom may rewrite them, so a caller
 * must use the returned first and last, not the interval of the source.
 */
#include "geOcct.h"

#include <GeomConvert.hxx>
#include <Geom_BezierCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>

#include "faceSurface.h"
#include "geEntities.h"
#include "nurb.h"

bool toGp(const VxGeMatrix3d& matrix, gp_Trsf& transform)
{
  // gp_Trsf holds one scale factor and a rotation, so SetValues would force a sheared matrix into
  // that form without reporting it. On this return the output is untouched.
  if (!matrix.isUniScaledOrtho())
    return false;
  const auto& e = matrix.entry;
  return vxge::guarded(false, [&] {
    transform.SetValues(e[0][0], e[0][1], e[0][2], e[0][3], e[1][0], e[1][1], e[1][2], e[1][3], e[2][0], e[2][1],
                        e[2][2], e[2][3]);
    return true;
  });
}

gp_GTrsf toGpGeneral(const VxGeMatrix3d& matrix)
{
  gp_GTrsf transform;
  // The engine counts rows and columns from 1, and the bottom row is not carried over.
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 4; ++column)
      transform.SetValue(row + 1, column + 1, matrix(row, column));
  return transform;
}

VxGeMatrix3d fromGp(const gp_Trsf& transform)
{
  VxGeMatrix3d matrix;
  // Value already includes the scale factor of the transform.
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 4; ++column)
      matrix(row, column) = transform.Value(row + 1, column + 1);
  return matrix;
}

Handle(Geom_Curve) toGeom(const VxGeCurve3d& curve, double& first, double& last)
{
  VxGeInterval interval;
  if (!curve.getInterval(interval))
    return nullptr;
  first = interval.lowerBound();
  last = interval.upperBound();
  return vxge::guarded<Handle(Geom_Curve)>(nullptr, [&]() -> Handle(Geom_Curve) {
    if (curve.isKindOf(VxGe::kLinearEnt3d))
    {
      VxGePoint3d point;
      VxGeVector3d along;
      // A line without a lower bound is anchored at its parameter 0, because an infinite parameter
      // cannot be evaluated.
      const double origin = interval.isBoundedBelow() ? first : 0.0;
      curve.evaluate(origin, point, &along, 1);
      // The engine's lines are parametrised by length.
      const double speed = along.length();
      // Overwrites first, so the next line must use origin. With the interval [2, 4] and a
      // derivative of length 3, the bounds become 0 and (4 - 2) * 3 = 6.
      first = interval.isBoundedBelow() ? 0.0 : -Precision::Infinite();
      last = interval.isBoundedAbove() ? (last - origin) * speed : Precision::Infinite();
      return new Geom_Line(toGp(point), gp_Dir(toGp(along)));
    }
    if (curve.type() == VxGe::kCircArc3d)
    {
      const auto& arc = static_cast<const VxGeCircArc3d&>(curve);
      // Angle zero lies at refVec, so the bounds taken from the interval stay valid.
      const gp_Ax2 axes(toGp(arc.center()), gp_Dir(toGp(arc.normal())), gp_Dir(toGp(arc.refVec())));
      return new Geom_Circle(axes, arc.radius());
    }
    if (curve.type() == VxGe::kEllipArc3d)
    {
      const auto& arc = static_cast<const VxGeEllipArc3d&>(curve);
      first = arc.startAng();
      last = arc.endAng();
      if (arc.majorRadius() >= arc.minorRadius())
        return new Geom_Ellipse(gp_Ax2(toGp(arc.center()), gp_Dir(toGp(arc.normal())), gp_Dir(toGp(arc.majorAxis()))),
                                arc.majorRadius(), arc.minorRadius());
      // The engine wants the longer axis first. That is our second axis, which comes a quarter turn later.
      constexpr double kQuarter = 1.5707963267948966;
      // With radii 2 and 5, the angles 0 to 90 degrees become -90 to 0. The new second axis is the
      // reverse of majorAxis, so -90 degrees still gives the point at 2 * majorAxis.
      first -= kQuarter;
      last -= kQuarter;
      return new Geom_Ellipse(gp_Ax2(toGp(arc.center()), gp_Dir(toGp(arc.normal())), gp_Dir(toGp(arc.minorAxis()))),
                              arc.minorRadius(), arc.majorRadius());
    }
    const VxGeNurbCurve3d spline(curve, 1e-6);
    return spline.isValid() ? vxge::copyOf(spline.spline()->curve) : nullptr;
  });
}

VxGeCurve3d* fromGeom(const Handle(Geom_Curve) & curve, double first, double last)
{
  // The negated test also rejects NaN bounds.
  if (curve.IsNull() || !(first < last))
    return nullptr;
  return vxge::guarded<VxGeCurve3d*>(nullptr, [&]() -> VxGeCurve3d* {
    // A trimmed curve shares the parameters of its basis, so the bounds carry over.
    if (const Handle(Geom_TrimmedCurve) trimmed = Handle(Geom_TrimmedCurve)::DownCast(curve))
      return fromGeom(trimmed->BasisCurve(), first, last);
    if (const Handle(Geom_Line) line = Handle(Geom_Line)::DownCast(curve))
    {
      const VxGePoint3d origin = fromGp(line->Position().Location());
      const VxGeVector3d direction = fromGp(line->Position().Direction());
      // The engine's infinity is a large finite number, which std::isinf would not detect.
      const bool hasFirst = !Precision::IsNegativeInfinite(first);
      const bool hasLast = !Precision::IsPositiveInfinite(last);
      if (hasFirst && hasLast)
        return new VxGeLineSeg3d(fromGp(line->Value(first)), fromGp(line->Value(last)));
      if (hasFirst)
        return new VxGeRay3d(fromGp(line->Value(first)), direction);
      // A ray needs a start point, so this one starts at the upper end and runs backwards.
      if (hasLast)
        return new VxGeRay3d(fromGp(line->Value(last)), -direction);
      return new VxGeLine3d(origin, direction);
    }
    if (const Handle(Geom_Circle) circle = Handle(Geom_Circle)::DownCast(curve))
    {
      const gp_Ax2& axes = circle->Position();
      return new VxGeCircArc3d(fromGp(axes.Location()), fromGp(axes.Direction()), fromGp(axes.XDirection()),
                               circle->Radius(), first, last);
    }
    if (const Handle(Geom_Ellipse) ellipse = Handle(Geom_Ellipse)::DownCast(curve))
    {
      const gp_Ax2& axes = ellipse->Position();
      return new VxGeEllipArc3d(fromGp(axes.Location()), fromGp(axes.XDirection()), fromGp(axes.YDirection()),
                                ellipse->MajorRadius(), ellipse->MinorRadius(), first, last);
    }
    Handle(Geom_BSplineCurve) spline = Handle(Geom_BSplineCurve)::DownCast(curve);
    if (spline.IsNull())
      spline = GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(curve, first, last));
    else
      spline = vxge::copyOf(spline);
    const double slack = 1e-12 * (last - first);
    // Segment changes the spline in place, so it is skipped when the ends already match.
    if (std::fabs(spline->FirstParameter() - first) > slack || std::fabs(spline->LastParameter() - last) > slack)
      spline->Segment(first, last, slack);
    // Must follow Segment, which turns a periodic spline into one that is not.
    if (!spline->IsPeriodic())
      vxge::clampEnds(spline);
    return new VxGeNurbCurve3d(std::make_shared<VxGeNurbCurve3d::Spline>(spline));
  });
}

Handle(Geom_Surface) toGeom(const VxGeSurface& surface)
{
  return vxge::guarded<Handle(Geom_Surface)>(nullptr, [&]() -> Handle(Geom_Surface) {
    if (surface.type() == VxGe::kFaceSurface)
    {
      const auto* shape = static_cast<const VxGeFaceSurface&>(surface).shape();
      return shape ? shape->surface : nullptr;
    }
    if (!surface.isKindOf(VxGe::kPlanarEnt))
      return nullptr;
    VxGePoint3d origin;
    VxGeVector3d axis1, axis2;
    const auto& plane = static_cast<const VxGePlanarEnt&>(surface);
    plane.getCoordSystem(origin, axis1, axis2);
    // The engine derives the second axis from the normal and axis1, so axis2 goes unused.
    return new Geom_Plane(gp_Ax3(toGp(origin), gp_Dir(toGp(plane.normal())), gp_Dir(toGp(axis1))));
  });
}

VxGeSurface* fromGeom(const Handle(Geom_Surface) & surface)
{
  if (surface.IsNull())
    return nullptr;
  if (const Handle(Geom_Plane) plane = Handle(Geom_Plane)::DownCast(surface))
  {
    const gp_Ax3& axes = plane->Position();
    // Taking the cross product instead of YDirection keeps the normal even if the engine's axes
    // are left-handed.
    return new VxGePlane(fromGp(axes.Location()), fromGp(axes.XDirection()),
                         fromGp(axes.Direction()).crossProduct(fromGp(axes.XDirection())));
  }
  // Shares the engine's surface, so toGeom later returns the same handle.
  return new VxGeFaceSurface(std::make_shared<VxGeFaceSurface::Shape>(VxGeFaceSurface::Shape{surface}));
}
