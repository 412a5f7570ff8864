// Solids with a history, which is played here: it knows boxes, and where it was moved. What is tested is the solid's
// part, that the two stay together whatever happens to the solid.
#include "../drawnSolids.h"
#include "dbFields.h"
#include "dbFile.h"
#include "dbImpObject.h"
#include "dbServices.h"
#include "kelSolid.h"
#include "ownProcess.h"
#include "solhist/dbShHistory.h"
#include "solid/dbImp3dSolid.h"

namespace {

// Puts a small history class in the place of the real one and checks that a solid and its history
// go through the same events. A solid that records hands the making of its body to Boxes, which
// keeps size, place and a flag in ImpBoxes and can build the body again from them. registerBoxes
// has to run before the first solid is made or read, because the histories come from the class it
// registers. One test follows moving, undo, erasing and new bodies within a drawing; the other
// saves and reads files of several versions.
class ImpBoxes : public VxDbImpObject
{
public:
  using VxDbImpObject::VxDbImpObject;

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override
  {
    VxDbImpObject::dwgOutFields(filer);
    return file(VxDbFields::writer(filer));
  }
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override
  {
    VxDbImpObject::dwgInFields(filer);
    return file(VxDbFields::reader(filer));
  }
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override
  {
    VxDbImpObject::dxfOutFields(filer);
    return file(VxDbFields::writer(filer));
  }
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override
  {
    VxDbImpObject::dxfInFields(filer);
    return file(VxDbFields::reader(filer));
  }

  VxGeVector3d size;   // of the one step; without length there is none
  // Sum of all moves since the box was made; createBox sets it back to zero.
  VxGeVector3d place;
  bool records = false;

private:
  // Serves both directions: whether value() stores or loads depends on the object that writer or
  // reader has made. So the order and the codes cannot differ between saving and reading. The
  // fields of the base class must have been filed before.
  Velt::ErrorStatus file(const std::unique_ptr<VxDbFields>& fields)
  {
    fields->beginClass(L"Boxes");
    fields->value(11, size);
    fields->value(12, place);
    fields->value(290, records);
    return fields->status();
  }
};

// Global, because histories that come out of a file are made by the class and must give the same
// answer as the one that was saved.
bool holdsPeriodicLoft = false;

class Boxes : public VxDbShHistory
{
public:
  Boxes() { makeImp<ImpBoxes>(this); }
  // Reports the registered class and none of its own, so that historyIn finds these objects by
  // comparing class descriptors.
  VxRxClass* isA() const override { return VxDbShHistory::desc(); }
  ImpBoxes& boxes() const { return *static_cast<ImpBoxes*>(imp()); }
  // Writing goes through here, so that assertWriteEnabled runs while the old values are still in
  // place; liveTogether expects undo to bring them back.
  ImpBoxes& change() const
  {
    boxes().assertWriteEnabled();
    return boxes();
  }

