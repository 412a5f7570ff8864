// Drawings on disk: what was saved comes back, nothing is read before somebody needs it, and neither damage nor an
// interrupted save costs more than the damaged object.

#include "brick.h"
#include "dbAdaptors.h"
#include "dbDataStore.h"
#include "dbDictionary.h"
#include "dbDxf.h"
#include "dbEvent.h"
#include "dbFile.h"
#include "dbMemoryFiler.h"
#include "dbOpen.h"
#include "dbProxy.h"
#include "dbResbuf.h"
#include "dbServices.h"
#include "dbSymbolTables.h"
#include "dbUndo.h"
#include "kinds.h"
#include "vxFile.h"
#include "vxText.h"

#include <gtest/gtest.h>

#include <chrono>
#include <climits>
#include <cstring>
#include <fstream>
#include <random>
#include <sstream>

#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
namespace fs = std::filesystem;

using Reader = Velt::ErrorStatus (VxDbDatabase::*)(const wchar_t*);
using Writer = Velt::ErrorStatus (VxDbDatabase::*)(const wchar_t*, VxDb::VxDbDwgVersion);

// Pairs the save and the read method of one file format as member pointers, so that a single test
// body can run on both formats and can also mix them, writing with one form and reading with the
// other.
struct Form
{
  const char* name;
  Writer save;
  Reader read;
};
// GoogleTest finds this function by its name and argument type when it prints a parameter. Without
// it, the raw bytes of the struct would appear.
void PrintTo(const Form& form, std::ostream* out)
{
  *out << form.name;
}
const Form binary{"binary", &VxDbDatabase::saveDrawing, &VxDbDatabase::readDrawing};
const Form text{"text", &VxDbDatabase::saveDxf, &VxDbDatabase::readDxf};

// Gives each test an empty folder and a path in it. The file at that path is created by the test
// itself, so reading before the first save finds nothing.
struct Files : testing::Test
{
  // The process id keeps test processes that run at the same time apart. It also gives the child
  // process of anotherProcessReadsTheSame its own folder, so that its destructor does not remove
  // the folder of its parent. This field must stay before path, which is built from it.
  fs::path folder = fs::temp_directory_path() / ("drawings-" + std::to_string(::getpid()));
  // The accent and the blank make each test that uses this path also a test of file names outside
  // plain ASCII. Commands for the shell must quote it.
  VxString path = vxFromUtf8((folder / "é part.vxd").c_str());

  Files()
  {
    Brick::enroll();
    fs::create_directories(folder);
  }
  ~Files() override { fs::remove_all(folder); }

