// dbShRevolve.h
//
// A solid that a flat profile leaves behind while it turns about an axis. Every change of the axis, the angle or the options
// builds the body anew, and one that cannot be built changes nothing.
#pragma once

#include "dbShPrimitive.h"

class VxDbImpShRevolve;
class VxDbRevolveOptions;

class QUARNET_API VxDbShRevolve : public VxDbShPrimitive
{
  QUARNET_CLASS_WITH_IMP(VxDbShRevolve, VxDbShPrimitive, VxDbImpShRevolve)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  VxDbEntity* sweepEntity() const;                         // the step's
  Velt::ErrorStatus setSweepEntity(VxDbEntity* profile);   // taken over, for the next evaluation
  VxGePoint3d axisPoint() const;
  Velt::ErrorStatus setAxisPoint(const VxGePoint3d& point);
  VxGeVector3d direction() const;
  Velt::ErrorStatus setDirection(const VxGeVector3d& direction);
  double revolveAngle() const;   // its sign is the sense
  Velt::ErrorStatus setRevolveAngle(double angle);
  // By which the profile was turned before it became the step's.
  double startAngle() const;
  Velt::ErrorStatus setStartAngle(double angle);
  Velt::ErrorStatus getRevolveOptions(VxDbRevolveOptions& options) const;
  Velt::ErrorStatus setRevolveOptions(const VxDbRevolveOptions& options);
  Velt::ErrorStatus setRevolve(const VxGePoint3d& axisPoint, const VxGeVector3d& direction, double angle,
                               const VxDbRevolveOptions& options);
};
