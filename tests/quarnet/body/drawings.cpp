// Tests of solids in drawings: saved in every release, loaded on demand, edited, undone and copied.
#include "../drawnSolids.h"
#include "body/dbBody.h"
#include "body/dbImpModelerGeometry.h"
#include "dbBlockReference.h"
#include "dbClone.h"
#include "dbColor.h"
#include "dbCurves.h"
#include "dbDataStore.h"
#include "dbDictionary.h"
#include "dbFile.h"
#include "dbStyle.h"
#include "dbSymbolTables.h"
#include "flatRegions.h"
#include "giRecorder.h"
#include "region/dbRegion.h"
#include "throughFile.h"

#include <thread>

namespace {

// The tests find a face again by its index in this list after the body has been saved and read, so
// they rely on the order of the faces surviving the file.
VxArray<FACE*> facesOf(const BODY* body)
{
  VxArray<FACE*> faces;
  VxModeler::Query::getAllFaces(body, faces, false);
  return faces;
}

}   // namespace

// The number of live kernel entities tells how many bodies were restored.
TEST_F(DrawnSolids, BodyIsLoadedWhenSomebodyLocksIt)
{
  constexpr int count = 20, wanted = 7;
  VxArray<VxDbObjectId> ids;
  VxDbDatabase drawing;
  // Box number i gets the volume i + 1, so a volume tells later whether a solid was given its own
  // body or that of a neighbour.
  for (int i = 0; i < count; ++i)
    ids.append(postBox(drawing, i + 1));
  {
    VxDbObjectPointer<VxDb3dSolid> solid(ids[wanted], VxDb::kForWrite);
    // The body is lent for writing until commitWritableKELBody() ends the loan. The colour put on
    // face 2 in between is the mark that is looked for after reading.
    BODY* body = solid->getLockedWritableKELBody();
    VxDbKel::setColor(facesOf(body)[2], VxCmEntityColor(255, 0, 0));
    solid->commitWritableKELBody();
  }
  ASSERT_EQ(drawing.saveDrawing(file("first.dwg")), 0);

  // The count is taken while the 20 bodies of the first drawing are alive. They stay alive to the
  // end of the test, so the difference shows just what the drawings read below have added.
  const size_t before = VxModeler::liveEntities();
  const auto restored = [before] { return VxModeler::liveEntities() - before; };
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(file("first.dwg")), 0);
  // Reading the drawing and opening its solids must not restore a body. That is left to the first
  // access to the shape.
  for (const VxDbObjectId& id : ids)
    EXPECT_TRUE(VxDbObjectPointer<VxDb3dSolid>(counterpart(read, id)));
  EXPECT_EQ(restored(), 0u);
  {
    VxDbObjectPointer<VxDb3dSolid> solid(counterpart(read, ids[wanted]));
    // Asking for the volume restores this one body. The lock that follows must find it there and
    // not restore it a second time, and it stays loaded after the unlock, so the count is 1 from
    // here on.
    EXPECT_NEAR(shapeOf(*solid.object()).volume, wanted + 1, 1e-9);
    const VxArray<FACE*> faces = facesOf(solid->getLockedKELBody());
    for (int i = 0; i < faces.length(); ++i)
      EXPECT_EQ(VxDbKel::hasColor(faces[i]), i == 2);
    solid->unlockKELBody();
  }
  EXPECT_EQ(restored(), 1u);

  // Saves over the file in which the bodies that are not loaded still lie.
  ASSERT_EQ(read.saveDrawing(file("first.dwg")), 0);
  // The 19 bodies that were not loaded have to reach the new file without being restored, so the
  // count may not rise.
  EXPECT_EQ(restored(), 1u);
  {
    // With this setting the bodies are restored without a lock: once the 20 solids are opened, the
    // count is the 1 from before plus 20.
    vxdbSetForceKELResolveOnOpen(true);
    VxDbDatabase again(false);
    ASSERT_EQ(again.readDrawing(file("first.dwg")), 0);
    for (const VxDbObjectId& id : ids)
      EXPECT_TRUE(VxDbObjectPointer<VxDb3dSolid>(counterpart(again, id)));
    EXPECT_EQ(restored(), 1u + count);
    // The call returns the setting it replaces, which is true here. Turning it off again keeps it
    // from changing how later tests load their bodies.
    EXPECT_TRUE(vxdbSetForceKELResolveOnOpen(false));
    // The volumes show that the file written over itself holds the right body for each solid,
    // those that were passed on unloaded included.
    for (int i = 0; i < count; ++i)
      EXPECT_NEAR(volumeAt(counterpart(again, ids[i])), i + 1, 1e-9);
  }
}

