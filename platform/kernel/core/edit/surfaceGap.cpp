/*
 * Measures the signed distance of a point from a whole surface, and the direction in which it
 * grows. gapTo answers directly for surfaces that Form can describe; for others footOn finds the
 * nearest place, and the gap is read along the normal there. Without a foot or a normal it throws
 * Standard_DomainError.
 */
#include "surfaceGap.h"

#include "../boolean/form.h"
#include "../shape/outlineSearch.h"
#include "spans.h"

#include <BRepAdaptor_Surface.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomLib.hxx>
#include <Precision.hxx>
#include <Standard_DomainError.hxx>

namespace kel {

// The engine takes fifty times as long where an outline tells.
static gp_Pnt2d footOn(const Handle(Geom_Surface) & surface, const gp_Pnt& point)
{
  const GeomAdaptor_Surface whole(surface);
  // An outline search that finds no foot falls through to the general projection.
  if (whole.GetType() == GeomAbs_SurfaceOfExtrusion || whole.GetType() == GeomAbs_SurfaceOfRevolution)
    if (const auto foot = OutlineSearch(whole, spansOf(whole, true), spansOf(whole, false)).footOf(point))
      return *foot;
  const GeomAPI_ProjectPointOnSurf search(point, surface);
  if (search.NbPoints() == 0)
    throw Standard_DomainError("a corner lies beside its surface");
  double u = 0, v = 0;
  search.LowerDistanceParameters(u, v);
  return {u, v};
}

SurfaceGap gapTo(const Handle(Geom_Surface) & surface, const gp_Pnt& point)
{
  BRepAdaptor_Surface adaptor;
  adaptor.ChangeSurface().Load(surface);
  if (const std::optional<Form> form = Form::of(adaptor))
  {
    const Form::Height height = form->over(point.XYZ());
    return {height.value, height.normal};
  }
  const gp_Pnt2d foot = footOn(surface, point);
  const gp_Pnt on = surface->Value(foot.X(), foot.Y());
  gp_Dir normal;   // also at a pole
  if (GeomLib::NormEstim(surface, foot, Precision::Confusion(), normal) > 1)
    throw Standard_DomainError("a surface has no direction at a corner");
  // Negative on the side against the normal: with normal (0,0,1), a point 2 below its foot gives
  // -2.
  return {gp_Vec(on, point).Dot(normal), normal};
}

}   // namespace kel
