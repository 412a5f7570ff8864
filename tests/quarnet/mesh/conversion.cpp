// Tests of converting meshes to solids and surfaces. Volumes are compared with those of the mesh, and of the limit surface of its
// subdivision.
#include "../drawnSolids.h"
#include "../modelledSolids.h"
#include "dbServices.h"
#include "kelMeasure.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "surfaces/dbSurface.h"
#include "testMeshes.h"

#include <algorithm>
#include <functional>

namespace {

using SurfacePtr = std::unique_ptr<VxDbSurface>;

SolidPtr solidOf(const VxDbSubDMesh& mesh, bool smooth, bool optimise = false, Velt::ErrorStatus status = Velt::Ok)
{
  VxDb3dSolid* solid = nullptr;
  EXPECT_EQ(mesh.convertToSolid(smooth, optimise, solid), status);
  EXPECT_EQ(solid != nullptr, status == 0);
  return SolidPtr(solid);
}

SurfacePtr surfaceOf(const VxDbSubDMesh& mesh, bool smooth)
{
  VxDbSurface* surface = nullptr;
  EXPECT_EQ(mesh.convertToSurface(smooth, true, surface), 0);
  return SurfacePtr(surface);
}

double areaOf(VxDbSurface& surface)
{
  double area = -1;
  EXPECT_EQ(surface.getArea(area), 0);
  return area;
}

MeshPtr box10(int level)
{
  MeshPtr mesh(new VxDbSubDMesh);
  EXPECT_EQ(mesh->setBox(10, 10, 10, 1, 1, 1, level), 0);
  return mesh;
}

MeshPtr meshOf(std::initializer_list<VxGePoint3d> points, std::initializer_list<int> faces)
{
  VxArray<VxGePoint3d> vertices;
  VxArray<int> faceList;
  for (const VxGePoint3d& point : points)
    vertices.append(point);
  for (int number : faces)
    faceList.append(number);
  MeshPtr mesh(new VxDbSubDMesh);
  EXPECT_EQ(mesh->setSubDMesh(vertices, faceList, 0), 0);
  return mesh;
}

int redParts(VxDb3dSolid& solid, int type, int ofParts)
{
  int count = 0;
  for (int i = 1; i <= ofParts; ++i)
  {
    VxCmColor color;
    count += !solid.getSubentColor(VxDbSubentId(type, i), color) && color == red;
  }
  return count;
}

}   // namespace

TEST(MeshConversion, facetedSolidsAreTheMesh)
{
  // Non-planar faces are divided along the diagonal with the smaller area, which slightly changes the volume of the mesh.
  for (const auto& [level, volume] : {std::pair(0, 1000.0), std::pair(1, 1250.0 / 3)})
    EXPECT_NEAR(volumeOf(*solidOf(*box10(level), false)), volume, 1e-6);
  const MeshPtr sharp = box10(2);
  EXPECT_EQ(sharp->setCrease(-1), 0);
  const SolidPtr solid = solidOf(*sharp, false, true);
  EXPECT_NEAR(volumeOf(*solid), 1000, 1e-6);
  EXPECT_EQ(shapeOf(*solid).faces, 6);
  EXPECT_EQ(shapeOf(*solidOf(*sharp, false)).faces, 96);

  // Rounding errors grow with the size, but the faces must still count as planar.
  const MeshPtr large(new VxDbSubDMesh);
  ASSERT_EQ(large->setBox(1000, 1000, 1000, 2, 2, 2, 0), 0);
  EXPECT_EQ(large->transformBy(VxGeMatrix3d::rotation(0.7, {1, 2, 3})), 0);
  EXPECT_EQ(shapeOf(*solidOf(*large, false)).faces, 24);

  // This mesh would have too many faces at its level, so it is not made, and there is nothing to convert.
  const MeshPtr none(new VxDbSubDMesh);
  EXPECT_NE(none->setBox(10, 10, 10, 100, 100, 100, 4), 0);
  for (const bool smooth : {false, true})
    solidOf(*none, smooth, false, Velt::NoMeshData);
}