TEST_F(DrawnSolids, EveryReleaseKeepsBodyAndRevision)
{
  VxDbDatabase drawing;
  const VxDbObjectId box = postBox(drawing, 2, 3, 4);
  auto* ball = new VxDb3dSolid;
  ASSERT_EQ(ball->createSphere(1), 0);
  const VxDbObjectId sphere = post(drawing, ball), empty = post(drawing, new VxDbBody);
  // The revision is returned by value, because the solid is closed again when the lambda ends.
  const auto revisionOf = [](const VxDbObjectId& id) {
    const VxDbObjectPointer<VxDb3dSolid> solid(id);
    return solid->imp<VxDbImpModelerGeometry>()->revisionGuid();
  };
  const struct
  {
    const char* name;
    int version;
    bool keepsRevision;
  } files[] = {{"24.dwg", 24, true}, {"29.dwg", 29, true}, {"31.dwg", 31, true},
               {"33.dwg", 33, true}, {"29.dxf", 29, true}, {"33.dxf", 33, true}};
  for (const auto& one : files)
  {
    SCOPED_TRACE(one.name);
    const VxString path = file(one.name);
    // The file name alone decides whether the drawing goes through the text or the binary format.
    const bool isText = std::string(one.name).find("dxf") != std::string::npos;
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, isText, read, one.version), 0);
    // The box measures 2 by 3 by 4, which gives 24. The unit sphere has the volume 4 pi / 3.
    EXPECT_NEAR(volumeAt(counterpart(read, box)), 24, 1e-9);
    EXPECT_NEAR(volumeAt(counterpart(read, sphere)), 4 * pi / 3, 1e-6);
    // A body without a shape must come back as an object that is still empty. It may neither be
    // dropped nor make the reading fail.
    const VxDbObjectPointer<VxDbBody> body(counterpart(read, empty));
    ASSERT_TRUE(body);
    EXPECT_TRUE(body->isNull());
    const VxDbRevisionGuid revision = revisionOf(counterpart(read, box));
    EXPECT_TRUE(revision.isEnabled());
    EXPECT_TRUE(revision.guid() == revisionOf(box).guid());
    const VxDbObjectPointer<VxDb3dSolid> solid(counterpart(read, box));
    EXPECT_FALSE(solid->hasXData(L"VELT_OBJECT_CHANGE_GUID")) << "the way through an earlier release leaves nothing";
  }
}

