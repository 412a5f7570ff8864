#include "dbLoftOptions.h"

#include "dbImpLoftOptions.h"
#include "moduleClass.h"
#include "profiles/dbLoftProfileData.h"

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

void VxDbLoftOptions::setClosed(bool value)
{
  m_imp->closed = value;
  if (!value)
    m_imp->periodic = false;
}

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

// Borrows entities as profiles.
class BorrowedProfiles
{
public:
  explicit BorrowedProfiles(const VxArray<VxDbEntity*>& entities)
  {
    for (VxDbEntity* entity : entities)
    {
      m_owners.push_back(std::make_unique<VxDbLoftProfileData>(entity, false));
      m_owners.back()->setIsOwnerOfEntity(false);
      m_profiles.append(m_owners.back().get());
    }
  }
  operator const VxArray<VxDbLoftProfileData*>&() const { return m_profiles; }

  void describe(bool& allOpen, bool& allClosed, bool& allPlanar) const
  {
    allOpen = allClosed = allPlanar = true;
    for (const auto& profile : m_owners)
    {
      (profile->isClosed() ? allOpen : allClosed) = false;
      allPlanar = allPlanar && profile->isPlanar();
    }
  }

private:
  std::vector<std::unique_ptr<VxDbLoftProfileData>> m_owners;
  VxArray<VxDbLoftProfileData*> m_profiles;
};

}   // namespace

Velt::ErrorStatus VxDbLoftOptions::checkLoftCurves(const VxArray<VxDbEntity*>& sections,
                                                   const VxArray<VxDbEntity*>& guides, VxDbEntity* path, bool& allOpen,
                                                   bool& allClosed, bool& allPlanar, bool displayErrorMessages)
{
  VxArray<VxDbEntity*> paths;
  if (path)
    paths.append(path);
  const BorrowedProfiles sectionProfiles(sections), guideProfiles(guides), pathProfiles(paths);
  const VxArray<VxDbLoftProfileData*>& pathProfile = pathProfiles;
  sectionProfiles.describe(allOpen, allClosed, allPlanar);
  return m_imp->checkLoftProfiles(sectionProfiles, guideProfiles, path ? pathProfile[0] : nullptr,
                                  displayErrorMessages);
}

Velt::ErrorStatus VxDbLoftOptions::checkCrossSectionCurves(const VxArray<VxDbEntity*>& sections, bool& allOpen,
                                                           bool& allClosed, bool& allPlanar, bool displayErrorMessages)
{
  const BorrowedProfiles profiles(sections);
  profiles.describe(allOpen, allClosed, allPlanar);
  return m_imp->checkCrossSectionProfiles(profiles, displayErrorMessages);
}
