// kernelRuntime.h
//
// The modelling kernel is a library of its own, opened when something first needs it and never closed again. This is
// the one place that loads it, and it counts who uses it, so that it is started once and ended when asked. Between
// modelerEnd and the next start a kernel may be terminated; the bodies it made stay valid.
//
// A host without the kernel stays alive: whatever makes kernel entities out of nothing asks kernelReady() first, since
// the first call into a library that is not there would end the process. Who holds an entity need not ask.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class ENTITY;
class VxCmColor;
namespace VxModeler {
struct EntityBridge;
}

// How the kernel reaches the bodies inside entities; said before its first start.
void useEntityBridge(const VxModeler::EntityBridge& toEntities);

// Starts the kernel when no start is in force. True when it may be called.
bool kernelReady();
// The same without starting it.
bool kernelIsStarted();

QUARNET_API bool modelerIsLoaded();
QUARNET_API void modelerStart();               // counts once, however often it is called, until modelerEnd
QUARNET_API void modelerEnd(bool terminate);   // with terminate, the last end of all terminates the kernel

// The same for other modules. A pair of vxdbModelerStart and vxdbModelerEnd counts by itself.
QUARNET_API void vxdbModelerStart();
QUARNET_API void vxdbModelerEnd();
QUARNET_API void vxdbModelerStart2();       // modelerStart
QUARNET_API void vxdbModelerEnd2();         // ends the start in force and never terminates
QUARNET_API bool vxdbIsModelerStarted();    // loaded
QUARNET_API bool vxdbIsModelerStarted2();   // loaded and in use

// Colours of kernel entities: KernelFailure without kernel or entity. Such an entity counts as coloured.
QUARNET_API Velt::ErrorStatus vxdbModelerSetColor(ENTITY* entity, const VxCmColor& color, bool flag);
QUARNET_API Velt::ErrorStatus vxdbModelerGetColor(ENTITY* entity, VxCmColor& color);
QUARNET_API Velt::ErrorStatus vxdbModelerRemoveColor(ENTITY* entity);
QUARNET_API bool vxdbModelerHasColor(ENTITY* entity);

QUARNET_API bool vxModelerSetThreadHotMode();
QUARNET_API bool vxModelerSetJournaling();   // as the host variable "KFJOURNAL" says
QUARNET_API int vxModelerKfRestoreFlag();    // the host variable "KELRESTORE", 1 without it
QUARNET_API void vxdbiOutputErrorString(bool on);
QUARNET_API void vxdbiModelerSetErrFunc(void (*report)(int number, const wchar_t* text, bool));
QUARNET_API bool vxdbValidateModelerInterface();