// A program without the module must pass on the text of the bodies as it was read.
TEST_F(DrawnSolids, TextOfOtherReleasesPassesThroughUnharmed)
{
  VxDbDatabase drawing;
  const VxDbObjectId box = postBox(drawing, 2, 3, 4), flat = post(drawing, rectangle({}, 2, 3).release());
  const VxString path = file("passed");
  // The line breaks on both sides restrict the renaming to lines that hold nothing but the class
  // name. The changed names belong to no known class, which has the same effect as a missing
  // module.
  const std::pair<const char*, const char*> classes[] = {{"\nVxDb3dSolid\n", "\nVxDb3dSulid\n"},
                                                         {"\nVxDbRegion\n", "\nVxDbRegiun\n"}};
  // The first number is the release in which the drawing is written, the second the one in which
  // the drawing that does not know the classes saves it again. The pairs lead to a later release,
  // to an earlier one and to a later one again.
  for (const auto& [written, saved] : {std::pair(29, 33), {33, 29}, {24, 31}})
  {
    SCOPED_TRACE(written);
    VxDbDatabase unknown(false), read(false);
    ASSERT_EQ(drawing.saveDxf(path, written), 0);
    for (const auto& [ours, others] : classes)
      renameInFile(path, ours, others);
    ASSERT_EQ(unknown.readDxf(path), 0);
    // This makes sure that the class really was unknown. Otherwise the solid would be read and
    // written in the usual way, and the test would prove nothing about text that is passed on.
    EXPECT_FALSE(VxDbObjectPointer<VxDb3dSolid>(counterpart(unknown, box)));
    ASSERT_EQ(unknown.saveDxf(path, saved), 0);
    // With the proper names back in the file, the last drawing can make solids and regions of the
    // text that was passed on.
    for (const auto& [ours, others] : classes)
      renameInFile(path, others, ours);
    ASSERT_EQ(read.readDxf(path), 0);
    EXPECT_NEAR(volumeAt(counterpart(read, box)), 24, 1e-9);
    const VxDbObjectPointer<VxDbRegion> region(counterpart(read, flat));
    ASSERT_TRUE(region);
    EXPECT_NEAR(areaOf(*region.object()), 6, 1e-9);
    const auto revision = [](const VxDbObjectId& id) {
      return VxDbObjectPointer<VxDb3dSolid>(id)->imp<VxDbImpModelerGeometry>()->revisionGuid().guid();
    };
    EXPECT_TRUE(revision(counterpart(read, box)) == revision(box));
  }
}

// A solid cannot be scaled differently along its axes. But a block that is inserted with such a scale must still show
// its solids.
TEST_F(DrawnSolids, StretchedBlocksShowWhatTheyHold)
{
  WorkingDrawing working;
  VxDbDatabase& drawing = working.drawing;
  auto* const block = new VxDbBlockTableRecord;
  block->setName(L"Shapes");
  VxDbObjectId blockId;
  ASSERT_EQ(VxDbObjectPointer<VxDbBlockTable>(drawing.blockTableId(), VxDb::kForWrite)->add(block, blockId), 0);
  auto* const ball = new VxDb3dSolid;
  ASSERT_EQ(ball->createSphere(1), 0);
  for (VxDbEntity* const entity :
       {static_cast<VxDbEntity*>(ball), static_cast<VxDbEntity*>(new VxDbLine({0, 0, 0}, {1, 0, 0}))})
  {
    ASSERT_EQ(block->appendVxDbEntity(entity), 0);
    // The block owns the entity once it is appended, so it is closed here and not deleted.
    entity->close();
  }
  block->close();
  const VxDbObjectId id = post(drawing, new VxDbBlockReference({10, 0, 0}, blockId));
  const struct
  {
    // The first scale doubles z alone, so exploding is refused and yields no pieces. The second is
    // uniform, and the ball and the line come out as 2 pieces.
    VxGeScale3d scale;
    Velt::ErrorStatus status;
    int pieces;
  } cases[] = {{VxGeScale3d(1, 1, 2), Velt::NotUniform, 0}, {VxGeScale3d(2, 2, 2), Velt::Ok, 2}};
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.pieces);
    const VxDbObjectPointer<VxDbBlockReference> reference(id, VxDb::kForWrite);
    // The scale stands on the right and is applied first, so the insertion point stays at x = 10.
    // The unit ball then reaches to 10 + sx in x and to sz in z: to 11 and 2 in the first case, to
    // 12 and 2 in the second.
    ASSERT_EQ(reference->setBlockTransform(VxGeMatrix3d::translation({10, 0, 0}) * one.scale.getMatrix()), 0);
    for (const int regenType : {int(VxGi::kWireframe), int(VxGi::kShaded)})
    {
      VxGiRecorder picture;
      picture.database(&drawing).regenType(regenType).draw(reference.object());
      EXPECT_NEAR(picture.extents().maxPoint().z, one.scale.sz, 0.1);
      EXPECT_NEAR(picture.extents().maxPoint().x, 10 + one.scale.sx, 0.1);
      EXPECT_TRUE(picture.complaints().empty());
    }
    VxDbVoidPtrArray pieces;
    EXPECT_EQ(reference->explode(pieces), one.status);
    EXPECT_EQ(pieces.length(), one.pieces);
    // The pieces belong to the caller. They arrive as void pointers and need the cast, since
    // deleting a void pointer would run no destructor.
    for (void* const piece : pieces)
      delete static_cast<VxDbEntity*>(piece);
  }
}

