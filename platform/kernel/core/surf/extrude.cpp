#include "extrude.h"

#include "profile.h"
#include "region.h"
#include "../solid/shapes.h"
#include "../solid/soundness.h"

#include <BRepOffsetAPI_DraftAngle.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <TopoDS.hxx>

#include <cmath>

namespace kel {

namespace {

constexpr double kNoTaper = 1e-9;

Outcome leanSides(Outcome prism, const gp_Vec& path, double taper, const gp_Pln& base)
{
  BRepOffsetAPI_DraftAngle draft(prism.shape);
  for (const Made& made : prism.made)
    if (made.role == Role::side) {
      draft.Add(TopoDS::Face(made.what), gp_Dir(path), taper, base);
      if (!draft.AddDone())
        return failure("a side cannot be tapered");
    }
  draft.Build();
  if (!draft.IsDone())
    return failure("the taper is too large");
  for (Made& made : prism.made)
    made.what = draft.ModifiedShape(made.what);
  prism.shape = draft.Shape();
  return prism;
}

Outcome extrudeFace(const TopoDS_Face& face, const Profile& profile, const gp_Vec& path, double taper)
{
  Outcome result;
  BRepPrimAPI_MakePrism prism(face, path);
  result.shape = prism.Shape();
  describe(sweptBy(prism, face), profile, result.made);
  if (std::abs(taper) < kNoTaper)
    return result;
  const std::optional<gp_Pln> base = planeOf(face);
  if (!base)
    return failure("only a planar profile can be tapered");
  return leanSides(std::move(result), path, taper, *base);
}

}  // namespace

Outcome extrude(const TopoDS_Shape& shape, const gp_Vec& path, double taper, bool solid)
{
  if (!std::isfinite(path.Magnitude()) || path.Magnitude() < Precision::Confusion())
    return failure("the direction has no length", Velt::InvalidInput);
  if (!(std::abs(taper) < M_PI_2))
    return failure("the taper is no angle below a quarter turn", Velt::InvalidInput);
  const Profile profile = profileOf(shape, solid);
  if (profile.state.status != Velt::Ok)
    return profile.state;

  Outcome result;
  std::vector<TopoDS_Shape> parts;
  for (const TopoDS_Face& face : profile.faces) {
    Outcome part = extrudeFace(face, profile, path, taper);
    if (part.status != Velt::Ok)
      return part;
    parts.push_back(part.shape);
    result.made.insert(result.made.end(), part.made.begin(), part.made.end());
  }
  for (const TopoDS_Wire& wire : profile.wires) {
    BRepPrimAPI_MakePrism prism(wire, path);
    if (areaOf(prism.Shape()) <= Precision::Confusion() * path.Magnitude())
      return failure("the profile is moved along itself");
    parts.push_back(prism.Shape());
    describe(sweptBy(prism, wire), profile, result.made);
  }
  result.shape = bodyForm(compoundOf(parts));
  return accept(std::move(result));
}

}  // namespace kel