  // Reads the whole file without any translation of line ends. A file that cannot be opened gives
  // an empty string, not an error.
  std::string bytes() const
  {
    std::ifstream file(vxPath(path), std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  // Overwrites the file in place instead of putting a new one under its name. The temporary stream
  // is closed at the end of the statement, so the bytes can be read as soon as this returns.
  void write(const std::string& bytes) const { std::ofstream(vxPath(path), std::ios::binary) << bytes; }
};

struct BothForms : Files, testing::WithParamInterface<Form>
{
  // 33 is the highest version that the tests expect to be accepted: everyReleaseIsWrittenAndRead
  // goes from 19 to 33, and 34 must give InvalidInput.
  Velt::ErrorStatus save(VxDbDatabase& database, int version = 33)
  {
    return (database.*GetParam().save)(path, version);
  }
  Velt::ErrorStatus read(VxDbDatabase& database) { return (database.*GetParam().read)(path); }
};
// The empty prefix and the name generator give test names such as
// BothForms.drawingComesBackWhole/text. anotherProcessReadsTheSame builds its filter from this
// pattern, so a prefix added here must be added there too.
INSTANTIATE_TEST_SUITE_P(, BothForms, testing::Values(binary, text), [](const auto& form) { return form.param.name; });

// Translates an id into another drawing by its handle, which is the part of an id that survives
// saving. The status of the search is dropped, so callers have to check what they get by opening
// it or by asking for its class.
VxDbObjectId sameHandle(VxDbDatabase& other, const VxDbObjectId& id)
{
  VxDbObjectId twin;
  other.getVxDbObjectId(twin, false, id.handle());
  return twin;
}

// Returns everything that an object saves, with ids as handles, so that equal objects of different drawings give equal
// contents.
std::vector<UInt8> contents(const VxDbObjectId& id)
{
  VxDbObjectOpenGuard object(id, VxDb::kForRead);
  VxDbPageFiler filer(id.database());
  EXPECT_EQ(object->dwgOut(&filer), Velt::Ok);
  return filer.buffer().bytes();
}

// Collects the contents in the order of the handle table and skips erased objects, which a saved
// drawing does not contain. Comparing two results therefore also compares the number of objects
// and their order.
std::vector<std::vector<UInt8>> contents(VxDbDatabase& database)
{
  std::vector<std::vector<UInt8>> all;
  for (VxDbHandleTableIterator walk(&database); !walk.done(); walk.step())
    if (!walk.id().isErased())
      all.push_back(contents(walk.id()));
  return all;
}

// Adds bricks that refer to each other, and that together use everything that an object can have.
VxDbObjectId buildWall(VxDbDatabase& database)
{
  // One third has no exact decimal form, so text must carry enough digits to give the same double
  // again. The name has blanks at both ends, a line break and a caret, which a format made of
  // lines, with the caret as its escape character, can easily spoil.
  const VxDbObjectId first = Brick::add(database, 1.0 / 3, L" first\n^ ");
  const VxDbObjectId second = Brick::add(database, 2, L"漢");
  // Erased below, so the wall has three handles but two living objects. Tests use this to see that
  // erased objects do not come back.
  const VxDbObjectId gone = Brick::add(database, 3);
  VxDbObjectPointer<Brick> brick(first, VxDb::kForWrite);
  brick->brick()->partner = second;
  brick->brick()->child = second;
  // Makes 100003 bytes, the size that later tests check. The different ending would reveal a body
  // that has the right length but lost its tail.
  brick->brick()->setBody(std::string(100000, 'b') + "end");
  brick->brick()->extra = "from the hooks";
  brick->setColor(VxCmColor(VxCmEntityColor(1, 2, 3), L"book", L"red"));
  brick->setVisibility(VxDb::kInvisible);
  brick->addPersistentReactor(second);
  // The chain holds a handle (1005), a point that takes one entry (1011) and a number (1071), and
  // the final 0 ends the argument list. The chain still belongs to this function after setXData,
  // which is why it is released here.
  resbuf* chain = vxutBuildList(1001, L"APP", 1000, L"x", 1005, second, 1011, VxGePoint3d(1, 2, 3), 1071, 7, 0);
  brick->setXData(chain);
  vxutRelRb(chain);
  VxDbObjectPointer<Brick> child(second, VxDb::kForWrite);
  // Makes the first brick the owner of the second one, so that drawingComesBackWhole can go from
  // partner to ownerId and must arrive at the first brick again.
  child->setOwnerId(first);
  VxDbObjectPointer<Brick>(gone, VxDb::kForWrite)->erase();
  database.setLuprec(6);
  // A brick serves as the current layer here. What matters is that a setting that holds an id must
  // point into the new drawing after reading.
  database.setClayer(second);
  database.setCecolor(VxCmColor::fromIndex(3));
  database.setUcsorg({1, 2, 3});
  return first;
}

TEST_P(BothForms, drawingComesBackWhole)
{
  VxDbDatabase original(false);
  const VxDbObjectId first = buildWall(original);
  ASSERT_EQ(save(original), Velt::Ok);
  VxDbDatabase read(false);
  // The local drawing named read hides the method of the fixture, so the method must be called
  // through this. The same holds in the other tests with such a variable.
  ASSERT_EQ(this->read(read), Velt::Ok);

  EXPECT_TRUE(contents(read) == contents(original));
  const VxDbObjectId twin = sameHandle(read, first);
  ImpBrick* brick = Brick::at(twin);
  ASSERT_TRUE(brick);
  EXPECT_TRUE(brick->body() == Brick::at(first)->body());
  EXPECT_EQ(brick->extra, "from the hooks");
  // Equal handles are not enough: an id that still pointed into the original drawing would have
  // the same handle, and contents, which writes handles, could not tell the difference.
  EXPECT_EQ(brick->partner.database(), &read);
  EXPECT_EQ(brick->partner.ownerId(), twin);
  EXPECT_EQ(read.luprec(), 6);
  EXPECT_EQ(read.clayer(), brick->partner);
  EXPECT_EQ(read.cecolor(), original.cecolor());
  EXPECT_EQ(read.ucsorg(), original.ucsorg());
  EXPECT_EQ(read.handleTable().count(), 2);   // the erased object is gone
  // A drawing that already has contents refuses to read. The same status is expected for text,
  // where path holds DXF, so the refusal must not depend on what is in the file.
  EXPECT_EQ(read.readDrawing(path), Velt::AlreadyInDatabase);
}

// The sizes show the order of reading. Brick a has size 1 and b has size 2. Reading a opens b,
// which opens a again and finds its own size 1, so b becomes 2 + 1 = 3. Then a goes on and becomes
// 1 + 3 = 4.
TEST_P(BothForms, recordsThatNeedEachOther)
{
  VxDbDatabase original(false);
  const VxDbObjectId a = Brick::add(original, 1);
  const VxDbObjectId b = Brick::add(original, 2);
  for (const auto& [one, other] : {std::pair(a, b), std::pair(b, a)})
  {
    VxDbObjectPointer<Brick> brick(one, VxDb::kForWrite);
    brick->brick()->partner = other;
    brick->brick()->behaviour = ImpBrick::opensPartner;
  }
  ASSERT_EQ(save(original), Velt::Ok);
  VxDbDatabase read(false);
  // The counter is shared by all drawings, so it is cleared right before reading. A result of 2
  // then means that neither record was read twice, although each was asked for by the other.
  Brick::read = 0;
  ASSERT_EQ(this->read(read), Velt::Ok);
  EXPECT_EQ(Brick::read, 2);
  // While the first brick was read, it opened the second one, which in turn opened the half-read first one with only
  // its own fields.
  EXPECT_EQ(Brick::at(sameHandle(read, b))->size, 3);
  EXPECT_EQ(Brick::at(sameHandle(read, a))->size, 4);
}

// Each brick opens the next one while it is read. If every need were a nested call, reading the
// first brick would go 20000 records deep, so pending records have to be handled without such
// nesting.
TEST_P(BothForms, longChainOfNeedsDoesNotExhaustTheStack)
{
  VxDbDatabase original(false);
  VxDbObjectId last;
  for (int i = 0; i < 20000; ++i)
  {
    const VxDbObjectId id = Brick::add(original, 1);
    if (!last.isNull())
    {
      // The link is set on the previous brick once its successor exists. The last brick gets no
      // partner and no behaviour, which ends the chain.
      Brick::at(last)->partner = id;
      Brick::at(last)->behaviour = ImpBrick::opensPartner;
    }
    last = id;
  }
  ASSERT_EQ(save(original), Velt::Ok);
  VxDbDatabase read(false);
  ASSERT_EQ(this->read(read), Velt::Ok);
  EXPECT_TRUE(Brick::at(sameHandle(read, last)));
}

// While the second brick is written, it renames the first one and adds a child named "late", as
// the expectations at the end show. The first brick was added earlier, so a single pass in that
// order would have saved its old name and missed the new child.
TEST_P(BothForms, whatWritersChangeAndAddIsSavedToo)
{
  VxDbDatabase original(false);
  const VxDbObjectId first = Brick::add(original, 1, L"written before");
  const VxDbObjectId second = Brick::add(original, 2);
  {
    VxDbObjectPointer<Brick> brick(second, VxDb::kForWrite);
    brick->brick()->partner = first;
    brick->brick()->behaviour = ImpBrick::changesOthers;
  }
  ASSERT_EQ(save(original), Velt::Ok);
  VxDbDatabase read(false);
  ASSERT_EQ(this->read(read), Velt::Ok);
  EXPECT_EQ(Brick::at(sameHandle(read, first))->name, L"renamed");
  EXPECT_EQ(Brick::at(Brick::at(sameHandle(read, second))->child)->name, L"late");
}

TEST_P(BothForms, lockedLayersDoNotHinderTheHooks)
{
  // Without the argument false, a drawing starts with its default contents, among them the layer
  // that is locked here. With false it starts empty.
  VxDbDatabase original;
  const VxDbObjectId id = Brick::add(original, 1);
  VxDbObjectPointer<Brick>(id, VxDb::kForWrite)->setLayer(original.clayer());
  Brick::at(id)->extra = "kept";
  // Locked last, because the brick has to be put on the layer and changed before that. From here
  // on, saving must still be able to open the brick for its hooks.
  VxDbObjectPointer<VxDbLayerTableRecord>(original.clayer(), VxDb::kForWrite)->setIsLocked(true);
  for (const int version : {33, 29})
    ASSERT_EQ(save(original, version), Velt::Ok) << version;
  // Saving for version 29 has just converted the drawing. Saving once more checks that it is still
  // usable afterwards, and the file that is read below is of version 33 again.
  ASSERT_EQ(save(original), Velt::Ok);
  VxDbDatabase read(false);
  ASSERT_EQ(this->read(read), Velt::Ok);
  EXPECT_EQ(Brick::at(sameHandle(read, id))->extra, "kept");
}

TEST_P(BothForms, recordOfANewerReleaseIsKept)
{
  VxDbDatabase original(false);
  const VxDbObjectId id = buildWall(original);
  VxDbObjectPointer<Brick>(id, VxDb::kForWrite)->brick()->behaviour = ImpBrick::refusesRecord;
  const auto before = contents(id);
  ASSERT_EQ(save(original), Velt::Ok);

  // Each round reads the file in the form under test, saves the proxy in the next form and reads
  // that back. The last save of the round returns to the form under test, because the next round
  // starts by reading path in that form.
  for (const Form& next : {text, binary, text})   // the object passes through both forms as a proxy
  {
    VxDbDatabase kept(false);
    ASSERT_EQ(this->read(kept), Velt::Ok);
    const VxDbObjectId proxy = sameHandle(kept, id);
    // The guard keeps the proxy open for reading while the drawing is saved below, so saving has
    // to work with objects that somebody has open.
    VxDbObjectOpenGuard object(proxy, VxDb::kForRead);
    ASSERT_TRUE(VxDbProxyEntity::cast(object.object())) << next.name;
    EXPECT_STREQ(VxDbProxyEntity::cast(object.object())->originalClassName(), L"Brick");
    EXPECT_TRUE(object->hasXData(L"APP"));
    ASSERT_EQ((kept.*next.save)(path, 33), Velt::Ok);
    VxDbDatabase again(false);
    ASSERT_EQ((again.*next.read)(path), Velt::Ok);
    EXPECT_EQ(contents(sameHandle(again, id)).empty(), false);
    ASSERT_EQ(save(again), Velt::Ok);
  }
}

// An object that cannot be read is kept as a proxy, so it cannot be converted for earlier releases either. Its body
// stays in the data store, even when saved for a release that has no data store.
TEST_P(BothForms, proxyKeepsItsBodyInEarlierReleases)
{
  VxDbDatabase original(false);
  const VxDbObjectId id = buildWall(original);
  VxDbObjectPointer<Brick>(id, VxDb::kForWrite)->brick()->behaviour = ImpBrick::refusesRecord;
  ASSERT_EQ(save(original), Velt::Ok);
  VxDbDatabase kept(false), again(false);
  ASSERT_EQ(this->read(kept), Velt::Ok);
  // The first reading has turned the brick into a proxy, and this save is the one under test: it
  // asks for an earlier release from a drawing that holds the proxy.
  ASSERT_EQ(save(kept, 29), Velt::Ok);
  ASSERT_EQ(this->read(again), Velt::Ok);
  const VxDbObjectPointer<VxDbProxyEntity> proxy(sameHandle(again, id));
  ASSERT_TRUE(proxy);
  std::vector<VxDsPtr<IVxDsRecord>> records;
  // The class refused the record, so there is no brick to ask for its body, and the data store is
  // asked directly. Exactly one record means that the body was neither lost nor stored twice.
  proxy->imp()->getVxDsRecords(L"BRICK_BODY", records);
  EXPECT_EQ(records.size(), 1u);
}

// The handle of an erased object must not be given to a new one, even if it was the last handle of the drawing, because
// something may still refer to it.
TEST_P(BothForms, handlesAreNeverGivenTwice)
{
  VxDbDatabase original(false), read(false);
  Brick::add(original, 1);
  const VxDbObjectId last = Brick::add(original, 2);
  VxDbObjectPointer<Brick>(last, VxDb::kForWrite)->erase();
  ASSERT_EQ(save(original), Velt::Ok);
  ASSERT_EQ(this->read(read), Velt::Ok);
  // The erased brick is not in the file, so the highest handle among the saved objects is that of
  // the first brick. Counting on from there would hand out the erased handle again. The file
  // therefore has to tell how far the numbering had come.
  EXPECT_GT(Brick::add(read, 3).handle(), last.handle());
}

TEST_F(Files, recordsAreReadWhenSomebodyNeedsThem)
{
  VxDbDatabase original(false);
  const VxDbObjectId id = buildWall(original);
  ASSERT_EQ(original.saveDrawing(path), Velt::Ok);
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(path), Velt::Ok);

  // The body has not been loaded. It still lies in the file that is replaced here.
  VxDbObjectPointer<Brick>(sameHandle(read, id), VxDb::kForWrite)->brick()->name = L"renamed";
  // Saves over the file that the drawing was read from. The body that was not loaded must be
  // carried from the old file into the new one, although both have the same path.
  ASSERT_EQ(read.saveDrawing(path), Velt::Ok);
  EXPECT_EQ(Brick::at(sameHandle(read, id))->body().size(), 100003u);
  VxDbDatabase again(false);
  ASSERT_EQ(again.readDrawing(path), Velt::Ok);
  EXPECT_EQ(Brick::at(sameHandle(again, id))->name, L"renamed");
  EXPECT_EQ(Brick::at(sameHandle(again, id))->body().size(), 100003u);
}

TEST_F(Files, openDrawingOutlastsItsFile)
{
  VxDbDatabase original(false), read(false), again(false);
  const VxDbObjectId id = buildWall(original);
  ASSERT_EQ(original.saveDrawing(path), Velt::Ok);
  ASSERT_EQ(read.readDrawing(path), Velt::Ok);
  // This truncates the very file that the drawing was read from, so a handle kept open on it would
  // not preserve the old bytes. Everything still unread must be available from somewhere else.
  write("another program writes into the same file");
  ASSERT_EQ(read.saveDrawing(path), Velt::Ok);
  ASSERT_EQ(again.readDrawing(path), Velt::Ok);
  EXPECT_TRUE(contents(again) == contents(original));
  EXPECT_TRUE(Brick::at(sameHandle(again, id))->body() == Brick::at(id)->body());
}

// The object that is read is replaced during reading by another one. The successor must get the
// handle, the extended data that follows the fields in the record, and a finished state, neither
// reading nor open.
TEST_F(Files, successorFoundWhileReadingTakesThePlace)
{
  VxDbDatabase original(false);
  const VxDbObjectId id = buildWall(original);
  VxDbObjectPointer<Brick>(id, VxDb::kForWrite)->brick()->behaviour = ImpBrick::findsSuccessor;
  ASSERT_EQ(original.saveDrawing(path), Velt::Ok);
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(path), Velt::Ok);
  const VxDbObjectId twin = sameHandle(read, id);
  EXPECT_EQ(Brick::at(twin)->name, L"successor");
  EXPECT_FALSE(Brick::at(twin)->isReading());
  EXPECT_TRUE(VxDbObjectPointer<Brick>(twin)->hasXData(L"APP"));
  EXPECT_FALSE(twin.stub()->isOpen());
}

