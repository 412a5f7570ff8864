// dbLoftProfileData.h
//
// A section or guide of a loft, with how smoothly the surface leaves it.
#pragma once

#include "db3dProfileData.h"

class VxDbLoftProfile;

class QUARNET_API VxDbLoftProfileData : public VxDb3dProfileData
{
  QUARNET_CLASS(VxDbLoftProfileData);

public:
  VxDbLoftProfileData() = default;
  VxDbLoftProfileData(VxDbEntity* entity, bool copy);
  explicit VxDbLoftProfileData(const VxGePoint3d& point);   // where the surface comes to a point
  explicit VxDbLoftProfileData(const VxDb3dProfileData& profile);
  VxDbLoftProfileData(const VxDbLoftProfileData& other) : VxDb3dProfileData() { *this = other; }
  VxDbLoftProfileData& operator=(const VxDbLoftProfileData& other);
  VxDbLoftProfileData& operator=(const VxDb3dProfileData& other);   // the rest stays as it is
  Velt::ErrorStatus copyFrom(const VxRxObject* source) override;
  Velt::ErrorStatus copyLoftData(const VxDbLoftProfileData* other);
  static VxDbLoftProfileData* cast(VxRxObject* object) { return vxrxCast<VxDbLoftProfileData>(object); }

  // 0 touches the neighbour, 1 leaves it smoothly, 2 also bends alike; a point is sharp with 0, else round.
  Int16 continuity() const { return m_continuity; }
  void setContinuity(Int16 continuity) { m_continuity = continuity; }
  double bulge() const { return m_bulge; }   // how far it keeps that direction
  void setBulge(double bulge) { m_bulge = bulge; }

  // For the first and the last section, or guide, that are edges of bodies: chooses the faces that the surface goes on from.
  // One that cannot be settled stays as it is, as do those with faces, unless the caller prefers some.
  static void setProfileFaceSubents(const VxArray<VxDbLoftProfileData*>& sections,
                                    const VxArray<VxDbLoftProfileData*>& guides, const VxDbLoftProfileData* path,
                                    bool ofSections, const VxArray<VxDbFullSubentPath>& startFaces,
                                    const VxArray<VxDbFullSubentPath>& endFaces);

  // A new loft profile with a copy of the data, continuity 0 and bulge 0; null for a profile without data.
  static VxDbLoftProfile* profileData(const VxDb3dProfile* profile);

private:
  Int16 m_continuity = 1;
  double m_bulge = 0.5;
};
