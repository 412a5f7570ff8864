// Time to move the end of one curve, and to add one more surface, in a drawing with 5,000 surfaces that follow their curves,
// relative to a drawing with 100. Runs in the host: host bench_followers.so
#include "../limits.h"
#include "../timing.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assocGeomRef.h"
#include "dbConvert.h"
#include "dbCurves.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbUndo.h"
#include "kernel/kernelRuntime.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"

#include <cmath>
#include <cstdio>

namespace {

// The large drawing has 50 times as many surfaces, yet its times may be at most double. Work that
// grows with the number of surfaces would soon break that limit.
constexpr int few = 100, many = 5000, rounds = 30;
// The length of 5 is also the factor between a line's length and its surface's area in follows().
const VxGeVector3d direction(0, 5, 0);

// A drawing of lines with a surface extruded from each. It remembers just the newest line and
// surface, and these are what change() and follows() work on.
class Drawing
{
public:
  explicit Drawing(int count)
  {
    for (int i = 0; i < count; ++i)
      addSurface();
    change();
  }

  void addSurface()
  {
    vxdbBeginUndoGroup(&m_drawing);
    // Counting starts at 1, so the lines lie at heights 10, 20 and so on. change() computes the
    // same height from m_count.
    const double height = 10 * ++m_count;
    m_line = post(new VxDbLine({0, 0, height}, {10, 0, height}));
    auto* const surface = new VxDbExtrudedSurface;
    VxDbSweepOptions options;
    // The temporary pointer keeps the line open until the end of this statement, which is as long
    // as the call needs it.
    surface->createExtrudedSurface(VxDbObjectPointer<VxDbLine>(m_line).object(), direction, options);
    m_surface = post(surface);
    VxArray<VxDbEdgeRef> edges;
    edges.append(VxDbEdgeRef(VxDbCompoundObjectId(m_line), VxDbSubentId(), VxDbSubentId()));
    VxDbObjectId action;
    VxDbAssocSurfaceActionFactory::createExtrudedSurfaceAction(m_surface, VxDbPathRef(edges), direction, options, true,
                                                               action);
    vxdbEndUndoGroup(&m_drawing);
  }
  void change()
  {
    vxdbBeginUndoGroup(&m_drawing);
    // The start stays at x = 0, so the new x is also the length. The first call makes it 11.
    VxDbObjectPointer<VxDbLine>(m_line, VxDb::kForWrite)->setEndPoint({++m_length, 0, 10. * m_count});
    vxdbEndUndoGroup(&m_drawing);
  }
  // True if the area of the last surface fits the new length of its line.
  bool follows()
  {
    double area = 0;
    VxDbObjectPointer<VxDbSurface>(m_surface)->getArea(area);
    // After 30 changes the length is 41 and the area should be 205. A surface one step behind has
    // 200, which is off by 5 and exceeds the tolerance of 2. If no area is obtained, it stays 0
    // and the test fails.
    return std::abs(area - 5 * m_length) < 0.01 * area;
  }

private:
  // Hands the entity to the drawing and closes it. Callers must go on with the returned id, not
  // with the pointer.
  VxDbObjectId post(VxDbEntity* entity)
  {
    vxdbPostToDb(entity, &m_drawing);
    const VxDbObjectId id = entity->objectId();
    entity->close();
    return id;
  }

  VxDbDatabase m_drawing;
  VxDbObjectId m_line, m_surface;
  int m_count = 0;
  double m_length = 10;
};

void compare(const char* what, Drawing& small, Drawing& large, void (Drawing::*work)())
{
  double ofSmall = 1e9, ofLarge = 1e9;
  for (int round = 0; round < rounds; ++round)
  {
    // Small and large take turns, so a busy spell of the machine affects both minima.
    ofSmall = std::min(ofSmall, milliseconds([&] { (small.*work)(); }));
    ofLarge = std::min(ofLarge, milliseconds([&] { (large.*work)(); }));
  }
  std::printf("among %d %.2f ms, among %d %.2f ms\n", few, ofSmall, many, ofLarge);
  expectAtMost(2, what, ofLarge / ofSmall);
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  modelerStart();
  Drawing small(few), large(many);
  compare("one curve changes", small, large, &Drawing::change);
  // Must come before surfaces are added: a new line has length 10 again, while m_length keeps the
  // length of the line changed last. Without this check, surfaces that ignore their lines would
  // pass as fast.
  if (!small.follows() || !large.follows())
  {
    std::printf("the surfaces do not follow\n");
    return 1;
  }
  compare("one more surface", small, large, &Drawing::addSurface);
  return brokenLimits;
}
