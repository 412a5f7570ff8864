/*
 * Splits free-form faces where their outline turns back, runs the caller's edit on the split body
 * and chains both steps into one outcome. While the faces are divided, Cutter looks up each
 * surface it is given among the requested ones and has noseAlong measure it in u and then in v. A
 * parameter found there becomes an additional split value. The directions are measured
 * independently, so a surface may be cut in both.
 */
#include "noses.h"

#include "../measure/windings.h"
#include "../shape/descent.h"
#include "../shape/shapes.h"
#include "../spans.h"
#include "../tolerances.h"

#include <BRep_Tool.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <ShapeBuild_ReShape.hxx>
#include <TColStd_HSequenceOfReal.hxx>
#include <TColStd_MapOfTransient.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <optional>

namespace kel {

namespace {

// Returns the parameter at which the surface has made half of its turn, along the isoparametric line through its middle. Nothing if
// the two sides do not approach each other behind the nose, if they continue each other without a corner, or if the nose is not of the
// kind `which`.
std::optional<double> noseAlong(const Adaptor3d_Surface& surface, bool isU, Noses which)
{
  constexpr int kSteps = 8;
  // Parallel sides have turned by exactly half a turn and do not meet, so more is required. An
  // outline that closes with a jump of 30 degrees in its direction turns by the remaining 330,
  // which is above the 315 of kTurnedRound.
  constexpr double kTurnedBack = M_PI + kPatchKink, kTurnedRound = 1.75 * M_PI;
  const double middle = isU ? (surface.FirstVParameter() + surface.LastVParameter()) / 2
                            : (surface.FirstUParameter() + surface.LastUParameter()) / 2;
  const std::vector<double> places = eachDivided(spansOf(surface, isU), kSteps);
  std::vector<double> turned;
  gp_Pnt start, end;
  gp_Vec leaving, arriving;
  for (const double place : places)
  {
    const auto [point, du, dv] = tangentPlaneAt(surface, isU ? place : middle, isU ? middle : place);
    const gp_Vec &along = isU ? du : dv, &across = isU ? dv : du;
    // Where a derivative vanishes, as at a pole, the turning angle is undefined.
    if (std::min(along.Magnitude(), across.Magnitude()) <= gp::Resolution())
      return {};
    if (turned.empty())
    {
      start = point;
      leaving = along;
    }
    // The angles are signed about `across`, so opposite bends cancel. Each is at most half a turn,
    // so the samples must be dense enough that no step turns further.
    turned.push_back(turned.empty() ? 0 : turned.back() + arriving.AngleWithRef(along, across));
    end = point;
    arriving = along;
  }
  const double whole = turned.back();   // sum of all turns; 0 if the surface only undulates
  const bool closesInCorner = start.Distance(end) < kJoinGap && leaving.Angle(arriving) > kCornerAngle,
             isAllRound = std::abs(whole) > kTurnedRound,
             isSmooth = (isU ? surface.NbUIntervals(GeomAbs_C2) : surface.NbVIntervals(GeomAbs_C2)) == 1;
  // A full circle turns by 360 degrees without a corner and has no nose. A turn of 200 degrees
  // counts as exact even if the curvature jumps; beyond 315 degrees, such jumps make it
  // approximated.
  if (std::abs(whole) < kTurnedBack || (isAllRound && !closesInCorner) ||
      which != (isAllRound && !isSmooth ? Noses::approximated : Noses::exact))
    return {};
  // Dividing by the whole removes the sign, and the last ratio is 1, so a place is found. Turns of
  // 0, -60, -130 and -200 degrees give 0, 0.3, 0.65 and 1: the third sample is returned, without
  // interpolation.
  const auto half = std::find_if(turned.begin(), turned.end(), [&](double turn) { return turn / whole >= 0.5; });
  return places[size_t(half - turned.begin())];
}

class Cutter : public ShapeUpgrade_SplitSurface
{
public:
  Cutter(const std::vector<TopoDS_Shape>& faces, Noses which) : m_which(which)
  {
    // Asking for the location separately yields the stored surface. Otherwise a moved face would
    // give a transformed copy, which the lookup by identity in Compute would miss.
    TopLoc_Location place;
    for (const TopoDS_Shape& face : faces)
      m_surfaces.Add(BRep_Tool::Surface(TopoDS::Face(face), place));
  }

  void Compute(bool segment) override
  {
    ShapeUpgrade_SplitSurface::Compute(segment);
    if (!m_surfaces.Contains(mySurface))
      return;
    if (!mySurface->IsKind(STANDARD_TYPE(Geom_BSplineSurface)) &&
        !mySurface->IsKind(STANDARD_TYPE(Geom_SurfaceOfLinearExtrusion)))
      return;
    const GeomAdaptor_Surface surface(mySurface, myUSplitValues->First(), myUSplitValues->Last(),
                                      myVSplitValues->First(), myVSplitValues->Last());
    // These sequences count from 1, so the nose goes directly behind the lower bound.
    for (const bool isU : {true, false})
      if (const std::optional<double> nose = noseAlong(surface, isU, m_which))
        (isU ? myUSplitValues : myVSplitValues)->InsertBefore(2, *nose);
  }

private:
  TColStd_MapOfTransient m_surfaces;
  Noses m_which;
};

}   // namespace

Outcome editDividedAtNoses(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces,
                           const std::function<Outcome(const Outcome& divided)>& edit, Noses which)
{
  Outcome divided = divideFaces(body, new Cutter(faces, which));
  if (divided.history.IsNull())
    return internalFailure("no face turns back");
  // The edit has to run before `divided` is moved from below.
  Outcome edited = withSourcesIn(body, divided, edit(divided));
  return then(std::move(divided), std::move(edited));
}

}   // namespace kel