TEST_P(BothForms, earlierReleaseLeavesTheOpenDrawingAlone)
{
  // Writes one letter for each notification, so that a single comparison checks which of them came
  // and in which order. The expected "boe" has no "s": databaseSaving must not be sent for this
  // save.
  struct Listener : VxDbDecompositionReactor, VxRxEventReactor
  {
    std::string heard;
    void decompositionBegins(VxDbDatabase*) override { heard += 'b'; }
    void objectsDecomposed(VxDbDatabase*) override { heard += 'o'; }
    void decompositionOver(VxDbDatabase*) override { heard += 'e'; }
    void databaseSaving(VxDbDatabase*) override { heard += 's'; }
  } listener;
  vxdbGetDecompositionManager()->addReactor(&listener);
  VxDbEventImp::vxDbEventObj()->addReactor(&listener);

  VxDbDatabase original(false);
  const VxDbObjectId id = buildWall(original);
  const VxDbObjectId small = Brick::add(original, 5, L"small");
  // This brick has size 5 here and -1 in the file for the earlier release. The original must still
  // have 5 afterwards, which the comparison of the contents covers.
  VxDbObjectPointer<Brick>(small, VxDb::kForWrite)->brick()->behaviour = ImpBrick::becomesSmaller;
  const auto before = contents(original);
  const int count = original.handleTable().count();
  EXPECT_EQ(save(original, 24), Velt::Ok);
  EXPECT_EQ(listener.heard, "boe");
  EXPECT_TRUE(contents(original) == before);
  // The contents skip erased objects, but the count of the handle table includes them. It would
  // reveal helper objects that the conversion added and then merely erased.
  EXPECT_EQ(original.handleTable().count(), count);
  EXPECT_EQ(original.lastSavedAsVersion(), 24);
  // 18 and 34 lie just outside the accepted range of 19 to 33. After these refusals path still
  // holds the file of version 24, which is read next.
  EXPECT_EQ(save(original, 18), Velt::InvalidInput);
  EXPECT_EQ(save(original, 34), Velt::InvalidInput);

  VxDbDatabase read(false);
  ASSERT_EQ(this->read(read), Velt::Ok);
  EXPECT_EQ(read.originalFileVersion(), 24);
  EXPECT_EQ(Brick::at(sameHandle(read, small))->size, -1);
  EXPECT_EQ(Brick::at(sameHandle(read, id))->name, L" first\n^  for 24");
  EXPECT_EQ(Brick::at(sameHandle(read, id))->child, sameHandle(read, Brick::at(id)->child));
  if (GetParam().save == binary.save)
  {
    EXPECT_EQ(Brick::at(sameHandle(read, id))->body().size(), 100003u);
  }
  vxdbGetDecompositionManager()->removeReactor(&listener);
  VxDbEventImp::vxDbEventObj()->removeReactor(&listener);
}

