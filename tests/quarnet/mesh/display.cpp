// Tests of drawing meshes, and of selecting and dragging their faces, edges and vertices.
#include "dbBlockReference.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbExtensions.h"
#include "dbOpen.h"
#include "dbPolyline.h"
#include "dbServices.h"
#include "dbUndo.h"
#include "giGripSession.h"
#include "giRecorder.h"
#include "testMeshes.h"
#include "throughFile.h"
#include "vxText.h"

#include <filesystem>
#include <unistd.h>

namespace {

// The box has sides of 10 around the origin, so its volume is 1000 at level 0. A failed ASSERT
// leaves only this helper, and the calling test goes on.
void setBox10(VxDbSubDMesh& mesh, int level)
{
  ASSERT_EQ(mesh.setBox(10, 10, 10, 1, 1, 1, level), 0);
}

// Takes the first face whose normal is within about 26 degrees of the direction (cosine above
// 0.9), or gives -1. This limit holds only if the direction has length 1.
int faceTowards(const VxDbSubDMesh& mesh, const VxGeVector3d& direction)
{
  VxArray<VxGeVector3d> normals;
  mesh.getNormalArray(normals);
  for (int i = 0; i < normals.length(); ++i)
    if (normals[i].dotProduct(direction) > 0.9)
      return i;
  return -1;
}

// Gives each test a drawing of its own with one box in it. The mesh is closed after setup, so
// tests can open it through its id for read or write.
class MeshDisplay : public testing::Test
{
protected:
  MeshDisplay()
  {
    auto* const mesh = new VxDbSubDMesh;
    setBox10(*mesh, 0);
    EXPECT_EQ(vxdbPostToDb(mesh, &drawing), 0);
    id = mesh->objectId();
    top = faceTowards(*mesh, {0, 0, 1});
    right = faceTowards(*mesh, {1, 0, 0});
    mesh->close();
  }
  double volumeNow()
  {
    const VxDbObjectPointer<VxDbSubDMesh> mesh(id);
    return volume(*mesh.object());
  }
  VxArray<VxDbFullSubentPath> part(const VxDbSubentId& part)
  {
    VxArray<VxDbFullSubentPath> paths;
    paths.append(VxDbFullSubentPath(id, part));
    return paths;
  }

  VxDbDatabase drawing;
  VxDbObjectId id;
  int top = -1, right = -1;
};

}   // namespace

TEST(MeshDrawing, facesEdgesAndVertices)
{
  const VxDbDatabase drawing;
  VxDbSubDMesh mesh;
  VxGiMapper cylinder;
  cylinder.projection = 3;
  setBox10(mesh, 2);
  EXPECT_EQ(mesh.setSubentMaterial(face(1), drawing.globalMaterial()), 0);
  EXPECT_EQ(mesh.setSubentMaterialMapper(face(4), cylinder), 0);
  mesh.setSubentColor(edge(3), red);
  mesh.setSubentColor(face(2), red);
  VxGiRecorder shaded, wires, edges;
  shaded.regenType(4).draw(&mesh);
  ASSERT_EQ(shaded.records().size(), 1u);
  const VxGiRecord& shell = shaded.records()[0];
  // At level 2 each of the 6 faces is split into 16, which makes 96. A closed mesh of
  // quadrilaterals like this one has two more points than faces, hence 98.
  EXPECT_EQ(shell.points.size(), 98u);
  ASSERT_EQ(shell.faces.markers.length(), 96);
  for (int i = 0; i < 96; ++i)
  {
    // The 16 small faces of one box face follow each other, so i / 16 is that face's index. A
    // face's marker is 8 times its index plus 1: small face 35 belongs to face 2 and has marker
    // 17.
    EXPECT_EQ(shell.faces.markers[i], 8 * (i / 16) + 1);
    EXPECT_EQ(shell.faces.trueColors[i] == red.entityColor(), i / 16 == 2);
    EXPECT_EQ(shell.faces.materials[i], i / 16 == 1 ? drawing.globalMaterial() : mesh.materialId());
    EXPECT_EQ(shell.faces.mappers[i] == cylinder, i / 16 == 4);
  }
  EXPECT_EQ(shell.traits.drawFlags, 4100u);
  VxGiRecorder dragged;
  dragged.regenType(4).dragging(true).draw(&mesh);
  EXPECT_EQ(dragged.records()[0].traits.drawFlags, 4097u);

  wires.regenType(2).draw(&mesh);
  // There is one record for each of the 12 edges and a last one for the vertices. At level 2 an
  // edge has 4 segments and so 5 points. Its marker adds 2 instead of 1: edge 3 has 8 * 3 + 2 =
  // 26.
  ASSERT_EQ(wires.records().size(), 13u);
  for (int i = 0; i < 12; ++i)
  {
    const VxGiRecord& line = wires.records()[size_t(i)];
    EXPECT_EQ(line.points.size(), 5u);
    EXPECT_EQ(line.traits.marker, 8 * i + 2);
    EXPECT_EQ(line.traits.color == red.entityColor(), i == 3);
  }
  const VxGiRecord& points = wires.records()[12];
  EXPECT_EQ(points.points.size(), 8u);
  EXPECT_TRUE(points.traits.isSelectionGeometry);
  edges.regenType(5).draw(&mesh);
  EXPECT_EQ(edges.records().size(), 12u);
  for (const VxGiRecorder* picture : {&shaded, &wires, &edges})
    EXPECT_TRUE(picture->complaints().empty());
}

