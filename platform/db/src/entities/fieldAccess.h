// fieldAccess.h
//
// Macros for the functions by which a public entity gives access to the fields of its implementation. A source file
// first defines impOf(entity), which finds the implementation.
#pragma once

#include "dbImpFieldsEntity.h"

#include <type_traits>

// Chooses how a setter takes its value: numbers, enums and pointers by value, everything else by
// const reference. A double stays a double, while a VxGeVector3d becomes const VxGeVector3d&.
template<class T>
using VxDbFieldArg = std::conditional_t<std::is_scalar_v<T>, T, const T&>;

// Defines a getter and a setter that the class must already declare with matching signatures,
// including the argument type chosen by VxDbFieldArg. The setter hands the field and the new value
// to change() instead of assigning, and passes on its status, so writes do not bypass the
// implementation. The getter returns by value. A type containing a comma needs an alias, since the
// preprocessor would split it into two arguments.
#define VXDB_FIELD(Class, Type, getter, setter, field)                                                                 \
  Type Class::getter() const                                                                                           \
  {                                                                                                                    \
    return impOf(this).field;                                                                                          \
  }                                                                                                                    \
  Velt::ErrorStatus Class::setter(VxDbFieldArg<Type> value)                                                            \
  {                                                                                                                    \
    return impOf(this).change(impOf(this).field, value);                                                               \
  }

// Defines the thickness and normal functions, all four of which the class must declare. Reading
// goes straight to the extrusion and does not test the pointer, so extrusion() must not return
// null for a class that uses this macro. Writing goes through the setters of the implementation,
// whose status is returned; the extrusion is not written here.
#define VXDB_EXTRUSION(Class)                                                                                          \
  double Class::thickness() const                                                                                      \
  {                                                                                                                    \
    return impOf(this).extrusion()->thickness;                                                                         \
  }                                                                                                                    \
  Velt::ErrorStatus Class::setThickness(double thickness)                                                              \
  {                                                                                                                    \
    return impOf(this).setThickness(thickness);                                                                        \
  }                                                                                                                    \
  VxGeVector3d Class::normal() const                                                                                   \
  {                                                                                                                    \
    return impOf(this).extrusion()->normal;                                                                            \
  }                                                                                                                    \
  Velt::ErrorStatus Class::setNormal(const VxGeVector3d& normal)                                                       \
  {                                                                                                                    \
    return impOf(this).setNormal(normal);                                                                              \
  }
