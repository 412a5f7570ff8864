// dbSweepEntitiesData.h
//
// Profiles that are swept together, each with its own base point and direction. The list owns copies of what it is given.
#pragma once

#include "dbSweepProfileData.h"

#include <vector>

class QUARNET_API VxDbSweepEntitiesData
{
public:
  VxDbSweepEntitiesData() = default;
  VxDbSweepEntitiesData(const VxDbSweepEntitiesData& other) { *this = other; }
  VxDbSweepEntitiesData& operator=(const VxDbSweepEntitiesData& other);

  void addEntity(const VxDbSweepProfileData& profile);
  void addEntity(VxDbEntity* entity, const VxGePoint3d& basePoint, const VxGeVector3d& sweepVector, bool createSolid,
                 VxDb::Planarity planarity, double approximateArcLength);
  void removeEntity(int index);   // ignores a wrong index
  void reset() { m_profiles.clear(); }

  int numSweepEntities() const { return static_cast<int>(m_profiles.size()); }
  VxDbSweepProfileData* operator[](int index) const;   // owned by the list; null for a wrong index

  // InvalidInput, without any change, if the factor or vector is zero.
  Velt::ErrorStatus scaleSweepVectors(double factor);
  Velt::ErrorStatus setSweepVectors(const VxGeVector3d& vector);

private:
  std::vector<std::unique_ptr<VxDbSweepProfileData>> m_profiles;
};