// Colours of vertices are drawn only as long as the mesh has the vertices that they were set for.
TEST_F(MeshDisplay, arraysOfVertices)
{
  const VxDbObjectPointer<VxDbSubDMesh> mesh(id, VxDb::kForWrite);
  // While the 8 colours are set, the mesh is drawn with just its own 8 vertices, even at level 1.
  // Refining turns the smooth vertices into its own, 8 + 12 + 6 = 26, and the colours no longer
  // fit.
  EXPECT_EQ(mesh->subdDivideUp(), 0);
  VxArray<VxCmEntityColor> colors;
  for (int i = 0; i < 8; ++i)
    colors.append(red.entityColor());
  EXPECT_EQ(mesh->setVertexColorArray(colors), 0);
  VxGiRecorder plain, changed;
  plain.regenType(4).draw(mesh.object());
  EXPECT_EQ(plain.records().at(0).points.size(), 8u);
  EXPECT_EQ(plain.records().at(0).vertices.trueColors.length(), 8);
  EXPECT_EQ(mesh->subdRefine(), 0);
  changed.regenType(4).draw(mesh.object());
  EXPECT_EQ(changed.records().at(0).points.size(), 26u);
  EXPECT_TRUE(changed.records().at(0).vertices.trueColors.isEmpty());
}

// A display that omits faces seen from behind must be told that a mirrored block reverses the order of the corners.
TEST_F(MeshDisplay, mirroredByABlock)
{
  VxDbBlockReference reference({}, drawing.modelSpaceId());
  ASSERT_EQ(reference.setBlockTransform(VxGeMatrix3d::mirroring(VxGePlane({}, {1, 0, 0}))), 0);
  VxGiRecorder picture;
  picture.regenType(VxGi::kShaded).draw(&reference);
  ASSERT_EQ(picture.records().size(), 1u);
  const VxGiRecord& box = picture.records()[0];
  // Entry 0 of the face list is the number of corners, so entries 1 to 3 are corners of the first
  // face.
  const auto corner = [&](size_t i) { return box.points[size_t(box.faceList[i])]; };
  const VxGeVector3d normal = (corner(2) - corner(1)).crossProduct(corner(3) - corner(1));
  // The box lies around the origin, so the position of a corner points outwards. A negative
  // product means that the corners, in their order, give a normal into the box.
  EXPECT_LT(normal.dotProduct(corner(1).asVector()), 0);
  EXPECT_EQ(box.vertices.orientation, VxGiVertexData::kClockwise);
}
TEST_F(MeshDisplay, picking)
{
  const VxDbObjectPointer<VxDbSubDMesh> mesh(id);
  // A marker is 8 times the index plus 1 for a face, 2 for an edge or 3 for a vertex. Marker 10 is
  // edge 1; asked for faces, it gives the two that meet there. A face does not resolve to edges,
  // and 49 would be face 6 of a box whose last face is 5.
  const struct
  {
    int type;
    Int64 marker;
    Velt::ErrorStatus status;
    int count;
  } cases[] = {{1, 9, Velt::Ok, 1},
               {1, 10, Velt::Ok, 2},
               {2, 10, Velt::Ok, 1},
               {3, 11, Velt::Ok, 1},
               {2, 9, Velt::WrongSubentType, 0},
               {4, 12, Velt::WrongSubentType, 0},
               {1, 49, Velt::WrongSubentType, 0}};
  for (const auto& one : cases)
  {
    // Starting at -1 shows that a refused call sets the count to 0 as well. The array of paths
    // belongs to the caller.
    int count = -1;
    VxDbFullSubentPath* found = nullptr;
    EXPECT_EQ(mesh->getSubentPathsAtGsMarker(one.type, one.marker, {}, {}, count, found, 0, nullptr), one.status);
    EXPECT_EQ(count, one.count);
    delete[] found;
  }
  EXPECT_EQ(mesh->highlight(part(face(1))[0], false), 0);
  ASSERT_EQ(vxgiHighlights(id).size(), 1u);
  EXPECT_EQ(vxgiHighlights(id)[0].markers.length(), 5);
  EXPECT_EQ(mesh->unhighlight(part(face(1))[0], false), 0);
  EXPECT_TRUE(vxgiHighlights(id).empty());
}

