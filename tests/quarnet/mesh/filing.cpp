/*
 * Writes meshes and reads them back through binary and text files, single records in memory, undo,
 * clones and copies into another drawing, and compares the result with the original. Tests with
 * files find an object again by its handle, which a save keeps, while ids belong to one drawing.
 * The tests near the end work on the records themselves: they take a valid one, change groups or
 * bytes, and check that reading either refuses it or gives a usable mesh. A mesh must be closed
 * before its drawing is saved.
 */
#include "../drawnSolids.h"
#include "dbBlockReference.h"
#include "dbClone.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbDxf.h"
#include "dbMemoryFiler.h"
#include "dbPolyline.h"
#include "dbResbuf.h"
#include "dbStyle.h"
#include "dbUndo.h"
#include "testMeshes.h"
#include "vxFile.h"
#include "vxText.h"

#include <random>
#include <unistd.h>

namespace {

// The axis is oblique and does not pass through the origin, so entries of the matrix that are lost
// or swapped show up in a comparison.
VxGiMapper turnedMapper()
{
  VxGiMapper mapper;
  mapper.projection = 2;
  mapper.vTiling = 3;
  mapper.transform = VxGeMatrix3d::rotation(0.5, {1, 2, 3}, {4, 5, 6});
  return mapper;
}

VxDbObjectId addMaterial(VxDbDatabase& drawing)
{
  VxDbObjectPointer<VxDbDictionary> materials(drawing.materialDictionaryId(), VxDb::kForWrite);
  auto* const brick = new VxDbMaterial;
  VxDbObjectId id;
  brick->setName(L"Brick");
  EXPECT_EQ(materials->setAt(L"Brick", brick, id), 0);
  brick->close();
  return id;
}

// Adds a mesh with every kind of data that a mesh can have. It was edited, so its edges are no longer in their original
// order.
VxDbObjectId addFurnishedMesh(VxDbDatabase& drawing)
{
  VxDbSubDMesh* mesh = unitBox(1).release();
  // Four sides are added to the six faces, so face 9 exists below, as do edges beyond the 12 of a
  // box.
  EXPECT_EQ(mesh->extrudeFaces(paths({face(2)}), 0.5, VxGeVector3d(), 0.1), 0);
  EXPECT_EQ(vxdbPostToDb(mesh, &drawing), 0);
  const VxDbObjectId id = mesh->objectId();
  EXPECT_EQ(mesh->setCrease(paths({edge(1), edge(17)}), 1.5), 0);
  EXPECT_EQ(mesh->setCrease(paths({edge(4)}), -1.0), 0);
  EXPECT_EQ(mesh->setSubentColor(face(0), red), 0);
  EXPECT_EQ(mesh->setSubentColor(edge(13), VxCmEntityColor(1, 2, 3)), 0);
  EXPECT_EQ(mesh->setSubentColor(vertex(7), VxCmColor(VxCmEntityColor(4, 5, 6), L"Book", L"Page")), 0);
  EXPECT_EQ(mesh->setSubentMaterial(face(0), addMaterial(drawing)), 0);
  // Face 0 has a material and a mapper, but face 9 has a mapper only, so the two must be kept
  // independently of each other.
  EXPECT_EQ(mesh->setSubentMaterialMapper(face(0), turnedMapper()), 0);
  EXPECT_EQ(mesh->setSubentMaterialMapper(face(9), turnedMapper()), 0);
  VxArray<VxGeVector3d> normals;
  // Each vertex gets a different normal, so one that ends up at the wrong vertex is noticed:
  // vertex 3 has (3, 1, 0), made unit length.
  for (int i = 0; i < vertices(*mesh); ++i)
    normals.append(VxGeVector3d(i, 1, 0).normal());
  EXPECT_EQ(mesh->setVertexNormalArray(normals), 0);
  mesh->close();
  return id;
}

// The process id keeps test programs that run at the same time apart. Within one process the name
// is the same at each call.
VxString scratchFile()
{
  return vxFromUtf8(("/tmp/mesh-" + std::to_string(::getpid())).c_str());
}

class MeshFiles : public testing::TestWithParam<bool>   // true for text files
{
protected:
  // Runs after a failed test as well, so no file stays behind. The result is ignored, since there
  // may be no file.
  void TearDown() override { std::remove(vxToUtf8(m_path.c_str()).c_str()); }
  void save(VxDbDatabase& drawing, int version = VxDb::kCurrentDwgVersion)
  {
    ASSERT_EQ(GetParam() ? drawing.saveDxf(m_path.c_str(), version) : drawing.saveDrawing(m_path.c_str(), version), 0);
  }
  void read(VxDbDatabase& drawing)
  {
    ASSERT_EQ(GetParam() ? drawing.readDxf(m_path.c_str()) : drawing.readDrawing(m_path.c_str()), 0);
  }
  const VxString m_path = scratchFile();
};
INSTANTIATE_TEST_SUITE_P(, MeshFiles, testing::Bool(), [](const auto& form) { return form.param ? "text" : "binary"; });

template<class T>
VxDbObjectPointer<T> there(VxDbDatabase& drawing, const VxDbHandle& handle)
{
  // The handle is looked up in the given drawing. If it is not found, the id stays empty, which is
  // why several callers test the pointer first.
  VxDbObjectId id;
  drawing.getVxDbObjectId(id, false, handle);
  return VxDbObjectPointer<T>(id);
}

}   // namespace

