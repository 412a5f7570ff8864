/*
 * Supplies the services that belong to the whole process: host services, globals, system
 * variables, angle text, progress and viewports. A request for globals goes from the host services
 * to the working database, and ends at one default set if either is absent. Progress calls change
 * a single shared meter and then show it through the internal services. The objects behind
 * function statics are made at first use and not deleted here, so they still exist while other
 * statics are destroyed.
 */
#include "dbServices.h"

#include "dbDatabase.h"
#include "dbUnits.h"
#include "rxVariables.h"
#include "vxText.h"

#include <array>
#include <cmath>

VeltInternalServices::~VeltInternalServices() = default;
VxDbHostApplicationServices::~VxDbHostApplicationServices() = default;

// Returns the address of the pointer, not the pointer, so that a caller can put other services
// there, or null. That is why the callers in this file test it at each use.
VxDbHostApplicationServices** VxDbHostApplicationServices::getRefPtr()
{
  static VxDbHostApplicationServices* current = [] {
    auto* services = new VxDbHostApplicationServices;
    services->setInternalServices(new VeltInternalServices);
    return services;
  }();
  return &current;
}

VxDbGlobals* getDefaultGlobals()
{
  static VxDbGlobals& globals = *new VxDbGlobals;
  return &globals;
}

VxDbGlobals* VxDbDatabase::globals()
{
  // Made at the first request, and the back pointer is set before anybody gets the globals.
  if (!m_globals)
  {
    m_globals = std::make_shared<VxDbGlobals>();
    m_globals->database = this;
  }
  return m_globals.get();
}

VxDbGlobals* hostServicesGlobals()
{
  VxDbHostApplicationServices* services = *VxDbHostApplicationServices::getRefPtr();
  return services ? services->globals() : getDefaultGlobals();
}

VxDbGlobals* VxDbHostApplicationServices::globals()
{
  return m_workingDatabase ? m_workingDatabase->globals() : getDefaultGlobals();
}

void VxDbHostApplicationServices::fatalError(const wchar_t* text)
{
  aprintf(text);
}

const void* VxDbHostApplicationServices::veltInternalGetvar(const wchar_t* name)
{
  return name && !vxWcsicmp(name, L"prefs") ? VxDbPrefs::block() : nullptr;
}

int VeltInternalServices::getVar(const wchar_t* name, resbuf& value)
{
  constexpr int kFound = 5100, kNotFound = -5001;
  const VxRxVariable* variable = VxRxVariablesDictionary::get()->getVariable(name);
  // An unknown name and a variable whose value cannot be read give the same result.
  return variable && variable->getValue(value) == Velt::Ok ? kFound : kNotFound;
}

// While this is false, formatAngle() writes a full turn as zero.
bool C360Allower::m_bAllow360 = false;

VxString VeltInternalServices::formatAngle(double angle, int units, int precision)
{
  constexpr double kFullTurn = 2 * 3.14159265358979323846;
  // Catches a full turn in both directions: 6.283185307 differs from it by less than 1e-9 but not
  // by 1e-10, so it stays, while 2 * pi in full double precision becomes 0. Two full turns are not
  // changed.
  if (!C360Allower::m_bAllow360 && std::abs(std::abs(angle) - kFullTurn) < 1e-10)
    angle = 0;
  return VxDbUnits::angle(angle, units, precision);
}

// --- progress

static VxDbProgress& progress()
{
  static VxDbProgress& meter = *new VxDbProgress;
  return meter;
}

static void showProgress()
{
  VxDbHostApplicationServices* services = *VxDbHostApplicationServices::getRefPtr();
  if (services && services->internalServices())
    services->internalServices()->showProgress(progress());
}

const VxDbProgress& vxdbProgress()
{
  return progress();
}

void vxdbiXrefProgressMeter(int command, int value)
{
  VxDbProgress& meter = progress();
  switch (command)
  {
  case kProgressStart:
    // Replaces the whole meter, so a range or text that was set before the start is lost.
    meter = VxDbProgress();
    meter.isRunning = true;
    break;
  case kProgressRange: meter.range = value; break;
  case kProgressStep: ++meter.position; break;
  case kProgressEnd: meter.isRunning = false; break;
  default: return;
  }
  showProgress();
}

void vxdbiXrefProgressMeter(int command, const wchar_t* text)
{
  if (command != kProgressText)
    return;
  progress().text = text;
  showProgress();
}

// --- views

const VxGiViewport* VeltInternalServices::vxGetCurVP()
{
  return hostServicesGlobals()->viewport;
}

const VxGiViewport* VeltInternalServices::vxGetDocsCurVP(const VxDbGlobals* globals)
{
  static const VxGiViewport& top = *new VxGiViewport(VxGiViewport::top());
  // Null globals give null, but globals without a viewport give the shared top view.
  return !globals ? nullptr : globals->viewport ? globals->viewport : &top;
}

void* VxDbPrefs::block()
{
  static std::array<char, size>& bytes = *new std::array<char, size>{};
  static const bool filled = [] {
    // Writes as many bytes as the type of the value has, so the casts below are part of the
    // layout. Copying bytes also works at offsets that are not aligned for the type.
    auto put = [](int offset, auto value) { std::memcpy(bytes.data() + offset, &value, sizeof value); };
    put(gripColor, int16_t(150));
    put(meshMaxSmoothLevel, int16_t(4));
    put(meshMaxFaces, int32_t(10000000));
    put(meshSmoothConversionThreshold, int16_t(0));
    return true;
  }();
  (void)filled;
  return bytes.data();
}

bool VxDbResourceInstance::isLoaded() const
{
  return vxResourcesLoaded();
}

bool VxDbResourceInstance::tryLoadString(int id, VxString& text) const
{
  return vxResourceText(id, text);
}

VxDbResourceInstance& vxdbResourceInstance()
{
  static VxDbResourceInstance& instance = *new VxDbResourceInstance;
  return instance;
}
