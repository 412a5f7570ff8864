// Registers the runtime classes of this library, base classes first, and subscribes to events of the host.

#include "assocHost.h"

#include "assocArray.h"
#include "assocDrag.h"
#include "assocParams.h"
#include "assocVariable.h"
#include "cloneHook.h"
#include "dbEvent.h"
#include "dragData.h"
#include "evaluation.h"
#include "giHost.h"
#include "objectCoordSystems.h"

#include <mutex>

namespace {
// One class to register. Without create the class gets no factory, as for the abstract bases and
// protocol extensions.
struct Row
{
  const wchar_t* name;
  // Has to be registered already when this row is reached, either by an earlier row or by the
  // host.
  const wchar_t* parent;
  VxRxCreateFn create = nullptr;
  const wchar_t* dxfName = nullptr;   // for objects that are stored in drawings
};

// Gives the function pointer that a row needs, since a constructor has no address. The new object
// belongs to whoever calls the factory.
template<class T>
VxRxObject* create()
{
  return new T;
}

// The order matters, because start registers the rows from top to bottom. For example,
// VxDbAssocActionParam comes before VxDbAssocCompoundActionParam, which in turn comes before
// VxDbAssocPathActionParam. A new class goes below its parent.
const Row kRows[] = {
  {L"VxDbAssocPersSubentId", L"VxRxObject"},
  {L"VxDbAssocSimplePersSubentId", L"VxDbAssocPersSubentId", create<VxDbAssocSimplePersSubentId>},
  {L"VxDbAssocIndexPersSubentId", L"VxDbAssocPersSubentId", create<VxDbAssocIndexPersSubentId>},
  {L"VxDbAssocExternalIndexPersSubentId", L"VxDbAssocIndexPersSubentId", create<VxDbAssocExternalIndexPersSubentId>},

  {L"VxDbAssocPersSubentIdPE", L"VxRxObject"},
  {L"VxDbAssocDependencyPE", L"VxRxObject"},
  {L"VxDbAssocAnnotationPE", L"VxRxObject"},
  {L"VxDbAssocObjectEquivalencePE", L"VxRxObject"},
  {L"VxDbAssocValueProviderPE", L"VxRxObject"},
  {L"VxDbAssocObjectPropertyValueProviderPE", L"VxDbAssocValueProviderPE"},
  {L"VxDbAssocObjectCoordSystemPE", L"VxRxObject"},
  {L"VxDbAssocEntityDragPE", L"VxRxObject"},

  {L"VxDbGeomRef", L"VxRxObject"},
  {L"VxDbSubentRef", L"VxDbGeomRef"},
  {L"VxDbEdgeRef", L"VxDbSubentRef", create<VxDbEdgeRef>},
  {L"VxDbVertexRef", L"VxDbSubentRef", create<VxDbVertexRef>},
  {L"VxDbFaceRef", L"VxDbSubentRef", create<VxDbFaceRef>},
  {L"VxDbPathRef", L"VxDbGeomRef", create<VxDbPathRef>},

  {L"VxDbAssocDependency", L"VxDbObject", create<VxDbAssocDependency>, L"ASSOCDEPENDENCY"},
  {L"VxDbAssocGeomDependency", L"VxDbAssocDependency", create<VxDbAssocGeomDependency>, L"ASSOCGEOMDEPENDENCY"},
  {L"VxDbAssocValueDependency", L"VxDbAssocDependency", create<VxDbAssocValueDependency>, L"ASSOCVALUEDEPENDENCY"},

  {L"VxDbAssocAction", L"VxDbObject", create<VxDbAssocAction>, L"ASSOCACTION"},
  {L"VxDbAssocNetwork", L"VxDbAssocAction", create<VxDbAssocNetwork>, L"ASSOCNETWORK"},
  {L"VxDbAssocVariable", L"VxDbAssocAction", create<VxDbAssocVariable>, L"ASSOCVARIABLE"},
  {L"VxDbAssoc2dConstraintGroup", L"VxDbAssocAction", create<VxDbAssoc2dConstraintGroup>, L"ASSOC2DCONSTRAINTGROUP"},

  {L"VxDbAssocActionBody", L"VxDbObject", create<VxDbAssocActionBody>, L"ASSOCACTIONBODY"},
  {L"VxDbAssocArrayActionBody", L"VxDbAssocActionBody", create<VxDbAssocArrayActionBody>, L"ASSOCARRAYACTIONBODY"},
  {L"VxDbAssocParamBasedActionBody", L"VxDbAssocActionBody", create<VxDbAssocParamBasedActionBody>,
   L"ASSOCPARAMBASEDACTIONBODY"},

  {L"VxDbAssocActionParam", L"VxDbObject", create<VxDbAssocActionParam>, L"ASSOCACTIONPARAM"},
  {L"VxDbAssocCompoundActionParam", L"VxDbAssocActionParam", create<VxDbAssocCompoundActionParam>,
   L"ASSOCCOMPOUNDACTIONPARAM"},
  {L"VxDbAssocEdgeActionParam", L"VxDbAssocActionParam", create<VxDbAssocEdgeActionParam>, L"ASSOCEDGEACTIONPARAM"},
  {L"VxDbAssocPathActionParam", L"VxDbAssocCompoundActionParam", create<VxDbAssocPathActionParam>,
   L"ASSOCPATHACTIONPARAM"},
  {L"VxDbAssocVertexActionParam", L"VxDbAssocActionParam", create<VxDbAssocVertexActionParam>,
   L"ASSOCVERTEXACTIONPARAM"},
  {L"VxDbAssocObjectActionParam", L"VxDbAssocActionParam", create<VxDbAssocObjectActionParam>,
   L"ASSOCOBJECTACTIONPARAM"},
};

// Evaluates a drawing once a command has ended, so the changes of that command are handled
// together. It also drops the remembered entities of a drawing that is about to be destroyed, as
// their map is keyed by the address of the database and a later drawing could get the same
// address.
class CommandListener : public VxRxEventReactor
{
public:
  void commandEnded(VxDbDatabase* database) override { VxDbAssocManager::evaluateTopLevelNetwork(database); }
  void databaseToBeDestroyed(VxDbDatabase* database) override { vxdbAssocRememberedEntities().erase(database); }
};

// Installed as the transform hook. Entities outside a database are left alone, since dependencies
// are looked up by database object. The notifier does all its work in its constructor, so the
// temporary object on the last line is enough.
void beforeTransform(VxDbEntity* entity, const VxGeMatrix3d& matrix)
{
  if (!entity->database() || VxDbImpObject::isCurrentlyUndoing())
    return;   // undo restores everything that follows from the transformation
  vxdbAssocTransformCoordSystems(entity, matrix);
  VxDbAssocTransformByNotifier(entity, matrix);
}

// Classes are registered before the reactor and the hooks are installed, so that a callback cannot
// arrive while a class is still unknown. The reactor is not removed here and has to live as long
// as the host may send events.
void start()
{
  vxgiStartHost();
  vxrxBeginClassObjectInitialization();
  for (const Row& row : kRows)
    newVxRxClass(row.name, row.parent, 0, row.create, row.dxfName, L"Associative Framework");
  vxrxEndClassObjectInitialization();
  vxdbAssocRememberedEntities();   // created now, because drawings may be closed when no memory is left
  VxDbEventImp::vxDbEventObj()->addReactor(new CommandListener);
  vxdbSetTransformHook(beforeTransform);
  vxdbAssocInstallCloneHook();
  vxdbAssocObserveGrips();
}
}   // namespace

// May be called repeatedly and from several threads: one call runs start while the others wait for
// it to finish. If start throws, the flag stays unset and the next call runs it from the
// beginning.
void vxassocStartHost()
{
  static std::once_flag once;
  std::call_once(once, start);
}
