/*
 * Builds, stores and rebuilds surfaces through curves, as lofts, networks or blends. Each create
 * function checks its profiles, makes a body and copies the curves into a local LoftInputs; adopt
 * then replaces the stored inputs, names the parts and sets the shape. Later rebuilds start from
 * getProfiles, which puts the driving action's profiles before the stored copies, and go through
 * build to setOwnShape. The kind decides which body function runs, and loftSurfaceType works it
 * out anew on each call. Continuity and magnitude are read from and written to the action, while
 * m_inputs and m_transform are the state that the other functions share.
 */
#include "dbImpLoftedSurface.h"

#include "body/namedXData.h"
#include "dbCurves.h"
#include "hostHelpers.h"
#include "kernel/gateway.h"
#include "naming/dbAssocPersSubentManager.h"
#include "surfaces/fromProfiles/openedDrivingAction.h"
#include "surfaces/fromProfiles/profileBodies.h"
#include "surfaces/options/dbBlendOptions.h"
#include "surfaces/profiles/dbLoftProfileData.h"
#include "surfaces/surfaceNames.h"

#include <algorithm>
#include <cmath>
#include <utility>

using Velt::ErrorStatus;
using End = LoftDrivingAction::End;
using Type = VxDbLoftedSurface::LoftSurfaceType;

namespace {

// Name of the extended data record that identifies a network when there is no action. adopt writes
// the type into it for networks and an empty list for other kinds; loftSurfaceType reads it back.
constexpr const wchar_t* kTypeRecord = L"VxDbLoftSurfaceType";

// Returns the action's profile or, if that is null, a new one of the stored curve. Only an action's profile with
// keepsContinuity keeps its continuity and bulge; otherwise they are 0.
VxDbLoftProfileData* choose(const OwnEntity& curve, VxDbLoftProfileData* driven, bool keepsContinuity)
{
  // A driven profile passes to the caller's set here. Callers hand it over with std::exchange, so
  // that the set it came from no longer holds it.
  VxDbLoftProfileData* const profile = driven ? driven : new VxDbLoftProfileData(curve.get(), true);
  if (!driven || !keepsContinuity)
  {
    profile->setContinuity(0);
    profile->setBulge(0);
  }
  return profile;
}

// Appends one profile for each stored curve, so the stored curves decide the count. With three
// curves and two driven profiles, the first two come from the action and the third is made from
// its curve; driven profiles beyond the last curve stay in their set.
void choose(const VxArray<OwnEntity>& curves, LoftProfiles& driven, bool keepsContinuity, LoftProfiles& profiles)
{
  for (int i = 0; i < curves.length(); ++i)
    profiles.append(
      choose(curves[i], i < driven.length() ? std::exchange(driven[i], nullptr) : nullptr, keepsContinuity));
}

}   // namespace

// --- new shapes

ErrorStatus VxDbImpLoftedSurface::adopt(LoftInputs inputs, KelOwner<BODY> body, Type type)
{
  // Takes over inputs whose body has been built. There must be at least one section, because the
  // first one is used for the edge numbers and for the names.
  assertWriteEnabled();
  InputEdgeNumbers numbers(*self());
  // Needs the old first section and the old transform together with the new section, so it has to
  // run before both members are replaced below. A surface that had no sections passes null.
  SurfaceNames::followNewCurves(numbers, *this, {m_inputs.sections.isEmpty() ? nullptr : m_inputs.sections[0].get()},
                                m_transform, {inputs.sections[0].get()});
  m_inputs = std::move(inputs);
  m_inputs.options.solid = false;
  // The new curves are where the surface is now, so no moves have been made since and the matrix
  // starts again at identity.
  m_transform = VxGeMatrix3d();
  ErrorStatus status = SurfaceNames::areKept(*this) ? numbers.write(*self()) : Velt::Ok;
  // Comes after m_inputs is replaced, because naming reads the stored options, and before
  // setOwnShape, which takes the body away.
  nameParts(body.get(), m_inputs.sections[0].get(), type);
  if (!status)
    status = setOwnShape(std::move(body));
  if (!status)
    status = m_inputs.options.writePeriodicXData(*self());
  if (!status)
    status = type == VxDbLoftedSurface::kLoftNetworkSurf ? NamedXData::write(*self(), kTypeRecord, {Int16(type)})
                                                         : NamedXData::write(*self(), kTypeRecord, {});
  return status;
}

