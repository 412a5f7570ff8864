#include "extrude.h"

#include "../solid/shapes.h"
#include "../solid/soundness.h"
#include "guarded.h"
#include "parallelWire.h"
#include "region.h"
#include "skin.h"
#include "trace.h"
#include "wires.h"

#include <BRepOffsetAPI_DraftAngle.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr double kNoTaper = 1e-9;

// Planes, cylinders and cones tilt as a whole, and meet again in true corners. Fails for other sides.
Outcome leanSides(Outcome prism, const gp_Vec& path, double taper, const gp_Pln& base)
{
  BRepOffsetAPI_DraftAngle draft(prism.shape);
  for (const Made& made : prism.made)
    if (made.role == Role::side)
    {
      draft.Add(TopoDS::Face(made.what), gp_Dir(path), taper, base);
      if (!draft.AddDone())
        return failure("a side cannot be tilted");
    }
  draft.Build();
  if (!draft.IsDone())
    return failure("the taper is too large");
  for (Made& made : prism.made)
    made.what = draft.ModifiedShape(made.what);
  prism.shape = draft.Shape();
  return accept(std::move(prism));
}

// Straight from the profile to its parallel at the end.
Trace ruledTrace(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& path, double taper)
{
  const std::optional<gp_Pln> plane = planeOf(wire);
  const double height = plane ? std::abs(path.Dot(gp_Vec(plane->Axis().Direction()))) : path.Magnitude();
  const std::vector<TopoDS_Edge> below = edgesAlong(wire),
                                 above = edgesAlong(narrowed(wire, face, path, height * std::tan(taper)));
  SurfaceGrid surfaces;
  for (size_t i = 0; i < below.size(); i++)
  {
    const Handle(Geom_Curve) top = curveAlong(above[i]);
    top->Translate(path);
    surfaces.push_back(ruledSurfaces(ribbonOf({curveAlong(below[i]), top})));
  }
  return traceOf(wire, patchworkOf(surfaces));
}

Outcome extrudeStraight(const Profile& profile, const gp_Vec& path)
{
  Outcome result;
  std::vector<TopoDS_Shape> parts;
  const auto move = [&](const TopoDS_Shape& part) {
    BRepPrimAPI_MakePrism prism(part, path);
    parts.push_back(prism.Shape());
    describe(sweptBy(prism, part), profile, result.made);
  };
  std::for_each(profile.faces.begin(), profile.faces.end(), move);
  std::for_each(profile.wires.begin(), profile.wires.end(), move);
  result.shape = bodyForm(compoundOf(parts));
  if (areaOf(result.shape) <= Precision::Confusion() * path.Magnitude())
    return failure("the profile is moved along itself");
  return result;
}

}   // namespace

Outcome extrude(const TopoDS_Shape& shape, const gp_Vec& path, double taper, bool solid)
{
  if (!std::isfinite(path.Magnitude()) || path.Magnitude() < Precision::Confusion())
    return failure("the direction has no length", Velt::InvalidInput);
  if (!(std::abs(taper) < M_PI_2))
    return failure("the taper is no angle below a quarter turn", Velt::InvalidInput);
  const Profile profile = profileOf(shape, solid);
  if (profile.state.status != Velt::Ok)
    return profile.state;

  Outcome straight = extrudeStraight(profile, path);
  if (straight.status != Velt::Ok || std::abs(taper) < kNoTaper)
    return accept(std::move(straight));
  if (!profile.faces.empty())
  {
    const std::optional<gp_Pln> base = planeOf(shape);
    if (!base)
      return failure("only a planar profile can be tapered");
    Outcome leaning = guarded("taper", [&] { return leanSides(straight, path, taper, *base); });
    if (leaning.status == Velt::Ok)
      return leaning;
  }
  return traceProfile(
    profile, [&](const TopoDS_Wire& wire, const TopoDS_Face& face) { return ruledTrace(wire, face, path, taper); });
}

}   // namespace kel
