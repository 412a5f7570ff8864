// Evaluation of the steps into the body of the solid.

#include "dbImpShHistory.h"

#include "dbDatabase.h"
#include "hostHelpers.h"
#include "kelSolid.h"
#include "kernel/gateway.h"
#include "nodes/dbImpShPrimitive.h"
#include "shEvaluation.h"

using Velt::ErrorStatus;

// Evaluates everything from the sources on. Without a graph or a sink this succeeds and leaves the
// body untouched, so callers must not take Ok as proof of a new body.
ErrorStatus VxDbImpShHistory::reevaluate(KelOwner<BODY>& body, bool checkEvaluable, VxDbShEvaluateCallback* callback)
{
  if (associativePersistenceIsOff() || !hasGraph() || !m_sink)
    return Velt::Ok;
  if (const ErrorStatus status = evaluate(sourceIds(), checkEvaluable, callback))
    return status;
  return takeResult(body);
}

// Unlike reevaluate, this refuses a history without a result step, since its callers expect a
// body.
ErrorStatus VxDbImpShHistory::reevaluateUsers(KelOwner<BODY>& body, bool isOnlyShown) const
{
  if (associativePersistenceIsOff() || !hasGraph() || !m_sink)
    return Velt::InvalidInput;
  if (const ErrorStatus status = buildMissingBodies())
    return status;
  NodeIds sources, users;
  {
    const Graph graph(*this, VxDb::kForRead);
    if (const ErrorStatus status = graph ? collectSourceAndFedNodeIds(*graph, sources, users) : graph.status())
      return status;
  }
  // With a single primitive there are no users, and evaluate would refuse an empty list. The body
  // of the sink is then taken directly.
  if (!users.isEmpty())
    if (const ErrorStatus status = evaluate(users, false, nullptr, isOnlyShown))
      return status;
  return takeResult(body);
}

ErrorStatus VxDbImpShHistory::evaluate(const NodeIds& ids, bool checkEvaluable, VxDbShEvaluateCallback* callback,
                                       bool isOnlyShown) const
{
  if (checkEvaluable && !isEvaluable())
    return Velt::CannotEvaluate;
  if (ids.isEmpty())
    return Velt::InvalidInput;
  const Graph graph(*this, VxDb::kForRead);
  if (!graph)
    return graph.status();
  // The context stores the addresses of these locals, so they must live until the graph has been
  // evaluated.
  bool isCancelled = false, checksSweeps = false;
  VxDbEvalContext context;
  context.insertAt(VxDbEvalContextPair(ShContext::cancel, &isCancelled));
  context.insertAt(VxDbEvalContextPair(ShContext::checkSweeps, &checksSweeps));
  // Only one of the two entries is passed: with a callback, isOnlyShown has no effect.
  context.insertAt(callback ? VxDbEvalContextPair(ShContext::callback, callback)
                            : VxDbEvalContextPair(ShContext::isResultOnlyShown, &isOnlyShown));
  graph->activate(ids);
  // Failures of single nodes are not returned, because the callback has been told and the body is missing. Only a lack
  // of memory is returned.
  const ErrorStatus status = graph->evaluate(&context);
  if (callback)
    callback->statusReported(nullptr, status);
  // Cancelling takes precedence over a lack of memory. Any other failure shows up later, when
  // takeResult finds no body.
  return isCancelled ? Velt::Cancelled : status == Velt::OutOfMemory ? status : Velt::Ok;
}

// On NoFinalBody the caller may still receive a body, the united sources, so the status has to be
// checked and not just the pointer.
ErrorStatus VxDbImpShHistory::takeResult(KelOwner<BODY>& body) const
{
  {
    const auto sink = openNode(m_sink, VxDb::kForRead);
    if (!sink)
      return sink.status();
    body = sink->imp()->bodyForTaking();
  }
  if (body)
    return Velt::Ok;
  body = recoveryBody();
  return Velt::NoFinalBody;
}

// Returns the union of the bodies that the sources still have.
KelOwner<BODY> VxDbImpShHistory::recoveryBody() const
{
  KelOwner<BODY> body;
  // The first body found starts the union and later ones are united into it. Sources that cannot
  // be opened or have no body are skipped, so the result is null if none has one.
  for (const VxDbEvalNodeId id : sourceIds())
  {
    const auto node = openNode(id, VxDb::kForRead);
    KelOwner<BODY> own(node ? node->copyOfBody() : nullptr);
    if (!body)
      body = std::move(own);
    else if (own)
      VxModeler::VxApp::booleanBodies(VxDb::kBoolUnite, inOut(own), inOut(body));
  }
  return body;
}

ErrorStatus VxDbImpShHistory::reevaluateAllPrimitiveNodes(bool onlyWithoutBody) const
{
  if (associativePersistenceIsOff())
    return Velt::Ok;
  // Ids are collected first and the steps opened for write afterwards, because the visit itself
  // has each step open for read.
  NodeIds ids;
  visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
    if (VxDbShPrimitive::cast(&node) && (!onlyWithoutBody || node.isEmptyBody()))
      ids.append(node.nodeId());
    return false;
  });
  if (ids.isEmpty())
    return Velt::Ok;
  const VxAxDocLock lock(ownOrWorkingDatabase(this));
  for (const VxDbEvalNodeId id : ids)
    if (const auto primitive = openNode<VxDbShPrimitive>(id, VxDb::kForWrite); primitive)
      if (const ErrorStatus status = primitive->imp()->regenerate())   // fails only for lack of memory
        return status;
  return Velt::Ok;
}
