/*
 * The tests set colours, mappers, creases and arrays of vertex values on box meshes and check what
 * reads back after the mesh is edited. The calls return a status where 0 means success, so
 * refusals are checked as well as results. Two tests use meshes that exist only in memory; the
 * other two post theirs to a database, which the extension dictionary and undo need. The last test
 * mixes random edits with undo and compares states with clones taken before each edit.
 */
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbPolyline.h"
#include "dbResbuf.h"
#include "dbUndo.h"
#include "testMeshes.h"

#include <random>

namespace {

// After the post the database owns the mesh, hence release() rather than get(). The mesh is
// returned still open, so the caller must close it.
VxDbSubDMesh* postedBox(VxDbDatabase& drawing)
{
  VxDbSubDMesh* mesh = unitBox().release();
  EXPECT_EQ(vxdbPostToDb(mesh, &drawing), 0);
  return mesh;
}

}   // namespace

TEST(MeshPartData, whatIsTheEntitysOwnIsNotKept)
{
  const MeshPtr mesh = unitBox();
  mesh->setColor(VxCmColor::fromIndex(3));
  VxCmColor color;
  VxGiMapper mapper, box;
  box.projection = 2;
  EXPECT_EQ(mesh->setSubentColor(face(1), red), 0);
  EXPECT_EQ(mesh->getSubentColor(face(1), color), 0);
  EXPECT_EQ(color, red);
  // Index 3 is the colour of the entity itself, so it is not kept for the face and the query finds
  // nothing.
  EXPECT_EQ(mesh->setSubentColor(face(1), VxCmColor::fromIndex(3)), 0);
  EXPECT_EQ(mesh->getSubentColor(face(1), color), Velt::NotApplicable);
  EXPECT_EQ(mesh->setSubentMaterialMapper(face(1), box), 0);
  EXPECT_EQ(mesh->getSubentMaterialMapper(face(1), mapper), 0);
  EXPECT_EQ(mapper, box);
  EXPECT_EQ(mesh->setSubentMaterialMapper(face(1), VxGiMapper::kIdentity), 0);
  EXPECT_EQ(mesh->getSubentMaterialMapper(face(1), mapper), Velt::NotApplicable);
  EXPECT_EQ(mesh->setSubentMaterial(edge(1), VxDbObjectId()), Velt::InvalidInput);
  // A box has 12 edges, numbered 0 to 11, so 12 is the first index out of range.
  EXPECT_EQ(mesh->setSubentColor(edge(12), red), Velt::InvalidInput);

  // Setting the colour of the whole entity, parts included, removes the colours of its parts and nothing else.
  EXPECT_EQ(mesh->setSubentMaterialMapper(face(2), box), 0);
  for (const VxDbSubentId& id : {face(2), edge(2), vertex(2)})
    EXPECT_EQ(mesh->setSubentColor(id, red), 0);
  EXPECT_EQ(mesh->setColorIndex(4, false), 0);
  EXPECT_EQ(mesh->getSubentColor(edge(2), color), 0);
  // The refused index must leave the parts alone, although the second argument asks to clear their
  // colours.
  EXPECT_EQ(mesh->setColorIndex(999, true), Velt::OutOfRange);
  EXPECT_EQ(mesh->getSubentColor(edge(2), color), 0);
  EXPECT_EQ(mesh->setColorIndex(5, true), 0);
  for (const VxDbSubentId& id : {face(2), edge(2), vertex(2)})
    EXPECT_EQ(mesh->getSubentColor(id, color), Velt::NotApplicable);
  EXPECT_EQ(mesh->getSubentMaterialMapper(face(2), mapper), 0);
}

TEST(MeshPartData, edgesAsPolylines)
{
  const MeshPtr mesh = unitBox(2);
  mesh->setSubentColor(edge(5), red);
  const auto polylineAt = [&](int index) {
    return std::unique_ptr<VxDb3dPolyline>(VxDb3dPolyline::cast(mesh->subentPtr(paths({edge(index)})[0])));
  };
  const auto own = polylineAt(5), plain = polylineAt(6);
  ASSERT_TRUE(own && plain);
  // Level 2 halves each edge twice, into 4 segments with 5 vertices.
  EXPECT_EQ(own->numVerts(), 5);
  EXPECT_EQ(own->color(), red);
  EXPECT_EQ(plain->color(), mesh->color());
  // The curve of an edge follows a change of the mesh.
  VxArray<int> ends;
  mesh->getEdgeArray(ends);
  // The array holds two vertex numbers for each edge, so edge 5 starts at entry 2 * 5 = 10.
  EXPECT_EQ(mesh->setVertexAt(ends[10], {9, 9, 9}), 0);
  VxGePoint3d start, expected;
  EXPECT_EQ(polylineAt(5)->getStartPoint(start), 0);
  mesh->getSubDividedVertexAt(ends[10], expected);
  EXPECT_EQ(start, expected);
  EXPECT_EQ(polylineAt(12), nullptr);
}

