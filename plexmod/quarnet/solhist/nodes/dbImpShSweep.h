// dbImpShSweep.h
//
// The working half of sweeps and extrusions. They differ in their records' last word alone.
#pragma once

#include "dbImpShFromProfile.h"
#include "dbShSweep.h"
#include "surfaces/dbImpSweepOptions.h"

struct ShSweepInputs
{
  OwnEntity profile, path;   // without a path it is an extrusion
  VxGeVector3d direction;
  VxDbImpSweepOptions options;

  // Turns the profile when its angle to the path changes.
  void take(const VxDbImpSweepOptions& next);
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);
  Velt::ErrorStatus build(KelOwner<BODY>& body, KelOwner<BODY>& numberedProfile);
  void name(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const BODY* numberedProfile) const;
  void listFields(VxDbFields& fields, const VxDbObject& node);
  void profileEntities(VxArray<VxDbEntity*>& entities) const;
};

class VxDbImpShSweepBase : public VxDbImpShFromProfile<ShSweepInputs>
{
public:
  using VxDbImpShFromProfile::VxDbImpShFromProfile;

  Velt::ErrorStatus setExtrude(const VxGeVector3d& direction, const VxDbImpSweepOptions& options);
};

class VxDbImpShSweep : public VxDbImpShSweepBase
{
public:
  using VxDbImpShSweepBase::VxDbImpShSweepBase;

  Velt::ErrorStatus getPathLength(double& length) const;
  void list() const override;

protected:
  void listFields(VxDbFields& fields) override;
};

class VxDbImpShExtrusion : public VxDbImpShSweepBase
{
public:
  using VxDbImpShSweepBase::VxDbImpShSweepBase;

  void list() const override;

protected:
  void listFields(VxDbFields& fields) override;
};
