/*
 * Feeds polygon meshes with lists of faces, edges and creases and checks what they accept, repair
 * or refuse. A face list is a run of a corner count followed by that many vertex numbers. Refused
 * input is compared with an untouched box, because a failed call must leave the mesh as it was.
 * Further tests ask for neighbours and triangulate awkward polygons. The last one sends random
 * lists through setting, smoothing and editing.
 */
#include "meshes.h"

#include <random>

TEST(Data, refusedListsChangeNothing)
{
  // The lists below fail in different ways: a vertex number too high or negative, too few corners,
  // a count beyond the end, a negative count, and a huge count after a good face. The empty list
  // is refused here because there are points without a face.
  const auto points = arrayOf<VxGePoint3d>({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}});
  const auto broken = arrayOf<VxGePoint3d>({{0, 0, 0}, {1, NAN, 0}, {0, 1, 0}, {0, 0, 1}});
  ZqSdPolygonMesh mesh, box;
  makeBox(mesh);
  makeBox(box);
  unsigned repairs = 0;
  for (const auto& list : {arrayOf({3, 0, 1, 99}), arrayOf({3, 0, 1, -1}), arrayOf({2, 0, 1}), arrayOf({4, 0, 1, 2}),
                           arrayOf({-3, 0, 1, 2}), arrayOf({3, 0, 1, 2, 2000000000, 0}), VxArray<int>()})
  {
    EXPECT_EQ(mesh.setMesh(points, list), Velt::InvalidInput);
    EXPECT_EQ(mesh.setMeshValidate(points, list, repairs), Velt::InvalidInput);
  }
  EXPECT_EQ(mesh.setMesh(broken, arrayOf({3, 0, 1, 2})), Velt::InvalidInput);
  // Without the repeated corner only two are left, too few for a face, so validation cannot repair
  // this list.
  EXPECT_EQ(mesh.setMeshValidate(points, arrayOf({3, 0, 1, 1}), repairs), Velt::InvalidInput);
  expectSame(mesh, box);
  // With no points either, the empty list is valid and clears the mesh. An empty mesh does not
  // count as closed.
  EXPECT_EQ(mesh.setMesh(VxArray<VxGePoint3d>(), VxArray<int>()), 0);
  EXPECT_EQ(mesh.faceCount(), 0);
  EXPECT_FALSE(mesh.closed);
}

TEST(Data, repairs)
{
  ZqSdPolygonMesh box, mesh;
  makeBox(box);
  VxArray<int> list = box.faceList();
  // Each face of the box takes five entries, so the corners of the second face are at 6 to 9.
  // Swapping its second and fourth corner reverses a quad.
  std::swap(list[6], list[8]);   // reverses the second face
  list[0] = 6;                   // repeats the first and the last corner of the first face
  list.insertAt(1, list[1]);
  list.insertAt(5, list[5]);
  for (int number : {4, list[11], list[10], list[9], list[8]})   // appends the second face once more
    list.append(number);
  unsigned repairs = 0;
  ASSERT_EQ(mesh.setMeshValidate(box.vertices(), list, repairs), 0);
  // Two repeated corners, one reversed face and one duplicate face make four.
  EXPECT_EQ(repairs, 4u);
  EXPECT_TRUE(mesh.closed);
  EXPECT_NEAR(volumeOf(mesh), 1.0, 1e-12);

  // All faces of this mesh point inwards. As they agree with each other, they must stay like that.
  VxArray<int> inside = box.faceList();
  // Six faces of five entries end at 30. Swapping the second and the fourth corner reverses each
  // of them, hence the volume of -1 below.
  for (int at = 0; at < 30; at += 5)
    std::swap(inside[at + 2], inside[at + 4]);
  ASSERT_EQ(mesh.setMeshValidate(box.vertices(), inside, repairs), 0);
  EXPECT_EQ(repairs, 0u);
  EXPECT_TRUE(mesh.closed);
  EXPECT_NEAR(volumeOf(mesh), -1.0, 1e-12);
}

