// Tests of creating extruded, revolved and swept surfaces by the functions of VxDbSurface, for the caller or in the
// working drawing.
#include "surfaceShapes.h"

#include "assocGeomRef.h"
#include "dbCurves.h"
#include "region/dbRegion.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/db3dProfile.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"
#include "surfaces/sweeps/dbSweptSurface.h"

namespace {

using SweptCreators = DrawnSolids;

// Creates the same extruded, revolved and swept surfaces in two ways, once as free objects for the
// caller and once posted to the working drawing, and compares their areas with the exact ones.
// Posting can also ask for an action that follows the profile, and the test shows which profiles
// permit that. The table keeps both ways side by side, and the cases after it cover missing,
// degenerate and free inputs and regions.
const VxGeVector3d up(0, 0, 1);

// The null subentity id makes the profile stand for the whole entity. It refers to the entity by
// id, so the profile stays tied to the drawing, unlike one made from a pointer to a free curve.
VxDb3dProfile profileOf(const VxDbObjectId& id)
{
  return VxDb3dProfile(VxDbFullSubentPath(id, VxDbSubentId()));
}

}   // namespace

TEST_F(SweptCreators, FreeAndPosted)
{
  // Must exist before the calls that return an id, since they post into the working drawing.
  WorkingDrawing working;
  const VxDbObjectId circleId = post(working.drawing, new VxDbCircle({}, up, 2)),
                     lineId = post(working.drawing, new VxDbLine({0, 0, 0}, {0, 0, 5})),
                     wallId = post(working.drawing, new VxDbLine({3, 0, 0}, {3, 0, 4}));
  VxDb3dProfile circle = profileOf(circleId), line = profileOf(lineId), wall = profileOf(wallId), none;
  VxDbSweepOptions sweep;
  VxDbRevolveOptions revolve;
  VxDbExtrudedSurface* extruded = nullptr;
  VxDbRevolvedSurface *turned = nullptr, *turnedAboutLine = nullptr;
  VxDbSweptSurface* swept = nullptr;
  VxDbObjectId id;
  // The circle of radius 2 moved by 5 gives 2 * 2 pi * 5 = 20 pi. The line of length 4 at distance
  // 3 gives 2 * 3 pi * 4 = 24 pi for a full turn, hence 6 pi for a quarter and 12 pi for a half.
  const struct
  {
    const char* what;
    double area;
    std::function<Velt::ErrorStatus(VxDbSurface*&)> create;
    std::function<Velt::ErrorStatus(bool)> post;
  } cases[] = {
    {"extruded", 20 * pi,
     [&](VxDbSurface*& made) {
       // The function takes a pointer of the exact class by reference, which a base pointer cannot
       // bind to, so the result is passed on in a second step.
       const Velt::ErrorStatus status = VxDbSurface::createExtrudedSurface(&circle, {0, 0, 5}, sweep, extruded);
       made = extruded;
       return status;
     },
     [&](bool follows) {
       return VxDbSurface::createExtrudedSurface(&circle, {0, 0, 5}, sweep, follows, id);
     }},
    {"revolved", 6 * pi,
     [&](VxDbSurface*& made) {
       const Velt::ErrorStatus status = VxDbSurface::createRevolvedSurface(&wall, {}, up, pi / 2, 0, revolve, turned);
       made = turned;
       return status;
     },
     [&](bool follows) { return VxDbSurface::createRevolvedSurface(&wall, {}, up, pi / 2, 0, revolve, follows, id); }},
    {"about a line", 12 * pi,
     [&](VxDbSurface*& made) {
       const Velt::ErrorStatus status =
         VxDbSurface::createRevolvedSurface(&wall, &line, true, pi, 0, revolve, turnedAboutLine);
       made = turnedAboutLine;
       // The line runs up from 0 to 5. The flag reverses it, and the axis keeps the length of the
       // line.
       EXPECT_EQ(turnedAboutLine->getAxisVec(), VxGeVector3d(0, 0, -5));
       return status;
     },
     [&](bool follows) { return VxDbSurface::createRevolvedSurface(&wall, &line, true, pi, 0, revolve, follows, id); }},
    {"swept", 20 * pi,
     [&](VxDbSurface*& made) {
       const Velt::ErrorStatus status = VxDbSurface::createSweptSurface(&circle, &line, sweep, swept);
       made = swept;
       return status;
     },
     [&](bool follows) { return VxDbSurface::createSweptSurface(&circle, &line, sweep, follows, id); }},
  };
  for (const auto& one : cases)
  {
    VxDbSurface* made = nullptr;
    ASSERT_EQ(one.create(made), 0) << one.what;
    const std::unique_ptr<VxDbSurface> owner(made);
    // A null id shows that the first way has put nothing into a drawing.
    EXPECT_TRUE(made->objectId().isNull()) << one.what;
    EXPECT_NEAR(areaOf(*made), one.area, 1e-6) << one.what;
    EXPECT_EQ(one.post(false), 0) << one.what;
    EXPECT_NEAR(areaOf(*VxDbObjectPointer<VxDbSurface>(id).object()), one.area, 1e-6) << one.what;
    const Velt::ErrorStatus status = one.post(true);
    // The action may be refused for some kinds, but then no surface may stay behind either.
    EXPECT_EQ(status == 0, id.isValid()) << one.what << ": nothing stays without the action that was asked for";
    // Opening fails for a null id or another class, so the block runs only for an extruded
    // surface.
    if (const VxDbObjectPointer<VxDbExtrudedSurface> followed(id); followed)
    {
      const std::unique_ptr<VxDb3dProfile> source(followed->sweepProfile());
      VxDbPathRef path;
      EXPECT_EQ(source->getPathRef(path), 0);
      EXPECT_TRUE(path.isReferencePath()) << "the profile is the one in the drawing";
    }
  }

  // A profile that is not in a drawing cannot be followed by an action.
  VxDbLine alone({3, 0, 0}, {3, 0, 4}), point({1, 1, 1}, {1, 1, 1});
  VxDb3dProfile free(&alone), noAxis(&point);
  // Without an action a free profile will do. This call also leaves a valid id, so the null id
  // after the next one shows that a refusal clears it.
  EXPECT_EQ(VxDbSurface::createExtrudedSurface(&free, {1, 1, 0}, sweep, false, id), 0);
  EXPECT_EQ(VxDbSurface::createExtrudedSurface(&free, {1, 1, 0}, sweep, true, id), Velt::InvalidInput);
  EXPECT_TRUE(id.isNull());
  EXPECT_EQ(VxDbSurface::createSweptSurface(&circle, &none, sweep, swept), Velt::InvalidInput);
  EXPECT_EQ(swept, nullptr);
  // The axis is a line whose ends coincide, so it has no direction.
  EXPECT_EQ(VxDbSurface::createRevolvedSurface(&wall, &noAxis, false, pi, 0, revolve, turned), Velt::InvalidInput);
  EXPECT_EQ(turned, nullptr);

  // No action can follow a region.
  VxArray<VxDbRegion*> regions;
  ASSERT_EQ(VxDbRegion::createFromCurves(listOf<VxDbEntity*>({circle.entity()}), regions), 0);
  VxDb3dProfile area = profileOf(post(working.drawing, regions[0]));
  EXPECT_EQ(VxDbSurface::createExtrudedSurface(&area, {0, 0, 5}, sweep, true, id), 0);
  // Only the side is made, as for the circle; caps would add 4 pi each.
  EXPECT_NEAR(areaAt(id), 20 * pi, 1e-6);
  // Unlike the free curve, a region is accepted when an action is asked for, and the surface is
  // simply posted without one.
  EXPECT_TRUE(VxDbObjectPointer<VxDbSurface>(id)->creationActionBodyId().isNull());
}
