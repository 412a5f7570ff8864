// Tests of revolved surfaces that follow their line, axis and angle.
#include "followedCurves.h"

#include "assoc/actions/dbAssocRevolvedSurfaceActionBody.h"
#include "assocDrag.h"
#include "dbSymbolTables.h"
#include "gePlane.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"
#include "vxText.h"

#include <fstream>
#include <regex>
#include <sstream>

namespace {

// Builds a quarter cylinder from a line at distance 3 from the z axis and checks that the surface
// follows when its line, axis or angle is edited, moved or read back from a file. The axis is
// either a line of the drawing or, with an empty path, one that belongs to no curve. Sizes are
// compared as areas, which are radius times angle times the line's length of 4, and places as
// extents or axis points.
class RevolvedActions : public FollowedCurves
{
protected:
  VxDbObjectId revolve(bool flipAxis) { return revolveAbout(pathOf(axis), flipAxis); }
  VxDbObjectId revolveAbout(const VxDbPathRef& axis, bool flipAxis = false)
  {
    VxDbObjectId id, action;
    command([&] {
      const VxDbObjectPointer<VxDbLine> profile(line);
      VxDbRevolveOptions options;
      auto* const surface = new VxDbRevolvedSurface;
      EXPECT_EQ(surface->createRevolvedSurface(profile.object(), {}, VxGeVector3d::kZAxis, pi / 2, 0, options), 0);
      id = post(drawing, surface);
      // The surface must be in the drawing before this call, because the action refers to it by
      // its id. Both steps share one command.
      EXPECT_EQ(VxDbAssocSurfaceActionFactory::createRevolvedSurfaceAction(id, pathOf(line), axis, pi / 2, 0, options,
                                                                           flipAxis, true, action),
                0);
    });
    return id;
  }
  double farthestY(const VxDbObjectId& id)
  {
    VxDbExtents extents;
    EXPECT_EQ(VxDbObjectPointer<VxDbEntity>(id)->getGeomExtents(extents), 0);
    // A quarter turn leaves one end of the extents near y = 0 and the other at 3 or -3. If the
    // upper end is not above 1, the surface lies on the negative side.
    return extents.maxPoint().y > 1 ? extents.maxPoint().y : extents.minPoint().y;
  }

  // These initializers run anew for each test, after the base class has been constructed, so the
  // drawing holds both lines before a test body starts.
  VxDbObjectId line = post(drawing, new VxDbLine({3, 0, 0}, {3, 0, 4}));
  VxDbObjectId axis = post(drawing, new VxDbLine({0, 0, 0}, {0, 0, 1}));
};

// The areas follow from the edits: 3 * pi/2 * 4 = 18.850, then radius 4 gives 25.133, and half a
// turn doubles that to 50.265. Setting the angle on the surface instead of on its action must
// reach the action as well.
TEST_F(RevolvedActions, FollowAxisAndAngle)
{
  const VxDbObjectId surface = revolve(false);
  EXPECT_NEAR(areaAt(surface), 18.850, 1e-3);
  edit<VxDbLine>(axis, [](VxDbLine& line) { line.transformBy(VxGeMatrix3d::translation({-1, 0, 0})); });
  EXPECT_NEAR(areaAt(surface), 25.133, 1e-3);
  edit<VxDbAssocRevolvedSurfaceActionBody>(
    makerOf(surface), [](VxDbAssocRevolvedSurfaceActionBody& maker) { EXPECT_EQ(maker.setRevolveAngle(pi), 0); });
  EXPECT_NEAR(areaAt(surface), 50.265, 1e-3);
  edit<VxDbRevolvedSurface>(surface,
                            [](VxDbRevolvedSurface& surface) { EXPECT_EQ(surface.setRevolveAngle(pi / 2), 0); });
  VxString text;
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocRevolvedSurfaceActionBody>(makerOf(surface))->revolveAngle(text, text), pi / 2);
  EXPECT_NEAR(areaAt(surface), 25.133, 1e-3);
}

TEST_F(RevolvedActions, TurnTheOtherWayAboutAFlippedAxis)
{
  EXPECT_NEAR(farthestY(revolve(false)), 3, 1e-3);
  EXPECT_NEAR(farthestY(revolve(true)), -3, 1e-3);
}

