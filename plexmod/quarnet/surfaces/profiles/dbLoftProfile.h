// dbLoftProfile.h
//
// The public class for a section, a guide or the path of a loft. Its data is always a VxDbLoftProfileData.
#pragma once

#include "db3dProfile.h"

class VxDbLoftProfileData;

class QUARNET_API VxDbLoftProfile : public VxDb3dProfile
{
  QUARNET_CLASS(VxDbLoftProfile);

public:
  VxDbLoftProfile() = default;
  explicit VxDbLoftProfile(const VxDbEntity* entity);   // keeps a copy, and refers to an entity that is in a drawing
  explicit VxDbLoftProfile(const VxDbPathRef& path);
  explicit VxDbLoftProfile(const VxGePoint3d& point);
  VxDbLoftProfile(const VxDbLoftProfile& other) : VxDb3dProfile() { *this = other; }
  VxDbLoftProfile& operator=(const VxDbLoftProfile& other);
  VxDbLoftProfile& operator=(const VxDb3dProfile& other);   // keeps continuity and magnitude
  Velt::ErrorStatus copyFrom(const VxRxObject* source) override;

  // dbLoftProfileData.h explains these values. Both are 0 for an empty profile.
  Int16 continuity() const;
  void setContinuity(Int16 continuity);
  double magnitude() const;
  void setMagnitude(double magnitude);

private:
  VxDbLoftProfileData* loftData() const;
  VxDbLoftProfileData& ownLoftData();   // made when there is none
};
