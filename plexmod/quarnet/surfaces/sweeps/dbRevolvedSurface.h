// dbRevolvedSurface.h
//
// A surface made by revolving a profile about an axis. It stores the profile and is rebuilt when axis, angle or options
// change. If a change fails, the surface stays as it was.
#pragma once

#include "surfaces/dbSurface.h"

class VxDb3dProfile;
class VxDbImpRevolvedSurface;
class VxDbRevolveOptions;

class QUARNET_API VxDbRevolvedSurface : public VxDbSurface
{
  QUARNET_CLASS_WITH_IMP(VxDbRevolvedSurface, VxDbSurface, VxDbImpRevolvedSurface)
  QUARNET_CLASS_ID(0x81D89A57, 0x510D, 0x4D79, {0x98, 0x70, 0x0C, 0x71, 0x44, 0x9E, 0xC7, 0xAE})
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  virtual bool isDependent() const { return false; }

  // Makes the surface from a copy of the profile, which is first rotated by the start angle.
  virtual Velt::ErrorStatus createRevolvedSurface(VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                                  const VxGeVector3d& axis, double angle, double startAngle,
                                                  VxDbRevolveOptions& options);

  virtual VxDbEntity* getRevolveEntity() const;   // owned by the surface; null before it is created
  VxDb3dProfile* revolveProfile() const;          // new, owned by the caller
  virtual VxGePoint3d getAxisPnt() const;         // the point of the axis nearest to the profile
  virtual Velt::ErrorStatus setAxisPnt(const VxGePoint3d& point);
  virtual VxGeVector3d getAxisVec() const;
  virtual Velt::ErrorStatus setAxisVec(const VxGeVector3d& axis);
  virtual double getRevolveAngle() const;
  virtual Velt::ErrorStatus setRevolveAngle(double angle);
  virtual double getStartAngle() const;
  virtual void getRevolveOptions(VxDbRevolveOptions& options) const;
  virtual Velt::ErrorStatus setRevolveOptions(const VxDbRevolveOptions& options);
  virtual Velt::ErrorStatus setRevolve(const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle,
                                       const VxDbRevolveOptions& options);
};
