/*
 * Subdivides small meshes into smoothed ones and checks counts, volumes and the links between
 * both. Each test fills a polygon mesh, lets a second object subdivide it to a level, and reads
 * vertices, faces or chains of edges from that object. The refining tests go the other way: they
 * put the smoothed faces back into the polygon mesh, together with the creases that remain. Where
 * no formula gives the result, two ways to the same mesh are compared.
 */
#include "meshes.h"

#include <random>

TEST(Smoothing, volumesOfTheBox)
{
  // Level 0 is the box itself. Each further level turns a quad into four, and a closed box of
  // quads has two more vertices than faces, as in 24 and 26.
  const struct
  {
    int faces, vertices;
    double volume;
  } levels[] = {{6, 8, 1.0}, {24, 26, 0.4270833}, {96, 98, 0.3501918}, {384, 386, 0.3330809}};
  ZqSdPolygonMesh box;
  makeBox(box);
  for (int level = 0; level < 4; ++level)
  {
    const auto mesh = smooth(box, level);
    EXPECT_EQ(mesh->faceCount(), levels[level].faces);
    EXPECT_EQ(mesh->vertexCount(), levels[level].vertices);
    EXPECT_NEAR(measure(mesh->vertices(), mesh->faceList()).volume, levels[level].volume, 5e-8);
  }
  EXPECT_NEAR(measure(smooth(box, 8)->vertices(), smooth(box, 8)->faceList()).volume, 0.32755, 5e-5);
}

// Tests the mapping between the parts of a mesh and those of its smoothed mesh, for every kind of face.
TEST(Smoothing, partsAreFoundAgain)
{
  ZqSdPolygonMesh shapes[3];
  ASSERT_EQ(shapes[0].setMeshPyramid(5, 2, 2, 1, 0.5, VxGeMatrix3d()), 0);
  ASSERT_EQ(shapes[1].setMeshTorus(3, 4, 2, 1, VxGeMatrix3d()), 0);
  // A pentagon and a triangle that share the edge from 0 to 1, which they run through in opposite
  // directions. This mesh has a border.
  ASSERT_EQ(
    shapes[2].setMesh(arrayOf<VxGePoint3d>({{0, 0, 0}, {4, 0, 0}, {5, 3, 0}, {2, 5, 0}, {-1, 3, 0}, {2, -3, 1}}),
                      arrayOf({5, 0, 1, 2, 3, 4, 3, 1, 0, 5})),
    0);
  for (ZqSdPolygonMesh& mesh : shapes)
    for (int level = 0; level <= 4; ++level)
    {
      const auto smoothed = smooth(mesh, level);
      VxArray<int> parts, vertices, chain;
      int next = 0;
      for (int face = 0; face < mesh.faceCount(); ++face)
      {
        ASSERT_EQ(smoothed->facesOf(face, parts), 0);
        mesh.getSubentVertIdxArray(kSdFace, face, vertices);
        // The first level makes one quad for each corner, and each later level makes four of each
        // quad. A pentagon at level 3 has 5 * 16 = 80 parts.
        EXPECT_EQ(parts.length(), level ? vertices.length() << 2 * (level - 1) : 1);
        for (int part : parts)
        {
          int origin = -1;
          // The parts of a face have consecutive numbers and follow those of the face before, so a
          // running number meets each one once.
          EXPECT_EQ(part, next++);
          EXPECT_EQ(smoothed->level0FaceOf(part, origin), 0);
          EXPECT_EQ(origin, face);
        }
      }
      EXPECT_EQ(next, smoothed->faceCount());

      // Chains run along edges of the smoothed mesh.
      ZqSdPolygonMesh fine;
      // The smoothed mesh is loaded into a polygon mesh, because that can tell the neighbours of a
      // vertex.
      ASSERT_EQ(fine.setMesh(smoothed->vertices(), smoothed->faceList()), 0);
      for (int edge = 0; edge < mesh.edges().length(); ++edge)
      {
        ASSERT_EQ(smoothed->edgeChain(edge, chain), 0);
        // Each level halves an edge, so level 3 gives 8 pieces and 9 vertices. The ends keep the
        // vertex numbers they have in the coarse mesh.
        ASSERT_EQ(chain.length(), (1 << level) + 1);
        EXPECT_EQ(chain.first(), mesh.edges()[edge].first);
        EXPECT_EQ(chain.last(), mesh.edges()[edge].second);
        for (int i = 1; i < chain.length(); ++i)
        {
          fine.getSubentVertIdxArray(kSdVertex, chain[i], vertices);
          EXPECT_TRUE(vertices.contains(chain[i - 1]));
        }
        VxGePoint3d middle;
        EXPECT_EQ(smoothed->pointOfEdge(edge, middle), 0);
        // At level 0 the chain consists of the two ends and has no vertex in the middle. At level
        // 3 the middle is entry 9 / 2 = 4.
        if (level > 0)
        {
          EXPECT_EQ(middle, smoothed->vertices()[chain[chain.length() / 2]]);
        }
      }
      EXPECT_EQ(smoothed->facesOf(mesh.faceCount(), parts), Velt::InvalidInput);
      EXPECT_EQ(smoothed->edgeChain(-1, chain), Velt::InvalidInput);
      int none = 0;
      // After the loop, next is the number of smoothed faces and so the first invalid index.
      EXPECT_EQ(smoothed->level0FaceOf(next, none), Velt::InvalidInput);
    }
}

