// dbAssocPersSubentManagerMirroredStepIdsCollector.h
//
// The steps of what is being mirrored in a drawing. The host makes one while it mirrors, reports each entity, and has all
// the steps mirrored in the end. Only the first one for a drawing counts.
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

  // All do nothing for a drawing without collector.
  static bool existsForDatabase(const VxDbDatabase* database);
  static void collectStepId(VxDbDatabase* database, UInt32 id);
  static void collectStepIdsFromEntity(const VxDbObjectId& entity);
  static Velt::ErrorStatus letAssocPersSubentManagerMirrorCollectedStepIds(VxDbDatabase* database);

private:
  VxDbDatabase* m_database = nullptr;
  std::set<UInt32> m_stepIds;
};
