// What it costs that surfaces follow: the work of what has changed, whatever else the drawing holds.
#include "followedCurves.h"

#include <ctime>

namespace {

class ManyActions : public FollowedCurves
{
protected:
  template<class Work>
  static double seconds(const Work& work)
  {
    const std::clock_t start = std::clock();   // of this process: others use the machine, too
    work();
    return double(std::clock() - start) / CLOCKS_PER_SEC;
  }
};

// A drawing with so many lines, each with its surface. The last of them changes.
struct Filled
{
  Filled(int count)
  {
    for (int i = 0; i < count; ++i)
    {
      line = post(drawing, new VxDbLine({0, 0, 10.0 * i}, {10, 0, 10.0 * i}));
      surface = FollowedCurves::extrude(drawing, line);
    }
  }
  void change(int step)
  {
    vxdbBeginUndoGroup(&drawing);
    VxDbObjectPointer<VxDbLine>(line, VxDb::kForWrite)->setEndPoint({step % 2 ? 12.0 : 10.0, 0, 0});
    vxdbEndUndoGroup(&drawing);
  }

  VxDbDatabase drawing;
  VxDbObjectId line, surface;
};

TEST_F(ManyActions, OneChangeCostsTheSameAmongMany)
{
  Filled few(5), many(500);
  double ofFew = 1e9, ofMany = 1e9;   // by turns, and the best of each
  for (int i = 0; i < 40; ++i)
  {
    ofFew = std::min(ofFew, seconds([&] { few.change(i); }));
    ofMany = std::min(ofMany, seconds([&] { many.change(i); }));
  }
  EXPECT_LT(ofMany, 2 * ofFew);

  ASSERT_EQ(many.drawing.saveDrawing(file("many")), 0);
  const size_t before = VxModeler::liveEntities();
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(file("many")), 0);
  EXPECT_EQ(VxModeler::liveEntities(), before) << "no body was restored, no action has run";
}

}   // namespace