TEST(Smoothing, creasesHoldTheShape)
{
  const auto volume = [](double crease, int level) {
    ZqSdPolygonMesh box;
    makeBox(box);
    box.selectAllSelectionSet(kSdEdge);
    EXPECT_EQ(box.setEdgeCreaseUsingSelection(crease), 0);
    const auto mesh = smooth(box, level);
    return measure(mesh->vertices(), mesh->faceList()).volume;
  };
  // The crease -1 never wears off, so the box keeps its shape at all these levels.
  for (int level = 0; level < 5; ++level)
    EXPECT_NEAR(volume(-1.0, level), 1.0, 1e-12);
  // A crease of 2 stays sharp for two levels. After that, the mesh is smoothed like a box of smaller cells without
  // creases.
  EXPECT_NEAR(volume(2.0, 2), 1.0, 1e-12);
  // Two sharp levels cut each edge into 4 cells without moving the surface. The third level must
  // then equal the first one of this finer box.
  ZqSdPolygonMesh fine;
  makeBox(fine, 4);
  const auto later = smooth(fine, 1);
  EXPECT_NEAR(volume(2.0, 3), measure(later->vertices(), later->faceList()).volume, 1e-12);
  // Creases between whole numbers give volumes in between, without a jump.
  double last = volume(0.0, 3);
  // The bound lies half a step above 2, so that rounding errors cannot drop the last value.
  for (double crease = 0.1; crease < 2.05; crease += 0.1)
  {
    const double next = volume(crease, 3);
    EXPECT_GT(next, last);
    EXPECT_LT(next - last, 0.08);
    last = next;
  }
}

// The border of a sheet becomes the cubic spline whose control points are the vertices of the border, also at a corner.
TEST(Smoothing, bordersStaySharp)
{
  ZqSdPolygonMesh sheet;
  ASSERT_EQ(sheet.setMesh(arrayOf<VxGePoint3d>({{0, 0, 0}, {6, 0, 0}, {6, 6, 0}, {0, 6, 0}}), arrayOf({4, 0, 1, 2, 3})),
            0);
  const auto mesh = smooth(sheet, 6);
  // The spline passes a vertex at (previous + 4 * own + next) / 6. For the corner at 0 with
  // neighbours at 6 on both axes that is (1, 1, 0). Six levels come close to it but do not reach
  // it.
  EXPECT_NEAR(mesh->vertices()[0].distanceTo({1, 1, 0}), 0.0, 1e-3);
  for (const VxGeVector3d& normal : mesh->normals())
    EXPECT_EQ(normal, VxGeVector3d(0, 0, 1));
}

TEST(Smoothing, limits)
{
  ZqSdPolygonMesh box, empty, triangle;
  makeBox(box);
  const auto mesh = smooth(box, 1);
  EXPECT_EQ(mesh->subdivide(box, -1), Velt::InvalidInput);
  EXPECT_EQ(mesh->subdivide(box, 11), Velt::SizeOutOfRange);
  EXPECT_EQ(mesh->subdivide(box, 2000000000), Velt::SizeOutOfRange);
  // Refused levels must leave the previous result in place.
  EXPECT_EQ(mesh->faceCount(), 24);   // as before
  // An empty mesh has nothing to divide, so even this level is accepted.
  EXPECT_EQ(mesh->subdivide(empty, 2000000000), 0);
  EXPECT_EQ(mesh->vertexCount(), 0);
  triangle.setMesh(arrayOf<VxGePoint3d>({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}), arrayOf({3, 0, 1, 2}));
  EXPECT_EQ(mesh->subdivide(triangle, 9), 0);
  // The triangle becomes 3 quads, and eight more levels multiply them by 4^8 = 2^16.
  EXPECT_EQ(mesh->faceCount(), 3 << 16);
  EXPECT_EQ(ZqSdCreateSubDMesh(2), nullptr);
}