TEST_F(DrawnSolids, OutlinesInTurnedBlocks)
{
  WorkingDrawing working;
  VxDbDatabase& drawing = working.drawing;
  drawing.setDispSilh(true);
  auto* const column = new VxDb3dSolid;
  ASSERT_EQ(column->createFrustum(20, 5, 5, 5), 0);
  // The paper space serves as the block, which saves making a block record of its own.
  const VxDbObjectId block = drawing.paperSpaceId();
  ASSERT_EQ(VxDbObjectPointer<VxDbBlockTableRecord>(block, VxDb::kForWrite)->appendVxDbEntity(column), 0);
  column->close();
  VxDbBlockReference lying({}, block);
  // The column is 20 high and stands along z. The quarter turn about x lays it along y, so from
  // above it shows two straight outlines of length 20. If the turn were ignored, the column would
  // be seen end on and have no such lines.
  ASSERT_EQ(lying.setBlockTransform(VxGeMatrix3d::rotation(M_PI / 2, VxGeVector3d::kXAxis)), 0);
  VxGiRecorder picture;   // from above
  picture.draw(&lying);
  double length = 0;
  // The outlines depend on the view and are therefore looked for among the records of the viewport
  // drawing. The distance from the first to the last point equals the length because these lines
  // are straight.
  for (const VxGiRecord& record : picture.records())
    if (record.inViewportDraw)
      length += record.points.front().distanceTo(record.points.back());
  EXPECT_NEAR(length, 2 * 20, 1e-6);
}

TEST_F(DrawnSolids, FarMovesAndStrongScalesAreUndone)
{
  VxDbDatabase drawing;
  const VxDbObjectId id = postBox(drawing, 2, 3, 4);
  for (const VxGeMatrix3d& matrix : {VxGeMatrix3d::scaling(1e-11), VxGeMatrix3d::translation({1e10, 1, 0}),
                                     VxGeMatrix3d::scaling(1e5), VxGeMatrix3d::scaling(900)})
  {
    // A status other than 0 means refusal. The object pointer is a temporary that closes the solid
    // at the end of the condition, so the solid is no longer open when the undo runs.
    if (VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->transformBy(matrix))
      continue;   // refused, so there is nothing to undo
    ASSERT_EQ(vxdbUndo(&drawing), 0);
    // The old shape must return to within 1e-9. Moving the body back would not achieve this: near
    // 1e10 neighbouring doubles are about 2e-6 apart, so the far move has already rounded the
    // coordinates.
    EXPECT_NEAR(volumeAt(id), 24, 1e-9) << matrix.scale();
    // The box is 2 wide and centred on the origin, so it ends at x = 1.
    EXPECT_NEAR(extentsOf(id).maxPoint().x, 1, 1e-9);
    // Redo followed by a second undo checks both directions and hands the unchanged box to the
    // next matrix.
    ASSERT_EQ(vxdbRedo(&drawing), 0);
    ASSERT_EQ(vxdbUndo(&drawing), 0);
    EXPECT_NEAR(volumeAt(id), 24, 1e-9) << matrix.scale();
  }
}

