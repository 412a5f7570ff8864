// dbClass.h
//
// How a class of the database library gets its runtime class. The class body says VXDB_CLASS(Name), or
// VXDB_CLASS_WITH_IMP(Name) when the class has an implementation class of its own; the source file says
// VXDB_DEFINE_CLASS(Name) or VXDB_DEFINE_CLASS_WITH_IMP(Name, ImpName); and the table in src/dbClasses.cpp has a row
// for it. vxdbStartHost registers the whole table.
//
// A class with an implementation of its own makes it in its default constructor by makeImp<ImpName>(this), and makes none
// in the constructor that takes VxDbSystemInternals*, which derived classes call.
#pragma once

#include "rxClass.h"
#include "vxHeap.h"

#define VXDB_CLASS(Name)                                                                                               \
public:                                                                                                                \
  static VxRxClass* desc();                                                                                            \
  VxRxClass* isA() const override;                                                                                     \
  static Name* cast(VxRxObject* object)                                                                                \
  {                                                                                                                    \
    return vxrxCast<Name>(object);                                                                                     \
  }                                                                                                                    \
  static const Name* cast(const VxRxObject* object)                                                                    \
  {                                                                                                                    \
    return vxrxCast<Name>(object);                                                                                     \
  }

#define VXDB_CLASS_WITH_IMP(Name)                                                                                      \
  VXDB_CLASS(Name)                                                                                                     \
  static void* operator new(size_t size);                                                                              \
  static void operator delete(void* block) noexcept                                                                    \
  {                                                                                                                    \
    vxFreeWithImp(block);                                                                                              \
  }

#define VXDB_DEFINE_CLASS(Name)                                                                                        \
  VxRxClass* Name::desc()                                                                                              \
  {                                                                                                                    \
    static VxRxClass* holder = nullptr;                                                                                \
    return vxrxDesc(holder, L## #Name);                                                                                \
  }                                                                                                                    \
  VxRxClass* Name::isA() const                                                                                         \
  {                                                                                                                    \
    return Name::desc();                                                                                               \
  }

#define VXDB_DEFINE_CLASS_WITH_IMP(Name, ImpName)                                                                      \
  VXDB_DEFINE_CLASS(Name)                                                                                              \
  void* Name::operator new(size_t size)                                                                                \
  {                                                                                                                    \
    return vxAllocWithImp(size, sizeof(ImpName));                                                                      \
  }

// Registers the classes of this library; only the first call has an effect. Must come before any object is created. The
// constructor of a database calls it.
void vxdbStartHost();
