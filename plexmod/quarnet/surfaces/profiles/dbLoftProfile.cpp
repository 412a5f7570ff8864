/*
 * Gives a loft profile its own data class and converts to it on demand. The inherited m_data may
 * be null or hold data of another class, so the getters go through loftData() and fall back to 0,
 * while the setters go through ownLoftData(), which makes or converts the data first. Assignment
 * handles the base part with the entity first and the two loft values after it.
 */
#include "dbLoftProfile.h"

#include "assocGeomRef.h"
#include "dbCurves.h"
#include "dbLoftProfileData.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDbLoftProfile)

namespace {

// The entity and path constructors begin with default data, whose continuity is 1, so this has to
// run after set() has stored the entity.
void sharpenApex(VxDbLoftProfile& profile)
{
  if (VxDbPoint::cast(profile.entity()))
    profile.setContinuity(0);
}

}   // namespace

VxDbLoftProfile::VxDbLoftProfile(const VxDbEntity* entity) : VxDb3dProfile(std::make_unique<VxDbLoftProfileData>())
{
  set(entity);
  sharpenApex(*this);
}

VxDbLoftProfile::VxDbLoftProfile(const VxDbPathRef& path) : VxDb3dProfile(std::make_unique<VxDbLoftProfileData>())
{
  set(path);
  sharpenApex(*this);
}

VxDbLoftProfile::VxDbLoftProfile(const VxGePoint3d& point) : VxDb3dProfile(std::make_unique<VxDbLoftProfileData>(point))
{}

VxDbLoftProfileData* VxDbLoftProfile::loftData() const
{
  return vxrxCast<VxDbLoftProfileData>(m_data.get());
}

VxDbLoftProfileData& VxDbLoftProfile::ownLoftData()
{
  if (!loftData())
    m_data = m_data ? std::make_unique<VxDbLoftProfileData>(*m_data) : std::make_unique<VxDbLoftProfileData>();
  return *loftData();
}

VxDbLoftProfile& VxDbLoftProfile::operator=(const VxDbLoftProfile& other)
{
  *this = static_cast<const VxDb3dProfile&>(other);
  // The assignment above keeps the old loft values, so they are copied separately. For a source
  // without data, ownLoftData() would make new data right after the reset.
  if (const VxDbLoftProfileData* const theirs = other.loftData())
    ownLoftData().copyLoftData(theirs);
  return *this;
}

VxDbLoftProfile& VxDbLoftProfile::operator=(const VxDb3dProfile& other)
{
  const VxDb3dProfileData* const theirs = VxDb3dProfileData::profileData(&other);
  if (!theirs)
    m_data.reset();
  else if (loftData())
    *loftData() = *theirs;
  else
    m_data = std::make_unique<VxDbLoftProfileData>(*theirs);
  return *this;
}

ErrorStatus VxDbLoftProfile::copyFrom(const VxRxObject* source)
{
  ownLoftData();
  return VxDb3dProfile::copyFrom(source);
}

Int16 VxDbLoftProfile::continuity() const
{
  return loftData() ? loftData()->continuity() : Int16(0);
}

void VxDbLoftProfile::setContinuity(Int16 continuity)
{
  ownLoftData().setContinuity(continuity);
}

double VxDbLoftProfile::magnitude() const
{
  return loftData() ? loftData()->bulge() : 0;
}

void VxDbLoftProfile::setMagnitude(double magnitude)
{
  ownLoftData().setBulge(magnitude);
}