  bool isEvaluable() const override { return true; }
  int numNodes() const override { return boxes().size.isZeroLength() ? 0 : 1; }
  bool recordHistory() const override { return boxes().records; }
  Velt::ErrorStatus setRecordHistory(bool record) override
  {
    change().records = record;
    return Velt::Ok;
  }
  bool showHistory() const override { return false; }
  Velt::ErrorStatus setShowHistory(bool) override { return Velt::Ok; }
  // Size and place are all it uses, so they must reflect everything that happened to the solid.
  // With size (2, 3, 4) and place (10, 0, 0) it makes the box first and then shifts it by 10 along
  // x.
  Velt::ErrorStatus reevaluate(BODY*& body, bool, void*) override
  {
    const VxGeVector3d& size = boxes().size;
    const Velt::ErrorStatus status = VxModeler::VxApp::box(size.x, size.y, size.z, body);
    VxModeler::Base::transformBody(body, VxGeMatrix3d::translation(boxes().place));
    return status;
  }
  // A size of zero makes numNodes return 0. The place may stay, since createBox clears it before
  // the next use.
  Velt::ErrorStatus purgeGraph() override
  {
    change().size = VxGeVector3d();
    return setRecordHistory(false);
  }
  // Keeps the translation only, which is enough because the solids here are moved but not turned
  // or scaled.
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override
  {
    change().place += matrix.translation();
    return Velt::Ok;
  }
  Velt::ErrorStatus postInDatabase(VxDbObjectId& id, VxDbDatabase* drawing) override
  {
    return drawing->addVxDbObject(this, id);
  }
  Velt::ErrorStatus createBox(double length, double width, double height, BODY*& body) override
  {
    change().size.set(length, width, height);
    boxes().place = VxGeVector3d();
    return reevaluate(body, true, nullptr);
  }
  // The shapes without support give a status that the solid has to pass on, as liveTogether checks
  // with a sphere.
  Velt::ErrorStatus createWedge(double, double, double, BODY*&) override { return Velt::NodeFailed; }
  Velt::ErrorStatus createFrustum(double, double, double, double, BODY*&) override { return Velt::NodeFailed; }
  Velt::ErrorStatus createCone(double, double, double, double, BODY*&) override { return Velt::NodeFailed; }
  Velt::ErrorStatus createSphere(double, BODY*&) override { return Velt::NodeFailed; }
  Velt::ErrorStatus createTorus(double, double, BODY*&) override { return Velt::NodeFailed; }
  Velt::ErrorStatus createPyramid(double, int, double, double, BODY*&) override { return Velt::NodeFailed; }
  void getAllPrimitiveIndices(VxArray<Int64>&) const override {}
  void collectPersSubentNamingData(VxArray<UInt32>&) const override {}
  bool hasPeriodicLoft() const override { return holdsPeriodicLoft; }
};

// Registers under the name of the real history class, with a factory that makes Boxes; code that
// creates a history by its class then gets this one.
void registerBoxes()
{
  newVxRxClass(
    L"VxDbShHistory", L"VxDbObject", 19, 0, 0, []() -> VxRxObject* { return new Boxes; }, L"SHHISTORY", L"test",
    nullptr);
}

// The one history in the drawing; null when there is none but erased ones.
VxDbObjectId historyIn(VxDbDatabase& drawing)
{
  for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
    if (walk.id().objectClass() == VxDbShHistory::desc() && !walk.id().isErased())
      return walk.id();
  return VxDbObjectId();
}

// Recording must be on before createBox, or the box would not become a step of the history. The
// caller owns the result until it is posted. EXPECT is used because ASSERT cannot leave a function
// that returns a value.
VxDb3dSolid* recordedBox()
{
  auto* solid = new VxDb3dSolid;
  EXPECT_EQ(solid->setRecordHistory(true), 0);
  EXPECT_EQ(solid->createBox(2, 3, 4), 0);
  EXPECT_TRUE(solid->recordHistory());
  EXPECT_NEAR(shapeOf(*solid).volume, 24, 1e-9);
  return solid;
}

void liveTogether()
{
  registerBoxes();
  VxDbDatabase drawing;
  (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(&drawing);
  const std::unique_ptr<VxDb3dSolid> outside(recordedBox());
  const std::unique_ptr<VxRxObject> clone(outside->clone());
  EXPECT_TRUE(VxDb3dSolid::cast(clone.get())->recordHistory());
  // Neither the solid nor its clone has been posted, so their histories must not be in the drawing
  // either.
  EXPECT_TRUE(historyIn(drawing).isNull());

  // The order within this declaration matters: history is looked up after post has put the solid,
  // and its history with it, into the drawing.
  const VxDbObjectId id = post(drawing, recordedBox()), history = historyIn(drawing);
  ASSERT_FALSE(history.isNull());
  EXPECT_EQ(history.ownerId(), id);
  const auto placeOfHistory = [history] {
    const VxDbObjectPointer<VxDbShHistory> opened(history);
    return static_cast<Boxes*>(opened.object())->boxes().place.x;
  };
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({10, 0, 0})), 0);
  EXPECT_EQ(placeOfHistory(), 10);
  // One undo must take back both moves, that of the solid and that of its history, from 10 to 0.
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_EQ(placeOfHistory(), 0);

  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->erase(), 0);
  EXPECT_TRUE(history.isErased());
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_FALSE(history.isErased());

  VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
  VxDb3dSolid other;
  ASSERT_EQ(other.createSphere(1), 0);
  EXPECT_EQ(solid->copyFrom(&other), 0);
  EXPECT_TRUE(solid->recordHistory()) << "a body that is copied in takes no history away";
  auto& inner = *static_cast<VxDbImp3dSolid*>(solid->imp());
  // Gets a copy, because the other solid keeps its own body.
  EXPECT_EQ(inner.internalSetBody(other.KELBodyCopy(), true), 0);
  EXPECT_TRUE(solid->recordHistory()) << "the caller knows that the body goes with the history";
  EXPECT_EQ(solid->createSphere(1), 337) << "the history's own answer";
  EXPECT_EQ(solid->createBox(1, 1, 1), 0);
  EXPECT_FALSE(solid->recordHistory()) << "the second body ends the recording";
}

// In its data, or in sections through a release that knows none; unless somebody changed the body there.
void travelThroughFiles()
{
  registerBoxes();
  // The process number keeps tests that run at the same time from sharing a file.
  const VxString path(
    vxFromUtf8((std::filesystem::temp_directory_path() / ("history." + std::to_string(getpid()))).c_str()));
  const struct
  {
    int version;
    bool isText;
    bool holdsPeriodicLoft;
  } trips[] = {{33, false, false}, {24, false, false}, {29, false, true}, {29, true, true}};
  for (const auto& [version, isText, loft] : trips)
    for (const bool stays : {true, false})
    {
      SCOPED_TRACE(version + stays * 100 + isText * 1000);
      holdsPeriodicLoft = loft;
      VxDbDatabase drawing;
      VxDbObjectId id;
      {
        (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(&drawing);
        id = post(drawing, recordedBox());
        VxDbObjectPointer<VxDbShHistory> history(historyIn(drawing), VxDb::kForWrite);
        ASSERT_TRUE(history);
        // Makes the history disagree with the body: it now describes 7 * 3 * 4 = 84, while the
        // body still has 24. This stands for a body that was changed elsewhere.
        if (!stays)
          static_cast<Boxes*>(history.object())->change().size.x = 7;
      }
      ASSERT_EQ(isText ? drawing.saveDxf(path, version) : drawing.saveDrawing(path, version), 0);
      VxDbDatabase read(false);
      ASSERT_EQ(isText ? read.readDxf(path) : read.readDrawing(path), 0);
      const VxDbObjectPointer<VxDb3dSolid> solid(counterpart(read, id));
      ASSERT_TRUE(solid);
      // The body comes from the file and is not built from the history, so it has 24 even where
      // the history says 84.
      EXPECT_NEAR(shapeOf(*solid.object()).volume, 24, 1e-9);
      // Version 33 keeps the history without comparing it; in the older versions it survives only
      // if it still fits the body.
      EXPECT_EQ(solid->recordHistory(), stays || (version == 33));
    }
  std::filesystem::remove(vxToUtf8(path));
}

}   // namespace

// Needs its own process, because the replaced class and the working drawing would stay behind for
// other tests.
TEST(SolidHistory, SharesTheLifeOfItsSolid)
{
  RUN_IN_OWN_PROCESS(liveTogether());
}
TEST(SolidHistory, TravelsThroughFiles)
{
  RUN_IN_OWN_PROCESS(travelThroughFiles());
}
