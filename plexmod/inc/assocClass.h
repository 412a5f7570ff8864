// assocClass.h
//
// Macros that declare and define classes of the associative framework, such as actions and their parameters. They are
// used like those of moduleClass.h, and add a constructor whose argument says whether to create the implementation
// object. Derived classes of other modules that create an implementation object of their own pass
// kVxDbAssocDoNotCreateImpObject.
#pragma once

#include "assocTypes.h"
#include "moduleClass.h"

#define QUARNET_ASSOC_CLASS(Name, Parent, ImpName)                                                                     \
  QUARNET_CLASS_WITH_IMP(Name, Parent, ImpName)                                                                        \
  explicit Name(VxDbAssocCreateImpObject create);

#define QUARNET_DEFINE_ASSOC_CLASS(Name, ImpName)                                                                      \
  QUARNET_DEFINE_CLASS_WITH_IMP(Name, ImpName)                                                                         \
  QUARNET_DEFINE_ASSOC_CONSTRUCTOR(Name, ImpName)

#define QUARNET_DEFINE_ASSOC_CONSTRUCTOR(Name, ImpName)                                                                \
  Name::Name(VxDbAssocCreateImpObject create) : Name(static_cast<VxDbSystemInternals*>(nullptr))                       \
  {                                                                                                                    \
    if (create == kVxDbAssocCreateImpObject)                                                                           \
      makeImp<ImpName>(this);                                                                                          \
  }
