/*
 * Passes calls on a solid's history to VxDbImpShHistory and translates between its types and those
 * of the callers. Calls that give the caller a new body go through handOut, which turns an owned
 * body into a raw pointer. Picked parts arrive as VxDbShSubents and must be resolved against this
 * history before their bodies and entities are read. Steps are addressed by their position,
 * starting at 1, and the PrimitiveIndex helpers pack that position into the ids of parts.
 * OpenedHistory opens the history that a solid links to and accepts it only if it can be
 * evaluated.
 */
#include "dbShHistory.h"

#include "dbImpShHistory.h"
#include "dbShSubentDisplayData.h"
#include "dbShSubents.h"
#include "hostHelpers.h"
#include "kelTopo.h"
#include "naming/dbAssocPersSubentManager.h"
#include "nodes/dbShBrep.h"
#include "primitiveIndex.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShHistory, VxDbImpShHistory)

QUARNET_FORWARD(bool VxDbShHistory::recordHistory() const, recordHistory())
QUARNET_FORWARD(ErrorStatus VxDbShHistory::setRecordHistory(bool record), setRecordHistory(record))
QUARNET_FORWARD(bool VxDbShHistory::showHistory() const, showHistory())
QUARNET_FORWARD(ErrorStatus VxDbShHistory::setShowHistory(bool show), setShowHistory(show))
QUARNET_FORWARD(ErrorStatus VxDbShHistory::postInDatabase(VxDbObjectId& id, VxDbDatabase* database),
                postInDatabase(id, database))
QUARNET_FORWARD(int VxDbShHistory::numNodes() const, nodeIds().length())
QUARNET_FORWARD(bool VxDbShHistory::isEvaluable() const, isEvaluable())
QUARNET_FORWARD(ErrorStatus VxDbShHistory::openGraph(VxDb::OpenMode mode, VxDbEvalGraph*& graph, bool openErased) const,
                openGraph(mode, graph, openErased))
QUARNET_FORWARD(VxDbEvalNodeId VxDbShHistory::getSinkId() const, sinkId())
QUARNET_FORWARD(ErrorStatus VxDbShHistory::purgeGraph(), purgeGraph())
QUARNET_FORWARD(ErrorStatus VxDbShHistory::reevaluateAllPrimitiveNodes(bool onlyWithoutBody),
                reevaluateAllPrimitiveNodes(onlyWithoutBody))
QUARNET_FORWARD(ErrorStatus VxDbShHistory::transformBy(const VxGeMatrix3d& matrix), transformBy(matrix))
QUARNET_FORWARD(ErrorStatus VxDbShHistory::createBrep(const VxCmColor& color, const VxDbObjectId& material,
                                                      const BODY* body),
                createBrep(color, material, body))
QUARNET_FORWARD(ErrorStatus VxDbShHistory::getNodeAtSubentPath(const VxDbSubentId& id, VxDb::OpenMode mode,
                                                               VxDbShHistoryNode*& node) const,
                getNodeAtSubentPath(id, mode, node))
QUARNET_FORWARD(VxDbSubentId VxDbShHistory::subentIdOfEntity(const ENTITY* part) const, subentIdOfEntity(part))
QUARNET_FORWARD(bool VxDbShHistory::insureSinglePrimitiveIsNamed(), insureSinglePrimitiveIsNamed())
QUARNET_FORWARD(ENTITY* VxDbShHistory::internalSubentPtr(const VxDbSubentId& id) const, internalSubentPtr(id))
QUARNET_FORWARD(VxDbEntity* VxDbShHistory::subentPtr(const VxDbFullSubentPath& path) const, subentPtr(path.subentId()))

namespace {

// Hands the new body over to the caller. If there is none, the caller's pointer stays as it is, except on NoFinalBody,
// which sets it to null.
template<class Make>
ErrorStatus handOut(BODY*& body, const Make& make)
{
  KelOwner<BODY> made;
  const ErrorStatus status = vxStatusOf([&] { return make(made); });
  // A body is handed over even when the status is a failure, so callers have to look at both. The
  // former pointer is overwritten but its body is not deleted, which remains the caller's task.
  if (made || status == Velt::NoFinalBody)
    body = made.release();
  return status;
}

}   // namespace

