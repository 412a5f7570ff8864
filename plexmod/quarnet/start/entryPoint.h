// entryPoint.h
//
// The function through which the host initialises and unloads the module. Message 1 registers everything that the
// module offers. Message 2 removes what must not remain after the module has been unloaded. Each message can be sent
// several times.
#pragma once

#include "quarnetApi.h"

extern "C" QUARNET_API int vxrxEntryPoint(int message, void* appHandle);

// Handles the messages of the entry point. A named initialiser (registrations.cpp) also registers it with the dynamic
// linker.
int onModuleMessage(int message, void* appHandle);

// The names under which the module queues its protocol extensions with the host.
constexpr const wchar_t* kExtensionModuleName = L"quarnetpmx";
constexpr const wchar_t* kLastingExtensionsName = L"quarnetpmxLasting";   // extensions that remain after an unload
