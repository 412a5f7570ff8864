// Redraws the profile of a recorded solid: a channel in three sizes, all with the fillets and the colour of the first one.
#include "check.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbPolyline.h"
#include "dbServices.h"
#include "parts.h"
#include "pictureSheet.h"
#include "solid/db3dSolid.h"
#include "solids.h"
#include "stepValues.h"
#include "surfaces/options/dbSweepOptions.h"

#include <cstdio>
#include <memory>

namespace {

// The corners run counterclockwise around a channel that is open at the top. The height must
// exceed the wall and the width twice the wall, or the outline crosses itself. With 40, 30 and 5
// it encloses 40 * 30 - 30 * 25 = 450, so a length of 80 gives 36000 before the fillets.
std::unique_ptr<VxDbPolyline> outline(double width, double height, double wall)
{
  auto line = std::make_unique<VxDbPolyline>();
  const VxGePoint2d corners[] = {
    {0, 0},       {width, 0},     {width, height}, {width - wall, height}, {width - wall, wall},
    {wall, wall}, {wall, height}, {0, height}};
  for (const VxGePoint2d& corner : corners)
    check(line->addVertexAt(line->numVerts(), corner));
  line->setClosed(true);
  return line;
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDbDatabase drawing;
  (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(&drawing);   // the first channel is in no drawing
  VxDb3dSolid channel;
  VxDbSweepOptions options;
  // Recording must be on before the extrusion, which thereby becomes step 1, whose profile each
  // copy replaces.
  check(channel.setRecordHistory(true));
  check(channel.createExtrudedSolid(outline(40, 30, 5).get(), {0, 0, 80}, options));
  check(channel.setSubentColor(faceAt(channel, {20, 5, 40}), VxCmColor::fromIndex(1)));
  // Both edges are found before the fillet changes the body and its ids. They are inner corners,
  // so the fillets add material.
  check(filletEdges(channel, {edgeNear(channel, {5, 5, 40}), edgeNear(channel, {35, 5, 40})}, 4));

  // The places leave gaps: the channels cover 0 to 40, 60 to 130 and 165 to 215 along x.
  const double sizes[][4] = {{40, 30, 5, 0}, {70, 20, 5, 60}, {50, 60, 10, 165}};   // width, height, wall, place
  for (const auto& [width, height, wall, place] : sizes)
  {
    auto* const copy = static_cast<VxDb3dSolid*>(channel.clone());
    check(vxdbPostToDb(copy, &drawing));
    check(setStepProfile(*copy, 1, *outline(width, height, wall)));
    check(copy->transformBy(VxGeMatrix3d::translation({place, 0, 0})));
    std::printf("volume %.1f\n", volumeOf(*copy));
    check(copy->close());
  }

  PictureSheet picture(1200, 600);
  check(picture.add(drawing, VxGiViewport::along({1, 2, 3}, {0, 1, 0}), {0, 0, 1200, 600}));
  return !picture.save("profile.png");
}