TEST(MeshConversion, facesOfDifferentColoursStayApart)
{
  const MeshPtr mesh(new VxDbSubDMesh);
  ASSERT_EQ(mesh->setBox(20, 10, 10, 2, 1, 1, 0), 0);
  EXPECT_EQ(shapeOf(*solidOf(*mesh, false, true)).faces, 6);
  EXPECT_EQ(mesh->setSubentColor(face(0), red), 0);
  const SolidPtr faceted = solidOf(*mesh, false, true), smooth = solidOf(*mesh, true);
  EXPECT_EQ(shapeOf(*faceted).faces, 7);
  EXPECT_EQ(redParts(*faceted, 1, 7), 1);
  EXPECT_EQ(redParts(*faceted, 2, 20), 4) << "where only edges are drawn";
  EXPECT_EQ(shapeOf(*smooth).faces, 10);
  EXPECT_EQ(redParts(*smooth, 1, 10), 1);
}

TEST(MeshConversion, facesKeepTheirMaterials)
{
  VxDbDatabase drawing;
  const VxDbObjectPointer<VxDbSubDMesh> mesh(post(drawing, box10(0).release()), VxDb::kForWrite);
  EXPECT_EQ(mesh->setSubentMaterial(face(2), drawing.globalMaterial()), 0);
  for (const bool smooth : {false, true})
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(post(drawing, solidOf(*mesh.object(), smooth).release()));
    int covered = 0;
    for (int i = 1; i <= 6; ++i)
    {
      VxDbObjectId material;
      covered += !solid->getSubentMaterial(face(i), material) && material == drawing.globalMaterial();
    }
    EXPECT_EQ(covered, 1);
  }
}

TEST(MeshConversion, facesThatCrossEncloseNoSolid)
{
  const MeshPtr mesh = box10(0);
  VxGePoint3d corner;
  ASSERT_EQ(mesh->getVertexAt(0, corner), 0);
  ASSERT_EQ(mesh->setVertexAt(0, {corner.x / 5, corner.y / 5, -1.2 * corner.z}), 0);
  solidOf(*mesh, false, false, Velt::KernelFailure);
}

TEST(MeshConversion, openMeshesAreSurfaces)
{
  const MeshPtr twisted = meshOf({{0, 0, 0}, {1, 0, 0}, {1, 1, 1}, {0, 1, 0}}, {4, 0, 1, 2, 3});
  EXPECT_NEAR(areaOf(*surfaceOf(*twisted, false)), (1 + std::sqrt(3.0)) / 2, 1e-9);
  solidOf(*twisted, false, false, Velt::NoMeshData);
  const MeshPtr bent = meshOf({{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {1, 3, 1}, {0, 2, 0}}, {5, 0, 1, 2, 3, 4});
  double area = 0;
  EXPECT_EQ(bent->computeSurfaceArea(area), 0);
  EXPECT_NEAR(areaOf(*surfaceOf(*bent, false)), area, 1e-9);
  const MeshPtr square = meshOf({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}}, {4, 0, 1, 2, 3});
  EXPECT_NEAR(areaOf(*surfaceOf(*square, true)), 610.0 / 9, 1e-3);
}

TEST(MeshConversion, smoothSolidsAreTheLimit)
{
  const struct
  {
    const char* name;
    std::function<void(VxDbSubDMesh&)> make;
    double volume;
    int faces;
  } cases[] = {
    {"box", [](VxDbSubDMesh& mesh) { mesh.setBox(10, 10, 10, 1, 1, 1, 0); }, 327.55, 6},
    {"box, shown smooth", [](VxDbSubDMesh& mesh) { mesh.setBox(10, 10, 10, 1, 1, 1, 3); }, 327.55, 6},
    {"sharp box",
     [](VxDbSubDMesh& mesh) {
       mesh.setBox(10, 10, 10, 1, 1, 1, 0);
       mesh.setCrease(-1);
     },
     1000, 6},
    {"sharp top",
     [](VxDbSubDMesh& mesh) {
       mesh.setBox(10, 10, 10, 1, 1, 1, 0);
       mesh.setCrease(paths({face(0)}), -1);
     },
     497.3, 6},
    {"torus", [](VxDbSubDMesh& mesh) { mesh.setTorus(1, 8, 8, 5, 2, 1); }, 261.12, 64},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.name);
    const MeshPtr mesh(new VxDbSubDMesh);
    one.make(*mesh);
    const SolidPtr solid = solidOf(*mesh, true);
    ASSERT_TRUE(solid);
    EXPECT_NEAR(volumeOf(*solid), one.volume, one.volume * 2e-4);
    EXPECT_EQ(shapeOf(*solid).faces, one.faces);
    EXPECT_TRUE(VxModeler::Repair::checkEntity(solid->getLockedKELBody(), 70));
    solid->unlockKELBody();
  }
}

