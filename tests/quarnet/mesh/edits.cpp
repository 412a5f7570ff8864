/*
 * Edits box meshes and compares the number of faces, the volume, the colours and the creases with
 * values that can be worked out by hand. Most tests work on a mesh outside any drawing, while the
 * one for dragging posts its mesh to a drawing first. Parts are named by index, and an edit can
 * renumber them, so indices are looked up on the mesh as it is at that moment. Edits build on each
 * other, except between the start and the end of a drag, where each one replaces the one before.
 */
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "testMeshes.h"

#include <functional>

namespace {

// Gives the first face whose normal is within about 8 degrees of the z axis, or -1 if there is
// none.
int topFace(const VxDbSubDMesh& mesh)
{
  VxArray<VxGeVector3d> normals;
  mesh.getNormalArray(normals);
  for (int i = 0; i < normals.length(); ++i)
    if (normals[i].z > 0.99)
      return i;
  return -1;
}

}   // namespace

TEST(MeshEdits, refiningKeepsShapeAndColours)
{
  const MeshPtr mesh = unitBox(2);
  ASSERT_EQ(mesh->setSubentColor(face(3), red), 0);
  const double before = volume(*mesh);
  // The level turns into real faces: 6 * 16 = 96 at level 0, and the red face becomes 16 red ones.
  // The shape stays, so the volume does, too. At level 0 there is nothing left to convert, and a
  // second call keeps the 96.
  ASSERT_EQ(mesh->subdRefine(), 0);
  EXPECT_EQ(level(*mesh), 0);
  EXPECT_EQ(faces(*mesh), 96);
  EXPECT_EQ(redParts(*mesh, 1, 96), 16);
  EXPECT_NEAR(volume(*mesh), before, 1e-14);
  EXPECT_EQ(mesh->subdDivideUp(), 0);
  EXPECT_NEAR(volume(*mesh), 0.3330809, 5e-8);
  EXPECT_EQ(mesh->subdDivideDown(), 0);
  EXPECT_EQ(mesh->subdRefine(), 0);
  EXPECT_EQ(faces(*mesh), 96);
}

TEST(MeshEdits, refiningOneFace)
{
  const MeshPtr mesh = unitBox(2);
  for (int i = 0; i < 6; ++i)
    ASSERT_EQ(mesh->setSubentColor(face(i), VxCmColor::fromIndex(UInt16(i + 1))), 0);
  // A list without a face is refused, but an edge beside a face is tolerated. Only face 1 is split
  // into 16, and the other five stay whole, which gives 21. Face i has colour i + 1, so colour 2
  // is the one that occurs 16 times.
  EXPECT_EQ(mesh->subdRefine(paths({edge(0), vertex(1)})), Velt::InvalidInput);
  ASSERT_EQ(mesh->subdRefine(paths({face(1), edge(0)})), 0);
  EXPECT_TRUE(isClosed(*mesh));
  EXPECT_EQ(level(*mesh), 2);
  EXPECT_EQ(faces(*mesh), 21);
  int ofColor[7] = {};
  for (int i = 0; i < 21; ++i)
  {
    VxCmColor color;
    ASSERT_EQ(mesh->getSubentColor(face(i), color), 0);
    ++ofColor[color.colorIndex()];
  }
  for (int color = 1; color <= 6; ++color)
    EXPECT_EQ(ofColor[color], color == 2 ? 16 : 1);
}

