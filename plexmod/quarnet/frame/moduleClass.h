// moduleClass.h
//
// How a class of the module gets its runtime class. The class body says QUARNET_CLASS(Name), its source file
// QUARNET_DEFINE_CLASS(Name), and the table in registrations.cpp has a row with everything the host must know of
// it. The host learns of all classes at once, at the first message 1; until then desc() answers null.
#pragma once

#include "quarnetApi.h"
#include "rxClass.h"

// The registration of the class with this name by its row of the table.
VxRxClass* registerModuleClass(VxRxClass*& holder, const wchar_t* name);

#define QUARNET_CLASS(Name) \
public: \
  static VxRxClass* desc(); \
  static VxRxClass* rxInit(); \
  VxRxClass* isA() const override

#define QUARNET_DEFINE_CLASS(Name) \
  static VxRxClass* holderOf##Name = nullptr; \
  VxRxClass* Name::desc() { return vxrxDesc(holderOf##Name, L## #Name); } \
  VxRxClass* Name::rxInit() { return registerModuleClass(holderOf##Name, L## #Name); } \
  VxRxClass* Name::isA() const { return desc(); }
