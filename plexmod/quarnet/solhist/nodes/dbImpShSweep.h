// dbImpShSweep.h
//
// The implementation classes of sweeps and extrusions. Their records differ only in the name of the class at the end.
#pragma once

#include "dbImpShFromProfile.h"
#include "dbShSweep.h"
#include "surfaces/sweeps/sweepInputs.h"

struct ShSweepInputs : SweepInputs
{
  // Takes over new options, and turns the profile if its angle to the path changes.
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
  void applyContext(const VxDbEvalContext* context, ShSweepInputs& inputs) const override;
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
