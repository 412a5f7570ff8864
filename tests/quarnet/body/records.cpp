// Tests of the record beside a solid that holds its body in a drawing: damaged records, and entities without one.
#include "../assoc/followedCurves.h"
#include "body/dbEmbeddedKELEntPropsPE.h"
#include "body/dbImpModelerGeometry.h"
#include "dbClone.h"
#include "dbDataStore.h"
#include "dbDxf.h"
#include "dbFile.h"
#include "dbImpObject.h"
#include "dbMemoryFiler.h"
#include "dbResbuf.h"
#include "giGripSession.h"
#include "ownProcess.h"
#include "surfaces/profiles/db3dProfile.h"
#include "throughFile.h"

#include <sys/resource.h>

namespace {

using Blob = std::vector<char>;

// Gives the first record stored under this name, or a null pointer when the object has none. A
// solid has no record before its drawing is saved or when it is embedded, so callers must test the
// result.
VxDsPtr<IVxDsRecord> recordOf(VxDbObject& object)
{
  std::vector<VxDsPtr<IVxDsRecord>> records;
  object.imp()->getVxDsRecords(L"VxDb3DSolid_KEL_Data", records);
  return records.empty() ? VxDsPtr<IVxDsRecord>() : records.front();
}

// The field is looked up by name in the layout of the data at hand, so the result belongs to this
// data and must be made anew for other data.
VxDsFieldRef bodyField(const IVxDsData& data)
{
  return {data.layout(), data.layout()->fieldIndex(L"KEL_Data")};
}

// Reads the whole stored body in one go. An empty result means an empty field, no record, or a
// record that could not be opened. Two failures therefore compare equal, and a test that compares
// blobs must also check that they are not empty.
Blob blobOf(const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDbObject> object(id);
  const VxDsPtr<IVxDsRecord> record = recordOf(*object.object());
  IVxDsData* opened = nullptr;
  if (!record || record->openData(1, opened))
    return {};
  const VxDsPtr<IVxDsData> data(opened);
  // The buffer gets the stored length before the read, which then starts at offset 0.
  Blob blob(data->blobSize(bodyField(*data)));
  UInt64 got = 0;
  data->read(bodyField(*data), blob.data(), blob.size(), 0, got);
  record->close();
  return blob;
}

// Damages the kernel's data in the middle. The file around it stays valid.
void damageBody(VxDbDatabase& drawing, const VxDbObjectId& id, const VxString& path)
{
  ASSERT_EQ(drawing.saveDrawing(path), 0);   // makes the record
  const VxDbObjectPointer<VxDbObject> object(id);
  const VxDsPtr<IVxDsRecord> record = recordOf(*object.object());
  ASSERT_TRUE(record);
  IVxDsData* opened = nullptr;
  ASSERT_EQ(record->openData(2, opened), 0);
  const VxDsPtr<IVxDsData> data(opened);
  const char wrong[] = "wrong";
  // Six bytes are written, the five letters and the closing zero. They start at half the length,
  // so a body of 1000 bytes changes at 500 to 505 and keeps its size. Only the content is wrong,
  // not the length that the file states.
  EXPECT_EQ(data->write(bodyField(*data), wrong, sizeof wrong, data->blobSize(bodyField(*data)) / 2), 0);
  record->close();
  // The first save only made the record. Without this second one the damage would stay in memory,
  // and a drawing read from the path would have a good body.
  ASSERT_EQ(drawing.saveDrawing(path), 0);
}

}   // namespace