// The faces of a smooth solid must be tangent across all edges, except at creases.
TEST(MeshConversion, smoothFacesMeetSmoothly)
{
  const auto bends = [](const VxDbSubDMesh& mesh) {
    const SolidPtr solid = solidOf(mesh, true);
    std::vector<double> widest;
    if (!solid)
      return widest;
    const VxModeler::Topo::VxKelBody body(solid->getLockedKELBody());
    for (const VxModeler::Topo::VxKelEdge& edge : body.getEdges())
    {
      double first = 0, last = 0;
      EXPECT_TRUE(edge.getParamRange(first, last));
      const auto faces = edge.getFaces();
      EXPECT_EQ(faces.size(), 2u);
      widest.push_back(0);
      for (int i = 0; i <= 20; ++i)   // worst in and near the vertices
      {
        VxGePoint3d point;
        VxGeVector3d one, other;
        edge.evaluate(first + (last - first) * i / 20, point);
        EXPECT_TRUE(faces[0].evalNormalAtPoint(point, one) && faces[1].evalNormalAtPoint(point, other));
        widest.back() = std::max(widest.back(), one.angleTo(other) * 180 / M_PI);
      }
    }
    solid->unlockKELBody();
    std::sort(widest.rbegin(), widest.rend());
    return widest;
  };
  const MeshPtr mesh = box10(0);
  EXPECT_LT(bends(*mesh).at(0), 0.5);
  EXPECT_EQ(mesh->setCrease(paths({edge(0)}), -1), 0);
  const std::vector<double> withRidge = bends(*mesh);
  EXPECT_GT(withRidge.at(0), 30);
  EXPECT_LT(withRidge.at(1), 0.5);
  // Here vertices have three, four and five faces, or edges of triangles.
  const MeshPtr boss(new VxDbSubDMesh), round(new VxDbSubDMesh);
  ASSERT_EQ(boss->setBox(9, 9, 3, 3, 3, 1, 0), 0);
  ASSERT_EQ(boss->extrudeFaces(paths({face(4)}), 3, {0, 0, 0}, 0), 0);
  ASSERT_EQ(round->setSphere(5, 5, 3, 0), 0);
  EXPECT_LT(bends(*boss).at(0), 0.5);
  EXPECT_LT(bends(*round).at(0), 0.5);
  // With many faces, a tip is almost that of a cone, where patches cannot be tangent to each other.
  const MeshPtr pointed(new VxDbSubDMesh);
  ASSERT_EQ(pointed->setCone(3, 3, 4, 16, 1, 1, 0, 0), 0);
  EXPECT_LT(bends(*pointed).at(0), 8);
  // Each level of subdivision reduces the remaining difference to a quarter.
  const double smooth = volumeOf(*solidOf(*mesh, true));
  double before = 0, now = volume(*mesh);
  for (int i = 0; i < 4; ++i, before = now, now = volume(*mesh))
    ASSERT_EQ(mesh->subdDivideUp(), 0);
  EXPECT_NEAR(smooth, now + (now - before) / 3, 2e-4 * smooth);
}

