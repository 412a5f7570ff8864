// Tests of how much work it is to keep surfaces up to date: as much as has changed, whatever else the drawing holds.
#include "followedCurves.h"

#include "costs.h"
#include "dbClone.h"

namespace {

using ManyActions = FollowedCurves;

// A drawing with `count` lines, each with a surface that follows it. `change` edits the last line.
struct Filled
{
  // Only the last line and its surface stay in the fields, so `count` must be at least 1 for
  // change() to have a line to open.
  Filled(int count)
  {
    for (int i = 0; i < count; ++i)
    {
      line = post(drawing, new VxDbLine({0, 0, 10.0 * i}, {10, 0, 10.0 * i}));
      surface = FollowedCurves::extrude(drawing, line);
    }
  }
  // The end point alternates between two places so that repeated calls each change the line: the
  // first call counts to 1 and sets x = 12, the second counts to 2 and sets x = 10.
  void change()
  {
    vxdbBeginUndoGroup(&drawing);
    VxDbObjectPointer<VxDbLine>(line, VxDb::kForWrite)->setEndPoint({++step % 2 ? 12.0 : 10.0, 0, 0});
    vxdbEndUndoGroup(&drawing);
  }

  VxDbDatabase drawing;
  VxDbObjectId line, surface;
  int step = 0;
};

TEST_F(ManyActions, OneChangeCostsTheSameAmongMany)
{
  // One line changes in either drawing, but the larger one holds a hundred times as many lines and
  // surfaces that must not add to the work.
  Filled few(5), many(500);
  EXPECT_TRUE(takesAtMost(
    10, [&] { many.change(); }, [&] { few.change(); }, 5));

  ASSERT_EQ(many.drawing.saveDrawing(file("many")), 0);
  // Counted while the bodies of both drawings are alive, so any body restored by reading would
  // show as a difference.
  const size_t before = VxModeler::liveEntities();
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(file("many")), 0);
  EXPECT_EQ(VxModeler::liveEntities(), before) << "no body was restored, no action has run";
}

TEST_F(ManyActions, PaintedWallsFollowALineOfManyCorners)
{
  // Posts a closed polyline with walls on it and returns a function that bends it again. The
  // corners are all added at the origin first, and `bend` then puts them in place.
  const auto reshaped = [&](int corners) {
    auto* const line = new VxDbPolyline;
    for (int i = 0; i < corners; ++i)
      line->addVertexAt(i, {});
    line->setClosed(true);
    const auto bend = [corners, waves = 1.0](VxDbPolyline& line) mutable {
      // Goes from 1 to 2 and back on each call of the same object. The first call swings the
      // radius by 1 about 10, the next by 0.5.
      waves = 3 - waves;
      for (int i = 0; i < corners; ++i)
      {
        const double angle = 2 * pi * i / corners, radius = 10 + 0.5 * waves * std::sin(7 * angle);
        line.setPointAt(i, {radius * std::cos(angle), radius * std::sin(angle)});
      }
    };
    // The call operator of std::function is const, so the closure returned below can hold `change`
    // without being mutable, though `bend` alters its own state.
    std::function<void(VxDbPolyline&)> change = bend;
    change(*line);
    const VxDbObjectId id = post(drawing, line);
    // A closed line has as many walls as corners, and faces count from 1. Every face gets a
    // colour, so each new shape has to carry them all over.
    edit<VxDbSurface>(FollowedCurves::extrude(drawing, id), [corners](VxDbSurface& walls) {
      for (int i = 1; i <= corners; ++i)
        EXPECT_EQ(walls.setSubentColor(VxDbSubentId(VxDb::kFaceSubentType, i), VxCmColor::fromIndex(UInt16(i % 200))),
                  0);
    });
    return [this, id, change] { edit<VxDbPolyline>(id, change); };
  };
  const auto few = reshaped(100), many = reshaped(1000);
  EXPECT_TRUE(growsLinearly(10, many, few));
}

TEST_F(ManyActions, ALineIsCopiedWithAllThatFollowIt)
{
  // The line comes first in the list, followed by all the surfaces extruded from it, so cloning
  // the list copies a source together with its followers.
  const auto lineWithWalls = [&](int count) {
    VxArray<VxDbObjectId> all = listOf({post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0}))});
    for (int i = 0; i < count; ++i)
      all.append(FollowedCurves::extrude(drawing, all[0]));
    return all;
  };
  const auto copy = [&](const VxArray<VxDbObjectId>& all) {
    VxDbIdMapping mapping;
    command([&] { EXPECT_EQ(drawing.deepClone(all, drawing.modelSpaceId(), mapping), 0); });
  };
  const VxArray<VxDbObjectId> few = lineWithWalls(20), many = lineWithWalls(200);
  EXPECT_TRUE(growsLinearly(
    10, [&] { copy(many); }, [&] { copy(few); }));
}

TEST_F(ManyActions, ASurfaceIsCopiedWithAllItsCuts)
{
  const auto withCuts = [&](int count) {
    VxArray<VxDbObjectId> all = listOf({post(drawing, square().release())});
    for (int i = 0; i < count; ++i)
    {
      // The radii grow from 1 to just below 4, so no two cuts are the same. With 10 cuts they are
      // 1, 1.3 and so on up to 3.7.
      all.append(post(drawing, new VxDbCircle({5, 5, 1}, {0, 0, 1}, 1 + 3.0 * i / count)));
      trim(all[0], {all.last()});
    }
    return all;
  };
  const auto copy = [&](const VxArray<VxDbObjectId>& all) {
    VxDbIdMapping mapping;
    command([&] { EXPECT_EQ(drawing.deepClone(all, drawing.modelSpaceId(), mapping), 0); });
    // The copy must have as many actions writing to it as the original. This relies on the first
    // pair of the mapping being that of the surface, which is first in the list.
    EXPECT_EQ(writersOn(all[0]).size(), writersOn(mapping.pairs().front().value()).size());
  };
  const VxArray<VxDbObjectId> few = withCuts(10), many = withCuts(100);
  EXPECT_TRUE(takesAtMost(
    100, [&] { copy(many); }, [&] { copy(few); }));
}

}   // namespace
