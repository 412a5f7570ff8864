// The functions of the naming manager that name the results of modelling operations, and those that find named parts.

#include "dbAssocPersSubentManager.h"

#include "dbCurves.h"
#include "dbImpAssocPersSubentManager.h"
#include "engineArrays.h"
#include "namingKel.h"

#include <optional>

using Manager = VxDbAssocPersSubentManager;
namespace Solids = PersSubentNaming::SolidReevaluate;
namespace Surfaces = PersSubentNaming::SurfaceReevaluate;

namespace {

using Engine = PersSubentNaming::PersSubentManager;

// Passes plain arguments through unchanged. The overload for arrays is more specialized, so the
// compiler prefers it for every VxArray.
template<class T>
const T& forEngine(const T& value)
{
  return value;
}
template<class T>
auto forEngine(const VxArray<T>& array)
{
  // The engine knows nothing of VxArray and takes standard vectors.
  return toVector(array);
}

// Some operations change data of the engine, which must be recorded for undo. Others only put names on the body.
enum class Undo { Unneeded, Recorded };

// Calls a function of the engine that names the result of an operation. Does nothing without a step or a subject, or
// while naming is switched off.
template<class... Params, class... Args>
void nameAfter(VxDbImpAssocPersSubentManager& manager, Undo undo, UInt32 stepId, const void* subject,
               void (*operation)(Engine*, uint32_t, Params...), const Args&... args)
{
  // The subject is only tested for null and is not passed on, so callers name it again among the
  // arguments.
  if (stepId == 0 || !subject || manager.status() == Manager::kOff)
    return;
  // The optional starts recording only on request, yet keeps the transaction alive until the
  // operation has returned. A transaction declared inside the if would end before the engine
  // changes anything.
  std::optional<VxDbAssocPersSubentManagerUndoTransaction> transaction;
  if (undo == Undo::Recorded)
    transaction.emplace(manager);
  // Vectors made by forEngine are temporaries that live until this call ends.
  operation(&manager.engine(), stepId, forEngine(args)...);
}

}   // namespace

// --- solids

void Manager::reevaluatePrimitive(UInt32 stepId, bool addToNamed, BODY* body)
{
  nameAfter(*imp(), Undo::Unneeded, stepId, body, Solids::reevaluatePrimitive, addToNamed, body);
}

void Manager::preReevaluateBlend(UInt32 stepId, VxDbKel::BlendAnnotations* annotations)
{
  // There is no body at this point, so the annotations serve as the subject, and null annotations
  // skip the call.
  nameAfter(*imp(), Undo::Recorded, stepId, annotations, Solids::preReevaluateBlend, annotations);
}

void Manager::reevaluateBlend(UInt32 stepId, VxDbKel::BlendAnnotations* annotations)
{
  nameAfter(*imp(), Undo::Recorded, stepId, annotations, Solids::reevaluateBlend, annotations);
}

void Manager::reevaluateTweak(UInt32 stepId, BODY* body)
{
  nameAfter(*imp(), Undo::Unneeded, stepId, body, Solids::reevaluateTweak, body);
}

void Manager::reevaluateExtrude(UInt32 stepId, BODY* body, bool flag, FACE* const* caps,
                                const VxArray<EDGE*>& profileEdges, const VxArray<UInt32>& profileEdgeIds)
{
  nameAfter(*imp(), Undo::Unneeded, stepId, body, Solids::reevaluateExtrude, body, flag, caps, profileEdges,
            profileEdgeIds);
}

void Manager::reevaluateRevolve(UInt32 stepId, BODY* body, bool flag, bool kFullTurn, const VxGeVector3d& axis,
                                FACE* const* caps, const VxArray<EDGE*>& profileEdges,
                                const VxArray<UInt32>& profileEdgeIds)
{
  // The engine takes the axis as three plain numbers: the z axis becomes 0, 0, 1. The array is
  // local and valid only during the call.
  const double direction[] = {axis.x, axis.y, axis.z};
  nameAfter(*imp(), Undo::Unneeded, stepId, body, Solids::reevaluateRevolve, body, flag, kFullTurn, direction, caps,
            profileEdges, profileEdgeIds);
}

