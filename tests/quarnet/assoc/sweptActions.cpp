// Tests of swept surfaces that follow their profile, path and values.
#include "followedCurves.h"

#include "assoc/actions/dbAssocSweptSurfaceActionBody.h"
#include "assoc/surfaceValueProviders.h"
#include "dbSpline.h"
#include "surfaces/sweeps/dbSweptSurface.h"

#include <cmath>

namespace {

class SweptActions : public FollowedCurves
{
protected:
  VxDbObjectId sweep(const VxDbObjectId& profile, const VxDbObjectId& path,
                     VxDbSweepOptions::AlignOption align = VxDbSweepOptions::kNoAlignment)
  {
    VxDbObjectId surface, action;
    command([&] {
      const VxDbObjectPointer<VxDbEntity> swept(profile), along(path);
      VxDbSweepOptions options;
      options.setAlign(align);
      auto* const made = new VxDbSweptSurface;
      EXPECT_EQ(made->createSweptSurface(swept.object(), along.object(), options), 0);
      surface = post(drawing, made);
      EXPECT_EQ(VxDbAssocSurfaceActionFactory::createSweptSurfaceAction(surface, pathOf(profile), pathOf(path), options,
                                                                        true, action),
                0);
    });
    return surface;
  }
};

TEST_F(SweptActions, FollowPathAndScale)
{
  const VxDbObjectId circle = post(drawing, new VxDbCircle({0, 0, 0}, VxGeVector3d::kZAxis, 1));
  const VxDbObjectId path = post(drawing, new VxDbLine({0, 0, 0}, {0, 0, 10})), surface = sweep(circle, path);
  EXPECT_NEAR(areaAt(surface), 62.832, 1e-3);
  edit<VxDbLine>(path, [](VxDbLine& line) { line.setEndPoint({0, 0, 20}); });
  EXPECT_NEAR(areaAt(surface), 125.664, 1e-3);
  edit<VxDbAssocSweptSurfaceActionBody>(
    makerOf(surface), [](VxDbAssocSweptSurfaceActionBody& maker) { EXPECT_EQ(maker.setScaleFactor(2), 0); });
  EXPECT_NEAR(areaAt(surface), 188.731, 1e-3);

  // Values can be set through the value provider, as any kind of number.
  const VxDbObjectPointer<VxDbSweptSurface> open(surface, VxDb::kForWrite);
  auto* const provider = static_cast<VxDbAssocValueProviderPE*>(open->queryX(VxDbAssocValueProviderPE::desc()));
  ASSERT_TRUE(provider);
  EXPECT_EQ(provider->isA(), VxDbAssocSweptSurfaceValueProviderPE::desc());
  EXPECT_EQ(provider->setValue(open.object(), L"ScaleFactor", Int16(1)), 0);
  EXPECT_NEAR(areaOf(*open.object()), 125.664, 1e-3);
  EXPECT_EQ(provider->setValue(open.object(), L"ScaleFactor", L"1"), Velt::WrongKind);
  EXPECT_FALSE(provider->canSetValue(open.object(), L"scalefactor"));
}

// The profile is twisted by half a turn along the path, or rotated by a quarter turn from the start.
TEST_F(SweptActions, TurnTheirProfile)
{
  using Maker = VxDbAssocSweptSurfaceActionBody;
  const VxDbObjectId line = post(drawing, new VxDbLine({-1, 0, 0}, {1, 0, 0})),
                     path = post(drawing, new VxDbLine({0, 0, 0}, {0, 0, 10}));
  VxDbObjectId surface, action;
  command([&] {
    VxDbSweepOptions options;
    auto* const swept = new VxDbSweptSurface;
    EXPECT_EQ(swept->createSweptSurface(VxDbObjectPointer<VxDbEntity>(line).object(),
                                        VxDbObjectPointer<VxDbEntity>(path).object(), options),
              0);
    surface = post(drawing, swept);
    EXPECT_EQ(Maker::createInstance(surface, pathOf(line), pathOf(path), options, true, action), 0);
  });
  const auto expect = [&](double area, const VxGePoint3d& corner) {
    EXPECT_NEAR(areaAt(surface), area, 1e-3);
    EXPECT_TRUE(extentsOf(surface).maxPoint().isEqualTo(corner, VxGeTol(1e-3)));
  };
  VxString text;
  const double slope = pi / 10;   // slope of a helicoid at its rim
  edit<Maker>(makerOf(surface), [](Maker& maker) { EXPECT_EQ(maker.setTwistAngle(pi), 0); });
  expect(10 * (std::sqrt(1 + slope * slope) + std::asinh(slope) / slope), {1, 1, 10});
  edit<Maker>(makerOf(surface), [&](Maker& maker) {
    EXPECT_EQ(maker.twistAngle(text, text), pi);
    EXPECT_EQ(maker.setTwistAngle(0), 0);
    EXPECT_EQ(maker.setAlignAngle(pi / 2), 0);
  });
  expect(20, {0, 1, 10});
}

TEST_F(SweptActions, ProfilesStayPerpendicularToThePath)
{
  // A straight polyline gets another vertex off its line, and loses it again.
  const auto postPolyline = [&] {
    auto* const polyline = new VxDbPolyline;
    polyline->addVertexAt(0, {2, 0});
    polyline->addVertexAt(1, {0, 0});
    return post(drawing, polyline);
  };
  const VxDbObjectId profile = postPolyline(), leaning = post(drawing, new VxDbLine({}, {0, 3, 4}));
  const VxDbObjectId walls = sweep(profile, leaning, VxDbSweepOptions::kAlignSweepEntityToPath);
  EXPECT_NEAR(areaAt(walls), 10, 1e-6);
  edit<VxDbPolyline>(profile, [](VxDbPolyline& line) { line.addVertexAt(2, {0, 1}); });
  EXPECT_NEAR(areaAt(walls), 15, 1e-6);
  edit<VxDbPolyline>(profile, [](VxDbPolyline& line) { line.removeVertexAt(2); });
  EXPECT_NEAR(areaAt(walls), 10, 1e-6);

  // The new corner must also be where it was drawn if the path leads down.
  const VxDbObjectId hanging = postPolyline(), down = post(drawing, new VxDbLine({}, {0, 0, -5}));
  const VxDbObjectId curtain = sweep(hanging, down, VxDbSweepOptions::kAlignSweepEntityToPath);
  edit<VxDbPolyline>(hanging, [](VxDbPolyline& line) { line.addVertexAt(2, {0, 1}); });
  EXPECT_NEAR(extentsOf(curtain).maxPoint().y, 1, 1e-6);

  // The radius of the arc changes, and the strip on it must stay perpendicular to the arc's plane.
  const VxDbObjectId arc = post(drawing, new VxDbArc({-10, 0, 0}, {0, -1, 0}, 10, 0, 1));
  const VxDbObjectId strip =
    sweep(post(drawing, new VxDbLine({}, {0, 2, 0})), arc, VxDbSweepOptions::kAlignSweepEntityToPath);
  EXPECT_NEAR(areaAt(strip), 20, 1e-6);
  edit<VxDbArc>(arc, [](VxDbArc& path) {
    path.setCenter({-20, 0, 0});
    path.setRadius(20);
  });
  EXPECT_NEAR(areaAt(strip), 40, 1e-6);
}

// A path of joined lines and arcs makes a face for each of them, any other curve makes one face. When a change of the path divides
// the face, the offset must keep its colours.
TEST_F(SweptActions, TheirOffsetsKeepColoursWhenWallsAreDivided)
{
  const double knots[] = {0, 0, 0, 1, 1, 2, 2, 3, 3, 3};
  VxArray<double> weights;
  for (const double weight : {1.0, 1.0, 1.0, std::sqrt(0.5), 1.0, 1.0, 1.0})
    weights.append(weight);
  const VxGePoint3d straight(15, 0, 15), bent(15, 0, 17);
  const VxDbObjectId line = post(drawing, new VxDbLine({0, -1, 0}, {0, 1, 0})),
                     path =
                       post(drawing,
                            new VxDbSpline(
                              2, true, false, false,
                              pointsOf({{0, 0, 0}, {0, 0, 5}, {0, 0, 10}, {0, 0, 15}, {5, 0, 15}, {10, 0, 15}, bent}),
                              VxGeKnotVector(10, knots), weights));
  const VxDbObjectId strip = sweep(line, path), offset = post(drawing, square().release());
  VxDbObjectId action;
  command(
    [&] { EXPECT_EQ(VxDbAssocSurfaceActionFactory::createOffsetSurfaceAction(offset, strip, 0.5, action, true), 0); });
  edit<VxDbSurface>(offset, [](VxDbSurface& offset) {
    EXPECT_EQ(offset.setSubentColor(VxDbSubentId(VxDb::kFaceSubentType, 1), VxCmColor::fromIndex(5)), 0);
  });
  for (const int walls : {3, 1})
  {
    edit<VxDbSpline>(path, [&](VxDbSpline& path) { path.setControlPointAt(6, walls == 1 ? bent : straight); });
    int painted = 0;
    for (int wall = 1; wall <= 3; ++wall)
    {
      VxCmColor color;
      const VxDbSubentId face(VxDb::kFaceSubentType, wall);
      painted += !VxDbObjectPointer<VxDbSurface>(offset)->getSubentColor(face, color) && color.colorIndex() == 5;
    }
    EXPECT_EQ(painted, walls);
  }
}

// A profile on a circular path must stay on its side, inward or outward, wherever on the circle it was drawn. When the path is
// erased, the surfaces keep their shape.
TEST_F(SweptActions, ProfilesStayOnTheirSideOfARing)
{
  const VxGeVector3d up = VxGeVector3d::kZAxis;
  for (const double angle : {0., 2., 4.})
    for (const VxDbSweepOptions::AlignOption align :
         {VxDbSweepOptions::kAlignSweepEntityToPath, VxDbSweepOptions::kTranslateSweepEntityToPath,
          VxDbSweepOptions::kTranslatePathToSweepEntity})
    {
      SCOPED_TRACE(testing::Message() << angle << ' ' << align);
      const VxGeVector3d outward(std::cos(angle), std::sin(angle), 0);
      const VxDbObjectId ring = post(drawing, new VxDbCircle({}, up, 10)),
                         line = post(drawing, new VxDbLine(VxGePoint3d() + outward * 10, VxGePoint3d() + outward * 12)),
                         bow =
                           post(drawing, new VxDbArc(VxGePoint3d() + outward * 11, outward.crossProduct(up), 1, 0, pi));
      const VxDbObjectId strip = sweep(line, ring, align), gutter = sweep(bow, ring, align);
      EXPECT_NEAR(areaAt(strip), 44 * pi, 1e-4);
      EXPECT_NEAR(areaAt(gutter), 22 * pi * pi, 1e-4);
      edit<VxDbLine>(line, [&](VxDbLine& line) { line.setEndPoint(VxGePoint3d() + outward * 13); });
      EXPECT_NEAR(areaAt(strip), 69 * pi, 1e-4);
      edit<VxDbCircle>(ring, [](VxDbCircle& ring) { ring.setCenter({1, 2, 3}); });
      EXPECT_NEAR(areaAt(strip), 69 * pi, 1e-4);
      EXPECT_NEAR(areaAt(gutter), 22 * pi * pi, 1e-4);
    }

  // A profile that is rotated about its foot leads inward.
  for (const double angle : {0., 2., 4.})
  {
    const VxGePoint3d foot(10 * std::cos(angle), 10 * std::sin(angle), 0);
    const VxGeVector3d outward = foot.asVector() / 10;
    const VxDbObjectId bow = post(drawing, new VxDbArc(foot + outward, outward.crossProduct(up), 1, 0, pi)),
                       gutter = sweep(bow, post(drawing, new VxDbCircle({}, up, 10)),
                                      VxDbSweepOptions::kTranslateSweepEntityToPath);
    edit<VxDbArc>(bow, [&](VxDbArc& bow) { bow.transformBy(VxGeMatrix3d::rotation(pi, up, foot)); });
    EXPECT_NEAR(areaAt(gutter), 18 * pi * pi, 1e-4) << angle;
  }
}

}   // namespace
