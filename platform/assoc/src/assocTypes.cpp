/*
 * Merges evaluation statuses and converts or files values whose type is known only at run time.
 * The value's own type decides in each case how it is read, rounded or stored.
 */
#include "assocTypes.h"

#include <algorithm>
#include <climits>
#include <cmath>

VxDbAssocNotificationData::~VxDbAssocNotificationData() = default;
VxDbAssocTransformByNotificationData::~VxDbAssocTransformByNotificationData() = default;

VxDbAssocStatus vxdbAssocStronger(VxDbAssocStatus present, VxDbAssocStatus told)
{
  // An inactive status can't be woken by a dependency, and a told status that needs no evaluation
  // never hides one that does.
  if (vxdbAssocIsInactive(present) || !vxdbAssocNeedsEvaluation(told))
    return present;
  // Of two statuses that need evaluation, the lower number is the stronger one.
  return vxdbAssocNeedsEvaluation(present) && present < told ? present : told;
}

bool VxDbEvalVariant::getNumber(double& number) const
{
  switch (type())
  {
  case kDouble: number = *get<double>(); return true;
  case kInt32: number = *get<Int32>(); return true;
  case kInt16: number = *get<Int16>(); return true;
  default: return false;
  }
}

VxDbEvalVariant VxDbEvalVariant::withNumber(double number) const
{
  // Clamped before the cast, because converting a double beyond the integer's range is undefined.
  // As Int16, 40000 becomes 32767 and 2.5 becomes 3.
  const auto rounded = [number](double low, double high) { return std::clamp(std::round(number), low, high); };
  switch (type())
  {
  case kInt32: return static_cast<Int32>(rounded(INT32_MIN, INT32_MAX));
  case kInt16: return static_cast<Int16>(rounded(INT16_MIN, INT16_MAX));
  default: return number;
  }
}

void VxDbEvalVariant::listFields(VxDbFields& fields)
{
  Int16 kind = type();
  fields.value(70, kind);
  // The default passed in fixes the type that is filed; an old value of another type is ignored
  // when reading.
  const auto file = [&](int code, auto value) {
    if (const auto* present = get<decltype(value)>())
      value = *present;
    fields.value(code, value);
    if (fields.isReading())
      m_value = value;
  };
  switch (kind)
  {
  case kNone: m_value = std::monostate(); break;
  case kDouble: file(40, 0.0); break;
  case kInt32: file(90, Int32(0)); break;
  case kInt16: file(71, Int16(0)); break;
  case kString: file(1, VxString()); break;
  default: fields.refuse(Velt::WrongKind); break;
  }
}
