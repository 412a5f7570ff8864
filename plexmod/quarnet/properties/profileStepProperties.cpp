// The members of steps that move a profile through space: extrusions, revolutions, sweeps and lofts.

#include "solhist/nodes/dbShLoft.h"
#include "solhist/nodes/dbShRevolve.h"
#include "solhist/nodes/dbShSweep.h"
#include "stepProperty.h"
#include "valueTypes.h"

using Velt::ErrorStatus;

namespace {

constexpr const wchar_t* geometry = L"Geometry";
using namespace MemberUnit;

using Extrusion = VxDbShExtrusion;
using Revolve = VxDbShRevolve;
using Sweep = VxDbShSweep;
using Loft = VxDbShLoft;

const MemberRow extrusionMembers[] = {
  {L"Height", stepMember<Extrusion, &Extrusion::height, &Extrusion::setHeight>, length, 128, 6079, geometry, 98},
  {L"TaperAngle", stepMember<Extrusion, &Extrusion::taperAngle, &Extrusion::setTaperAngle>, angle, 681, 6080, geometry,
   100},
  {L"Direction", stepMember<Extrusion, &Extrusion::direction>, none, 66, 6081, geometry, 102},
};

const MemberRow revolveMembers[] = {
  {L"RevolveAngle", stepMember<Revolve, &Revolve::revolveAngle, &Revolve::setRevolveAngle>, angle, 687, 6086, geometry,
   116, nullptr, L"AngleOfRevolution"},
  {L"AxisPosition", stepMember<Revolve, &Revolve::axisPoint, &Revolve::setAxisPoint>, none, 688, 6087, geometry, 120},
  {L"AxisDirection", stepMember<Revolve, &Revolve::direction>, none, 689, 6088, geometry, 126},
};

// --- sweeps

bool isPathNonPlanar(const Sweep& sweep)
{
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kPlanar;
  const VxDbEntity* const path = sweep.pathEntity();
  if (path)
    path->getPlane(plane, planarity);
  return planarity == VxDb::kNonPlanar;
}
bool staysInPlane(const Sweep& sweep)
{
  return !isPathNonPlanar(sweep);
}

bool isBanked(const Sweep& sweep)
{
  VxDbSweepOptions options;
  return !sweep.getSweepOptions(options) && options.bank();
}

const ValueMember shownSweepOptions[] = {
  {L"AlignAngle"},
  {L"ScaleFactor"},
  {L"TwistAngle", nullptr, stepSatisfies<Sweep, isBanked>},
  {L"Bank", nullptr, stepSatisfies<Sweep, staysInPlane>},
};

const MemberRow sweepMembers[] = {
  {L"PathNonPlanar", stepMember<Sweep, isPathNonPlanar>},
  {L"SweepOptions", stepOptions<Sweep, &Sweep::getSweepOptions, &Sweep::setSweepOptions, shownSweepOptions>},
  {L"Length", stepMember<Sweep, &Sweep::getPathLength>, length, 265, 7282, geometry, 114},
};

// --- lofts

VxDbLoftOptions optionsOf(const Loft& loft)
{
  VxDbLoftOptions options;
  loft.getLoftOptions(options);
  return options;
}

bool hasSections(const Loft& loft)
{
  return loft.numCrossSections() > 0;
}
bool hasGuides(const Loft& loft)
{
  return loft.numGuideCurves() > 0;
}
bool hasPath(const Loft& loft)
{
  return loft.getPathEntity() != nullptr;
}

// True if the step defines the continuity at the first section, or at the last one.
template<bool atStart>
bool hasContinuity(const Loft& loft)
{
  return loft.hasContinuity(true, atStart);
}

bool hasNormals(const Loft& loft)
{
  return hasSections(loft) || hasGuides(loft) || !hasPath(loft);
}

LoftedSurfaceNormalEnum normals(const Loft& loft)
{
  const VxDbLoftOptions options = optionsOf(loft);
  const auto kind = static_cast<LoftedSurfaceNormalEnum>(options.normal());
  return options.ruled() || kind < kLoftedSurfaceSmooth || kind > kLoftedSurfaceRuled ? kLoftedSurfaceRuled : kind;
}

ErrorStatus setNormals(Loft& loft, const LoftedSurfaceNormalEnum& kind)
{
  VxDbLoftOptions options = optionsOf(loft);
  options.setRuled(kind == kLoftedSurfaceRuled);
  if (kind >= kLoftedSurfaceSmooth && kind < kLoftedSurfaceRuled)
    options.setNormal(static_cast<VxDbLoftOptions::NormalOption>(kind));
  return loft.setLoftOptions(options);
}

template<int (Loft::*read)() const>
ContinuityNoG2Enum continuity(const Loft& loft)
{
  return static_cast<ContinuityNoG2Enum>((loft.*read)());
}
template<ErrorStatus (Loft::*write)(int)>
ErrorStatus setContinuity(Loft& loft, const ContinuityNoG2Enum& continuity)
{
  return (loft.*write)(static_cast<int>(continuity));
}

bool usesDraftAngles(const Loft& loft)
{
  return normals(loft) == kLoftedSurfaceUseDraftAngles;
}
bool canBeClosed(const Loft& loft)
{
  return !hasGuides(loft) && !hasPath(loft);
}
bool canBePeriodic(const Loft& loft)
{
  return canBeClosed(loft) && optionsOf(loft).closed();
}
bool isTooShortToClose(const Loft& loft)
{
  return loft.numCrossSections() == 2 && !optionsOf(loft).closed();
}

const ValueMember shownLoftOptions[] = {
  {L"StartDraftAngle", stepSatisfies<Loft, usesDraftAngles>},
  {L"EndDraftAngle", stepSatisfies<Loft, usesDraftAngles>},
  {L"StartDraftMagnitude", stepSatisfies<Loft, usesDraftAngles>},
  {L"EndDraftMagnitude", stepSatisfies<Loft, usesDraftAngles>},
  {L"Closed", stepSatisfies<Loft, canBeClosed>, stepSatisfies<Loft, isTooShortToClose>},
  {L"Periodic", stepSatisfies<Loft, canBePeriodic>},
};

constexpr auto ofStart = stepSatisfies<Loft, hasContinuity<true>>, ofEnd = stepSatisfies<Loft, hasContinuity<false>>;

const MemberRow loftMembers[] = {
  {L"NumOfCrossSections", stepMember<Loft, &Loft::numCrossSections>, none, 690, 6090, geometry, 2, nullptr,
   L"NumberOfCrossSections"},
  {L"NumberOfGuideCurves", stepMember<Loft, &Loft::numGuideCurves, nullptr, stepSatisfies<Loft, hasGuides>>, none, 691,
   6091, geometry, 3},
  {L"HasCrossSections", stepMember<Loft, hasSections>},
  {L"HasGuideCurves", stepMember<Loft, hasGuides>},
  {L"HasPathEntity", stepMember<Loft, hasPath>},
  {L"HasStartContinuity", stepMember<Loft, hasContinuity<true>>},
  {L"HasEndContinuity", stepMember<Loft, hasContinuity<false>>},
  {L"NormalType", stepMember<Loft, normals, setNormals, stepSatisfies<Loft, hasNormals>>, none, 692, 6092, geometry, 4},
  {L"LoftOptions", stepOptions<Loft, &Loft::getLoftOptions, &Loft::setLoftOptions, shownLoftOptions>},
  {L"StartContinuity",
   stepMember<Loft, continuity<&Loft::startContinuity>, setContinuity<&Loft::setStartContinuity>, ofStart>, none, 968,
   7277, geometry, 10},
  {L"EndContinuity", stepMember<Loft, continuity<&Loft::endContinuity>, setContinuity<&Loft::setEndContinuity>, ofEnd>,
   none, 969, 7278, geometry, 12, nullptr, L"End continuity"},
  {L"StartMagnitude", stepMember<Loft, &Loft::startMagnitude, &Loft::setStartMagnitude, ofStart>, length, 695, 7279,
   geometry, 14},
  {L"EndMagnitude", stepMember<Loft, &Loft::endMagnitude, &Loft::setEndMagnitude, ofEnd>, length, 697, 7280, geometry,
   16},
};

}   // namespace

QUARNET_MEMBERS(VxDbShExtrusion, extrusionMembers)
QUARNET_MEMBERS(VxDbShRevolve, revolveMembers)
QUARNET_MEMBERS(VxDbShSweep, sweepMembers)
QUARNET_MEMBERS(VxDbShLoft, loftMembers)
