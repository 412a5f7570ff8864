// Tests of what is highlighted together with a surface.
#include "followedCurves.h"

#include "giDrawable.h"

namespace {

using Highlighting = FollowedCurves;

}   // namespace

TEST_F(Highlighting, ASurfaceShowsWhatItFollows)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({}, {4, 0, 0})), surface = extrude(line);
  const VxDbObjectPointer<VxDbSurface> opened(surface);
  // A second highlighting must not add another highlight to the line. The count stays at 1, and so
  // a single call of `unhighlight` is enough to clear it.
  for (int i = 0; i < 2; ++i)
  {
    EXPECT_EQ(opened->highlight(), 0);
    EXPECT_EQ(vxgiHighlights(line).size(), 1u);
  }
  EXPECT_EQ(opened->unhighlight(), 0);
  EXPECT_TRUE(vxgiHighlights(line).empty());
}
