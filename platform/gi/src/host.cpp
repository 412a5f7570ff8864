// Registers the runtime classes of this library, base classes first.

#include "giHost.h"

#include "dbClass.h"
#include "parallelContext.h"

#include <mutex>

namespace {
// One class to register: its own name and that of its base, both handed to newVxRxClass as text.
struct Row
{
  const wchar_t* name;
  const wchar_t* parent;
};

// Rows are registered from the top down, so a class whose base is also listed needs a place below
// it, as VxGripArcAppData has below VxGripAppData.
const Row kRows[] = {
  {L"VxGiGlyphGeometry", L"VxGiWorldGeometry2"},
  {L"VxGiParallelContext", L"VxGiContext"},

  {L"VxGripAppData", L"VxRxObject"},
  {L"VxGripArcAppData", L"VxGripAppData"},
  {L"VxDbDimension", L"VxRxObject"},
  {L"VxDbAlignedDimension", L"VxDbDimension"},
  {L"VxDb3PointAngularDimension", L"VxDbDimension"},
  {L"VxDynDimRecord", L"VxRxObject"},

  {L"VxDbMultiModesGripPE", L"VxRxObject"},
  {L"VxDbMultiModesGizmoPE", L"VxRxObject"},
  {L"VxDbDynamicUCSPE", L"VxRxObject"},
  {L"VxDbGripMenuContext", L"VxRxObject"},
  {L"VxDbEntityToolsProviderPE", L"VxRxObject"},
  {L"VxDbEntManipTool", L"VxRxObject"},
};

void registerClasses()
{
  vxdbStartHost();
  vxrxBeginClassObjectInitialization();
  for (const Row& row : kRows)
    newVxRxClass(row.name, row.parent, 0, nullptr, nullptr, L"Graphics");
  vxrxEndClassObjectInitialization();
  // Needs the descriptor of VxGiParallelContext, which the loop above has registered.
  VxGiParallelContext::attachExtension();
}
}   // namespace

void vxgiStartHost()
{
  static std::once_flag once;
  // Simultaneous callers wait here until the first has finished, so none goes on with half the
  // classes.
  std::call_once(once, registerClasses);
}
