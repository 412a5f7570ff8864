// dbAssocPersSubentManagerCloner.h
//
// Gives copied objects new ids in the naming manager of the drawing into which they are copied. Objects that store ids replace them
// by their clones when their extension is called (dbAssocPersSubentManagerPE.h). Objects that a long transaction brings back get
// the ids that they had before.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

#include <memory>

class BODY;
class VxDbAssocPersSubentManager;
class VxDbImpAssocPersSubentManager;
namespace PersSubentNaming {
class SolidCloner;
}

class QUARNET_API VxDbAssocPersSubentManagerCloner
{
public:
  // Both must stay open, the destination for write, while ids are cloned.
  VxDbAssocPersSubentManagerCloner(const VxDbAssocPersSubentManager* source, VxDbAssocPersSubentManager* destination);
  ~VxDbAssocPersSubentManagerCloner();
  VxDbAssocPersSubentManagerCloner(const VxDbAssocPersSubentManagerCloner&) = delete;
  VxDbAssocPersSubentManagerCloner& operator=(const VxDbAssocPersSubentManagerCloner&) = delete;

  // Returns the clone of an id, the same at every call. If the destination creates no ids, this is the id itself.
  UInt32 cloneStep(UInt32 id);
  UInt32 clonePersSubent(UInt32 id) { return cloneStep(id); }
  void setStepClone(UInt32 id, UInt32 clone);   // uses an id that exists already
  void remapStepIdsInClonedBody(BODY* body);

  // Keeps the cloner for VxDbAssocPersSubentManager::getPreviouslyUsedCloners if that was requested, otherwise deletes it.
  static void keepIfWanted(std::unique_ptr<VxDbAssocPersSubentManagerCloner> cloner);

  // Must be called after all ids have been cloned, before they are replaced on bodies and objects.
  void prepareRemapping();

  const VxDbObjectId& sourceManager() const { return m_sourceId; }
  const VxDbObjectId& destinationManager() const { return m_destinationId; }
  PersSubentNaming::SolidCloner* engine() const { return m_engine.get(); }   // null while naming is off

private:
  bool givesNewIds() const;

  VxDbObjectId m_sourceId, m_destinationId;
  VxDbImpAssocPersSubentManager& m_source;
  VxDbImpAssocPersSubentManager& m_destination;
  std::unique_ptr<PersSubentNaming::SolidCloner> m_engine;
};