// Offsets must succeed although the patches are not exactly tangent to each other, and although their radius of curvature at the
// corners of the mesh is smaller than the offset distance.
TEST(MeshConversion, smoothSolidsGrowAndAreHollowed)
{
  const auto at = [](const VxDbSubDMesh& mesh, double distance) {
    const SolidPtr solid = solidOf(mesh, true);
    EXPECT_EQ(solid->offsetBody(distance), 0) << distance;
    return volumeOf(*solid);
  };
  const auto hollowed = [](const VxDbSubDMesh& mesh, const SubentIds& open) {
    const SolidPtr solid = solidOf(mesh, true);
    EXPECT_EQ(solid->shellBody(open, -0.5), 0);
    return volumeOf(*solid);
  };
  // The volume of an offset body grows by terms of the area, the mean curvature and a sphere. This combination cancels the mean
  // curvature.
  const MeshPtr box = box10(0);
  const double volume = volumeOf(*solidOf(*box, true)), area = areaOf(*surfaceOf(*box, true)), ball = 4 * M_PI / 3;
  EXPECT_NEAR(at(*box, 2) - 4 * at(*box, 1) + 3 * volume, -2 * area + 4 * ball, 2e-4 * volume);
  SubentIds opening;
  opening.add(face(1));
  const double walls = hollowed(*box, {}), open = hollowed(*box, opening);
  EXPECT_NEAR(walls, volume - at(*box, -0.5), 1e-3 * volume);
  EXPECT_NEAR(open, walls * 5 / 6, 1e-4 * walls);

  // Opens one of 24 patches. Their radius of curvature is smaller than the wall thickness everywhere.
  const MeshPtr pointed(new VxDbSubDMesh);
  ASSERT_EQ(pointed->setPyramid(5, 3, 1, 1, 1, 4, 0, 0), 0);
  const double whole = hollowed(*pointed, {});
  EXPECT_NEAR(hollowed(*pointed, opening), whole * 23 / 24, 0.05 * whole);

  // Here vertices lie within the sides of other patches.
  const MeshPtr round(new VxDbSubDMesh);
  ASSERT_EQ(round->setSphere(5, 8, 4, 0), 0);
  EXPECT_NEAR(hollowed(*round, {}), 0.5 * areaOf(*surfaceOf(*round, true)), 0.15 * walls);
}

// At a corner of an open mesh, both edges belong to the same patch, and they are tangent to each other. The surface must be
// thickened nevertheless.
TEST(MeshConversion, smoothSurfacesAreThickened)
{
  const MeshPtr hill = meshOf({{0, 0, 0},
                               {1000, 0, 0},
                               {2000, 0, 0},
                               {0, 600, 0},
                               {1000, 600, 400},
                               {2000, 600, 0},
                               {0, 1200, 0},
                               {1000, 1200, 0},
                               {2000, 1200, 0}},
                              {4, 0, 1, 4, 3, 4, 1, 2, 5, 4, 4, 3, 4, 7, 6, 4, 4, 5, 8, 7});
  const SurfacePtr surface = surfaceOf(*hill, true);
  const auto areaAt = [&](double distance) {
    VxDbEntity* moved = nullptr;
    EXPECT_EQ(VxDbSurface::createOffsetSurface(surface.get(), distance, moved), 0);
    const SurfacePtr owned(VxDbSurface::cast(moved));
    return owned ? areaOf(*owned) : 0;
  };
  for (const double thickness : {100., -100.})
  {
    VxDb3dSolid* solid = nullptr;
    ASSERT_EQ(surface->thicken(thickness, false, solid), 0);
    const double areas = areaOf(*surface) + 4 * areaAt(thickness / 2) + areaAt(thickness);
    EXPECT_NEAR(volumeOf(*SolidPtr(solid)), areas / 6 * 100, 1e4);
  }
}

