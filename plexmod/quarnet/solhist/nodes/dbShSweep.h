// dbShSweep.h
//
// Solids that a planar profile sweeps along a path, or in a straight line. The step owns profile, path and options. A new profile
// or path takes effect at the next evaluation. Every other change builds the body at once, and is refused if that fails.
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

  VxDbEntity* sweepEntity() const;   // belongs to the step
  VxDbEntity* pathEntity() const;
  // The step owns the entities from now on, and uses them at the next evaluation.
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

  VxDbEntity* sweepEntity() const;   // belongs to the step
  VxDbEntity* pathEntity() const;
  // The step owns the entities from now on, and uses them at the next evaluation.
  Velt::ErrorStatus setSweepEntity(VxDbEntity* profile);
  Velt::ErrorStatus setPathEntity(VxDbEntity* path);
  VxGeVector3d direction() const;   // its length is the height of the solid
  Velt::ErrorStatus setDirection(const VxGeVector3d& direction);
  Velt::ErrorStatus getSweepOptions(VxDbSweepOptions& options) const;
  Velt::ErrorStatus setSweepOptions(const VxDbSweepOptions& options);

  Velt::ErrorStatus setExtrude(const VxGeVector3d& direction, const VxDbSweepOptions& options);
  double height() const;
  Velt::ErrorStatus setHeight(double height);   // a negative height reverses the direction
  double taperAngle() const;
  Velt::ErrorStatus setTaperAngle(double angle);   // InvalidInput unless less than 90 degrees either way
};
