// A moulded cover: its sides have draft, its top follows a curved surface, and it is hollowed out from below. Prints which batteries
// fit into it.
#include "check.h"
#include "dbConvert.h"
#include "dbCurves.h"
#include "dbDatabase.h"
#include "dbServices.h"
#include "parts.h"
#include "pictureSheet.h"
#include "solid/db3dSolid.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"

#include <cmath>
#include <cstdio>

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDbDatabase drawing;
  (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(&drawing);   // the batteries are in no drawing
  auto* const cover = new VxDb3dSolid;
  check(vxdbPostToDb(cover, &drawing));
  check(cover->createBox(100, 60, 60));
  check(cover->transformBy(VxGeMatrix3d::translation({0, 0, 30})));
  std::vector<VxDbSubentId> sides = {faceAt(*cover, {50, 0, 30}), faceAt(*cover, {0, 30, 30}),
                                     faceAt(*cover, {-50, 0, 30}), faceAt(*cover, {0, -30, 30})};
  check(cover->taperFaces(pointersTo(sides), {0, 0, 0}, VxGeVector3d::kZAxis, 3 * M_PI / 180));
  const auto isUpright = [](const auto& edge) { return std::abs(edge.getMidPoint().z - 30) < 1; };
  check(filletEdges(*cover, edgesOf(*cover, isUpright), 12));

  // The surface is extruded along -y, so that its normal points down, to the part that is kept.
  VxDbArc arc({-20, 40, -90}, {0, -1, 0}, 125, M_PI / 4, 3 * M_PI / 4);
  VxDbSweepOptions options;
  VxDbExtrudedSurface surface;
  check(surface.createExtrudedSurface(&arc, {0, -80, 0}, options));
  VxDb3dSolid* above = nullptr;
  check(cover->getSlice(&surface, false, above));
  const auto isOnTop = [](const auto& edge) { return edge.getStartPoint().z > 1 && edge.getEndPoint().z > 1; };
  check(filletEdges(*cover, edgesOf(*cover, isOnTop), 5));
  std::vector<VxDbSubentId> open = {faceAt(*cover, {0, 0, 0})};
  check(cover->shellBody(pointersTo(open), -2));

  for (const double height : {16, 20, 24})
  {
    VxDb3dSolid battery, *common = nullptr;
    check(battery.createBox(70, 40, height));
    check(battery.transformBy(VxGeMatrix3d::translation({0, 0, height / 2})));
    bool interferes = false;
    check(cover->checkInterference(&battery, false, interferes, common));
    std::printf("a battery of height %.0f %s\n", height, interferes ? "does not fit" : "fits");
  }
  check(cover->close());

  PictureSheet picture(1200, 500);
  check(picture.add(drawing, VxGiViewport::along({1, -3, 2}, {0, 0, 1}), {0, 0, 600, 500}));
  check(picture.add(drawing, VxGiViewport::along({1, -3, -2}, {0, 0, 1}), {600, 0, 600, 500}));
  return !picture.save("cover.png");
}
