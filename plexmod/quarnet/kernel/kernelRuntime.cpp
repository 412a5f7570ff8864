/*
 * Keeps one process-wide state of the kernel library, which goes from not loaded to loaded,
 * initialised and perhaps terminated. Users enter through modelerStart or vxdbModelerStart; the
 * first reference loads the library, hands over the callbacks and only then initialises the
 * kernel. After a termination, the next first reference initialises it again without loading. The
 * last release terminates the kernel only if the latest modelerEnd asked for that.
 */
#include "kernelRuntime.h"

#include "gateway.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelBase.h"
#include "kelEntities.h"
#include "kelTempFile.h"
#include "rxLinker.h"
#include "rxVariables.h"
#include "vxSystem.h"
#include "vxText.h"

#include <atomic>
#include <chrono>
#include <mutex>

namespace {

enum TextId { Loaded = 7999, CannotLoad = 8000, DidNotStart = 8001, Loading = 8002 };

// The state of the kernel library. Only one thread at a time may load, start or terminate it.
struct Runtime
{
  // Recursive, because loadLibrary calls modelerStart while addReference already holds the lock.
  std::recursive_timed_mutex mutex;
  VxRxSharedObject library;
  bool residentLoaded = false;   // replaces `library` in a process that contains the kernel from the start
  bool initialised = false;      // the kernel can be called
  bool terminated = false;       // has been initialised, and terminated since
  bool started = false;          // between modelerStart and modelerEnd
  bool terminateAtEnd = false;
  int references = 0;

  bool isLoaded() const { return PAL::Process::isWevel() ? residentLoaded : library.isLoaded(); }
};
Runtime runtime;
const VxModeler::EntityBridge* bridge = nullptr;

// Locks the runtime, or returns an empty lock after a timeout: the thread that loads the kernel may ask the host for something that
// the host can only do in the waiting thread. After one timeout, the next waits are short.
std::unique_lock<std::recursive_timed_mutex> lockRuntime()
{
  constexpr std::chrono::milliseconds kTimeout{30000}, kShortTimeout{100};
  static std::atomic<bool> lastWaitTimedOut{false};
  std::unique_lock lock(runtime.mutex, lastWaitTimedOut ? kShortTimeout : kTimeout);
  // A lock that is obtained restores the long timeout for the next wait.
  lastWaitTimedOut = !lock;
  return lock;
}

// The text is complete. It must not be used as a format string.
void reportModelerAbort(const wchar_t* text)
{
  if (VxDbHostApplicationServices* host = hostAppServices())
    host->fatalError(text);
}

// Stops at the first registration that does not return 0. The bridge is optional, and its absence
// is no failure.
bool handOverCallbacks()
{
  return VxModeler::registerAprintfFunc(aprintf) == 0 && VxModeler::registerErabtFunc(reportModelerAbort) == 0 &&
         VxModeler::registerInventKelTmpFileNameFunc(createKelTempFile) == 0 &&
         VxModeler::registerGetResStringFunc(loadResourceString) == 0 &&
         (!bridge || VxModeler::registerEntityBridge(*bridge) == 0);
}

void publishModelerVersion()
{
  VxRxVariable* variable = VxRxVariablesDictionary::get()->getVariable(L"KFVERSION");
  if (!variable)
    return;
  int major = 0, minor = 0, point = 0, build = 0;
  VxModeler::Base::getModelerVersion(major, minor, point, build);
  variable->setValue(resbuf(VxString::format(L"KEL: %d.%d.%d.%d", major, minor, point, build)),
                     PAL::PluginLoader::mainModuleId(), nullptr, false);
}

void initialiseKernel()
{
  // Set before the calls below, because vxModelerSetJournaling does nothing while it is false.
  // After a failure, `terminated` is false too, so modelerLoad does not try again.
  runtime.initialised = VxModeler::modelerInit() == 0;
  runtime.terminated = false;
  if (!runtime.initialised)
    return;
  VxModeler::Debug::setThreadHotMode();
  publishModelerVersion();
  vxModelerSetJournaling();
  hostServicesGlobals()->kernelResolution = VxModeler::Query::resabs();
}

void loadLibrary()
{
  vxrxLoadModule(L"VxQuarnetObj.pmx", false, false);
  const bool talks = hostInternalServices() != nullptr;
  // Without the internal host services, both the start and the end of loading are printed. With
  // them, only the start is, and only if messages are shown.
  if (!talks || messagesShown())
    printText(Loading);
  if (PAL::Process::isWevel())
    runtime.residentLoaded = true;
  else
    runtime.library = VxRxSharedObject::tryLoad(L"brepk26", true);
  if (!runtime.isLoaded())
  {
    reportModelerAbort(loadResourceString(CannotLoad).c_str());
    return;
  }
  if (!talks)
    printText(Loaded);
  // The kernel is not initialised unless it has accepted all callbacks.
  if (!handOverCallbacks())
  {
    printText(DidNotStart);
    return;
  }
  // If vxdbModelerStart caused the loading, this raises the count from 0 to 1 and the outer
  // addReference then raises it to 2. If modelerStart caused it, `started` is already set and
  // nothing is counted here.
  if (talks)
    modelerStart();   // the library is already loaded, so this only counts a user
  initialiseKernel();
}

// Does nothing if the library is loaded and the kernel not terminated. The nested start in
// loadLibrary relies on this, as it comes before initialiseKernel.
void modelerLoad()
{
  if (!runtime.isLoaded())
    loadLibrary();
  else if (runtime.terminated)
    initialiseKernel();
}

void addReference()
{
  const auto lock = lockRuntime();
  if (lock && runtime.references == 0)
    modelerLoad();
  // Counts the user even if loading has failed. Loading is tried again only by an addReference
  // that finds the count at 0.
  ++runtime.references;
}

void releaseReference()
{
  const auto lock = lockRuntime();
  // A surplus call leaves the count at 0. The count falls before the other conditions are tested,
  // so it is right even if the kernel keeps running.
  if (runtime.references == 0 || --runtime.references > 0 || !runtime.terminateAtEnd || !runtime.initialised)
    return;
  VxModeler::modelerTerm();
  runtime.initialised = false;
  runtime.terminated = true;
}

}   // namespace

