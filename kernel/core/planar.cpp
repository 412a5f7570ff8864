#include "planar.h"

#include "tolerances.h"

#include <BRepBndLib.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <GeomLib_IsPlanarSurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include <algorithm>

namespace kel {

// Trims an extruded infinite curve to the range of the face, because far out on a hyperbola coordinates overflow.
// Returns other surfaces as they are.
static Handle(Geom_Surface) withEnds(const Handle(Geom_Surface) & surface, const TopoDS_Face& face)
{
  const auto wall = Handle(Geom_SurfaceOfLinearExtrusion)::DownCast(surface);
  if (wall.IsNull() || !Precision::IsInfinite(wall->BasisCurve()->FirstParameter()))
    return surface;
  double first = 0, last = 0, low = 0, high = 0;
  BRepTools::UVBounds(face, first, last, low, high);
  return new Geom_SurfaceOfLinearExtrusion(new Geom_TrimmedCurve(wall->BasisCurve(), first, last), wall->Direction());
}

std::optional<gp_Pln> planeOf(const TopoDS_Face& face)
{
  TopLoc_Location location;
  const Handle(Geom_Surface)& surface = BRep_Tool::Surface(face, location);
  gp_Pln plane;
  if (const Handle(Geom_Plane) flat = Handle(Geom_Plane)::DownCast(surface); !flat.IsNull())
    plane = flat->Pln();
  else if (const GeomLib_IsPlanarSurface test(withEnds(surface, face), Precision::Confusion()); test.IsPlanar())
    plane = test.Plan();
  else
    return {};
  plane.Transform(location);
  // A left-handed frame's axis runs against the surface's normal.
  const bool mirrored = !plane.Direct();
  if ((face.Orientation() == TopAbs_REVERSED) != mirrored)
    plane.SetAxis(plane.Axis().Reversed());
  // Callers that build a surface on the plane expect its normal along the axis, so the frame has to be right-handed.
  return gp_Pln(gp_Ax3(plane.Location(), plane.Axis().Direction(), plane.XAxis().Direction()));
}

std::optional<gp_Pln> commonPlane(const std::vector<TopoDS_Face>& faces)
{
  if (faces.empty())
    return {};
  const std::optional<gp_Pln> plane = planeOf(faces[0]);
  if (!plane || faces.size() == 1)
    return plane;

  Bnd_Box box;
  for (const TopoDS_Face& face : faces)
    BRepBndLib::Add(face, box, false);
  const double size = box.IsVoid() || box.IsOpen() ? 1 : std::max(1.0, std::sqrt(box.SquareExtent()));
  for (const TopoDS_Face& face : faces)
  {
    const std::optional<gp_Pln> other = planeOf(face);
    if (!other || !other->Axis().IsParallel(plane->Axis(), kParallel))
      return {};
    const TopExp_Explorer vertex(face, TopAbs_VERTEX);
    const gp_Pnt point = vertex.More() ? BRep_Tool::Pnt(TopoDS::Vertex(vertex.Current())) : other->Location();
    if (plane->Distance(point) > kSameShare * size)
      return {};
  }
  return plane;
}

}   // namespace kel