// Modules collect and complete data while a drawing is read, and rely on the order of the steps.
TEST_P(BothForms, readingTakesItsStepsInOrder)
{
  // A local struct cannot use automatic variables of the function around it, so this one is
  // static. It therefore outlives the test and must be cleared, because the test runs once for
  // each form.
  static std::string heard;
  heard.clear();
  struct Naming : IVxDbCore2dAssocPersSubentManagerHost
  {
    Naming() { VxDbCore2dAssocPersSubentManagerServices::setHost(this); }
    ~Naming() override { VxDbCore2dAssocPersSubentManagerServices::setHost(nullptr); }
    // The address serves only as a recognizable value. The test compares it and never uses it as a
    // collector, so no real one is needed.
    static auto* collector() { return reinterpret_cast<VxDbAssocFileReadPersIdsCollector*>(&heard); }

    VxDbAssocFileReadPersIdsCollector* createFileReadPersIdsCollector() override
    {
      heard += "create ";
      return collector();
    }
    void notifyAboutObjectWithUsedIdsDuringFileOpen(VxDbDatabase* db, const VxDbObject* object) override
    {
      EXPECT_EQ(db->imp()->getAssocFileReadPersIdsCollector(), collector());
      EXPECT_TRUE(db->isReading());
      // Extended data stands behind the fields of an object, so its presence shows that the object
      // is complete when this notification comes.
      EXPECT_TRUE(object->hasXData(L"APP"));
      heard += "ids ";
    }
    void fileReadCompleted(VxDbDatabase*, bool purge) override { heard += purge ? "purge " : "keep "; }
    void deleteFileReadPersIdsCollector(VxDbAssocFileReadPersIdsCollector*& collector) override
    {
      heard += "delete";
      // The collector is passed by reference, so that the drawing's own pointer is cleared and
      // does not go on naming something deleted.
      collector = nullptr;
    }

    // The functions from here on give neutral answers and add nothing to the recorded text, so
    // calls to them do not change the expected sequence.
    bool hasManager(const VxDbDatabase*) override { return false; }
    VxDbCore2dAssocStateHandle* disableDeepCloning() override { return nullptr; }
    void detachDatabaseReactor() override {}
    Velt::ErrorStatus recomposeAfterFileRead(VxDbDatabase*) override { return Velt::Ok; }
    void initializePersSubentIdPE() override {}
    Velt::ErrorStatus insureBodyHasMandatoryPersSubentNamingData(VxDbDatabase*, VxDbEntity*, bool) override
    {
      return Velt::Ok;
    }
    void collectMirroredStepIdsFromEntity(const VxDbObjectId&) override {}
    void notifyAboutReadPersSubentId(VxDbDatabase*, VxDbDwgFiler*, VxDbDxfFiler*, VxDbAssocPersSubentId*&) override {}
    VxRxClass* externalPersSubentIdHolderClass() override { return nullptr; }
  };
  struct Events : VxRxEventReactor
  {
    Events() { VxDbEventImp::vxDbEventObj()->addReactor(this); }
    ~Events() override { VxDbEventImp::vxDbEventObj()->removeReactor(this); }
    // Either event adds the same word, which lets one expected text serve both forms. It also
    // means that a reading that sent both events would fail.
    void drawingOpened(VxDbDatabase* db) override { note(db); }
    void dxfReadComplete(VxDbDatabase* db) override { note(db); }
    void note(VxDbDatabase* db)
    {
      // During the event, the drawing just read must be the working database. The end of the test
      // checks that the previous one is back in place.
      EXPECT_EQ((*VxDbHostApplicationServices::getRefPtr())->workingDatabase(), db);
      heard += "event ";
    }
  };

  VxDbDatabase original;
  buildWall(original);
  ASSERT_EQ(save(original), Velt::Ok);
  VxDbDatabase* const working = (*VxDbHostApplicationServices::getRefPtr())->workingDatabase();
  // The host and the reactor are installed after saving, so that only the reading is recorded.
  // They are declared before the drawing that is read and so are destroyed after it.
  Naming naming;
  Events events;
  VxDbDatabase read(false);
  ASSERT_EQ(this->read(read), Velt::Ok);
  EXPECT_EQ(heard, "create ids purge event delete");
  EXPECT_EQ((*VxDbHostApplicationServices::getRefPtr())->workingDatabase(), working);
  EXPECT_FALSE(read.isReading());
}

