/*
 * Builds a helix in one drawing, writes that drawing to a file and reads it into a second one,
 * printing the length before and after so that the two can be compared. The handle from the first
 * drawing finds the helix in the second, and the picture is made from the second.
 */
#include "showHelix.h"

#include "check.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbSymbolTables.h"
#include "helix/dbHelix.h"
#include "vxText.h"

void showHelix(PictureSheet& sheet, const PictureSheet::Place& place)
{
  VxDbDatabase drawing;
  VxDbObjectId id;
  auto* const spring = new VxDbHelix;
  spring->setConstrain(VxDbHelix::kTurns);
  spring->setStartPoint({20, 0, 0});
  spring->setTopRadius(8);
  spring->setTurns(7);
  spring->setHeight(60);
  spring->createHelix();
  const double length = spring->totalLength();
  {
    const VxDbObjectPointer<VxDbBlockTableRecord> space(drawing.modelSpaceId(), VxDb::kForWrite);
    space->appendVxDbEntity(id, spring);
    spring->close();
  }
  aprintf(L"A helix with 7 turns: length %.3f\n", length);

  constexpr const wchar_t* kFile = L"out/helix.dwg";
  VxDbDatabase copy(false);
  VxDbObjectId read;
  // Each step runs only if the one before it returned Ok, so after a failed save no older file is
  // read.
  const bool saved = drawing.saveDrawing(kFile) == Velt::Ok;
  const bool back =
    saved && copy.readDrawing(kFile) == Velt::Ok && copy.getVxDbObjectId(read, false, id.handle()) == Velt::Ok;
  if (const VxDbObjectPointer<VxDbHelix> helix(read); back && helix)
  {
    aprintf(L"  saved as %s and read again: length %.3f\n", kFile, helix->totalLength());
    check(sheet.add(copy, VxGiViewport::along({2, -3, 1.2}, {0, 0, 1}), place));
  }
  else
    aprintf(L"  saving the drawing and reading it again has failed\n");
}
