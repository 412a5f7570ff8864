#include "noses.h"

#include "../measure/windings.h"
#include "../shape/shapes.h"
#include "../spans.h"
#include "../tolerances.h"

#include <GeomAdaptor_Surface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <ShapeBuild_ReShape.hxx>
#include <TColStd_HSequenceOfReal.hxx>

#include <algorithm>
#include <optional>

namespace kel {

namespace {

// Returns the parameter at which the surface has made half of its turn, along the isoparametric line through its middle. Nothing if
// the two sides do not approach each other behind the nose, or if they continue each other.
std::optional<double> noseAlong(const Adaptor3d_Surface& surface, bool isU)
{
  constexpr int kSteps = 8;
  constexpr double kTurnedBack = M_PI + kPatchKink, kTurnedRound = 1.75 * M_PI;
  const double middle = isU ? (surface.FirstVParameter() + surface.LastVParameter()) / 2
                            : (surface.FirstUParameter() + surface.LastUParameter()) / 2;
  const std::vector<double> places = eachDivided(spansOf(surface, isU), kSteps);
  std::vector<double> turned;
  gp_Vec before;
  for (const double place : places)
  {
    const auto [point, du, dv] = tangentPlaneAt(surface, isU ? place : middle, isU ? middle : place);
    const gp_Vec &along = isU ? du : dv, &across = isU ? dv : du;
    if (std::min(along.Magnitude(), across.Magnitude()) <= gp::Resolution())
      return {};
    turned.push_back(turned.empty() ? 0 : turned.back() + before.AngleWithRef(along, across));
    before = along;
  }
  const double whole = turned.back();   // sum of all turns; 0 if the surface only undulates
  if (std::abs(whole) < kTurnedBack || std::abs(whole) > kTurnedRound)
    return {};
  const auto half = std::find_if(turned.begin(), turned.end(), [&](double turn) { return turn / whole >= 0.5; });
  return places[size_t(half - turned.begin())];
}

class Cutter : public ShapeUpgrade_SplitSurface
{
public:
  void Compute(bool segment) override
  {
    ShapeUpgrade_SplitSurface::Compute(segment);
    if (!mySurface->IsKind(STANDARD_TYPE(Geom_BSplineSurface)) &&
        !mySurface->IsKind(STANDARD_TYPE(Geom_SurfaceOfLinearExtrusion)))
      return;
    const GeomAdaptor_Surface surface(mySurface, myUSplitValues->First(), myUSplitValues->Last(),
                                      myVSplitValues->First(), myVSplitValues->Last());
    for (const bool isU : {true, false})
      if (const std::optional<double> nose = noseAlong(surface, isU))
        (isU ? myUSplitValues : myVSplitValues)->InsertBefore(2, *nose);
  }
};

}   // namespace

Outcome dividedAtNoses(const TopoDS_Shape& body)
{
  Outcome divided = divideFaces(body, new Cutter);
  return divided.history.IsNull() ? internalFailure("no face turns back") : divided;
}

}   // namespace kel
