/*
 * Combines the bodies of two operand nodes and keeps the result as the body of this step.
 * Connecting the operands adds edges to the graph and stores their ids, through which rebuild
 * later takes the bodies. If the context has the entry isResultOnlyShown, a boolean whose only
 * user is another boolean leaves its work to that one, which gathers the operands of the whole row
 * in one BooleanChain. The flag m_isLeftToNextBoolean carries this from rebuild to combine, so the
 * earlier boolean must be rebuilt before the later one.
 */
#include "dbShBoolean.h"

#include "booleanChain.h"
#include "dbImpShBoolean.h"
#include "dbImpShPrimitive.h"
#include "solhist/historyGraph.h"
#include "solhist/shEvaluation.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShBoolean, VxDbImpShBoolean)

QUARNET_FORWARD(VxDb::BoolOperType VxDbShBoolean::operation() const, operation())
QUARNET_FORWARD(ErrorStatus VxDbShBoolean::setOperation(VxDb::BoolOperType operation), setOperation(operation))
QUARNET_FORWARD(ErrorStatus VxDbShBoolean::connectOperands(VxDbEvalNodeId first, VxDbEvalNodeId second),
                connectOperands(first, second))

void VxDbImpShBoolean::listFields(VxDbFields& fields)
{
  VxDbImpShHistoryNode::listFields(fields);
  fields.beginClass(L"VxDbShBoolean");
  listFormatVersion(fields);
  // The same call reads and writes, so the local carries the value in both directions; after
  // writing, the last line puts back what was there.
  UInt8 operation = static_cast<UInt8>(m_operation);
  fields.required(280, operation);
  fields.required(92, m_first);
  fields.required(93, m_second);
  m_operation = static_cast<VxDb::BoolOperType>(operation);
}

ErrorStatus VxDbImpShBoolean::setOperation(VxDb::BoolOperType operation)
{
  assertWriteEnabled();
  m_operation = operation;
  return Velt::Ok;
}

ErrorStatus VxDbImpShBoolean::connectOperands(VxDbEvalNodeId first, VxDbEvalNodeId second)
{
  const OpenedPart<VxDbEvalGraph> graph([this](VxDbEvalGraph*& opened) { return getGraph(opened, VxDb::kForWrite); });
  if (!graph)
    return graph.status();
  assertWriteEnabled();
  for (const VxDbEvalNodeId operand : {first, second})
    if (const ErrorStatus status = graph->addEdge(operand, nodeId()))
      return status;
  // Stored only once both edges exist: a failed call keeps the former ids.
  m_first = first;
  m_second = second;
  return Velt::Ok;
}

void VxDbImpShBoolean::remappedNodeIds(VxDbEvalIdMap& map)
{
  assertWriteEnabled();
  m_first = map.find(m_first);
  m_second = map.find(m_second);
}

// --- evaluation

bool VxDbImpShBoolean::hasBooleanUser(const VxDbEvalGraph& graph) const
{
  // combine follows the row through m_first only, so a boolean used as a second operand has to
  // build a body of its own.
  const VxDbEvalNodeId user = onlyUser(graph, nodeId());
  const OpenedPart<VxDbShBoolean> next(graph, user, VxDb::kForRead);
  return next && next->imp()->m_first == nodeId();
}

// True if the present drag changes the tool. A wrong result only costs time.
bool VxDbImpShBoolean::isToolNew(const VxDbEvalGraph& graph) const
{
  const OpenedPart<VxDbShPrimitive> tool(graph, m_second, VxDb::kForRead);
  return tool && tool->imp()->isReshaped();
}

namespace {

ErrorStatus take(const VxDbEvalGraph& graph, VxDbEvalNodeId id, ShOperand& operand)
{
  const ErrorStatus status = operand.take(graph, id);
  operand.material = materialOfFaces(graph, id);
  return status;
}

}   // namespace

// Adds the operands of this boolean to `bodies`, after those of earlier booleans that have left their work to this one.
ErrorStatus VxDbImpShBoolean::combine(const VxDbEvalGraph& graph, bool isOnlyShown, std::optional<BooleanChain>& bodies)
{
  m_isLeftToNextBoolean = false;
  ShOperand first, second;
  ErrorStatus status = Velt::Ok;
  // With A as first operand of B, and B as first operand of C, C calls B and B calls A: the first
  // body of A opens the chain, then the tools of A, B and C follow in this order.
  if (const OpenedPart<VxDbShBoolean> before(graph, m_first, VxDb::kForRead);
      before && before->imp()->m_isLeftToNextBoolean)
    status = before->imp()->combine(graph, isOnlyShown, bodies);
  else if (!(status = take(graph, m_first, first)))
    bodies.emplace(std::move(first), isOnlyShown);
  if (!status && !(status = take(graph, m_second, second)))
    bodies->add(*this, std::move(second), isOnlyShown && isToolNew(graph));
  return status;
}

// If the kernel refuses the combination, the result is the first body: the history continues without the effect of this
// step.
ErrorStatus VxDbImpShBoolean::rebuild(const VxDbEvalContext* context)
{
  const OpenedPart<VxDbEvalGraph> graph([this](VxDbEvalGraph*& opened) { return getGraph(opened, VxDb::kForRead); });
  if (!graph)
    return graph.status();
  const bool* const isOnlyShown = ShContext::find<const bool>(context, ShContext::isResultOnlyShown);
  m_isLeftToNextBoolean = isOnlyShown && hasBooleanUser(*graph);
  if (m_isLeftToNextBoolean)
    return Velt::Ok;
  std::optional<BooleanChain> bodies;
  if (const ErrorStatus status = combine(*graph, isOnlyShown && *isOnlyShown, bodies))
    return status;
  KelOwner<BODY> result;
  const ErrorStatus status = bodies->finish(result);
  // Stored before the status is returned, so the body that finish delivers is kept even along with
  // an error.
  setBody(std::move(result));
  return status;
}
