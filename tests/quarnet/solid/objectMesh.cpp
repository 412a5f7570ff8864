// Tests of the meshes of solids, regions and surfaces, whose volume and area must be correct within the requested
// deviation.
#include "solid/objectMesh.h"
#include "../modelledSolids.h"
#include "dbCurves.h"
#include "dbPolyline.h"
#include "giData.h"
#include "mesh/dbSubDMesh.h"
#include "solid/primitiveData.h"

namespace {

// Gets the mesh of an object and adds up volume and area over its triangles, so that a test can
// compare them with exact values. The constructor does all the work and keeps the status, which
// tests of refused objects read alone. The later tests do not use it: they ask for the primitive
// behind a recorded solid, and check its type, its sizes and the colours that its faces pass on to
// a mesh.
struct Facets
{
  Velt::ErrorStatus status = Velt::Ok;
  VxArray<VxGePoint3d> points;
  VxArray<int> faceList;
  int faces = 0;
  double volume = 0, area = 0;

  explicit Facets(const VxDbObject* object)
  {
    VxGiFaceData* data = nullptr;
    status = vxdbGetObjectMesh(object, nullptr, points, faceList, data);
    // Only points and faces are measured. The pointer starts as null, so this also holds when the
    // call delivers nothing.
    delete data;
    // The list holds, for each face, the number of its corners and then their indices. A square 4,
    // 0, 1, 2, 3 takes five entries, and is cut into the triangles 0, 1, 2 and 0, 2, 3, which
    // share the first corner.
    for (int at = 0; at < faceList.length(); at += faceList[at] + 1, ++faces)
      for (int i = 2; i < faceList[at]; ++i)
      {
        const VxGeVector3d a = points[faceList[at + 1]].asVector(), b = points[faceList[at + i]].asVector(),
                           c = points[faceList[at + i + 1]].asVector();
        // Signed volume of the tetrahedron between the triangle and the origin. The sum is the
        // volume only if the mesh is closed and its faces are all turned outwards; a flat face in
        // a plane through the origin adds nothing.
        volume += a.dotProduct(b.crossProduct(c)) / 6;
        area += (b - a).crossProduct(c - a).length() / 2;
      }
  }
};

}   // namespace

TEST(ObjectMesh, solids)
{
  const Facets cubeFacets(cube().get());
  EXPECT_EQ(cubeFacets.status, 0);
  // The faces share their corners; with points of their own there would be 24.
  EXPECT_EQ(cubeFacets.points.length(), 8);
  EXPECT_EQ(cubeFacets.faces, 6);
  EXPECT_NEAR(cubeFacets.volume, 1000, 1e-6);
  VxDb3dSolid sphere;
  ASSERT_EQ(sphere.createSphere(3), 0);
  EXPECT_NEAR(Facets(&sphere).volume, 36 * M_PI, 36 * M_PI * 1e-3);
}

TEST(ObjectMesh, polylinesStandOnTheirThickness)
{
  // The outline is 10 by 5. With thickness 2 it is a closed block: 50 * 2 = 100, and 2 * 50 + 30 *
  // 2 = 160 for the area. Without thickness, and with a negative one, a single face of 50 remains.
  const struct
  {
    double thickness, volume, area;
  } cases[] = {{2, 100, 160}, {0, 0, 50}, {-2, 0, 50}};
  for (const auto& one : cases)
  {
    VxDbPolyline outline;
    int count = 0;
    for (const VxGePoint2d& corner : {VxGePoint2d(0, 0), VxGePoint2d(10, 0), VxGePoint2d(10, 5), VxGePoint2d(0, 5)})
      outline.addVertexAt(count++, corner);
    outline.setClosed(true);
    outline.setThickness(one.thickness);
    const Facets facets(&outline);
    EXPECT_EQ(facets.status, 0);
    EXPECT_NEAR(facets.volume, one.volume, 1e-6);
    EXPECT_NEAR(facets.area, one.area, 1e-6);
  }
  const VxDbLine line({0, 0, 0}, {1, 0, 0});
  EXPECT_EQ(Facets(&line).status, Velt::WrongClass);
  EXPECT_EQ(Facets(nullptr).status, Velt::NoObject);
}

// The sizes are known only from the history, so recording has to be on before the shape is
// created. The same box is refused without it.
TEST(ObjectMesh, solidsThatAreOneShape)
{
  const WorkingDrawing working;
  VxDb3dSolid solid;
  VxGeMatrix3d transform;
  VxDbMeshPrimitiveData data;
  ASSERT_EQ(solid.createBox(10, 4, 2), 0);
  EXPECT_EQ(vxsdGetKelPrimitiveDefData(&solid, transform, data), Velt::InvalidInput) << "without history";
  VxDb3dSolid recorded;
  EXPECT_EQ(recorded.setRecordHistory(true), 0);
  ASSERT_EQ(recorded.createBox(10, 4, 2), 0);
  ASSERT_EQ(vxsdGetKelPrimitiveDefData(&recorded, transform, data), 0);
  EXPECT_EQ(data.type, VxDbMeshPrimitiveData::kBox);
  EXPECT_TRUE(data.values[0] == 10 && data.values[1] == 4 && data.values[2] == 2);

  VxDb3dSolid sphere;
  EXPECT_EQ(sphere.setRecordHistory(true), 0);
  ASSERT_EQ(sphere.createSphere(3), 0);
  VxDbMeshPrimitiveSettings settings{};
  settings.sphere[0] = 8;
  settings.sphere[1] = 6;
  VxArray<VxCmEntityColor> colors;
  VxArray<VxDbObjectId> materials;
  EXPECT_EQ(sphere.setSubentColor(VxDbSubentId(VxDb::kFaceSubentType, 1), VxCmColor::fromIndex(1)), 0);
  ASSERT_EQ(vxsdGetKelPrimitiveData(&sphere, settings, transform, data, colors, materials), 0);
  EXPECT_EQ(data.type, VxDbMeshPrimitiveData::kSphere);
  // One coloured face is enough to get a colour for each of the 8 * 6 = 48 faces of the mesh. No
  // face has a material, so that list stays empty.
  EXPECT_EQ(colors.length(), 48);
  EXPECT_TRUE(materials.isEmpty());
}

