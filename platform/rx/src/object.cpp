#include "rxObject.h"

#include "rxClass.h"

VxRxObject::~VxRxObject() = default;

VxRxClass* VxRxObject::isA() const
{
  return desc();
}

VxRxObject* VxRxObject::clone() const
{
  VxRxObject* copy = isA()->create();
  if (copy)
    copy->copyFrom(this);
  return copy;
}

Velt::ErrorStatus VxRxObject::copyFrom(const VxRxObject*)
{
  return {};
}

bool VxRxObject::isEqualTo(const VxRxObject* other) const
{
  return this == other;
}

int VxRxObject::comparedTo(const VxRxObject* other) const
{
  return isEqualTo(other) ? 0 : 2;
}

VxRxObject* VxRxObject::subQueryX(const VxRxClass* protocol) const
{
  return isA()->queryX(protocol);
}

bool VxRxObject::isKindOf(const VxRxClass* other) const
{
  return isA()->isDerivedFrom(other);
}