// A body that cannot be read counts as none, but its bytes must survive an undo, a clone and a
// save in either version. They are lost only when the solid gets a new body.
TEST_F(DrawnSolids, DamagedBodyReadsAsNoneAndIsKept)
{
  VxDbDatabase drawing;
  const VxDbObjectId damaged = postBox(drawing, 2), sound = postBox(drawing, 3);
  damageBody(drawing, damaged, file("damaged.dwg"));
  // These bytes are the reference for every later comparison. The check below keeps the test from
  // passing merely because blobOf found nothing on both sides.
  const Blob bytes = blobOf(damaged);
  ASSERT_FALSE(bytes.empty());
  vxdbiOutputErrorString(false);

  for (const int version : {33, 31})
  {
    SCOPED_TRACE(version);
    // Each version starts from the damaged file again, so the new body made at the end of one pass
    // does not reach the next.
    VxDbDatabase read(false);
    ASSERT_EQ(read.readDrawing(file("damaged.dwg")), 0);
    {
      VxDbObjectPointer<VxDb3dSolid> solid(counterpart(read, damaged), VxDb::kForWrite);
      EXPECT_EQ(solid->getLockedKELBody(), nullptr);
      // Each request is paired with its unlock or commit, although it returned no body.
      solid->unlockKELBody();
      EXPECT_EQ(solid->getLockedWritableKELBody(), nullptr);
      solid->commitWritableKELBody();
      EXPECT_TRUE(solid->isNull());
      EXPECT_EQ(solid->setColorIndex(1), 0);   // also stores the solid for the undo
    }
    // The undo puts back the state stored by the change of colour. The comparison of the clone's
    // bytes below would fail if that state had lost the damaged body.
    EXPECT_EQ(vxdbUndo(&read), 0);
    EXPECT_NEAR(volumeAt(counterpart(read, sound)), 3, 1e-9);
    VxDbIdMapping mapping;
    ASSERT_EQ(read.deepClone(listOf({counterpart(read, damaged)}), VxDbObjectId(), mapping), 0);
    // The pair is made with the source as its key, and compute fills in the copy as its value.
    VxDbIdPair copy(counterpart(read, damaged));
    ASSERT_TRUE(mapping.compute(copy));
    EXPECT_EQ(blobOf(copy.value()), bytes);
    ASSERT_EQ(read.saveDrawing(file("again.dwg"), version), 0);
    VxDbDatabase again(false);
    ASSERT_EQ(again.readDrawing(file("again.dwg")), 0);
    EXPECT_EQ(blobOf(counterpart(again, damaged)), bytes);
    EXPECT_NEAR(volumeAt(counterpart(again, sound)), 3, 1e-9);

    // A new body replaces the damaged one.
    {
      VxDbObjectPointer<VxDb3dSolid> solid(counterpart(again, damaged), VxDb::kForWrite);
      // The solid has no readable body here, and creating a box must work nevertheless. The volume
      // 5 * 1 * 1 differs from both original boxes, so an old body that came back would be
      // noticed.
      ASSERT_EQ(solid->createBox(5, 1, 1), 0);
      EXPECT_NEAR(shapeOf(*solid.object()).volume, 5, 1e-9);
    }
    ASSERT_EQ(again.saveDrawing(file("mended.dwg")), 0);
    VxDbDatabase mended(false);
    ASSERT_EQ(mended.readDrawing(file("mended.dwg")), 0);
    EXPECT_NEAR(volumeAt(counterpart(mended, damaged)), 5, 1e-9);
  }
  vxdbiOutputErrorString(true);
}

