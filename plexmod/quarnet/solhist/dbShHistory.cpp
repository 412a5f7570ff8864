#include "dbShHistory.h"

#include "dbImpShHistory.h"
#include "hostHelpers.h"
#include "nodes/dbShBox.h"
#include "nodes/dbShCylinder.h"
#include "nodes/dbShPyramid.h"
#include "nodes/dbShSphere.h"
#include "nodes/dbShSubentDisplay.h"
#include "nodes/dbShTorus.h"
#include "nodes/dbShWedge.h"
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

// What the implementation hands out becomes the caller's.
template<class Make>
ErrorStatus handOut(BODY*& body, const Make& make)
{
  KelOwner<BODY> made;
  const ErrorStatus status = make(made);
  body = made.release();
  return status;
}

template<class Shape, class SetSizes>
ErrorStatus createShape(VxDbImpShHistory& history, BODY*& body, const SetSizes& setSizes)
{
  auto shape = std::make_unique<Shape>();
  setSizes(*shape);
  return handOut(body, [&](KelOwner<BODY>& made) { return history.addPrimitiveNode(std::move(shape), made); });
}

}   // namespace

ErrorStatus VxDbShHistory::getGraph(VxDbObjectId& id) const
{
  id = imp()->graphId();
  return Velt::Ok;
}

bool VxDbShHistory::showEntityLevelGrips() const
{
  VxDbShHistoryNode* node = nullptr;
  if (imp()->getNodeAtSubentPath(VxDbSubentId(VxDb::kClassSubentType, 0, VxDbShHistoryNode::desc()), VxDb::kForRead,
                                 node))
    return false;
  if (!node->objectId().isNull())
    node->close();
  return true;
}

