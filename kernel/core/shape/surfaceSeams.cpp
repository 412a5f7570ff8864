/*
 * Finds a parameter that a group of faces leaves free on a closed surface, and rebuilds the
 * surface so that its seam lies there. The searches collect the stretches of u or v that faces or
 * their border edges take, and widestGap picks a place between them. That place goes to
 * withSeamAtU or withSeamAtV, which proceed by the type of the surface. An empty optional or a
 * null handle means that there is no such place or no such surface, so callers must check after
 * each step. Surfaces that are rotated count u anew from the seam, while outlines keep their
 * parameters.
 */
#include "surfaceSeams.h"

#include "pcurves.h"
#include "shapes.h"
#include "splineSurfaces.h"

#include "../tolerances.h"

#include <BRepAdaptor_Curve2d.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <BndLib_Add2dCurve.hxx>
#include <Bnd_Box2d.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

// Returns the elementary surface, also of a trimmed one. Null for all others.
static Handle(Geom_ElementarySurface) wholeOf(const Handle(Geom_Surface) & surface)
{
  const auto part = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface);
  return Handle(Geom_ElementarySurface)::DownCast(part.IsNull() ? surface : part->BasisSurface());
}

// Returns a closed curve that starts at another parameter. Points keep their parameters, up to whole periods. Null if the curve has
// a kink at its present start.
static Handle(Geom_Curve) withStartAt(double place, const Handle(Geom_Curve) & curve)
{
  const double round = curve->LastParameter() - curve->FirstParameter();
  if (const auto part = Handle(Geom_TrimmedCurve)::DownCast(curve); !part.IsNull())
  {
    const Handle(Geom_Curve) whole = part->BasisCurve();
    // A trimmed curve can begin elsewhere only if it covers its whole basis curve, such as a
    // circle trimmed from 1 to 1 + 2π. A mere arc has nothing beyond its ends to continue on.
    const bool isWhole = std::abs(whole->LastParameter() - whole->FirstParameter() - round) < Precision::PConfusion();
    return isWhole ? withStartAt(place, whole) : nullptr;
  }
  // SetPeriodic and Segment change a spline in place, so they work on a copy and leave the given
  // curve as it is.
  const auto spline = Handle(Geom_BSplineCurve)::DownCast(curve->Copy());
  if (spline.IsNull())
    return curve->IsPeriodic() ? new Geom_TrimmedCurve(curve, place, place + round) : nullptr;
  if (!spline->IsPeriodic())
  {
    // The derivatives are compared as vectors, so a jump in speed counts as a kink too: lengths of
    // 10 and 11 in the same direction give a difference of 1 against kParallel * 21.
    const gp_Vec leaving = spline->DN(spline->FirstParameter(), 1), arriving = spline->DN(spline->LastParameter(), 1);
    if ((leaving - arriving).Magnitude() > kParallel * (leaving.Magnitude() + arriving.Magnitude()))
      return {};
    spline->SetPeriodic();
  }
  // This range passes the old end of the curve, which only a periodic spline allows. So
  // SetPeriodic has to come first.
  spline->Segment(place, place + round);
  return {spline};
}

using Begun = Handle(Geom_Surface) (&)(const Handle(Geom_Surface) &, double place);

// Moves the seam of an offset surface by moving that of its basis surface.
static Handle(Geom_Surface) withStartAt(double place, const Handle(Geom_OffsetSurface) & surface, Begun begun)
{
  constexpr bool kMayHaveKinks = true;   // the surface may have had them before
  const Handle(Geom_Surface) ground = begun(surface->BasisSurface(), place);
  // The flag turns off a check in the constructor, which would otherwise throw if the basis
  // surface is only C0.
  return ground.IsNull() ? nullptr : new Geom_OffsetSurface(ground, surface->Offset(), kMayHaveKinks);
}