// Makes each edit on a box with a red top face. An edit that is refused must leave the mesh unchanged.
TEST(MeshEdits, onTheUnitBox)
{
  // The path rises by 1 from the centre of the top, so both ways to extrude must give the same
  // result as a height of 1.
  const auto pathUp = [] {
    VxArray<VxGePoint3d> path;
    path.append(VxGePoint3d(0, 0, 0.5));
    path.append(VxGePoint3d(0, 0, 1.5));
    return path;
  }();
  // Extruding adds 4 sides that take the colour of the top, so 10 faces, 5 of them red. Collapsing
  // the top leaves a pyramid of 1/3. Collapsing an edge to its middle cuts a tetrahedron of 1/12
  // off at each end, which leaves 5/6. Refused edits keep 6 faces, 1 red face and volume 1.
  const struct
  {
    const char* name;
    std::function<Velt::ErrorStatus(VxDbSubDMesh&, int)> edit;   // gets the index of the top face
    Velt::ErrorStatus status;
    int faces, redFaces;
    double volume;
  } cases[] = {
    {"extruded", [](auto& mesh, int top) { return mesh.extrudeFaces(paths({face(top)}), 1.0, VxGeVector3d(), 0.0); },
     Velt::Ok, 10, 5, 2},
    {"together",
     [](auto& mesh, int top) { return mesh.extrudeConnectedFaces(paths({face(top)}), 1.0, VxGeVector3d(), 0.0); },
     Velt::Ok, 10, 5, 2},
    {"along a path", [&](auto& mesh, int top) { return mesh.extrudeFaces(paths({face(top)}), pathUp, 0.0); }, Velt::Ok,
     10, 5, 2},
    {"together along a path",
     [&](auto& mesh, int top) { return mesh.extrudeConnectedFaces(paths({face(top)}), pathUp, 0.0); }, Velt::Ok, 10, 5,
     2},
    {"face collapsed", [](auto& mesh, int top) { return mesh.collapse(face(top)); }, Velt::Ok, 5, 0, 1.0 / 3},
    {"edge collapsed", [](auto& mesh, int) { return mesh.collapse(edge(0)); }, Velt::Ok, 6, 1, 5.0 / 6},
    {"vertex collapsed", [](auto& mesh, int) { return mesh.collapse(vertex(0)); }, Velt::InvalidInput, 6, 1, 1},
    {"face spun", [](auto& mesh, int top) { return mesh.spin(face(top)); }, Velt::InvalidInput, 6, 1, 1},
    {"edge of the box spun", [](auto& mesh, int) { return mesh.spin(edge(0)); }, Velt::InvalidInput, 6, 1, 1},
    {"split at one point",
     [](auto& mesh, int top) {
       return mesh.splitFace(face(top), vertex(0), {1, 1, 1}, vertex(2), {1, 1, 1});
     },
     Velt::InvalidInput, 6, 1, 1},
    {"nothing merged", [](auto& mesh, int) { return mesh.mergeFaces(VxArray<VxDbFullSubentPath>()); },
     Velt::InvalidInput, 6, 1, 1},
    {"one face merged", [](auto& mesh, int top) { return mesh.mergeFaces(paths({face(top)})); }, Velt::InvalidInput, 6,
     1, 1},
    {"closed edge capped", [](auto& mesh, int) { return mesh.cap(paths({edge(0)})); }, Velt::InvalidInput, 6, 1, 1},
    {"unknown part", [](auto& mesh, int) { return mesh.cap(paths({VxDbSubentId(4, 0)})); }, Velt::WrongSubentType, 6, 1,
     1},
    {"index beyond 32 bits", [](auto& mesh, int) { return mesh.cap(paths({VxDbSubentId(2, Int64(1) << 32)})); },
     Velt::InvalidInput, 6, 1, 1},
    {"vertex nowhere",
     [](auto& mesh, int) {
       return mesh.setVertexAt(0, {NAN, 0, 0});
     },
     Velt::InvalidInput, 6, 1, 1},
  };
  for (const auto& test : cases)
  {
    SCOPED_TRACE(test.name);
    const MeshPtr mesh = unitBox();
    const int top = topFace(*mesh);
    ASSERT_EQ(mesh->setSubentColor(face(top), red), 0);
    ASSERT_EQ(mesh->setSubentColor(edge(0), red), 0);
    EXPECT_EQ(test.edit(*mesh, top), test.status);
    EXPECT_EQ(faces(*mesh), test.faces);
    EXPECT_TRUE(isClosed(*mesh));
    EXPECT_NEAR(volume(*mesh), test.volume, 1e-12);
    EXPECT_EQ(redParts(*mesh, 1, test.faces), test.redFaces);
    // The red edge shows whether an edit took place: it keeps its colour after a refusal, and no
    // edge is red after a success.
    EXPECT_EQ(redParts(*mesh, 2, edges(*mesh)), test.status ? 1 : 0);
  }
}

TEST(MeshEdits, splitMergedAndCounted)
{
  const MeshPtr mesh = unitBox();
  const int top = topFace(*mesh);
  VxArray<VxDbFullSubentPath> around;
  ASSERT_EQ(mesh->getAdjacentSubentPath(paths({face(top)})[0], 2, around), 0);
  const auto middle = [&](const VxDbFullSubentPath& path) {
    VxArray<int> ends;
    VxGePoint3d a, b;
    mesh->getEdgeArray(ends);
    mesh->getVertexAt(ends[2 * int(path.subentId().index())], a);
    mesh->getVertexAt(ends[2 * int(path.subentId().index()) + 1], b);
    return a + (b - a) * 0.5;
  };
  // Neighbours 0 and 2 are opposite edges of the top. A cut between their middles adds one face
  // and two vertices.
  ASSERT_EQ(
    mesh->splitFace(face(top), around[0].subentId(), middle(around[0]), around[2].subentId(), middle(around[2])), 0);
  EXPECT_EQ(faces(*mesh), 7);
  EXPECT_EQ(vertices(*mesh), 10);
  // Merges the two halves and a face that touches neither of them.
  VxArray<VxGeVector3d> normals;
  mesh->getNormalArray(normals);
  VxArray<VxDbFullSubentPath> merged;
  for (int i = 0; i < 7; ++i)
    if (std::fabs(normals[i].z) > 0.99)
      merged.append(paths({face(i)})[0]);
  ASSERT_EQ(merged.length(), 3);
  // The two halves become one face again, 7 - 1 = 6. The bottom cannot join them and is counted as
  // an invalid selection. The vertices of the cut stay.
  ASSERT_EQ(mesh->mergeFaces(merged), 0);
  EXPECT_EQ(vxdbiMeshGetInvalidSelectionCount(mesh.get()), 1);
  EXPECT_EQ(faces(*mesh), 6);
  EXPECT_EQ(vertices(*mesh), 10);
  EXPECT_NEAR(volume(*mesh), 1.0, 1e-12);
}

