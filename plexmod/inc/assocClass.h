// assocClass.h
//
// How a class is declared that takes part in actions: as in moduleClass.h, with QUARNET_ASSOC_CLASS and
// QUARNET_DEFINE_ASSOC_CLASS. As all classes of the associative framework it can also be told whether to make its
// implementation: a class of another module that derives from it and brings its own asks for none.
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
