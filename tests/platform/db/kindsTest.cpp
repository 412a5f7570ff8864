// What holds for entities of every kind.

#include "kinds.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbDxf.h"
#include "dbMemoryFiler.h"
#include "dbSpline.h"
#include "dbSymbolTables.h"
#include "dbUndo.h"
#include "geMatrix.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {
class Kinds : public testing::TestWithParam<EntityKind>
{
protected:
  static void SetUpTestSuite() { vxdbStartHost(); }
  // Made anew for each test, after the host has been started for the suite.
  std::unique_ptr<VxDbEntity> entity = GetParam().make();
};

// The names become part of the test names. GoogleTest demands that they are unique and consist of
// letters, digits and underscores, which binds whoever adds a kind.
INSTANTIATE_TEST_SUITE_P(, Kinds, testing::ValuesIn(entityKinds()), [](const auto& kind) { return kind.param.name; });

TEST_P(Kinds, copyEqualsItself)
{
  const std::unique_ptr<VxDbEntity> copy(VxDbEntity::cast(entity->clone()));
  ASSERT_TRUE(copy);
  EXPECT_EQ(copy->isA(), entity->isA());
  EXPECT_EQ(contentOf(*copy), contentOf(*entity));
  // Two empty records would be equal too, so a minimum size makes sure that something was written.
  EXPECT_GT(contentOf(*copy).size(), 40u);
}

TEST_P(Kinds, chainOfValuesMakesTheSame)
{
  VxLyDxfOutFiler out(nullptr);
  ASSERT_EQ(entity->dxfOutFields(&out), Velt::Ok);
  resbuf* chain = out.getResbuf();
  const std::unique_ptr<VxDbEntity> copy(VxDbEntity::cast(entity->isA()->create()));
  VxLyDxfInFiler in(nullptr, chain);
  EXPECT_EQ(copy->dxfInFields(&in), Velt::Ok);
  // The reader must have taken every value. One left over would mean that writing and reading
  // disagree about the fields.
  EXPECT_TRUE(in.atEndOfFile());
  vxutRelRb(chain);
  EXPECT_EQ(contentOf(*copy), contentOf(*entity));
}

TEST_P(Kinds, comesBackFromBothFiles)
{
  // The process number keeps test programs that run at the same time from using the same file.
  const auto path = std::filesystem::temp_directory_path() / ("kinds" + std::to_string(getpid()));
  VxDbDatabase drawing;
  VxDbObjectId id;
  VxDbObjectPointer<VxDbBlockTableRecord> space(drawing.modelSpaceId(), VxDb::kForWrite);
  // Ownership passes to the drawing, so the smart pointer has to let go or the entity would be
  // deleted twice. The raw pointer is needed only to close it.
  VxDbEntity* resident = entity.release();
  ASSERT_EQ(space->appendVxDbEntity(id, resident), Velt::Ok);
  resident->close();
  space.close();
  for (const bool isText : {false, true})
  {
    VxDbDatabase read(false);
    ASSERT_EQ(isText ? drawing.saveDxf(path.wstring().c_str()) : drawing.saveDrawing(path.wstring().c_str()), Velt::Ok);
    ASSERT_EQ(isText ? read.readDxf(path.wstring().c_str()) : read.readDrawing(path.wstring().c_str()), Velt::Ok);
    VxDbObjectId found;
    // Ids are valid only within one drawing, but the handle is stored in the file, so the entity
    // is found by it.
    ASSERT_EQ(read.getVxDbObjectId(found, false, id.handle()), Velt::Ok);
    VxDbObjectPointer<VxDbEntity> same(found);
    ASSERT_EQ(same.status(), Velt::Ok);
    // Data for copies contains ids as addresses, which differ between drawings. So compare the data for files.
    VxDbMemoryDwgFiler a(&drawing), b(&read);
    VxDbObjectPointer<VxDbEntity>(id)->dwgOut(&a);
    same->dwgOut(&b);
    EXPECT_EQ(a.buffer().bytes(), b.buffer().bytes()) << (isText ? "text" : "binary");
  }
  std::filesystem::remove(path);
}

TEST_P(Kinds, movedThereAndBack)
{
  VxDbExtents before, moved, after;
  const bool hasEnds = entity->getGeomExtents(before) == Velt::Ok;
  // The scaling is uniform, so circles stay circles, and the mirroring turns the orientation
  // around, which angles and normals must follow.
  VxGeMatrix3d matrix = VxGeMatrix3d::rotation(0.8, {1, -1, 2}, {3, 3, 3}) * VxGeMatrix3d::scaling(2.5) *
                        VxGeMatrix3d::mirroring(VxGePlane({1, 0, 0}, {1, 1, 0}));
  ASSERT_EQ(entity->transformBy(matrix), Velt::Ok);
  if (hasEnds)
  {
    entity->getGeomExtents(moved);
    // Without this check a transformation that does nothing would pass the test, since it also
    // ends where it began.
    EXPECT_GT(moved.minPoint().distanceTo(before.minPoint()), 0.1);
  }
  ASSERT_EQ(entity->transformBy(matrix.inverse()), Velt::Ok);
  EXPECT_EQ(hasEnds, entity->getGeomExtents(after) == Velt::Ok);
  if (!hasEnds)
    return;
  EXPECT_LT(after.minPoint().distanceTo(before.minPoint()), 1e-9);
  EXPECT_LT(after.maxPoint().distanceTo(before.maxPoint()), 1e-9);
  // Scaling by zero has no inverse and must be refused. Kinds without extents have returned before
  // this point.
  EXPECT_EQ(entity->transformBy(VxGeMatrix3d::scaling(0.0)), Velt::InvalidInput);
}