// The file is empty for a while, as if a network drive were away. It is so large that it is not held in memory. A solid that is
// edited meanwhile is recorded as empty for the undo, so it stays empty until the drawing is read again.
TEST_F(DrawnSolids, BodiesComeBackWithTheirFile)
{
  // 256 << 20 is 268435456 bytes, or 256 MB, and this is one byte more.
  constexpr std::uintmax_t tooLarge = (256 << 20) + 1;
  VxDbDatabase drawing, read(false), again(false);
  const VxDbObjectId seen = postBox(drawing, 2), edited = postBox(drawing, 3);
  ASSERT_EQ(drawing.saveDrawing(file("away.dwg")), 0);
  const std::filesystem::path path = vxPath(file("away.dwg"));
  // The content is kept here because shrinking the file to nothing destroys it.
  const std::string bytes(std::istreambuf_iterator<char>(std::ifstream(path, std::ios::binary).rdbuf()), {});
  // Growing a file appends zeroes, so the drawing at its start stays as it was and can still be
  // read.
  std::filesystem::resize_file(path, tooLarge);
  ASSERT_EQ(read.readDrawing(file("away.dwg")), 0);
  // This comes after the read but before the first use of a body. A body that had been loaded
  // already would not notice the empty file, and the volume would not be 0.
  std::filesystem::resize_file(path, 0);
  EXPECT_EQ(volumeAt(counterpart(read, seen)), 0);
  // The temporary pointer closes the solid at the end of the statement, so the whole edit falls
  // into the time when the file is empty.
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(counterpart(read, edited), VxDb::kForWrite)->setColorIndex(1), 0);
  // Opening for both reading and writing does not create or truncate the file. The temporary
  // stream is closed at the end of the statement, so the bytes are on their way to the file before
  // it grows again.
  std::fstream(path, std::ios::in | std::ios::out | std::ios::binary) << bytes;
  std::filesystem::resize_file(path, tooLarge);
  // The same solid gave 0 a moment ago. A failed load must not be remembered as the final answer.
  EXPECT_NEAR(volumeAt(counterpart(read, seen)), 2, 1e-9);

  EXPECT_EQ(volumeAt(counterpart(read, edited)), 0);
  EXPECT_EQ(vxdbUndo(&read), 0);
  // The undo leaves the edited solid empty in memory, yet the save must still write its body, as
  // the volume of 3 after reading shows.
  ASSERT_EQ(throughFile(read, file("again.dwg"), false, again), 0);
  EXPECT_NEAR(volumeAt(counterpart(again, seen)), 2, 1e-9);
  EXPECT_NEAR(volumeAt(counterpart(again, edited)), 3, 1e-9);
}

// An embedded solid writes its body among its own fields and has no record. Otherwise the body
// goes into a record, which a plain filer does not carry, so the solid that reads the fields stays
// null.
TEST_F(DrawnSolids, EmbeddedSolidKeepsItsBodyInItsData)
{
  auto* const extension =
    static_cast<VxDbEmbeddedKELEntPropsPE*>(VxDb3dSolid::desc()->queryX(VxDbEmbeddedKELEntPropsPE::desc()));
  ASSERT_NE(extension, nullptr);
  for (const bool embedded : {true, false})
  {
    VxDb3dSolid solid, read;
    ASSERT_EQ(solid.createBox(2, 3, 4), 0);
    extension->setIsEmbeddedEnt(&solid, embedded);
    // Writer and reader get the same mark, so that they agree on where the body is.
    extension->setIsEmbeddedEnt(&read, embedded);
    VxDbMemoryDwgFiler filer;
    ASSERT_EQ(solid.dwgOutFields(&filer), 0);
    // One filer serves for writing and reading, so it must go back to its start in between.
    filer.seek(0, 0);
    ASSERT_EQ(read.dwgInFields(&filer), 0);
    EXPECT_EQ(read.isNull(), !embedded);
    EXPECT_EQ(recordOf(solid).get() != nullptr, !embedded);
  }
  // A solid that belongs to a drawing is not embedded, even if it is marked so.
  VxDbDatabase drawing, again(false);
  const VxDbObjectId id = postBox(drawing, 5);
  extension->setIsEmbeddedEnt(VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite).object(), true);
  ASSERT_EQ(drawing.saveDrawing(file("embedded")), 0);
  ASSERT_EQ(again.readDrawing(file("embedded")), 0);
  EXPECT_NEAR(volumeAt(counterpart(again, id)), 5, 1e-9);
}

TEST_F(DrawnSolids, SaveWithoutRoomForTheBodyIsNoSuccess)
{
  // A filer that runs full. The status it sets stays, so later writes fail too, even if they would
  // fit.
  struct FullFiler : VxDbMemoryDwgFiler
  {
    Velt::ErrorStatus writeBytes(const void* bytes, UInt32 count) override
    {
      // The test comes before the write. With 290 bytes present, 10 more are accepted, but 20 more
      // would make 310 and are refused as a whole.
      if (byteCount() + count > 300)
        setFilerStatus(Velt::ErrorStatus(77));
      return filerStatus() ? filerStatus() : VxDbMemoryDwgFiler::writeBytes(bytes, count);
    }
  } filer;
  filer.setDwgVersion(29, 0);
  VxDb3dSolid solid;
  ASSERT_EQ(solid.createBox(1, 1, 1), 0);
  // The filer's own status must come through, not a success or a general error.
  EXPECT_EQ(solid.dwgOutFields(&filer), 77);
}

