// dbSweepProfileData.h
//
// A profile that is swept or extruded, with its base point and direction.
#pragma once

#include "db3dProfileData.h"

#include <optional>

class QUARNET_API VxDbSweepProfileData : public VxDb3dProfileData
{
  QUARNET_CLASS(VxDbSweepProfileData);

public:
  VxDbSweepProfileData() = default;
  VxDbSweepProfileData(VxDbEntity* entity, const VxGePoint3d& basePoint, const VxGeVector3d& sweepVector, bool,
                       VxDb::Planarity planarity, double approximateArcLength, bool copy);
  explicit VxDbSweepProfileData(const VxDb3dProfileData& profile) : VxDb3dProfileData(profile) {}
  VxDbSweepProfileData(const VxDbSweepProfileData& other) : VxDb3dProfileData() { *this = other; }
  VxDbSweepProfileData& operator=(const VxDbSweepProfileData& other);
  Velt::ErrorStatus copyFrom(const VxRxObject* source) override;
  void copySweepData(const VxDbSweepProfileData& other) { m_sweep = other.m_sweep; }

  void setEntity(VxDbEntity* entity, bool copy) override;
  VxDb::Planarity planarity() const override;   // as given to the constructor, until the entity changes

  VxGePoint3d basePoint() const { return m_sweep.basePoint; }   // the point that is carried along the path
  void setBasePoint(const VxGePoint3d& point) { m_sweep.basePoint = point; }
  // The direction of an extrusion; otherwise the normal of the profile.
  VxGeVector3d sweepVector() const { return m_sweep.vector; }
  void setSweepVector(const VxGeVector3d& vector) { m_sweep.vector = vector; }
  double approximateArcLength() const { return m_sweep.arcLength; }
  void setApproximateArcLength(double length) { m_sweep.arcLength = length; }
  // By default, true if the profile is closed.
  bool createSolid() const { return m_sweep.createSolid ? *m_sweep.createSolid : isClosed(); }
  void setCreateSolid(bool solid) { m_sweep.createSolid = solid; }

private:
  struct Sweep
  {
    VxGePoint3d basePoint;
    VxGeVector3d vector;
    std::optional<VxDb::Planarity> planarity;
    std::optional<bool> createSolid;
    double arcLength = 0;
  };
  mutable Sweep m_sweep;   // mutable because planarity() determines the planarity at its first call
};
