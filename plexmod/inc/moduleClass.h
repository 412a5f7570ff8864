// moduleClass.h
//
// How a class of the module gets its runtime class. The class body says QUARNET_CLASS(Name), its source file
// QUARNET_DEFINE_CLASS(Name), and the table in registrations.cpp has a row with everything the host must know of
// it. The host learns of all classes at once, at the first message 1; until then desc() answers null.
//
// A database class with an implementation class says ..._WITH_IMP(Name, ImpName) in its source; both then share one heap
// block. Its default constructor makes the implementation by makeImp<ImpName>(this).
#pragma once

#include "quarnetApi.h"
#include "rxClass.h"
#include "vxHeap.h"

// The registration of the class with this name by its row of the table.
VxRxClass* registerModuleClass(VxRxClass*& holder, const wchar_t* name);

#define QUARNET_CLASS(Name)                                                                                            \
public:                                                                                                                \
  static VxRxClass* desc();                                                                                            \
  static VxRxClass* rxInit();                                                                                          \
  VxRxClass* isA() const override

#define QUARNET_DEFINE_CLASS(Name)                                                                                     \
  static VxRxClass* holderOf##Name = nullptr;                                                                          \
  VxRxClass* Name::desc()                                                                                              \
  {                                                                                                                    \
    return vxrxDesc(holderOf##Name, L## #Name);                                                                        \
  }                                                                                                                    \
  VxRxClass* Name::rxInit()                                                                                            \
  {                                                                                                                    \
    return registerModuleClass(holderOf##Name, L## #Name);                                                             \
  }                                                                                                                    \
  VxRxClass* Name::isA() const                                                                                         \
  {                                                                                                                    \
    return desc();                                                                                                     \
  }

#define QUARNET_CLASS_WITH_IMP(Name)                                                                                   \
  QUARNET_CLASS(Name);                                                                                                 \
  static Name* cast(VxRxObject* object)                                                                                \
  {                                                                                                                    \
    return vxrxCast<Name>(object);                                                                                     \
  }                                                                                                                    \
  static const Name* cast(const VxRxObject* object)                                                                    \
  {                                                                                                                    \
    return vxrxCast<Name>(object);                                                                                     \
  }                                                                                                                    \
  static void* operator new(size_t size);                                                                              \
  static void operator delete(void* block) noexcept                                                                    \
  {                                                                                                                    \
    vxFreeWithImp(block);                                                                                              \
  }

#define QUARNET_DEFINE_CLASS_WITH_IMP(Name, ImpName)                                                                   \
  QUARNET_DEFINE_CLASS(Name)                                                                                           \
  void* Name::operator new(size_t size)                                                                                \
  {                                                                                                                    \
    return vxAllocWithImp(size, sizeof(ImpName));                                                                      \
  }