TEST(MeshPartData, arraysOfVertices)
{
  VxDbDatabase drawing;
  VxDbSubDMesh* mesh = postedBox(drawing);
  VxArray<VxGeVector3d> normals;
  VxArray<VxGePoint3d> textures, foundTextures;
  VxArray<VxCmEntityColor> colors, found;
  EXPECT_EQ(mesh->getVertexColorArray(found), 0);
  EXPECT_TRUE(found.isEmpty());
  for (int i = 0; i < 8; ++i)
  {
    // At this point the array has i entries, so the lengths 0 to 7 are tried and refused for the 8
    // vertices.
    EXPECT_EQ(mesh->setVertexNormalArray(normals), Velt::OutOfRange);
    normals.append(VxGeVector3d(0, 0, 1));
    textures.append(VxGePoint3d(i, 0.5, 0));
    colors.append(VxCmEntityColor(UInt8(200 + i), 2, 3));
  }
  EXPECT_EQ(mesh->setVertexNormalArray(normals), 0);
  EXPECT_EQ(mesh->setVertexTextureArray(textures), 0);
  EXPECT_EQ(mesh->setVertexColorArray(colors), 0);

  // Normals of vertices are rotated with the mesh. When its faces change, all values of vertices stay as they were.
  EXPECT_EQ(mesh->transformBy(VxGeMatrix3d::rotation(M_PI_2, {1, 0, 0})), 0);
  EXPECT_EQ(mesh->extrudeFaces(paths({face(0)}), 1.0, VxGeVector3d(), 0.0), 0);
  EXPECT_EQ(mesh->getVertexNormalArray(normals), 0);
  ASSERT_EQ(normals.length(), 8);
  // A quarter turn about the x axis takes (0, 0, 1) to (0, -1, 0).
  EXPECT_EQ(normals[5], VxGeVector3d(0, -1, 0));
  EXPECT_EQ(mesh->getVertexTextureArray(foundTextures), 0);
  expectSameArray(foundTextures, textures);
  EXPECT_EQ(mesh->getVertexColorArray(found), 0);
  expectSameArray(found, colors);

  // In the first record the last colour is incomplete, in the second one the groups are in the wrong order.
  VxDbObjectPointer<VxDbDictionary> dictionary(mesh->extensionDictionary());
  VxDbXrecord* record = nullptr;
  ASSERT_EQ(dictionary->getAt(L"MORV_XREC_SUBDVERTEXCOLORS", record, VxDb::kForWrite), 0);
  for (resbuf* chain : {vxutBuildList(70, 1, 71, 2, 72, 3, 70, 1, 71, 2), vxutBuildList(70, 1, 72, 2, 71, 3)})
  {
    EXPECT_EQ(record->setData(chain), 0);
    vxutRelRb(chain);
    EXPECT_EQ(mesh->getVertexColorArray(found), Velt::WrongChunkGroup);
    // A failed read leaves the array as it was, so it still holds the colours from the successful
    // read above.
    expectSameArray(found, colors);
  }
  record->close();
  mesh->close();
}

// After each random edit the mesh must be closed and equal to an image that was edited in the same way, and undoing
// must restore each previous state.
TEST(MeshPartData, randomSession)
{
  VxDbDatabase drawing;
  VxDbSubDMesh* posted = postedBox(drawing);
  const VxDbObjectId id = posted->objectId();
  posted->close();
  std::mt19937 random(11);
  const auto below = [&](int count) { return int(random() % unsigned(count)); };
  std::vector<MeshPtr> before;   // a copy for each step that can be undone
  for (int step = 0; step < 1000; ++step)
  {
    // At 13 stored copies an undo is forced; below that, one comes in about a quarter of the
    // steps. With no copy left there is nothing to undo.
    if (before.size() > 12 || (!before.empty() && below(4) == 0))
    {
      ASSERT_EQ(vxdbUndo(&drawing), 0);
      expectSame(*VxDbObjectPointer<VxDbSubDMesh>(id).object(), *before.back());
      before.pop_back();
      continue;
    }
    const VxDbObjectPointer<VxDbSubDMesh> mesh(id, VxDb::kForWrite);
    // The clone is taken before the edit, as it serves both the check of a refused edit and the
    // later check of the undo.
    MeshPtr image(VxDbSubDMesh::cast(mesh->clone()));
    expectSame(*mesh.object(), *image);
    const VxDbSubentId part = face(below(faces(*mesh.object())));
    Velt::ErrorStatus status = Velt::Ok;
    switch (below(7))
    {
    case 0: status = mesh->extrudeFaces(paths({part}), 0.5, VxGeVector3d(), 0.1); break;
    case 1: status = mesh->collapse(edge(below(edges(*mesh.object())))); break;
    case 2: status = mesh->setSubentColor(part, VxCmColor::fromIndex(UInt16(below(9) + 1))); break;
    case 3: status = mesh->setCrease(paths({part}), below(3)); break;
    case 4:
      status = mesh->setVertexAt(below(vertices(*mesh.object())), VxGePoint3d(below(9), below(9), below(9)));
      break;
    // Only a mesh at level 0 is raised, so this case never takes the level above 1.
    case 5: status = level(*mesh.object()) ? mesh->subdDivideDown() : mesh->subdDivideUp(); break;
    default: status = mesh->subdRefine(paths({part}));
    }
    ASSERT_TRUE(isClosed(*mesh.object()));
    if (status)
      expectSame(*mesh.object(), *image);
    before.push_back(std::move(image));   // a refused change also counts as a step for the undo
  }
}