TEST(Data, edgesTakeTheGivenOrder)
{
  ZqSdPolygonMesh mesh;
  makeBox(mesh);
  VxArray<ZqSdEdge> edges;
  VxArray<double> creases;
  for (int edge = 11; edge >= 0; --edge)
  {
    // The edges are handed over in the opposite order and with swapped ends. The mesh must adopt
    // both, so edge 0 gets the crease 11 and edge 11 gets 0.
    edges.append(ZqSdEdge{mesh.edges()[edge].second, mesh.edges()[edge].first});
    creases.append(edge);
  }
  ASSERT_EQ(mesh.setEdgeCreaseArray(edges, creases), 0);
  for (int edge = 0; edge < 12; ++edge)
  {
    EXPECT_EQ(mesh.edges()[edge].first, edges[edge].first);
    EXPECT_EQ(mesh.creases()[edge], 11.0 - edge);
    VxArray<int> faces;
    // Renumbering the edges must also renumber what the mesh knows about neighbours. Each face
    // reported beside an edge must therefore contain both of its ends.
    mesh.getSubentAdjacentFaceIdxArray(kSdEdge, edge, faces);
    for (int face : faces)
    {
      VxArray<int> vertices;
      mesh.getSubentVertIdxArray(kSdFace, face, vertices);
      EXPECT_TRUE(vertices.contains(edges[edge].first) && vertices.contains(edges[edge].second));
    }
  }
  // This list is incomplete and contains a pair that is no edge. So each value goes to the edge with the same vertices.
  edges.setLogicalLength(2);
  edges.append(ZqSdEdge{0, 999});
  ASSERT_EQ(mesh.setEdgeCreaseArray(edges, arrayOf({5.0, 6.0, 7.0})), 0);
  EXPECT_EQ(mesh.creases()[0], 5.0);
  EXPECT_EQ(mesh.creases()[1], 6.0);
  // Edge 2 had the crease 9 before. An edge that the list does not name falls back to 0, and the 7
  // for the unknown pair is dropped.
  EXPECT_EQ(mesh.creases()[2], 0.0);
}

TEST(Data, neighbours)
{
  ZqSdPolygonMesh box;
  makeBox(box);
  VxArray<int> found;
  // An edge has four neighbouring edges, two at each end, and does not count itself. The vertices
  // at a vertex are the other ends of its three edges.
  const int counts[3][3] = {{4, 4, 4}, {2, 4, 2}, {3, 3, 3}};   // faces, edges, vertices at a face, edge, vertex
  for (int type = 1; type <= 3; ++type)
    for (int index = 0; index < box.getNumSubentId(type); ++index)
    {
      EXPECT_EQ(box.getSubentAdjacentFaceIdxArray(type, index, found), 0);
      EXPECT_EQ(found.length(), counts[type - 1][0]);
      EXPECT_EQ(box.getSubentAdjacentEdgeIdxArray(type, index, found), 0);
      EXPECT_EQ(found.length(), counts[type - 1][1]);
      EXPECT_EQ(box.getSubentVertIdxArray(type, index, found), 0);
      EXPECT_EQ(found.length(), counts[type - 1][2]);
    }
  // Index 6 is one past the last face. The index 2^32 would become the valid vertex 0 if it were
  // cut to 32 bits. Types 0 and 4 lie just outside the range of types.
  for (const auto& [type, index] : {std::pair<int, Int64>{1, 6}, {2, -1}, {3, Int64(1) << 32}, {0, 0}, {4, 0}})
  {
    EXPECT_EQ(box.getSubentAdjacentFaceIdxArray(type, index, found), Velt::InvalidInput);
    EXPECT_EQ(box.getSubentAdjacentEdgeIdxArray(type, index, found), Velt::InvalidInput);
    EXPECT_EQ(box.getSubentVertIdxArray(type, index, found), Velt::InvalidInput);
  }
  box.getVerticesWithValenceCondition(3, 3, found);
  EXPECT_EQ(found.length(), 8);
  box.getVerticesWithValenceCondition(2, 2, found);
  EXPECT_TRUE(found.isEmpty());

  // Three cells along each edge give 6 * 9 = 54 faces, enough for the set to grow in each round.
  // Round 0 derives the affected faces from the selected vertex, and the later rounds widen that
  // set.
  makeBox(box, 3);
  box.appendToSelectionSet(kSdVertex, arrayOf({0}));
  int last = 0;
  for (int round = 0; round < 4; ++round)
  {
    EXPECT_EQ(round ? box.dilateAffectedFaces(1) : box.updateAffectedFaces(), 0);
    EXPECT_GT(box.affectedFaces().length(), last);
    last = box.affectedFaces().length();
  }
}

