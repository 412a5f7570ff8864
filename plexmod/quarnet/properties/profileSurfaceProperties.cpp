// The members of surfaces that know how they were made of profiles: extruded, revolved, swept and lofted ones.

#include "moduleProperty.h"
#include "surfaces/lofts/dbImpLoftedSurface.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"
#include "surfaces/sweeps/dbSweptSurface.h"
#include "valueTypes.h"

using Velt::ErrorStatus;

namespace {

constexpr const wchar_t* kGeometry = L"Geometry";
using namespace MemberUnit;

using Extruded = VxDbExtrudedSurface;
using Revolved = VxDbRevolvedSurface;
using Swept = VxDbSweptSurface;
using Loft = VxDbLoftedSurface;

// A condition for members: true if the object is a surface of class Kind for which `test` is true.
template<class Kind, bool (*test)(const Kind&)>
bool surfaceSatisfies(const VxRxObject* object)
{
  // The cast gives null for an object of another class, so the condition is then false and `test`
  // never sees a wrong object.
  const Kind* const surface = vxrxCast<Kind>(object);
  return surface && test(*surface);
}

// Adapts a getter that fills an output argument to one that returns its value, which is the form
// that the members and the conditions here use. The getter returns void, so there is no status to
// pass on.
template<class Kind, class Options, void (Kind::*read)(Options&) const>
Options optionsOf(const Kind& surface)
{
  Options options;
  (surface.*read)(options);
  return options;
}

// `shown` is a reference used as a template argument, so the table passed for it must have static
// storage; a local array would not compile.
template<const auto& shown, class Kind, auto read, auto write>
VxRxMember* optionsMember(const wchar_t* name)
{
  // The value type is deduced from the getter, so it is not repeated at each use. The new member
  // belongs to whoever called this function through the table.
  return new WithValueMembers<ModuleProperty<Kind, decltype(MemberValue::of(read)), read, write>, shown>(name);
}

// --- extruded and revolved

const ValueMember kShownExtrusionOptions[] = {{L"DraftAngle"}};

// SweepVec and Direction read the same vector, but only SweepVec can write it. Of the sweep
// options, an extrusion lists the draft angle alone.
const MemberRow kExtrudedMembers[] = {
  {L"SweepVec", member<Extruded, &Extruded::getSweepVec, &Extruded::setSweepVec>},
  {L"SweepOptions",
   optionsMember<kShownExtrusionOptions, Extruded, optionsOf<Extruded, VxDbSweepOptions, &Extruded::getSweepOptions>,
                 &Extruded::setSweepOptions>},
  {L"Height", member<Extruded, &Extruded::getHeight, &Extruded::setHeight>, length, 680, 6079, kGeometry, 2},
  {L"Direction", member<Extruded, &Extruded::getSweepVec>, none, 682, 6081, kGeometry, 4},
};

// StartAngle has no setter, so it is read-only, while the axis and the angle of revolution can be
// edited.
const MemberRow kRevolvedMembers[] = {
  {L"AxisPoint", member<Revolved, &Revolved::getAxisPnt, &Revolved::setAxisPnt>, none, 688, 6087, kGeometry, 3, nullptr,
   L"AxisPosition"},
  {L"AxisDirection", member<Revolved, &Revolved::getAxisVec, &Revolved::setAxisVec>, none, 689, 6088, kGeometry, 4},
  {L"StartAngle", member<Revolved, &Revolved::getStartAngle>, angle},
  {L"RevolveAngle", member<Revolved, &Revolved::getRevolveAngle, &Revolved::setRevolveAngle>, angle, 687, 6086,
   kGeometry, 2, nullptr, L"RevolutionAngle"},
};

// --- swept

bool isPathNonPlanar(const Swept& surface)
{
  VxGePlane plane;
  // The starting value decides the case without a path entity, which counts as planar. If there is
  // a path, only kNonPlanar from getPlane makes it non-planar.
  VxDb::Planarity planarity = VxDb::kPlanar;
  if (const VxDbEntity* const path = surface.getPathEntity())
    path->getPlane(plane, planarity);
  return planarity == VxDb::kNonPlanar;
}
bool staysInPlane(const Swept& surface)
{
  return !isPathNonPlanar(surface);
}

// A pointer to one instance of the template. It serves both as the getter of the SweepOptions
// member and as a function that isBanked calls, so both read the options in the same way.
constexpr auto kSweepOptions = optionsOf<Swept, VxDbSweepOptions, &Swept::getSweepOptions>;

// Used as the condition that rules out TwistAngle in the table below.
bool isBanked(const Swept& surface)
{
  return kSweepOptions(surface).bank();
}

// Banking and twisting exclude each other here: TwistAngle is ruled out while Bank is on. Bank
// itself is ruled out while the path stays in a plane. AlignAngle and ScaleFactor have no
// conditions.
const ValueMember kShownSweepOptions[] = {
  {L"AlignAngle"},
  {L"ScaleFactor"},
  {L"TwistAngle", nullptr, surfaceSatisfies<Swept, isBanked>},
  {L"Bank", nullptr, surfaceSatisfies<Swept, staysInPlane>},
};

const MemberRow kSweptMembers[] = {
  {L"PathLength", member<Swept, &Swept::getPathLength>, length, 686, 6085, kGeometry, 6, nullptr, L"Length"},
  {L"PathNonPlanar", member<Swept, isPathNonPlanar>},
  {L"SweepOptions", optionsMember<kShownSweepOptions, Swept, kSweepOptions, &Swept::setSweepOptions>},
};

// --- lofted: sections, guides and options

template<Loft::LoftSurfaceType type>
bool isOfType(const Loft& loft)
{
  return loft.loftSurfaceType() == type;
}
// The type of a loft surface splits the members into three groups: plain, blend and network.
// Conditions made from this test keep the members of one group off surfaces of the others.
constexpr auto kIsPlain = isOfType<Loft::kLoftSurf>;

bool hasGuides(const Loft& loft)
{
  return loft.numGuideCurves() > 0;
}
bool hasPath(const Loft& loft)
{
  return loft.getPathEntity() != nullptr;
}
// The type is tested as well because a network surface also uses numGuideCurves, but shows it as
// NetworkVProfileNum.
bool showsGuides(const Loft& loft)
{
  return kIsPlain(loft) && hasGuides(loft);
}

constexpr auto kLoftOptions = optionsOf<Loft, VxDbLoftOptions, &Loft::getLoftOptions>;

ErrorStatus normals(const Loft& loft, LoftedSurfaceNormalEnum& kind)
{
  const VxDbLoftOptions options = kLoftOptions(loft);
  // The kind is set before the type is checked, so it has a value even if the result is
  // NotApplicable. The ruled flag takes precedence over the stored normal.
  kind = options.ruled() ? kLoftedSurfaceRuled : static_cast<LoftedSurfaceNormalEnum>(options.normal());
  return kIsPlain(loft) ? Velt::Ok : Velt::NotApplicable;
}

ErrorStatus setNormals(Loft& loft, const LoftedSurfaceNormalEnum& kind)
{
  // Changes a copy of the present options and writes it back whole, so that the options not named
  // here are kept.
  VxDbLoftOptions options = kLoftOptions(loft);
  // Clears the flag for every other kind; if it stayed set, normals() would still report a ruled
  // surface.
  options.setRuled(kind == kLoftedSurfaceRuled);
  // A ruled surface keeps its stored normal, since ruled is not one of the normal options.
  if (kind != kLoftedSurfaceRuled)
    options.setNormal(static_cast<VxDbLoftOptions::NormalOption>(kind));
  return loft.setLoftOptions(options);
}

bool usesDraftAngles(const Loft& loft)
{
  LoftedSurfaceNormalEnum kind;
  // The status is tested first, so a blend or network surface never counts as using draft angles,
  // whatever its options hold.
  return !normals(loft, kind) && kind == kLoftedSurfaceUseDraftAngles;
}
bool canBeClosed(const Loft& loft)
{
  return kIsPlain(loft) && !(hasGuides(loft) && hasPath(loft));
}
bool canBePeriodic(const Loft& loft)
{
  return canBeClosed(loft) && kLoftOptions(loft).closed();
}
bool isTooShortToClose(const Loft& loft)
{
  // With 2 sections and an open loft this is true and rules out Closed. A loft of 2 sections that
  // is already closed gives false, so it can still be opened.
  return loft.numCrossSections() == 2 && !kLoftOptions(loft).closed();
}

// The draft options need a plain loft whose normals use draft angles. Periodic needs a loft that
// is closed already, so it follows a change of Closed.
const ValueMember kShownLoftOptions[] = {
  {L"StartDraftAngle", surfaceSatisfies<Loft, usesDraftAngles>},
  {L"EndDraftAngle", surfaceSatisfies<Loft, usesDraftAngles>},
  {L"StartDraftMagnitude", surfaceSatisfies<Loft, usesDraftAngles>},
  {L"EndDraftMagnitude", surfaceSatisfies<Loft, usesDraftAngles>},
  {L"Closed", surfaceSatisfies<Loft, canBeClosed>, surfaceSatisfies<Loft, isTooShortToClose>},
  {L"Periodic", surfaceSatisfies<Loft, canBePeriodic>},
};

// --- lofted: continuity at the first and the last section

template<bool atStart>
bool hasContinuity(const Loft& loft)
{
  // The continuity data is reached through the implementation object. The second value of the
  // braced pair chooses the end, true for the start and false for the end.
  return loft.imp()->hasContinuity({true, atStart});
}
template<bool atStart>
bool showsContinuity(const Loft& loft)
{
  return kIsPlain(loft) && hasContinuity<atStart>(loft);
}
// True if the loft shows a continuity at this end, and the end is a point or a curve, as asked. A surface cannot be
// continuous in curvature at a point, so there the continuity is a member with another enumeration.
template<bool atStart, bool isPoint>
bool endsAt(const Loft& loft)
{
  // The last section has the index of the count less one, so with 4 sections the end is section 3.
  const VxDbEntity* const section = loft.getCrossSection(atStart ? 0 : loft.numCrossSections() - 1);
  // The cast gives null for a section that is not a point. For a circle, the comparison is false
  // == false with kAtCurve, which is true, and false == true with kAtPoint, which is false. So at
  // most one of the two continuity members applies to an end.
  return showsContinuity<atStart>(loft) && (VxDbPoint::cast(section) != nullptr) == isPoint;
}

// T chooses the enumeration in which the stored int is shown. The same stored value thus serves
// the member for curves and the one for points.
template<class T, bool atStart>
T continuity(const Loft& loft)
{
  return static_cast<T>(loft.imp()->continuity({true, atStart}));
}
template<class T, bool atStart>
ErrorStatus setContinuity(Loft& loft, const T& continuity)
{
  return loft.imp()->setContinuity({true, atStart}, static_cast<int>(continuity));
}
// Ties reading, writing and the condition to the same T and the same end, so that a row cannot
// read one end and write the other.
template<class T, bool atStart, bool (*test)(const Loft&)>
constexpr auto kContinuityWhere =
  memberWhere<surfaceSatisfies<Loft, test>, Loft, continuity<T, atStart>, setContinuity<T, atStart>, T>;

// The magnitude has one store for each end. Plain lofts show it as a smooth magnitude and blend
// surfaces as a bulge.
template<bool atStart>
double magnitude(const Loft& loft)
{
  return loft.imp()->magnitude({true, atStart});
}
template<bool atStart>
ErrorStatus setMagnitude(Loft& loft, const double& magnitude)
{
  return loft.imp()->setMagnitude({true, atStart}, magnitude);
}
template<bool atStart, bool (*test)(const Loft&)>
constexpr auto kMagnitudeWhere =
  memberWhere<surfaceSatisfies<Loft, test>, Loft, magnitude<atStart>, setMagnitude<atStart>>;

// Names for the template arguments in the rows below. All are plain bools, so the compiler does
// not notice if the end and the kind of section are swapped in endsAt.
constexpr bool kAtStart = true, kAtEnd = false, kAtCurve = false, kAtPoint = true;
constexpr auto kIsBlend = isOfType<Loft::kLoftBlendSurf>, kIsNetwork = isOfType<Loft::kLoftNetworkSurf>;

// Several rows share an accessor or even all their numbers, which works because their conditions
// exclude each other. StartSmoothContinuity and StartSmoothContinuityNoG2 stand for the same
// entry, once for a curve and once for a point. The magnitude is a length on a plain loft but a
// plain number on a blend. A network shows its section count as U profiles and its guide count as
// V profiles. When changing a condition, check the rows that share its accessor.
const MemberRow kLoftedMembers[] = {
  {L"NumberOfCrossSections", memberWhere<surfaceSatisfies<Loft, kIsPlain>, Loft, &Loft::numCrossSections>, none, 690,
   6090, kGeometry, 2, nullptr, L"NumCrossSections"},
  {L"NumberOfGuideCurves", memberWhere<surfaceSatisfies<Loft, showsGuides>, Loft, &Loft::numGuideCurves>, none, 691,
   6091, kGeometry, 3, nullptr, L"NumGuidePaths"},
  {L"HasStartContinuity", member<Loft, hasContinuity<kAtStart>>},
  {L"HasEndContinuity", member<Loft, hasContinuity<kAtEnd>>},
  {L"HasPathEntity", member<Loft, hasPath>},
  {L"HasGuideCurves", member<Loft, hasGuides>},
  {L"SurfaceType", member<Loft, &Loft::loftSurfaceType>},
  {L"LoftOptions", optionsMember<kShownLoftOptions, Loft, kLoftOptions, &Loft::setLoftOptions>},
  {L"SurfaceNormals", member<Loft, normals, setNormals>, none, 692, 6092, kGeometry, 4},
  {L"StartSmoothMagnitude", kMagnitudeWhere<kAtStart, showsContinuity<kAtStart>>, length, 695, 7171, kGeometry, 9},
  {L"EndSmoothMagnitude", kMagnitudeWhere<kAtEnd, showsContinuity<kAtEnd>>, length, 697, 7172, kGeometry, 10},
  {L"StartSmoothContinuity", kContinuityWhere<ContinuityEnum, kAtStart, endsAt<kAtStart, kAtCurve>>, none, 790, 7173,
   kGeometry, 18},
  {L"StartSmoothContinuityNoG2", kContinuityWhere<ContinuityNoG2Enum, kAtStart, endsAt<kAtStart, kAtPoint>>, none, 790,
   7173, kGeometry, 18},
  {L"EndSmoothContinuity", kContinuityWhere<ContinuityEnum, kAtEnd, endsAt<kAtEnd, kAtCurve>>, none, 791, 7174,
   kGeometry, 19},
  {L"EndSmoothContinuityNoG2", kContinuityWhere<ContinuityNoG2Enum, kAtEnd, endsAt<kAtEnd, kAtPoint>>, none, 791, 7174,
   kGeometry, 19},
  {L"BlendStartContinuity", kContinuityWhere<ContinuityEnum, kAtStart, kIsBlend>, none, 1036, 7316, kGeometry, 10},
  {L"BlendEndContinuity", kContinuityWhere<ContinuityEnum, kAtEnd, kIsBlend>, none, 1037, 7317, kGeometry, 12},
  {L"BlendStartBulge", kMagnitudeWhere<kAtStart, kIsBlend>, plain, 1038, 7318, kGeometry, 11},
  {L"BlendEndBulge", kMagnitudeWhere<kAtEnd, kIsBlend>, plain, 1039, 7319, kGeometry, 13},
  {L"NetworkUProfileNum", memberWhere<surfaceSatisfies<Loft, kIsNetwork>, Loft, &Loft::numCrossSections>, none, 1040,
   7320, kGeometry, 5},
  {L"NetworkVProfileNum", memberWhere<surfaceSatisfies<Loft, kIsNetwork>, Loft, &Loft::numGuideCurves>, none, 1041,
   7321, kGeometry, 6},
};

}   // namespace

// These lines connect the classes with their tables. They must follow the tables, which are
// visible in this file only.
QUARNET_MEMBERS(VxDbExtrudedSurface, kExtrudedMembers)
QUARNET_MEMBERS(VxDbRevolvedSurface, kRevolvedMembers)
QUARNET_MEMBERS(VxDbSweptSurface, kSweptMembers)
QUARNET_MEMBERS(VxDbLoftedSurface, kLoftedMembers)
