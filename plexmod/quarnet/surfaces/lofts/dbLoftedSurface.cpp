/*
 * Passes the public calls on to the implementation object and converts between public and internal
 * types on the way. Calls that return entities give access to the stored curves, whereas those
 * that return profiles have the implementation assemble a temporary set, from which the wanted
 * ones are moved into new objects. The other profiles stay in the set, which lasts only for the
 * call.
 */
#include "dbLoftedSurface.h"

#include "dbImpLoftedSurface.h"
#include "surfaces/profiles/borrowedProfiles.h"
#include "surfaces/profiles/dbLoftProfile.h"

#include <utility>

using Velt::ErrorStatus;

// In the calls forwarded below, the braces make an End from ofSections and atStart. For example,
// endContinuity(false) asks for {false, false}, the last guide, and startMagnitude(true) for
// {true, true}, the first section.
QUARNET_DEFINE_CLASS_WITH_IMP(VxDbLoftedSurface, VxDbImpLoftedSurface)

QUARNET_FORWARD(int VxDbLoftedSurface::numCrossSections() const, inputs().sections.length())
QUARNET_FORWARD(int VxDbLoftedSurface::numGuideCurves() const, inputs().guides.length())
QUARNET_FORWARD(VxDbEntity* VxDbLoftedSurface::getPathEntity() const, inputs().path.get())
QUARNET_FORWARD(ErrorStatus VxDbLoftedSurface::setLoftOptions(const VxDbLoftOptions& options),
                setLoftOptions(options.record()))
QUARNET_FORWARD(VxDbLoftedSurface::LoftSurfaceType VxDbLoftedSurface::loftSurfaceType() const, loftSurfaceType())
QUARNET_FORWARD(int VxDbLoftedSurface::startContinuity(bool ofSections) const, continuity({ofSections, true}))
QUARNET_FORWARD(int VxDbLoftedSurface::endContinuity(bool ofSections) const, continuity({ofSections, false}))
QUARNET_FORWARD(double VxDbLoftedSurface::startMagnitude(bool ofSections) const, magnitude({ofSections, true}))
QUARNET_FORWARD(double VxDbLoftedSurface::endMagnitude(bool ofSections) const, magnitude({ofSections, false}))
QUARNET_FORWARD(ErrorStatus VxDbLoftedSurface::setStartContinuity(int continuity, bool ofSections),
                setContinuity({ofSections, true}, continuity))
QUARNET_FORWARD(ErrorStatus VxDbLoftedSurface::setEndContinuity(int continuity, bool ofSections),
                setContinuity({ofSections, false}, continuity))
QUARNET_FORWARD(ErrorStatus VxDbLoftedSurface::setStartMagnitude(double magnitude, bool ofSections),
                setMagnitude({ofSections, true}, magnitude))
QUARNET_FORWARD(ErrorStatus VxDbLoftedSurface::setEndMagnitude(double magnitude, bool ofSections),
                setMagnitude({ofSections, false}, magnitude))

ErrorStatus VxDbLoftedSurface::createLoftedSurface(const VxArray<VxDbEntity*>& sections,
                                                   const VxArray<VxDbEntity*>& guides, VxDbEntity* path,
                                                   VxDbLoftOptions& options)
{
  // Declared outside the call because the implementation receives a pointer to the profile inside
  // it. The temporaries for sections and guides last until the call has returned, which is enough
  // since the curves are copied during it.
  BorrowedProfiles pathProfile;
  return imp()->createFromProfileData(BorrowedProfiles(sections), BorrowedProfiles(guides),
                                      path ? &pathProfile.add(path) : nullptr, options);
}

// Gives the stored copy, even if an action drives the surface. crossSection differs in this: it
// prefers the action's profile.
VxDbEntity* VxDbLoftedSurface::getCrossSection(int index) const
{
  return LoftInputs::entityAt(imp()->inputs().sections, index);
}

VxDbEntity* VxDbLoftedSurface::getGuideCurve(int index) const
{
  return LoftInputs::entityAt(imp()->inputs().guides, index);
}

void VxDbLoftedSurface::getLoftOptions(VxDbLoftOptions& options) const
{
  // Replaces the whole record, so nothing that the caller had set in it remains.
  options.record() = imp()->inputs().options;
}

// --- profiles

namespace {

// Moves the data into a new public profile. Null if there is none.
VxDbLoftProfile* wrapped(VxDbLoftProfileData*& data)
{
  if (!data)
    return nullptr;
  auto* const profile = new VxDbLoftProfile;
  // Leaves null in the set, so that the set and the new profile do not both hold the same data.
  std::exchange(data, nullptr)->assignTo(profile);
  return profile;
}

VxDbLoftProfile* wrappedAt(LoftProfiles& profiles, int index)
{
  // Indexes below 0 or from the length upwards give null, so callers need not check the count
  // first.
  return index >= 0 && index < profiles.length() ? wrapped(profiles[index]) : nullptr;
}

void wrapAll(LoftProfiles& profiles, VxArray<VxDbLoftProfile*>& result)
{
  // Taken by reference because wrapped has to clear the place in the array itself. A place without
  // data would add a null, which keeps the indexes of result in step with the profiles.
  for (VxDbLoftProfileData*& data : profiles)
    result.append(wrapped(data));
}

}   // namespace

// Assembles the profiles of the whole surface to return one of them. To go through all sections,
// getCrossSections does this once instead of once for each index.
VxDbLoftProfile* VxDbLoftedSurface::crossSection(int index) const
{
  LoftProfileSet profiles;
  imp()->getProfiles(profiles);
  return wrappedAt(profiles.sections, index);
}

VxDbLoftProfile* VxDbLoftedSurface::guide(int index) const
{
  LoftProfileSet profiles;
  imp()->getProfiles(profiles);
  return wrappedAt(profiles.guides, index);
}

VxDbLoftProfile* VxDbLoftedSurface::path() const
{
  LoftProfileSet profiles;
  imp()->getProfiles(profiles);
  // Null if the surface stores no path, even if its action has one, because getProfiles goes by
  // the stored path.
  return wrapped(profiles.path);
}

void VxDbLoftedSurface::getCrossSections(VxArray<VxDbLoftProfile*>& sections) const
{
  LoftProfileSet profiles;
  imp()->getProfiles(profiles);
  wrapAll(profiles.sections, sections);
}

void VxDbLoftedSurface::getGuides(VxArray<VxDbLoftProfile*>& guides) const
{
  LoftProfileSet profiles;
  imp()->getProfiles(profiles);
  wrapAll(profiles.guides, guides);
}
