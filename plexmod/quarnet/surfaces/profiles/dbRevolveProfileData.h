// dbRevolveProfileData.h
//
// A profile that is revolved about an axis.
#pragma once

#include "db3dProfileData.h"

#include <optional>

class QUARNET_API VxDbRevolveProfileData : public VxDb3dProfileData
{
  QUARNET_CLASS(VxDbRevolveProfileData);

public:
  VxDbRevolveProfileData() = default;
  explicit VxDbRevolveProfileData(const VxDb3dProfileData& profile) : VxDb3dProfileData(profile) {}
  VxDbRevolveProfileData(const VxDbRevolveProfileData& other) : VxDb3dProfileData() { *this = other; }
  VxDbRevolveProfileData& operator=(const VxDbRevolveProfileData& other);
  VxDbRevolveProfileData& operator=(const VxDb3dProfileData& other);   // keeps the members of this class
  Velt::ErrorStatus copyFrom(const VxRxObject* source) override;

  bool areEndPointsOnAxis() const { return m_endsOnAxis; }   // as set by the caller
  void setAreEndPointsOnAxis(bool onAxis) { m_endsOnAxis = onAxis; }
  // By default, true if the profile is closed, by itself or by the axis.
  bool createSolid() const { return m_createSolid ? *m_createSolid : m_endsOnAxis || isClosed(); }
  void setCreateSolid(bool solid) { m_createSolid = solid; }

private:
  bool m_endsOnAxis = false;
  std::optional<bool> m_createSolid;
};
