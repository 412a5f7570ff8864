// The root of everything that has a runtime class.
//
// An object knows its class (isA), can be copied (clone), and gives access to protocol extensions: objects that other
// modules have attached to its class or to a base class (queryX).
//
// Other modules call the virtual functions by their place in the table: their order is part of the interface.
#pragma once

#include "veltStatus.h"

class VxRxClass;

class VxRxObject
{
public:
  VxRxObject() = default;
  VxRxObject(const VxRxObject&) = default;
  VxRxObject& operator=(const VxRxObject&) = default;
  virtual ~VxRxObject();

  virtual VxRxClass* isA() const;
  virtual VxRxObject* clone() const;   // null when the class cannot create objects
  virtual Velt::ErrorStatus copyFrom(
    const VxRxObject* other);                              // a class without contents of its own has nothing to copy
  virtual bool isEqualTo(const VxRxObject* other) const;   // true only for the same object, unless a class overrides it
  virtual int comparedTo(const VxRxObject* other) const;   // 0 equal, -1 less, 1 greater, 2 no order between the two

protected:
  virtual VxRxObject* subQueryX(const VxRxClass* protocol) const;

public:
  VxRxObject* queryX(const VxRxClass* protocol) const { return subQueryX(protocol); }
  bool isKindOf(const VxRxClass* other) const;
  static VxRxClass* desc();
};