TEST(MeshEdits, creases)
{
  const MeshPtr mesh = unitBox();
  ASSERT_EQ(mesh->setCrease(-1.0), 0);
  // With a crease of -1 the edges stay sharp at every level tested, so smoothing leaves the cube
  // as it is.
  for (int i = 0; i < 4; ++i)
  {
    EXPECT_NEAR(volume(*mesh), 1.0, 1e-12);
    EXPECT_EQ(mesh->subdDivideUp(), 0);
  }
  VxArray<VxDbFullSubentPath> around;
  mesh->getAdjacentSubentPath(paths({face(0)})[0], 2, around);
  ASSERT_EQ(mesh->setCrease(around, 1.0), 0);
  double crease = 0;
  EXPECT_EQ(mesh->getCrease(face(0), crease), 0);
  EXPECT_EQ(crease, 1.0);
  ASSERT_EQ(mesh->setCrease(paths({around[3].subentId()}), 2.0), 0);
  // A face has a crease only if its edges agree. Otherwise the call fails and leaves the variable
  // alone. The call for several parts puts -2 there instead, also for edge 12, which a box with
  // edges 0 to 11 lacks.
  EXPECT_EQ(mesh->getCrease(face(0), crease), Velt::NotApplicable);
  EXPECT_EQ(crease, 1.0);
  VxArray<double> creases;
  EXPECT_EQ(mesh->getCrease(paths({face(0), around[3].subentId(), edge(12)}), creases), 0);
  ASSERT_EQ(creases.length(), 3);
  EXPECT_EQ(creases[0], -2.0);
  EXPECT_EQ(creases[1], 2.0);
  EXPECT_EQ(creases[2], -2.0);
  EXPECT_EQ(mesh->getCrease(VxDbSubentId(4, 0), crease), Velt::WrongSubentType);
  for (const double wrong : {-2.0, -0.5, double(NAN), double(INFINITY)})
    EXPECT_EQ(mesh->setCrease(wrong), Velt::InvalidInput);
}

TEST(MeshEdits, dragging)
{
  VxDbDatabase drawing;
  VxDbSubDMesh* mesh = unitBox(1).release();
  mesh->setSubentColor(face(2), red);
  mesh->setCrease(paths({edge(3)}), 2.0);
  ASSERT_EQ(vxdbPostToDb(mesh, &drawing), 0);
  const MeshPtr before(VxDbSubDMesh::cast(mesh->clone()));
  mesh->downgradeOpen();   // a drag needs no write access

  mesh->dragStatus(VxDb::kDragStart);
  // Each edit in a drag starts from the mesh as it was at the start of the drag. So the second
  // call puts vertex 0 back, and two extrusions give 10 faces, not 14.
  EXPECT_EQ(mesh->setVertexAt(0, {5, 5, 5}), 0);
  EXPECT_EQ(mesh->setVertexAt(1, {6, 6, 6}), 0);
  VxGePoint3d first, second, start;
  mesh->getVertexAt(0, first);
  mesh->getVertexAt(1, second);
  before->getVertexAt(0, start);
  EXPECT_EQ(first, start);
  EXPECT_EQ(second, VxGePoint3d(6, 6, 6));
  for (double height : {0.5, 1.0})
    EXPECT_EQ(mesh->extrudeFaces(paths({face(2)}), height, VxGeVector3d(), 0.0), 0);
  EXPECT_EQ(faces(*mesh), 10);
  EXPECT_EQ(redParts(*mesh, 1, 10), 5);
  EXPECT_EQ(mesh->transformBy(VxGeMatrix3d::translation({9, 0, 0})), 0);
  EXPECT_EQ(faces(*mesh), 6);
  mesh->dragStatus(VxDb::kDragEnd);
  expectSame(*mesh, *before);
  mesh->close();
}