TEST_F(DrawnSolids, ChangesAreUndoneAndRedone)
{
  VxDbDatabase drawing;
  const VxDbObjectId id = postBox(drawing, 2, 3, 4);
  {
    VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    ASSERT_EQ(solid->createSphere(1), 0);
  }
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(volumeAt(id), 24, 1e-9);
  ASSERT_EQ(vxdbRedo(&drawing), 0);
  EXPECT_NEAR(volumeAt(id), 4 * pi / 3, 1e-6);

  const auto expectCenterAt = [id](double x) {
    const VxDbExtents extents = extentsOf(id);
    EXPECT_NEAR((extents.minPoint().x + extents.maxPoint().x) / 2, x, 1e-6);
  };
  VxGeMatrix3d stretched;
  // The matrix starts as the identity, so this doubles x and leaves y and z alone, which is no
  // uniform scale.
  stretched(0, 0) = 2;
  {
    VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    // The refused stretch and the accepted move happen while the solid is open once. The undo
    // below has to take back the move, with no trace of the stretch.
    EXPECT_EQ(solid->transformBy(stretched), Velt::NotUniform);
    ASSERT_EQ(solid->transformBy(VxGeMatrix3d::translation({10, 0, 0})), 0);
  }
  expectCenterAt(10);
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  expectCenterAt(0);
  ASSERT_EQ(vxdbRedo(&drawing), 0);
  expectCenterAt(10);
  // The first undo takes back the move and the second the change from box to sphere. A step left
  // by the refused stretch would use up one of them, and the volume would not be 24.
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  ASSERT_EQ(vxdbUndo(&drawing), 0) << "the refused change left nothing to undo";
  EXPECT_NEAR(volumeAt(id), 24, 1e-9);
}

TEST_F(DrawnSolids, ErasedOnesComeBackWithTheirBody)
{
  VxDbDatabase drawing;
  const VxDbObjectId solid = postBox(drawing, 2), empty = post(drawing, new VxDb3dSolid),
                     body = post(drawing, new VxDbBody);
  // The number is the status expected when the erasing is taken back. A solid without a body
  // answers with 105, while a VxDbBody without one returns without complaint.
  const std::pair<VxDbObjectId, int> cases[] = {{solid, 0}, {empty, 105}, {body, 0}};
  for (const auto& [id, status] : cases)
  {
    VxDbObjectPointer<VxDbEntity> entity(id, VxDb::kForWrite);
    ASSERT_EQ(entity->erase(), 0);
    EXPECT_EQ(entity->erase(false), status);
  }
  EXPECT_NEAR(volumeAt(solid), 2, 1e-9);
}

TEST_F(DrawnSolids, CopiesAreIndependent)
{
  VxDbDatabase drawing;
  const VxDbObjectId id = postBox(drawing, 2, 3, 4);
  VxDbObjectPointer<VxDb3dSolid> original(id, VxDb::kForWrite);
  const std::unique_ptr<VxRxObject> cloned(original->clone());
  VxDb3dSolid copied;
  // The target already holds a sphere, so copyFrom() has to replace a body and not just fill an
  // empty solid.
  ASSERT_EQ(copied.createSphere(1), 0);
  ASSERT_EQ(copied.copyFrom(original.object()), 0);
  const VxDbLine line;
  VxDbBody body;
  ASSERT_EQ(body.copyFrom(original.object()), 0);
  VxDbIdMapping mapping;
  VxArray<VxDbObjectId> ids;
  ids.append(id);
  // The clone is known through the mapping alone: compute() looks up the original's id and puts
  // that of the clone into the pair.
  ASSERT_EQ(drawing.deepClone(ids, VxDbObjectId(), mapping), 0);
  VxDbIdPair pair(id);
  ASSERT_TRUE(mapping.compute(pair));

  EXPECT_EQ(original->copyFrom(original.object()), 0) << "itself";
  EXPECT_EQ(original->copyFrom(&line), Velt::WrongKind);
  // The original is changed after the copies were made. A copy that shared its body would now have
  // the volume 4 pi / 3, about 4.19, and not 24.
  ASSERT_EQ(original->createSphere(1), 0);
  EXPECT_NEAR(shapeOf(*VxDb3dSolid::cast(cloned.get())).volume, 24, 1e-9);
  EXPECT_NEAR(shapeOf(copied).volume, 24, 1e-9);
  EXPECT_NEAR(shapeOf(body).volume, 24, 1e-9);
  EXPECT_NEAR(volumeAt(pair.value()), 24, 1e-9);
}

