// dbShSweep.h
//
// A solid that a flat profile leaves behind on its way along a path, or straight up. Profile, path and options belong to the
// step; every change of them builds the body anew, and one that cannot be built changes nothing.
#pragma once

#include "dbShPrimitive.h"

class VxDbImpShExtrusion;
class VxDbImpShSweep;
class VxDbSweepOptions;

class QUARNET_API VxDbShSweep : public VxDbShPrimitive
{
  QUARNET_CLASS_WITH_IMP(VxDbShSweep, VxDbShPrimitive, VxDbImpShSweep)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  VxDbEntity* sweepEntity() const;   // the step's
  VxDbEntity* pathEntity() const;
  // Taken over, for the next evaluation.
  Velt::ErrorStatus setSweepEntity(VxDbEntity* profile);
  Velt::ErrorStatus setPathEntity(VxDbEntity* path);
  Velt::ErrorStatus getPathLength(double& length) const;
  VxGeVector3d direction() const;
  Velt::ErrorStatus setDirection(const VxGeVector3d& direction);
  Velt::ErrorStatus getSweepOptions(VxDbSweepOptions& options) const;
  Velt::ErrorStatus setSweepOptions(const VxDbSweepOptions& options);
};

class QUARNET_API VxDbShExtrusion : public VxDbShPrimitive
{
  QUARNET_CLASS_WITH_IMP(VxDbShExtrusion, VxDbShPrimitive, VxDbImpShExtrusion)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  VxDbEntity* sweepEntity() const;   // the step's
  VxDbEntity* pathEntity() const;
  // Taken over, for the next evaluation.
  Velt::ErrorStatus setSweepEntity(VxDbEntity* profile);
  Velt::ErrorStatus setPathEntity(VxDbEntity* path);
  VxGeVector3d direction() const;   // as long as the solid is high
  Velt::ErrorStatus setDirection(const VxGeVector3d& direction);
  Velt::ErrorStatus getSweepOptions(VxDbSweepOptions& options) const;
  Velt::ErrorStatus setSweepOptions(const VxDbSweepOptions& options);

  Velt::ErrorStatus setExtrude(const VxGeVector3d& direction, const VxDbSweepOptions& options);
  double height() const;
  Velt::ErrorStatus setHeight(double height);   // a negative one goes the other way
  double taperAngle() const;
  Velt::ErrorStatus setTaperAngle(double angle);   // less than upright either way, else InvalidInput
};