// Passes continuity and magnitude at both ends on to the action that drives the surface, if there is one.
void VxDbImpLoftedSurface::passContinuityToAction(const LoftProfiles& profiles, bool ofSections)
{
  // Without profiles the index of the last one would be -1. With three profiles the loop uses
  // places 0 and 2; with one it uses place 0 for both ends.
  if (!database() || profiles.isEmpty())
    return;
  for (const bool atStart : {true, false})
  {
    const VxDbLoftProfileData& profile = *profiles[atStart ? 0 : profiles.length() - 1];
    setContinuity({ofSections, atStart}, profile.continuity());
    setMagnitude({ofSections, atStart}, profile.bulge());
  }
}

ErrorStatus VxDbImpLoftedSurface::createFromProfileData(const LoftProfiles& sections, const LoftProfiles& guides,
                                                        VxDbLoftProfileData* path, const VxDbLoftOptions& options)
{
  // Everything is prepared in local variables, so a failed check, body or copy returns before any
  // member has been touched.
  LoftInputs inputs;
  inputs.options = options.record();
  inputs.options.solid = false;
  KelOwner<BODY> body;
  ErrorStatus status = inputs.options.checkLoftProfiles(sections, guides, path, false);
  if (!status)
    status = createLoftedBody(inputs.options, sections, guides, path, body);
  if (!status)
    status = inputs.take(sections, guides, path);
  if (!status)
    status = adopt(std::move(inputs), std::move(body), VxDbLoftedSurface::kLoftSurf);
  // Must follow adopt: setContinuity and setMagnitude refuse an end without curves, and they look
  // for these in m_inputs. The guides' values are not passed on.
  if (!status)
    passContinuityToAction(sections, true);
  return status;
}

ErrorStatus VxDbImpLoftedSurface::createNetworkSurface(const LoftProfiles& uProfiles, const LoftProfiles& vProfiles)
{
  LoftInputs inputs;
  // The function has no options of its own to take, so the surface's present ones are carried over
  // to the network.
  inputs.options = m_inputs.options;
  if (const ErrorStatus status = inputs.options.checkLoftProfiles(uProfiles, vProfiles, nullptr, false))
    return status;
  const auto isClosed = [](const VxDbLoftProfileData* profile) { return profile->isClosed(); };
  // One closed curve in either direction is enough to refuse the whole network.
  if (std::any_of(uProfiles.begin(), uProfiles.end(), isClosed) ||
      std::any_of(vProfiles.begin(), vProfiles.end(), isClosed))
    return Velt::InvalidInput;
  KelOwner<BODY> body;
  ErrorStatus status = createNetworkBody(uProfiles, vProfiles, body);
  if (!status)
    status = inputs.take(uProfiles, vProfiles, nullptr);
  if (!status)
    status = adopt(std::move(inputs), std::move(body), VxDbLoftedSurface::kLoftNetworkSurf);
  return status;
}

// Makes a blend with the two profiles as its only sections. The blend options shape this body but
// are not stored in m_inputs; a later build asks the action for them.
ErrorStatus VxDbImpLoftedSurface::createBlendSurface(VxDbLoftProfileData* first, VxDbLoftProfileData* second,
                                                     const VxDbBlendOptions& options)
{
  if (!first || !second)
    return Velt::InvalidInput;
  LoftProfiles sections;
  sections.append(first);
  sections.append(second);
  LoftInputs inputs;
  KelOwner<BODY> body;
  ErrorStatus status = inputs.options.checkLoftProfiles(sections, LoftProfiles(), nullptr, false);
  if (!status)
    status = createBlendedBody(sections, options, body);
  if (!status)
    status = inputs.take(sections, LoftProfiles(), nullptr);
  return status ? status : adopt(std::move(inputs), std::move(body), VxDbLoftedSurface::kLoftBlendSurf);
}

// --- what it is made from