TEST_F(MeshDisplay, draggedByGrips)
{
  // The shared edge is the one that both faces have as a neighbour. Each edge has two entries in
  // ends, so its first vertex is at 2 * common.
  int common = -1, corner = -1;
  {
    const VxDbObjectPointer<VxDbSubDMesh> mesh(id);
    VxArray<VxDbFullSubentPath> ofTop, ofRight;
    mesh->getAdjacentSubentPath(part(face(top))[0], 2, ofTop);
    mesh->getAdjacentSubentPath(part(face(right))[0], 2, ofRight);
    for (const VxDbFullSubentPath& path : ofTop)
      if (ofRight.contains(path))
        common = int(path.subentId().index());
    VxArray<int> ends;
    mesh->getEdgeArray(ends);
    corner = ends[2 * common];
  }
  // Raising the top by 5 adds 10 * 10 * 5 = 500. Raising an edge by 2 adds a wedge, half of 10 *
  // 10 * 2 = 100. Raising a corner by 3 adds a pyramid over half of the top, 50 * 3 / 3 = 50,
  // because the top folds along the diagonal that does not touch this corner.
  const struct
  {
    VxDbSubentId part;
    VxGeVector3d offset;
    double volume;
  } cases[] = {{face(top), {0, 0, 5}, 1500}, {edge(common), {0, 0, 2}, 1100}, {vertex(corner), {0, 0, 3}, 1050}};
  for (const auto& one : cases)
  {
    VxGripSession session(part(one.part));
    ASSERT_EQ(session.grips().length(), 1);
    EXPECT_EQ(session.pick(0), 0);
    // Offsets count from the pick, not from the last step. For the top, 15 and then 5 must end at
    // 1500; added up, they would give 3000.
    EXPECT_EQ(session.drag(one.offset * 3), 0);
    EXPECT_EQ(session.drag(one.offset), 0);
    EXPECT_NEAR(volumeNow(), one.volume, 1e-9) << "without a copy for each step";
    VxArray<VxDbGripData*> asked;   // taken during the drag, and still valid after it has been cancelled
    {
      const VxDbObjectPointer<VxDbSubDMesh> mesh(id);
      EXPECT_EQ(mesh->getGripPointsAtSubentPath(part(one.part)[0], asked, 1, 5, VxGeVector3d::kZAxis, 0), 0);
    }
    session.cancel();
    ASSERT_EQ(asked.length(), 1);
    // The caller owns the grips that the mesh hands out. This one must also be able to draw itself
    // after the drag during which it was made.
    const std::unique_ptr<VxDbGripData> grip(asked[0]);
    EXPECT_EQ(grip->point, session.grips()[0]->point) << "where it was before the drag";
    VxGiRecorder mark;
    ASSERT_TRUE(grip->viewportDraw);
    grip->viewportDraw(grip.get(), &mark.viewportDraw(), id, 0, nullptr, 5);
    EXPECT_FALSE(mark.records().empty());
    EXPECT_NEAR(volumeNow(), 1000, 1e-9);
    EXPECT_EQ(session.pick(0), 0);
    EXPECT_EQ(session.drag(one.offset), 0);
    EXPECT_EQ(session.commit(), 0);
    EXPECT_NEAR(volumeNow(), one.volume, 1e-9);
    // The commit has changed the mesh for good, so the next case needs the box again, with the
    // same indices.
    const VxDbObjectPointer<VxDbSubDMesh> mesh(id, VxDb::kForWrite);
    setBox10(*mesh.object(), 0);
  }
  VxGripSession whole(id);
  ASSERT_EQ(whole.grips().length(), 1);
  EXPECT_EQ(whole.grips()[0]->point, VxGePoint3d(0, 0, 0));
  EXPECT_EQ(whole.pick(0), 0);
  EXPECT_EQ(whole.drag({9, 9, 9}), 0);
  EXPECT_EQ(whole.drag({1, 2, 3}), 0);
  EXPECT_EQ(whole.commit(), 0);
  EXPECT_EQ(whole.grips()[0]->point, VxGePoint3d(1, 2, 3));
}