TEST_P(MeshFiles, bringEverythingBack)
{
  VxDbDatabase drawing;
  const VxDbObjectId id = addFurnishedMesh(drawing);
  for (const int version : {33, 24})
  {
    save(drawing, version);
    VxDbDatabase again(false);
    read(again);
    const auto mesh = there<VxDbSubDMesh>(again, id.handle());
    const VxDbObjectPointer<VxDbSubDMesh> original(id);
    ASSERT_TRUE(mesh && original);
    expectSame(*mesh.object(), *original.object());
    VxArray<VxGeVector3d> normals;
    EXPECT_EQ(mesh->getVertexNormalArray(normals), 0);
    ASSERT_EQ(normals.length(), vertices(*mesh.object()));
    EXPECT_EQ(normals[3], VxGeVector3d(3, 1, 0).normal());
  }
}

// Material mappers are saved beside the mesh. One that was removed must not come back from the previous save.
TEST_P(MeshFiles, removedMapperStaysAway)
{
  VxDbDatabase drawing;
  const VxDbObjectId id = addFurnishedMesh(drawing);
  save(drawing);
  {
    // Setting the identity removes a mapper. The first save has already stored both mappers, so
    // the second must drop them from what it writes.
    const VxDbObjectPointer<VxDbSubDMesh> mesh(id, VxDb::kForWrite);
    for (const int with : {0, 9})
      ASSERT_EQ(mesh->setSubentMaterialMapper(face(with), VxGiMapper::kIdentity), 0);
  }
  save(drawing);
  VxDbDatabase again(false);
  read(again);
  VxGiMapper mapper;
  const auto mesh = there<VxDbSubDMesh>(again, id.handle());
  EXPECT_EQ(mesh->getSubentMaterialMapper(face(0), mapper), Velt::NotApplicable);
  EXPECT_EQ(mesh->getSubentMaterialMapper(face(9), mapper), Velt::NotApplicable);
}

// Half of a matrix would distort the material.
TEST(MeshFiling, incompleteMatrixOfAMapperIsIgnored)
{
  VxDbDatabase drawing, again(false);
  VxDbSubDMesh* const mesh = unitBox().release();
  ASSERT_EQ(vxdbPostToDb(mesh, &drawing), 0);
  const VxDbHandle handle = mesh->objectId().handle();
  VxGiMapper mapper;
  mapper.projection = 2;
  // The values are unusual so that the text of the file can be searched for them. Changing the
  // code before 8.5 from 40 to 41 takes one entry away from the matrix.
  mapper.transform.entry[0][0] = 7.25;
  mapper.transform.entry[1][1] = 8.5;
  EXPECT_EQ(mesh->setSubentMaterialMapper(face(0), mapper), 0);
  mesh->close();
  const VxString path = scratchFile();
  ASSERT_EQ(drawing.saveDxf(path, 24), 0);
  renameInFile(path, "\n40\n8.5\n", "\n41\n8.5\n");
  ASSERT_EQ(again.readDxf(path), 0);
  std::filesystem::remove(vxPath(path));
  // The expected mapper has the default matrix but still projection 2: only the matrix is given
  // up, not the mapper. The 7.25 must not survive either.
  mapper.transform = VxGeMatrix3d();
  VxGiMapper found;
  EXPECT_EQ(there<VxDbSubDMesh>(again, handle)->getSubentMaterialMapper(face(0), found), 0);
  EXPECT_EQ(found, mapper);
}