void VxDbImpLoftedSurface::getProfiles(LoftProfileSet& profiles) const
{
  LoftProfileSet driven;
  bool keepsContinuity = false;
  if (const OpenedDrivingAction<LoftDrivingAction> action(self()); action)
  {
    // A nonzero status means failure. Whatever was filled in by then is cleared, so that all
    // profiles come from the stored curves instead of a mixture.
    if (action->getProfiles(driven.sections, driven.guides, driven.path))
      clearLoftProfileArrays(driven.sections, driven.guides, driven.path);
    // For a network, choose therefore sets continuity and bulge to 0 even on the action's
    // profiles.
    keepsContinuity = action->loftSurfaceType() != VxDbLoftedSurface::kLoftNetworkSurf;
  }
  choose(m_inputs.sections, driven.sections, keepsContinuity, profiles.sections);
  choose(m_inputs.guides, driven.guides, keepsContinuity, profiles.guides);
  // A path is given only if one is stored; a path that the action alone has is left in its set.
  if (m_inputs.path)
    profiles.path = choose(m_inputs.path, std::exchange(driven.path, nullptr), keepsContinuity);
}

ErrorStatus VxDbImpLoftedSurface::build(VxDbImpLoftOptions& options, KelOwner<BODY>& body)
{
  LoftProfileSet profiles;
  getProfiles(profiles);
  return build(options, profiles, body);
}

// Builds the body from the given profiles. Changes options that contradict the profiles.
ErrorStatus VxDbImpLoftedSurface::build(VxDbImpLoftOptions& options, LoftProfileSet& profiles, KelOwner<BODY>& body)
{
  const Type type = loftSurfaceType();
  const OpenedDrivingAction<LoftDrivingAction> action(self());
  // A negative determinant means that the moves so far include a mirroring: a reflection in one
  // plane has -1, a rotation +1. Profiles on edges or points are excluded, so with an action they
  // are used where they are.
  const bool isInMirror =
    m_transform.det() < 0 && !hasEdgeOrPointProfile(profiles.sections, profiles.guides, profiles.path);
  // An identity matrix would change nothing, and a singular one has no inverse to take the
  // profiles back with.
  const bool isMoved =
    (!action || isInMirror) && !m_transform.isEqualTo(VxGeMatrix3d::kIdentity) && !m_transform.isSingular();
  // This moves the caller's profiles themselves. A caller that still needs the curves in their
  // present place must hold copies, as moveGrips does.
  ErrorStatus status = isMoved ? profiles.transformBy(m_transform.inverse()) : Velt::Ok;
  if (status)
    return status;
  if (type == VxDbLoftedSurface::kLoftNetworkSurf)
    status = createNetworkBody(profiles.sections, profiles.guides, body);
  else if (type == VxDbLoftedSurface::kLoftBlendSurf)
  {
    VxDbBlendOptions blend;
    // The action needs no test here, because loftSurfaceType reports a blend only when it has
    // opened an action.
    status = action->getBlendOptions(blend);
    if (!status)
      status = createBlendedBody(profiles.sections, blend, body);
  }
  else
  {
    // Called for the corrections it makes to options; its status is not used, and createLoftedBody
    // decides whether the build succeeds.
    options.checkLoftProfiles(profiles.sections, profiles.guides, profiles.path, false);
    status = createLoftedBody(options, profiles.sections, profiles.guides, profiles.path, body);
  }
  if (status)
    return status;
  assertWriteEnabled();
  // Names are given before the body is moved, while it and the first section are both still in the
  // place where the body was built.
  nameParts(body.get(), profiles.sections[0]->entity(), type);
  return isMoved ? VxDbKel::transformBody(body.get(), m_transform) : Velt::Ok;
}

ErrorStatus VxDbImpLoftedSurface::regenerateBody()
{
  // A copy, so the corrections that build makes serve this body and do not reach the stored
  // options.
  VxDbImpLoftOptions options = m_inputs.options;
  KelOwner<BODY> body;
  const ErrorStatus status = build(options, body);
  return status ? status : setOwnShape(std::move(body));
}

