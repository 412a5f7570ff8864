// shEvaluation.h
//
// Reports on the evaluation of a history. A callback is told of each node and can cancel it. It also receives errors of the kernel,
// together with the node in which they occurred. Nodes only have to create a NodeEvalScope.
#pragma once

#include "evalContext.h"
#include "quarnetApi.h"

class VxDbShHistoryNode;

// The callback that may be passed to VxDbShHistory::reevaluate.
class VxDbShEvaluateCallback
{
public:
  virtual ~VxDbShEvaluateCallback() = default;
  virtual Int32 nodeStarted(VxDbShHistoryNode* node) = 0;   // 1 cancels it, unless a flag in the context says otherwise
  virtual void nodeSucceeded(VxDbShHistoryNode* node) = 0;
  virtual void nodeCancelled(VxDbShHistoryNode* node) = 0;
  virtual void nodeFailed(VxDbShHistoryNode* node) = 0;
  // The node is null for the whole graph.
  virtual void statusReported(VxDbShHistoryNode* node, Velt::ErrorStatus status) = 0;
  virtual void messageReported(VxDbShHistoryNode* node, int error, const wchar_t* message) = 0;   // from the kernel
};

// Names of values in the evaluation context. Nodes of other modules read them, too.
namespace ShContext {
constexpr const wchar_t* cancel = L"SolidHistoryEvalCancel";   // bool
constexpr const wchar_t* callback = L"SolidHistoryEvalCallback";
constexpr const wchar_t* checkSweeps = L"SolidHistoryEvalSweepCheckIntersections";   // bool
// bool; present only if the intermediate bodies are not needed.
constexpr const wchar_t* isResultOnlyShown = L"SolidHistoryEvalOnlyResult";

template<class T>
T* find(const VxDbEvalContext* context, const wchar_t* name)
{
  VxDbEvalContextPair pair(name);
  return context && !context->getAt(pair) ? static_cast<T*>(pair.value()) : nullptr;
}
}   // namespace ShContext

// Exists during the evaluation of one node. Scopes can be nested, because naming can make a node rebuild itself.
class NodeEvalScope
{
public:
  NodeEvalScope(VxDbShHistoryNode* node, const VxDbEvalContext* context);
  ~NodeEvalScope();   // reports the outcome: failure, unless finish was called
  NodeEvalScope(const NodeEvalScope&) = delete;
  NodeEvalScope& operator=(const NodeEvalScope&) = delete;

  bool isCancelled() const { return m_cancelled; }
  void finish(Velt::ErrorStatus status);
  bool lacksMemory() const { return m_lacksMemory; }   // also if the kernel's function has returned another failure
  // Reports a further status of the current node to the callback. Does nothing outside an evaluation.
  static void report(Velt::ErrorStatus status);

private:
  static void hearKernel(int error, const wchar_t* message, bool);

  static NodeEvalScope* current;
  NodeEvalScope* m_outer = current;
  VxDbShHistoryNode* m_node;
  VxDbShEvaluateCallback* m_callback;   // null if there is none
  bool m_cancelled = false;
  bool m_succeeded = false;
  bool m_lacksMemory = false;
};