// Each type needs its own way: an offset surface passes the task on to its basis surface, an
// extrusion gets an outline with another start, and surfaces with an axis are turned about it. A
// trimmed elementary surface comes back untrimmed.
Handle(Geom_Surface) withSeamAtU(const Handle(Geom_Surface) & surface, double place)
{
  if (const auto moved = Handle(Geom_OffsetSurface)::DownCast(surface); !moved.IsNull())
    return withStartAt(place, moved, withSeamAtU);
  if (const auto spline = Handle(Geom_BSplineSurface)::DownCast(surface); !spline.IsNull())
    return withSeamAt(place, 0, spline);
  if (const auto wall = Handle(Geom_SurfaceOfLinearExtrusion)::DownCast(surface); !wall.IsNull())
  {
    const Handle(Geom_Curve) outline = withStartAt(place, wall->BasisCurve());
    return outline.IsNull() ? nullptr : new Geom_SurfaceOfLinearExtrusion(outline, wall->Direction());
  }
  // After this turn, u = 0 lies where u = place was. With place = 1, a point at u = 1.5 is found
  // at 0.5, so pcurves on the old surface do not fit the new one unshifted.
  if (const auto turned = Handle(Geom_SurfaceOfRevolution)::DownCast(surface); !turned.IsNull())
    return Handle(Geom_Surface)::DownCast(turned->Rotated(turned->Axis(), place));
  const Handle(Geom_ElementarySurface) round = wholeOf(surface);
  if (round.IsNull())
    return {};
  const double ahead = round->Position().Direct() ? 1 : -1;   // on a mirrored surface, u runs the other way
  return Handle(Geom_Surface)::DownCast(round->Rotated(round->Axis(), ahead * place));
}

// An extrusion has no case here, since it is straight in v; it ends at the null handle below. On a
// surface of revolution, v is the parameter of the outline, so only that curve has to change.
Handle(Geom_Surface) withSeamAtV(const Handle(Geom_Surface) & surface, double place)
{
  if (const auto moved = Handle(Geom_OffsetSurface)::DownCast(surface); !moved.IsNull())
    return withStartAt(place, moved, withSeamAtV);
  if (const auto spline = Handle(Geom_BSplineSurface)::DownCast(surface); !spline.IsNull())
    return withSeamAt(place, 1, spline);
  if (const auto turned = Handle(Geom_SurfaceOfRevolution)::DownCast(surface); !turned.IsNull())
  {
    const Handle(Geom_Curve) outline = withStartAt(place, turned->BasisCurve());
    return outline.IsNull() ? nullptr : new Geom_SurfaceOfRevolution(outline, turned->Axis());
  }
  const Handle(Geom_ElementarySurface) torus = wholeOf(surface);
  // Edges store their pcurves by surface handle. The copy has a handle of its own, so pcurves for
  // it do not replace those on the old torus.
  return !torus.IsNull() && torus->IsVPeriodic() ? Handle(Geom_Surface)::DownCast(torus->Copy()) : nullptr;
}

// Returns a place in the widest gap between the ranges that are taken of a closed parameter, shifted to its first period. Nothing
// if there is no gap. Avoids the middle of the gap, because planes that cut the body often pass there. If possible, also avoids the
// last eighth of the period: on a torus whose tube begins there, the engine mistakes a part for the whole when it searches for
// nearby shapes.
static std::optional<double> widestGap(const std::vector<std::pair<double, double>>& stretches, double round)
{
  // Needs at least one stretch, because the first one is read below without a check.
  std::vector<std::pair<double, double>> taken;
  for (const auto& [start, end] : stretches)
  {
    const double rounds = round * std::floor(start / round);
    taken.emplace_back(start - rounds, end - rounds);
    // A stretch that passes the end of the period also takes something at its beginning. With a
    // period of 10, 8 to 12 is entered as it is and as -2 to 2.
    if (end - rounds > round)
      taken.emplace_back(start - rounds - round, end - rounds - round);
  }
  std::sort(taken.begin(), taken.end());
  // The first stretch is repeated one period later, so that the gap across the end of the period
  // is seen as well. For 1 to 5 in a period of 10, this adds 11 to 15 and shows the gap from 5 to
  // 11.
  taken.emplace_back(taken.front().first + round, taken.front().second + round);
  constexpr double kNarrowest = 1.6e-5;   // relative to the period
  // Starting from the narrowest useful width lets tiny gaps pass unseen, such as those that
  // rounding leaves between neighbouring stretches. For a period of 2π, the limit is about 1e-4.
  double widest = kNarrowest * round, reached = taken.front().second, before = 0;
  bool isFound = false;
  for (const auto& [start, end] : taken)
  {
    if (start - reached > widest)
    {
      widest = start - reached;
      before = reached;
      isFound = true;
    }
    // A long stretch may contain the ones that follow it, so the end reached so far must never
    // move back.
    reached = std::max(reached, end);
  }
  if (!isFound)
    return {};
  double place = 0;
  // For a gap from 8 to 10 in a period of 10, the shares 0.382 and 0.618 give 8.764 and 9.236,
  // both beyond 8.75, and 0.146 gives 8.292, which is taken. If all four lie in the last eighth,
  // the last one stays.
  for (const double share : {0.382, 0.618, 0.146, 0.854})
  {
    place = before + share * widest;
    place -= round * std::floor(place / round);
    if (place < 0.875 * round)
      break;
  }
  return place;
}

