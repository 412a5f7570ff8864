// shEvaluation.h
//
// What goes on around the evaluation of a history: a caller may listen and cancel, and the kernel's own errors reach him
// with the node that was at work. Nodes know nothing of it but their scope.
#pragma once

#include "evalContext.h"
#include "quarnetApi.h"

class VxDbShHistoryNode;

// What a caller of VxDbShHistory::reevaluate may hear.
class VxDbShEvaluateCallback
{
public:
  virtual ~VxDbShEvaluateCallback() = default;
  virtual Int32 nodeStarted(VxDbShHistoryNode* node) = 0;   // 1 cancels it, unless a flag in the context says otherwise
  virtual void nodeSucceeded(VxDbShHistoryNode* node) = 0;
  virtual void nodeCancelled(VxDbShHistoryNode* node) = 0;
  virtual void nodeFailed(VxDbShHistoryNode* node) = 0;
  virtual void statusReported(VxDbShHistoryNode* node, Velt::ErrorStatus status) = 0;   // null: of the whole graph
  virtual void messageReported(VxDbShHistoryNode* node, int error, const wchar_t* message) = 0;   // of the kernel
};

// Values that travel in the context. Nodes of other modules read them, too.
namespace ShContext {
constexpr const wchar_t* cancel = L"SolidHistoryEvalCancel";   // bool
constexpr const wchar_t* callback = L"SolidHistoryEvalCallback";
constexpr const wchar_t* checkSweeps = L"SolidHistoryEvalSweepCheckIntersections";   // bool
// bool; there when nobody asks for the bodies between, and true when the result is only looked at.
constexpr const wchar_t* onlyResult = L"SolidHistoryEvalOnlyResult";

template<class T>
T* find(const VxDbEvalContext* context, const wchar_t* name)
{
  VxDbEvalContextPair pair(name);
  return context && !context->getAt(pair) ? static_cast<T*>(pair.value()) : nullptr;
}
}   // namespace ShContext

// Around the evaluation of one node. One may lie in another: naming can make a node rebuild itself.
class NodeEvalScope
{
public:
  NodeEvalScope(VxDbShHistoryNode* node, const VxDbEvalContext* context);
  ~NodeEvalScope();   // tells the outcome; a node that says nothing has failed
  NodeEvalScope(const NodeEvalScope&) = delete;
  NodeEvalScope& operator=(const NodeEvalScope&) = delete;

  bool isCancelled() const { return m_cancelled; }
  void finish(Velt::ErrorStatus status);
  // For a step that says more than how it ended. Nobody hears what happens outside an evaluation.
  static void report(Velt::ErrorStatus status);

private:
  static void hearKernel(int error, const wchar_t* message, bool);

  static NodeEvalScope* current;
  NodeEvalScope* m_outer = current;
  VxDbShHistoryNode* m_node;
  VxDbShEvaluateCallback* m_callback;   // null when nobody listens
  bool m_cancelled = false;
  bool m_succeeded = false;
};
