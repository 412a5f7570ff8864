/*
 * Chooses which evaluator answers for a silhouette number or persistent id, and implements the
 * built-in evaluator. A process-wide registry holds the evaluators of other modules and the
 * current one, while the built-in one is kept apart and is asked first by the two find functions.
 * The built-in evaluator has the kernel compute the curves of a face for a viewport and numbers
 * them from 1 by their place in the result. A persistent id stores just that number, so going from
 * number to id and back needs no geometry.
 */
#include "silhouetteEvaluator.h"

#include "body/dbImpModelerGeometry.h"
#include "hostHelpers.h"
#include "kelDraw.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDbSilhouetteEvaluator)
QUARNET_DEFINE_CLASS(VxDbKelSilhouetteEvaluator)

namespace {

// Holds plain pointers and deletes none of them. A null current stands for the built-in evaluator.
struct Registry
{
  VxArray<VxDbSilhouetteEvaluator*> evaluators;
  VxDbSilhouetteEvaluator* current = nullptr;
};

Registry& registry()
{
  // Allocated once and never destroyed, so a module that unregisters its evaluator while the
  // process shuts down still finds the registry.
  static Registry& all = *new Registry;
  return all;
}

VxDbKelSilhouetteEvaluator& builtIn()
{
  static VxDbKelSilhouetteEvaluator& evaluator = *new VxDbKelSilhouetteEvaluator;
  return evaluator;
}

// Asks in the order of registration, so if two evaluators claim the same number, the one
// registered earlier gets it.
template<class Claims>
VxDbSilhouetteEvaluator* firstThat(const Claims& claims)
{
  for (VxDbSilhouetteEvaluator* const evaluator : registry().evaluators)
    if (claims(*evaluator))
      return evaluator;
  return nullptr;
}

}   // namespace

VxDbSilhouetteEvaluator* VxDbSilhouetteEvaluator::currentEvaluator()
{
  return registry().current ? registry().current : &builtIn();
}

ErrorStatus VxDbSilhouetteEvaluator::setCurrentEvaluator(VxDbSilhouetteEvaluator* evaluator)
{
  // The result is ignored on purpose: RegisteredAlready is harmless here, and a null evaluator is
  // not added to the list but still resets the current one below.
  registerEvaluator(evaluator);   // it may be registered already
  registry().current = evaluator;
  return Velt::Ok;
}

VxDbSilhouetteEvaluator* VxDbSilhouetteEvaluator::findEvaluatorForTransientSilhId(const VxDbEntity* entity,
                                                                                  Int32 silhouette)
{
  if (!entity || silhouette == 0)
    return nullptr;
  // The built-in evaluator has precedence: number 7 goes to it even if a registered evaluator
  // claims 7 too. Numbers such as 100,000,001 or -5 are outside its range and reach the registered
  // ones.
  if (builtIn().handlesTransientSilhId(entity, silhouette))
    return &builtIn();
  return firstThat([&](const auto& evaluator) { return evaluator.handlesTransientSilhId(entity, silhouette); });
}

VxDbSilhouetteEvaluator* VxDbSilhouetteEvaluator::findEvaluatorForPersistentSilhId(const VxDbEntity* entity,
                                                                                   const VxDbAssocPersSubentId* id)
{
  if (!entity || !id)
    return nullptr;
  if (builtIn().handlesPersistentSilhId(entity, id))
    return &builtIn();
  return firstThat([&](const auto& evaluator) { return evaluator.handlesPersistentSilhId(entity, id); });
}

ErrorStatus VxDbSilhouetteEvaluator::registerEvaluator(VxDbSilhouetteEvaluator* evaluator)
{
  if (!evaluator)
    return Velt::NullOutput;
  if (registry().evaluators.contains(evaluator))
    return Velt::RegisteredAlready;
  registry().evaluators.append(evaluator);
  return Velt::Ok;
}

ErrorStatus VxDbSilhouetteEvaluator::unregisterEvaluator(VxDbSilhouetteEvaluator* evaluator)
{
  if (!evaluator)
    return Velt::NullOutput;
  const int place = registry().evaluators.find(evaluator);
  if (place < 0)
    return Velt::NotRegistered;
  registry().evaluators.removeAt(place);
  // Its owner may delete it now.
  if (registry().current == evaluator)
    registry().current = nullptr;
  return Velt::Ok;
}

VxArray<VxDbSilhouetteEvaluator*> VxDbSilhouetteEvaluator::registeredEvaluators()
{
  // Returned by value, so the caller can register or unregister while going through the list.
  return registry().evaluators;
}

// --- the built-in evaluator

