// How the options of a sweep are filed.

#include "body/namedXData.h"
#include "dbFields.h"
#include "dbImpSweepOptions.h"
#include "dbOpen.h"

namespace {

constexpr wchar_t mark[] = L"VxDbSavedByObjectVersion";
constexpr int releaseWithMiter = 27;

}   // namespace

// The oldest records have a flag instead of `align`: whether the profile is aligned. Records of releases before 27 have no
// miterOption, unless a later release has saved them (markForRelease).
void VxDbImpSweepOptions::listFields(VxDbFields& fields, VxDbObject& owner)
{
  constexpr int firstRelease = 26, revisionWithAlign = 12;
  constexpr UInt8 unknown = 255;
  int release = 0, revision = 0;
  if (VxDbDwgFiler* const filer = fields.dwgFiler())
    filer->dwgVersion(release, revision);
  const bool isOldest = fields.isReading() && release == firstRelease && revision < revisionWithAlign;
  const bool isTagged = fields.dxfFiler() != nullptr;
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
  UInt8 isAligned = unknown;
  if (isOldest || (isTagged && fields.isReading()))
    fields.value(291, isAligned);
  if (!isOldest)
    fields.valueAs<Int16>(70, align);
  if (isAligned != unknown)
    align = isAligned ? VxDbSweepOptions::kAlignSweepEntityToPath : VxDbSweepOptions::kTranslateSweepEntityToPath;
  if (isTagged || release >= releaseWithMiter || NamedXData(owner, mark).isThere())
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
  if (fields.isReading() && !isTagged && fields.filerType() == VxDb::kFileFiler)
    NamedXData::write(owner, mark, {});
}

void VxDbImpSweepOptions::markForRelease(VxDbObject& owner, VxDb::VxDbDwgVersion version)
{
  if (version >= releaseWithMiter)
    return;
  const VxDbWriteAccessGuard access(&owner, true);
  NamedXData::write(owner, mark, {Int16(0)});
}
