// The members of steps that move a profile through space: extrusions, revolutions, sweeps and lofts.

#include "solhist/nodes/dbShLoft.h"
#include "solhist/nodes/dbShRevolve.h"
#include "solhist/nodes/dbShSweep.h"
#include "stepProperty.h"
#include "valueTypes.h"

using Velt::ErrorStatus;

namespace {

constexpr const wchar_t* kGeometry = L"Geometry";
using namespace MemberUnit;

using Extrusion = VxDbShExtrusion;
using Revolve = VxDbShRevolve;
using Sweep = VxDbShSweep;
using Loft = VxDbShLoft;

// Height and TaperAngle can be edited. Direction has no setter, so it is read-only.
const MemberRow kExtrusionMembers[] = {
  {L"Height", stepMember<Extrusion, &Extrusion::height, &Extrusion::setHeight>, length, 128, 6079, kGeometry, 98},
  {L"TaperAngle", stepMember<Extrusion, &Extrusion::taperAngle, &Extrusion::setTaperAngle>, angle, 681, 6080, kGeometry,
   100},
  {L"Direction", stepMember<Extrusion, &Extrusion::direction>, none, 66, 6081, kGeometry, 102},
};

// The axis can be moved by its point, but its direction is only shown.
const MemberRow kRevolveMembers[] = {
  {L"RevolveAngle", stepMember<Revolve, &Revolve::revolveAngle, &Revolve::setRevolveAngle>, angle, 687, 6086, kGeometry,
   116, nullptr, L"AngleOfRevolution"},
  {L"AxisPosition", stepMember<Revolve, &Revolve::axisPoint, &Revolve::setAxisPoint>, none, 688, 6087, kGeometry, 120},
  {L"AxisDirection", stepMember<Revolve, &Revolve::direction>, none, 689, 6088, kGeometry, 126},
};

// --- sweeps

bool isPathNonPlanar(const Sweep& sweep)
{
  VxGePlane plane;
  // Starts as planar, so a sweep without a path entity counts as planar. The status of getPlane is
  // not looked at; only a result of kNonPlanar makes the path non-planar.
  VxDb::Planarity planarity = VxDb::kPlanar;
  const VxDbEntity* const path = sweep.pathEntity();
  if (path)
    path->getPlane(plane, planarity);
  return planarity == VxDb::kNonPlanar;
}
// The negation needs a function of its own because stepSatisfies takes a function as its template
// argument.
bool staysInPlane(const Sweep& sweep)
{
  return !isPathNonPlanar(sweep);
}

bool isBanked(const Sweep& sweep)
{
  VxDbSweepOptions options;
  // A status of zero means success, so a sweep whose options cannot be read counts as not banked.
  return !sweep.getSweepOptions(options) && options.bank();
}

// The second field of a row is a condition that the option needs, and the third is one that rules
// it out. TwistAngle is ruled out while the sweep banks, and Bank while the path stays in a plane.
// Null means no condition.
const ValueMember kShownSweepOptions[] = {
  {L"AlignAngle"},
  {L"ScaleFactor"},
  {L"TwistAngle", nullptr, stepSatisfies<Sweep, isBanked>},
  {L"Bank", nullptr, stepSatisfies<Sweep, staysInPlane>},
};

const MemberRow kSweepMembers[] = {
  {L"PathNonPlanar", stepMember<Sweep, isPathNonPlanar>},
  {L"SweepOptions", stepOptions<Sweep, &Sweep::getSweepOptions, &Sweep::setSweepOptions, kShownSweepOptions>},
  {L"Length", stepMember<Sweep, &Sweep::getPathLength>, length, 265, 7282, kGeometry, 114},
};

// --- lofts

VxDbLoftOptions optionsOf(const Loft& loft)
{
  // The status of the read is dropped, so callers cannot tell a failed read from real options.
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

// False only if a path is the sole input. With no sections, no guides and no path it is still
// true, because the last term holds.
bool hasNormals(const Loft& loft)
{
  return hasSections(loft) || hasGuides(loft) || !hasPath(loft);
}

LoftedSurfaceNormalEnum normals(const Loft& loft)
{
  const VxDbLoftOptions options = optionsOf(loft);
  const auto kind = static_cast<LoftedSurfaceNormalEnum>(options.normal());
  // The ruled flag wins over the stored normal, and a stored value outside the range of the
  // enumeration is also reported as ruled. The cast requires that both enumerations number their
  // common kinds alike.
  return options.ruled() || kind < kLoftedSurfaceSmooth || kind > kLoftedSurfaceRuled ? kLoftedSurfaceRuled : kind;
}

ErrorStatus setNormals(Loft& loft, const LoftedSurfaceNormalEnum& kind)
{
  // Starts from the present options, so that the draft angles, the closed flag and the rest
  // survive the write below.
  VxDbLoftOptions options = optionsOf(loft);
  // Choosing any other kind must clear the ruled flag, since normals() would otherwise go on
  // reporting a ruled loft.
  options.setRuled(kind == kLoftedSurfaceRuled);
  // Ruled is a flag of its own and not a normal option, so for it the stored normal is left as it
  // was.
  if (kind >= kLoftedSurfaceSmooth && kind < kLoftedSurfaceRuled)
    options.setNormal(static_cast<VxDbLoftOptions::NormalOption>(kind));
  return loft.setLoftOptions(options);
}

// The step keeps the continuity as an int. This and setContinuity convert between that and the
// enumeration, so one pair of templates serves both ends.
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
// A single guide curve or a path is enough to rule out closing. canBePeriodic builds on this and
// also needs the loft to be closed already.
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
  // Two sections are too few to close an open loft. With 2 sections and closed() false the result
  // is true; with 3 sections it is false. A loft of 2 sections that is already closed also gives
  // false, so that it can still be opened.
  return loft.numCrossSections() == 2 && !optionsOf(loft).closed();
}

// The four draft options depend on the normal type, so changing NormalType changes which of them
// apply. In the same way, Periodic follows Closed.
const ValueMember kShownLoftOptions[] = {
  {L"StartDraftAngle", stepSatisfies<Loft, usesDraftAngles>},
  {L"EndDraftAngle", stepSatisfies<Loft, usesDraftAngles>},
  {L"StartDraftMagnitude", stepSatisfies<Loft, usesDraftAngles>},
  {L"EndDraftMagnitude", stepSatisfies<Loft, usesDraftAngles>},
  {L"Closed", stepSatisfies<Loft, canBeClosed>, stepSatisfies<Loft, isTooShortToClose>},
  {L"Periodic", stepSatisfies<Loft, canBePeriodic>},
};

// The continuity and the magnitude of one end share a condition, so both apply or neither does.
constexpr auto kOfStart = stepSatisfies<Loft, hasContinuity<true>>, kOfEnd = stepSatisfies<Loft, hasContinuity<false>>;

const MemberRow kLoftMembers[] = {
  {L"NumOfCrossSections", stepMember<Loft, &Loft::numCrossSections>, none, 690, 6090, kGeometry, 2, nullptr,
   L"NumberOfCrossSections"},
  {L"NumberOfGuideCurves", stepMember<Loft, &Loft::numGuideCurves, nullptr, stepSatisfies<Loft, hasGuides>>, none, 691,
   6091, kGeometry, 3},
  {L"HasCrossSections", stepMember<Loft, hasSections>},
  {L"HasGuideCurves", stepMember<Loft, hasGuides>},
  {L"HasPathEntity", stepMember<Loft, hasPath>},
  {L"HasStartContinuity", stepMember<Loft, hasContinuity<true>>},
  {L"HasEndContinuity", stepMember<Loft, hasContinuity<false>>},
  {L"NormalType", stepMember<Loft, normals, setNormals, stepSatisfies<Loft, hasNormals>>, none, 692, 6092, kGeometry,
   4},
  {L"LoftOptions", stepOptions<Loft, &Loft::getLoftOptions, &Loft::setLoftOptions, kShownLoftOptions>},
  {L"StartContinuity",
   stepMember<Loft, continuity<&Loft::startContinuity>, setContinuity<&Loft::setStartContinuity>, kOfStart>, none, 968,
   7277, kGeometry, 10},
  {L"EndContinuity", stepMember<Loft, continuity<&Loft::endContinuity>, setContinuity<&Loft::setEndContinuity>, kOfEnd>,
   none, 969, 7278, kGeometry, 12, nullptr, L"End continuity"},
  {L"StartMagnitude", stepMember<Loft, &Loft::startMagnitude, &Loft::setStartMagnitude, kOfStart>, length, 695, 7279,
   kGeometry, 14},
  {L"EndMagnitude", stepMember<Loft, &Loft::endMagnitude, &Loft::setEndMagnitude, kOfEnd>, length, 697, 7280, kGeometry,
   16},
};

}   // namespace

// The tables are in an unnamed namespace, so these lines have to stay in this file, below them.
QUARNET_MEMBERS(VxDbShExtrusion, kExtrusionMembers)
QUARNET_MEMBERS(VxDbShRevolve, kRevolveMembers)
QUARNET_MEMBERS(VxDbShSweep, kSweepMembers)
QUARNET_MEMBERS(VxDbShLoft, kLoftMembers)
