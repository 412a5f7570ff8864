/*
 * Checks that the copy of a line for a profile loses its thickness, while the source keeps 5, and
 * that null gives null.
 */
#include "convert/entityConversion.h"

#include "dbCurves.h"

#include <gtest/gtest.h>

#include <memory>

TEST(Profiles, StandUpNoMore)
{
  VxDbLine line({0, 0, 0}, {1, 0, 0});
  line.setThickness(5);
  const std::unique_ptr<VxDbEntity> copy(makeProfileEntityCopy(&line));
  ASSERT_NE(VxDbLine::cast(copy.get()), nullptr);
  EXPECT_EQ(VxDbLine::cast(copy.get())->thickness(), 0);
  EXPECT_EQ(line.thickness(), 5);
  EXPECT_EQ(makeProfileEntityCopy(nullptr), nullptr);
}