// Returns a hash for each object, to compare a drawing that is read by two processes.
std::string dump(VxDbDatabase& database)
{
  std::string all;
  for (const auto& object : contents(database))
    all +=
      std::to_string(std::hash<std::string_view>()({reinterpret_cast<const char*>(object.data()), object.size()})) +
      "\n";
  return all;
}

// The test plays two parts. Normally it saves a drawing and starts its own executable again with
// DRAWING_TO_READ set. In that second process it takes the first branch, reads the drawing and
// leaves the hashes beside it. This finds data that is right only within the process that wrote
// it, such as a saved address.
TEST_P(BothForms, anotherProcessReadsTheSame)
{
  const char* const given = std::getenv("DRAWING_TO_READ");
  if (given)
  {
    path = vxFromUtf8(given);
    VxDbDatabase read(false);
    // A failure here makes the child process end with a status other than 0, which the parent sees
    // as the result of std::system.
    ASSERT_EQ(this->read(read), Velt::Ok);
    std::ofstream(std::string(given) + ".dump") << dump(read);
    return;
  }
  VxDbDatabase original;
  buildWall(original);
  VxDbObjectPointer<VxDbBlockTableRecord> space(original.modelSpaceId(), VxDb::kForWrite);
  for (const EntityKind& kind : entityKinds())
  {
    // Ownership leaves the smart pointer here, because the entity becomes part of the drawing with
    // the append. It is still open after that and has to be closed separately.
    VxDbEntity* entity = kind.make().release();
    ASSERT_EQ(space->appendVxDbEntity(entity), Velt::Ok) << kind.name;
    entity->close();
  }
  space.close();
  ASSERT_EQ(save(original), Velt::Ok);
  const std::string file = vxToUtf8(path);
  const std::string self = fs::read_symlink("/proc/self/exe");
  // The quotes are needed for the blank in the file name. The sharding variables are set to a
  // single shard, because values inherited from a sharded run could make the child skip its only
  // test. It would then succeed without writing any hashes.
  const std::string command = "DRAWING_TO_READ='" + file + "' GTEST_TOTAL_SHARDS=1 GTEST_SHARD_INDEX=0 '" + self +
                              "' --gtest_filter='BothForms.anotherProcessReadsTheSame/" + GetParam().name + "' >&2";
  ASSERT_EQ(std::system(command.c_str()), 0);
  std::ifstream dumped(file + ".dump");
  const std::string read{std::istreambuf_iterator<char>(dumped), {}};
  EXPECT_EQ(read, dump(original));
  // Two empty texts would be equal as well, so this makes sure that a real number of objects was
  // compared.
  EXPECT_GT(std::count(read.begin(), read.end(), '\n'), 30);
}

TEST_P(BothForms, everyReleaseIsWrittenAndRead)
{
  VxDbDatabase original;
  buildWall(original);
  VxDbObjectPointer<VxDbBlockTableRecord> space(original.modelSpaceId(), VxDb::kForWrite);
  for (const EntityKind& kind : entityKinds())
  {
    VxDbEntity* entity = kind.make().release();
    space->appendVxDbEntity(entity);
    entity->close();
  }
  space.close();
  for (int version = 19; version <= 33; ++version)
  {
    // The same drawing is saved for fifteen versions in a row, so changes that one conversion left
    // behind would show up in the files of the following ones.
    ASSERT_EQ(save(original, version), Velt::Ok) << version;
    VxDbDatabase read(false);
    ASSERT_EQ(this->read(read), Velt::Ok) << version;
    EXPECT_EQ(read.originalFileVersion(), version);
    EXPECT_EQ(read.lastSavedAsVersion(), version);
    // The walk includes erased objects. For them, the drawing that was read must know no class,
    // and the others must come back with the class they had, even from the oldest release.
    for (VxDbHandleTableIterator walk(&original); !walk.done(); walk.step())
    {
      const VxRxClass* expected = walk.id().isErased() ? nullptr : walk.id().objectClass();
      EXPECT_EQ(sameHandle(read, walk.id()).objectClass(), expected) << version;
    }
  }
}

TEST_F(Files, shallowCloneReadsFieldsAndThenExtendedData)
{
  VxDbDatabase database(false);
  VxDbObjectPointer<Brick> brick(buildWall(database));
  VxDbDwgShallowCloneFiler filer(&database);
  Brick copy;
  ASSERT_EQ(brick->dwgOutFields(&filer), Velt::Ok);
  ASSERT_EQ(VxDuDData::staticDwgOut(&filer, brick.object()), Velt::Ok);
  // Writing leaves the filer at its end, so it goes back to the start. dwgIn then has to read in
  // the order in which the two calls above wrote: first the fields, then the extended data.
  filer.seek(0, 0);
  ASSERT_EQ(copy.dwgIn(&filer), Velt::Ok);
  // Ending exactly at the last byte shows that reading consumed what was written, with nothing
  // left over.
  EXPECT_EQ(filer.tell(), Int64(filer.byteCount()));
  EXPECT_TRUE(copy.hasXData(L"APP"));
  EXPECT_EQ(copy.brick()->name, brick->brick()->name);
}

// --- damage