ErrorStatus VxDbShHistory::getGraph(VxDbObjectId& id) const
{
  // The status says nothing about the id, so a caller has to test the id itself.
  id = imp()->graphId();
  return Velt::Ok;
}

bool VxDbShHistory::showEntityLevelGrips() const
{
  // No particular step is named here, so this succeeds if the history has an only source that is a
  // primitive. That is the step whose grips getGripPoints offers for the whole solid.
  return bool(OpenedStep(*imp(), idOfStep(), VxDb::kForRead));
}

VxDbEvalNodeId VxDbShHistory::getFirstSourceId() const
{
  const NodeIds sources = imp()->sourceIds();
  // The first of possibly several sources, or 0 if there is none.
  return sources.isEmpty() ? 0 : sources[0];
}

// --- the body

ErrorStatus VxDbShHistory::reevaluate(BODY*& body, bool checkEvaluable, VxDbShEvaluateCallback* callback)
{
  return handOut(body, [&](KelOwner<BODY>& made) { return imp()->reevaluate(made, checkEvaluable, callback); });
}

ErrorStatus VxDbShHistory::reevaluateUsers(BODY*& body)
{
  return handOut(body, [&](KelOwner<BODY>& made) { return imp()->reevaluateUsers(made); });
}

ErrorStatus VxDbShHistory::booleanOper(const BODY* own, const BODY* others, VxDb::BoolOperType operation,
                                       VxDbShHistory& other, BODY*& body)
{
  // On success the steps of the other history are part of this graph, and the other history has no
  // last step any more.
  return handOut(body,
                 [&](KelOwner<BODY>& made) { return imp()->booleanOper(own, others, operation, *other.imp(), made); });
}

ErrorStatus VxDbShHistory::resolveSubents(VxDbShSubents& selection) const
{
  // The selection has to know the history before it resolves, as resolve takes no argument that
  // could tell it.
  selection.setHistory(this);
  return selection.resolve();
}

ErrorStatus VxDbShHistory::filletEdges(VxDbShSubents& edges, const VxArray<double>& radii,
                                       const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks,
                                       BODY*& body, VxDbObjectId& fillet)
{
  // Must come first, since the bodies and edges passed on below are read from the resolved
  // selection.
  if (const ErrorStatus status = resolveSubents(edges))
    return status;
  return handOut(body, [&](KelOwner<BODY>& made) {
    // Two bodies are passed: that of the solid, on which the new step works, and the one in which
    // the edges were picked and are named.
    return imp()->filletEdges(edges.solidBody(), edges.body(), edges.edges(), radii, startSetbacks, endSetbacks, made,
                              fillet);
  });
}

ErrorStatus VxDbShHistory::chamferEdges(VxDbShSubents& edges, VxDbShSubents& baseFace, double baseDistance,
                                        double otherDistance, BODY*& body, VxDbObjectId& chamfer)
{
  if (const ErrorStatus status = resolveSubents(edges))
    return status;
  if (const ErrorStatus status = resolveSubents(baseFace))
    return status;
  // The face counts only if it was picked in the same body as the edges, because both are named on
  // that one body. Otherwise the chamfer is tried with a null face.
  ENTITY* const face = baseFace.body() == edges.body() ? baseFace.entityAt(0) : nullptr;
  return handOut(body, [&](KelOwner<BODY>& made) {
    // The selection may hold another kind of part than a face, so the kind is tested before the
    // cast.
    return imp()->chamferEdges(edges.solidBody(), edges.body(), edges.edges(),
                               VxModeler::Query::isEntityFace(face) ? static_cast<FACE*>(face) : nullptr, baseDistance,
                               otherDistance, made, chamfer);
  });
}

// --- colours and materials

