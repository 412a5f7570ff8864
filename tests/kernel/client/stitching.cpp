// Meshes turned into bodies patch by patch.
#include "kernelClient.h"

#include "kelSurf.h"

#include <atomic>
#include <cmath>
#include <thread>

using namespace VxModeler;
using kelclient::BodyPtr;

namespace {

// Returns one patch of a wavy surface, 1 wide.
BODY* patch(int i, int j)
{
  // A grid of 4 by 4 control points. The heights vary only along u, and a patch ends at sin(0.3 *
  // (i + 1)), exactly where patch i + 1 begins, so neighbours share their borders in both
  // directions.
  VxArray<VxGePoint3d> points;
  const double heights[] = {std::sin(0.3 * i), 0.1, 0.1, std::sin(0.3 * (i + 1))};
  for (int u = 0; u < 4; ++u)
    for (int v = 0; v < 4; ++v)
      points.append({i + u / 3.0, j + v / 3.0, heights[u]});
  // Four equal knots at each end make the cubic surface reach its outermost control points, which
  // the shared borders depend on.
  const double knots[] = {0, 0, 0, 0, 1, 1, 1, 1};
  const VxGeKnotVector both(8, knots);
  BODY* body = VxApp::makeNurbsSurface(points, VxArray<double>(), both, both, 0, 0, 3, 3, 4, 4, 0, 0);
  VxApp::attachIntAttribToEntity(Topo::VxKelBody(body).getFaceAt(0).entity(), "patch", 100 * i + j);
  return body;
}

// Adds the patches row by row to the first one, which is why row 0 starts at j = 1. Each stitch
// takes over `next` and sets it to null; the caller owns the sheet that is returned.
BODY* surfaceOf(int size)
{
  BODY* all = patch(0, 0);
  for (int i = 0; i < size; ++i)
    for (int j = i ? 0 : 1; j < size; ++j)
    {
      BODY* next = patch(i, j);
      EXPECT_EQ(VxApp::boolStitch(all, next), Velt::Ok);
      EXPECT_EQ(next, nullptr);
    }
  return all;
}

}   // namespace

TEST(KernelStitching, ThousandsOfPatchesBecomeOneSheet)
{
  constexpr int kSize = 64;   // would take minutes if each patch were joined with all former ones again
  const BodyPtr body(surfaceOf(kSize));
  VxArray<FACE*> faces;
  ASSERT_EQ(Query::getAllFaces(body.get(), faces, false), Velt::Ok);
  ASSERT_EQ(faces.length(), kSize * kSize);
  // A grid of n by n patches has n * (n + 1) edges in each direction if all borders are shared:
  // 8320 for 64.
  EXPECT_EQ(Topo::VxKelBody(body.get()).getEdgeCount(), 2 * kSize * (kSize + 1));
  EXPECT_EQ(Topo::VxKelBody(body.get()).getLumps().size(), 1u);
  for (int i = 0; i < faces.length(); ++i)
  {
    VxArray<Int64> numbers;
    VxApp::getIntAttribsFromEntity(faces[i], "patch", numbers);
    ASSERT_EQ(numbers.length(), 1);
    // Face 65, for example, is patch (1, 1) and carries 101.
    EXPECT_EQ(numbers[0], 100 * (i / kSize) + i % kSize) << "in the order in which they came";
  }
}

// Four threads ask a freshly stitched sheet for its edges at the same moment, and each must see
// all 2 * 5 * 6 = 60. The second part checks that a rollback restores the sheet as it was.
TEST(KernelStitching, WhoeverAsksFindsTheSheetWhole)
{
  const size_t alive = liveEntities();
  for (int round = 0; round < 5; ++round)
  {
    const BodyPtr body(surfaceOf(5));
    // The 25 patches count as one entity, and the body of the former round is gone.
    EXPECT_EQ(liveEntities(), alive + 1);
    std::atomic<int> whole{0};
    std::vector<std::thread> readers;
    for (int i = 0; i < 4; ++i)
      readers.emplace_back([&] { whole += Topo::VxKelBody(body.get()).getEdgeCount() == 60; });
    for (std::thread& reader : readers)
      reader.join();
    EXPECT_EQ(whole, 4);
  }

  // A rollback scope undoes what was done after its beginning, and nothing else.
  const BodyPtr body(surfaceOf(3));
  {
    const AutoKelRollback scope(true);
    // This patch continues the sheet beyond its last row, as a tenth face. When the scope ends, 9
    // faces and 2 * 3 * 4 = 24 edges must be left.
    BODY *all = body.get(), *next = patch(3, 0);
    ASSERT_EQ(VxApp::boolStitch(all, next), Velt::Ok);
    EXPECT_EQ(Topo::VxKelBody(body.get()).getFaceCount(), 10);
  }
  EXPECT_EQ(Topo::VxKelBody(body.get()).getFaceCount(), 9);
  EXPECT_EQ(Topo::VxKelBody(body.get()).getEdgeCount(), 24);
}
