// dbSweptSurface.h
//
// A surface made by sweeping a profile along a path, with twist and scaling if wanted. It stores both and is rebuilt when
// the options change. If a change fails, the surface stays as it was.
#pragma once

#include "surfaces/dbSurface.h"

class VxDb3dProfile;
class VxDbImpSweptSurface;
class VxDbSweepOptions;

class QUARNET_API VxDbSweptSurface : public VxDbSurface
{
  QUARNET_CLASS_WITH_IMP(VxDbSweptSurface, VxDbSurface, VxDbImpSweptSurface)
  QUARNET_CLASS_ID(0xA5ADB3CD, 0x98E9, 0x40D8, {0xAB, 0x0D, 0x1F, 0x99, 0xB9, 0x3C, 0x05, 0x3E})
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  // Makes the surface from copies of profile and path.
  virtual Velt::ErrorStatus createSweptSurface(VxDbEntity* profile, VxDbEntity* path, VxDbSweepOptions& options);
  virtual bool isDependent() const { return false; }

  // Owned by the surface; null before it is created. Profile and path have the positions to which the sweep has moved them.
  virtual VxDbEntity* getSweepEntity() const;
  virtual VxDbEntity* getPathEntity() const;
  VxDb3dProfile* sweepProfile() const;   // new, owned by the caller
  VxDb3dProfile* pathProfile() const;
  virtual void getSweepOptions(VxDbSweepOptions& options) const;
  virtual Velt::ErrorStatus setSweepOptions(const VxDbSweepOptions& options);
  virtual Velt::ErrorStatus getPathLength(double& length) const;
};