TEST_P(MeshFiles, oldReleasesGetABlockOfEdges)
{
  VxDbDatabase drawing;
  VxDbSubDMesh* mesh = unitBox(2).release();
  ASSERT_EQ(vxdbPostToDb(mesh, &drawing), 0);
  const VxDbObjectId id = mesh->objectId();
  mesh->setColorIndex(5);
  mesh->setSubentColor(edge(0), red);
  VxResbufBuilder data;
  data.add(1001, VxString(L"VELT"));
  data.add(1000, VxString(L"kept"));
  resbuf* const chain = data.take();
  EXPECT_EQ(mesh->setXData(chain), 0);
  // The mesh has its own copy by now, and the chain still belongs to the caller.
  vxutRelRb(chain);
  VxDbExtents extents;
  mesh->getGeomExtents(extents);
  mesh->close();
  save(drawing, 19);
  VxDbDatabase again(false);
  read(again);
  // The block reference takes over the handle of the mesh, so whatever refers to this handle still
  // finds an object. It also carries the extended data and the colour.
  const auto reference = there<VxDbBlockReference>(again, id.handle());
  ASSERT_TRUE(reference);
  EXPECT_TRUE(reference->hasXData(L"VELT"));
  EXPECT_EQ(reference->colorIndex(), 5);
  const VxDbObjectPointer<VxDbBlockTableRecord> block(reference->blockTableRecord());
  ASSERT_TRUE(block);
  EXPECT_EQ(vxToUtf8(block->name().c_str()).substr(0, 2), "*U");
  VxDbBlockTableRecordIterator* iterator = nullptr;
  ASSERT_EQ(block->newIterator(iterator), 0);
  VxDbExtents found;
  int count = 0, redOnes = 0, others = 0;
  for (; !iterator->done(); iterator->step(), ++count)
  {
    VxDbObjectId entity;
    iterator->getEntityId(entity);
    const VxDbObjectPointer<VxDb3dPolyline> polyline(entity);
    ASSERT_TRUE(polyline);
    // At level 2 an edge of the box is a line of 4 segments, hence 5 vertices. Edge 0 is red, and
    // the other 11 have colour 5 of the mesh.
    EXPECT_EQ(polyline->numVerts(), 5);
    redOnes += polyline->color() == red;
    others += polyline->colorIndex() == 5;
    VxDbExtents one;
    polyline->getGeomExtents(one);
    found.addExt(one);
  }
  delete iterator;
  EXPECT_EQ(count, 12);
  EXPECT_EQ(redOnes, 1);
  EXPECT_EQ(others, 11);
  EXPECT_LT(found.maxPoint().distanceTo(extents.maxPoint()), 0.25);   // faces bulge beyond the edges
  EXPECT_TRUE(id.isValid() && VxDbObjectPointer<VxDbSubDMesh>(id));   // the drawing that was saved still has its mesh
}

TEST(MeshFiling, undoneClonedAndInserted)
{
  VxDbDatabase drawing;
  const VxDbObjectId id = addFurnishedMesh(drawing);
  MeshPtr before, after;
  {
    // Both edits happen while the mesh is open once, so a single undo takes them back together.
    // The clones record the state before and after.
    const VxDbObjectPointer<VxDbSubDMesh> mesh(id, VxDb::kForWrite);
    before.reset(VxDbSubDMesh::cast(mesh->clone()));
    expectSame(*before, *mesh.object());
    ASSERT_EQ(mesh->collapse(edge(3)), 0);
    ASSERT_EQ(mesh->subdDivideUp(), 0);
    after.reset(VxDbSubDMesh::cast(mesh->clone()));
  }
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  expectSame(*VxDbObjectPointer<VxDbSubDMesh>(id).object(), *before);
  ASSERT_EQ(vxdbRedo(&drawing), 0);
  expectSame(*VxDbObjectPointer<VxDbSubDMesh>(id).object(), *after);
  // Returns to the furnished mesh, because the copy below needs face 0 with its material.
  ASSERT_EQ(vxdbUndo(&drawing), 0);

  VxArray<VxDbObjectId> ids;
  ids.append(id);
  VxDbDatabase* other = nullptr;
  ASSERT_EQ(drawing.wblock(other, ids), 0);
  // The caller owns the new drawing. It is declared before the pointers to its objects, so these
  // are destroyed, and the objects closed, before the drawing goes.
  const std::unique_ptr<VxDbDatabase> owned(other);
  const VxDbObjectPointer<VxDbBlockTableRecord> space(other->modelSpaceId());
  VxDbBlockTableRecordIterator* iterator = nullptr;
  ASSERT_EQ(space->newIterator(iterator), 0);
  VxDbObjectId copyId;
  iterator->getEntityId(copyId);
  delete iterator;
  const VxDbObjectPointer<VxDbSubDMesh> copy(copyId);
  ASSERT_TRUE(copy);
  VxDbObjectId material;
  EXPECT_EQ(copy->getSubentMaterial(face(0), material), 0);
  EXPECT_EQ(material.database(), other);   // copied into the other drawing

  VxDbSubDMesh target;
  EXPECT_EQ(target.copyFrom(before.get()), 0);
  expectSame(target, *before);
  EXPECT_EQ(target.copyFrom(&target), 0);
  VxDb3dPolyline polyline;
  // A source of another class is refused, and what the target already had must stay.
  EXPECT_EQ(target.copyFrom(&polyline), Velt::InvalidInput);
  expectSame(target, *before);
}