ErrorStatus VxDbShHistory::setSubentDisplay(VxDbShSubents& part, const VxDbShSubentDisplayData& data, BODY*& body)
{
  // Tested before resolving, because the calls below read the first part of the selection.
  if (part.count() == 0)
    return Velt::InvalidInput;
  if (const ErrorStatus status = resolveSubents(part))
    return status;
  // The display node is made before the history is touched, so data that cannot be turned into a
  // node changes no step.
  std::unique_ptr<VxDbShHistoryNode> look;
  if (const ErrorStatus status = data.createDisplayNode(ownOrWorkingDatabase(imp()), look))
    return status;
  return handOut(body, [&](KelOwner<BODY>& made) {
    // A part with a primitive index is passed on by its id and belongs to a step. Without one it
    // is a part of the resolved body, and the entity itself is passed.
    return part.hasPrimitiveIndex() ? imp()->setSubentDisplay(std::move(look), part.idAt(0), made)
                                    : imp()->setSubentDisplay(std::move(look), part.body(), part.entityAt(0), made);
  });
}

ErrorStatus VxDbShHistory::getSubentDisplay(VxDbShSubents& part, VxDbShSubentDisplayData& data, bool alsoErased) const
{
  // Only parts of steps are answered here. A part picked on the solid has no step to start from.
  if (!part.hasPrimitiveIndex())
    return Velt::NotApplicable;
  if (const ErrorStatus status = resolveSubents(part))
    return status;
  // Looks up the part as the step made it, before the later steps worked on it.
  ENTITY* const ofStep = internalSubentPtr(part.idAt(0));
  if (!ofStep)
    return Velt::NoObject;
  VxArray<ENTITY*> left;
  // Later steps can cut the part into several pieces or remove it, so this may find none, one or
  // many in the solid.
  VxDbAssocPersSubentManager::findEntitiesInOtherBody(ofStep, part.solidBody(), left);
  const VxDbEvalNodeId step = imp()->nodeIdFromPrimitiveIndex(PrimitiveIndex::of(part.idAt(0)));
  // If nothing of the part is left in the solid, an explicit body can still be asked through its
  // own part.
  if (left.isEmpty() && imp()->openNode<VxDbShBrep>(step, VxDb::kForRead))
    left.append(ofStep);
  // The first piece from which the display data can be read decides, and the others are not looked
  // at.
  for (const ENTITY* const one : left)
    if (!data.readFromEntity(one, ownOrWorkingDatabase(imp()), alsoErased))
      return Velt::Ok;
  // NoMapper means that no piece was found to ask, NotApplicable that there were pieces but none
  // of them gave any data.
  return left.isEmpty() ? Velt::NoMapper : Velt::NotApplicable;
}

ErrorStatus VxDbShHistory::cleanupSubentDisplayHistory(const BODY* ofSolid)
{
  // Declared out here because it has to live until the display nodes were compared with it. It
  // stays empty if the caller supplies the body of the solid.
  KelOwner<BODY> made;
  if (!ofSolid)
    if (const ErrorStatus status = imp()->reevaluate(made, true, nullptr))
      return status;
  return imp()->removeHiddenDisplayNodes(ofSolid ? ofSolid : made.get());
}

QUARNET_FORWARD(ErrorStatus VxDbShHistory::replaceDisplayNodesAfterBreps(), moveDisplayNodesIntoBreps())
QUARNET_FORWARD(bool VxDbShHistory::hasMaterialMapper() const, hasMaterialMapper())
QUARNET_FORWARD(ErrorStatus VxDbShHistory::addDravineMappers(BODY* ofSolid), addStepsForMappers(ofSolid))
QUARNET_FORWARD(ErrorStatus VxDbShHistory::setColor(const VxCmColor& color, const VxCmColor* former),
                setColor(color, former))
QUARNET_FORWARD(ErrorStatus VxDbShHistory::setMaterial(const VxDbObjectId& material, const VxDbObjectId* former),
                setMaterial(material, former))