// Builds with the new options first and stores them afterwards, so options that cannot be built
// leave the old ones in place. What is stored includes the corrections made by build.
ErrorStatus VxDbImpLoftedSurface::setLoftOptions(VxDbImpLoftOptions options)
{
  if (loftSurfaceType() != VxDbLoftedSurface::kLoftSurf)
    return Velt::InvalidInput;
  options.solid = false;
  if (const ErrorStatus status = options.checkOptions(true))
    return status;
  KelOwner<BODY> body;
  // With fewer than two sections there is nothing to loft. The body then stays null, the shape is
  // left alone and only the options are stored.
  if (m_inputs.sections.length() > 1)
    if (const ErrorStatus status = build(options, body))
      return status;
  assertWriteEnabled();
  m_inputs.options = options;
  const ErrorStatus status = body ? setOwnShape(std::move(body)) : Velt::Ok;
  return status ? status : m_inputs.options.writePeriodicXData(*self());
}

// --- names

void VxDbImpLoftedSurface::nameParts(BODY* body, const VxDbEntity* firstSection, Type type)
{
  if (!SurfaceNames::areKept(*this))
    return;
  // The profile is copied with numbers on its edges, and the ids found through these numbers let
  // the names refer to the edges of the first section. Networks do not use it.
  const KelOwner<BODY> profile = numberedCopy(loftProfileOf(firstSection).get());
  SurfaceNames::give(*this, body, [&](VxDbAssocPersSubentManager& manager, UInt32 step) {
    if (type == VxDbLoftedSurface::kLoftNetworkSurf)
      manager.reevaluateNetworkSurface(step, body, nullptr);
    else
      nameLoftedBody(manager, step, body, m_inputs.options, profile.get(),
                     ProfileEdgeNumbers(*self()).ids(profile.get()));
  });
}

// The test for sections comes first because the lambda uses section 0. Without sections the result
// is false and no names are added.
bool VxDbImpLoftedSurface::rebuildWithNames()
{
  return !m_inputs.sections.isEmpty() && SurfaceNames::addMissing(*this, [this](BODY* body) {
    nameParts(body, m_inputs.sections[0].get(), loftSurfaceType());
  });
}

// Returns nothing for blends, and nothing if the surface follows its curves: these are still in the drawing.
void VxDbImpLoftedSurface::getCreationEntities(VxArray<VxDbEntity*>& entities)
{
  // Cleared before the early return, so the caller gets an empty list and not its old contents.
  entities.removeAll();
  bool isFullyAssociative = false;
  const Type type = loftSurfaceType(&isFullyAssociative);
  if (type == VxDbLoftedSurface::kLoftBlendSurf || isFullyAssociative)
    return;
  // The list receives copies, not the surface's own curves. A copy that is null is left out, so
  // appendCopy can be called for the path without a test.
  const auto appendCopy = [&](const OwnEntity& curve) {
    if (VxDbEntity* const copy = curve.copy())
      entities.append(copy);
  };
  std::for_each(m_inputs.sections.begin(), m_inputs.sections.end(), appendCopy);
  // Guides are returned for networks, where they are the curves of the second direction. A loft
  // returns its sections and path without its guides.
  if (type == VxDbLoftedSurface::kLoftNetworkSurf)
    std::for_each(m_inputs.guides.begin(), m_inputs.guides.end(), appendCopy);
  appendCopy(m_inputs.path);
}

// --- values that the driving action stores

Type VxDbImpLoftedSurface::loftSurfaceType(bool* isFullyAssociative) const
{
  // An action's own type takes precedence over the mark in the extended data.
  const OpenedDrivingAction<LoftDrivingAction> action(self());
  if (isFullyAssociative)
    *isFullyAssociative = action && action->isFullyAssociative();
  if (action)
    return action->loftSurfaceType();
  // Only the value 2, kLoftNetworkSurf, is recognised. A mark of 1 would give a loft, since a
  // blend cannot be rebuilt without the options that its action holds.
  const Int16 marked = NamedXData(*self(), kTypeRecord).at<Int16>(0);
  return marked == VxDbLoftedSurface::kLoftNetworkSurf ? VxDbLoftedSurface::kLoftNetworkSurf
                                                       : VxDbLoftedSurface::kLoftSurf;
}

