/*
 * Builds meshes from primitive shapes and from explicit face lists, and checks their topology,
 * size, error codes and behaviour at the bounds of accepted input. The tests distinguish the base
 * mesh, whose counts stay the same at higher levels, from the subdivided mesh, whose counts grow
 * with the level. Several make a refused call after a successful one and then inspect the same
 * mesh, so the order of calls matters. The limits on level and face count are settings of the host
 * shared by the whole process, so a scoped object changes them and puts them back.
 */
#include "dbExtensions.h"
#include "dbServices.h"
#include "mesh/subDMeshExtensions.h"
#include "testMeshes.h"

#include <functional>

namespace {

// Sets the host's limits for meshes, and restores them at the end.
class Limits
{
public:
  Limits(Int16 level, Int32 faces)
  {
    VxDbPrefs::set(VxDbPrefs::meshMaxSmoothLevel, level);
    VxDbPrefs::set(VxDbPrefs::meshMaxFaces, faces);
  }
  ~Limits()
  {
    // Also runs when a failed ASSERT leaves the test early, so later tests do not inherit the
    // changed limits.
    VxDbPrefs::set(VxDbPrefs::meshMaxSmoothLevel, m_level);
    VxDbPrefs::set(VxDbPrefs::meshMaxFaces, m_faces);
  }

private:
  // These initialisers run before the body of the constructor, so they still read the previous
  // values. If they were assigned after the calls of set, the destructor would restore the test's
  // own limits.
  Int16 m_level = VxDbPrefs::get<Int16>(VxDbPrefs::meshMaxSmoothLevel);
  Int32 m_faces = VxDbPrefs::get<Int32>(VxDbPrefs::meshMaxFaces);
};

}   // namespace

TEST(MeshCreation, newMeshHasNoData)
{
  VxDbSubDMesh mesh;
  int number = 7;
  double size = 7;
  VxArray<VxDbFullSubentPath> parts;
  VxDbExtents extents;
  EXPECT_EQ(mesh.subdLevel(number), Velt::NoMeshData);
  EXPECT_EQ(mesh.computeVolume(size), Velt::NoMeshData);
  EXPECT_EQ(mesh.getSubentPath(-1, 1, parts), Velt::NoMeshData);
  EXPECT_EQ(mesh.subdRefine(), Velt::NoMeshData);
  EXPECT_EQ(mesh.setVertexAt(0, {}), Velt::NoMeshData);
  // The kind of part is checked before the data: a face is refused as input even on an empty mesh,
  // while an edge gets as far as the missing data.
  EXPECT_EQ(mesh.spin(face(0)), Velt::InvalidInput);
  EXPECT_EQ(mesh.spin(edge(0)), Velt::NoMeshData);
  EXPECT_EQ(mesh.transformBy(VxGeMatrix3d()), Velt::NoMeshData);
  EXPECT_EQ(mesh.getGeomExtents(extents), Velt::NoMeshData);
  EXPECT_FALSE(mesh.bounds(extents));
  EXPECT_EQ(faces(mesh), 0);
  EXPECT_EQ(vertices(mesh), 0);
}

TEST(MeshCreation, boxAtEveryLevel)
{
  // Subdivision replaces each quadrilateral by four, so level n has 6 * 4^n faces. A closed mesh
  // of quadrilaterals without holes has two more vertices than faces, as with 24 and 26 at level
  // 1.
  const struct
  {
    int faces, vertices;
    double volume;
  } levels[] = {{6, 8, 1.0}, {24, 26, 0.4270833}, {96, 98, 0.3501918}, {384, 386, 0.3330809}};
  const MeshPtr mesh = unitBox();
  double area = 0;
  EXPECT_EQ(mesh->computeSurfaceArea(area), 0);
  EXPECT_NEAR(area, 6.0, 1e-12);
  for (int at = 0; at < 4; ++at)
  {
    EXPECT_EQ(level(*mesh), at);
    EXPECT_EQ(faces(*mesh), 6);
    EXPECT_EQ(edges(*mesh), 12);
    EXPECT_EQ(vertices(*mesh), 8);
    EXPECT_TRUE(isClosed(*mesh));
    EXPECT_EQ(count(*mesh, &VxDbSubDMesh::numOfSubDividedFaces), levels[at].faces);
    EXPECT_EQ(count(*mesh, &VxDbSubDMesh::numOfSubDividedVertices), levels[at].vertices);
    EXPECT_NEAR(volume(*mesh), levels[at].volume, 5e-8);
    EXPECT_EQ(mesh->subdDivideUp(), 0);
  }
}