// Tests slightly curved patches, patches that meet in sharp corners, and edges shorter than the offset distance.
TEST(MeshConversion, smoothSolidsOfAllShapesGrow)
{
  const struct
  {
    const char* name;
    std::function<void(VxDbSubDMesh&)> make;
    double distance;
  } cases[] = {
    {"box", [](VxDbSubDMesh& mesh) { mesh.setBox(12, 8, 5, 1, 1, 1, 0); }, 0.5},
    {"wedge", [](VxDbSubDMesh& mesh) { mesh.setWedge(10, 8, 6, 2, 2, 2, 2, 2, 0); }, 0.5},
    {"cone", [](VxDbSubDMesh& mesh) { mesh.setCone(5, 3, 10, 8, 1, 1, 0.5, 0); }, 0.2},
    {"cone with a tip", [](VxDbSubDMesh& mesh) { mesh.setCone(3, 3, 4, 16, 1, 1, 0, 0); }, 0.05},
    {"cylinder", [](VxDbSubDMesh& mesh) { mesh.setCylinder(5, 3, 4, 8, 3, 1, 0); }, 0.5},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.name);
    const MeshPtr mesh(new VxDbSubDMesh);
    one.make(*mesh);
    const SolidPtr larger = solidOf(*mesh, true), smaller = solidOf(*mesh, true);
    EXPECT_EQ(larger->offsetBody(one.distance), 0);
    EXPECT_EQ(smaller->offsetBody(-one.distance), 0);
    // The mean curvature adds as much outside as inside, so it cancels out in the difference.
    const double skin = 2 * one.distance * areaOf(*surfaceOf(*mesh, true)),
                 ball = 4 * M_PI / 3 * std::pow(one.distance, 3);
    EXPECT_NEAR(volumeOf(*larger) - volumeOf(*smaller), skin + 2 * ball, 1e-3 * skin);
  }
}

// If a solid shrinks by more than the radius of its edges, sharp ridges arise. The lost volume must still match the area.
TEST(MeshConversion, smoothSolidsShrinkPastTheirEdges)
{
  const struct
  {
    const char* name;
    std::function<void(VxDbSubDMesh&)> make;
    double distance;
  } cases[] = {
    {"wedge", [](VxDbSubDMesh& mesh) { mesh.setWedge(10, 8, 6, 1, 1, 1, 1, 1, 0); }, 0.5},
    {"pyramid", [](VxDbSubDMesh& mesh) { mesh.setPyramid(5, 3, 1, 1, 1, 4, 0, 0); }, 0.5},
    {"pyramid with flat patches, past which a ridge moves",
     [](VxDbSubDMesh& mesh) { mesh.setPyramid(5, 3, 3, 1, 4, 3, 0, 0); }, 0.4},
    {"box with flat patches", [](VxDbSubDMesh& mesh) { mesh.setBox(12, 12, 6, 4, 4, 1, 0); }, 1},
    {"box with a sharp base",
     [](VxDbSubDMesh& mesh) {
       mesh.setBox(60, 40, 25, 1, 1, 2, 0);
       mesh.setCrease(paths({face(0)}), -1);
     },
     1},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.name);
    const MeshPtr mesh(new VxDbSubDMesh);
    one.make(*mesh);
    const SolidPtr whole = solidOf(*mesh, true), half = solidOf(*mesh, true), small = solidOf(*mesh, true);
    EXPECT_EQ(half->offsetBody(-one.distance / 2), 0);
    EXPECT_EQ(small->offsetBody(-one.distance), 0);
    const auto area = [](VxDb3dSolid& solid) {
      double area = -1;
      EXPECT_EQ(solid.getArea(area), 0);
      return area;
    };
    const double lost = (area(*whole) + 4 * area(*half) + area(*small)) * one.distance / 6;
    EXPECT_NEAR(volumeOf(*whole) - volumeOf(*small), lost, 2e-3 * lost);
  }
}

TEST(MeshConversion, manyFacesAndSeveralPieces)
{
  const MeshPtr many(new VxDbSubDMesh);
  ASSERT_EQ(many->setBox(10, 10, 10, 14, 14, 14, 0), 0);
  EXPECT_EQ(shapeOf(*solidOf(*many, true)).faces, 1176);

  VxArray<VxGePoint3d> points;
  VxArray<int> faceList, twice;
  const MeshPtr box = box10(0);
  box->getVertices(points);
  box->getFaceArray(faceList);
  for (int i = 0; i < 8; ++i)
    points.append(points[i] + VxGeVector3d(50, 0, 0));
  twice = faceList;
  for (int at = 0; at < faceList.length(); at += 5)
  {
    twice.append(4);
    for (int i = 1; i <= 4; ++i)
      twice.append(faceList[at + i] + 8);
  }
  const MeshPtr two(new VxDbSubDMesh);
  ASSERT_EQ(two->setSubDMesh(points, twice, 0), 0);
  for (bool smooth : {false, true})
    EXPECT_NEAR(volumeOf(*solidOf(*two, smooth)), 2 * volumeOf(*solidOf(*box, smooth)), 1e-3);
}