void useEntityBridge(const VxModeler::EntityBridge& toEntities)
{
  // Keeps the address, not a copy, so the object must still exist when loadLibrary registers it.
  bridge = &toEntities;
}

bool kernelReady()
{
  // modelerStart reports no failure, so only `initialised` tells whether the kernel can be called.
  modelerStart();
  return runtime.initialised;
}

bool kernelIsStarted()
{
  return runtime.initialised;
}

bool modelerIsLoaded()
{
  return runtime.isLoaded();
}
bool vxdbIsModelerStarted()
{
  return runtime.isLoaded();
}
bool vxdbIsModelerStarted2()
{
  return runtime.isLoaded() && runtime.references != 0;
}

void modelerStart()
{
  const auto lock = lockRuntime();
  // A repeated call must not count twice. If the kernel has been terminated while `started` was
  // still set, the call counts again and so initialises it.
  if (!lock || (runtime.started && !runtime.terminated))
    return;
  // Must precede addReference, or the nested call in loadLibrary would count the same user twice.
  runtime.started = true;
  addReference();
}

void modelerEnd(bool terminate)
{
  const auto lock = lockRuntime();
  // Stored even if other users remain: after modelerEnd(true) with a count of 2, the kernel runs
  // on, and the vxdbModelerEnd that brings the count to 0 terminates it.
  runtime.terminateAtEnd = terminate;
  if (!runtime.started)
    return;
  releaseReference();
  runtime.started = false;
}

void vxdbModelerStart()
{
  addReference();
}
void vxdbModelerEnd()
{
  releaseReference();
}
void vxdbModelerStart2()
{
  modelerStart();
}

void vxdbModelerEnd2()
{
  modelerEnd(false);
}

Velt::ErrorStatus vxdbModelerSetColor(ENTITY* entity, const VxCmColor& color, bool flag)
{
  return runtime.isLoaded() && entity ? VxDbKel::setColor(entity, color, flag) : Velt::KernelFailure;
}

Velt::ErrorStatus vxdbModelerGetColor(ENTITY* entity, VxCmColor& color)
{
  return runtime.isLoaded() && entity ? VxDbKel::getColor(entity, color) : Velt::KernelFailure;
}

Velt::ErrorStatus vxdbModelerRemoveColor(ENTITY* entity)
{
  return runtime.isLoaded() && entity ? VxDbKel::removeColor(entity) : Velt::KernelFailure;
}

bool vxdbModelerHasColor(ENTITY* entity)
{
  return !runtime.isLoaded() || !entity || VxDbKel::hasColor(entity);
}

bool vxModelerSetThreadHotMode()
{
  return runtime.initialised && VxModeler::Debug::setThreadHotMode();
}

bool vxModelerSetJournaling()
{
  const VxRxVariable* variable = VxRxVariablesDictionary::get()->getVariable(L"KFJOURNAL");
  resbuf value;
  if (!runtime.initialised || !variable || variable->getValue(value) != 0)
    return false;
  // Journaling is switched off if the variable holds 0 or no 16-bit integer.
  const Int16* on = value.get<Int16>();
  return VxDbKel::setJournaling(on && *on != 0) == 0;
}

int vxModelerKfRestoreFlag()
{
  // The variable is looked up at the first call only, but its value is read at each call.
  static const VxRxVariable* const variable = VxRxVariablesDictionary::get()->getVariable(L"KELRESTORE");
  return VxRxVariablesDictionary::getInt16(variable, 1);
}

void vxdbiOutputErrorString(bool on)
{
  if (runtime.initialised)
    VxModeler::outputErrorString(on);
}

void vxdbiModelerSetErrFunc(void (*report)(int, const wchar_t*, bool))
{
  // Starts the kernel if necessary, unlike vxdbiOutputErrorString, which then does nothing.
  if (kernelReady())
    VxModeler::setErrFunc(report);
}

bool vxdbValidateModelerInterface()
{
  return true;
}
