/*
 * Builds boxes, spheres, cylinders, cones, tori, wedges and pyramids and compares them with
 * elementary geometry. A table pairs each builder with its expected number of faces and its
 * volume, and one test runs the table with a plain and a mirroring matrix. The other tests check
 * the order of the faces by their normals, and that refused numbers leave an existing mesh alone.
 */
#include "meshes.h"

#include "geEntities.h"

#include <functional>

namespace {

struct Shape
{
  const char* name;
  std::function<Velt::ErrorStatus(ZqSdPolygonMesh&, const VxGeMatrix3d&)> build;
  int faces;
  // For the plain matrix. The test multiplies it by the absolute determinant of the matrix in use.
  double volume;   // of the polyhedron, from the formula of the shape
};

// Area of a regular polygon in a circle of radius 1, made of triangles around the centre. Four
// corners give 2 * sin(90 degrees) = 2.
double polygonArea(int corners)
{
  return corners / 2.0 * std::sin(2.0 * M_PI / corners);
}

// Round shapes are 2 high. The cylinder has 8 * 3 = 24 faces around and 8 * 2 = 16 on each end.
// The cone has one end only, so 24 + 16. The cut cone narrows to radius 0.5, so its volume uses
// the areas 1, 0.5 and 0.25 of a frustum.
const Shape shapes[] = {
  {"box", [](auto& mesh, auto& at) { return mesh.setMeshBox(2, 3, 4, at); }, 2 * (6 + 8 + 12), 1.0},
  {"octahedron", [](auto& mesh, auto& at) { return mesh.setMeshSphere(4, 2, at); }, 8, 4.0 / 3.0},
  {"cylinder", [](auto& mesh, auto& at) { return mesh.setMeshCylinder(8, 2, 3, at); }, 24 + 32, 2.0 * polygonArea(8)},
  {"cone", [](auto& mesh, auto& at) { return mesh.setMeshCone(8, 2, 3, 0.0, at); }, 24 + 16,
   2.0 / 3.0 * polygonArea(8)},
  {"cut cone", [](auto& mesh, auto& at) { return mesh.setMeshCone(8, 2, 3, 0.5, at); }, 24 + 32,
   2.0 / 3.0 * (1.0 + 0.5 + 0.25) * polygonArea(8)},
  {"torus", [](auto& mesh, auto& at) { return mesh.setMeshTorus(12, 6, 2.0, 0.5, at); }, 72,
   2.0 * 12 * std::sin(M_PI / 6) * polygonArea(6) * 0.25},
  {"wedge", [](auto& mesh, auto& at) { return mesh.setMeshWedge(1, 2, 3, 4, 5, at); }, 8 + 6 + 2 + 2 * 8 * 5, 0.5},
  {"pyramid", [](auto& mesh, auto& at) { return mesh.setMeshPyramid(5, 2, 3, 4, 0.0, at); }, 30 + 40,
   2.0 / 3.0 * polygonArea(5)},
  {"cut pyramid", [](auto& mesh, auto& at) { return mesh.setMeshPyramid(5, 2, 3, 4, 0.5, at); }, 60 + 40,
   2.0 / 3.0 * 1.75 * polygonArea(5)},
};

}   // namespace

TEST(Shapes, closedWithTheVolumeOfTheirFormulas)
{
  VxGeMatrix3d mirrored = VxGeMatrix3d::translation({10, 20, 30});
  // Mirrors and doubles x, so the determinant is -2 and volumes double. The builder must turn the
  // faces for such a matrix, or the volume would come out negative.
  mirrored(0, 0) = -2.0;
  for (const Shape& shape : shapes)
    for (const VxGeMatrix3d& at : {VxGeMatrix3d(), mirrored})
    {
      SCOPED_TRACE(shape.name);
      ZqSdPolygonMesh mesh;
      ASSERT_EQ(shape.build(mesh, at), 0);
      EXPECT_EQ(mesh.faceCount(), shape.faces);
      EXPECT_TRUE(mesh.closed);
      EXPECT_NEAR(mesh.orientation, shape.volume * std::fabs(at.det()), 1e-12);
      // The tolerance is wider here because volumeOf measures from the origin. For the shifted
      // shapes it adds large terms that nearly cancel.
      EXPECT_NEAR(volumeOf(mesh), shape.volume * std::fabs(at.det()), 1e-9);
    }
}

