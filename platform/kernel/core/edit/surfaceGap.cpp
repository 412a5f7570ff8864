#include "surfaceGap.h"

#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomLib.hxx>
#include <Precision.hxx>

#include <cmath>

namespace kel {

SurfaceGap gapTo(const Handle(Geom_Surface) & surface, const gp_Pnt& point)
{
  const GeomAdaptor_Surface adaptor(surface);
  // Round surfaces are curves turned about an axis: `out` leads from the axis to the point, `up` along it.
  const auto around = [&](const gp_Ax3& axes, double& out, double& up) {
    const gp_Vec way(axes.Location(), point), axis(axes.Direction());
    up = way.Dot(axis);
    const gp_Vec radial = way - axis * up;
    out = radial.Magnitude();
    return out > gp::Resolution() ? radial / out : gp_Vec(axes.XDirection());
  };
  double out = 0, up = 0;
  switch (adaptor.GetType())
  {
  case GeomAbs_Plane: {
    const gp_Vec normal = adaptor.Plane().Axis().Direction();
    return {gp_Vec(adaptor.Plane().Location(), point).Dot(normal), normal};
  }
  case GeomAbs_Cylinder: {
    const gp_Vec radial = around(adaptor.Cylinder().Position(), out, up);
    return {out - adaptor.Cylinder().Radius(), radial};
  }
  case GeomAbs_Cone: {
    const gp_Cone cone = adaptor.Cone();
    const gp_Vec radial = around(cone.Position(), out, up);
    const double lean = cone.SemiAngle();
    return {(out - cone.RefRadius()) * std::cos(lean) - up * std::sin(lean),
            radial * std::cos(lean) - gp_Vec(cone.Axis().Direction()) * std::sin(lean)};
  }
  case GeomAbs_Sphere: {
    const gp_Vec way(adaptor.Sphere().Location(), point);
    const double size = way.Magnitude();
    return {size - adaptor.Sphere().Radius(), size > gp::Resolution() ? way / size : gp_Vec(0, 0, 1)};
  }
  case GeomAbs_Torus: {
    const gp_Torus torus = adaptor.Torus();
    const gp_Vec radial = around(torus.Position(), out, up), axis(torus.Axis().Direction());
    const double across = out - torus.MajorRadius(), size = std::hypot(across, up);
    return {size - torus.MinorRadius(), size > gp::Resolution() ? (radial * across + axis * up) / size : axis};
  }
  default: {
    GeomAPI_ProjectPointOnSurf foot(point, surface);
    if (foot.NbPoints() == 0)
      throw Standard_Failure("a corner lies beside its surface");
    double u = 0, v = 0;
    foot.LowerDistanceParameters(u, v);
    const gp_Pnt on = surface->Value(u, v);
    gp_Dir normal;   // also at a pole
    if (GeomLib::NormEstim(surface, {u, v}, Precision::Confusion(), normal) > 1)
      throw Standard_Failure("a surface has no direction at a corner");
    return {gp_Vec(on, point).Dot(normal), normal};
  }
  }
}

}   // namespace kel