// Concave, folded and self-intersecting polygons. The number of triangles must be the number of corners minus two, and
// the area must be right if the polygon has one.
TEST(Data, triangles)
{
  // A bar of 5 by 1 carries teeth of areas 2, 2 and 1, which makes 10. Areas are added without
  // sign, so a triangle outside the outline would make the sum too large.
  const auto comb =
    arrayOf<VxGePoint3d>({{0, 0, 0}, {5, 0, 0}, {5, 3, 0}, {4, 1, 0}, {3, 3, 0}, {2, 1, 0}, {1, 3, 0}, {0, 1, 0}});
  EXPECT_NEAR(measure(comb, arrayOf({8, 0, 1, 2, 3, 4, 5, 6, 7})).area, 10.0, 1e-12);
  // Vertex 3 is the concave corner. A cut from vertex 0 to 2 would give 2 + 1 = 3 instead of 1.
  // The lists vary the first corner and the direction.
  const auto dart = arrayOf<VxGePoint3d>({{0, 0, 0}, {2, 1, 0}, {0, 2, 0}, {1, 1, 0}});
  for (const auto& list : {arrayOf({4, 0, 1, 2, 3}), arrayOf({4, 1, 2, 3, 0}), arrayOf({4, 2, 1, 0, 3})})
    EXPECT_NEAR(measure(dart, list).area, 1.0, 1e-12);
  std::mt19937 random(3);
  for (int tries = 0; tries < 1000; ++tries)
  {
    VxArray<VxGePoint3d> points;
    VxArray<int> list;
    list.append(3 + int(random() % 12));
    for (int i = 0; i < list[0]; ++i)
    {
      points.append(VxGePoint3d(random() % 5, random() % 5, random() % 2));
      // The numbers may repeat and the coarse coordinates often coincide, so many of these
      // polygons have no proper area. Only the number of triangles is checked, inside measure.
      list.append(int(random() % unsigned(i + 1)));
    }
    measure(points, list);
  }
}

TEST(Data, anyListIsRefusedOrWorks)
{
  std::mt19937 random(1);
  int accepted = 0;
  for (int tries = 0; tries < 100000; ++tries)
  {
    const int vertexCount = 3 + int(random() % 6);
    VxArray<VxGePoint3d> points;
    for (int i = 0; i < vertexCount; ++i)
      points.append(VxGePoint3d(random() % 4, random() % 4, random() % 4));
    VxArray<int> list;
    for (int face = int(random() % 5); face >= 0; --face)
    {
      // One face in about fifty gets a count from -3 to 5, and one corner in about a hundred a
      // number from -20 to 19. The rest is plausible, so that many lists get past the checks.
      const int count = random() % 50 ? 3 + int(random() % 3) : int(random() % 9) - 3;
      list.append(count);
      for (int i = 0; i < count; ++i)
        list.append(random() % 100 ? int(random() % unsigned(vertexCount)) : int(random() % 40) - 20);
    }
    ZqSdPolygonMesh mesh;
    unsigned repairs = 0;
    // Odd tries use the strict call, even ones the repairing call. A status other than 0 means
    // refused.
    if (tries % 2 ? mesh.setMesh(points, list) : mesh.setMeshValidate(points, list, repairs))
      continue;
    ++accepted;
    mesh.selectAllSelectionSet(kSdEdge);
    mesh.setEdgeCreaseUsingSelection(int(random() % 5) / 2.0);
    const auto smoothed = smooth(mesh, 1 + tries % 2);
    // The points start between 0 and 3, so 20 leaves ample room. NAN fails these comparisons too.
    for (const VxGePoint3d& point : smoothed->vertices())
      ASSERT_TRUE(std::fabs(point.x) < 20 && std::fabs(point.y) < 20 && std::fabs(point.z) < 20);
    VxArray<int> chain;
    ASSERT_EQ(smoothed->edgeChain(0, chain), 0);
    mesh.clearSelectionSet();
    if (tries % 5 == 0)
    {
      // These edits may be refused, so their results are ignored. They only have to cope with open
      // or tangled meshes.
      mesh.selectAllSelectionSet(kSdFace);
      mesh.extrudeConnectedFacesUsingSelectionSet(1.0, {0, 0, 1}, 0.0, false);
      mesh.collapseEdge(0, false, {});
      mesh.collapseFace(0);
    }
  }
  // Guards the test itself: if most lists were refused, the steps above would hardly run.
  EXPECT_GT(accepted, 50000);
}
