/*
 * Stores the base point, vector and other sweep values beside the base profile data. Planarity can
 * be worked out late: it is cached in m_sweep, copied with it and cleared when the entity changes.
 */
#include "dbSweepProfileData.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDbSweepProfileData)

VxDbSweepProfileData::VxDbSweepProfileData(VxDbEntity* entity, const VxGePoint3d& basePoint,
                                           const VxGeVector3d& sweepVector, bool, VxDb::Planarity planarity,
                                           double approximateArcLength, bool copy)
  : VxDb3dProfileData(entity, copy), m_sweep{basePoint, sweepVector, planarity, {}, approximateArcLength}
{}

VxDbSweepProfileData& VxDbSweepProfileData::operator=(const VxDbSweepProfileData& other)
{
  VxDb3dProfileData::operator=(other);
  m_sweep = other.m_sweep;
  return *this;
}

ErrorStatus VxDbSweepProfileData::copyFrom(const VxRxObject* source)
{
  const auto* const other = vxrxCast<VxDbSweepProfileData>(source);
  if (!other)
    return Velt::InvalidInput;
  *this = *other;
  return Velt::Ok;
}

void VxDbSweepProfileData::setEntity(VxDbEntity* entity, bool copy)
{
  VxDb3dProfileData::setEntity(entity, copy);
  // The cached value belongs to the former entity; without the reset, planarity() would go on
  // returning it.
  m_sweep.planarity.reset();
}

VxDb::Planarity VxDbSweepProfileData::planarity() const
{
  VxGePlane plane;
  VxDb::Planarity found = VxDb::kNonPlanar;
  // A nonzero status from getPlane() leaves the cache empty, so this call returns kNonPlanar and
  // the next one tries again.
  if (!m_sweep.planarity && entity() && !entity()->getPlane(plane, found))
    m_sweep.planarity = found;
  return m_sweep.planarity.value_or(VxDb::kNonPlanar);
}
