/*
 * Checks the copies that makeProfileEntityCopy makes of profiles: the caller owns them, they lose
 * their thickness while the source keeps its own, and no entity gives no copy.
 */
#include "surfaces/profiles/db3dProfileData.h"

#include "dbPolyline.h"

#include <gtest/gtest.h>

#include <memory>

TEST(ProfileCopies, HaveNoThickness)
{
  VxDbLine line({0, 0, 0}, {1, 0, 0});
  line.setThickness(5);
  const std::unique_ptr<VxDbEntity> copy(makeProfileEntityCopy(&line));
  ASSERT_NE(VxDbLine::cast(copy.get()), nullptr);
  EXPECT_EQ(VxDbLine::cast(copy.get())->thickness(), 0);
  EXPECT_EQ(line.thickness(), 5);
  EXPECT_EQ(makeProfileEntityCopy(nullptr), nullptr);
}

TEST(ProfileCopies, AreInTheFormThatIsSwept)
{
  VxGePoint3dArray points;
  points.append({0, 0, 0});
  points.append({3, 0, 4});
  // Two points make a single straight segment, which is expected back as a line and not as a
  // polyline.
  const VxDb3dPolyline polyline(VxDb::kSimplePoly, points);
  const std::unique_ptr<VxDbEntity> copy(makeProfileEntityCopy(&polyline));
  EXPECT_NE(VxDbLine::cast(copy.get()), nullptr);
}
