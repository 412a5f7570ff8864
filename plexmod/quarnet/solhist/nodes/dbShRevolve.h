// dbShRevolve.h
//
// A solid of revolution of a planar profile. Every change of the axis, the angle or the options builds the body at once, and is
// refused if that fails.
#pragma once

#include "dbShPrimitive.h"

class VxDbImpShRevolve;
class VxDbRevolveOptions;

class QUARNET_API VxDbShRevolve : public VxDbShPrimitive
{
  QUARNET_CLASS_WITH_IMP(VxDbShRevolve, VxDbShPrimitive, VxDbImpShRevolve)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  VxDbEntity* sweepEntity() const;                         // belongs to the step
  Velt::ErrorStatus setSweepEntity(VxDbEntity* profile);   // the step owns it from now on; used at the next evaluation
  VxGePoint3d axisPoint() const;
  Velt::ErrorStatus setAxisPoint(const VxGePoint3d& point);
  VxGeVector3d direction() const;
  Velt::ErrorStatus setDirection(const VxGeVector3d& direction);
  double revolveAngle() const;   // the sign gives the direction
  Velt::ErrorStatus setRevolveAngle(double angle);
  // The angle by which the profile had been rotated before the step received it.
  double startAngle() const;
  Velt::ErrorStatus setStartAngle(double angle);
  Velt::ErrorStatus getRevolveOptions(VxDbRevolveOptions& options) const;
  Velt::ErrorStatus setRevolveOptions(const VxDbRevolveOptions& options);
  Velt::ErrorStatus setRevolve(const VxGePoint3d& axisPoint, const VxGeVector3d& direction, double angle,
                               const VxDbRevolveOptions& options);
};
