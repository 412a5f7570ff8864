// Tests of helices in drawings, in copies, in the undo log, and within the data of other objects.
#include "../drawnSolids.h"
#include "dbClone.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbDxf.h"
#include "dbMemoryFiler.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "dbUndo.h"
#include "geMatrix.h"
#include "helixes.h"

#include <random>

namespace {

// Returns a helix with no parameter at its default, away from the origin.
VxDbHelix* bent()
{
  // Base 2, top 1 and 3.25 turns of 5 give a height of 16.25. As the turns are not whole, the end
  // lies in another direction than the start.
  VxDbHelix* const helix = HelixParameters{2, 1, 3.25, 5, VxDbHelix::kHeight}.make();
  EXPECT_EQ(helix->transformBy(VxGeMatrix3d::rotation(0.7, {1, 2, 3}, {4, 5, 6})), 0);
  // A new helix has its twist on, so a reader that leaves this flag alone is noticed.
  EXPECT_EQ(helix->setTwist(false), 0);
  return helix;
}

// Returns a spiral that begins on its axis. No parameter tells its start direction.
VxDbHelix* spiral()
{
  // With a base radius of 0 the start point falls on the axis point, so the direction in which the
  // spiral opens is known from its curve alone.
  VxDbHelix* const helix = HelixParameters{0, 7, 3.25, 1, VxDbHelix::kTurns}.make();
  EXPECT_EQ(helix->transformBy(VxGeMatrix3d::rotation(0.7, {1, 2, 3}, {4, 5, 6})), 0);
  return helix;
}

// oldRecordWithoutSpline cuts the parameters off by this size and damagedRecords aims its damage
// with it, so it must change together with what dwgOut writes for them.
constexpr UInt32 parametersSize = 106;   // bytes of the parameters, at the end of a helix

class HelixFiling : public DrawnSolids
{};

// The parameter picks the form of the file: true saves and reads DXF, false DWG.
class HelixFiles : public HelixFiling, public testing::WithParamInterface<bool>
{};
INSTANTIATE_TEST_SUITE_P(, HelixFiles, testing::Bool(),
                         [](const auto& form) { return form.param ? "text" : "binary"; });

TEST_P(HelixFiles, comeBackFromEveryRelease)
{
  const VxString path = file("helix");
  const HelixPtr expected(bent()), expectedSpiral(spiral());
  for (int version = 26; version <= VxDb::kCurrentDwgVersion; ++version)   // earlier ones know no helix
  {
    SCOPED_TRACE(version);
    VxDbDatabase drawing;
    const VxDbObjectId id = post(drawing, bent()), spiralId = post(drawing, spiral());
    const auto release = VxDb::VxDbDwgVersion(version);
    ASSERT_EQ(GetParam() ? drawing.saveDxf(path.c_str(), release) : drawing.saveDrawing(path.c_str(), release), 0);
    VxDbDatabase read(false);
    ASSERT_EQ(GetParam() ? read.readDxf(path.c_str()) : read.readDrawing(path.c_str()), 0);
    const VxDbObjectPointer<VxDbHelix> helix(counterpart(read, id));
    ASSERT_TRUE(helix);
    expectSame(*helix.object(), *expected);
    // Open for write, since createHelix replaces the curve that was read by one made from the
    // parameters. It can match expectedSpiral only if reading also recovered the start direction,
    // which the start point on the axis does not give.
    const VxDbObjectPointer<VxDbHelix> onAxis(counterpart(read, spiralId), VxDb::kForWrite);
    ASSERT_TRUE(onAxis);
    EXPECT_EQ(onAxis->createHelix(), 0);
    expectSame(*onAxis.object(), *expectedSpiral);
  }
}

TEST_F(HelixFiling, undoneAndCloned)
{
  VxDbDatabase drawing;
  VxDbHelix* helix = bent();
  ASSERT_EQ(vxdbPostToDb(helix, &drawing), 0);
  const VxDbObjectId id = helix->objectId();
  helix->close();
  {
    // The block ends the write access before vxdbUndo has to change the same helix.
    const VxDbObjectPointer<VxDbHelix> changed(id, VxDb::kForWrite);
    // The height is constrained to 16.25, so 7 turns also change the turn height, to about 2.32.
    // Undo thus has a derived value to restore besides the two that are set here.
    EXPECT_EQ(changed->setTurns(7), 0);
    EXPECT_EQ(changed->setBaseRadius(9), 0);
  }
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  const VxDbObjectPointer<VxDbHelix> undone(id);
  expectSame(*undone.object(), *HelixPtr(bent()));
  const HelixPtr copy(VxDbHelix::cast(undone->clone()));
  expectSame(*copy, *undone.object());
}

// A filer that translates ids gets only the spline of a helix, not its parameters, in both directions.
TEST_F(HelixFiling, idTranslationLeavesParametersAlone)
{
  const HelixPtr bentOne(bent()), other(HelixParameters().make());
  VxDbIdMapping mapping;
  VxDbMappingFiler filer(VxDb::kIdXlateFiler, nullptr, mapping);
  ASSERT_EQ(bentOne->dwgOut(&filer), 0);
  const Int64 length = filer.tell();
  filer.seek(0, 0);
  ASSERT_EQ(other->dwgIn(&filer), 0);
  // Reading ends exactly where writing ended, so the two directions agree on what they leave out.
  EXPECT_EQ(filer.tell(), length);
  // The helix that was written has 3.25 turns, so 3 shows that the reader kept its own value.
  EXPECT_EQ(other->turns(), 3);
  EXPECT_EQ(other->baseRadius(), 2);
}

// An early maintenance of release 26 wrote the parameters twice, and no spline.
TEST_F(HelixFiling, oldRecordWithoutSpline)
{
  const HelixPtr first(HelixParameters().make()), second(bent());
  VxDbMemoryDwgFiler filer;
  filer.setDwgVersion(VxDb::VxDbDwgVersion(26), 11);
  // The qualified call bypasses the override for helices. It writes the fields of a plain entity,
  // and the record gets no spline.
  ASSERT_EQ(second->imp()->VxDbImpEntity::dwgOutFields(&filer), 0);
  // The two sets differ, so the final comparison tells which one counts: the second, that of the
  // bent helix.
  for (const VxDbHelix* helix : {first.get(), second.get()})
  {
    VxDbMemoryDwgFiler present;
    ASSERT_EQ(helix->dwgOut(&present), 0);
    // The parameters are the last bytes of a complete record, so they are copied from its end
    // without the spline before them.
    filer.writeBytes(present.buffer().bytes().data() + present.byteCount() - parametersSize, parametersSize);
  }
  filer.seek(0, 0);
  VxDbHelix read;
  ASSERT_EQ(read.dwgIn(&filer), 0);
  // This compares the curves too. As the record has none, reading must have made it from the
  // parameters.
  expectSame(read, *second);
}

// While the host's helix mode is on, a copy keeps a curve that differs from the parameters. Otherwise the copy is
// rebuilt from them.
TEST_F(HelixFiling, copyInHelixMode)
{
  struct Mode : VeltInternalServices
  {
    bool helixMode() override { return isOn; }
    bool isOn = false;
  } mode;
  VxDbHostApplicationServices* const host = *VxDbHostApplicationServices::getRefPtr();
  VeltInternalServices* const usual = host->internalServices();
  // The host now refers to a local object, so the usual services must be back before the test
  // returns. Up to that point only EXPECT is used, because a failed ASSERT would return early.
  host->setInternalServices(&mode);

  const HelixPtr helix(HelixParameters().make());
  // The circle of radius 7 is 14 pi, about 43.98, long, while the parameters give 3 * sqrt((4
  // pi)^2 + 5^2), about 40.57. The length of a copy therefore tells which of the two it came from.
  helix->imp()->setCurvePtr(new VxGeNurbCurve3d(VxGeCircArc3d({0, 0, 0}, {0, 0, 1}, 7)), true);
  for (const bool keeps : {false, true})
  {
    mode.isOn = keeps;
    const HelixPtr copy(VxDbHelix::cast(helix->clone()));
    EXPECT_NEAR(lengthOf(*copy), keeps ? 14 * M_PI : 40.5737, 1e-2);
  }
  host->setInternalServices(usual);
}

// --- tagged groups

struct Tagged
{
  // These are copies of the items of a released chain. Their next pointers are stale until chain()
  // links them again.
  VxArray<resbuf> groups;

