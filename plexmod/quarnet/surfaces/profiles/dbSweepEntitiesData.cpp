/*
 * Keeps an owning list of sweep profiles and changes their sweep vectors together. Both
 * addEntity() overloads store new objects, so copying a list copies its profiles, and a pointer
 * from operator[] lasts until its profile is removed or the list is reset or overwritten.
 */
#include "dbSweepEntitiesData.h"

#include "kernel/gatewayGeometry.h"

using Velt::ErrorStatus;

VxDbSweepEntitiesData& VxDbSweepEntitiesData::operator=(const VxDbSweepEntitiesData& other)
{
  // Without this test, reset() would delete the profiles that are about to be copied.
  if (this == &other)
    return *this;
  reset();
  for (const auto& profile : other.m_profiles)
    addEntity(*profile);
  return *this;
}

void VxDbSweepEntitiesData::addEntity(const VxDbSweepProfileData& profile)
{
  m_profiles.push_back(std::make_unique<VxDbSweepProfileData>(profile));
}

void VxDbSweepEntitiesData::addEntity(VxDbEntity* entity, const VxGePoint3d& basePoint, const VxGeVector3d& sweepVector,
                                      bool createSolid, VxDb::Planarity planarity, double approximateArcLength)
{
  m_profiles.push_back(std::make_unique<VxDbSweepProfileData>(entity, basePoint, sweepVector, createSolid, planarity,
                                                              approximateArcLength, true));
  // The constructor ignores its bool parameter, so the choice has to be stored here.
  m_profiles.back()->setCreateSolid(createSolid);
}

void VxDbSweepEntitiesData::removeEntity(int index)
{
  if ((*this)[index])
    m_profiles.erase(m_profiles.begin() + index);
}

VxDbSweepProfileData* VxDbSweepEntitiesData::operator[](int index) const
{
  return index >= 0 && index < numSweepEntities() ? m_profiles[static_cast<size_t>(index)].get() : nullptr;
}

ErrorStatus VxDbSweepEntitiesData::scaleSweepVectors(double factor)
{
  // The negated comparison also refuses NaN. A negative factor passes: -2 turns a vector (0, 0, 3)
  // into (0, 0, -6).
  if (!(std::abs(factor) >= VxDbKel::resabs()))
    return Velt::InvalidInput;
  for (const auto& profile : m_profiles)
    profile->setSweepVector(profile->sweepVector() * factor);
  return Velt::Ok;
}

ErrorStatus VxDbSweepEntitiesData::setSweepVectors(const VxGeVector3d& vector)
{
  if (!(vector.length() >= VxDbKel::resabs()))
    return Velt::InvalidInput;
  for (const auto& profile : m_profiles)
    profile->setSweepVector(vector);
  return Velt::Ok;
}
