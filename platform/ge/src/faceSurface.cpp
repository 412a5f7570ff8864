/*
 * Moves a surface and tests whether points lie on it, using the geometry kernel. Kernel exceptions
 * become a result of false, as does a missing surface.
 */
#include "faceSurface.h"

#include <Extrema_ExtPS.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Standard_Failure.hxx>

#include "geOcct.h"
#include "tolerance.h"

VxGeFaceSurface::~VxGeFaceSurface() = default;

bool VxGeFaceSurface::transformBy(const VxGeMatrix3d& matrix)
{
  try
  {
    gp_Trsf transform;
    if (!m_shape || m_shape->surface.IsNull() || !toGp(matrix, transform))
      return false;
    const Handle(Geom_Surface) moved = Handle(Geom_Surface)::DownCast(m_shape->surface->Transformed(transform));
    // A new shape replaces the pointer, so copies that share the old one stay where they are.
    // After a failure this object keeps its old surface too.
    m_shape = std::make_shared<Shape>(Shape{moved});
    return true;
  }
  catch (const Standard_Failure&)
  {
    return false;
  }
}

bool VxGeFaceSurface::isOn(const VxGePoint3d& point, const VxGeTol& tol) const
{
  try
  {
    if (!m_shape || m_shape->surface.IsNull())
      return false;
    const double allowed = vxge::pointTolerance(tol, point);
    const GeomAdaptor_Surface surface(m_shape->surface);
    const Extrema_ExtPS feet(toGp(point), surface, 1e-12, 1e-12);
    // Feet of perpendiculars are numbered from 1, and one within the tolerance is enough.
    for (int i = 1; feet.IsDone() && i <= feet.NbExt(); ++i)
    {
      if (feet.SquareDistance(i) <= allowed * allowed)
        return true;
    }
    return false;
  }
  catch (const Standard_Failure&)
  {
    return false;
  }
}