// When a solid becomes a mesh, colours are assigned by the order of its faces, so those of each side must be
// consecutive.
TEST(Shapes, facesComeSideBySide)
{
  // Expects groups of faces in this order, each with one normal. The running number must end at
  // the face count, so no face is left over.
  const auto expectSides = [](const ZqSdPolygonMesh& mesh, std::initializer_list<std::pair<int, VxGeVector3d>> sides) {
    int face = 0;
    for (const auto& [count, normal] : sides)
      for (int i = 0; i < count; ++i, ++face)
        EXPECT_TRUE(mesh.normals()[face].isEqualTo(normal.normal())) << "face " << face;
    EXPECT_EQ(face, mesh.faceCount());
  };
  ZqSdPolygonMesh mesh;
  mesh.setMeshBox(1, 2, 3, VxGeMatrix3d());
  // With 1, 2 and 3 cells, top and bottom have 1 * 2 faces, the sides along y 1 * 3 and those
  // along x 2 * 3.
  expectSides(mesh,
              {{2, {0, 0, 1}}, {2, {0, 0, -1}}, {3, {0, 1, 0}}, {3, {0, -1, 0}}, {6, {1, 0, 0}}, {6, {-1, 0, 0}}});
  mesh.setMeshWedge(1, 2, 3, 4, 1, VxGeMatrix3d());
  // The slope has 4 * 2 faces, the upright side 3 * 2 and the bottom 1 * 2. Each end has as many
  // as there are cells around it, 1 + 3 + 4 = 8.
  expectSides(mesh, {{8, {1, 0, 1}}, {6, {-1, 0, 0}}, {2, {0, 0, -1}}, {8, {0, 1, 0}}, {8, {0, -1, 0}}});
  // The factor 1.0 keeps the top as large as the base, so the walls are upright.
  mesh.setMeshPyramid(4, 3, 1, 2, 1.0, VxGeMatrix3d());
  expectSides(mesh,
              {{12, {0, 0, -1}}, {12, {0, 0, 1}}, {6, {1, 0, 0}}, {6, {0, 1, 0}}, {6, {-1, 0, 0}}, {6, {0, -1, 0}}});
  mesh.setMeshCylinder(4, 1, 1, VxGeMatrix3d());
  expectSides(mesh,
              {{1, {1, 1, 0}}, {1, {-1, 1, 0}}, {1, {-1, -1, 0}}, {1, {1, -1, 0}}, {4, {0, 0, -1}}, {4, {0, 0, 1}}});
}

TEST(Shapes, refusedNumbersChangeNothing)
{
  ZqSdPolygonMesh mesh, box;
  makeBox(mesh);
  makeBox(box);
  VxGeMatrix3d flat;
  // This matrix squeezes the shape into a plane, where it has no volume.
  flat(2, 2) = 0.0;
  const VxGeMatrix3d plain;
  EXPECT_EQ(mesh.setMeshBox(1, 0, 1, plain), Velt::InvalidInput);
  EXPECT_EQ(mesh.setMeshBox(1, 1, 1, flat), Velt::InvalidInput);
  EXPECT_EQ(mesh.setMeshSphere(2, 2, plain), Velt::InvalidInput);
  EXPECT_EQ(mesh.setMeshCone(8, 1, 1, NAN, plain), Velt::InvalidInput);
  EXPECT_EQ(mesh.setMeshTorus(8, 8, 1.0, -0.5, plain), Velt::InvalidInput);
  EXPECT_EQ(mesh.setMeshWedge(1, 1, 1, 1, -1, plain), Velt::InvalidInput);
  EXPECT_EQ(mesh.setMeshPyramid(2, 1, 1, 1, 0.0, plain), Velt::InvalidInput);
  // More faces than 64 bits can count.
  EXPECT_EQ(mesh.setMeshBox(1500000000, 1500000000, 1500000000, plain), Velt::SizeOutOfRange);
  // Base and wall have 4e18 faces each. That sum still fits into signed 64 bits, but a face list
  // with about five entries for each face does not.
  EXPECT_EQ(mesh.setMeshCone(2000000000, 2000000000, 2000000000, 0.0, plain), Velt::SizeOutOfRange);
  // Base and walls come to about 2.6e14 faces, which fits into 64 bits but not into an int.
  EXPECT_EQ(mesh.setMeshPyramid(2000000000, 256, 256, 256, 0.0, plain), Velt::SizeOutOfRange);
  expectSame(mesh, box);
}
