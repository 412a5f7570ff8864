// Adding steps. Each is tried before the history changes, so that the history stays as it is on failure.

#include "dbDatabase.h"
#include "dbHeader.h"
#include "dbImpShHistory.h"
#include "hostHelpers.h"
#include "kelTopo.h"
#include "kernel/gatewayTopology.h"
#include "nodes/booleanChain.h"
#include "nodes/dbImpShBoolean.h"
#include "nodes/dbImpShBrep.h"
#include "nodes/dbImpShChamfer.h"
#include "nodes/dbImpShFillet.h"

using Velt::ErrorStatus;

void VxDbImpShHistory::takeCurrentColorAndMaterial(VxDbShHistoryNode& node) const
{
  const VxDbHeader* const header = databaseHeaderOf(this);
  // Without a header the node keeps the colour and material that it already has.
  if (!header)
    return;
  node.setColor(header->cecolor());
  node.setNodeMaterialId(header->cmaterial());
}

ErrorStatus VxDbImpShHistory::setOnlyNode(std::unique_ptr<VxDbShHistoryNode> node)
{
  // The former steps are gone after this, so callers make the new body and test it before they
  // come here.
  if (const ErrorStatus status = purgeGraph())
    return status;
  return addNode(node, m_sink).status();
}

// Evaluates the node on its own, outside the graph, and lets it replace the former steps only if
// its body is a closed solid. The caller gets a copy of that body, so that solid and step do not
// share one.
ErrorStatus VxDbImpShHistory::addPrimitiveNode(std::unique_ptr<VxDbShHistoryNode> node, KelOwner<BODY>& body)
{
  if (const ErrorStatus status = ensureGraph())
    return status;
  takeCurrentColorAndMaterial(*node);
  VxDbImpShHistoryNode& imp = *node->imp();
  // The step id has to be there before the evaluation, which names the parts.
  imp.ensureStep(database());
  imp.evaluate(nullptr);
  KelOwner<BODY> made = copyOf<BODY>(imp.body());
  const ErrorStatus status = !made                                 ? Velt::NodeFailed
                             : !VxDbKel::isClosedSolid(made.get()) ? Velt::InvalidInput
                                                                   : setOnlyNode(std::move(node));
  // Once setOnlyNode has taken the node, it may already be destroyed. So imp is touched only while
  // node still holds it, which is the case when the body was refused.
  if (!status)
    body = std::move(made);
  else if (node)
    imp.deleteStep();
  return status;
}

ErrorStatus VxDbImpShHistory::createBrep(const VxCmColor& color, const VxDbObjectId& material, const BODY* body)
{
  if (const ErrorStatus status = ensureGraph())
    return status;
  auto node = std::make_unique<VxDbShBrep>();
  VxDbImpShBrep& imp = *node->imp();
  // The step gets its own copy, and the caller keeps the body that was passed in.
  imp.setBody(copyOf<BODY>(body));
  if (!imp.body())
    return Velt::KernelFailure;
  imp.setColor(color);
  imp.setMaterial(material);
  imp.ensureStep(database());
  imp.evaluate(nullptr);   // also names the parts that have no name yet
  return setOnlyNode(std::move(node));
}

ErrorStatus VxDbImpShHistory::transformBy(const VxGeMatrix3d& matrix)
{
  ErrorStatus result = Velt::Ok;
  visitNodes(VxDb::kForWrite, [&](VxDbShHistoryNode& node, int) {
    // The remaining steps follow the matrix even after one has failed, and the first failure is
    // the one returned.
    const ErrorStatus status = node.imp()->follow(matrix);
    result = result ? result : status;
    return false;
  });
  return result;
}

// --- booleans

// Returns the operand that this history contributes to a new step: a copy of the body of a single primitive, otherwise of the
// solid's present body.
ShOperand VxDbImpShHistory::lastStep(const BODY* ofSolid)
{
  // This may regenerate the primitive, so it comes before the body is taken. If it returns true,
  // the sink is the only step and a primitive.
  const bool isPrimitive = insureSinglePrimitiveIsNamed();
  ShOperand operand;
  const auto sink = openNode(m_sink, VxDb::kForRead);
  operand.body = sink && isPrimitive ? sink->imp()->bodyForTaking() : copyOf<BODY>(ofSolid);
  if (sink)
  {
    operand.color = sink->color();
    operand.material = sink->nodeMaterialId();
  }
  return operand;
}

