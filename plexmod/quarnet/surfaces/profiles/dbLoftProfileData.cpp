/*
 * Adds a continuity and a bulge to the base profile data and decides which operations carry them
 * along. Assignment from loft data copies them, assignment from plain profile data leaves them as
 * they are, and construction from an entity or plain data derives the first continuity from the
 * entity.
 */
#include "dbLoftProfileData.h"

#include "dbCurves.h"
#include "dbLoftProfile.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDbLoftProfileData)

namespace {

// A loft that ends in a point has a sharp tip by default.
Int16 continuityAtFirst(const VxDbEntity* entity)
{
  return VxDbPoint::cast(entity) ? 0 : 1;
}

}   // namespace

VxDbLoftProfileData::VxDbLoftProfileData(VxDbEntity* entity, bool copy)
  : VxDb3dProfileData(entity, copy), m_continuity(continuityAtFirst(entity))
{}

VxDbLoftProfileData::VxDbLoftProfileData(const VxDb3dProfileData& profile)
  : VxDb3dProfileData(profile), m_continuity(continuityAtFirst(profile.entity()))
{}

VxDbLoftProfileData::VxDbLoftProfileData(const VxGePoint3d& point) : m_continuity(0)
{
  // The new point is handed over with false, as a further copy would leave this one without an
  // owner.
  VxDb3dProfileData::setEntity(new VxDbPoint(point), false);
}

VxDbLoftProfileData& VxDbLoftProfileData::operator=(const VxDbLoftProfileData& other)
{
  VxDb3dProfileData::operator=(other);
  copyLoftData(&other);
  return *this;
}

VxDbLoftProfileData& VxDbLoftProfileData::operator=(const VxDb3dProfileData& other)
{
  VxDb3dProfileData::operator=(other);
  return *this;
}

ErrorStatus VxDbLoftProfileData::copyFrom(const VxRxObject* source)
{
  // Plain profile data has no loft values and is refused here, although operator= accepts it.
  const auto* const other = vxrxCast<VxDbLoftProfileData>(source);
  if (!other)
    return Velt::InvalidInput;
  *this = *other;
  return Velt::Ok;
}

ErrorStatus VxDbLoftProfileData::copyLoftData(const VxDbLoftProfileData* other)
{
  if (!other)
    return Velt::InvalidInput;
  m_continuity = other->m_continuity;
  m_bulge = other->m_bulge;
  return Velt::Ok;
}

VxDbLoftProfile* VxDbLoftProfileData::profileData(const VxDb3dProfile* profile)
{
  const VxDb3dProfileData* const source = VxDb3dProfileData::profileData(profile);
  if (!source)
    return nullptr;
  auto* const data = new VxDbLoftProfileData(*source);
  // The converting constructor has just set a bulge of 0.5 and, for a curve, continuity 1, which
  // would otherwise reach the caller.
  data->m_continuity = 0;
  data->m_bulge = 0;
  auto* const made = new VxDbLoftProfile;
  data->assignTo(made);
  return made;
}