TEST(MeshCreation, shapesWithDimensions)
{
  // The face counts follow from the divisions: the box has 2 * (1*2 + 2*3 + 1*3) = 22, and the
  // cylinder has 8 around its side and 8 at each end. The pyramid's radius of sqrt(2) reaches the
  // corners of its base, which puts them at x and y of 1.
  const struct
  {
    std::function<Velt::ErrorStatus(VxDbSubDMesh&)> make;
    int faces;
    VxGePoint3d corner;   // the greatest coordinates
  } shapes[] = {
    {[](auto& mesh) { return mesh.setSphere(2, 4, 2, 0); }, 8, {2, 2, 2}},
    {[](auto& mesh) { return mesh.setCylinder(2, 3, 10, 8, 1, 1, 0); }, 24, {2, 3, 5}},
    {[](auto& mesh) { return mesh.setCone(2, 3, 10, 8, 1, 1, 0.0, 0); }, 16, {2, 3, 5}},
    {[](auto& mesh) { return mesh.setTorus(2, 4, 4, 1, 0.5, 0); }, 16, {3, 3, 1}},
    {[](auto& mesh) { return mesh.setBox(2, 4, 6, 1, 2, 3, 0); }, 22, {1, 2, 3}},
    {[](auto& mesh) { return mesh.setWedge(2, 4, 6, 1, 1, 1, 1, 1, 0); }, 9, {1, 2, 3}},
    {[](auto& mesh) { return mesh.setPyramid(std::sqrt(2.0), 6, 1, 1, 1, 4, 0.0, 0); }, 8, {1, 1, 3}},
  };
  for (const auto& shape : shapes)
  {
    SCOPED_TRACE(&shape - shapes);
    VxDbSubDMesh mesh;
    VxDbExtents extents;
    ASSERT_EQ(shape.make(mesh), 0);
    EXPECT_EQ(faces(mesh), shape.faces);
    EXPECT_TRUE(isClosed(mesh));
    EXPECT_GT(volume(mesh), 0.0);
    ASSERT_EQ(mesh.getGeomExtents(extents), 0);
    EXPECT_TRUE(extents.maxPoint().isEqualTo(shape.corner, VxGeTol(1e-9)));
    // The shapes are centred on the origin, so the least corner mirrors the greatest.
    EXPECT_TRUE(extents.minPoint().isEqualTo(VxGePoint3d() - shape.corner.asVector(), VxGeTol(1e-9)));
  }
}

TEST(MeshCreation, refusedNumbersChangeNothing)
{
  const MeshPtr mesh = unitBox(), box = unitBox();
  const VxGeMatrix3d at;
  EXPECT_EQ(mesh->setSphere(at, 2, 2, 0), Velt::InvalidInput);
  EXPECT_EQ(mesh->setSphere(at, 3, 1025, 0), Velt::InvalidInput);
  EXPECT_EQ(mesh->setBox(at, 1, 0, 1, 0), Velt::InvalidInput);
  EXPECT_EQ(mesh->setBox(at, 1, 1, -1, 0), Velt::InvalidInput);
  EXPECT_EQ(mesh->setWedge(at, 1, 65, 1, 1, 1, 0), Velt::InvalidInput);
  EXPECT_EQ(mesh->setPyramid(at, 1, 1, 1, 2, 0.0, 0), Velt::InvalidInput);
  EXPECT_EQ(mesh->setSubDMesh(VxArray<VxGePoint3d>(), VxArray<int>(), 0), Velt::InvalidInput);
  // Must come before the accepted calls below, which replace the mesh. Those calls use values just
  // inside the bounds: 3 where 2 was refused, and 64 where 65 was.
  expectSame(*mesh, *box);
  EXPECT_EQ(mesh->setSphere(at, 3, 2, 0), 0);
  EXPECT_EQ(mesh->setWedge(at, 64, 64, 64, 64, 64, 0), 0);
  EXPECT_EQ(mesh->setPyramid(at, 1, 1, 1, 100, 0.0, 0), 0);
}

