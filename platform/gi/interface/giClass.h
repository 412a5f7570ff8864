// giClass.h
//
// Runtime class of an interface that exists as a header only. There is no library to define it in: every user finds
// the class by name and keeps the answer. The database library registers these classes.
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
