// dbAssocPersSubentManagerMirroredStepIdsCollector.h
//
// Collects the steps of entities that are being mirrored in a drawing. The host creates a collector before it mirrors, reports each
// entity, and finally has the naming manager mirror all the steps at once. Only the first collector of a drawing counts.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

#include <set>

class QUARNET_API VxDbAssocPersSubentManagerMirroredStepIdsCollector
{
public:
  explicit VxDbAssocPersSubentManagerMirroredStepIdsCollector(VxDbDatabase* database);
  virtual ~VxDbAssocPersSubentManagerMirroredStepIdsCollector();
  VxDbAssocPersSubentManagerMirroredStepIdsCollector(const VxDbAssocPersSubentManagerMirroredStepIdsCollector&) =
    delete;
  VxDbAssocPersSubentManagerMirroredStepIdsCollector& operator=(
    const VxDbAssocPersSubentManagerMirroredStepIdsCollector&) = delete;

  // Without a collector for the drawing, these functions do nothing.
  static bool existsForDatabase(const VxDbDatabase* database);
  static void collectStepId(VxDbDatabase* database, UInt32 id);
  static void collectStepIdsFromEntity(const VxDbObjectId& entity);
  static Velt::ErrorStatus letAssocPersSubentManagerMirrorCollectedStepIds(VxDbDatabase* database);

private:
  VxDbDatabase* m_database = nullptr;
  std::set<UInt32> m_stepIds;
};