// True if the face has this surface, not just a similar one: a few points tell too little about splines. A face that was moved has
// a copy with a location, which is compared in many points.
static bool liesOn(const TopoDS_Shape& face, const Handle(Geom_Surface) & surface)
{
  TopLoc_Location place;
  const Handle(Geom_Surface) own = BRep_Tool::Surface(TopoDS::Face(face), place);
  // Without a location, only the same handle counts. With one, the caller's surface is a
  // transformed copy with another handle, so the points have to decide.
  if (own == surface || place.IsIdentity() || own->DynamicType() != surface->DynamicType())
    return own == surface;
  constexpr int kSamples = 8;
  constexpr double kFar = 1e3;   // limit for infinite surfaces
  double low[2], high[2];
  surface->Bounds(low[0], high[0], low[1], high[1]);
  for (const int direction : {0, 1})
  {
    low[direction] = std::max(low[direction], -kFar);
    high[direction] = std::min(high[direction], kFar);
  }
  for (int i = 0; i <= kSamples; ++i)
    for (int j = 0; j <= kSamples; ++j)
    {
      const double u = low[0] + (high[0] - low[0]) * i / kSamples, v = low[1] + (high[1] - low[1]) * j / kSamples;
      // Both surfaces are evaluated at the same u and v. So the parameters must agree too, not
      // only the shape; otherwise the ranges of u and v could not be compared.
      if (own->Value(u, v).Transformed(place).Distance(surface->Value(u, v)) > Precision::Confusion())
        return false;
    }
  return true;
}

// Elementary surfaces and all others are treated differently. Faces on equal cylinders may each
// count u from another direction, so their points are projected onto `surface`. On other surfaces
// the faces' own ranges are used, which requires that liesOn holds for each face.
std::optional<double> uncoveredU(const std::vector<TopoDS_Shape>& faces, const Handle(Geom_Surface) & surface)
{
  std::vector<std::pair<double, double>> taken;   // ranges of u that the faces cover
  double first = 0, last = 0, low = 0, high = 0;
  const Handle(Geom_ElementarySurface) round = wholeOf(surface);
  if (round.IsNull())
  {
    if (!ClosedDirections(surface).u)
      return {};
    for (const TopoDS_Shape& face : faces)
    {
      if (!liesOn(face, surface))
        return {};
      BRepTools::UVBounds(TopoDS::Face(face), first, last, low, high);
      taken.emplace_back(first, last);
    }
    surface->Bounds(first, last, low, high);
    return widestGap(taken, last - first);
  }
  if (!round->IsUPeriodic())
    return {};
  constexpr double kTurn = 2 * M_PI;
  ShapeAnalysis_Surface places(surface);
  for (const TopoDS_Shape& face : faces)
  {
    BRepTools::UVBounds(TopoDS::Face(face), first, last, low, high);
    const BRepAdaptor_Surface ground(TopoDS::Face(face), false);
    const auto angleAt = [&](double share) {
      // The middle of the v range keeps away from a pole or apex at its end, where u is not
      // defined.
      const gp_Pnt point = ground.Value(first + (last - first) * share, (low + high) / 2);
      return places.ValueOfUV(point, Precision::Confusion()).X();
    };
    constexpr int kSteps = 12;
    double before = angleAt(0);
    for (int i = 1; i <= kSteps; ++i)
    {
      // The remainder takes the shorter way around, so a step across the seam stays short: from
      // 6.2 to 0.1 it is 0.183, not -6.1. This needs steps of less than half a turn; twelve for a
      // face make at most 30 degrees each.
      const double angle = angleAt(double(i) / kSteps), step = std::remainder(angle - before, kTurn);
      taken.emplace_back(std::min(before, before + step), std::max(before, before + step));
      before = angle;
    }
  }
  return widestGap(taken, kTurn);
}

