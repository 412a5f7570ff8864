// How the options of a sweep are filed.

#include "body/namedXData.h"
#include "dbFields.h"
#include "dbImpSweepOptions.h"
#include "dbOpen.h"

namespace {

// Name of the extended data on the owner that tells listFields that a record of an old release
// contains miterOption.
constexpr wchar_t kMark[] = L"VxDbSavedByObjectVersion";
constexpr int kReleaseWithMiter = 27;

}   // namespace

// The oldest records have a flag instead of `align`: whether the profile is aligned. Records of releases before 27 have no
// miterOption, unless a later release has saved them (markForRelease).
void VxDbImpSweepOptions::listFields(VxDbFields& fields, VxDbObject& owner)
{
  // Revision 11 of release 26 still has the flag, revision 12 already has `align`.
  constexpr int kFirstRelease = 26, kRevisionWithAlign = 12;
  // Stands for "no flag read", so that a tagged record without group 291 keeps the `align` it has
  // read.
  constexpr UInt8 kUnknown = 255;
  int release = 0, revision = 0;
  if (VxDbDwgFiler* const filer = fields.dwgFiler())
    filer->dwgVersion(release, revision);
  const bool isOldest = fields.isReading() && release == kFirstRelease && revision < kRevisionWithAlign;
  const bool isTagged = fields.dxfFiler() != nullptr;
  // Untagged records are read by position alone, so the order of the calls below is the format.
  // Frames and twistRefVec come at different places in tagged and untagged records.
  const auto listFrames = [&] {
    fields.value(46, sweepEntityTransform);
    fields.value(47, pathEntityTransform);
  };
  fields.value(42, draftAngle);
  fields.value(43, startDraftDist);
  fields.value(44, endDraftDist);
  fields.value(45, twistAngle);
  fields.value(48, scaleFactor);
  fields.value(49, alignAngle);
  if (isTagged)
    listFrames();
  fields.value(290, solid);
  UInt8 isAligned = kUnknown;
  if (isOldest || (isTagged && fields.isReading()))
    fields.value(291, isAligned);
  if (!isOldest)
    fields.valueAs<Int16>(70, align);
  if (isAligned != kUnknown)
    align = isAligned ? VxDbSweepOptions::kAlignSweepEntityToPath : VxDbSweepOptions::kTranslateSweepEntityToPath;
  if (isTagged || release >= kReleaseWithMiter || NamedXData(owner, kMark).isThere())
    fields.valueAs<Int16>(71, miterOption);
  fields.value(292, alignStart);
  fields.value(293, bank);
  fields.value(294, basePointSet);
  if (!isTagged && !isOldest)
    fields.value(11, twistRefVec);
  fields.value(295, sweepEntityTransformSet);
  fields.value(296, pathEntityTransformSet);
  if (isTagged)
    fields.value(11, twistRefVec);
  else
    listFrames();
  // This must follow the reading of miterOption, because the test for that option looks at the
  // mark.
  if (fields.isReading() && !isTagged && fields.filerType() == VxDb::kFileFiler)
    NamedXData::write(owner, kMark, {});
}

void VxDbImpSweepOptions::markForRelease(VxDbObject& owner, VxDb::VxDbDwgVersion version)
{
  // From this release on, listFields files the option without a mark.
  if (version >= kReleaseWithMiter)
    return;
  // The mark has to be there before the owner is filed, since listFields looks for it at that
  // moment.
  const VxDbWriteAccessGuard access(&owner, true);
  NamedXData::write(owner, kMark, {Int16(0)});
}
