/*
 * Puts the public loft options on top of a VxDbImpLoftOptions record, which holds the values and
 * does the checking. Closed, periodic and ruled have handwritten setters because changing one can
 * change another. The options can also be loaded from the header of the working drawing and stored
 * there, and both directions share one table of bits, so they stay in step. The entity checks wrap
 * the raw pointers as borrowed profiles, and the record then judges these. Where flags are asked
 * for, they are worked out here from the cross sections alone.
 */
#include "dbLoftOptions.h"

#include "dbCurves.h"
#include "dbDatabase.h"
#include "dbHeader.h"
#include "dbImpLoftOptions.h"
#include "hostHelpers.h"
#include "optionsClass.h"
#include "surfaces/profiles/borrowedProfiles.h"

QUARNET_DEFINE_OPTIONS(VxDbLoftOptions, VxDbImpLoftOptions)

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
  // A loft cannot be periodic without being closed, so opening it clears periodic too. Closing it
  // does not make it periodic.
  if (!value)
    m_imp->periodic = false;
}

void VxDbLoftOptions::setPeriodic(bool value)
{
  m_imp->periodic = value;
  // Periodic needs a closed loft and excludes a ruled one. Switching it off leaves closed as it
  // is, so a closed loft that is not periodic remains.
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

Velt::ErrorStatus VxDbLoftOptions::checkOptions(bool displayErrorMessages)
{
  return m_imp->checkOptions(displayErrorMessages);
}

// --- settings of the drawing

namespace {

// The bits of the drawing's setting loftParam.
constexpr struct
{
  // Each row pairs a bit with a pointer to member, so a new row takes effect in both reading and
  // writing. There is no row for arcLengthParam or virtualGuide, so neither is stored in the
  // drawing.
  Int16 bit;
  bool VxDbImpLoftOptions::*flag;
} kFlagBits[] = {{1, &VxDbImpLoftOptions::noTwist},
                 {2, &VxDbImpLoftOptions::alignDirection},
                 {4, &VxDbImpLoftOptions::simplify},
                 {8, &VxDbImpLoftOptions::closed},
                 {16, &VxDbImpLoftOptions::periodic}};

// The drawing's setting loftNormals is 0 for ruled lofts, otherwise a NormalOption plus 1.
constexpr Int16 kRuledSetting = 0, kNoNormalSetting = 1;

}   // namespace

Velt::ErrorStatus VxDbLoftOptions::setOptionsFromSysvars()
{
  VxDbDatabase* const drawing = workingDatabase();
  if (!drawing)
    return Velt::KernelFailure;
  const VxDbHeader& header = *drawing->header();
  // A loftParam of 9, for example, switches on noTwist (1) and closed (8) and switches off the
  // other three flags.
  for (const auto& [bit, flag] : kFlagBits)
    m_imp.get()->*flag = (header.loftParam() & bit) != 0;
  // Signed arithmetic matters here: the ruled setting 0 becomes -1, which the range test below
  // turns into kNoNormal. A setting of 3 becomes 2, kLastNormal, and anything above 6 also ends as
  // kNoNormal.
  const int normal = header.loftNormals() - kNoNormalSetting;
  m_imp->ruled = header.loftNormals() == kRuledSetting;
  m_imp->normal = normal > kNoNormal && normal <= kUseDraftAngles ? static_cast<NormalOption>(normal) : kNoNormal;
  m_imp->draftStart = header.loftAng1();
  m_imp->draftEnd = header.loftAng2();
  m_imp->draftStartMag = header.loftMag1();
  m_imp->draftEndMag = header.loftMag2();
  // The values above bypass the setters, so a drawing with the periodic bit but not the closed bit
  // brings in a contradiction. This call must therefore come last. Its status is not passed on, so
  // callers get Ok even if options were corrected.
  m_imp->checkOptions(true);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbLoftOptions::setSysvarsFromOptions() const
{
  VxDbDatabase* const drawing = workingDatabase();
  if (!drawing)
    return Velt::KernelFailure;
  VxDbHeader& header = *drawing->header();
  Int16 bits = 0;
  for (const auto& [bit, flag] : kFlagBits)
    bits |= m_imp.get()->*flag ? bit : 0;
  const bool isNormal = normal() > kNoNormal && normal() <= kUseDraftAngles;
  // One setting holds both ruled and normal, and ruled wins: the normal of a ruled loft is not
  // stored. Otherwise kLastNormal, for example, is written as 1 + 2 = 3.
  const Int16 normals = ruled() ? kRuledSetting : static_cast<Int16>(kNoNormalSetting + (isNormal ? normal() : 0));
  // The first failure ends the chain and is returned. Settings written before it keep their new
  // values.
  Velt::ErrorStatus status = header.setLoftParam(bits);
  if (!status)
    status = header.setLoftNormals(normals);
  if (!status)
    status = header.setLoftAng1(draftStart());
  if (!status)
    status = header.setLoftAng2(draftEnd());
  if (!status)
    status = header.setLoftMag1(draftStartMag());
  return status ? status : header.setLoftMag2(draftEndMag());
}

// --- checks of entities

namespace {

// Points count as planar, because a loft that ends in one can be a solid.
void describe(const BorrowedProfiles& profiles, bool& allOpen, bool& allClosed, bool& allPlanar)
{
  // The flags start as true and profiles only clear them, so an empty list leaves all three true.
  // A mix of open and closed profiles clears both allOpen and allClosed.
  allOpen = allClosed = allPlanar = true;
  for (const VxDbLoftProfileData& profile : profiles)
  {
    (profile.isClosed() ? allOpen : allClosed) = false;
    allPlanar = allPlanar && (profile.isPlanar() || VxDbPoint::cast(profile.entity()));
  }
}

}   // namespace

Velt::ErrorStatus VxDbLoftOptions::checkLoftCurves(const VxArray<VxDbEntity*>& sections,
                                                   const VxArray<VxDbEntity*>& guides, VxDbEntity* path, bool& allOpen,
                                                   bool& allClosed, bool& allPlanar, bool displayErrorMessages)
{
  const BorrowedProfiles sectionProfiles(sections), guideProfiles(guides);
  BorrowedProfiles pathProfile;
  describe(sectionProfiles, allOpen, allClosed, allPlanar);
  // The check gets the address of the added profile, so pathProfile has to be a local that
  // outlives the call. Without a path it gets null.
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

Velt::ErrorStatus VxDbLoftOptions::checkGuideCurves(const VxArray<VxDbEntity*>& guides, bool displayErrorMessages)
{
  return m_imp->checkGuideProfiles(BorrowedProfiles(guides), displayErrorMessages);
}

Velt::ErrorStatus VxDbLoftOptions::checkPathCurve(VxDbEntity* path, bool displayErrorMessages)
{
  BorrowedProfiles profile;
  return m_imp->checkPathProfile(path ? &profile.add(path) : nullptr, displayErrorMessages);
}
