/*
 * Looks up the live section through the section manager of a drawing and returns it only if
 * nothing rules it out, with an empty pointer standing for each reason not to cut.
 */
#include "liveSection.h"

#include "dbDatabase.h"
#include "dbImpObject.h"
#include "dbSectionManager.h"
#include "dbStub.h"
#include "dbSymbolTables.h"
#include "hostHelpers.h"
#include "sectionStyles.h"

VxDbObjectPointer<VxDbSection> liveSectionOf(const VxDbImpObject& drawn, VxDbDatabase* itsDrawing)
{
  VxDbObjectPointer<VxDbSection> section;
  const bool isOnItsOwn = itsDrawing && itsDrawing->xrefBlockId().isNull();
  VxDbDatabase* const drawing = isOnItsOwn ? itsDrawing : workingDatabase();
  if (vxdbIsVeltSectionDisabled() || associativePersistenceIsOff() || !drawing ||
      (drawn.isResident() && drawn.stub()->vpVis()))
    return section;
  VxDbSectionManager* manager = nullptr;
  if (drawing->getSectionManager(manager, VxDb::kForRead) || !manager)
    return section;
  VxDbObjectId id;
  // The status is not needed: an id that was not set stays null and ends the search below.
  manager->getLiveSection(id);
  manager->close();
  if (id.isNull() || section.open(id))
    return section;
  if (const VxDbObjectPointer<VxDbLayerTableRecord> layer(section->layerId()); layer && layer->isFrozen())
    section.close();
  return section;
}