// The dictionary owns the material after setAt(), so it is closed and not deleted. The order of
// the calls matters to the tests, because it decides which handle a material gets.
static VxDbObjectId addMaterial(VxDbDatabase& drawing, const wchar_t* name)
{
  VxDbObjectPointer<VxDbDictionary> materials(drawing.materialDictionaryId(), VxDb::kForWrite);
  auto* material = new VxDbMaterial;
  VxDbObjectId id;
  EXPECT_EQ(materials->setAt(name, material, id), 0);
  material->close();
  return id;
}

// Faces refer to their material by its handle, which may belong to another material in another drawing.
TEST_F(DrawnSolids, MaterialsOfFacesAreFoundByNameInAnotherDrawing)
{
  VxDbDatabase drawing, other;
  const VxDbObjectId steel = addMaterial(drawing, L"Steel"), brass = addMaterial(drawing, L"Brass"),
                     wood = addMaterial(other, L"Wood"), otherSteel = addMaterial(other, L"Steel");
  // The test depends on this collision. Steel here and Wood in the other drawing share a handle,
  // so a copy that merely kept the number would show Wood.
  ASSERT_EQ(steel.handle(), wood.handle());
  const VxDbObjectId id = postBox(drawing, 1);
  const VxDbSubentId first(VxDb::kFaceSubentType, 1), second(VxDb::kFaceSubentType, 2);
  VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
  ASSERT_EQ(solid->setSubentMaterial(first, steel), 0);
  ASSERT_EQ(solid->setSubentMaterial(second, brass), 0);

  auto* const copied = new VxDb3dSolid;
  ASSERT_EQ(copied->createSphere(1), 0);
  // Two ways lead into the other drawing: copying onto a solid that already lives there, and
  // posting a clone that was made before it belonged to a drawing.
  const VxDbObjectId copiedId = post(other, copied), clonedId = post(other, VxDbEntity::cast(solid->clone()));
  ASSERT_EQ(VxDbObjectPointer<VxDb3dSolid>(copiedId, VxDb::kForWrite)->copyFrom(solid.object()), 0);
  for (const VxDbObjectId& copy : {copiedId, clonedId})
  {
    VxDbObjectPointer<VxDb3dSolid> there(copy);
    VxDbObjectId material;
    EXPECT_EQ(there->getSubentMaterial(first, material), 0);
    EXPECT_EQ(material, otherSteel);
    // The other drawing has no Brass, so the second face must end up with a null id and not with
    // whatever material has the same handle there.
    there->getSubentMaterial(second, material);
    EXPECT_TRUE(material.isNull());
  }
}

