// An action that cuts a surface by the body of another entity, and counts how often it has run; and what the tests of
// actions share: a drawing in which commands are given.
#pragma once

#include "../surfaces/surfaceShapes.h"
#include "assoc/actions/dbAssocRestoreEntityStateActionBody.h"
#include "assoc/params/dbAssocKelBodyActionParam.h"
#include "assocActionBody.h"
#include "assocManager.h"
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
  // The action.
  static VxDbObjectId make(const VxDbObjectId& surface, const VxDbObjectId& tool);
  static void enroll();
};

class Actions : public DrawnSolids
{
protected:
  static void SetUpTestSuite() { LiveCut::enroll(); }
  void TearDown() override
  {
    m_drawing.reset();
    DrawnSolids::TearDown();
  }

  // What the user does in one command, which ends with an evaluation.
  template<class Work>
  void command(const Work& work)
  {
    ASSERT_EQ(vxdbBeginUndoGroup(&drawing), 0);
    work();
    ASSERT_EQ(vxdbEndUndoGroup(&drawing), 0);
  }
  void move(const VxDbObjectId& id, const VxGeVector3d& by)
  {
    command([&] {
      EXPECT_EQ(VxDbObjectPointer<VxDbEntity>(id, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation(by)), 0);
    });
  }
  void erase(const VxDbObjectId& id)
  {
    command([&] { EXPECT_EQ(VxDbObjectPointer<VxDbObject>(id, VxDb::kForWrite)->erase(), 0); });
  }

private:
  std::unique_ptr<VxDbDatabase> m_drawing = std::make_unique<VxDbDatabase>();

protected:
  VxDbDatabase& drawing = *m_drawing;
};

inline double areaAt(const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDbSurface> surface(id);
  return surface ? areaOf(*surface.object()) : -1;
}

inline std::vector<VxDbObjectId> writersOn(const VxDbObjectId& id)
{
  VxArray<VxDbObjectId> actions;
  VxDbAssocAction::getActionsDependentOnObject(VxDbObjectPointer<VxDbObject>(id).object(), false, true, actions);
  return {actions.begin(), actions.end()};
}

inline VxArray<VxDbObjectId> idsOf(std::initializer_list<VxDbObjectId> list)
{
  VxArray<VxDbObjectId> ids;
  for (const VxDbObjectId& id : list)
    ids.append(id);
  return ids;
}