  // Takes the fields of the helix itself, without its subclass marker.
  explicit Tagged(const VxDbHelix& helix)
  {
    VxLyDxfOutFiler filer(nullptr);
    EXPECT_EQ(helix.dxfOutFields(&filer), 0);
    resbuf* const chain = filer.getResbuf();
    for (const resbuf* item = chain; item; item = item->next)
    {
      groups.append(*item);
      // Groups up to this marker belong to the base classes. own becomes the index of the first
      // group after it.
      if (item->type == 100 && *item->get<VxString>() == L"VxDbHelix")
        own = groups.length();
    }
    vxutRelRb(chain);
  }
  template<class T>
  void set(int code, T value)
  {
    // Starting at own leaves a group of the base classes alone even if it has the same code, so
    // the spline stays as it was written.
    for (int i = own; i < groups.length(); ++i)
      if (groups[i].type == code)
        groups[i].value = value;
  }
  const resbuf* chain()
  {
    // Appending can move the array, so the links are made here, after the last change. The result
    // points into groups: the object must outlive the filer that reads it, with nothing appended
    // meanwhile.
    for (int i = 0; i < groups.length(); ++i)
      groups[i].next = i + 1 < groups.length() ? &groups[i + 1] : nullptr;
    return &groups[0];
  }
  int own = 0;
};

TEST_F(HelixFiling, taggedGroups)
{
  VxLyDxfOutFiler filer(nullptr);
  VxDbHelix withoutCurve;
  EXPECT_EQ(withoutCurve.dxfOutFields(&filer), 0) << "it gets one first";
  vxutRelRb(filer.getResbuf());

  const HelixPtr helix(bent());
  Tagged tagged(*helix);
  // From here on the groups get values that dxfOutFields did not write. Reading must still
  // succeed: a 290 of 2 counts as true, although the bent helix has no twist, and a constraint of
  // 7 is taken over as it is.
  tagged.set(90, Int32(-5));
  tagged.set(91, Int32(12345));
  tagged.set(290, Int16(2));
  tagged.set(280, Int16(7));
  tagged.groups.append(resbuf(62, Int16(3)));
  tagged.groups.append(resbuf(40, 99.0));

  VxLyDxfInFiler in(nullptr, tagged.chain());
  VxDbHelix read;
  EXPECT_EQ(read.dxfInFields(&in), Velt::EndOfObject);
  EXPECT_EQ(in.filerStatus(), 0);
  EXPECT_TRUE(read.twist());
  EXPECT_EQ(read.constrain(), 7);
  // Reading stopped at the foreign group 62, so the 99 in the group 40 behind it has not replaced
  // the top radius of 1.
  EXPECT_EQ(read.topRadius(), helix->topRadius());
  resbuf next;
  EXPECT_EQ(in.readItem(&next), 0);
  EXPECT_EQ(next.type, 62) << "a foreign group is left to the next reader";

  // An invalid constraint is kept, and no parameter can be set with it.
  EXPECT_EQ(read.setHeight(1), 0);
  // The call above reported success, yet the height is still 16.25.
  EXPECT_EQ(read.height(), helix->height());
  VxDbMemoryDwgFiler binary;
  read.dwgOut(&binary);
  binary.seek(0, 0);
  VxDbHelix again;
  EXPECT_EQ(again.dwgIn(&binary), 0);
  EXPECT_EQ(again.constrain(), 7);
}

// Some older drawings have a negative turn height: the helix extends downwards from its axis point.
TEST_F(HelixFiling, negativeTurnHeight)
{
  // Fills a helix with 3 turns of -5. The groups still contain the spline of the upward helix, so
  // createHelix is needed to get the curve that goes down.
  const auto read = [](VxDbHelix& helix) {
    Tagged tagged(*HelixPtr(HelixParameters().make()));
    tagged.set(42, -5.0);
    VxLyDxfInFiler in(nullptr, tagged.chain());
    EXPECT_EQ(helix.dxfInFields(&in), Velt::EndOfObject);
    EXPECT_EQ(helix.createHelix(), 0);
  };
  VxDbHelix helix;
  read(helix);
  expectNear(endOf(helix), {2, 0, -15});
  // A copy by value, because the changes that follow replace the curve.
  const VxGeNurbCurve3d before = *helix.imp()->curve();
  EXPECT_EQ(helix.transformBy(VxGeMatrix3d::translation({1, 0, 0})), 0);
  EXPECT_EQ(helix.turns(), 3);
  EXPECT_EQ(helix.transformBy(VxGeMatrix3d::translation({-1, 0, 0})), 0);
  EXPECT_EQ(helix.setHeight(15), 0);
  EXPECT_EQ(helix.turns(), 3);
  EXPECT_GT(helix.turnHeight(), 0);
  // The second translation has undone the first, so the curves are comparable. The same downward
  // curve with a positive turn height means that the direction has passed into the axis vector.
  EXPECT_TRUE(helix.imp()->curve()->isEqualTo(before, VxGeTol(1e-8)));

  VxDbHelix cut;
  VxArray<double> middle;
  middle.append(0.5);
  VxDbVoidPtrArray pieces;
  read(cut);
  ASSERT_EQ(cut.getSplitCurves(middle, pieces), 0);
  for (void* const piece : pieces)
  {
    const HelixPtr half(VxDbHelix::cast(static_cast<VxDbEntity*>(piece)));
    EXPECT_NEAR(half->turns(), 1.5, 1e-9);
    // Half of the 3 turns ends opposite the start, at x = -2 and half the depth. The second piece
    // ends where the whole helix does.
    expectNear(endOf(*half), piece == pieces[0] ? VxGePoint3d(-2, 0, -7.5) : VxGePoint3d(2, 0, -15));
  }
}

// --- numbers that no helix has

TEST_F(HelixFiling, impossibleNumbersStayAsTheyCame)
{
  for (const double turns : {1e15, -1.0, double(NAN)})
  {
    SCOPED_TRACE(turns);
    const HelixPtr helix(HelixParameters().make());
    Tagged tagged(*helix);
    tagged.set(41, turns);
    VxLyDxfInFiler in(nullptr, tagged.chain());
    VxDbHelix odd;
    EXPECT_EQ(odd.dxfInFields(&in), Velt::EndOfObject);
    // Reading takes over an impossible number without an error; making a curve from it is what
    // fails.
    EXPECT_EQ(odd.createHelix(), Velt::KernelFailure);
    EXPECT_EQ(odd.totalLength(), 0);

    VxDbMemoryDwgFiler filer;
    odd.dwgOut(&filer);
    filer.seek(0, 0);
    VxDbHelix read;
    EXPECT_EQ(read.dwgIn(&filer), 0);
    // NaN is unequal even to itself, so it needs a check of its own before the numbers are
    // compared.
    EXPECT_EQ(std::isnan(turns), std::isnan(read.turns()));
    EXPECT_TRUE(std::isnan(turns) || read.turns() == turns);
    EXPECT_NEAR(lengthOf(read), 40.5737, 1e-2) << "the filed curve stays";

    VxDbVoidPtrArray pieces;
    VxArray<double> middle;
    middle.append(0.5);
    // Splitting works from the parameters, so it fails despite the usable curve, and it must leave
    // no pieces behind.
    EXPECT_EQ(read.getSplitCurves(middle, pieces), Velt::KernelFailure);
    EXPECT_TRUE(pieces.isEmpty());
    // One valid number is enough to repair the helix: with the turn height still at 5, the curve
    // is made anew and equals the original.
    EXPECT_EQ(read.setTurns(3), 0);
    expectSame(read, *helix);
  }
}

TEST_F(HelixFiling, damagedRecords)
{
  const HelixPtr helix(bent());
  VxDbMemoryDwgFiler whole;
  ASSERT_EQ(helix->dwgOut(&whole), 0);
  const std::vector<UInt8> bytes = whole.buffer().bytes();
  // The bytes are taken by value because they are moved into the filer. A new filer and helix for
  // each call keep one damaged record from affecting the next.
  const auto read = [](std::vector<UInt8> damaged) {
    VxDbMemoryDwgFiler filer;
    filer.buffer() = VxDbMemoryBuffer(std::move(damaged));
    VxDbHelix one;
    return one.dwgIn(&filer);
  };
  // Every length here is shorter than the record, beginning with an empty one, so reading has to
  // report an error each time.
  for (size_t length = 0; length < bytes.size(); length += 7)
    EXPECT_NE(read({bytes.begin(), bytes.begin() + std::ptrdiff_t(length)}), 0) << length;
  // The default seed gives the same damage in each run, so a failure can be repeated.
  std::minstd_rand random;
  for (int round = 0; round < 200; ++round)
  {
    std::vector<UInt8> damaged = bytes;
    for (int i = 0; i < 8; ++i)
      damaged[damaged.size() - 1 - random() % parametersSize] = UInt8(random());
    // The result is ignored, since random bytes can still form a readable record. What counts is
    // that reading returns.
    read(damaged);
  }
}

}   // namespace