TEST(MeshCreation, fromFaces)
{
  const MeshPtr box = unitBox();
  VxArray<VxGePoint3d> points;
  VxArray<int> list;
  box->getVertices(points);
  box->getFaceArray(list);
  VxDbSubDMesh mesh;
  ASSERT_EQ(mesh.setSubDMesh(points, list, 1), 0);
  EXPECT_EQ(level(mesh), 1);
  EXPECT_NEAR(volume(mesh), 0.4270833, 5e-8);
  // A mesh whose faces are oriented inwards is accepted as it is.
  for (int at = 0; at < list.length(); at += 5)
    std::swap(list[at + 2], list[at + 4]);
  // Each face takes five entries, its count of 4 and then four vertex numbers. Swapping the second
  // and fourth turns 0 1 2 3 into 0 3 2 1, which reverses the face and so the sign of the volume.
  ASSERT_EQ(mesh.setSubDMesh(points, list, 0), 0);
  EXPECT_NEAR(volume(mesh), -1.0, 1e-12);
  for (const int wrong : {99, -1, 2000000000})
  {
    VxArray<int> broken = list;
    // Entry 7 is the second vertex number of the second face, not a count. The box has vertices 0
    // to 7, so all three values are out of range.
    broken[7] = wrong;
    EXPECT_EQ(mesh.setSubDMesh(points, broken, 0), Velt::InvalidInput);
    EXPECT_EQ(faces(mesh), 6);
    EXPECT_NEAR(volume(mesh), -1.0, 1e-12);
  }
}

TEST(MeshCreation, levelsWithinTheHostsLimits)
{
  const MeshPtr mesh = unitBox();
  {
    const Limits limits(4, 1000000);
    EXPECT_EQ(mesh->setBox(1, 1, 1, 1, 1, 1, 4), 0);
    EXPECT_EQ(mesh->subdDivideUp(), Velt::NotApplicable);
    EXPECT_EQ(mesh->setBox(2, 1, 1, 1, 1, 1, 5), Velt::NotApplicable);
    EXPECT_EQ(mesh->setBox(2, 1, 1, 2, 2, 2, -1), Velt::NotApplicable);
    // The refused call has left the previous mesh as it was.
    EXPECT_EQ(faces(*mesh), 6);
    EXPECT_EQ(level(*mesh), 4);
    EXPECT_EQ(count(*mesh, &VxDbSubDMesh::numOfSubDividedFaces), 1536);
  }
  {
    // Now the face count is the bound: level 4 has exactly 6 * 256 = 1536 faces and is allowed,
    // while level 5 would have 6144. The error differs from that for a level that is too high.
    const Limits limits(9, 1536);
    setUnitBox(*mesh);
    for (int at = 1; at <= 4; ++at)
      EXPECT_EQ(mesh->subdDivideUp(), 0);
    EXPECT_EQ(mesh->subdDivideUp(), Velt::SizeOutOfRange);
    EXPECT_EQ(level(*mesh), 4);
    EXPECT_EQ(count(*mesh, &VxDbSubDMesh::numOfSubDividedFaces), 1536);
  }
  // A mesh that was made with other limits can still be set to a lower level.
  VxArray<VxGePoint3d> points;
  // A single triangle stays within a million faces at level 9, where a box would have 6 * 4^9 =
  // 1572864.
  VxArray<int> list;
  for (const VxGePoint3d& point : {VxGePoint3d(0, 0, 0), VxGePoint3d(1, 0, 0), VxGePoint3d(0, 1, 0)})
    points.append(point);
  for (const int number : {3, 0, 1, 2})
    list.append(number);
  {
    const Limits limits(9, 1000000);
    ASSERT_EQ(mesh->setSubDMesh(points, list, 9), 0);
  }
  // Level 8 is still above this maximum, so stepping down must not be checked against it.
  const Limits limits(4, 1000000);
  EXPECT_EQ(mesh->subdDivideDown(), 0);
  EXPECT_EQ(level(*mesh), 8);
  setUnitBox(*mesh);
  EXPECT_EQ(mesh->subdDivideDown(), Velt::NotApplicable);
}