void Manager::reevaluateSweep(UInt32 stepId, BODY* body, bool flag, bool otherFlag, FACE* const* caps,
                              const VxArray<EDGE*>& profileEdges, const VxArray<bool>& reversed,
                              const VxArray<UInt32>& profileEdgeIds, const VxArray<VxArray<UInt32>>& idLists,
                              const BODY* other)
{
  nameAfter(*imp(), Undo::Unneeded, stepId, body, Solids::reevaluateSweep, body, flag, otherFlag, caps, profileEdges,
            reversed, profileEdgeIds, idLists, other);
}

void Manager::reevaluateLoft(UInt32 stepId, BODY* body, bool flag, bool closed, bool ruled, FACE* const* caps,
                             const VxArray<VxArray<EDGE*>>& profileEdges, const VxArray<VxArray<bool>>& reversed,
                             const VxArray<VxArray<UInt32>>& profileEdgeIds)
{
  // Unlike extrusion, revolution and sweep, a loft is recorded for undo.
  nameAfter(*imp(), Undo::Recorded, stepId, body, Solids::reevaluateLoft, body, flag, closed, ruled, caps, profileEdges,
            reversed, profileEdgeIds);
}

void Manager::convertToPrimitive(BODY* body, UInt32 stepId)
{
  // Stricter than nameAfter, because the manager must be in full operation and not merely switched
  // on. The step is not tested, so 0 is passed to the engine as it is.
  if (!body || status() != kFull)
    return;
  const VxDbAssocPersSubentManagerUndoTransaction transaction(*imp());
  PersSubentNaming::SolidPersSubentManager::convertToPrimitive(&imp()->engine(), body, stepId);
}

// --- surfaces

void Manager::reevaluateNetworkSurface(UInt32 stepId, BODY* body, COEDGE* firstBorder)
{
  nameAfter(*imp(), Undo::Unneeded, stepId, body, Surfaces::reevaluateNetwork, body, firstBorder);
}

void Manager::reevaluateSurfaceTrim(UInt32 stepId, BODY* body, const VxArray<EDGE*>& cutEdges,
                                    const VxArray<VxArray<FACE*>>& faces)
{
  nameAfter(*imp(), Undo::Recorded, stepId, body, Surfaces::reevaluateTrim, body, cutEdges, faces);
}

void Manager::reevaluateSurfaceFilletChamfer(UInt32 stepId, BODY* body, const VxArray<BODY*>& inputs,
                                             const VxArray<bool>& trimmed)
{
  nameAfter(*imp(), Undo::Recorded, stepId, body, Surfaces::reevaluateFilletChamfer, body, inputs, trimmed);
}

void Manager::reevaluateSurfaceExtend(UInt32 stepId, BODY* body, const VxArray<EdgeStartMidEnd>& edgesBefore)
{
  // The engine has its own structure for an edge, with plain coordinates, so start, middle and end
  // are copied number by number in the same order.
  std::vector<PersSubentNaming::EdgeStartMidEndPublic> edges;
  for (const EdgeStartMidEnd& edge : edgesBefore)
    edges.push_back({{edge.start.x, edge.start.y, edge.start.z},
                     {edge.mid.x, edge.mid.y, edge.mid.z},
                     {edge.end.x, edge.end.y, edge.end.z}});
  nameAfter(*imp(), Undo::Recorded, stepId, body, Surfaces::reevaluateExtend, body, edges);
}

void Manager::reevaluateOffset(UInt32 stepId, const VxArray<BODY*>& bodies,
                               PersSubentNaming::AnnotationData* annotations)
{
  // There is no single body here, so the first one stands for all in the null test. An empty list
  // gives a null subject and nothing is done.
  const BODY* const first = bodies.isEmpty() ? nullptr : bodies.first();
  nameAfter(*imp(), Undo::Recorded, stepId, first, Surfaces::reevaluateOffset, bodies, annotations);
}