bool VxDbKelSilhouetteEvaluator::handlesTransientSilhId(const VxDbEntity*, Int32 silhouette) const
{
  constexpr Int32 kLast = 100000000;
  return silhouette >= 1 && silhouette <= kLast;
}

bool VxDbKelSilhouetteEvaluator::handlesPersistentSilhId(const VxDbEntity* entity,
                                                         const VxDbAssocPersSubentId* id) const
{
  // The cast yields null for an id of another class, and the && then keeps the index from being
  // read.
  const auto* const indexed = vxrxCast<VxDbAssocIndexPersSubentId>(id);
  return indexed && indexed->subentType(entity, nullptr) == VxDb::kSilhouetteSubentType &&
         handlesTransientSilhId(entity, Int32(indexed->index()));
}

ErrorStatus VxDbKelSilhouetteEvaluator::getFaceSilhouetteGeometry(
  const VxDbEntity* entity, const VxDbObject*, const VxDbSubentId& face, int, const VxGeMatrix3d* matrix,
  const VxDbAssocGeometryProjector* projector, VxArray<Int32>& silhouettes, VxArray<VxGeCurve3d*>& curves)
{
  // Cleared before the checks, so the caller finds no old curves after an error.
  curves.removeAll();
  if (associativePersistenceIsOff())
    return Velt::NotApplicable;
  if (face.type() != VxDb::kFaceSubentType)
    return Velt::WrongSubentType;
  // One number out of range rejects the whole request before the kernel does any work.
  for (const Int32 silhouette : silhouettes)
    if (!handlesTransientSilhId(entity, silhouette))
      return Velt::InvalidInput;
  const VxGiViewport* const viewport = projector ? projector->viewport() : nullptr;
  if (!viewport)
    return Velt::NullOutput;
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!holder)
    return Velt::WrongClass;
  // The cast to FACE relies on the check of the subentity type above.
  const auto* const part = static_cast<const FACE*>(holder->kelSubentPtr(face));
  if (!part)
    return Velt::InvalidInput;

  VxArray<VxGeCurve3d*> found;
  if (const ErrorStatus status = VxModeler::VxApp::evaluateFaceSilhouettes(part, matrix, *viewport, found))
    return status;
  // An empty list asks for all silhouettes, and is filled with their numbers. With three curves
  // found it becomes 1, 2, 3.
  if (silhouettes.isEmpty())
    for (Int32 number = 1; number <= found.length(); ++number)
      silhouettes.append(number);
  // Curves stay parallel to the numbers. With three curves found, the numbers 2 and 5 give a copy
  // of the second curve and a null, so callers must expect null entries. A number given twice gets
  // two separate copies.
  for (const Int32 silhouette : silhouettes)
    curves.append(silhouette <= found.length() ? found[silhouette - 1]->copy() : nullptr);
  // The results are copies, which now belong to the caller, so the kernel's curves are deleted
  // here.
  for (const VxGeCurve3d* const curve : found)
    delete curve;
  return Velt::Ok;
}

VxDbAssocPersSubentId* VxDbKelSilhouetteEvaluator::createNewPersFaceSilhouetteId(
  VxDbEntity* entity, VxDbDatabase*, const VxDbObject*, const VxDbCompoundObjectId&, const VxDbSubentId&,
  const VxDbAssocIndexPersSubentId&, const VxGeMatrix3d*, const VxDbAssocGeometryProjector*, Int32 silhouette)
{
  // Neither the face nor the view goes into the id; whoever evaluates it later must supply both
  // again.
  return associativePersistenceIsOff() || !handlesTransientSilhId(entity, silhouette)
           ? nullptr
           : new VxDbAssocIndexPersSubentId(VxDb::kSilhouetteSubentType, UInt32(silhouette));
}

ErrorStatus VxDbKelSilhouetteEvaluator::getTransientFaceSilhouetteIds(
  const VxDbEntity* entity, VxDbDatabase*, const VxDbObject*, const VxDbSubentId&, int, const VxGeMatrix3d*,
  const VxDbAssocGeometryProjector*, const VxDbAssocPersSubentId* id, VxArray<Int32>& silhouettes)
{
  silhouettes.removeAll();
  if (associativePersistenceIsOff())
    return Velt::NotApplicable;
  if (!handlesPersistentSilhId(entity, id))
    return Velt::WrongClass;
  // The check above has established the class of the id, so a static cast is enough. The list gets
  // exactly one number.
  silhouettes.append(Int32(static_cast<const VxDbAssocIndexPersSubentId*>(id)->index()));
  return Velt::Ok;
}