TEST_F(Files, damagedRecordLosesOneObject)
{
  VxDbDatabase original(false);
  const VxDbObjectId first = Brick::add(original, 1, L"needle");
  const VxDbObjectId second = Brick::add(original, 2);
  VxDbObjectPointer<Brick>(second, VxDb::kForWrite)->brick()->setBody("haystack");
  ASSERT_EQ(original.saveDrawing(path), Velt::Ok);
  std::string file = bytes();
  // Names are stored with two bytes for each character, and the length 7 is given because the
  // string would otherwise end at its first zero. Flipping the lowest bit turns "needle" into
  // "oeedle", which is still a valid name, so the damage shows only if the bytes themselves are
  // checked.
  file[file.find(std::string("n\0e\0e\0d", 7))] ^= 1;
  // This damages a body instead of a record. The second brick must still open with its size, and
  // just its body becomes empty.
  file[file.find("haystack")] ^= 1;
  write(file);

  for (int round = 0; round < 2; ++round)   // saving the drawing again must not hide the damage
  {
    VxDbDatabase read(false);
    ASSERT_EQ(read.readDrawing(path), Velt::Ok);
    VxDbObject* object = nullptr;
    EXPECT_EQ(vxdbOpenObject(object, sameHandle(read, first), VxDb::kForRead), Velt::BadRecord);
    ASSERT_TRUE(Brick::at(sameHandle(read, second)));
    EXPECT_EQ(Brick::at(sameHandle(read, second))->body(), "");
    EXPECT_EQ(Brick::at(sameHandle(read, second))->size, 2);
    ASSERT_EQ(read.saveDrawing(path), Velt::Ok);
    // The refused save must also leave path untouched, because the next reading expects the binary
    // drawing that was saved one line above.
    EXPECT_EQ(read.saveDxf(path), Velt::BadRecord);   // the object would be missing there
  }

  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(path), Velt::Ok);
  // The first audit only reports, and the second one also repairs. Repairing means erasing the
  // unreadable brick, after which nothing stands in the way of saveDxf.
  VxDbAuditInfo looking(false), mending(true);
  EXPECT_EQ(read.audit(&looking), Velt::ErrorsLeft);
  EXPECT_EQ(looking.numErrors(), 1);
  EXPECT_EQ(read.audit(&mending), Velt::AllErrorsFixed);
  EXPECT_TRUE(sameHandle(read, first).isErased());
  EXPECT_EQ(read.saveDxf(path), Velt::Ok);
  // Erasing by the audit is an ordinary change that can be undone, even after the drawing was
  // saved in between.
  EXPECT_EQ(vxdbUndo(&read), Velt::Ok);
  EXPECT_FALSE(sameHandle(read, first).isErased());
}

TEST_F(Files, damagedListsLoseOnlyTheirEntries)
{
  VxDbDatabase original(false);
  const VxDbObjectId first = Brick::add(original, 1), second = Brick::add(original, 2);
  VxDbObjectPointer<Brick>(first, VxDb::kForWrite)->brick()->setBody("needle");
  VxDbObjectPointer<Brick>(second, VxDb::kForWrite)->brick()->setBody("haystack");
  ASSERT_EQ(original.saveDrawing(path), Velt::Ok);
  const std::string whole = bytes();
  // Starts behind the second body, so both bodies stay intact and the lists are hit. The step of
  // 13 is odd, so the bit number at % 8 moves by 5 each time and takes all eight values in eight
  // rounds. At offset 1005, for example, bit 5 is flipped.
  for (size_t at = whole.find("haystack") + 8; at < whole.size(); at += 13)   // one bit is flipped in each round
  {
    std::string file = whole;
    file[at] ^= char(1 << at % 8);
    write(file);
    VxDbDatabase read(false);
    ASSERT_EQ(read.readDrawing(path), Velt::Ok) << at;
    // A single flipped bit must cost nothing here: no failure is reported, and both bodies are
    // still found.
    EXPECT_FALSE(vxdbiDSLoadFailed(&read));
    EXPECT_EQ(Brick::at(sameHandle(read, first))->body(), "needle");
    EXPECT_EQ(Brick::at(sameHandle(read, second))->body(), "haystack");
  }

  std::string file = whole;
  const UInt64 handle = first.handle();
  const std::string row = std::string(reinterpret_cast<const char*>(&handle), sizeof handle) + std::string(5, '\0');
  // Changes two bits of one byte, which is more than the single bits above, and this time the
  // entry is lost. The last occurrence is taken because the handle also appears earlier in the
  // file. Offset 6 lies within the eight bytes of the handle itself.
  file[file.rfind(row) + 6] ^= 3;
  write(file);
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(path), Velt::Ok);
  EXPECT_TRUE(vxdbiDSLoadFailed(&read));
  EXPECT_EQ(Brick::at(sameHandle(read, first))->body(), "");
  EXPECT_EQ(Brick::at(sameHandle(read, second))->body(), "haystack");

  // Saving here would replace the file that still contains the body that the drawing cannot find.
  // Another path is allowed, and after the audit has settled the error, this one is too.
  EXPECT_EQ(read.saveDrawing(path), Velt::BadRecord) << "the file still has the other body";
  EXPECT_EQ(bytes(), file);
  EXPECT_EQ(read.saveDrawing(vxFromUtf8((folder / "copy.vxd").c_str())), Velt::Ok);
  VxDbAuditInfo mending(true);
  EXPECT_EQ(read.audit(&mending), Velt::AllErrorsFixed);
  EXPECT_EQ(read.saveDrawing(path), Velt::Ok);
}

// Adds a dictionary with one record under the given key and returns the id of the dictionary. Both
// objects are still open after setAt, so they are closed here, the record before its owner.
VxDbObjectId addBook(VxDbDatabase& database, const wchar_t* page)
{
  VxDbObjectId id, pageId;
  auto* const dictionary = new VxDbDictionary;
  auto* const record = new VxDbXrecord;
  VxDbObjectPointer<VxDbDictionary>(database.namedObjectsDictionaryId(), VxDb::kForWrite)
    ->setAt(L"BOOK", dictionary, id);
  EXPECT_EQ(dictionary->setAt(page, record, pageId), Velt::Ok);
  record->close();
  dictionary->close();
  return id;
}

// Erasing an unreadable owner would also erase the objects that it owns.
TEST_F(Files, unreadableOwnersAreNotErased)
{
  VxDbDatabase original, read(false);
  const VxDbObjectId book = addBook(original, L"needle");
  ASSERT_EQ(original.saveDrawing(path), Velt::Ok);
  std::string file = bytes();
  // The damaged key belongs to the record of the dictionary, so the dictionary becomes unreadable
  // while the record it owns stays whole.
  file[file.find(std::string("n\0e\0e\0d", 7))] ^= 1;
  write(file);
  ASSERT_EQ(read.readDrawing(path), Velt::Ok);
  VxDbAuditInfo info(true);
  EXPECT_EQ(read.audit(&info), Velt::ErrorsLeft);
  EXPECT_FALSE(sameHandle(read, book).isErased());
}

