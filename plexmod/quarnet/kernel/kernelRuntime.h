// kernelRuntime.h
//
// Loads and starts the modelling kernel; nothing else does. The kernel is a separate library, which is loaded when it
// is first needed and never unloaded. Its users are counted, so that it is started once, and terminated only when the
// last of them has finished and asks for it. Bodies remain valid while the kernel is terminated.
//
// The host may lack the kernel library, and a call into it would then end the process. So code that creates kernel
// entities calls kernelReady() first. Code that already holds an entity need not.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class ENTITY;
class VxCmColor;
namespace VxModeler {
struct EntityBridge;
}

// Sets the functions through which the kernel reaches the bodies inside entities. Must be called before the kernel is
// first started.
void useEntityBridge(const VxModeler::EntityBridge& toEntities);

// Starts the kernel if necessary. True if it can be called.
bool kernelReady();
// True if the kernel can be called. Does not start it.
bool kernelIsStarted();

QUARNET_API bool modelerIsLoaded();
QUARNET_API void modelerStart();               // counts as one user until modelerEnd, however often it is called
QUARNET_API void modelerEnd(bool terminate);   // if `terminate`, the kernel is terminated once it has no users

// The same for other modules. Each call of vxdbModelerStart counts as a further user until a vxdbModelerEnd.
QUARNET_API void vxdbModelerStart();
QUARNET_API void vxdbModelerEnd();
QUARNET_API void vxdbModelerStart2();       // same as modelerStart
QUARNET_API void vxdbModelerEnd2();         // same as modelerEnd, but never terminates the kernel
QUARNET_API bool vxdbIsModelerStarted();    // the library is loaded
QUARNET_API bool vxdbIsModelerStarted2();   // the library is loaded and has users

// Colours of kernel entities. Without a kernel or an entity, vxdbModelerHasColor returns true and the others
// KernelFailure.
QUARNET_API Velt::ErrorStatus vxdbModelerSetColor(ENTITY* entity, const VxCmColor& color, bool flag);
QUARNET_API Velt::ErrorStatus vxdbModelerGetColor(ENTITY* entity, VxCmColor& color);
QUARNET_API Velt::ErrorStatus vxdbModelerRemoveColor(ENTITY* entity);
QUARNET_API bool vxdbModelerHasColor(ENTITY* entity);

QUARNET_API bool vxModelerSetThreadHotMode();
QUARNET_API bool vxModelerSetJournaling();   // uses the host variable "KFJOURNAL"
QUARNET_API int vxModelerKfRestoreFlag();    // value of the host variable "KELRESTORE", 1 if there is none
QUARNET_API void vxdbiOutputErrorString(bool on);
QUARNET_API void vxdbiModelerSetErrFunc(void (*report)(int number, const wchar_t* text, bool));
QUARNET_API bool vxdbValidateModelerInterface();
