// sweepInputs.h
//
// What swept, extruded and revolved surfaces and solids are made from. The inputs are transformed together with the
// surface or solid.
#pragma once

#include "kernel/kelOwner.h"
#include "surfaces/fromProfiles/inputEdgeNumbers.h"
#include "surfaces/fromProfiles/profileGrips.h"
#include "surfaces/options/dbImpRevolveOptions.h"
#include "surfaces/options/dbImpSweepOptions.h"

class VxDbAssocPersSubentManager;

struct SweepInputs
{
  OwnEntity profile, path;   // without a path it is an extrusion
  VxGeVector3d direction;
  VxDbImpSweepOptions options;

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);
  void profileEntities(VxArray<VxDbEntity*>& entities) const;   // new copies, owned by the caller
  void exchangeEntities(SweepInputs& other)
  {
    std::swap(profile, other.profile);
    std::swap(path, other.path);
  }
  InputCurves curves() const { return {profile.get(), path.get()}; }
  // Names the faces and edges of a new body after the numbered edges of its profile.
  void name(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const BODY* numberedProfile,
            const InputEdgeNumbers& numbers) const;

  // --- grips (sweepGrips.cpp): the points of profile and path, the height, and the taper beside it

  Velt::ErrorStatus getGrips(const GripView& view, GripRecords& grips) const;
  Velt::ErrorStatus getGripSystem(const ProfileGrip& grip, Frame& frame) const;
  Velt::ErrorStatus moveGrips(const GripDrag& drag);
  Velt::ErrorStatus setGripValue(const ProfileGrip& grip, double value);
  double gripValue(const ProfileGrip& grip) const;

private:
  Velt::ErrorStatus getProfileFrame(Frame& frame) const;
  Velt::ErrorStatus getPathFrame(Frame& frame) const;
  std::unique_ptr<ShPrimitiveAppData> taperGrip(const GripView& view) const;
  Velt::ErrorStatus movePath(const VxArray<int>& points, const VxGeVector3d& offset);
  Velt::ErrorStatus moveHeight(const ShPrimitiveAppData& grip, const GripDrag& drag);
};

struct RevolveInputs
{
  OwnEntity profile;
  VxGePoint3d axisPoint;
  VxGeVector3d direction;
  double angle = 0;
  double startAngle = 0;   // by which the profile has been rotated
  VxDbImpRevolveOptions options;

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);
  void profileEntities(VxArray<VxDbEntity*>& entities) const;   // includes a line for the axis
  void exchangeEntities(RevolveInputs& other) { std::swap(profile, other.profile); }
  InputCurves curves() const { return {profile.get()}; }
  void name(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const BODY* numberedProfile,
            const InputEdgeNumbers& numbers) const;

  // --- grips (revolveGrips.cpp): the points of the profile, the axis, and the end of the turn

  Velt::ErrorStatus getGrips(const GripView& view, GripRecords& grips) const;
  Velt::ErrorStatus getGripSystem(const ProfileGrip& grip, Frame& frame) const;
  Velt::ErrorStatus moveGrips(const GripDrag& drag);
  Velt::ErrorStatus setGripValue(const ProfileGrip& grip, double value);
  double gripValue(const ProfileGrip&) const { return angle; }

private:
  std::unique_ptr<ShPrimitiveAppData> turnGrip(const GripView& view) const;
};

// Returns the length of a path. KernelFailure if the entity has none.
Velt::ErrorStatus getSweepPathLength(const VxDbEntity* path, double& length);
