// dbImpShSweep.h
//
// The working half of sweeps and extrusions. They differ in their records' last word alone.
#pragma once

#include "dbImpShFromProfile.h"
#include "dbShSweep.h"
#include "surfaces/sweeps/sweepInputs.h"

struct ShSweepInputs : SweepInputs
{
  // Turns the profile when its angle to the path changes.
  void take(const VxDbImpSweepOptions& next);
  Velt::ErrorStatus build(KelOwner<BODY>& body, KelOwner<BODY>& numberedProfile);
  void listFields(VxDbFields& fields, VxDbObject& node);
};

class VxDbImpShSweepBase : public VxDbImpShFromProfile<ShSweepInputs>
{
public:
  using VxDbImpShFromProfile::VxDbImpShFromProfile;

  Velt::ErrorStatus setExtrude(const VxGeVector3d& direction, const VxDbImpSweepOptions& options);
  Velt::ErrorStatus decomposeForSave(VxDb::VxDbDwgVersion version, VxDbObject*& replacement,
                                     VxDbObjectId& replacementId, bool& exchangeXData) override;

protected:
  void follow(const VxDbEvalContext* context, ShSweepInputs& inputs) const override;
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