// If only vertices have moved, subdivision reuses prepared data. The result must be the same as for a new mesh.
TEST(Smoothing, movedVerticesGiveTheSameAsANewMesh)
{
  ZqSdPolygonMesh box;
  makeBox(box, 2);
  const auto mesh = smooth(box, 3);
  // Only a position changes, while faces and edges stay. The same object then subdivides to the
  // same level, so that it can reuse its data.
  box.vertices()[3] = {5, 6, 7};
  ASSERT_EQ(mesh->subdivide(box, 3), 0);
  ZqSdPolygonMesh again;
  // The copy shares no prepared data with the moved box, so its result is independent.
  copyMesh(box, again);
  const auto expected = smooth(again, 3);
  for (int i = 0; i < expected->vertexCount(); ++i)
    ASSERT_EQ(mesh->vertices()[i], expected->vertices()[i]);
  // The orientation must have followed the moved vertex, although it was written directly into the
  // array.
  EXPECT_NEAR(box.orientation, again.orientation, 1e-12);
}

// Values of faces, creases and the shape must survive when a mesh is replaced by its smoothed mesh.
TEST(Refining, allFaces)
{
  ZqSdPolygonMesh box;
  makeBox(box);
  box.appendToSelectionSet(kSdEdge, arrayOf({0, 1}));
  box.setEdgeCreaseUsingSelection(-1.0);
  box.clearSelectionSet();
  box.appendToSelectionSet(kSdEdge, arrayOf({5}));
  box.setEdgeCreaseUsingSelection(2.5);
  // The selection decides what refine divides. It has to be empty here so that all faces are
  // taken.
  box.clearSelectionSet();
  const int red = 7, plain = 0;
  int id = -1, value = 0;
  ASSERT_EQ(box.addPerFaceDataArray(&plain, sizeof plain, id), 0);
  ASSERT_EQ(box.setPerFaceData(&red, id, 2), 0);
  // The reference is smoothed before the box changes: four levels at once, against two and two
  // below.
  const auto expected = smooth(box, 4);
  const auto mesh = smooth(box, 2);
  VxArray<ZqSdEdge> edges;
  VxArray<double> creases;
  // This returns the edges and remaining creases of the finer mesh and prepares the values of the
  // faces. The box itself still has its 6 faces afterwards.
  ASSERT_EQ(mesh->refine(box, 2, edges, creases), 0);
  EXPECT_EQ(box.faceCount(), 6);
  ASSERT_EQ(box.setMesh(mesh->vertices(), mesh->faceList()), 0);
  // Must follow setMesh, because the edges name vertices of the new mesh.
  ASSERT_EQ(box.setEdgeCreaseArray(edges, creases), 0);
  EXPECT_EQ(box.faceCount(), 96);
  int count = 0;
  for (int face = 0; face < 96; ++face)
    count += box.getPerFaceData(&value, id, face) && value == red;
  // Two levels make 4 * 4 = 16 parts of the red face, and each of them must have inherited its
  // value.
  EXPECT_EQ(count, 16);
  const auto finer = smooth(box, 2);
  EXPECT_NEAR(measure(finer->vertices(), finer->faceList()).volume,
              measure(expected->vertices(), expected->faceList()).volume, 1e-12);
}

TEST(Refining, oneFaceLeavesNoGap)
{
  for (int level = 0; level < 4; ++level)
  {
    ZqSdPolygonMesh box;
    makeBox(box);
    const auto mesh = smooth(box, level);
    VxArray<ZqSdEdge> edges;
    VxArray<double> creases;
    // With a selection, refine divides only the selected face.
    box.appendToSelectionSet(kSdFace, arrayOf({3}));
    ASSERT_EQ(mesh->refine(box, level, edges, creases), 0);
    ASSERT_EQ(box.setMesh(mesh->vertices(), mesh->faceList()), 0);
    ASSERT_EQ(box.setEdgeCreaseArray(edges, creases), 0);
    EXPECT_TRUE(box.closed);
    EXPECT_GT(box.orientation, 0.3);
    // The other five faces stay whole, and the selected one becomes 4^level parts. Level 2 gives 5
    // + 16 = 21. The mesh is closed only if the neighbours take up the new vertices on the shared
    // edges.
    EXPECT_EQ(box.faceCount(), 5 + (1 << 2 * level));
  }
}
