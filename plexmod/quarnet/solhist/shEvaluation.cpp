/*
 * Follows the evaluation of one node from construction to destruction and turns what happened into
 * a single outcome for the callback. Scopes form a stack through m_outer, and kernel errors and
 * extra statuses go to the innermost one.
 */
#include "shEvaluation.h"

#include "kelBase.h"
#include "kernel/kernelRuntime.h"

NodeEvalScope* NodeEvalScope::current = nullptr;

// The cancel flag in the context overrules the callback, also if the flag is false.
NodeEvalScope::NodeEvalScope(VxDbShHistoryNode* node, const VxDbEvalContext* context)
  : m_node(node), m_callback(ShContext::find<VxDbShEvaluateCallback>(context, ShContext::callback))
{
  constexpr Int32 kCancelled = 1;
  // m_outer has already taken the old value in its initializer, so the destructor can restore it.
  current = this;
  if (kernelIsStarted())
    VxModeler::setErrFunc(hearKernel);
  if (m_callback)
    m_cancelled = m_callback->nodeStarted(node) == kCancelled;
  if (const bool* const flag = ShContext::find<bool>(context, ShContext::cancel))
    m_cancelled = *flag;
}

NodeEvalScope::~NodeEvalScope()
{
  if (m_callback)
    m_cancelled   ? m_callback->nodeCancelled(m_node)
    : m_succeeded ? m_callback->nodeSucceeded(m_node)
                  : m_callback->nodeFailed(m_node);
  current = m_outer;
  if (!m_outer && kernelIsStarted())
    VxModeler::setErrFunc(nullptr);
}

void NodeEvalScope::finish(Velt::ErrorStatus status)
{
  // Must precede the next line: after kernel error 2 even finish(Velt::Ok) counts as a failure.
  m_lacksMemory = m_lacksMemory || status == Velt::OutOfMemory;
  m_succeeded = !status && !m_lacksMemory;
  m_cancelled = m_cancelled || status == Velt::Cancelled;
  if (status && m_callback)
    m_callback->statusReported(m_node, status);
}

void NodeEvalScope::report(Velt::ErrorStatus status)
{
  if (current && current->m_callback)
    current->m_callback->statusReported(current->m_node, status);
}

void NodeEvalScope::hearKernel(int error, const wchar_t* message, bool)
{
  constexpr int kNoMemory = 2, kInterrupted = 12;
  if (!current || !error)
    return;
  // Flags are only ever raised here, so a later, lesser error cannot hide an interruption.
  current->m_lacksMemory = current->m_lacksMemory || error == kNoMemory;
  current->m_cancelled = current->m_cancelled || error == kInterrupted;
  if (current->m_callback)
    current->m_callback->messageReported(current->m_node, error, message);
}
