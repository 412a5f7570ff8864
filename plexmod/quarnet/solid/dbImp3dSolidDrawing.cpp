// Drawing of solids: like any body, and together with the steps of the history where these are shown. For a draw on another thread,
// it is recorded beforehand whether steps are to be shown, whether there are several, and whether they can be used.

#include "dbImp3dSolid.h"

#include "dbFiler.h"
#include "giDraw.h"
#include "hostHelpers.h"
#include "solhist/dbShHistory.h"

// Steps cannot be drawn on other threads, so a solid that shows any is drawn on the main thread.
UInt32 VxDbImp3dSolid::setAttributes(VxGiDrawableTraits* traits)
{
  const UInt32 flags = VxDbImpModelerGeometry::setAttributes(traits);
  const bool drawsMore = m_primitivesHighlighted || historyShown();
  return drawsMore ? flags & ~VxGiDrawable::kParallelDraw : flags;
}

bool VxDbImp3dSolid::prepareForParallelDraw(VxDbDwgFiler* record)
{
  record->writeBool(historyShown());
  record->writeBool(hasHistory());
  record->writeBool(historyUsable());
  return VxDbImpModelerGeometry::prepareForParallelDraw(record);
}

namespace {

void drawSteps(const VxDbShHistory& history, VxGiWorldDraw& draw, const VxArray<Int64>* places)
{
  history.worldDraw(&draw, places);
}
void drawSteps(const VxDbShHistory& history, VxGiViewportDraw& draw, const VxArray<Int64>* places)
{
  history.viewportDraw(&draw, places);
}

}   // namespace

// Draws the steps that are shown or highlighted. If the history cannot be used, only the body is drawn.
template<class Draw>
void VxDbImp3dSolid::drawHistory(Draw& draw, bool withHighlighted)
{
  bool isShown = false, hasSteps = false, isUsable = false;
  if (VxDbDwgFiler* const record = parallelRecord(draw))
    for (bool* value : {&isShown, &hasSteps, &isUsable})
      record->readBool(*value);
  else
  {
    isShown = historyShown();
    hasSteps = hasHistory();
    isUsable = historyUsable();
  }
  isShown = isShown && draw.regenType() != VxGi::kHiddenLines;
  if (!(isShown || (withHighlighted && m_primitivesHighlighted)) || !hasSteps || !isUsable)
    return;
  if (hostInternalServices() && !hostInternalServices()->historyDrawReady())
    hostInternalServices()->prepareHistoryDraw();
  if (const OpenedHistory history(m_history, VxDb::kForRead); history)
    drawSteps(*history, draw, isShown ? nullptr : &m_highlightedPrimitives);
}

bool VxDbImp3dSolid::worldDraw(VxGiWorldDraw* draw)
{
  drawHistory(*draw, true);
  return VxDbImpModelerGeometry::worldDraw(draw);
}

void VxDbImp3dSolid::viewportDraw(VxGiViewportDraw* draw)
{
  drawHistory(*draw, false);
  VxDbImpModelerGeometry::viewportDraw(draw);
}
