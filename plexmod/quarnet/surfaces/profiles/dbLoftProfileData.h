// dbLoftProfileData.h
//
// A section or guide of a loft, with the continuity of the surface to the neighbouring faces.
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
  VxDbLoftProfileData& operator=(const VxDb3dProfileData& other);   // keeps continuity and bulge
  Velt::ErrorStatus copyFrom(const VxRxObject* source) override;
  Velt::ErrorStatus copyLoftData(const VxDbLoftProfileData* other);
  static VxDbLoftProfileData* cast(VxRxObject* object) { return vxrxCast<VxDbLoftProfileData>(object); }

  // 0: the surface only meets the neighbouring face; 1: it is tangent to it; 2: it also has the same curvature. If the
  // profile is a point, the surface has a sharp tip with 0, otherwise a round one.
  Int16 continuity() const { return m_continuity; }
  void setContinuity(Int16 continuity) { m_continuity = continuity; }
  double bulge() const { return m_bulge; }   // how far into the surface the continuity has an effect
  void setBulge(double bulge) { m_bulge = bulge; }

  // Chooses the faces that the surface continues at the first and the last section, or guide, if these are edges of bodies.
  // Does not change profiles for which this fails. Those that have faces already only change if the caller prefers others.
  static void setProfileFaceSubents(const VxArray<VxDbLoftProfileData*>& sections,
                                    const VxArray<VxDbLoftProfileData*>& guides, const VxDbLoftProfileData* path,
                                    bool ofSections, const VxArray<VxDbFullSubentPath>& startFaces,
                                    const VxArray<VxDbFullSubentPath>& endFaces);

  // Returns a new loft profile with a copy of the data, continuity 0 and bulge 0. Null for a profile without data.
  static VxDbLoftProfile* profileData(const VxDb3dProfile* profile);

private:
  Int16 m_continuity = 1;
  double m_bulge = 0.5;
};
