// sweepInputs.h
//
// What swept, extruded and revolved surfaces and solids are made from. It lies where they lie.
#pragma once

#include "dbImpRevolveOptions.h"
#include "dbImpSweepOptions.h"
#include "kernel/kelOwner.h"

class VxDbAssocPersSubentManager;

struct SweepInputs
{
  OwnEntity profile, path;   // without a path it is an extrusion
  VxGeVector3d direction;
  VxDbImpSweepOptions options;

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);
  void profileEntities(VxArray<VxDbEntity*>& entities) const;   // new ones, the caller's
  // The sides of a new body by the edges of the profile as the kernel has had it.
  void name(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const BODY* numberedProfile) const;
};

struct RevolveInputs
{
  OwnEntity profile;
  VxGePoint3d axisPoint;
  VxGeVector3d direction;
  double angle = 0;
  double startAngle = 0;   // by which the profile has been turned
  VxDbImpRevolveOptions options;

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);
  void profileEntities(VxArray<VxDbEntity*>& entities) const;   // with the axis
  void name(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const BODY* numberedProfile) const;
};

// The length of a path; 150 for what has none.
Velt::ErrorStatus getSweepPathLength(const VxDbEntity* path, double& length);
