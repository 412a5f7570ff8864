// A solid is drawn like any body, and where it shows its history, the steps as well. On a thread of its own a draw reads
// beforehand whether they are to be shown, whether there are several, and whether they can be used.

#include "dbImp3dSolid.h"

#include "dbFiler.h"
#include "giDraw.h"

// What is drawn beside the body is not ready for other threads.
UInt32 VxDbImp3dSolid::setAttributes(VxGiDrawableTraits* traits)
{
  const UInt32 flags = VxDbImpModelerGeometry::setAttributes(traits);
  const bool drawsMore = m_primitivesHighlighted || m_postLoadState != 0 || historyShown();
  return drawsMore ? flags & ~VxGiDrawable::kParallelDraw : flags;
}

bool VxDbImp3dSolid::prepareForParallelDraw(VxDbDwgFiler* record)
{
  record->writeBool(historyShown());
  record->writeBool(hasHistory());
  record->writeBool(historyUsable());
  return VxDbImpModelerGeometry::prepareForParallelDraw(record);
}

bool VxDbImp3dSolid::worldDraw(VxGiWorldDraw* draw)
{
  if (VxDbDwgFiler* const record = parallelRecord(*draw))
  {
    bool shown = false, several = false, usable = false;   // no solid has steps to draw
    for (bool* value : {&shown, &several, &usable})
      record->readBool(*value);
  }
  return VxDbImpModelerGeometry::worldDraw(draw);
}