TEST_F(Files, dictionariesEraseOnlyWhatIsTheirs)
{
  VxDbDatabase original;
  const VxDbObjectId book = addBook(original, L"page"), brick = Brick::add(original, 1);
  ASSERT_EQ(original.saveDxf(path), Velt::Ok);
  std::string file = bytes();
  // Group 360 holds the handle of an object that the dictionary owns. The text up to the next line
  // end is replaced by the handle of the brick, in hexadecimal as DXF writes it. The dictionary
  // then claims an object that belongs to somebody else.
  const size_t page = file.find("\npage\n360\n") + std::strlen("\npage\n360\n");
  std::ostringstream other;
  other << std::hex << UInt64(brick.handle());
  file.replace(page, file.find('\n', page) - page, other.str());
  write(file);
  // An entry can lose its object by removal or by replacement, and in neither case may the brick
  // be erased.
  for (const bool isReplaced : {false, true})
  {
    VxDbDatabase read(false);
    ASSERT_EQ(read.readDxf(path), Velt::Ok);
    const VxDbObjectPointer<VxDbDictionary> dictionary(sameHandle(read, book), VxDb::kForWrite);
    VxDbObjectId id;
    ASSERT_EQ(dictionary->getAt(L"page", id), Velt::Ok);
    ASSERT_EQ(id, sameHandle(read, brick));
    auto* record = new VxDbXrecord;
    EXPECT_EQ(isReplaced ? dictionary->setAt(L"page", record, id) : dictionary->remove(L"page"), Velt::Ok);
    vxdbCloseOrDelete(record);
    EXPECT_FALSE(sameHandle(read, brick).isErased());
  }
}

TEST_F(Files, recordsOfTextKeepTheirRelease)
{
  const auto rename = [this](const char* from, const char* to) {
    std::string file = bytes();
    // The search goes on behind the inserted text, so a replacement is not examined again.
    for (size_t at = 0; (at = file.find(from, at)) != std::string::npos; at += std::strlen(to))
      file.replace(at, std::strlen(from), to);
    write(file);
  };
  VxDbDatabase original(false);
  const VxDbObjectId first = buildWall(original);
  // The first number is the release that the records are written for, the second the one that the
  // unknown class is saved for. With 24 and 33, records laid out for 24 end up in a file of
  // version 33. They must still be understood as records of 24, and give the same objects as
  // reading the first file directly.
  for (const auto& [written, saved] : {std::pair(24, 33), {33, 24}, {29, 33}, {33, 29}})
  {
    SCOPED_TRACE(written);
    VxDbDatabase expected(false), read(false);
    ASSERT_EQ(original.saveDxf(path, written), Velt::Ok);
    ASSERT_EQ(expected.readDxf(path), Velt::Ok);
    rename("\nBrick\n", "\nBlock\n");   // an unknown class
    // The path of the file goes from text to text, then to binary and back to text. It has to end
    // as text, because the class name is then restored by replacing lines.
    for (const auto& [from, to] : {std::pair(text, text), {text, binary}, {binary, text}})
    {
      VxDbDatabase unknown(false);
      ASSERT_EQ((unknown.*from.read)(path), Velt::Ok);
      EXPECT_TRUE(VxDbObjectPointer<VxDbProxyEntity>(sameHandle(unknown, first)));
      ASSERT_EQ((unknown.*to.save)(path, saved), Velt::Ok);
    }
    rename("\nBlock\n", "\nBrick\n");
    ASSERT_EQ(read.readDxf(path), Velt::Ok);
    EXPECT_TRUE(contents(read) == contents(expected));
    EXPECT_TRUE(Brick::at(sameHandle(read, first))->body() == Brick::at(sameHandle(expected, first))->body());
  }
}

TEST_P(BothForms, protectedFilesStay)
{
  VxDbDatabase drawing(false);
  Brick::add(drawing, 1);
  write("somebody's");
  fs::permissions(vxPath(path), fs::perms::owner_read | fs::perms::group_read);
  // The folder itself is writable, so replacing the file under its name would succeed. Saving must
  // respect the missing write permission of the file all the same.
  EXPECT_EQ(save(drawing), Velt::CannotOpenFile);
  EXPECT_EQ(bytes(), "somebody's");
}

TEST_P(BothForms, savingKeepsOwnerAndPermissions)
{
  VxDbDatabase drawing(false);
  const auto rights = [this] {
    struct stat facts = {};
    ::stat(vxPath(path).c_str(), &facts);
    return std::make_tuple(facts.st_uid, facts.st_gid, facts.st_mode & 0777);
  };
  // With this mask, a new file gets 0666 without the bits of 027, which is 0640. The mask belongs
  // to the whole process, so it is put back directly after the save.
  const mode_t mask = ::umask(027);
  EXPECT_EQ(save(drawing), Velt::Ok);
  ::umask(mask);
  EXPECT_EQ(rights(), std::make_tuple(::geteuid(), ::getegid(), 0640u));
  constexpr uid_t somebody = 12345;
  constexpr gid_t theirGroup = 23456;
  const bool isGiven = ::chown(vxPath(path).c_str(), somebody, theirGroup) == 0;   // only administrators can
  // 0604 grants others more than the group, which a usual mask does not produce. The new file can
  // therefore have it only if saving takes it over from the old one.
  ASSERT_EQ(::chmod(vxPath(path).c_str(), 0604), 0);
  EXPECT_EQ(save(drawing), Velt::Ok);
  EXPECT_EQ(rights(), std::make_tuple(isGiven ? somebody : ::geteuid(), isGiven ? theirGroup : ::getegid(), 0604u));
}

TEST_P(BothForms, namesAsLongAsCanBeAndLinks)
{
  VxDbDatabase drawing;
  Brick::add(drawing, 1);
  // "first" leads to "second", which leads to "made", once by a relative and once by an absolute
  // target. "round" leads to itself and can never be resolved.
  fs::create_symlink("second", folder / "first");
  fs::create_symlink(folder / "made", folder / "second");
  fs::create_symlink("round", folder / "round");
  // A name of NAME_MAX bytes leaves no room for a suffix, so a temporary file cannot be named by
  // adding something to the name of the drawing.
  const std::string longest(NAME_MAX, 'x');
  for (const auto& [name, file] : {std::pair(longest, longest), {"first", "made"}, {"second", "made"}})
  {
    path = vxFromUtf8((folder / name).c_str());
    ASSERT_EQ(save(drawing), Velt::Ok) << name;
    EXPECT_TRUE(fs::is_regular_file(fs::symlink_status(folder / file))) << name;
    // Saving has to write to the end of the chain. A save that replaced the path itself would turn
    // the link into a regular file.
    EXPECT_EQ(fs::is_symlink(folder / name), name != file);
    VxDbDatabase read(false);
    EXPECT_EQ(this->read(read), Velt::Ok) << name;
  }
  path = vxFromUtf8((folder / "round").c_str());
  EXPECT_EQ(save(drawing), Velt::CannotOpenFile);
  // The five entries are the longest name, "first", "second", "made" and "round". The failed save
  // must not leave a temporary file either.
  EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 5) << "something is left behind";
}