// A drag changes the mesh itself. But a file that is saved meanwhile must hold the mesh as it was before the drag, and
// undo must start from this state, too.
TEST_F(MeshDisplay, savedAndTakenBackDuringADrag)
{
  VxDbObjectPointer<VxDbSubDMesh>(id, VxDb::kForWrite)->transformBy(VxGeMatrix3d::scaling(2));
  {
    VxGripSession session(part(face(top)));
    ASSERT_EQ(session.pick(0), 0);
    EXPECT_EQ(session.drag({0, 0, 20}), 0);
    EXPECT_NEAR(volumeNow(), 16000, 1e-9);
    const std::filesystem::path file =
      std::filesystem::temp_directory_path() / ("draggedMesh." + std::to_string(getpid()));
    VxDbDatabase read(false);
    VxDbObjectId there;
    EXPECT_EQ(throughFile(drawing, vxFromUtf8(file.c_str()), false, read), 0);
    std::filesystem::remove(file);
    ASSERT_EQ(read.getVxDbObjectId(there, false, id.handle()), 0);
    EXPECT_NEAR(volume(*VxDbObjectPointer<VxDbSubDMesh>(there).object()), 8000, 1e-9);
    // Undo takes back the scaling while the session is still open. The next step starts from the
    // restored box with sides of 10, so the result is 10 * 10 * 20 = 2000.
    EXPECT_EQ(vxdbUndo(&drawing), 0);
    EXPECT_EQ(session.drag({0, 0, 10}), 0);
    EXPECT_NEAR(volumeNow(), 2000, 1e-9) << "from what has come back";
  }
  // The session ended without a commit, which cancels the drag. Redo still finds the scaling, so
  // the drag has not cut off the history.
  EXPECT_NEAR(volumeNow(), 1000, 1e-9);
  EXPECT_EQ(vxdbRedo(&drawing), 0);
  EXPECT_NEAR(volumeNow(), 8000, 1e-9);
}

TEST_F(MeshDisplay, stretchedAndTakenApart)
{
  const VxDbObjectPointer<VxDbSubDMesh> mesh(id, VxDb::kForWrite);
  VxGePoint3dArray points;
  EXPECT_EQ(mesh->getStretchPoints(points), 0);
  VxArray<int> upper;
  for (int i = 0; i < points.length(); ++i)
    if (points[i].z > 0)
      upper.append(i);
  EXPECT_EQ(mesh->moveStretchPointsAt(upper, {0, 0, 5}), 0);
  EXPECT_NEAR(volume(*mesh.object()), 1500, 1e-9);

  const auto countPieces = [&] {
    VxDbVoidPtrArray pieces;
    EXPECT_EQ(mesh->explode(pieces), 0);
    // The pieces are new entities that the caller must delete. The array keeps its length, which
    // is the result.
    for (void* piece : pieces)
      delete static_cast<VxDbEntity*>(piece);
    return pieces.length();
  };
  setBox10(*mesh.object(), 1);
  EXPECT_EQ(countPieces(), 24);
  // A face is stored as its number of corners followed by their indices. Five corners give 5 - 2 =
  // 3 triangles when the face is taken apart.
  VxArray<int> pentagon;
  for (const int number : {5, 0, 1, 2, 3, 4})
    pentagon.append(number);
  points.removeAll();
  for (const VxGePoint3d& point : {VxGePoint3d(0, 0, 0), {2, 0, 0}, {2, 2, 0}, {1, 3, 0}, {0, 2, 0}})
    points.append(point);
  ASSERT_EQ(mesh->setSubDMesh(points, pentagon, 0), 0);
  EXPECT_EQ(countPieces(), 3) << "pieces have four corners at most";

  setBox10(*mesh.object(), 0);
  EXPECT_EQ(mesh->deleteSubentPaths(part(face(top))), 0);
  EXPECT_EQ(faces(*mesh.object()), 5);
  EXPECT_FALSE(isClosed(*mesh.object()));
  VxArray<VxDbFullSubentPath> all;
  // Index -1 asks for all faces. Once the last one is deleted, the mesh is erased instead of
  // staying in the drawing without a shape.
  mesh->getSubentPath(-1, 1, all);
  EXPECT_EQ(mesh->deleteSubentPaths(all), 0);
  EXPECT_TRUE(mesh->isErased());
}

