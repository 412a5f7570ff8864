/*
 * Replaces the stored curves of a loft by copies of new ones, and transforms sections, guides and
 * path together by one matrix.
 */
#include "loftInputs.h"

#include "surfaces/profiles/dbLoftProfileData.h"

using Velt::ErrorStatus;

// The stored curves are replaced step by step, so after a failure they can be a mixture of new and
// missing ones. The options are not touched.
ErrorStatus LoftInputs::take(const VxArray<VxDbLoftProfileData*>& newSections,
                             const VxArray<VxDbLoftProfileData*>& newGuides, const VxDbLoftProfileData* newPath)
{
  const auto copy = [](const VxArray<VxDbLoftProfileData*>& from, VxArray<OwnEntity>& to) {
    to.removeAll();
    for (const VxDbLoftProfileData* profile : from)
    {
      OwnEntity entity(profile ? makeProfileEntityCopy(profile->entity()) : nullptr);
      if (!entity)
        return Velt::InvalidInput;
      to.append(std::move(entity));
    }
    return Velt::Ok;
  };
  ErrorStatus status = copy(newSections, sections);
  if (!status)
    status = copy(newGuides, guides);
  path = OwnEntity(newPath ? makeProfileEntityCopy(newPath->entity()) : nullptr);
  return status || (newPath && !path) ? Velt::InvalidInput : Velt::Ok;
}

ErrorStatus LoftInputs::transformBy(const VxGeMatrix3d& matrix)
{
  ErrorStatus status = path.transformBy(matrix);
  // Continues after a failure, so that the remaining profiles still move, and returns the first
  // error.
  for (VxArray<OwnEntity>* const profiles : {&sections, &guides})
    for (OwnEntity& profile : *profiles)
      if (const ErrorStatus failure = profile.transformBy(matrix); !status)
        status = failure;
  return status;
}
