#include "shEvaluation.h"

#include "kelBase.h"
#include "kernel/kernelRuntime.h"

NodeEvalScope* NodeEvalScope::current = nullptr;

// The flag has the last word, also when it is not set.
NodeEvalScope::NodeEvalScope(VxDbShHistoryNode* node, const VxDbEvalContext* context) : m_node(node), m_context(context)
{
  constexpr Int32 cancelled = 1;
  current = this;
  if (kernelIsStarted())
    VxModeler::setErrFunc(hearKernel);
  if (VxDbShEvaluateCallback* const listener = callback())
    m_cancelled = listener->nodeStarted(node) == cancelled;
  if (const bool* const flag = ShContext::find<bool>(context, ShContext::cancel))
    m_cancelled = *flag;
}

NodeEvalScope::~NodeEvalScope()
{
  if (VxDbShEvaluateCallback* const listener = callback())
    m_cancelled   ? listener->nodeCancelled(m_node)
    : m_succeeded ? listener->nodeSucceeded(m_node)
                  : listener->nodeFailed(m_node);
  current = m_outer;
  if (!m_outer && kernelIsStarted())
    VxModeler::setErrFunc(nullptr);
}

void NodeEvalScope::finish(Velt::ErrorStatus status)
{
  m_succeeded = !status;
  m_cancelled = m_cancelled || status == Velt::Cancelled;
  if (VxDbShEvaluateCallback* const listener = status ? callback() : nullptr)
    listener->statusReported(m_node, status);
}

void NodeEvalScope::report(Velt::ErrorStatus status)
{
  if (VxDbShEvaluateCallback* const listener = current ? current->callback() : nullptr)
    listener->statusReported(current->m_node, status);
}

void NodeEvalScope::hearKernel(int error, const wchar_t* message, bool)
{
  constexpr int interrupted = 12;
  if (!current || !error)
    return;
  current->m_cancelled = current->m_cancelled || error == interrupted;
  if (VxDbShEvaluateCallback* const listener = current->callback())
    listener->messageReported(current->m_node, error, message);
}
