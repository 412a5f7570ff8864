/*
 * Collects initialisers in two lists that are created on first use, so static initialisers of
 * other files can add to them in whatever order they run.
 */
#include "classRegistry.h"

#include "vxArray.h"
#include "vxString.h"

namespace {

struct NamedInitializer
{
  VxString name;
  void (*function)() = nullptr;
};

VxArray<ClassInitializer>& classInitializers()
{
  static auto& list = *new VxArray<ClassInitializer>(8, 8);
  return list;
}

VxArray<NamedInitializer>& namedInitializers()
{
  static auto& list = *new VxArray<NamedInitializer>(8, 8);
  return list;
}

}   // namespace

void addClassObjectInitializer(ClassInitializer initializer)
{
  classInitializers().append(initializer);
}

void runClassObjectInitializers()
{
  static bool done = false;
  // An empty list does not count as a run, so a later call can still register the classes.
  if (done || classInitializers().isEmpty())
    return;
  done = true;
  vxrxBeginClassObjectInitialization();
  for (ClassInitializer initializer : classInitializers())
    initializer();
  vxrxEndClassObjectInitialization();
}

bool addNamedModuleInitializer(const wchar_t* name, void (*function)())
{
  namedInitializers().append(NamedInitializer{VxString(name), function});
  return true;
}