TEST(MeshConversion, progressIsShownAndTheUserMayBreakOff)
{
  WorkingDrawing working;
  const SolidPtr shown = solidOf(*box10(0), true);
  EXPECT_FALSE(vxdbProgress().isRunning);
  EXPECT_EQ(vxdbProgress().range, 6);
  EXPECT_EQ(vxdbProgress().position, 6);
  struct Impatient : VxDbHostApplicationServices
  {
    bool userBreak(bool) override { return true; }
  } impatient;
  const MeshPtr mesh = box10(0);
  VxDbHostApplicationServices** const host = VxDbHostApplicationServices::getRefPtr();
  VxDbHostApplicationServices* const before = *host;
  *host = &impatient;
  solidOf(*mesh, true, false, Velt::Cancelled);
  EXPECT_FALSE(vxdbProgress().isRunning);
  *host = before;
  EXPECT_EQ(shapeOf(*solidOf(*mesh, true)).faces, 6);
}

// Triangles and pentagons become several patches, whose sides must still fit those of whole quadrilaterals.
TEST(MeshConversion, facesOfAllKindsClose)
{
  const MeshPtr mesh(new VxDbSubDMesh);
  ASSERT_EQ(mesh->setPyramid(5, 10, 1, 1, 2, 5, 0.5, 0), 0);
  const SolidPtr solid = solidOf(*mesh, true);
  ASSERT_TRUE(solid);
  for (int i = 0; i < 5; ++i)
    mesh->subdDivideUp();
  EXPECT_NEAR(volumeOf(*solid), volume(*mesh), 2e-3 * volume(*mesh));
}

TEST(MeshConversion, oneFaceAlone)
{
  for (bool smooth : {false, true})
  {
    const MeshPtr mesh = box10(2);
    double sum = 0;
    for (int i = 0; i < 6; ++i)
    {
      VxDbSurface* part = nullptr;
      ASSERT_EQ(mesh->convertToSurface(smooth, face(i), part), 0);
      sum += areaOf(*SurfacePtr(part));
    }
    EXPECT_NEAR(sum, areaOf(*surfaceOf(*mesh, smooth)), 1e-6 * sum);
    VxDbSurface* none = nullptr;
    EXPECT_EQ(mesh->convertToSurface(smooth, edge(1), none), Velt::InvalidInput);
    EXPECT_EQ(none, nullptr);
  }
}

TEST(MeshConversion, verticesWithTwoEdgesAreNamed)
{
  const MeshPtr mesh(new VxDbSubDMesh);
  ASSERT_EQ(mesh->setBox(20, 10, 10, 2, 1, 1, 0), 0);
  ASSERT_EQ(mesh->mergeFaces(paths({face(0), face(1)})), 0);
  // Merging must have kept the order of the other faces, so the next two with normal +y are found.
  VxArray<VxGeVector3d> normals;
  mesh->getNormalArray(normals);
  VxArray<VxDbFullSubentPath> side;
  for (int i = 0; i < normals.length(); ++i)
    if (normals[i].y > 0.9)
      side.append(paths({face(i)})[0]);
  ASSERT_EQ(mesh->mergeFaces(side), 0);
  solidOf(*mesh, true, false, Velt::Degenerate);
  VxArray<VxDbFullSubentPath> found;
  EXPECT_EQ(vxdbiMeshGetSmoothConversionFailureSubentPaths(mesh.get(), found), 0);
  ASSERT_EQ(found.length(), 1);
  VxGePoint3d point;
  EXPECT_EQ(mesh->getVertexAt(found[0].subentId(), point), 0);
  EXPECT_EQ(point, VxGePoint3d(0, 5, 5));
}
