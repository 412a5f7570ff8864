#include "seamAside.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopoDS.hxx>

#include <cmath>

namespace kel {

Handle(Geom_Surface) withSeamAside(const Handle(Geom_Surface) & surface, const std::vector<TopoDS_Shape>& faces)
{
  const Handle(Geom_ElementarySurface) round = Handle(Geom_ElementarySurface)::DownCast(surface);
  if (round.IsNull() || !round->IsUPeriodic())
    return surface;
  constexpr int kParts = 180, kWidest = 90;
  bool isTaken[kParts] = {};
  ShapeAnalysis_Surface places(surface);
  for (const TopoDS_Shape& face : faces)
  {
    double first = 0, last = 0, low = 0, high = 0;
    BRepTools::UVBounds(TopoDS::Face(face), first, last, low, high);
    const BRepAdaptor_Surface ground(TopoDS::Face(face), false);
    for (int i = 0; i <= 2 * kParts; i++)
    {
      const gp_Pnt point = ground.Value(first + (last - first) * i / (2 * kParts), (low + high) / 2);
      const double angle = places.ValueOfUV(point, Precision::Confusion()).X();
      isTaken[int(std::floor(angle / (2 * M_PI) * kParts) + kParts) % kParts] = true;
    }
  }
  // The middle of the widest gap.
  int widest = 0, seam = 0;
  for (int i = 0; i < kParts; i++)
  {
    int width = 0;
    while (width < kWidest && !isTaken[(i + width) % kParts])
      width++;
    if (width > widest)
    {
      widest = width;
      seam = 2 * i + width;
    }
  }
  if (widest < 2)
    return surface;
  const double ahead = round->Position().Direct() ? 1 : -1;   // in a mirror angles grow the other way
  return Handle(Geom_Surface)::DownCast(surface->Rotated(round->Axis(), ahead * M_PI * seam / kParts));
}

}   // namespace kel