// The stored number of face materials may be wrong, and must not be trusted.
TEST_F(DrawnSolids, ClaimedCountsAreNotBelieved)
{
  // Size of revision, visual styles and history, which follow the number.
  constexpr UInt32 behindTheCount = 17 + 4 + 8;
  VxDb3dSolid solid, read;
  ASSERT_EQ(solid.createBox(1, 1, 1), 0);
  VxDbMemoryDwgFiler filer;
  ASSERT_EQ(solid.dwgOutFields(&filer), 0);
  // The number takes four bytes and 17 + 4 + 8 = 29 bytes follow it, so it starts 33 bytes before
  // the end. In data of 1000 bytes that is position 967.
  filer.seek(filer.byteCount() - behindTheCount - 4, 0);
  UInt32 count = 1;
  ASSERT_EQ(filer.readUInt32(count), 0);
  // Makes sure that the position is right: a solid without face materials has 0 there. The
  // variable starts with 1, so a read that leaves it untouched is noticed as well. If fields are
  // added behind the number, the constant above must follow.
  ASSERT_EQ(count, 0u);
  filer.seek(filer.byteCount() - behindTheCount - 4, 0);
  // Overwrites the number with 4294967295, far more than the remaining data can hold. Reading must
  // end with an error.
  ASSERT_EQ(filer.writeUInt32(~0u), 0);
  filer.seek(0, 0);
  EXPECT_NE(read.dwgInFields(&filer), 0);
}

// In this version the revision comes from extended data. Its parts are all zero here, and the
// solid that reads them must get a 1 in the first part instead.
TEST_F(DrawnSolids, RevisionOfOldDrawingsIsNeverAllZeroes)
{
  // After the leading 1 come eleven zeroes, one of type 1071 and ten of type 1070, as many as a
  // GUID has parts. The second application is there to show that its data is left alone.
  resbuf* const chain =
    vxutBuildList(1001, L"VELT_OBJECT_CHANGE_GUID", 1070, 1, 1071, 0, 1070, 0, 1070, 0, 1070, 0, 1070, 0, 1070, 0, 1070,
                  0, 1070, 0, 1070, 0, 1070, 0, 1070, 0, 1001, L"OTHER", 1070, 1);
  VxDb3dSolid solid, read;
  ASSERT_EQ(solid.setXData(chain), 0);
  vxutRelRb(chain);
  VxDbMemoryDwgFiler filer;
  filer.setDwgVersion(29, 0);
  ASSERT_EQ(solid.dwgOutFields(&filer), 0);
  filer.seek(0, 0);
  ASSERT_EQ(read.dwgInFields(&filer), 0);
  const VxDbRevisionGuid& revision = read.imp<VxDbImpModelerGeometry>()->revisionGuid();
  EXPECT_TRUE(revision.isEnabled());
  EXPECT_STREQ(Guids::toString(revision.guid()), L"{00000001-0000-0000-0000-000000000000}");
  // The data is used up when it becomes the revision, so it must not remain as extended data
  // beside it.
  EXPECT_FALSE(read.hasXData(L"VELT_OBJECT_CHANGE_GUID"));
  EXPECT_TRUE(read.hasXData(L"OTHER"));
}