// The axis is no curve of the drawing. When the surface is moved without its line, the axis must stay, too.
TEST_F(RevolvedActions, MovesKeepTheSize)
{
  const VxDbObjectId surface = revolveAbout(VxDbPathRef());
  const VxGeMatrix3d moves[] = {VxGeMatrix3d::translation({2, 0, 0}),
                                VxGeMatrix3d::rotation(1, VxGeVector3d::kXAxis, {1, 2, 3}),
                                VxGeMatrix3d::mirroring(VxGePlane({5, 0, 0}, VxGeVector3d::kXAxis))};
  VxGeMatrix3d all;
  for (const VxGeMatrix3d& move : moves)
    for (const bool isDragged : {false, true})
      for (const bool together : {false, true})
      {
        SCOPED_TRACE(together);
        if (!together && move.det() < 0)
          continue;   // a surface that is mirrored alone loses its action
        const VxArray<VxDbObjectId> ids = together ? listOf({surface, line}) : listOf({surface});
        const auto transform = [&](VxDbEntity& entity) { EXPECT_EQ(entity.transformBy(move), 0); };
        if (isDragged)
          VxDbAssocDragSession(ids).end(transform);
        else
          command([&] {
            for (const VxDbObjectId& id : ids)
              transform(*VxDbObjectPointer<VxDbEntity>(id, VxDb::kForWrite).object());
          });
        // Moves add up over the whole test, the newest applied last. Those of the surface alone
        // are left out, as they must not shift the axis. After both joint translations by 2, the
        // point (0, 0, 2) is expected at (4, 0, 2).
        if (together)
          all.preMultBy(move);
        EXPECT_NEAR(areaAt(surface), 18.850, 1e-3) << isDragged;
        // This pointer is closed at the end of each pass, before the next move opens the surface
        // for writing.
        const VxDbObjectPointer<VxDbRevolvedSurface> turned(surface);
        EXPECT_TRUE(turned->getAxisPnt().isEqualTo(all * VxGePoint3d(0, 0, 2), VxGeTol(1e-6)));
      }
}

// Drawings of other programs may hold surfaces away from their profiles, together with a transformation that every
// rebuild must apply.
TEST_F(RevolvedActions, StayWhereTheirDrawingHasThem)
{
  // The right factor acts first: (3, 0, 4) is turned to (4, 0, -3) and then moved to (54, 0, -3).
  const VxGeMatrix3d apart =
    VxGeMatrix3d::translation({50, 0, 0}) * VxGeMatrix3d::rotation(pi / 2, VxGeVector3d::kYAxis, {});
  const VxDbObjectId base = post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0}));
  const VxDbObjectId surfaces[] = {extrude(base), revolveAbout(VxDbPathRef())};
  {
    // Both objects last for this block, so the surfaces move apart from their lines without their
    // actions reacting, and normal handling is back before the drawing is saved.
    const VxDbAssocTransformByNotifierEnabler quiet(false);
    const VxDbAssocDependencyNotificationDisabler unheard(true);
    for (const VxDbObjectId& id : surfaces)
      EXPECT_EQ(VxDbObjectPointer<VxDbEntity>(id, VxDb::kForWrite)->transformBy(apart), 0);
  }
  const VxString path = file("apart.dxf");
  ASSERT_EQ(drawing.saveDxf(path), 0);
  std::ifstream saved(vxToUtf8(path));
  std::string text((std::istreambuf_iterator<char>(saved)), {});
  std::ostringstream matrix;
  matrix << "$1  1\n";
  // The flag 0 that the pattern finds becomes 1, followed by the 16 numbers of the matrix row by
  // row, each after its group code 40. The shift by 50 is the fourth of them, at i = 3.
  for (int i = 0; i < 16; ++i)
    matrix << " 40\n" << apart(i / 4, i % 4) << '\n';
  const std::regex noMatrix(R"((VxDbAssocSurfaceActionBody\n *90\n.*\n *330\n.*\n *290\n.*\n *90\n.*\n *290\n) *0\n)");
  text = std::regex_replace(text, noMatrix, matrix.str());
  // The temporary stream is flushed and closed at the end of this statement, so the file is
  // complete when it is read.
  std::ofstream(vxToUtf8(path)) << text;

  VxDbDatabase read(false);
  ASSERT_EQ(read.readDxf(path), 0);
  const auto shapeOf = [&](int i) { return extentsOf(counterpart(read, surfaces[i])); };
  const VxDbExtents before[] = {shapeOf(0), shapeOf(1)};
  // An identity transformation changes no shape but touches the lines, so their surfaces are
  // rebuilt. Repeating it shows that the stored matrix is not applied on top of itself, which
  // would carry the surfaces further away each round.
  for (int round = 0; round < 3; ++round)
  {
    command(read, [&] {
      for (const VxDbObjectId& id : {base, line})
        VxDbObjectPointer<VxDbLine>(counterpart(read, id), VxDb::kForWrite)->transformBy(VxGeMatrix3d::kIdentity);
    });
    for (const int i : {0, 1})
    {
      EXPECT_TRUE(shapeOf(i).minPoint().isEqualTo(before[i].minPoint(), VxGeTol(1e-6))) << i;
      EXPECT_TRUE(shapeOf(i).maxPoint().isEqualTo(before[i].maxPoint(), VxGeTol(1e-6))) << i;
    }
  }
}

TEST_F(RevolvedActions, InputsAreDrawnAboveTheSurface)
{
  const VxDbObjectId surface = revolve(false);
  const VxDbObjectPointer<VxDbBlockTableRecord> block(surface.ownerId());
  VxDbSortentsTable* order = nullptr;
  ASSERT_EQ(block->getSortentsTable(VxDb::kForRead, false, order), 0);
  VxArray<VxDbObjectId> drawn;
  EXPECT_EQ(order->getFullDrawOrder(drawn), 0);
  // The table is held by a plain pointer and must be closed by hand, before an assertion can leave
  // the test.
  order->close();
  // The three are the surface, its line and its axis, with the lowest first.
  ASSERT_EQ(drawn.length(), 3);
  EXPECT_EQ(drawn[0], surface);
}

}   // namespace
