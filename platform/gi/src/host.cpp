// The runtime classes of this library, parents before children, and what belongs to them.

#include "giHost.h"

#include "dbClass.h"
#include "parallelContext.h"

#include <mutex>

namespace
{
struct Row
{
  const wchar_t* name;
  const wchar_t* parent;
};

const Row rows[] = {
  {L"VxGiGlyphGeometry", L"VxGiWorldGeometry2"},
  {L"VxGiParallelContext", L"VxGiContext"},
};

void registerClasses()
{
  vxdbStartHost();
  vxrxBeginClassObjectInitialization();
  for (const Row& row : rows)
    newVxRxClass(row.name, row.parent, 0, nullptr, nullptr, L"Graphics");
  vxrxEndClassObjectInitialization();
  VxGiParallelContext::attachExtension();
}
}

void vxgiStartHost()
{
  static std::once_flag once;
  std::call_once(once, registerClasses);
}
