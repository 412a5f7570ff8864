// A small entity that is edited by grips: a pillar on the ground whose top is dragged up and down, or which is given a
// typed height. It follows the rules for grips strictly, and records what the host does, so that tests notice when the
// host breaks them.
#pragma once

#include "dbDatabase.h"
#include "dbImpEntity.h"
#include "dbOpen.h"
#include "giGrip.h"

#include <vector>

class ImpPillar : public VxDbImpEntity
{
public:
  explicit ImpPillar(VxDbEntity* self) : VxDbImpEntity(self) {}
  ~ImpPillar() override;

  using VxDbImpEntity::getGripPoints;
  using VxDbImpEntity::moveGripPoints;
  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags) override;
  void gripStatus(VxDb::GripStat status) override;
  // Its subentities are points along its height. When several are moved, the last one determines the new height.
  Velt::ErrorStatus getGripPointsAtSubentPath(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                              double viewUnit, int gripSize, const VxGeVector3d& viewDir,
                                              int flags) override;
  Velt::ErrorStatus moveGripPointsAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths, const VxArray<void*>& appData,
                                                const VxGeVector3d& offset, int flags) override;
  void subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path) override;
  void dragStatus(VxDb::DragStat status) override;
  bool cloneMeForDragging() override { return !movesItself; }

  double height = 10.0;
  double heightAtStart = 0.0;   // at the start of a drag in which the pillar itself moves, not a clone
  bool movesItself = false;
  std::vector<VxGripAppData*> gripData;
  std::vector<VxRxObject*> records;
};

class Pillar : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(Pillar)
public:
  Pillar() { makeImp<ImpPillar>(this); }
  ImpPillar* pillar() const { return static_cast<ImpPillar*>(imp()); }
};

// Everything that has happened to any pillar since the test began.
struct PillarLog
{
  std::vector<int> gripStatus, dragStatus, ofGrip;
  std::vector<std::pair<Int64, int>> partStatus;   // index of the part, and the status that it was given
  int recordsAlive = 0;
  int openInCallback = 0;   // number of calls that came while the pillar was open; must stay 0
  bool holdsTypedValues = false;
  int hotGripAnswer = 0;
};
extern PillarLog pillarLog;

VxDbObjectId addPillar(VxDbDatabase& database);
double heightOf(const VxDbObjectId& id);
