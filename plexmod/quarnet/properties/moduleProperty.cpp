#include "moduleProperty.h"

void addMember(VxRxMemberCollectionBuilder& builder, const MemberRow& row)
{
  VxRxMember* const member = row.create(row.name);
  if (member)
  {
    VxRxAttributeCollection& attributes = member->attributes();
    if (row.unit != MemberUnit::none)
      attributes.add(new VxRxUnitTypeAttribute(row.unit));
    if (row.refersTo)
      attributes.add(new VxRxRefersToAttribute(row.refersTo));
    if (row.displayAs)
      attributes.add(new VxRxDisplayAsAttribute(row.displayAs));
    if (row.localizedName)
      attributes.add(new VxRxLocalizedNameAttribute(row.localizedName));
    if (row.description)
      attributes.add(new VxRxDescriptionAttribute(row.description, 1));
    if (row.category)
      attributes.add(new VxRxUiPlacementAttribute(row.category, row.order));
    if (row.comName)
      attributes.add(new VxRxCOMAttribute(row.comName));
    if (row.marker)
      attributes.add(row.marker());
  }
  builder.add(member);
}