// The tagged form ends with a group 350. The test cuts this group off and appends none, one or two
// of its own.
TEST_F(DrawnSolids, TaggedSolidNamesItsHistory)
{
  VxDbDatabase drawing;
  const VxDbObjectId id = postBox(drawing, 1);
  const struct
  {
    int groups;
    Velt::ErrorStatus status;
  } cases[] = {{0, Velt::MissingGroup}, {1, Velt::Ok}, {2, Velt::Ok}};
  for (const auto& one : cases)
  {
    VxLyDxfOutFiler out(&drawing);
    VxDb3dSolid solid;
    ASSERT_EQ(solid.createBox(1, 1, 1), 0);
    ASSERT_EQ(solid.dxfOutFields(&out), 0);
    resbuf* const chain = out.getResbuf();
    resbuf* last = chain;
    // Stops at the last buffer but one, because the final one is cut off through its predecessor.
    while (last->next->next)
      last = last->next;
    ASSERT_EQ(last->next->type, 350);
    vxutRelRb(last->next);
    last->next = nullptr;
    // The first group gets handle 1, the second the handle of the box in the drawing. With two
    // groups the chain thus ends in 1 and then the box, and both forms must be accepted.
    for (int i = 0; i < one.groups; ++i, last = last->next)
      last->next = new resbuf(350, VxResHandle{i == 0 ? VxDbHandle(1) : id.handle()});
    VxLyDxfInFiler in(&drawing, chain);
    VxDb3dSolid read;
    EXPECT_EQ(read.dxfInFields(&in), one.status) << one.groups;
    // The body stands before the group, so it must be complete even when the result is
    // MissingGroup.
    EXPECT_NEAR(shapeOf(read).volume, 1, 1e-9);
    vxutRelRb(chain);
  }
}

// A missing body cannot be rebuilt without a history, so the audit must report it as not fixed.
TEST_F(DrawnSolids, AuditFindsMissingBodies)
{
  VxDbDatabase drawing;
  const VxDbObjectId sound = postBox(drawing, 1), empty = post(drawing, new VxDb3dSolid);
  // A solid without a body counts as one error whether or not fixing is allowed. Only the status
  // differs: ErrorsLeft when just looking, CannotFix when a repair was asked for.
  const struct
  {
    VxDbObjectId id;
    bool fixes;
    Velt::ErrorStatus status;
    int errors;
  } cases[] = {{sound, true, Velt::Ok, 0}, {empty, false, Velt::ErrorsLeft, 1}, {empty, true, Velt::CannotFix, 1}};
  for (const auto& one : cases)
  {
    VxDbAuditInfo info(one.fixes);
    // The audit is called on the object itself, so nobody else chooses the pass.
    info.setPass(2);
    VxDbObjectPointer<VxDb3dSolid> solid(one.id, VxDb::kForWrite);
    EXPECT_EQ(solid->imp<VxDbImpObject>()->audit(&info), one.status);
    EXPECT_EQ(info.numErrors(), one.errors);
  }
}

// The record stays open as long as a lock is left.
TEST_F(DrawnSolids, LocksAreCounted)
{
  VxDbDatabase drawing;
  const VxDbObjectId id = postBox(drawing, 1);
  ASSERT_EQ(drawing.saveDrawing(file("counted.dwg")), 0);
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(file("counted.dwg")), 0);
  VxDbObjectPointer<VxDb3dSolid> solid(counterpart(read, id), VxDb::kForWrite);
  const VxDsPtr<IVxDsRecord> record = recordOf(*solid.object());
  // Tests whether the record is open for reading, by asking for write access and giving it back.
  // False has two meanings: the record is closed, or it is already open for writing. The check
  // leaves the state as it found it.
  const auto isOpen = [&record] {
    IVxDsData* data = nullptr;
    if (record->getWriteAccess(data))
      return false;
    data->release();
    return record->returnToRead() == Velt::Ok;
  };
  // The copy belongs to the caller and must be deleted.
  VxModeler::Base::deleteEntity(solid->KELBodyCopy());
  EXPECT_FALSE(isOpen()) << "a copy is no lock";
  // Two locks and one unlock leave one lock, so the record is still open. The writable lock then
  // turns it to writing, the commit turns it back to reading for the lock that remains, and the
  // last unlock closes it.
  solid->getLockedKELBody();
  solid->getLockedKELBody();
  solid->unlockKELBody();
  EXPECT_TRUE(isOpen());
  solid->getLockedWritableKELBody();
  EXPECT_FALSE(isOpen()) << "for writing now";
  solid->commitWritableKELBody();
  EXPECT_TRUE(isOpen());
  solid->unlockKELBody();
  EXPECT_FALSE(isOpen());
}