// --- records as they are in files

namespace {

struct Group
{
  int code;
  VxResValue value;
};

// Copies the groups that the mesh writes into a vector, where tests can change them, and releases
// the chain.
std::vector<Group> groupsOf(const VxDbSubDMesh& mesh)
{
  VxLyDxfOutFiler filer(nullptr);
  EXPECT_EQ(mesh.dxfOutFields(&filer), 0);
  resbuf* const chain = filer.getResbuf();
  std::vector<Group> groups;
  for (const resbuf* item = chain; item; item = item->next)
    groups.push_back({item->type, item->value});
  vxutRelRb(chain);
  return groups;
}

Velt::ErrorStatus readGroups(const std::vector<Group>& groups, VxDbSubDMesh& mesh)
{
  std::vector<resbuf> items;
  for (const Group& group : groups)
    items.emplace_back(group.code, group.value);
  // Items are linked only when all are in the vector, because its growth moves them and would
  // leave pointers to their old places.
  for (size_t i = 0; i + 1 < items.size(); ++i)
    items[i].next = &items[i + 1];
  VxLyDxfInFiler filer(nullptr, items.data());
  const Velt::ErrorStatus status = mesh.dxfInFields(&filer);
  EXPECT_EQ(filer.filerStatus(), status) << "the drawing keeps a record that its filer says is bad";
  return status;
}

// Searches from the last group with code 100, since the same code may have another use in the
// sections before it. Gives the size of the list if nothing is found, so callers must ask for
// codes that are there.
size_t placeOf(const std::vector<Group>& groups, int code)
{
  size_t place = groups.size();
  for (size_t i = 0; i < groups.size(); ++i)
    if (groups[i].code == 100)
      place = i;
  while (place < groups.size() && groups[place].code != code)
    ++place;
  return place;
}

}   // namespace

