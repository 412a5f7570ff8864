#include "rxClass.h"

#include <string>

namespace {
struct QueuedExtension
{
  std::wstring module;
  VxRxDescFn protocol;
  VxRxCreateFn create;
  VxRxDescFn target;
  VxRxObject* live = nullptr;
};

std::vector<QueuedExtension>& queue()
{
  static auto& entries = *new std::vector<QueuedExtension>;
  return entries;
}
}   // namespace

void vxrxQueuePEForInit(const wchar_t* module, VxRxDescFn protocol, VxRxCreateFn create, VxRxDescFn target)
{
  queue().push_back({module, protocol, create, target});
}

void vxrxInitPEsForModule(const wchar_t* module)
{
  for (QueuedExtension& entry : queue())
  {
    if (entry.module != module || entry.live)
      continue;
    VxRxClass* protocol = entry.protocol();
    VxRxClass* target = entry.target();
    if (protocol && target && (entry.live = entry.create()))
      target->addX(protocol, entry.live);
  }
}

void vxrxTermPEsForModule(const wchar_t* module)
{
  for (QueuedExtension& entry : queue())
  {
    if (entry.module != module || !entry.live)
      continue;
    // Another extension may have been attached in its place: keep that one.
    VxRxClass* target = entry.target();
    VxRxClass* protocol = entry.protocol();
    VxRxObject* attached = target->delX(protocol);
    if (attached != entry.live)
      target->addX(protocol, attached);
    delete entry.live;
    entry.live = nullptr;
  }
}