namespace {

// Passes the primitives with the given indices to `draw`, or all of them if indices is null. Steps
// that are no primitives are skipped but still counted, so the index passed on is the one that
// markers and ids use.
template<class Draw>
void drawPrimitives(const VxDbImpShHistory& history, const VxArray<Int64>* indices, const Draw& draw)
{
  // A single step has the shape of the solid itself, so there is nothing to show in addition.
  if (history.nodeIds().length() < 2)
    return;
  // The bodies are completed before the walk, which opens the steps only for read.
  history.buildMissingBodies();
  history.visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int index) {
    if (VxDbShPrimitive* const primitive = VxDbShPrimitive::cast(&node);
        primitive && (!indices || indices->contains(index)))
      draw(*primitive, index);
    return false;
  });
}

}   // namespace

bool VxDbShHistory::worldDraw(VxGiWorldDraw* draw, const VxArray<Int64>* indices) const
{
  drawPrimitives(*imp(), indices, [=](VxDbShPrimitive& primitive, int index) { primitive.worldDraw(draw, index); });
  return true;
}

void VxDbShHistory::viewportDraw(VxGiViewportDraw* draw, const VxArray<Int64>* indices) const
{
  drawPrimitives(*imp(), indices, [=](VxDbShPrimitive& primitive, int index) { primitive.viewportDraw(draw, index); });
}

void VxDbImpShHistory::viewportDraw(VxGiViewportDraw* draw)
{
  // Goes back to the public method of the object that owns this one. Null stands for no selection,
  // so the primitives are not filtered by index.
  static_cast<VxDbShHistory*>(self())->viewportDraw(draw, nullptr);
}

// --- steps by their index

ErrorStatus VxDbShHistory::convertToBrepAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths, BODY*& body)
{
  // Without paths there is no evaluation either, and the caller's pointer stays as it is.
  if (paths.isEmpty())
    return Velt::Ok;
  return handOut(body, [&](KelOwner<BODY>& made) { return imp()->convertToBrep(paths, made); });
}

void VxDbShHistory::getNodeReplacement(VxDbEvalNodeId& replaced, VxDbEvalNodeId& replacing) const
{
  // The pair describes one conversion. After a call that converted two steps, it names the second,
  // since each conversion overwrites the pair.
  replaced = imp()->replacedNode();
  replacing = imp()->replacingNode();
}

ErrorStatus VxDbShHistory::deleteSubentPaths(const VxArray<Int64>& indices, BODY*& body)
{
  // Fails if no source would remain, or if none of the indices has a step.
  return handOut(body, [&](KelOwner<BODY>& made) { return imp()->deleteSteps(indices, made); });
}

ErrorStatus VxDbShHistory::transformSubentPathsBy(const VxArray<Int64>& indices, const VxGeMatrix3d& matrix,
                                                  BODY*& body)
{
  // The indices need to include at least one primitive, and the solid is evaluated once after all
  // the steps have moved.
  return handOut(body, [&](KelOwner<BODY>& made) { return imp()->moveSteps(indices, matrix, made); });
}

ErrorStatus VxDbShHistory::tweakLeafNode(const VxArray<VxDbFullSubentPath>& paths, const PartMove& move, BODY*& body)
{
  // Primitives among the touched steps are replaced by explicit bodies if the move succeeds, so
  // their sizes can no longer be edited afterwards.
  return handOut(body, [&](KelOwner<BODY>& made) { return imp()->moveParts(paths, move, made); });
}

ErrorStatus VxDbShHistory::deleteAtLeafNode(const VxArray<VxDbFullSubentPath>& paths, BODY*& body)
{
  // All paths have to name parts of the same step, and only an explicit body loses parts.
  return handOut(body, [&](KelOwner<BODY>& made) { return imp()->removeParts(paths, made); });
}

QUARNET_FORWARD(bool VxDbShHistory::isSingleBrepWithDisplayNodes() const, isSingleBrepWithDisplayNodes())
QUARNET_FORWARD(ErrorStatus VxDbShHistory::getSubentPathsAtGsMarker(int type, Int64 marker, int& count,
                                                                    VxDbFullSubentPath*& paths) const,
                getSubentPathsAtGsMarker(type, marker, count, paths))