TEST(MeshFiling, taggedRecord)
{
  const MeshPtr box = unitBox(2);
  const std::vector<Group> groups = groupsOf(*box);
  // The list of faces has 30 entries: 6 faces with 4 corners each, plus the number of corners in
  // front of each face.
  for (const auto& [code, expected] : {std::pair(92, 8), {93, 30}, {94, 12}, {95, 12}, {91, 2}})
    EXPECT_EQ(std::get<Int32>(groups[placeOf(groups, code)].value), expected);
  VxDbSubDMesh read;
  ASSERT_EQ(readGroups(groups, read), 0);
  expectSame(read, *box);

  std::vector<Group> partial = groups;
  // A record without a level keeps the one that the mesh had, so the target starts at level 1 to
  // differ from the 2 that was taken out.
  partial.erase(partial.begin() + placeOf(groups, 91));
  VxDbSubDMesh ofLevelOne;
  setUnitBox(ofLevelOne, 1);
  ASSERT_EQ(readGroups(partial, ofLevelOne), 0);
  EXPECT_EQ(level(ofLevelOne), 1);

  // A mesh whose level would give too many faces has no shape, but its level can still be lowered.
  std::vector<Group> deep = groups;
  // Level 20 would mean 6 * 4^20 faces, more than six million million. The record is still
  // accepted, so that the mesh is not lost.
  deep[placeOf(groups, 91)].value = Int32(20);
  VxDbSubDMesh tooSmooth;
  VxDbExtents extents;
  ASSERT_EQ(readGroups(deep, tooSmooth), 0);
  EXPECT_EQ(tooSmooth.getGeomExtents(extents), Velt::NoMeshData);
  EXPECT_EQ(tooSmooth.subdDivideDown(), 0);
  EXPECT_EQ(level(tooSmooth), 19);

  // A version other than the known one is reported as such. A group of the wrong code, or a count
  // that does not fit the groups that follow, is a wrong chunk; this covers 9 points where 8
  // follow, and a count of 2000000000. The 99 has the right code but an impossible value, so it is
  // invalid input.
  const struct
  {
    int code;
    Group replacement;
    Velt::ErrorStatus status;
  } damages[] = {
    {71, {71, Int16(0)}, Velt::UnknownVersion},  {71, {71, Int16(3)}, Velt::UnknownVersion},
    {71, {70, Int16(2)}, Velt::UnknownVersion},  {10, {1, VxString(L"x")}, Velt::WrongChunkGroup},
    {90, {40, 1.0}, Velt::WrongChunkGroup},      {140, {10, VxResPoint()}, Velt::WrongChunkGroup},
    {92, {92, Int32(9)}, Velt::WrongChunkGroup}, {93, {93, Int32(2000000000)}, Velt::WrongChunkGroup},
    {90, {90, Int32(99)}, Velt::InvalidInput},
  };
  for (const auto& damage : damages)
  {
    std::vector<Group> damaged = groups;
    damaged[placeOf(groups, damage.code)] = damage.replacement;
    VxDbSubDMesh mesh;
    EXPECT_EQ(readGroups(damaged, mesh), damage.status) << damage.code;
  }

  VxDbSubDMesh empty, again;
  const std::vector<Group> nothing = groupsOf(empty);
  for (const int code : {92, 93, 94, 95, 90})
    EXPECT_EQ(std::get<Int32>(nothing[placeOf(nothing, code)].value), 0);
  EXPECT_EQ(readGroups(nothing, again), 0);
  EXPECT_EQ(faces(again), 0);
}

// Changes binary records at random, except for the level: any level is valid, and a high one would take too long.
TEST(MeshFiling, damagedRecords)
{
  const auto bytesOf = [](int level) {
    const MeshPtr box = unitBox(level);
    box->setSubentColor(face(1), red);
    VxDbMemoryDwgFiler filer;
    EXPECT_EQ(box->dwgOut(&filer), 0);
    return filer.buffer().bytes();
  };
  const std::vector<UInt8> bytes = bytesOf(1), other = bytesOf(2);
  // The two records have different levels and are otherwise alike, so the first byte that differs
  // is where the level starts.
  const size_t levelAt = std::mismatch(bytes.begin(), bytes.end(), other.begin()).first - bytes.begin();
  // The fixed seed makes every run change the same bytes, so a failure can be repeated.
  std::mt19937 random(5);
  int accepted = 0;
  for (int tries = 0; tries < 20000; ++tries)
  {
    std::vector<UInt8> damaged = bytes;
    for (int changes = 1 + int(random() % 3); changes > 0; --changes)
      damaged[random() % damaged.size()] = UInt8(random() % 3 ? random() : 255);
    // The level must be restored before the record is cut, because afterwards these 4 bytes may no
    // longer be there.
    std::copy_n(bytes.begin() + levelAt, 4, damaged.begin() + levelAt);
    if (random() % 4 == 0)
      damaged.resize(random() % damaged.size());
    VxDbMemoryDwgFiler filer;
    filer.buffer() = VxDbMemoryBuffer(damaged);
    VxDbSubDMesh mesh;
    if (mesh.dwgIn(&filer))
      continue;
    ++accepted;
    double area = 0;
    // An accepted mesh must be usable. Computing the area goes through its shape, so a bad index
    // that was let in would show here. A mesh without faces has to say so.
    EXPECT_EQ(mesh.computeSurfaceArea(area), faces(mesh) ? Velt::Ok : Velt::NoMeshData);
  }
  // Without this limit the test would also pass if each damaged record were refused and no mesh
  // were ever used.
  EXPECT_GT(accepted, 1000);
}
