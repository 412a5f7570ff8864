// giClass.h
//
// Declares the runtime class of an interface that consists of a header only. No library defines such a class, so the
// macro finds it by its name and remembers it. The database library registers these classes.
#pragma once

#include "rxClass.h"

#define VXGI_CLASS(Name)                                                                                               \
public:                                                                                                                \
  static VxRxClass* desc()                                                                                             \
  {                                                                                                                    \
    static VxRxClass* holder = nullptr;                                                                                \
    return vxrxDesc(holder, L## #Name);                                                                                \
  }                                                                                                                    \
  VxRxClass* isA() const override                                                                                      \
  {                                                                                                                    \
    return desc();                                                                                                     \
  }