TEST_F(MeshDisplay, metByRays)
{
  auto* const extension = static_cast<VxDbRayIntersectPE*>(VxDbSubDMesh::desc()->queryX(VxDbRayIntersectPE::desc()));
  ASSERT_NE(extension, nullptr);
  const VxDbObjectPointer<VxDbSubDMesh> mesh(id);
  VxArray<VxDbSubentId> met;
  VxArray<double> at;
  VxArray<VxGePoint3d> points;
  // The ray goes down through z = 5 and z = -5. From z = 20 these are 15 and 25 away. From z = 0
  // the top lies behind the start and is reported at -5, so the ray counts as an endless line,
  // with hits sorted by signed distance. The arrays are not cleared here, since each call replaces
  // their contents.
  const struct
  {
    double startZ, first, second;
  } cases[] = {{20, 15, 25}, {0, -5, 5}};
  for (const auto& one : cases)
  {
    ASSERT_EQ(extension->rayIntersect(mesh.object(), {1, 2, one.startZ}, {0, 0, -1}, met, at, points), 0);
    ASSERT_EQ(at.length(), 2);
    EXPECT_NEAR(at[0], one.first, 1e-12);
    EXPECT_NEAR(at[1], one.second, 1e-12);
    EXPECT_TRUE(met[0] == face(0) && met[1] == face(1));
  }
  // This ray runs within the plane of the top, so there is no single point at which it could meet
  // that face.
  EXPECT_EQ(extension->rayIntersect(mesh.object(), {20, 0, 5}, {-1, 0, 0}, met, at, points), 0);
  for (const VxDbSubentId& id : met)
    EXPECT_NE(id, face(0)) << "it lies in that face's plane";
  EXPECT_EQ(extension->rayIntersect(nullptr, {}, {0, 0, 1}, met, at, points), Velt::InvalidInput);

  // With sides of 1e-6, a tolerance suited to ordinary sizes could discard whole faces or take
  // both hits for one.
  VxDbSubDMesh grain;
  ASSERT_EQ(grain.setBox(1e-6, 1e-6, 1e-6, 1, 1, 1, 0), 0);
  EXPECT_EQ(grain.computeRayIntersection({1e-7, 2e-7, 1}, {0, 0, -1}, met, at, points), 0);
  EXPECT_EQ(at.length(), 2) << "small faces are met, too";

  // A ray that hits an edge between two faces must not pass through, however the mesh is rotated.
  VxDbSubDMesh turned;
  ASSERT_EQ(turned.setBox(10, 10, 10, 7, 7, 1, 0), 0);
  ASSERT_EQ(turned.transformBy(VxGeMatrix3d::rotation(0.5, {0, 0, 1})), 0);
  VxArray<VxGePoint3d> corners;
  VxArray<int> edges;
  ASSERT_TRUE(!turned.getVertices(corners) && !turned.getEdgeArray(edges));
  for (int i = 0; i < edges.length(); i += 2)
  {
    // Each ray goes down through the middle of an edge. Edges of the bottom and the sides lie
    // below edges or corners of the top, so the first hit is 20 - 5 = 15 away for them, too.
    const VxGePoint3d from = corners[edges[i]], middle = from + (corners[edges[i + 1]] - from) / 2;
    ASSERT_EQ(turned.computeRayIntersection({middle.x, middle.y, 20}, {0, 0, -1}, met, at, points), 0);
    ASSERT_FALSE(at.isEmpty());
    EXPECT_NEAR(at.first(), 15, 1e-9);
  }
}