TEST_F(DrawnSolids, MaterialsOfFacesFollowIntoAnotherDrawing)
{
  VxDbDatabase drawing;
  // The fillers move the handle of Steel so far up that the new drawing gives it a different one.
  // The check for unequal handles further down confirms this.
  for (int i = 0; i < 30; ++i)
    addMaterial(drawing, VxString::format(L"filler %d", i));
  const VxDbObjectId steel = addMaterial(drawing, L"Steel"), id = postBox(drawing, 1);
  {
    VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    // The handle is written straight onto the face of the lent body, so the material is known from
    // the body and was not set through the solid.
    VxDbKel::setMaterial(facesOf(solid->getLockedWritableKELBody())[3], steel.handle());
    solid->commitWritableKELBody();
  }
  ASSERT_EQ(drawing.saveDrawing(file("materials.dwg")), 0);
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(file("materials.dwg")), 0);

  VxArray<VxDbObjectId> ids;
  ids.append(counterpart(read, id));
  VxDbDatabase* made = nullptr;
  // Only the solid is listed. The material has to be found through its face and brought along. The
  // new drawing belongs to the caller.
  ASSERT_EQ(read.wblock(made, ids), 0);
  const std::unique_ptr<VxDbDatabase> other(made);
  VxDbObjectId there;
  ASSERT_EQ(VxDbObjectPointer<VxDbDictionary>(other->materialDictionaryId())->getAt(L"Steel", there), 0);
  EXPECT_NE(there.handle(), steel.handle());
  int solids = 0;
  // The id of the copied solid is not handed back, so the whole drawing is searched. Objects of
  // other classes give an empty pointer and are passed over.
  for (VxDbHandleTableIterator walk(other.get()); !walk.done(); walk.step())
  {
    VxDbObjectPointer<VxDb3dSolid> solid(walk.id());
    if (!solid)
      continue;
    ++solids;
    VxDbHandle handle;
    EXPECT_EQ(VxDbKel::getMaterial(facesOf(solid->getLockedKELBody())[3], handle), 0);
    solid->unlockKELBody();
    EXPECT_EQ(handle, there.handle());
  }
  // Without this count the test would also pass if the solid had been lost and the loop had
  // checked nothing.
  EXPECT_EQ(solids, 1);
}

TEST_F(DrawnSolids, ThreadsShareOneRestoredBody)
{
  constexpr int threads = 8, rounds = 10000;
  VxDbDatabase drawing;
  const VxDbObjectId id = postBox(drawing, 2, 3, 4);
  ASSERT_EQ(drawing.saveDrawing(file("shared.dwg")), 0);
  const size_t before = VxModeler::liveEntities();
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(file("shared.dwg")), 0);
  // The solid is opened once, before the threads start, and its body is not restored yet. The
  // threads therefore compete for the first lock, which has to restore it.
  VxDbObjectPointer<VxDb3dSolid> solid(counterpart(read, id));
  std::atomic<int> failures{0};
  std::vector<std::thread> drawers;
  for (int i = 0; i < threads; ++i)
    drawers.emplace_back([&] {
      for (int round = 0; round < rounds; ++round)
      {
        // The check adds 1 for a null pointer and 0 otherwise. The unlock below pairs with this
        // lock, so the threads keep taking and releasing the same body.
        failures += solid->getLockedKELBody() == nullptr;
        solid->unlockKELBody();
      }
    });
  for (std::thread& drawer : drawers)
    drawer.join();
  EXPECT_EQ(failures, 0);
  // If two threads had restored the body at the same time and both results were kept, more than
  // one body would have been added.
  EXPECT_EQ(VxModeler::liveEntities(), before + 1);
}

TEST_F(DrawnSolids, EmptiedBodyStaysEmpty)
{
  VxDbDatabase drawing;
  auto* body = new VxDbBody;
  ASSERT_EQ(body->setKELBody(kelclient::box(1, 1, 1).release()), 0);
  const VxDbObjectId id = post(drawing, body);
  ASSERT_EQ(drawing.saveDrawing(file("body.dwg")), 0);
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(file("body.dwg")), 0);
  {
    VxDbObjectPointer<VxDbBody> full(counterpart(read, id), VxDb::kForWrite);
    ASSERT_FALSE(full->isNull());
    // The file that was read still holds the old body. Saving must write the emptied state and not
    // pass on the old data, which would bring the box back.
    ASSERT_EQ(full->setKELBody(nullptr), 0);
    EXPECT_TRUE(full->isNull());
  }
  ASSERT_EQ(read.saveDrawing(file("empty.dwg")), 0);
  VxDbDatabase again(false);
  ASSERT_EQ(again.readDrawing(file("empty.dwg")), 0);
  EXPECT_TRUE(VxDbObjectPointer<VxDbBody>(counterpart(again, id))->isNull());
}