QUARNET_FORWARD(ErrorStatus VxDbShHistory::getGsMarkersAtSubentPath(const VxDbFullSubentPath& path,
                                                                    VxArray<Int64>& markers, const BODY* ofSolid) const,
                getGsMarkers(path, ofSolid, markers))

ErrorStatus VxDbShHistory::getGsMarkersFromStepId(const VxDbFullSubentPath& path, VxArray<Int64>& markers,
                                                  const BODY* ofSolid) const
{
  const VxDbSubentId& id = path.subentId();
  // Takes the position of a step, not its step id, which is looked up from it. The markers are
  // those of the solid's parts that carry this step id, even if the step is a primitive with a
  // drawing of its own.
  return id.type() == VxDb::kClassSubentType ? imp()->getGsMarkersOnSolid(id.index(), ofSolid, markers)
                                             : Velt::WrongSubentType;
}

namespace {

// Opens one step for read and passes it to `ask`, whose status is returned. If the step does not
// open, the status of the opening is returned instead.
template<class Ask>
ErrorStatus askStep(const VxDbImpShHistory& history, Int64 index, const Ask& ask)
{
  // Without this test, an index that has no step would open the only source of the history, and
  // the answer would describe the wrong step.
  if (!history.nodeIdFromPrimitiveIndex(index))
    return Velt::InvalidInput;
  history.buildMissingBodies();
  const OpenedStep node(history, idOfStep(index), VxDb::kForRead);
  return node ? ask(*node) : node.status();
}

}   // namespace

ErrorStatus VxDbShHistory::getSubentClassId(Int64 index, GUID* id) const
{
  return askStep(*imp(), index, [id](const VxDbShHistoryNode& node) { return node.subGetClassID(id); });
}

ErrorStatus VxDbShHistory::getSubentPathGeomExtents(Int64 index, VxDbExtents& extents) const
{
  return askStep(*imp(), index, [&](const VxDbShHistoryNode& node) { return node.getSubentPathGeomExtents(extents); });
}

void VxDbShHistory::getAllPrimitiveIndices(VxArray<Int64>& indices) const
{
  imp()->visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int index) {
    // The indices can have gaps. Two primitives joined by a boolean and listed as steps 1, 2 and 3
    // give 1 and 2, and a primitive listed fourth adds 4.
    if (VxDbShPrimitive::cast(&node))
      indices.append(index);
    return false;
  });
}

int VxDbShHistory::primitiveIndexAtStepId(UInt32 stepId) const
{
  int found = 0;
  imp()->visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int index) {
    // Set anew for each step, so it is 0 after a walk without a match. The walk ends at the first
    // match, which keeps the index from being overwritten.
    found = node.stepId() == stepId ? index : 0;
    return found != 0;
  });
  return found;
}

// --- grips

ErrorStatus VxDbShHistory::getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                         const VxGeVector3d& viewDir, int flags)
{
  // Index 0 stands for the solid as a whole and leads to the only source of its history.
  return getGripPointsAtSubentPath(0, grips, viewUnit, gripSize, viewDir, flags);
}

ErrorStatus VxDbShHistory::getGripPointsAtSubentPath(Int64 index, VxArray<VxDbGripData*>& grips, double viewUnit,
                                                     int gripSize, const VxGeVector3d& viewDir, int flags)
{
  // Turns the size of a grip into a length in the drawing: a view unit of 0.25 and a grip size of
  // 8 give a length of 2.
  return imp()->offerGrips(index, grips, viewUnit * gripSize, viewDir, flags & VxDbGripData::kWithDimensions);
}

ErrorStatus VxDbShHistory::moveGripPointsAt(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags,
                                            BODY*& body)
{
  // An empty list or an offset of zero length ends with Ok and without a new body, so the caller's
  // pointer is not changed then.
  return handOut(body, [&](KelOwner<BODY>& made) { return imp()->moveGripPoints(appData, offset, flags, made); });
}