// During a drag a large mesh is drawn in several ranges, so that only ranges with changes are drawn again.
TEST_F(MeshDisplay, aLargeMeshIsDraggedInRanges)
{
  struct Updates : VxGiGraphicsUpdate
  {
    void modified(const VxGiDrawable*, const VxGiDrawable*) override { ++changed; }
    void erased(const VxGiDrawable*, const VxGiDrawable*) override { ++gone; }
    int changed = 0, gone = 0;
  } updates;
  struct Services : VeltInternalServices
  {
    explicit Services(VxGiGraphicsUpdate& updates) : m_updates(updates) {}
    VxGiGraphicsUpdate* graphicsUpdate() override { return &m_updates; }
    VxGiGraphicsUpdate& m_updates;
  } services(updates);
  VxDbHostApplicationServices& host = **VxDbHostApplicationServices::getRefPtr();
  // It is put back at the end, because services and updates are locals of this test and the host
  // outlives them.
  VeltInternalServices* const before = host.internalServices();

  const VxDbObjectPointer<VxDbSubDMesh> mesh(id, VxDb::kForWrite);
  // This gives 6 * 7 * 7 = 294 faces, each split into 64 at level 3. The 20 records expected below
  // fit ranges of 15 faces: 19 * 15 = 285, which leaves 9 for the last.
  ASSERT_EQ(mesh->setBox(10, 10, 10, 7, 7, 7, 3), 0);
  const auto picture = [&](bool dragging) {
    VxGiRecorder recorder;
    recorder.regenType(4).dragging(dragging).draw(mesh.object());
    EXPECT_TRUE(recorder.complaints().empty());
    return recorder;
  };
  EXPECT_EQ(picture(false).records().size(), 1u);
  host.setInternalServices(&services);
  mesh->dragStatus(VxDb::kDragStart);
  const VxGiRecorder dragged = picture(true);
  ASSERT_EQ(dragged.records().size(), 20u);
  EXPECT_EQ(dragged.records().back().faces.markers.length(), 9 * 64);
  EXPECT_EQ(dragged.records().back().nesting, 1);

  // A display that accepts buffers of triangles gets each range only in this form.
  VxGiRecorder buffers;
  buffers.regenType(4).dragging(true).renderBuffers(true).draw(mesh.object());
  EXPECT_TRUE(buffers.complaints().empty());
  EXPECT_EQ(buffers.records().size(), 20u);
  // Sums the signed volumes of the tetrahedra between the origin and each triangle. A range that
  // is missing, has no buffer or has its corners reversed would change the sum.
  double enclosed = 0;
  for (const VxGiRecord& record : buffers.records())
  {
    const VxArray<UInt32> corners = record.buffer ? record.buffer->indices() : VxArray<UInt32>();
    for (int i = 0; i < corners.length(); i += 3)
      enclosed += record.points[corners[i]].asVector().dotProduct(
                    record.points[corners[i + 1]].asVector().crossProduct(record.points[corners[i + 2]].asVector())) /
                  6;
  }
  EXPECT_NEAR(enclosed, volume(*mesh.object()), 1e-3);

  VxGePoint3dArray points;
  mesh->getVertices(points);
  int middle = 0;   // vertex at the centre of the top
  for (int i = 0; i < points.length(); ++i)
    if (points[i].distanceTo({0, 0, 5}) < points[middle].distanceTo({0, 0, 5}))
      middle = i;
  EXPECT_EQ(mesh->setVertexAt(middle, points[middle] + VxGeVector3d(0, 0, 1)), 0);
  // Smoothing spreads the move to faces around the vertex, so several ranges may change, but far
  // fewer than 20. A colour concerns one face and so one range.
  EXPECT_GE(updates.changed, 1);
  EXPECT_LE(updates.changed, 4);
  updates.changed = 0;
  EXPECT_EQ(mesh->setSubentColor(face(9), red), 0);
  EXPECT_EQ(updates.changed, 1);
  EXPECT_EQ(picture(true).records().size(), 20u);
  mesh->dragStatus(VxDb::kDragEnd);
  EXPECT_EQ(updates.gone, 20);
  host.setInternalServices(before);
  EXPECT_EQ(picture(false).records().size(), 1u);
  VxGePoint3d back;
  mesh->getVertexAt(middle, back);
  EXPECT_EQ(back, points[middle]);
}

