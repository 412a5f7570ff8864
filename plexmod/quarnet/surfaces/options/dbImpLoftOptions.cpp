/*
 * Checks the inputs and settings of a loft and files its options. checkLoftProfiles runs the whole
 * check: sections first, then the path or the guides, and checkOptions last, because the profiles
 * can set `closed` and so bring the options into conflict. The checks change the options as they
 * go, so even a failed check can leave them altered.
 */
#include "dbImpLoftOptions.h"

#include "body/namedXData.h"
#include "bodyKinds.h"
#include "dbCurves.h"
#include "dbFields.h"
#include "kernel/gatewayGeometry.h"
#include "surfaces/profiles/dbLoftProfileData.h"
#include "surfaces/profiles/profileChecks.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

enum TextId {
  GuidesAndPath = 9375,
  TooFewToClose = 9376,
  TooFewSections = 9377,
  NoSection = 9378,
  PointInside = 9379,
  TooManyPoints = 9380,
  PointsOnly = 9381,
  OpenAndClosed = 9382,
  OpenForSolid = 9383,
  PointAndOpen = 9384,
  NoGuide = 9385,
  NoPath = 9386,
  ClosedWithDraft = 9388,
  ClosedWithNormal = 9389,
  PeriodicAndRuled = 9398,
  PeriodicAndOpen = 9399
};

// The later checks use entity() without a test for null, so this has to come before them.
bool hasReadableEntity(const VxDbLoftProfileData* profile)
{
  return profile && profile->entity() && profile->entity()->isReadEnabled();
}

// A region or surface must not have several faces; for any other entity the curve test decides.
// Points do not get here, as the caller handles them first.
bool isSection(const VxDbEntity* entity)
{
  const BodyKind kind = bodyKindOf(entity);
  return kind == BodyKind::Region || kind == BodyKind::Surface ? !isMultiFace(entity) : isProfileCurve(entity);
}

bool isClosedRail(const VxDbLoftProfileData* rail)
{
  const VxDbCurve* const curve = VxDbCurve::cast(rail->entity());
  VxGePoint3d start, end;
  return curve && (rail->getEndPoints(start, end) ? start == end : curve->isClosed());
}

}   // namespace

// Corrects a conflict and goes on, so one call can show several messages. The status is that of
// the last refusal.
ErrorStatus VxDbImpLoftOptions::checkOptions(bool displayErrorMessages)
{
  ErrorStatus status = Velt::Ok;
  if (closed && !ruled && normal != VxDbLoftOptions::kNoNormal)
  {
    status =
      refuse(normal == VxDbLoftOptions::kUseDraftAngles ? ClosedWithDraft : ClosedWithNormal, displayErrorMessages);
    closed = false;
  }
  if (ruled && periodic)
  {
    status = refuse(PeriodicAndRuled, displayErrorMessages);
    ruled = false;
  }
  // Sees the correction above: a loft that is ruled, periodic and open first loses `ruled` and is
  // then closed here.
  if (!ruled && periodic && !closed)
  {
    status = refuse(PeriodicAndOpen, displayErrorMessages);
    closed = true;
  }
  return status;
}

ErrorStatus VxDbImpLoftOptions::checkCrossSectionProfiles(const Profiles& sections, bool displayErrorMessages)
{
  if (!std::all_of(sections.begin(), sections.end(), hasReadableEntity))
    return Velt::InvalidInput;
  int count = sections.length();
  if (count > 1 && *sections[0] == *sections[count - 1])   // the first section is repeated to close the loft
  {
    closed = true;
    // The repeated section does not count. Sections A, B, C, A give 3, while A, A leaves 1 and is
    // refused as too few.
    --count;
  }
  if (count < 2)
    return refuse(TooFewSections, displayErrorMessages);

  // Each section that is not a point clears the flag that it contradicts. Both flags stay true if
  // there are only points, and both end up false if open and closed sections are mixed.
  bool allOpen = true, allClosed = true;
  int points = 0;
  const VxGeTol tolerance(VxDbKel::resabs());
  for (int i = 0; i < count; ++i)
  {
    if (VxDbPoint::cast(sections[i]->entity()))
    {
      // Points may only be the first or last section, so there are at most two, and a loft of
      // points only can only have two sections.
      if (i > 0 && i < count - 1)
        return refuse(PointInside, displayErrorMessages);
      ++points;
    }
    else if (!isSection(sections[i]->entity()))
      return refuse(NoSection, displayErrorMessages, Velt::UnsupportedKind);
    else
      (sections[i]->isClosed(tolerance) ? allOpen : allClosed) = false;
  }
  const struct
  {
    bool isWrong;
    TextId text;
  } rules[] = {{closed && points > 0, TooManyPoints},
               {points == count, PointsOnly},
               {!allOpen && !allClosed, OpenAndClosed},
               {solid && !allClosed, OpenForSolid},
               {points > 0 && !allClosed, PointAndOpen}};
  ErrorStatus status = Velt::Ok;
  // All rules are tested, so each broken one is reported and the last gives the status. An open
  // and a closed section in a solid break two rules: OpenAndClosed and OpenForSolid.
  for (const auto& rule : rules)
    if (rule.isWrong)
      status = refuse(rule.text, displayErrorMessages);
  return status;
}

