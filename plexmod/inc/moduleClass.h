// moduleClass.h
//
// Macros that declare and define the classes of the module. The class contains QUARNET_CLASS(Name), its source file
// QUARNET_DEFINE_CLASS(Name), and the table in registrations.cpp a row with everything that the host must know about it. All
// classes are registered together when the host first initialises the module; before that, desc() returns null.
//
// A database class consists of a public class and an implementation class:
//
//     class QUARNET_API VxDbThing : public VxDbEntity
//     {
//       QUARNET_CLASS_WITH_IMP(VxDbThing, VxDbEntity, VxDbImpThing)
//     public:
//       double width() const;
//     };
//
//     QUARNET_DEFINE_CLASS_WITH_IMP(VxDbThing, VxDbImpThing)
//     QUARNET_FORWARD(double VxDbThing::width() const, width())
//
// This defines a default constructor, which creates the implementation in the same heap block as the object; another constructor
// for derived classes, which creates none; and imp(), for which callers include the header of the implementation. A class that only
// serves as a base uses QUARNET_BASE_CLASS and QUARNET_DEFINE_CLASS. QUARNET_CLASS_ID adds the id by which other programs know the
// class.
#pragma once

#include "quarnetApi.h"
#include "rxClass.h"
#include "vxHeap.h"
#include "vxStatusOf.h"

// Registers the class by its row in the table. Ends the process if there is none.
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

#define QUARNET_BASE_CLASS(Name, Parent, ImpName)                                                                      \
protected:                                                                                                             \
  explicit Name(VxDbSystemInternals* none) : Parent(none)                                                              \
  {}                                                                                                                   \
  QUARNET_CLASS(Name);                                                                                                 \
  static Name* cast(VxRxObject* object)                                                                                \
  {                                                                                                                    \
    return vxrxCast<Name>(object);                                                                                     \
  }                                                                                                                    \
  static const Name* cast(const VxRxObject* object)                                                                    \
  {                                                                                                                    \
    return vxrxCast<Name>(object);                                                                                     \
  }                                                                                                                    \
  template<class Imp = ImpName>                                                                                        \
  Imp* imp() const                                                                                                     \
  {                                                                                                                    \
    return static_cast<Imp*>(VxDbObject::imp());                                                                       \
  }

#define QUARNET_CLASS_WITH_IMP(Name, Parent, ImpName)                                                                  \
  QUARNET_BASE_CLASS(Name, Parent, ImpName)                                                                            \
  Name();                                                                                                              \
  static void* operator new(size_t size);                                                                              \
  static void operator delete(void* block) noexcept                                                                    \
  {                                                                                                                    \
    vxFreeWithImp(block);                                                                                              \
  }

#define QUARNET_DEFINE_CLASS_WITH_IMP(Name, ImpName)                                                                   \
  QUARNET_DEFINE_CLASS(Name)                                                                                           \
  Name::Name() : Name(static_cast<VxDbSystemInternals*>(nullptr))                                                      \
  {                                                                                                                    \
    makeImp<ImpName>(this);                                                                                            \
  }                                                                                                                    \
  void* Name::operator new(size_t size)                                                                                \
  {                                                                                                                    \
    return vxAllocWithImp(size, sizeof(ImpName));                                                                      \
  }

// The arguments are the parts of the GUID.
#define QUARNET_CLASS_ID(...)                                                                                          \
  Velt::ErrorStatus subGetClassID(GUID* id) const override                                                             \
  {                                                                                                                    \
    if (!id)                                                                                                           \
      return Velt::NullOutput;                                                                                         \
    *id = {__VA_ARGS__};                                                                                               \
    return Velt::Ok;                                                                                                   \
  }

// Defines a function of the public class that only calls one of the implementation.
#define QUARNET_FORWARD(function, call)                                                                                \
  function                                                                                                             \
  {                                                                                                                    \
    return vxStatusOf([&]() -> decltype(auto) { return imp()->call; });                                                \
  }

// Defines the functions that read and write a field of the implementation, which must save its fields by a list
// (dbImpFieldsObject.h).
#define QUARNET_FIELD(Type, Name, read, write, field)                                                                  \
  Type Name::read() const                                                                                              \
  {                                                                                                                    \
    return imp()->field;                                                                                               \
  }                                                                                                                    \
  Velt::ErrorStatus Name::write(Type value)                                                                            \
  {                                                                                                                    \
    return vxStatusOf([&] { return imp()->change(imp()->field, value); });                                             \
  }
