// Implements the database's interface for persistent names of faces, edges and vertices by calling the naming manager. The object
// registers itself with the host as soon as the module is loaded.

#include "assocPersSubent.h"
#include "bodyKinds.h"
#include "dbAdaptors.h"
#include "hostHelpers.h"
#include "naming/dbAssocFileReadPersIdsCollector.h"
#include "naming/dbAssocKelBasedEntityPersSubentId.h"
#include "naming/dbAssocPersSubentManager.h"
#include "naming/dbAssocPersSubentManagerMirroredStepIdsCollector.h"
#include "naming/dbAssocPersSubentManagerReactor.h"
#include "naming/external/dbAssocExternalPersSubentIdHolder.h"
#include "naming/external/externalHolderExtensions.h"

namespace {

using Velt::ErrorStatus;
using Manager = VxDbAssocPersSubentManager;
using Reactor = VxDbAssocPersSubentManagerReactor;

// The disabler is created and destroyed together with the handle, so whoever receives the handle
// from disableDeepCloning decides by its lifetime how long the disabler exists.
class CloningDisabled : public VxDbCore2dAssocStateHandle
{
  Reactor::DeepCloningDisabler m_disabler{true};
};

// Drawings store an id as an index and a number that combines the type of the subentity with the class of the id. Converts that
// form to an id of the right class, or returns null if the number stands for none.
constexpr Int32 kIndexIds = 1000000, kExternalIds = 2000000;

using KelEntityId = VxDbAssocKelBasedEntityPersSubentId;

VxDbAssocPersSubentId* fromSimpleForm(const VxDbAssocSimplePersSubentId& id)
{
  // The highest range has to be tested first, because its numbers would also pass the next test. A
  // type of 2000003 gives an external id with 3, and 1000002 gives an index id with 2. Numbers
  // above kClassConstant and below 1000000 give null.
  if (id.type() >= kExternalIds)
    return new VxDbAssocExternalIndexPersSubentId(UInt32(id.type() - kExternalIds), id.index());
  if (id.type() >= kIndexIds)
    return new VxDbAssocIndexPersSubentId(UInt32(id.type() - kIndexIds), id.index());
  // This range counts downwards: kClassConstant itself gives 0, and kClassConstant - 2 gives 2.
  // Subtracting as unsigned keeps the result defined for very negative numbers too.
  if (id.type() <= KelEntityId::kClassConstant)
    return new KelEntityId(UInt32(KelEntityId::kClassConstant) - UInt32(id.type()), id.index());
  return nullptr;
}

// Keeps no data of its own and passes the calls on to the naming classes. The one static object
// enters itself as the host when constructed and withdraws when destroyed, so that no pointer to a
// dead object remains.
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
    // The caller's own pointer is cleared through the reference, so a second call would delete
    // null, which does nothing.
    collector = nullptr;
  }
  void initializePersSubentIdPE() override
  {
    // The initialiser of a static runs once, so repeated calls do not register the extensions
    // again. The extension objects are never deleted, because the classes keep pointing to them.
    static const bool once = [] {
      static auto& ids = *new VxDbAssocKelBasedEntityPersSubentIdPE;
      static auto& dependencies = *new VxDbAssocKelBasedEntityDependencyPE;
      static auto& annotations = *new VxDbAssocAnnotationPE;
      for (const BodyKind kind : kAllBodyKinds)
      {
        VxRxClass* const holder = classOf(kind);
        // The class for BodyKind::Body gets the dependency and annotation extensions but not the
        // one for ids.
        if (kind != BodyKind::Body)
          holder->addX(VxDbAssocPersSubentIdPE::desc(), &ids);
        holder->addX(VxDbAssocDependencyPE::desc(), &dependencies);
        holder->addX(VxDbAssocAnnotationPE::desc(), &annotations);
      }
      static auto& externalIds = *new VxDbAssocExternalPersSubentIdHolderPE;
      VxDbAssocExternalPersSubentIdHolder::desc()->addX(VxDbAssocPersSubentIdPE::desc(), &externalIds);
      return true;
    }();
    (void)once;
  }
  ErrorStatus insureBodyHasMandatoryPersSubentNamingData(VxDbDatabase* database, VxDbEntity* entity,
                                                         bool addActions) override
  {
    return Manager::insureBodyHasMandatoryPersSubentNamingData(database, entity, addActions);
  }
  // Uses the drawing's collector. If there is none, because the entity is mirrored on its own, a temporary one is made.
  void collectMirroredStepIdsFromEntity(const VxDbObjectId& id) override
  {
    using Collector = VxDbAssocPersSubentManagerMirroredStepIdsCollector;
    // Null means that the drawing already has a collector. The same value goes to the constructor
    // and to the last call, so both agree on whether the collector is a temporary one.
    VxDbDatabase* const alone = Collector::existsForDatabase(id.database()) ? nullptr : id.database();
    // The variable is not used by name, but it has to live until both static calls below are done.
    const Collector collector(alone);
    Collector::collectStepIdsFromEntity(id);
    Collector::letAssocPersSubentManagerMirrorCollectedStepIds(alone);
  }
  void notifyAboutObjectWithUsedIdsDuringFileOpen(VxDbDatabase* database, const VxDbObject* object) override
  {
    Manager::notifyAboutObjectWithUsedIdsDuringFileOpen(database, object);
  }
  void notifyAboutReadPersSubentId(VxDbDatabase* database, VxDbDwgFiler* dwg, VxDbDxfFiler* dxf,
                                   VxDbAssocPersSubentId*& id) override
  {
    // A DWG filer takes precedence, and the DXF filer is asked if there is none. Filers that serve
    // purposes other than files, such as copying or undo, are ignored.
    const bool isInFile = dwg ? dwg->filerType() == VxDb::kFileFiler : dxf && dxf->filerType() == VxDb::kFileFiler;
    if (!isInFile)
      return;
    const auto* const simple = vxrxCast<VxDbAssocSimplePersSubentId>(id);
    if (VxDbAssocPersSubentId* const known = simple ? fromSimpleForm(*simple) : nullptr)
    {
      // The caller's pointer is redirected to the converted id, so the old one has to be deleted
      // here or it would leak.
      delete id;
      id = known;
    }
    // This looks at `id` after the conversion, so an id that came in the simple form is collected
    // as well.
    const auto* const used = vxrxCast<KelEntityId>(id);
    // For DXF a missing database is taken from the filer. `dxf` cannot be null at that point,
    // because without `dwg` the check above has passed only for a DXF filer.
    if (used && !associativePersistenceIsOff())
      Manager::addToFileReadIdCollector(database || dwg ? database : dxf->database(), used->persId());
  }
  VxRxClass* externalPersSubentIdHolderClass() override { return VxDbAssocExternalPersSubentIdHolder::desc(); }
} host;

}   // namespace