bool VxDbImpLoftedSurface::hasContinuity(End end) const
{
  // Networks, ruled lofts and lofts with a normal option have no continuity to set, and neither
  // has an end without curves. These cases are settled before the action is asked for its
  // profiles.
  if (loftSurfaceType() == VxDbLoftedSurface::kLoftNetworkSurf ||
      m_inputs.options.normal != VxDbLoftOptions::kNoNormal || m_inputs.options.ruled || curvesAt(end).isEmpty())
    return false;
  LoftProfileSet driven;
  const OpenedDrivingAction<LoftDrivingAction> action(self());
  if (!action || action->getProfiles(driven.sections, driven.guides, driven.path))
    return false;
  const LoftProfiles& profiles = end.ofSections ? driven.sections : driven.guides;
  // The place is counted in the stored curves, not in the action's profiles. With three stored
  // sections the far end is place 2; if the action returns only two profiles, there is none at
  // that place and the answer is false.
  const int place = end.atStart ? 0 : curvesAt(end).length() - 1;
  const VxDbLoftProfileData* const profile = place < profiles.length() ? profiles[place] : nullptr;
  return profile && (profile->isEdge() || VxDbPoint::cast(profile->entity()));
}

// The 0 returned without an action or curves equals kPositionG0, so the result alone does not show
// whether a continuity is stored.
int VxDbImpLoftedSurface::continuity(End end) const
{
  const OpenedDrivingAction<LoftDrivingAction> action(self());
  return action && !curvesAt(end).isEmpty() ? action->endContinuity(end) : 0;
}

double VxDbImpLoftedSurface::magnitude(End end) const
{
  const OpenedDrivingAction<LoftDrivingAction> action(self());
  return action && !curvesAt(end).isEmpty() ? action->endBulge(end) : 0;
}

ErrorStatus VxDbImpLoftedSurface::setContinuity(End end, int continuity)
{
  // Accepts 0 to 2, the values of ContinuityEnum, and only at an end that has curves.
  if (continuity < kPositionG0 || continuity > kCurvatureG2 || curvesAt(end).isEmpty())
    return Velt::InvalidInput;
  const OpenedDrivingAction<LoftDrivingAction> action(self(), VxDb::kForWrite);
  if (!action)
    return action.status();
  // An equal value succeeds without a call that changes the action.
  return action->endContinuity(end) == continuity ? Velt::Ok : action->setEndContinuity(end, continuity);
}

ErrorStatus VxDbImpLoftedSurface::setMagnitude(End end, double magnitude)
{
  constexpr double kSame = 1e-6;
  // Written as a negated comparison so that NaN is refused together with negative numbers.
  if (!(magnitude >= 0) || curvesAt(end).isEmpty())
    return Velt::InvalidInput;
  const OpenedDrivingAction<LoftDrivingAction> action(self(), VxDb::kForWrite);
  if (!action)
    return action.status();
  // Differences up to 1e-6 count as equal: with 0.5 stored, 0.5000005 changes nothing, while
  // 0.50001 is passed on.
  return std::abs(action->endBulge(end) - magnitude) <= kSame ? Velt::Ok : action->setEndBulge(end, magnitude);
}

// --- what the database calls

ErrorStatus VxDbImpLoftedSurface::transformBy(const VxGeMatrix3d& matrix)
{
  // Curves and matrix have to move together, because build takes the stored curves back by the
  // inverse of m_transform.
  return transformWith(m_inputs, m_transform, matrix);
}

void VxDbImpLoftedSurface::list()
{
  // Numbers of texts in the resources. Those without a value continue from the one before, so
  // Paths is 9581, Guides 9582, UCurves 15786 and VCurves 15787; inserting a name would shift
  // those after it.
  enum TextId { Count = 9562, Sections = 9580, Paths, Guides, Network = 15773, NetworkCount = 15785, UCurves, VCurves };
  const int sections = m_inputs.sections.length(), guides = m_inputs.guides.length();
  const Type type = loftSurfaceType();
  // A blend implies an action, so it can be used here without a test.
  if (type == VxDbLoftedSurface::kLoftBlendSurf)
    OpenedDrivingAction<LoftDrivingAction>(self())->listBlend();
  else
    listSurfaceCommon();
  if (type == VxDbLoftedSurface::kLoftNetworkSurf)
  {
    printText(Network, L"");
    printLabelled(NetworkCount, UCurves, sections);
    printLabelled(NetworkCount, VCurves, guides);
  }
  else if (type == VxDbLoftedSurface::kLoftSurf)
  {
    printLabelled(Count, Sections, sections);
    printLabelled(Count, Paths, m_inputs.path ? 1 : 0);
    printLabelled(Count, Guides, guides);
  }
  listAssociativity();
}
