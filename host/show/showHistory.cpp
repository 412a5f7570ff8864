/*
 * Drills a block while its history is recorded, saves it and reads it into a second drawing, where
 * one step gets a new length and a live section is switched on for the picture. The host's working
 * database is set to the drawing in use before objects are made or read there, and cleared at the
 * end.
 */
#include "showHistory.h"

#include "check.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "section/dbSection.h"
#include "solidFacts.h"
#include "stepValues.h"

namespace {

constexpr const wchar_t* kDrawingFile = L"out/history.dwg";

}   // namespace

void showHistory(PictureSheet& sheet, const PictureSheet::Place& place)
{
  VxDbHostApplicationServices& host = **VxDbHostApplicationServices::getRefPtr();
  VxDbDatabase drawing, fresh(false);
  host.setWorkingDatabase(&drawing);
  auto* const block = new VxDb3dSolid;
  VxDb3dSolid drill;
  check(vxdbPostToDb(block, &drawing));
  // Recording is switched on before either solid has a shape, so box, cylinder and subtraction all
  // happen with it on.
  for (VxDb3dSolid* const solid : {block, &drill})
    check(solid->setRecordHistory(true));
  check(block->createBox(40, 30, 20));
  check(drill.createFrustum(40, 7, 7, 7));
  check(block->booleanOper(VxDb::kBoolSubtract, &drill));
  tell(L"A drilled block with a history", *block);
  const VxDbObjectId blockId = block->objectId();
  check(block->close());
  check(drawing.saveDrawing(kDrawingFile));

  host.setWorkingDatabase(&fresh);
  check(fresh.readDrawing(kDrawingFile));
  VxDbObjectId id;
  check(fresh.getVxDbObjectId(id, false, blockId.handle()));
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    check(setStepValue(*solid, 1, L"Length", 60.0));
    tell(L"  saved and read again, its length set to 60 in the history", *solid);
  }

  VxGePoint3dArray line;
  // The line is 80 long and so reaches beyond the block's new length of 60.
  line.append({-40, 0, 0});
  line.append({40, 0, 0});
  auto* const section = new VxDbSection(line, {0, 0, 1});
  check(vxdbPostToDb(section, &fresh));
  section->enableLiveSection(true);
  section->close();
  check(sheet.add(fresh, VxGiViewport::along({2, -3, 2}, {0, 0, 1}), place));
  host.setWorkingDatabase(nullptr);
}