void Manager::reevaluateSurfaceFromEdges(UInt32 stepId, BODY* body, const VxArray<ENTITY*>& edges)
{
  nameAfter(*imp(), Undo::Recorded, stepId, body, Surfaces::reevaluateFromEdges, body, edges);
}

// --- mirroring

namespace {

// Answers the engine's question whether a step is to be mirrored. The ids are copied into a set,
// which makes each lookup fast and drops duplicates.
class IsAmong : public PersSubentNaming::IsMirroredCallback
{
public:
  explicit IsAmong(const VxArray<UInt32>& ids) : m_ids(ids.begin(), ids.end()) {}
  bool isMirrored(uint32_t id) override { return m_ids.count(id); }

private:
  std::set<uint32_t> m_ids;
};

}   // namespace

void Manager::mirrorStepIds(const VxArray<UInt32>& stepIds, bool ofSolids)
{
  if (status() == kOff)
    return;
  // The engine receives pointers to these two local objects, so they must outlive the call. The
  // filter selects by the set of solid ids, according to ofSolids.
  IsAmong mirrored(stepIds);
  SolidIdFilter filter(imp()->solidIds(), ofSolids);
  const VxDbAssocPersSubentManagerUndoTransaction transaction(*imp());
  imp()->engine().mirrorStepIds(&mirrored, &filter);
}

void Manager::noteUnmirroredProfile(UInt32 stepId)
{
  // Asking first avoids a transaction, which would make the manager writable and start undo
  // recording although nothing changes.
  if (!imp()->engine().countsProfileAsMirrored(stepId))
    return;
  const VxDbAssocPersSubentManagerUndoTransaction transaction(*imp());
  imp()->engine().noteUnmirroredProfile(stepId);
}

bool Manager::generateProfileEdgeIdForMirroredArc(const VxGeMatrix3d& matrix, const VxDbEntity* entity,
                                                  VxArray<UInt32>& ids)
{
  // A matrix that mirrors has a negative determinant: scaling by -1, 1, 1 gives -1, while a
  // rotation gives 1 and is turned away here. When false is returned, the caller's ids are
  // untouched.
  if (matrix.det() > 0 || !VxDbArc::cast(entity))
    return false;
  ids.removeAll();
  ids.append(PersSubentNaming::kProfileIdOfMirroredArc);
  return true;
}

// --- finding

void Manager::getEntitiesFromPersSubentId(UInt32 id, const BODY* body, VxDbEntity* owner, VxArray<ENTITY*>& entities)
{
  entities.removeAll();
  if (!body || status() == kOff)
    return;
  // Callers see the body as constant, but the calls below work through a pointer that is not.
  BODY* named = const_cast<BODY*>(body);
  ENTITY* none = nullptr;
  // With an owner, the names are first ensured on the body, and a failure leaves the result empty.
  // Without one, the names already on the body have to do.
  if (owner && imp()->insureEntityIsNamed(owner, named, none, VxDbImpAssocPersSubentManager::NamesOnly))
    return;
  std::vector<ENTITY*> found;
  PersSubentNaming::SolidPersSubentManager::getEntitiesFromPersSubentId(&imp()->engine(), id, named, nullptr, found);
  append(entities, found);
}

void Manager::getProfileEdgesFromProfileBody(const BODY* profile, VxArray<EDGE*>& edges, VxArray<bool>& reversed) const
{
  // Both lists stay as they were without a profile, whereas getEntitiesFromPersSubentId empties
  // its list first.
  if (!profile)
    return;
  std::vector<EDGE*> foundEdges;
  std::vector<bool> foundReversed;
  // Reads the edges from the profile alone. No data of this manager is used, so its status is not
  // asked.
  PersSubentNaming::KELInterface::getProfileEdgesFromProfileBody(profile, foundEdges, foundReversed);
  edges.removeAll();
  append(edges, foundEdges);
  reversed.removeAll();
  append(reversed, foundReversed);
}