TEST_F(Files, invalidValueLosesOneObject)
{
  VxDbDatabase original(false);
  const VxDbObjectId first = buildWall(original), second = Brick::add(original, 5, L"whole");
  VxDbObjectPointer<Brick>(second, VxDb::kForWrite)->brick()->setBody("also whole");
  ASSERT_EQ(original.saveDxf(path), Velt::Ok);
  std::string file = bytes();
  // Three of the values belong to the first brick, which becomes a proxy, and the third pair
  // changes a setting of the drawing. Each pattern includes the line ends around it, so that it
  // matches whole values, except the last one, which is the start of a body: 62 is "b" in
  // hexadecimal.
  for (const auto& [good, bad] :
       {std::pair("\n40\n0.3333333333333333\n", "\n40\n0.333333?\n"),   // the size of the first brick
        std::pair("\n1071\n7\n", "\n1071\nseven\n"),                    // in the extended data of the first brick
        std::pair("\n9\n$surfu\n71\n6\n", "\n9\n$surfu\n71\nmany\n"),
        std::pair("\n310\n6262", "\n310\n?262")})   // in the body of the first brick
  {
    const size_t place = file.find(good);
    ASSERT_NE(place, std::string::npos) << good;
    file.replace(place, std::strlen(good), bad);
  }
  write(file);

  for (const Form& next : {text, binary})
  {
    VxDbDatabase read(false);
    ASSERT_EQ(read.readDxf(path), Velt::Ok);
    EXPECT_TRUE(VxDbObjectPointer<VxDbProxyEntity>(sameHandle(read, first)));
    EXPECT_EQ(Brick::at(sameHandle(read, second))->body(), "also whole");
    EXPECT_EQ(read.surfu(), 6);
    EXPECT_EQ(read.luprec(), 6) << "the settings behind it";
    // Another file, because the proxy's body is still in the one that was read.
    path = vxFromUtf8((folder / next.name).c_str());
    ASSERT_EQ((read.*next.save)(path, 33), Velt::Ok);
    // The checks below look for text, so the binary file is read and saved as DXF first. The
    // invalid values must survive this detour as well.
    if (next.read == binary.read)
    {
      VxDbDatabase again(false);
      ASSERT_EQ(again.readDrawing(path), Velt::Ok);
      ASSERT_EQ(again.saveDxf(path), Velt::Ok);
    }
    EXPECT_NE(bytes().find("\n40\n0.333333?\n"), std::string::npos) << "it can still be mended";
    // The value was under 1071, a number, and comes back under 1000, a string, since "seven" can
    // be kept only as text.
    EXPECT_NE(bytes().find("\n1000\nseven\n"), std::string::npos);
  }
}

TEST_P(BothForms, whatIsNoDrawingIsRefused)
{
  VxDbDatabase read(false);
  EXPECT_EQ(this->read(read), Velt::CannotOpenFile);
  for (const char* text : {"", "0\nEOF\n", "VXDRAW\x1a\n", "0\nSECTION\n2\nOBJECTS\n0\nBRICK\n5\n1\n"})
  {
    write(text);
    EXPECT_EQ(this->read(read), Velt::BadRecord) << text;
    // A failed reading must leave the drawing empty. Otherwise the next round would be refused
    // with AlreadyInDatabase instead of BadRecord.
    EXPECT_EQ(read.handleTable().count(), 0) << text;
  }
  EXPECT_EQ(save(read), Velt::Ok);
  path = L"/nowhere/drawing";
  EXPECT_EQ(save(read), Velt::CannotOpenFile);
}

// A child process saves one generation after the other until it is killed at a random moment, and
// the parent then reads the file. If the last known generation is 4 and the child is killed while
// it saves 7, the file must hold 6 or 7 completely.
TEST_F(Files, savingThatIsKilledLeavesTheOldDrawingOrTheNewOne)
{
  VxDbDatabase drawing(false);
  for (int i = 0; i < 300; ++i)
    VxDbObjectPointer<Brick>(Brick::add(drawing, 0), VxDb::kForWrite)->brick()->setBody(std::string(2000, 'x'));
  const auto start = std::chrono::steady_clock::now();
  ASSERT_EQ(drawing.saveDrawing(path), Velt::Ok);
  const std::chrono::duration<double, std::micro> oneSave = std::chrono::steady_clock::now() - start;

  std::mt19937 random(1);
  // Up to four times the duration of one save, so that the kill can hit the first save, a later
  // one or the time between two.
  std::uniform_real_distribution<double> moment(0, 4 * oneSave.count());
  int generation = 0;
  // On a busy machine, the first rounds may end before any save is complete.
  for (int round = 0; round < 25 || (generation == 0 && round < 250); ++round)
  {
    const pid_t child = ::fork();
    if (child == 0)
      for (int next = generation + 1;; ++next)
      {
        for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
          Brick::at(walk.id())->size = next;
        // The child leaves with _exit, because a normal end would run destructors, and the one of
        // the fixture would remove the folder that the parent still uses.
        if (drawing.saveDrawing(path))
          ::_exit(1);
      }
    ASSERT_GT(child, 0);
    ::usleep(useconds_t(moment(random)));
    ::kill(child, SIGKILL);
    int status = 0;
    ::waitpid(child, &status, 0);
    // The child must have been ended by the signal. An ordinary exit would mean that one of its
    // saves failed.
    ASSERT_TRUE(WIFSIGNALED(status));

    VxDbDatabase read(false);
    ASSERT_EQ(read.readDrawing(path), Velt::Ok);
    ASSERT_EQ(read.handleTable().count(), 300);
    const double size = Brick::at(VxDbHandleTableIterator(&read).id())->size;
    for (VxDbHandleTableIterator walk(&read); !walk.done(); walk.step())
    {
      // All bricks get the same number before each save, so two different sizes would mean a file
      // mixed from two saves.
      ASSERT_EQ(Brick::at(walk.id())->size, size);
      ASSERT_EQ(Brick::at(walk.id())->body().size(), 2000u);
    }
    EXPECT_GE(size, generation);
    // The next child counts on from here, so its numbers are higher than those in the file, and a
    // later round can notice if an older drawing reappears.
    generation = int(size);
  }
  EXPECT_GT(generation, 0) << "no save was ever finished: nothing was tested";
  // After 25 or more kills, the drawing and at most four other files may remain, so later saves
  // have to clear away what killed ones left.
  EXPECT_LT(std::distance(fs::directory_iterator(folder), {}), 6) << "killed saves leave their files behind";
}
}   // namespace