TEST(MeshCreation, partsAndNeighbours)
{
  const MeshPtr mesh = unitBox(1);
  VxArray<VxDbFullSubentPath> found;
  // An index of -1 asks for all parts of the type, here the six faces.
  EXPECT_EQ(mesh->getSubentPath(-1, 1, found), 0);
  EXPECT_EQ(found.length(), 6);
  int smoothFaces = 0;
  EXPECT_EQ(mesh->numOfSubDividedFacesAt(found, smoothFaces), 0);
  EXPECT_EQ(smoothFaces, 24);
  EXPECT_EQ(mesh->getSubentPath(6, 1, found), Velt::InvalidInput);
  EXPECT_EQ(mesh->getSubentPath(-2, 1, found), Velt::InvalidInput);
  EXPECT_EQ(mesh->getAdjacentSubentPath(found[0], 2, found), 0);
  EXPECT_EQ(found.length(), 4);
  EXPECT_EQ(found[0].subentId().type(), 2);
  // The array still holds the four edges from above, so finding it empty shows that a refused call
  // clears it.
  EXPECT_EQ(mesh->getAdjacentSubentPath(paths({face(0)})[0], 4, found), Velt::NotApplicable);
  EXPECT_TRUE(found.isEmpty());
  EXPECT_EQ(mesh->getAdjacentSubentPath(paths({face(1000)})[0], 1, found), Velt::NotApplicable);
  VxGePoint3d plain, smooth;
  EXPECT_EQ(mesh->getVertexAt(vertex(3), plain), 0);
  EXPECT_EQ(mesh->getSubDividedVertexAt(vertex(3), smooth), 0);
  EXPECT_LT(smooth.asVector().length(), plain.asVector().length());
  // At level 1 the subdivided box has 26 vertices, so 25 is the last valid number there, but it is
  // far beyond the eight of the base mesh.
  EXPECT_EQ(mesh->getSubDividedVertexAt(25, smooth), 0);
  EXPECT_EQ(mesh->getVertexAt(25, plain), Velt::InvalidInput);
  EXPECT_EQ(mesh->getVertexAt(face(3), plain), Velt::InvalidInput);
}

TEST(MeshCreation, volumeByExtension)
{
  auto* const extension = static_cast<VxDbComputeVolumePE*>(VxDbSubDMesh::desc()->queryX(VxDbComputeVolumePE::desc()));
  ASSERT_NE(extension, nullptr);
  double size = 0;
  // The temporary mesh lives until the end of the full expression, so its pointer stays valid
  // during the call.
  EXPECT_EQ(extension->computeVolume(unitBox().get(), size), 0);
  EXPECT_NEAR(size, 1.0, 1e-12);
  EXPECT_EQ(extension->computeVolume(nullptr, size), Velt::WrongClass);
  // The base class would satisfy the calls above too, so this makes sure that the extension found
  // is the one for meshes.
  EXPECT_EQ(extension->isA(), SubDMeshComputeVolumePE::desc());
  EXPECT_TRUE(SubDMeshRayIntersectPE::desc()->isDerivedFrom(VxDbRayIntersectPE::desc()));
}
