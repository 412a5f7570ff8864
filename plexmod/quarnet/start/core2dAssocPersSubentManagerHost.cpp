// What the database asks of persistent naming, answered by the naming manager. The host has it from the moment that it maps
// the module.
//
// Persistent ids of faces and edges in the drawing's dependencies do not exist yet: nothing is told of those.

#include "dbAdaptors.h"
#include "naming/dbAssocFileReadPersIdsCollector.h"
#include "naming/dbAssocPersSubentManager.h"
#include "naming/dbAssocPersSubentManagerMirroredStepIdsCollector.h"
#include "naming/dbAssocPersSubentManagerReactor.h"

namespace {

using Velt::ErrorStatus;
using Manager = VxDbAssocPersSubentManager;
using Reactor = VxDbAssocPersSubentManagerReactor;

class CloningDisabled : public VxDbCore2dAssocStateHandle
{
  Reactor::DeepCloningDisabler m_disabler{true};
};

class VxDbCore2dAssocPersSubentManagerHost final : public IVxDbCore2dAssocPersSubentManagerHost
{
public:
  VxDbCore2dAssocPersSubentManagerHost() { VxDbCore2dAssocPersSubentManagerServices::setHost(this); }
  ~VxDbCore2dAssocPersSubentManagerHost() override { VxDbCore2dAssocPersSubentManagerServices::setHost(nullptr); }

  bool hasManager(const VxDbDatabase* database) override { return Manager::hasManager(database); }
  VxDbCore2dAssocStateHandle* disableDeepCloning() override { return new CloningDisabled; }
  void detachDatabaseReactor() override { Reactor::detach(); }
  ErrorStatus recomposeAfterFileRead(VxDbDatabase* database) override
  {
    return Manager::recomposeAfterFileRead(database);
  }
  void fileReadCompleted(VxDbDatabase* database, bool purge) override { Manager::fileReadCompleted(database, purge); }
  VxDbAssocFileReadPersIdsCollector* createFileReadPersIdsCollector() override
  {
    return new VxDbAssocFileReadPersIdsCollector;
  }
  void deleteFileReadPersIdsCollector(VxDbAssocFileReadPersIdsCollector*& collector) override
  {
    delete collector;
    collector = nullptr;
  }
  void initializePersSubentIdPE() override {}
  ErrorStatus insureBodyHasMandatoryPersSubentNamingData(VxDbDatabase* database, VxDbEntity* entity,
                                                         bool addActions) override
  {
    return Manager::insureBodyHasMandatoryPersSubentNamingData(database, entity, addActions);
  }
  void collectMirroredStepIdsFromEntity(const VxDbObjectId& id) override
  {
    VxDbAssocPersSubentManagerMirroredStepIdsCollector::collectStepIdsFromEntity(id);
  }
  void notifyAboutObjectWithUsedIdsDuringFileOpen(VxDbDatabase* database, const VxDbObject* object) override
  {
    Manager::notifyAboutObjectWithUsedIdsDuringFileOpen(database, object);
  }
  void notifyAboutReadPersSubentId(VxDbDatabase*, VxDbDwgFiler*, VxDbDxfFiler*, VxDbAssocPersSubentId*&) override {}
  VxRxClass* externalPersSubentIdHolderClass() override
  {
    return vxrxFindVxRxClass(L"VxDbAssocExternalPersSubentIdHolder");
  }
} host;

}   // namespace
