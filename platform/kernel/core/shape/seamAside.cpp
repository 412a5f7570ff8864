/*
 * Turns round surfaces so that their seam or beginning lies where it disturbs no face. One
 * function marks which parts of the round the faces cover and rotates a copy of the surface until
 * its seam is in a free stretch; the other builds a ring anew as an arc turned about its axis,
 * begun at a given angle.
 */
#include "seamAside.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_TrimmedCurve.hxx>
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
    // For a face that goes once around, a step is one degree, half a part, so no part is skipped
    // between samples.
    for (int i = 0; i <= 2 * kParts; i++)
    {
      const gp_Pnt point = ground.Value(first + (last - first) * i / (2 * kParts), (low + high) / 2);
      const double angle = places.ValueOfUV(point, Precision::Confusion()).X();
      // The added round takes care of angles just below zero: part -1 becomes 179.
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
      // In half parts, which are degrees: free parts 10 to 19 give 2 * 10 + 10 = 30, the middle
      // between 20 and 40 degrees.
      seam = 2 * i + width;
    }
  }
  if (widest < 2)
    return surface;
  const double ahead = round->Position().Direct() ? 1 : -1;   // in a mirror angles grow the other way
  return Handle(Geom_Surface)::DownCast(surface->Rotated(round->Axis(), ahead * M_PI * seam / kParts));
}

Handle(Geom_Surface) turnedArc(const gp_Torus& ring, double tube, double first, double last)
{
  const gp_Ax3& axes = ring.Position();
  const gp_Dir out = axes.XDirection(), axis = out.Crossed(axes.YDirection());
  const gp_Ax2 across(axes.Location().Translated(gp_Vec(out) * ring.MajorRadius()), out.Crossed(axes.Direction()), out);
  const Handle(Geom_Circle) circle = new Geom_Circle(across, tube);
  if (tube > ring.MajorRadius() - Precision::Confusion() || last - first < 2 * M_PI - Precision::PConfusion())
    return new Geom_SurfaceOfRevolution(new Geom_TrimmedCurve(circle, first, last), gp_Ax1(axes.Location(), axis));
  // A whole circle stays periodic, but its angle 0 now lies at `first`; the trimmed arc above
  // keeps the ring's own angles.
  circle->Rotate(circle->Circ().Axis(), first);
  return new Geom_SurfaceOfRevolution(circle, gp_Ax1(axes.Location(), axis));
}

}   // namespace kel
