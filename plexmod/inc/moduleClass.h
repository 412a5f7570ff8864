// moduleClass.h
//
// How a class of the module is declared. Its body says QUARNET_CLASS(Name), its source file QUARNET_DEFINE_CLASS(Name),
// and the table in registrations.cpp has a row with everything the host must know of it. The host learns of all classes at
// once, at the first message 1; until then desc() answers null.
//
// A database class is a face with an implementation behind it:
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
// That brings a default constructor, which makes the implementation in the object's own heap block; another for derived
// classes, which makes none; and imp(), for which the caller includes the implementation's header. A class that only
// others derive from says QUARNET_BASE_CLASS and QUARNET_DEFINE_CLASS. QUARNET_CLASS_ID adds the id that other programs
// know the class by.
#pragma once

#include "quarnetApi.h"
#include "rxClass.h"
#include "vxHeap.h"
#include "vxStatusOf.h"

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

// The members of its GUID.
#define QUARNET_CLASS_ID(...)                                                                                          \
  Velt::ErrorStatus subGetClassID(GUID* id) const override                                                             \
  {                                                                                                                    \
    if (!id)                                                                                                           \
      return Velt::NullOutput;                                                                                         \
    *id = {__VA_ARGS__};                                                                                               \
    return Velt::Ok;                                                                                                   \
  }

// A function of the public class that only calls one of the implementation.
#define QUARNET_FORWARD(function, call)                                                                                \
  function                                                                                                             \
  {                                                                                                                    \
    return vxStatusOf([&]() -> decltype(auto) { return imp()->call; });                                                \
  }

// Reader and writer of a field of the implementation, whose base files by list (dbImpFieldsObject.h).
#define QUARNET_FIELD(Type, Name, read, write, field)                                                                  \
  Type Name::read() const                                                                                              \
  {                                                                                                                    \
    return imp()->field;                                                                                               \
  }                                                                                                                    \
  Velt::ErrorStatus Name::write(Type value)                                                                            \
  {                                                                                                                    \
    return vxStatusOf([&] { return imp()->change(imp()->field, value); });                                             \
  }