VxDbEvalNodeId VxDbShHistory::getFirstSourceId() const
{
  const NodeIds sources = imp()->sourceIds();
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

ErrorStatus VxDbShHistory::createBox(double length, double width, double height, BODY*& body)
{
  return createShape<VxDbShBox>(*imp(), body, [=](VxDbShBox& box) {
    box.setLength(length);
    box.setWidth(width);
    box.setHeight(height);
  });
}

ErrorStatus VxDbShHistory::createWedge(double length, double width, double height, BODY*& body)
{
  return createShape<VxDbShWedge>(*imp(), body, [=](VxDbShWedge& wedge) {
    wedge.setXLength(length);
    wedge.setYLength(width);
    wedge.setZLength(height);
  });
}

// A top like the base makes a cylinder.
ErrorStatus VxDbShHistory::createFrustum(double height, double xRadius, double yRadius, double topXRadius, BODY*& body)
{
  constexpr double same = 1e-6;
  if (std::abs(topXRadius - xRadius) >= same)
    return createCone(height, xRadius, yRadius, topXRadius, body);
  return createShape<VxDbShCylinder>(*imp(), body, [=](VxDbShCylinder& cylinder) {
    cylinder.setHeight(height);
    cylinder.setXRadius(xRadius);
    cylinder.setYRadius(yRadius);
  });
}

ErrorStatus VxDbShHistory::createCone(double height, double xRadius, double yRadius, double topXRadius, BODY*& body)
{
  return createShape<VxDbShCone>(*imp(), body, [=](VxDbShCone& cone) {
    cone.setHeight(height);
    cone.setXRadius(xRadius);
    cone.setYRadius(yRadius);
    cone.setTopXRadius(topXRadius);
  });
}

ErrorStatus VxDbShHistory::createSphere(double radius, BODY*& body)
{
  return createShape<VxDbShSphere>(*imp(), body, [=](VxDbShSphere& sphere) { sphere.setRadius(radius); });
}

ErrorStatus VxDbShHistory::createTorus(double majorRadius, double minorRadius, BODY*& body)
{
  return createShape<VxDbShTorus>(*imp(), body, [=](VxDbShTorus& torus) {
    torus.setMajorRadius(majorRadius);
    torus.setMinorRadius(minorRadius);
  });
}

ErrorStatus VxDbShHistory::createPyramid(double height, int sides, double radius, double topRadius, BODY*& body)
{
  return createShape<VxDbShPyramid>(*imp(), body, [=](VxDbShPyramid& pyramid) {
    pyramid.setHeight(height);
    pyramid.setSides(sides);
    pyramid.setRadius(radius);
    pyramid.setTopRadius(topRadius);
  });
}

ErrorStatus VxDbShHistory::booleanOper(const BODY* own, const BODY* others, VxDb::BoolOperType operation,
                                       VxDbShHistory& other, BODY*& body)
{
  return handOut(body,
                 [&](KelOwner<BODY>& made) { return imp()->booleanOper(own, others, operation, *other.imp(), made); });
}

ErrorStatus VxDbShHistory::filletEdges(const BODY* own, BODY* holder, const VxArray<EDGE*>& edges,
                                       const VxArray<double>& radii, const VxArray<double>& startSetbacks,
                                       const VxArray<double>& endSetbacks, BODY*& body, VxDbObjectId& fillet)
{
  return handOut(body, [&](KelOwner<BODY>& made) {
    return imp()->filletEdges(own, holder, edges, radii, startSetbacks, endSetbacks, made, fillet);
  });
}

ErrorStatus VxDbShHistory::chamferEdges(const BODY* own, BODY* holder, const VxArray<EDGE*>& edges, FACE* baseFace,
                                        double baseDistance, double otherDistance, BODY*& body, VxDbObjectId& chamfer)
{
  return handOut(body, [&](KelOwner<BODY>& made) {
    return imp()->chamferEdges(own, holder, edges, baseFace, baseDistance, otherDistance, made, chamfer);
  });
}

namespace {

struct NewLook
{
  std::unique_ptr<VxDbShHistoryNode> step;
  ErrorStatus status;
};

NewLook lookOf(const VxCmColor& color, VxDbDatabase*)
{
  auto step = std::make_unique<VxDbShSubentColor>();
  step->setColorValue(color);
  return {std::move(step), Velt::Ok};
}

NewLook lookOf(const VxDbObjectId& material, VxDbDatabase*)
{
  auto step = std::make_unique<VxDbShSubentMaterial>();
  const ErrorStatus status = material.isNull() ? Velt::Ok : step->setMaterial(material);
  return {std::move(step), status};
}

NewLook lookOf(const VxGiMapper& mapper, VxDbDatabase* drawing)
{
  auto step = std::make_unique<VxDbShSubentMaterial>();
  const ErrorStatus status = step->imp()->setMapper(mapper, drawing);
  return {std::move(step), status};
}

// To a part of the solid's body, or of a step by its id.
template<class Value, class... Part>
ErrorStatus giveLook(VxDbImpShHistory& history, const Value& value, BODY*& body, const Part&... part)
{
  NewLook look = lookOf(value, databaseAtHand(&history));
  return look.status ? look.status : handOut(body, [&](KelOwner<BODY>& made) {
    return history.setSubentDisplay(std::move(look.step), part..., made);
  });
}

}   // namespace

ErrorStatus VxDbShHistory::setSubentColor(BODY* own, ENTITY* part, const VxCmColor& color, BODY*& body)
{
  return giveLook(*imp(), color, body, own, part);
}
ErrorStatus VxDbShHistory::setSubentColor(const VxDbSubentId& id, const VxCmColor& color, BODY*& body)
{
  return giveLook(*imp(), color, body, id);
}
ErrorStatus VxDbShHistory::setSubentMaterial(BODY* own, ENTITY* part, const VxDbObjectId& material, BODY*& body)
{
  return giveLook(*imp(), material, body, own, part);
}
ErrorStatus VxDbShHistory::setSubentMaterial(const VxDbSubentId& id, const VxDbObjectId& material, BODY*& body)
{
  return giveLook(*imp(), material, body, id);
}
ErrorStatus VxDbShHistory::setSubentMaterialMapper(BODY* own, ENTITY* part, const VxGiMapper& mapper, BODY*& body)
{
  return giveLook(*imp(), mapper, body, own, part);
}
ErrorStatus VxDbShHistory::setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper, BODY*& body)
{
  return giveLook(*imp(), mapper, body, id);
}

QUARNET_FORWARD(ErrorStatus VxDbShHistory::tidyLooks(BODY* own), tidyLooks(own))
QUARNET_FORWARD(ErrorStatus VxDbShHistory::setColor(const VxCmColor& color, bool ofParts), setColor(color, ofParts))
QUARNET_FORWARD(ErrorStatus VxDbShHistory::setMaterial(const VxDbObjectId& material, bool ofParts),
                setMaterial(material, ofParts))

namespace {

template<class Draw>
void drawPrimitives(const VxDbImpShHistory& history, const VxArray<Int64>* places, const Draw& draw)
{
  if (history.nodeIds().length() < 2)
    return;
  history.buildMissingBodies();
  history.visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int place) {
    if (VxDbShPrimitive* const primitive = VxDbShPrimitive::cast(&node);
        primitive && (!places || places->contains(place)))
      draw(*primitive, place);
    return false;
  });
}

}   // namespace

void VxDbShHistory::draw(VxGiWorldDraw& draw, const VxArray<Int64>* places) const
{
  drawPrimitives(*imp(), places, [&](VxDbShPrimitive& primitive, int place) { primitive.worldDraw(&draw, place); });
}

void VxDbShHistory::draw(VxGiViewportDraw& draw, const VxArray<Int64>* places) const
{
  drawPrimitives(*imp(), places, [&](VxDbShPrimitive& primitive, int place) { primitive.viewportDraw(&draw, place); });
}

// --- steps by their places

