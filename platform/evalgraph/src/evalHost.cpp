/*
 * Registers two evaluation classes under VxDbObject, once per process even when threads call
 * concurrently.
 */
#include "evalHost.h"

#include "evalGraph.h"

#include <mutex>

void vxevalStartHost()
{
  // If a step throws, the flag stays unset and the next call repeats them all.
  static std::once_flag once;
  std::call_once(once, [] {
    vxdbStartHost();
    constexpr const wchar_t* kApplication = L"Evaluation Graph";
    newVxRxClass(L"VxDbEvalExpr", L"VxDbObject", 0, nullptr, nullptr, kApplication);
    newVxRxClass(
      L"VxDbEvalGraph", L"VxDbObject", 0, []() -> VxRxObject* { return new VxDbEvalGraph; }, L"EVALUATION_GRAPH",
      kApplication);
  });
}
