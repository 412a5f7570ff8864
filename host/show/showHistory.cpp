#include "showHistory.h"

#include "check.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "section/dbSection.h"
#include "solidFacts.h"
#include "stepValues.h"

#include <functional>

namespace {

constexpr const wchar_t* kDrawingFile = L"out/history.dwg";

VxDbObjectId recorded(VxDbDatabase& drawing, const std::function<Velt::ErrorStatus(VxDb3dSolid&)>& create)
{
  auto* const solid = new VxDb3dSolid;
  check(vxdbPostToDb(solid, &drawing));
  const VxDbObjectId id = solid->objectId();
  const Velt::ErrorStatus status = solid->setRecordHistory(true);
  const Velt::ErrorStatus created = status ? status : create(*solid);
  solid->close();
  check(created);
  return id;
}

}   // namespace

void showHistory(PictureSheet& sheet, const PictureSheet::Place& place)
{
  VxDbHostApplicationServices& host = **VxDbHostApplicationServices::getRefPtr();
  VxDbDatabase drawing, fresh(false);
  host.setWorkingDatabase(&drawing);
  const VxDbObjectId block = recorded(drawing, [](VxDb3dSolid& solid) { return solid.createBox(40, 30, 20); });
  const VxDbObjectId drill = recorded(drawing, [](VxDb3dSolid& solid) { return solid.createFrustum(40, 7, 7, 7); });
  check(VxDbObjectPointer<VxDb3dSolid>(block, VxDb::kForWrite)
          ->booleanOper(VxDb::kBoolSubtract, VxDbObjectPointer<VxDb3dSolid>(drill, VxDb::kForWrite).object()));
  tell(L"A drilled block with a history", *VxDbObjectPointer<VxDb3dSolid>(block));
  check(drawing.saveDrawing(kDrawingFile));

  host.setWorkingDatabase(&fresh);
  check(fresh.readDrawing(kDrawingFile));
  VxDbObjectId id;
  check(fresh.getVxDbObjectId(id, false, block.handle()));
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    check(setStepValue(*solid, 1, L"Length", 60.0));
    tell(L"  saved and read again, its length set to 60 in the history", *solid);
  }

  VxGePoint3dArray line;
  line.append({-40, 0, 0});
  line.append({40, 0, 0});
  auto* const section = new VxDbSection(line, {0, 0, 1});
  check(vxdbPostToDb(section, &fresh));
  section->enableLiveSection(true);
  section->close();
  check(sheet.add(fresh, VxGiViewport::along({2, -3, 2}, {0, 0, 1}), place));
  host.setWorkingDatabase(nullptr);
}
