#include "rxAttributes.h"

Velt::ErrorStatus VxRxAttributeCollection::add(VxRxAttribute* attribute)
{
  if (!attribute)
    return Velt::InvalidInput;
  m_attributes.emplace_back(attribute);
  return Velt::Ok;
}

VxRxAttribute* VxRxAttributeCollection::get(const VxRxClass* attributeClass) const
{
  for (const auto& attribute : m_attributes)
    if (attribute->isKindOf(attributeClass))
      return attribute.get();
  return nullptr;
}