TEST_P(Kinds, undoBringsTheShapeBack)
{
  VxDbDatabase drawing(false);
  VxDbObjectId id;
  VxDbEntity* resident = entity.release();
  drawing.addVxDbObject(resident, id);
  resident->close();
  const auto before = contentOf(*resident);
  {
    // The block ends the write access before the content is compared. The move and the stretch
    // happen in one opening, so a single undo must take back both.
    VxDbObjectPointer<VxDbEntity> opened(id, VxDb::kForWrite);
    opened->transformBy(VxGeMatrix3d::translation({1, 2, 3}));
    VxArray<int> all;
    VxGePoint3dArray points;
    opened->getStretchPoints(points);
    for (int i = 0; i < points.length(); ++i)
      all.append(i);
    // A kind without stretch points passes an empty list, which must be accepted as well.
    EXPECT_EQ(opened->moveStretchPointsAt(all, {1, 0, 0}), Velt::Ok);
  }
  const auto changed = contentOf(*resident);
  vxdbUndo(&drawing);
  EXPECT_EQ(contentOf(*resident), before);
  vxdbRedo(&drawing);
  EXPECT_EQ(contentOf(*resident), changed);
}

// Reading a damaged record must return a status. It must neither crash nor allocate more than the record could contain.
TEST_P(Kinds, damagedRecords)
{
  VxDbMemoryDwgFiler whole;
  entity->dwgOutFields(&whole);
  const auto& good = whole.buffer().bytes();
  unsigned seed = 7;
  // A fixed seed makes the damage the same in each run. The unsigned product wraps around by
  // definition, and the shift drops the lowest bits, which repeat after short periods in such a
  // generator.
  const auto random = [&seed] { return (seed = seed * 1664525u + 1013904223u) >> 8; };
  for (int round = 0; round < 300; ++round)
  {
    auto bytes = good;
    // The new size is at least one byte smaller than the old one and may be 0. That is why the
    // loop below asks whether anything is left before it takes a modulo.
    if (round % 3 == 0)
      bytes.resize(random() % bytes.size());
    // Up to three bytes are overwritten. With none in a round that isn't shortened, the intact
    // record is read.
    for (unsigned i = random() % 4; i > 0 && !bytes.empty(); --i)
      bytes[random() % bytes.size()] = UInt8(random());
    VxDbMemoryDwgFiler filer;
    filer.writeBytes(bytes.data(), UInt32(bytes.size()));
    filer.seek(0, 0);
    const std::unique_ptr<VxDbEntity> read(VxDbEntity::cast(entity->isA()->create()));
    // The status is ignored on purpose: whether or not the read failed, the entity it leaves must
    // survive all the calls below.
    read->dwgInFields(&filer);

    VxDbExtents extents;
    VxGePoint3dArray points;
    VxArray<int> ids, first;
    const VxDbLine line({0, 0, 0}, {3, 1, 0});
    first.append(0);
    read->getGeomExtents(extents);
    for (const int mode : {1, 2, 3, 5, 8, 9, 10})
      read->getOsnapPoints(mode, 0, {1, 1, 1}, {2, 2, 2}, VxGeMatrix3d(), points, ids);
    read->intersectWith(&line, VxDb::kExtendBoth, points);
    read->transformBy(VxGeMatrix3d::rotation(0.3, {1, 1, 0}));
    read->moveGripPointsAt(first, {0.1, 0.2, 0});
    if (VxDbCurve* curve = VxDbCurve::cast(read.get()))
    {
      double param = 0.0;
      VxDbVoidPtrArray curves;
      VxArray<double> cuts;
      VxDbSpline* spline = nullptr;
      cuts.append(0.5);
      curve->getParamAtPoint({1, 1, 1}, param);
      curve->getOffsetCurves(0.1, curves);
      curve->getSplitCurves(cuts, curves);
      curve->extend(10.0);
      curve->reverseCurve();
      // The spline starts as null, so deleting it does no harm if none was made.
      curve->getSpline(spline);
      delete spline;
      // Offset and split curves are collected in the same array and belong to the test. A void
      // pointer can't be deleted as such, so the type is restored first to run the right
      // destructor.
      for (void* made : curves)
        delete static_cast<VxDbEntity*>(made);
    }
  }
}
}   // namespace