ErrorStatus VxDbShHistory::convertToBrepAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths, BODY*& body)
{
  if (paths.isEmpty())
    return Velt::Ok;
  return handOut(body, [&](KelOwner<BODY>& made) { return imp()->convertToBrep(paths, made); });
}

void VxDbShHistory::getNodeReplacement(VxDbEvalNodeId& replaced, VxDbEvalNodeId& replacing) const
{
  replaced = imp()->replacedNode();
  replacing = imp()->replacingNode();
}

ErrorStatus VxDbShHistory::deleteSubentPaths(const VxArray<Int64>& places, BODY*& body)
{
  return handOut(body, [&](KelOwner<BODY>& made) { return imp()->deleteSteps(places, made); });
}

ErrorStatus VxDbShHistory::transformSubentPathsBy(const VxArray<Int64>& places, const VxGeMatrix3d& matrix, BODY*& body)
{
  return handOut(body, [&](KelOwner<BODY>& made) { return imp()->moveSteps(places, matrix, made); });
}

ErrorStatus VxDbShHistory::tweakLeafNode(const VxArray<VxDbFullSubentPath>& paths, const PartMove& move, BODY*& body)
{
  return handOut(body, [&](KelOwner<BODY>& made) { return imp()->moveParts(paths, move, made); });
}

ErrorStatus VxDbShHistory::deleteAtLeafNode(const VxArray<VxDbFullSubentPath>& paths, BODY*& body)
{
  return handOut(body, [&](KelOwner<BODY>& made) { return imp()->removeParts(paths, made); });
}

QUARNET_FORWARD(bool VxDbShHistory::isSingleBrepWithDisplayNodes() const, isOneBodyWithLooks())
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
  return id.type() == VxDb::kClassSubentType ? imp()->getGsMarkersOnSolid(id.index(), ofSolid, markers)
                                             : Velt::WrongSubentType;
}

namespace {

template<class Ask>
ErrorStatus askStep(const VxDbImpShHistory& history, Int64 place, const Ask& ask)
{
  if (!history.nodeIdAt(place))
    return Velt::InvalidInput;
  history.buildMissingBodies();
  const VxDbSubentId id(VxDb::kClassSubentType, place, VxDbShHistoryNode::desc());
  const OpenedPart<VxDbShHistoryNode> node(
    [&](VxDbShHistoryNode*& opened) { return history.getNodeAtSubentPath(id, VxDb::kForRead, opened); });
  return node ? ask(*node) : node.status();
}

}   // namespace

ErrorStatus VxDbShHistory::getSubentClassId(Int64 place, GUID* id) const
{
  return askStep(*imp(), place, [id](const VxDbShHistoryNode& node) { return node.subGetClassID(id); });
}

ErrorStatus VxDbShHistory::getSubentPathGeomExtents(Int64 place, VxDbExtents& extents) const
{
  return askStep(*imp(), place, [&](const VxDbShHistoryNode& node) { return node.getSubentPathGeomExtents(extents); });
}

void VxDbShHistory::getAllPrimitiveIndices(VxArray<Int64>& indices) const
{
  imp()->visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int place) {
    if (VxDbShPrimitive::cast(&node))
      indices.append(place);
    return false;
  });
}

int VxDbShHistory::primitiveIndexAtStepId(UInt32 stepId) const
{
  int found = 0;
  imp()->visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int place) {
    found = node.stepId() == stepId ? place : 0;
    return found != 0;
  });
  return found;
}

void VxDbShHistory::collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>& persistentIds) const
{
  imp()->visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
    node.collectPersSubentNamingData(stepIds, persistentIds);
    return false;
  });
}

void VxDbShHistory::clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner)
{
  imp()->visitNodes(VxDb::kForWrite, [&](VxDbShHistoryNode& node, int) {
    node.imp()->clonePersSubentNamingData(cloner);
    return false;
  });
}

bool VxDbShHistory::isComplexIndex(const VxDbSubentId& id)
{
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
  id = PrimitiveIndex::with(id, primitive);
}

// --- the history of a solid

OpenedHistory::OpenedHistory(const VxDbOwnedObjectHolder& link, VxDb::OpenMode mode, bool openErased)
{
  VxDbObject* object = nullptr;
  if (link.isNull())
    return;
  if (link.id().isNull())
    object = VxDbObject::cast(link.object());
  else if ((m_status = vxdbOpenObject(object, link.id(), VxDbShHistory::desc(), mode, openErased)))
    return;
  m_history = VxDbShHistory::cast(object);
  m_status = m_history ? Velt::Ok : Velt::NoObject;
  if (!m_history || m_history->isEvaluable())
    return;
  close();
  m_status = Velt::NoObject;
}

void OpenedHistory::close()
{
  if (m_history && !m_history->objectId().isNull())
    m_history->close();
  m_history = nullptr;
}
