#include "surfaceGap.h"

#include "../boolean/form.h"

#include <BRepAdaptor_Surface.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <GeomLib.hxx>
#include <Precision.hxx>
#include <Standard_DomainError.hxx>

namespace kel {

SurfaceGap gapTo(const Handle(Geom_Surface) & surface, const gp_Pnt& point)
{
  BRepAdaptor_Surface adaptor;
  adaptor.ChangeSurface().Load(surface);
  if (const std::optional<Form> form = Form::of(adaptor))
  {
    const Form::Height height = form->over(point.XYZ());
    return {height.value, height.normal};
  }
  GeomAPI_ProjectPointOnSurf foot(point, surface);
  if (foot.NbPoints() == 0)
    throw Standard_DomainError("a corner lies beside its surface");
  double u = 0, v = 0;
  foot.LowerDistanceParameters(u, v);
  const gp_Pnt on = surface->Value(u, v);
  gp_Dir normal;   // also at a pole
  if (GeomLib::NormEstim(surface, {u, v}, Precision::Confusion(), normal) > 1)
    throw Standard_DomainError("a surface has no direction at a corner");
  return {gp_Vec(on, point).Dot(normal), normal};
}

}   // namespace kel
