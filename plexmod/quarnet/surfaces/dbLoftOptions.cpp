/*
 * Keeps the settings of a loft in an implementation record owned by the options object, and checks
 * them alone or against the curves to be lofted. Closed, periodic and ruled depend on each other,
 * so the setter called last adjusts the other two. The curve checks wrap the entities as profiles,
 * report what the sections have in common, then leave the verdict to the record.
 */
#include "dbLoftOptions.h"

#include "dbImpLoftOptions.h"
#include "moduleClass.h"
#include "profiles/borrowedProfiles.h"

VxDbLoftOptions::VxDbLoftOptions() : m_imp(new VxDbImpLoftOptions)
{}
VxDbLoftOptions::VxDbLoftOptions(const VxDbLoftOptions& other) : m_imp(new VxDbImpLoftOptions(*other.m_imp))
{}
VxDbLoftOptions::~VxDbLoftOptions() = default;

VxDbLoftOptions& VxDbLoftOptions::operator=(const VxDbLoftOptions& other)
{
  *m_imp = *other.m_imp;
  return *this;
}

// These options do not affect each other, whereas closed, periodic and ruled below need setters of
// their own.
QUARNET_OPTION(double, VxDbLoftOptions, draftStart, setDraftStart)
QUARNET_OPTION(double, VxDbLoftOptions, draftEnd, setDraftEnd)
QUARNET_OPTION(double, VxDbLoftOptions, draftStartMag, setDraftStartMag)
QUARNET_OPTION(double, VxDbLoftOptions, draftEndMag, setDraftEndMag)
QUARNET_OPTION(bool, VxDbLoftOptions, arcLengthParam, setArcLengthParam)
QUARNET_OPTION(bool, VxDbLoftOptions, noTwist, setNoTwist)
QUARNET_OPTION(bool, VxDbLoftOptions, alignDirection, setAlignDirection)
QUARNET_OPTION(bool, VxDbLoftOptions, simplify, setSimplify)
QUARNET_OPTION(bool, VxDbLoftOptions, virtualGuide, setVirtualGuide)
QUARNET_OPTION(VxDbLoftOptions::NormalOption, VxDbLoftOptions, normal, setNormal)

bool VxDbLoftOptions::closed() const
{
  return m_imp->closed;
}
bool VxDbLoftOptions::periodic() const
{
  return m_imp->periodic;
}
bool VxDbLoftOptions::ruled() const
{
  return m_imp->ruled;
}

// A periodic loft must be closed, so opening it clears periodic too. Closing it leaves periodic as
// it was.
void VxDbLoftOptions::setClosed(bool value)
{
  m_imp->closed = value;
  if (!value)
    m_imp->periodic = false;
}

// From open and ruled, setPeriodic(true) gives periodic, closed and not ruled. A later
// setPeriodic(false) clears periodic alone: the loft stays closed, and ruled does not come back.
void VxDbLoftOptions::setPeriodic(bool value)
{
  m_imp->periodic = value;
  if (value)
  {
    m_imp->closed = true;
    m_imp->ruled = false;
  }
}

void VxDbLoftOptions::setRuled(bool value)
{
  m_imp->ruled = value;
  if (value)
    m_imp->periodic = false;
}

Velt::ErrorStatus VxDbLoftOptions::setOptionsFromSysvars()
{
  return Velt::InvalidInput;
}
Velt::ErrorStatus VxDbLoftOptions::setSysvarsFromOptions() const
{
  return Velt::InvalidInput;
}
Velt::ErrorStatus VxDbLoftOptions::checkOptions(bool displayErrorMessages)
{
  return m_imp->checkOptions(displayErrorMessages);
}

// --- checks of entities

namespace {

void describe(const BorrowedProfiles& profiles, bool& allOpen, bool& allClosed, bool& allPlanar)
{
  // Each flag holds until a profile disproves it: one open and one closed section leave allOpen
  // and allClosed both false, and an empty list leaves all three true.
  allOpen = allClosed = allPlanar = true;
  for (const VxDbLoftProfileData& profile : profiles)
  {
    (profile.isClosed() ? allOpen : allClosed) = false;
    allPlanar = allPlanar && profile.isPlanar();
  }
}

}   // namespace

Velt::ErrorStatus VxDbLoftOptions::checkLoftCurves(const VxArray<VxDbEntity*>& sections,
                                                   const VxArray<VxDbEntity*>& guides, VxDbEntity* path, bool& allOpen,
                                                   bool& allClosed, bool& allPlanar, bool displayErrorMessages)
{
  const BorrowedProfiles sectionProfiles(sections), guideProfiles(guides);
  BorrowedProfiles pathProfile;
  // The flags describe the sections only, not guides or path, and are set before the check so that
  // the caller has them even when it fails.
  describe(sectionProfiles, allOpen, allClosed, allPlanar);
  return m_imp->checkLoftProfiles(sectionProfiles, guideProfiles, path ? &pathProfile.add(path) : nullptr,
                                  displayErrorMessages);
}

Velt::ErrorStatus VxDbLoftOptions::checkCrossSectionCurves(const VxArray<VxDbEntity*>& sections, bool& allOpen,
                                                           bool& allClosed, bool& allPlanar, bool displayErrorMessages)
{
  const BorrowedProfiles profiles(sections);
  describe(profiles, allOpen, allClosed, allPlanar);
  return m_imp->checkCrossSectionProfiles(profiles, displayErrorMessages);
}