ErrorStatus VxDbShHistory::moveGripPointsAtSubentPaths(const VxArray<Int64>& indices, const VxArray<void*>& appData,
                                                       const VxGeVector3d& offset, int flags, BODY*& body)
{
  // Grips of steps that are not listed are left out. Null entries are kept on purpose, so that
  // moveGripPoints can refuse them instead of their being dropped unnoticed. Grips offered for the
  // whole solid carry step 0 and pass only if 0 is listed.
  VxArray<void*> ofSteps;
  for (void* const data : appData)
    if (!data || indices.contains(static_cast<const ShPrimitiveAppData*>(data)->step))
      ofSteps.append(data);
  return moveGripPointsAt(ofSteps, offset, flags, body);
}

// The two status calls erase different records. The one for the solid passes 0 and so reaches the
// records made by getGripPoints, the other passes the index under which the grips of that step
// were offered.
QUARNET_FORWARD(ErrorStatus VxDbShHistory::getGripEntityUCS(const void* appData, VxGeVector3d& normal,
                                                            VxGePoint3d& origin, VxGeVector3d& xAxis) const,
                getGripEntityUCS(appData, normal, origin, xAxis))
QUARNET_FORWARD(void VxDbShHistory::gripStatus(VxDb::GripStat status), gripStatus(status, 0))
QUARNET_FORWARD(void VxDbShHistory::subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path),
                gripStatus(status, path.subentId().index()))

// --- names

void VxDbShHistory::collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>& persistentIds) const
{
  // The steps append to the same two lists one after the other, and returning false keeps the walk
  // going to the last one.
  imp()->visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
    node.collectPersSubentNamingData(stepIds, persistentIds);
    return false;
  });
}

void VxDbShHistory::clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner)
{
  // Opened for write, unlike in collectPersSubentNamingData, as the call on the node is not const
  // there and may change it.
  imp()->visitNodes(VxDb::kForWrite, [&](VxDbShHistoryNode& node, int) {
    node.clonePersSubentNamingData(cloner);
    return false;
  });
}

bool VxDbShHistory::isComplexIndex(const VxDbSubentId& id)
{
  // An id of a part of the solid itself carries no primitive index, which reads as 0.
  return PrimitiveIndex::of(id) != 0;
}
int VxDbShHistory::primitiveIndex(const VxDbSubentId& id)
{
  return PrimitiveIndex::of(id);
}
void VxDbShHistory::stripPrimitiveIndex(VxDbSubentId& id)
{
  id = PrimitiveIndex::without(id);
}
void VxDbShHistory::addPrimitiveIndex(VxDbSubentId& id, int primitive)
{
  // The reverse of stripPrimitiveIndex. After adding 3 to the id of a face, primitiveIndex gives
  // 3, and stripping it gives the plain id of the face again.
  id = PrimitiveIndex::with(id, primitive);
}

// --- the history of a solid

OpenedHistory::OpenedHistory(const VxDbOwnedObjectHolder& link, VxDb::OpenMode mode, bool openErased)
{
  VxDbObject* object = nullptr;
  if (link.isNull())
    return;
  // A link without an id refers to an object in memory, which is used directly. One with an id has
  // to be opened from its database.
  if (link.id().isNull())
    object = VxDbObject::cast(link.object());
  else if ((m_status = vxdbOpenObject(object, link.id(), VxDbShHistory::desc(), mode, openErased)))
    return;
  m_history = VxDbShHistory::cast(object);
  m_status = m_history ? Velt::Ok : Velt::NoObject;
  // A history that cannot be evaluated is treated as if there were none, so whoever gets one from
  // here does not need to ask again.
  if (!m_history || m_history->isEvaluable())
    return;
  close();
  // Replaces the Ok that was set above, so that the status agrees with the empty pointer that
  // close leaves behind.
  m_status = Velt::NoObject;
}

void OpenedHistory::close()
{
  // Only an object in a database was opened and needs closing. Setting the pointer to null makes a
  // second call do nothing.
  if (m_history && !m_history->objectId().isNull())
    m_history->close();
  m_history = nullptr;
}
