/*
 * Asks the kernel about a box of 2 by 3 by 4 and compares the answers with what is known of its
 * shape. The fixture builds a new box for each test and lists its faces, edges and vertices. These
 * lists hold plain pointers into the box, so they are of use only while it lives. The last test
 * instead sends the box through a file and looks at the entity that is read back. Curves and
 * entities returned by the calls belong to the test, which puts them into owners.
 */
#include "convert/kernelQueries.h"

#include "dbCurves.h"
#include "gePlane.h"
#include "kelAttribs.h"
#include "kelMeasure.h"
#include "kernel/gatewayTopology.h"
#include "kernelTest.h"
#include "opmx/bodyRecord.h"
#include "vxText.h"

#include <algorithm>
#include <filesystem>
#include <unistd.h>

namespace {

class KernelQueries : public KernelTest
{
protected:
  void SetUp() override
  {
    KernelTest::SetUp();
    body = kelclient::box(2, 3, 4);
    VxDbKel::getAllFaces(body.get(), faces, false);
    VxDbKel::getAllEdges(body.get(), edges, false);
    VxDbKel::getAllVertices(body.get(), vertices, false);
  }
  void TearDown() override
  {
    // The body must go before the base class ends its own set-up, since members would otherwise be
    // destroyed only after that.
    body.reset();
    KernelTest::TearDown();
  }

  kelclient::BodyPtr body;
  VxArray<FACE*> faces;
  VxArray<EDGE*> edges;
  VxArray<VERTEX*> vertices;
};

}   // namespace

TEST_F(KernelQueries, EdgesAndTheFacesBesideThem)
{
  VxGePlane plane;
  ASSERT_TRUE(vxdbIsPlanarFace(faces[0], plane));
  EXPECT_TRUE(plane.normal().isEqualTo(VxGeVector3d::kZAxis));

  VxGePoint3d start, end, closest;
  VxGeVector3d startTangent, endTangent;
  bool reversed = false, closed = true;
  ASSERT_EQ(vxdbGetEdgeEndPoints(edges[0], faces[0], start, end, startTangent, endTangent, reversed, closed), 0);
  EXPECT_FALSE(closed);
  EXPECT_TRUE(startTangent.isCodirectionalTo(end - start));

  // The distance of a point above the middle of an edge.
  const VxGePoint3d middle = start + (end - start) / 2;
  double param = 0, distance = 0;
  // The point lies 5 straight above the middle of the edge, so the middle is the closest point and
  // the distance is 5.
  ASSERT_EQ(vxdbGetEdgePointDistance(edges[0], middle + VxGeVector3d(0, 0, 5), closest, param, distance), 0);
  EXPECT_NEAR(distance, 5, 1e-9);
  EXPECT_LT(closest.distanceTo(middle), 1e-9);
  EXPECT_EQ(vxdbGetEdgePointDistance(nullptr, middle, closest, param, distance), Velt::KernelFailure);
}

TEST_F(KernelQueries, ThreeFacesMeetAtACorner)
{
  ASSERT_EQ(vertices.length(), 8);
  VxArray<FACE*> around;
  for (VERTEX* vertex : vertices)
    ASSERT_EQ(vxdbGetAllVertexFaces(vertex, around, true), 0);
  // With true the faces are appended: 8 corners with 3 faces each give 24 entries, and each of the
  // 6 faces appears once for each of its 4 corners. With false, below, the list starts anew and
  // holds 3.
  ASSERT_EQ(around.length(), 24);
  for (FACE* face : faces)
    EXPECT_EQ(std::count(around.begin(), around.end(), face), 4);
  ASSERT_EQ(vxdbGetAllVertexFaces(vertices[0], around, false), 0);
  EXPECT_EQ(around.length(), 3);
}

TEST_F(KernelQueries, IsolinesAsCurves)
{
  VxGeInterval u, v;
  ASSERT_EQ(VxModeler::VxApp::surfaceGetParamRange(faces[0], u, v), 0);
  VxArray<VxDbCurve*> curves;
  ASSERT_EQ(vxdbGetFaceIsoline(faces[0], true, (u.lowerBound() + u.upperBound()) / 2, curves), 0);
  ASSERT_EQ(curves.length(), 1);
  const std::unique_ptr<VxDbCurve> line(curves[0]);
  VxGePoint3d start, end;
  line->getStartPoint(start);
  line->getEndPoint(end);
  // With true the parameter u is held at its middle, so the line crosses the face along the whole
  // range of v.
  EXPECT_NEAR(start.distanceTo(end), v.length(), 1e-9);
  EXPECT_EQ(vxdbGetFaceIsoline(nullptr, true, 0, curves), Velt::InvalidInput);
  // The list still holds the pointer that now has an owner. It is emptied so that the last check
  // sees only what the next call adds.
  curves.removeAll();
  EXPECT_EQ(vxdbGetFaceIsoline(faces[0], true, 1000, curves), 0) << "no curve there";
  EXPECT_TRUE(curves.isEmpty());
}

// White becomes colour index 7, which is visible on any background, also on white paper.
TEST_F(KernelQueries, FilesOfBodiesBecomeEntities)
{
  VxDbKel::setColor(body.get(), VxCmEntityColor(255, 255, 255));
  // The process number keeps test runs at the same time from using one file.
  const std::string name = std::filesystem::temp_directory_path() / ("queries" + std::to_string(getpid()));
  const VxString path = vxFromUtf8(name.c_str());
  ASSERT_EQ(vxdbSaveBodyWithoutCopying(body.get(), nullptr, path.c_str(), false, false, 0), 0);
  VxArray<VxDbEntity*> entities;
  EXPECT_EQ(vxdbReadKestrinBodyFile(path, false, entities, true), 0);
  std::filesystem::remove(name);
  ASSERT_EQ(entities.length(), 1);
  const std::unique_ptr<VxDbEntity> solid(entities[0]);
  EXPECT_STREQ(solid->isA()->name(), L"VxDb3dSolid");
  EXPECT_EQ(solid->colorIndex(), 7);
}
