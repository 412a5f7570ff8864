// dbRevolveProfileData.h
//
// A profile that is turned about an axis.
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
  VxDbRevolveProfileData& operator=(const VxDb3dProfileData& other);   // the rest stays as it is
  Velt::ErrorStatus copyFrom(const VxRxObject* source) override;

  bool areEndPointsOnAxis() const { return m_endsOnAxis; }   // as set by the caller
  void setAreEndPointsOnAxis(bool onAxis) { m_endsOnAxis = onAxis; }
  // Unless told otherwise a profile makes a solid when it is closed, by itself or along the axis.
  bool createSolid() const { return m_createSolid ? *m_createSolid : m_endsOnAxis || isClosed(); }
  void setCreateSolid(bool solid) { m_createSolid = solid; }

private:
  bool m_endsOnAxis = false;
  std::optional<bool> m_createSolid;
};
