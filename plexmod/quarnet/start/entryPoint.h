// entryPoint.h
//
// The host's first word with the module: message 1 makes it ready, message 2 takes back what an unloaded module
// must not leave behind. Both may come again.
#pragma once

#include "quarnetApi.h"

extern "C" QUARNET_API int vxrxEntryPoint(int message, void* appHandle);

// The handler behind the entry point, also known to the dynamic linker by itself.
int onModuleMessage(int message, void* appHandle);

// The module's extensions are queued with the host under this name.
constexpr const wchar_t* extensionModuleName = L"quarnetpmx";
constexpr const wchar_t* lastingExtensionsName = L"quarnetpmxLasting";   // those that an unload leaves
