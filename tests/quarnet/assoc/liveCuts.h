// An action that cuts a surface by the body of another entity, and counts how often it has run.
#pragma once

#include "assoc/actions/dbAssocRestoreEntityStateActionBody.h"
#include "assoc/params/dbAssocKelBodyActionParam.h"
#include "assocActionBody.h"
#include "commands.h"
#include "dbClone.h"
#include "surfaces/dbSurface.h"

using StateBackup = VxDbAssocRestoreEntityStateActionBody;

class ImpLiveCut : public VxDbImpAssocActionBody
{
public:
  using VxDbImpAssocActionBody::VxDbImpAssocActionBody;

  void evaluateOverride() override;
  Velt::ErrorStatus addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids) override;
  Velt::ErrorStatus subErase(bool erasing) override;
};

class LiveCut : public VxDbAssocParamBasedActionBody
{
  VXDB_CLASS_WITH_IMP(LiveCut)
public:
  LiveCut() : VxDbAssocParamBasedActionBody(kVxDbAssocDoNotCreateImpObject) { makeImp<ImpLiveCut>(this); }

  static int runs;
  // Creates the action and returns its id.
  static VxDbObjectId make(const VxDbObjectId& surface, const VxDbObjectId& tool);
  static void enroll();
};

class Actions : public Commands
{
protected:
  static void SetUpTestSuite() { LiveCut::enroll(); }
};
