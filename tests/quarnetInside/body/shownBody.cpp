// Tests of a body that can be drawn without belonging to an entity.
#include "body/shownBody.h"

#include "giRecorder.h"
#include "kelEdit.h"
#include "kernelTest.h"

namespace {

// The tests rest on the cube and the ball lying around the origin, so a cube of 10 reaches z = 5.
class ShownBodies : public KernelTest
{};

KelOwner<BODY> cube(double size)
{
  return KelOwner<BODY>(kelclient::box(size, size, size).release());
}

// Number of faces of a picture, and its greatest z.
struct Seen
{
  size_t faces = 0;
  double top = 0;
};

Seen seen(const ShownBody& shown)
{
  VxGiRecorder picture;
  picture.regenType(VxGi::kShaded);
  if (!shown.worldDraw(picture.worldDraw(), {}, nullptr))
    return {};
  Seen seen;
  for (const VxGiRecord& item : picture.records())
  {
    // Tests rely on one shell being drawn for each face: 6 for the cube, 1 for the ball.
    seen.faces += item.kind == VxGiRecord::Shell;
    for (const VxGePoint3d& point : item.points)
      seen.top = std::max(seen.top, point.z);
  }
  return seen;
}

}   // namespace

TEST_F(ShownBodies, PictureAndPartsFollowTheBody)
{
  const VxDbSubentId sixth(VxDb::kFaceSubentType, 6);
  ShownBody shown(cube(10));
  const ENTITY* const face = shown.parts().kelSubentPtr(sixth);
  EXPECT_NE(face, nullptr);
  EXPECT_EQ(shown.parts().kelSubentId(face), sixth);
  EXPECT_EQ(seen(shown).faces, 6);

  // The copy has a body of its own: moving it by 20 lifts its top from 5 to 25, while the first
  // one stays at 5.
  ShownBody copy = shown;
  EXPECT_TRUE(copy.transformBy(VxGeMatrix3d::translation({0, 0, 20})));
  EXPECT_NEAR(seen(copy).top, 25, 1e-9);
  EXPECT_NEAR(seen(shown).top, 5, 1e-9);

  // This alters the body directly, so changed() follows before the next drawing. The top goes from
  // 5 to 6.
  ASSERT_EQ(VxModeler::VxApp::offsetBody(shown.body(), 1), 0);
  shown.changed();
  EXPECT_NEAR(seen(shown).top, 6, 1e-9);

  BODY* ball = nullptr;
  ASSERT_EQ(VxModeler::VxApp::sphere(VxGePoint3d::kOrigin, 3, ball), 0);
  // Leaves an iteration over the old body unfinished, so that set() and take() have to cope with
  // it.
  shown.parts().startIter(VxDb::kFaceSubentType);
  shown.set(KelOwner<BODY>(ball));
  EXPECT_EQ(seen(shown).faces, 1);
  EXPECT_EQ(shown.parts().kelSubentPtr(sixth), nullptr);

  // take() hands back the same body that was set, and leaves an empty object that draws nothing
  // and refuses even the identity.
  const KelOwner<BODY> taken = shown.take();
  EXPECT_EQ(taken.get(), ball);
  EXPECT_FALSE(shown);
  EXPECT_EQ(seen(shown).faces, 0);
  EXPECT_TRUE(shown.parts().nextSubentId(VxDb::kFaceSubentType).isNull());
  EXPECT_FALSE(shown.transformBy(VxGeMatrix3d::kIdentity));
}
