// Cuts a pulley through its axis: shows it cut open, and draws the cut on a sheet.
#include "check.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "lineDrawing.h"
#include "pictureSheet.h"
#include "section/dbSection.h"
#include "section/dbSectionSettings.h"
#include "solid/db3dSolid.h"

#include <cmath>
#include <cstdio>

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDbDatabase drawing, sheet;
  auto* const pulley = new VxDb3dSolid;
  VxDb3dSolid groove, bore;
  check(vxdbPostToDb(pulley, &drawing));
  check(pulley->createFrustum(24, 40, 40, 40));
  check(groove.createTorus(44, 10));
  check(bore.createFrustum(50, 12, 12, 12));
  check(pulley->booleanOper(VxDb::kBoolSubtract, &groove));
  check(pulley->booleanOper(VxDb::kBoolSubtract, &bore));

  // The section cuts along the x axis and looks along the y axis. Its line runs from right to left, which turns the hatch
  // counterclockwise.
  VxGePoint3dArray line;
  line.append({50, 0, 0});
  line.append({-50, 0, 0});
  auto* const section = new VxDbSection(line, VxGeVector3d::kZAxis, VxGeVector3d::kYAxis);
  check(vxdbPostToDb(section, &drawing));
  using Settings = VxDbSectionSettings;
  VxDbObjectPointer<Settings> settings(section->getSettings(), VxDb::kForWrite);
  check(settings->setHatchPattern(Settings::k2dSection, Settings::kIntersectionFill, VxDbHatch::kPreDefined, L"LINES"));
  check(settings->setHatchAngle(Settings::k2dSection, Settings::kIntersectionFill, M_PI / 4));
  check(settings->setColor(Settings::k2dSection, Settings::kIntersectionBoundary, VxCmColor::fromIndex(1)));
  check(settings->setHiddenLine(Settings::k2dSection, Settings::kBackgroundLines, false));
  check(settings->setHiddenLine(Settings::k2dSection, Settings::kForegroundLines, false));
  check(settings.close());
  VxArray<VxDbObjectId> lines;
  check(addSection(sheet, *section, {pulley}, {}, &lines));
  check(section->enableLiveSection(true));
  check(section->close());
  check(pulley->close());

  PictureSheet picture(1200, 500);
  check(picture.add(drawing, VxGiViewport::along({1, -3, 2}, {0, 0, 1}), {0, 0, 600, 500}));
  check(picture.add(sheet, VxGiViewport::top(), {600, 0, 600, 500}));
  std::printf("%d lines\n", lines.length());
  return !picture.save("section.png");
}