TEST_F(MeshDisplay, snappedToMetAndListed)
{
  const VxDbObjectPointer<VxDbSubDMesh> mesh(id, VxDb::kForWrite);
  const Int64 marker = 8 * top + 1;
  const auto snaps = [&](int mode) {
    VxGePoint3dArray points;
    VxArray<int> ids;
    EXPECT_EQ(mesh->getOsnapPoints(mode, marker, {0, 0, 5}, {}, {}, points, ids, {}), 0);
    return points.length();
  };
  constexpr int ends = 1, nothingServed = 4;
  EXPECT_EQ(snaps(ends), 4);
  EXPECT_EQ(snaps(nothingServed), 0);
  VxArray<VxDbFullSubentPath> sides;
  mesh->getAdjacentSubentPath(part(face(top))[0], 2, sides);
  // The override narrows snapping from the whole face to one edge, hence two ends. It lasts until
  // an empty id is set.
  vxdbiSetOsnapSubEntOverride(mesh.object(), sides[0].subentId());
  EXPECT_EQ(snaps(ends), 2);
  vxdbiSetOsnapSubEntOverride(mesh.object(), VxDbSubentId());
  EXPECT_EQ(snaps(ends), 4);

  // A line intersects only the edges of the mesh, unless a face is given by its marker.
  const VxDbLine across({0, 5, -20}, {0, 5, 20});
  VxGePoint3dArray met;
  EXPECT_EQ(mesh->intersectWith(&across, VxDb::kOnBothOperands, met, 0, 0), 0);
  EXPECT_EQ(met.length(), 2);
  // Points are added to those already in the array. The line crossed two edges before, and now it
  // meets the top at (0, 5, 5), which makes 3. Where a fresh count is needed, the array is emptied
  // first.
  EXPECT_EQ(mesh->intersectWith(&across, VxDb::kOnBothOperands, met, marker, 0), 0);
  EXPECT_EQ(met.length(), 3);
  const VxDbLine above({-20, 1, 30}, {20, 1, 30});
  met.removeAll();
  EXPECT_EQ(mesh->intersectWith(&above, VxDb::kOnBothOperands, met, 0, 0), 0);
  EXPECT_TRUE(met.isEmpty());
  // In space the line passes 25 above the top and meets nothing. Projected onto a plane, it
  // crosses the outline of the top at x = -5 and x = 5, and the points found lie on the mesh, not
  // on the line.
  EXPECT_EQ(mesh->intersectWith(&above, VxDb::kOnBothOperands, VxGePlane(), met, marker, 0), 0);
  ASSERT_EQ(met.length(), 2) << "as seen from above";
  EXPECT_EQ(met[0].z, 5);
  met.removeAll();
  EXPECT_EQ(mesh->intersectWith(&above, VxDb::kOnBothOperands, VxGePlane(), met, 0, 0), 0);
  EXPECT_EQ(met.length(), 4) << "edges above each other";

  VxDbExtents extents;
  EXPECT_EQ(mesh->getSubentPathGeomExtents(part(face(top))[0], extents), 0);
  EXPECT_EQ(extents.minPoint(), VxGePoint3d(-5, -5, 5));
  const std::unique_ptr<VxDbEntity> corner(mesh->subentPtr(part(vertex(0))[0]));
  EXPECT_TRUE(VxDbPoint::cast(corner.get()));

  std::wstring listed;
  // The function writes to a local string, so the output must be reset before the test ends.
  vxutSetOutput([&](const wchar_t* text) { listed += text; });
  mesh->list();
  vxutSetOutput({});
  for (const wchar_t* line : {L"closed", L"Faces: 6", L"Vertices: 8", L"level 0", L"Z = 5.0000"})
    EXPECT_NE(listed.find(line), std::wstring::npos) << vxToUtf8(line);
}
