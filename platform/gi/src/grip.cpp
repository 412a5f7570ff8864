/*
 * Maintains the dimensions listed by a grip's application data; the list is created by the first
 * addition and holds each pointer once.
 */
#include "giDynDim.h"
#include "giGrip.h"

VXDB_DEFINE_CLASS(VxGripAppData)
VXDB_DEFINE_CLASS(VxGripArcAppData)

int VxGripAppData::addDimData(VxDbDimData* data)
{
  if (!dimData)
    dimData = new VxArray<VxDbDimData*>;
  const int place = dimData->find(data);
  return place < 0 ? dimData->append(data) : place;
}

void VxGripAppData::hideDimData() const
{
  if (dimData)
    for (VxDbDimData* const dimension : *dimData)
      dimension->flags |= VxDbDimData::kHidden;
}

void VxGripAppData::clearDimData()
{
  if (dimData)
    dimData->removeAll();
}
