#include "entryPoint.h"

#include "assoc/surfaceActionExtensions.h"
#include "body/dbEmbeddedKELEntPropsPE.h"
#include "bodyKinds.h"
#include "classRegistry.h"
#include "convert/entityConversion.h"
#include "core2dKelHost.h"
#include "dbDatabase.h"
#include "hostHelpers.h"
#include "kernel/kelTempFile.h"
#include "kernel/kernelRuntime.h"
#include "opmx/bodyRecord.h"
#include "properties/dbShFacetProvider.h"
#include "properties/dbSurfaceFacetProvider.h"
#include "properties/memberOverrules.h"
#include "rxLinker.h"
#include "rxRegistry.h"
#include "sectionHost.h"
#include "splineHost.h"

namespace {

enum Message { Initialise = 1, Unload = 2 };

void allowUnload(void* appHandle)
{
  if (!hostInternalServices())
    return;
  if (auto* linker = vxrxCast<VxRxDynamicLinker>(vxrxSysRegistry()->at(L"DynamicLinker")))
    linker->allowUnload(appHandle);
}

void handOverNumberedClasses()
{
  const struct
  {
    const wchar_t* name;
    int number;
  } numbered[] = {
    {L"VxDbRegion", 37},
    {L"VxDb3dSolid", 38},
    {L"VxDbBody", 39},
  };
  for (const auto& one : numbered)
    if (VxRxClass* rxClass = vxrxFindVxRxClass(one.name))
      DbMain::setClassPtr(rxClass, one.number);
}

// The providers remain registered after an unload. Adding them again at the next initialisation changes nothing.
void addFacetProviders()
{
  static auto& ofSolids = *new VxDbShFacetProvider;
  static auto& ofSurfaces = *new VxDbSurfaceFacetProvider;
  VxRxMemberQueryEngine::theEngine()->addFacetProvider(&ofSolids);
  VxRxMemberQueryEngine::theEngine()->addFacetProvider(&ofSurfaces);
}

void initializeModule()
{
  useEntityBridge(entityBridge());
  VxDbCore2dKelServices::setHost(&VxDbCore2dKelHost::instance());
  const bool solidsKnown = vxrxFindVxRxClass(L"VxDb3dSolid") != nullptr;
  runClassObjectInitializers();
  if (!solidsKnown && workingDatabase())
    workingDatabase()->imp()->populateInternalClasses3d();
  restoreMemberOverrules();
  addFacetProviders();
  VxDbSplineServices::setHost(&VxDbSplineHost::instance());
  handOverNumberedClasses();
  VxDbCore2dAssocPersSubentManagerServices::initializePersSubentIdPE();
  VxDbCore2dAssocSurfaceServices::initializeVxDbAssocKelBasedEntityDragPE();
  registerKelDataSchema();
  vxrxInitPEsForModule(kExtensionModuleName);
  vxrxInitPEsForModule(kLastingExtensionsName);
  watchEvaluations();
}

// The extension remains attached after an unload, because entities that are still open may query it.
void attachEmbeddedEntityExtension()
{
  static auto& extension = *new VxDbEmbeddedKELEntPropsPE;
  for (const BodyKind kind : kAllBodyKinds)
    if (VxRxClass* const holder = classOf(kind))
      holder->addX(VxDbEmbeddedKELEntPropsPE::desc(), &extension);
}

}   // namespace

int onModuleMessage(int message, void* appHandle)
{
  switch (message)
  {
  case Initialise:
    allowUnload(appHandle);
    initializeModule();
    break;
  case Unload:
    vxrxTermPEsForModule(kExtensionModuleName);
    removeMemberOverrules();
    VxDbSplineServices::setHost(nullptr);
    VxDbCore2dKelServices::setHost(nullptr);
    break;
  }
  return 0;
}

int vxrxEntryPoint(int message, void* appHandle)
{
  if (message == Unload)
  {
    VxDbSectionServices::setHost(nullptr);
    if (vxdbIsModelerStarted2())
      vxdbModelerEnd2();
    unlinkKelTmpFileName();
  }
  const int result = onModuleMessage(message, appHandle);
  if (message == Initialise)
  {
    attachEmbeddedEntityExtension();
    vxrxRegisterService(L"PurgeOrphanedSolidHistory");
    VxDbSectionServices::setHost(&sectionHost());
  }
  return result;
}