ErrorStatus VxDbImpShHistory::booleanOper(const BODY* own, const BODY* others, VxDb::BoolOperType operation,
                                          VxDbImpShHistory& other, KelOwner<BODY>& body)
{
  // Both histories change, because the steps of the other one move into this graph.
  assertWriteEnabled();
  other.assertWriteEnabled();
  if (const ErrorStatus status = ensureGraph())
    return status;
  if (const ErrorStatus status = other.ensureGraph())
    return status;

  other.insureSinglePrimitiveIsNamed(database());   // a tool in memory may not belong to a drawing yet
  ShOperand first = lastStep(own), second = other.lastStep(others);
  if (!first.body || !second.body)
    return Velt::NoFinalBody;
  // Replaces the material of the last step, set by lastStep, with the materials of the faces. If a
  // graph does not open, the former stays. Each graph is closed at the end of its pass, before
  // both are opened for write below.
  for (const auto& [history, operand] : {std::pair(this, &first), {&other, &second}})
    if (const Graph graph(*history, VxDb::kForRead); graph)
      operand->material = materialOfFaces(*graph, history->m_sink);
  auto node = std::make_unique<VxDbShBoolean>();
  takeCurrentColorAndMaterial(*node);
  node->setOperation(operation);
  BooleanChain bodies(std::move(first), false);
  bodies.add(*node->imp(), std::move(second));
  KelOwner<BODY> result;
  // The result is computed before the graphs are joined, so a boolean that fails leaves both
  // graphs with the steps they had.
  if (const ErrorStatus status = bodies.finish(result))
    return failureAs(Velt::NodeFailed, status);
  // Intersecting two solids that do not meet ends here, for example.
  if (!result || VxModeler::Topo::VxKelBody(result.get()).isEmpty())
    return Velt::NoFinalBody;

  VxDbEvalNodeId theirs = 0, last = 0;
  {
    const Graph graph(*this, VxDb::kForWrite), otherGraph(other, VxDb::kForWrite);
    if (!graph || !otherGraph)
      return graph ? otherGraph.status() : graph.status();
    VxDbEvalIdMap* ids = nullptr;
    if (const ErrorStatus status = graph->addGraph(otherGraph.get(), ids))
      return status;
    // The nodes get new ids when they join this graph, so the other history's last step has to be
    // looked up under its new id. The map belongs to the caller of addGraph and is deleted here.
    theirs = std::unique_ptr<VxDbEvalIdMap>(ids)->find(other.m_sink);
    other.m_sink = 0;
  }
  const auto added = addNode(node, last);
  if (!added)
    return added.status();
  // m_sink still is the former last step here and serves as the first operand, so it may only be
  // moved on afterwards.
  const ErrorStatus status = added->connectOperands(m_sink, theirs);
  m_sink = last;
  body = std::move(result);
  return status;
}

// --- operations on the whole

ErrorStatus VxDbImpShHistory::addOperation(std::unique_ptr<VxDbShHistoryNode> node, const BODY* own,
                                           KelOwner<BODY>& body, VxDbObjectId& id)
{
  assertWriteEnabled();
  // The pointer is taken now because addNode empties node when the graph takes it over.
  auto* const imp = node->imp<VxDbImpShOperation>();
  imp->ensureStep(database());
  ShOperand operand = lastStep(own);
  // The operation is tried on the operand's body first, and the node joins the graph only if that
  // works. The same body, as changed, is later handed to the caller.
  ErrorStatus status = operand.body ? imp->workOn(operand) : Velt::NoFinalBody;
  VxDbEvalNodeId last = 0;
  if (!status)
  {
    const auto added = addNode(node, last);
    status = added ? imp->connectOperand(m_sink) : added.status();
    id = added && !status ? added->objectId() : VxDbObjectId();
  }
  if (status)
  {
    // If node is still held, it never joined the graph, and deleting its step is enough. Otherwise
    // it joined but could not be connected, and it is removed again by its new id.
    if (node)
      imp->deleteStep();
    else if (const Graph graph(*this, VxDb::kForWrite); graph)
      removeAndEraseNode(*graph, last);
    return status;
  }
  m_sink = last;
  body = std::move(operand.body);
  return Velt::Ok;
}

// The edges are named on the body where they were picked, before the new step joins the graph.
ErrorStatus VxDbImpShHistory::filletEdges(const BODY* own, BODY* holder, const VxArray<EDGE*>& edges,
                                          const VxArray<double>& radii, const VxArray<double>& startSetbacks,
                                          const VxArray<double>& endSetbacks, KelOwner<BODY>& body, VxDbObjectId& id)
{
  auto node = std::make_unique<VxDbShFillet>();
  takeCurrentColorAndMaterial(*node);
  node->setRadiuses(radii);
  node->setStartSetbacks(startSetbacks);
  node->setEndSetbacks(endSetbacks);
  node->imp()->ensureStep(database());
  // The node has not reached the graph yet, so its step is deleted here. After this point
  // addOperation cleans up by itself.
  if (const ErrorStatus status = node->setEdges(holder, edges))
  {
    node->imp()->deleteStep();
    return status;
  }
  return failureAs(Velt::NoBlend, addOperation(std::move(node), own, body, id));
}

ErrorStatus VxDbImpShHistory::chamferEdges(const BODY* own, BODY* holder, const VxArray<EDGE*>& edges, FACE* baseFace,
                                           double baseDistance, double otherDistance, KelOwner<BODY>& body,
                                           VxDbObjectId& id)
{
  auto node = std::make_unique<VxDbShChamfer>();
  takeCurrentColorAndMaterial(*node);
  node->setBaseDistance(baseDistance);
  node->setOtherDistance(otherDistance);
  node->imp()->ensureStep(database());
  ErrorStatus status = node->setEdges(holder, edges);
  // The face is tried only if the edges were accepted, and a failure of either deletes the step
  // again.
  status = status ? status : node->setFace(holder, baseFace);
  if (status)
  {
    node->imp()->deleteStep();
    return status;
  }
  return failureAs(Velt::NoBlend, addOperation(std::move(node), own, body, id));
}