std::optional<double> uncoveredV(const std::vector<TopoDS_Shape>& faces, const Handle(Geom_Surface) & surface)
{
  if (!ClosedDirections(surface).v)
    return {};
  std::vector<std::pair<double, double>> taken;
  double first = 0, last = 0, low = 0, high = 0;
  for (const TopoDS_Shape& face : faces)
  {
    // For a torus the faces' own v ranges are used without a comparison. So v must mean the same
    // on all of them, unlike u, which uncoveredU projects.
    if (wholeOf(surface).IsNull() && !liesOn(face, surface))
      return {};
    BRepTools::UVBounds(TopoDS::Face(face), first, last, low, high);
    taken.emplace_back(low, high);
  }
  surface->Bounds(first, last, low, high);
  return widestGap(taken, high - low);
}

bool goAroundInUAndV(const std::vector<TopoDS_Shape>& faces, const Handle(Geom_Surface) & surface)
{
  // Closedness has to be asked first: the searches also return nothing for an open surface, which
  // would look here like faces that go all around.
  const ClosedDirections closed(surface);
  return closed.u && closed.v && !uncoveredU(faces, surface) && !uncoveredV(faces, surface);
}

// A seam runs across the whole surface at one u or one v. So it misses an opening for certain if
// its parameter lies outside the box of each border pcurve in that direction. The faces must not
// be empty, as the first one supplies the surface.
std::optional<gp_Pnt2d> placeBesideOpenings(const std::vector<TopoDS_Shape>& faces, const TopTools_MapOfShape& seams)
{
  const Handle(Geom_Surface)& surface = BRep_Tool::Surface(TopoDS::Face(faces[0]));
  std::vector<std::pair<double, double>> taken[2];
  for (const TopoDS_Shape& face : faces)
  {
    if (!liesOn(face, surface))
      return {};
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      if (!seams.Contains(edge))
      {
        Bnd_Box2d box;
        BndLib_Add2dCurve::Add(BRepAdaptor_Curve2d(TopoDS::Edge(edge), TopoDS::Face(face)), 0, box);
        double low[2], high[2];
        box.Get(low[0], low[1], high[0], high[1]);
        for (const int direction : {0, 1})
          taken[direction].emplace_back(low[direction], high[direction]);
      }
  }
  // Both lists are filled together, so one test is enough. It also keeps an empty list away from
  // widestGap.
  if (taken[0].empty())
    return {};
  double low[2], high[2];
  surface->Bounds(low[0], high[0], low[1], high[1]);
  const auto u = widestGap(taken[0], high[0] - low[0]), v = widestGap(taken[1], high[1] - low[1]);
  return u && v ? std::optional(gp_Pnt2d(*u, *v)) : std::nullopt;
}

Handle(Geom_Surface) torusAsRevolution(const gp_Torus& torus, double tube, double first, double last)
{
  const gp_Ax3& axes = torus.Position();
  // On mirrored axes this product points against the main direction. The surface then turns from X
  // to Y, and u runs as on the torus.
  const gp_Dir out = axes.XDirection(), axis = out.Crossed(axes.YDirection());
  // With this normal, the circle starts at the outermost point and rises toward the main
  // direction, so its angle equals v of the torus.
  const gp_Ax2 across(axes.Location().Translated(gp_Vec(out) * torus.MajorRadius()), out.Crossed(axes.Direction()),
                      out);
  const Handle(Geom_Circle) circle = new Geom_Circle(across, tube);
  // A trimmed circle keeps its angles as v, from `first` to `last`. A tube that reaches the axis
  // is trimmed as well, even for a full turn.
  if (tube > torus.MajorRadius() - Precision::Confusion() || last - first < 2 * M_PI - Precision::PConfusion())
    return new Geom_SurfaceOfRevolution(new Geom_TrimmedCurve(circle, first, last), gp_Ax1(axes.Location(), axis));
  // The whole circle is turned instead of trimmed, which keeps the surface periodic in v. Now v
  // counts from the new seam: with first = 1, the angle 1.5 lies at v = 0.5.
  circle->Rotate(circle->Circ().Axis(), first);
  return new Geom_SurfaceOfRevolution(circle, gp_Ax1(axes.Location(), axis));
}

}   // namespace kel
