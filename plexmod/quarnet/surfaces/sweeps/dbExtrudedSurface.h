// dbExtrudedSurface.h
//
// A surface made by extruding a profile along a vector, with a draft angle if wanted. It stores the profile and is
// rebuilt when vector or options change. If a change fails, the surface stays as it was.
#pragma once

#include "surfaces/dbSurface.h"

class VxDb3dProfile;
class VxDbImpExtrudedSurface;
class VxDbSweepOptions;

class QUARNET_API VxDbExtrudedSurface : public VxDbSurface
{
  QUARNET_CLASS_WITH_IMP(VxDbExtrudedSurface, VxDbSurface, VxDbImpExtrudedSurface)
  QUARNET_CLASS_ID(0x6DE96E95, 0xDD79, 0x4786, {0xBD, 0x05, 0xAE, 0x5B, 0x3B, 0xFC, 0x3D, 0xA3})
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  virtual bool isDependent() const { return false; }

  // Makes the surface from a copy of the profile.
  virtual Velt::ErrorStatus createExtrudedSurface(VxDbEntity* profile, const VxGeVector3d& vector,
                                                  VxDbSweepOptions& options);

  virtual VxDbEntity* getSweepEntity() const;   // owned by the surface; null before it is created
  VxDb3dProfile* sweepProfile() const;          // new, owned by the caller
  virtual VxGeVector3d getSweepVec() const;
  virtual Velt::ErrorStatus setSweepVec(const VxGeVector3d& vector);
  virtual double getHeight() const;
  virtual Velt::ErrorStatus setHeight(double height);   // a negative height reverses the vector
  virtual void getSweepOptions(VxDbSweepOptions& options) const;
  virtual Velt::ErrorStatus setSweepOptions(const VxDbSweepOptions& options);
  virtual Velt::ErrorStatus setExtrude(const VxGeVector3d& vector, const VxDbSweepOptions& options);
};