namespace {

// Runs in a process of its own because the modeler is started without its library, which would
// spoil the tests that need it.
void passThroughWithoutKernel(const VxString& source, const VxString& target)
{
  {
    rlimit usual = {};
    getrlimit(RLIMIT_NOFILE, &usual);
    rlimit none = usual;
    // Only the soft limit is lowered. The hard one stays, so the process may raise the limit again
    // afterwards, which it must do before it opens the drawing.
    none.rlim_cur = 0;
    setrlimit(RLIMIT_NOFILE, &none);   // so that no library can be opened
    modelerStart();
    setrlimit(RLIMIT_NOFILE, &usual);
  }
  ASSERT_FALSE(modelerIsLoaded());
  VxDbDatabase read(false), again(false);
  ASSERT_EQ(read.readDrawing(source), 0);
  int solids = 0;
  for (VxDbHandleTableIterator walk(&read); !walk.done(); walk.step())
    if (VxDbObjectPointer<VxDb3dSolid> solid(walk.id(), VxDb::kForWrite); solid)
    {
      ++solids;
      EXPECT_TRUE(solid->isNull());
      // Making a shape needs the kernel and must say so. The calls below get an empty or invalid
      // argument or have no body to work on, and must return their usual results without it.
      EXPECT_EQ(solid->createBox(1, 1, 1), Velt::KernelFailure);
      VxDb3dSolid empty;
      VxDbEntity* edge = nullptr;
      EXPECT_EQ(solid->booleanOper(VxDb::kBoolUnite, &empty), 0);
      EXPECT_EQ(solid->cleanBody(), 0);
      EXPECT_EQ(solid->copyEdge(VxDbSubentId(VxDb::kEdgeSubentType, 1), edge), Velt::InvalidInput);
      EXPECT_EQ(solid->revolve(nullptr, VxGePoint3d(), VxGeVector3d::kXAxis, 1), Velt::InvalidInput);
      // A change that is undone after the loop. The body's bytes must come through both.
      EXPECT_EQ(solid->setColorIndex(1), 0);
    }
  EXPECT_EQ(solids, 1);
  EXPECT_EQ(vxdbUndo(&read), 0);
  // The objects are listed before anything is changed, so the copies made below are not treated as
  // originals.
  VxArray<VxDbObjectId> all;
  for (VxDbHandleTableIterator walk(&read); !walk.done(); walk.step())
    if (VxDbObjectPointer<VxDbEntity>(walk.id()))
      all.append(walk.id());
  for (const VxDbObjectId& id : all)
    if (id.objectClass()->isDerivedFrom(VxDbSurface::desc()))
    {
      EXPECT_EQ(VxGripSession(id).status(), 0);
    }
  FollowedCurves::command(read, [&] {
    for (const VxDbObjectId& id : all)
    {
      if (const VxDbObjectPointer<VxDbLine> line(id, VxDb::kForWrite); line)
        line->setEndPoint({7, 0, 0});
      if (const VxDbObjectPointer<VxDbSurface> surface(id, VxDb::kForWrite); surface)
      {
        EXPECT_EQ(surface->transformBy(VxGeMatrix3d::scaling(2)), Velt::KernelFailure);
      }
    }
  });
  VxDbIdMapping copies(&read, &read);
  FollowedCurves::command(read, [&] { EXPECT_EQ(read.deepClone(all, read.modelSpaceId(), copies), 0); });
  ASSERT_EQ(read.saveDrawing(target), 0);
  ASSERT_EQ(again.readDrawing(target), 0);
  for (VxDbHandleTableIterator walk(&again); !walk.done(); walk.step())
    if (VxDbObjectPointer<VxDb3dSolid>(walk.id()))
    {
      // Needed beside the comparison, since two missing blobs would be equal.
      EXPECT_FALSE(blobOf(walk.id()).empty());
      EXPECT_EQ(blobOf(walk.id()), blobOf(counterpart(read, walk.id())));
    }
  VxDbDatabase fromText(false);
  VxDbDatabase* copied = nullptr;
  ASSERT_EQ(throughFile(again, vxFromUtf8((std::filesystem::temp_directory_path() / "text").c_str()), true, fromText),
            0);
  EXPECT_EQ(fromText.wblock(copied), 0);
  // Deleting a null pointer does nothing, so this also holds when wblock made no drawing.
  delete copied;
}

}   // namespace