// Each face of the solid gets its index as colour. In the mesh of the same shape, each face must have the colour of the
// face with the same normal.
TEST(ObjectMesh, coloursComeAlong)
{
  const WorkingDrawing working;
  // The mesh and the primitive data get the same divisions, because the faces of both are compared
  // by index at the end.
  const VxDbMeshPrimitiveSettings parts = {{1, 2, 3}, {8, 2, 1}, {8, 2, 1}, {8, 4}, {8, 4}, {1, 2, 3, 1, 2}, {1, 2, 2}};
  // Solids and meshes take their sizes in different orders: createFrustum begins with the height
  // 10, setCylinder and setCone with the radii. Both functions of a row must describe the same
  // shape.
  const struct
  {
    Velt::ErrorStatus (*makeSolid)(VxDb3dSolid&);
    Velt::ErrorStatus (*makeMesh)(VxDbSubDMesh&, const VxDbMeshPrimitiveSettings&);
    int type;
  } shapes[] = {
    {[](VxDb3dSolid& s) { return s.createBox(10, 4, 2); },
     [](VxDbSubDMesh& m, const auto& p) { return m.setBox(10, 4, 2, p.box[0], p.box[1], p.box[2], 0); },
     VxDbMeshPrimitiveData::kBox},
    {[](VxDb3dSolid& s) { return s.createWedge(10, 4, 2); },
     [](VxDbSubDMesh& m, const auto& p) {
       return m.setWedge(10, 4, 2, p.wedge[0], p.wedge[1], p.wedge[2], p.wedge[3], p.wedge[4], 0);
     },
     VxDbMeshPrimitiveData::kWedge},
    {[](VxDb3dSolid& s) { return s.createFrustum(10, 3, 3, 3); },
     [](VxDbSubDMesh& m, const auto& p) {
       return m.setCylinder(3, 3, 10, p.cylinder[0], p.cylinder[1], p.cylinder[2], 0);
     },
     VxDbMeshPrimitiveData::kCylinder},
    {[](VxDb3dSolid& s) { return s.createFrustum(10, 3, 3, 1); },
     [](VxDbSubDMesh& m, const auto& p) { return m.setCone(3, 3, 10, p.cone[0], p.cone[1], p.cone[2], 1, 0); },
     VxDbMeshPrimitiveData::kCone},
    {[](VxDb3dSolid& s) { return s.createTorus(5, 2); },
     [](VxDbSubDMesh& m, const auto& p) { return m.setTorus(1, p.torus[0], p.torus[1], 5, 2, 0); },
     VxDbMeshPrimitiveData::kTorus},
    {[](VxDb3dSolid& s) { return s.createPyramid(10, 4, 5, 0); },
     [](VxDbSubDMesh& m, const auto& p) {
       return m.setPyramid(5, 10, p.pyramid[0], p.pyramid[1], p.pyramid[2], 4, 0, 0);
     },
     VxDbMeshPrimitiveData::kPyramid},
  };
  for (const auto& shape : shapes)
  {
    SCOPED_TRACE(shape.type);
    VxDb3dSolid solid;
    VxDbSubDMesh mesh;
    EXPECT_EQ(solid.setRecordHistory(true), 0);
    ASSERT_EQ(shape.makeSolid(solid), 0);
    ASSERT_EQ(shape.makeMesh(mesh, parts), 0);
    std::vector<VxGeVector3d> normals(1);   // a zero vector for curved faces
    // The colours are set on the body itself between locking and committing, and the commit has to
    // come before the primitive data are asked for.
    for (const auto& face : VxModeler::Topo::VxKelBody(solid.getLockedWritableKELBody()).getFaces())
    {
      // The size is read before the vector grows, so the first face gets colour 1 and its normal
      // lands at index 1. Index 0 belongs to no face.
      VxDbKel::setColor(face.entity(), VxCmColor::fromIndex(UInt16(normals.size())));
      normals.emplace_back();
      face.isPlanar(nullptr, &normals.back());
    }
    solid.commitWritableKELBody();

    VxGeMatrix3d transform;
    VxDbMeshPrimitiveData data;
    VxArray<VxCmEntityColor> colors;
    VxArray<VxDbObjectId> materials;
    ASSERT_EQ(vxsdGetKelPrimitiveData(&solid, parts, transform, data, colors, materials), 0);
    EXPECT_EQ(data.type, shape.type);
    VxArray<VxGeVector3d> seen;
    EXPECT_EQ(mesh.getNormalArray(seen), 0);
    // Must hold before the loop, which uses one index for both arrays.
    ASSERT_EQ(colors.length(), seen.length());
    for (int i = 0; i < seen.length(); ++i)
    {
      const VxGeVector3d& normal = normals[size_t(colors[i].colorIndex())];
      // The colour leads back to the face of the solid. A planar face must have exactly this
      // normal; for a curved one the stored vector is zero, which no normal of the mesh can equal,
      // so inequality is expected.
      EXPECT_EQ(seen[i].isEqualTo(normal), !normal.isZeroLength()) << i;
    }
  }
}