ErrorStatus VxDbImpLoftOptions::checkGuideProfiles(const Profiles& guides, bool displayErrorMessages)
{
  if (!std::all_of(guides.begin(), guides.end(), hasReadableEntity))
    return Velt::InvalidInput;
  // An empty list passes, since all_of is true for it; checkInputs depends on this for a loft
  // without guides.
  const bool areCurves = std::all_of(guides.begin(), guides.end(),
                                     [](const VxDbLoftProfileData* guide) { return isProfileCurve(guide->entity()); });
  return areCurves ? Velt::Ok : refuse(NoGuide, displayErrorMessages, Velt::UnsupportedKind);
}

ErrorStatus VxDbImpLoftOptions::checkPathProfile(const VxDbLoftProfileData* path, bool displayErrorMessages)
{
  if (!hasReadableEntity(path))
    return Velt::InvalidInput;
  return isProfileCurve(path->entity()) ? Velt::Ok : refuse(NoPath, displayErrorMessages, Velt::UnsupportedKind);
}

ErrorStatus VxDbImpLoftOptions::checkInputs(const Profiles& sections, const Profiles& guides,
                                            const VxDbLoftProfileData* path, bool displayErrorMessages)
{
  ErrorStatus status = checkCrossSectionProfiles(sections, displayErrorMessages);
  if (!status && path && !guides.isEmpty())
    status = refuse(GuidesAndPath, displayErrorMessages);
  if (!status)
    status = path ? checkPathProfile(path, displayErrorMessages) : checkGuideProfiles(guides, displayErrorMessages);
  if (status)
    return status;
  // A closed rail closes the loft unless it is ruled, and then two sections are enough. Without
  // such a rail a closed loft needs three entries in the list, where a repeated section does
  // count: A, B, A passes.
  if (std::any_of(guides.begin(), guides.end(), isClosedRail) || (path && isClosedRail(path)))
    closed = closed || !ruled;
  else if (closed && sections.length() < 3)
    return refuse(TooFewToClose, displayErrorMessages);
  return Velt::Ok;
}

ErrorStatus VxDbImpLoftOptions::checkLoftProfiles(const Profiles& sections, const Profiles& guides,
                                                  const VxDbLoftProfileData* path, bool displayErrorMessages)
{
  const ErrorStatus status = checkInputs(sections, guides, path, displayErrorMessages);
  checkOptions(displayErrorMessages);   // only to correct the options: its status does not count
  return status;
}

// The place of `normal` depends on the filer: before the numbers in DXF, after the flags in DWG.
// The codes follow from the order of the lists, 41 to 44 and 290 to 297, so moving an entry would
// change the stored form.
void VxDbImpLoftOptions::listFields(VxDbFields& fields)
{
  if (fields.dxfFiler())
    fields.valueAs<Int16>(70, normal);
  int code = 41;
  for (double* const value : {&draftStart, &draftEnd, &draftStartMag, &draftEndMag})
    fields.value(code++, *value);
  code = 290;
  for (bool* const flag :
       {&arcLengthParam, &noTwist, &alignDirection, &simplify, &closed, &solid, &ruled, &virtualGuide})
    fields.value(code++, *flag);
  if (fields.dwgFiler())
    fields.valueAs<Int16>(70, normal);
}

namespace {
constexpr const wchar_t* kPeriodicRecord = L"VxDbLoftPeriodicOption";
}

void VxDbImpLoftOptions::readPeriodicXData(const VxDbObject& owner)
{
  // `closed` must have been read before this: an open loft does not become periodic, whatever the
  // record holds.
  periodic = closed && NamedXData(owner, kPeriodicRecord).at<Int16>(0) != 0;
}

ErrorStatus VxDbImpLoftOptions::writePeriodicXData(VxDbObject& owner) const
{
  return periodic ? NamedXData::write(owner, kPeriodicRecord, {Int16(1)})
                  : NamedXData::write(owner, kPeriodicRecord, {});
}