// The drawing is written in a process with a kernel, read and saved in one without, and read again with it. Only then do surfaces
// and their copies follow their curves again.
TEST(SolidsWithoutKernel, PassThroughUnharmed)
{
  constexpr const char* variable = "VX_TEST_SOLIDS";
  // The name contains the process number and would differ in another process. The path is
  // therefore handed on in the environment, and whoever enters the test with the variable set uses
  // that file instead of writing one.
  const std::string own =
    (std::filesystem::temp_directory_path() / ("solidsWithoutKernel." + std::to_string(getpid()))).string();
  if (!std::getenv(variable))
  {
    WorkingDrawing working;
    VxDbDatabase& drawing = working.drawing;
    postBox(drawing, 1);
    const VxDbObjectId wall = FollowedCurves::extrude(drawing, post(drawing, new VxDbLine({}, {3, 0, 0})), {0, 0, 5});
    // The second surface starts from an edge of the first, which itself starts from the line. A
    // change of the line must pass through both.
    VxDb3dProfile edge(FollowedCurves::pathOf(wall, VxDbSubentId(VxDb::kEdgeSubentType, 2)));
    VxDbSweepOptions options;
    VxDbObjectId roof;
    ASSERT_EQ(VxDbSurface::createExtrudedSurface(&edge, {0, 4, 0}, options, true, roof), 0);
    ASSERT_EQ(drawing.saveDrawing(vxFromUtf8(own.c_str())), 0);
    setenv(variable, own.c_str(), 1);
  }
  const std::string path = std::getenv(variable);
  RUN_IN_OWN_PROCESS(passThroughWithoutKernel(vxFromUtf8(path.c_str()), vxFromUtf8((path + ".saved").c_str())));
  VxDbDatabase back(false);
  EXPECT_EQ(back.readDrawing(vxFromUtf8((path + ".saved").c_str())), 0);
  // Lets the surfaces catch up with the line that was moved without a kernel. Before this they
  // have the sizes from the file.
  VxDbAssocManager::evaluateTopLevelNetwork(&back);
  std::vector<VxDbObjectId> surfaces, lines;   // each followed by its copy
  for (VxDbHandleTableIterator walk(&back); !walk.done(); walk.step())
    if (VxDbObjectPointer<VxDbSurface>(walk.id()))
      surfaces.push_back(walk.id());
    else if (VxDbObjectPointer<VxDbLine>(walk.id()))
      lines.push_back(walk.id());
  ASSERT_EQ(surfaces.size(), 4u);
  // The line is 7 long now. Surfaces at even places are 5 deep and have an area of 35, those at
  // odd places are 4 deep and have 28.
  for (const int i : {0, 1, 2, 3})
    EXPECT_NEAR(areaAt(surfaces[i]), i % 2 ? 7 * 4 : 7 * 5, 1e-9);
  // The erasing is a command of its own, finished before the line moves. The surface checked below
  // must then follow alone, to 9 * 4 = 36.
  FollowedCurves::command(back, [&] {
    for (const int i : {2, 3})
      VxDbObjectPointer<VxDbSurface>(surfaces[i], VxDb::kForWrite)->erase();
  });
  FollowedCurves::command(back, [&] {
    VxDbObjectPointer<VxDbLine>(lines[0], VxDb::kForWrite)->setEndPoint({9, 0, 0});
  });
  EXPECT_NEAR(areaAt(surfaces[1]), 9 * 4, 1e-9) << "the copy took the name of the edge along";
  // Otherwise a repeated run in this process would skip the writing and look for a file that is
  // removed below.
  unsetenv(variable);
  std::filesystem::remove(path);
  std::filesystem::remove(path + ".saved");
}
