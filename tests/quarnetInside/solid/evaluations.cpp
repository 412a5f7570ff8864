// Tests of how often the steps of a solid are evaluated during a drag.

#include "../../quarnet/solhist/recordedSolids.h"
#include "giGripSession.h"
#include "grips/solidGripData.h"
#include "kelSolid.h"
#include "solhist/dbImpShHistory.h"
#include "solhist/nodes/dbImpShPrimitive.h"

// --- a cube that counts its evaluations

class ImpCountedCube;

class CountedCube : public VxDbShPrimitive
{
  QUARNET_CLASS_WITH_IMP(CountedCube, VxDbShPrimitive, ImpCountedCube)
};

// A box whose build() counts its calls. The count shows whether a drag evaluates this step or does
// without it.
class ImpCountedCube : public VxDbImpShShape
{
public:
  using VxDbImpShShape::VxDbImpShShape;

  // The counter is shared by all cubes, so a test must reset it right before the part that it
  // measures.
  static int built;

  ShapeGrips grips(double gripLength) const override { return gripsOfBox(m_size, m_size, m_size, 0, gripLength); }

protected:
  void listFields(VxDbFields& fields) override
  {
    VxDbImpShShape::listFields(fields);
    fields.beginClass(L"CountedCube");
    fields.required(40, m_size);
  }
  Listing listing() const override { return {}; }
  // The addresses of the members are handed out, so the receiver can change the lengths directly.
  Lengths lengths() override { return {&m_size, &m_width, &m_height}; }
  Velt::ErrorStatus build(BODY*& body) const override
  {
    ++built;
    return VxModeler::VxApp::box(m_size, m_width, m_height, body);
  }

private:
  double m_size = 10, m_width = 10, m_height = 10;
};

int ImpCountedCube::built = 0;

QUARNET_DEFINE_CLASS_WITH_IMP(CountedCube, ImpCountedCube)

namespace {

class Evaluations : public RecordedSolids
{
protected:
  // The class must be registered before an object of it is made. This runs once, before the first
  // test of the suite.
  static void SetUpTestSuite()
  {
    newVxRxClass(
      L"CountedCube", L"VxDbShPrimitive", 26, 0, 0, []() -> VxRxObject* { return new CountedCube; }, L"COUNTEDCUBE",
      L"Tests", nullptr, nullptr, nullptr);
  }
  // The solid starts as an ordinary box, and a counted cube is added to its history as a further
  // step.
  VxDbObjectId countedCube()
  {
    const VxDbObjectId id = box(10, 10, 10);
    {
      // The block ends the write access to the history before the solid is used by the caller.
      const VxDbObjectPointer<VxDbShHistory> history(historyOf(id), VxDb::kForWrite);
      KelOwner<BODY> body;
      EXPECT_EQ(history->imp()->addPrimitiveNode(std::make_unique<CountedCube>(), body), 0);
    }
    return id;
  }

  VxGiViewport view = VxGiViewport::along({1, 1, 1}, {0, 0, 1}, 0.01);
};

TEST_F(Evaluations, oneForEachSample)
{
  const VxDbObjectId cube = countedCube();
  VxGripSession session(cube, &view);
  int top = 0;
  // The grip is found by the index in its data and not by its place in the list. The loop has no
  // other end, so the grip must exist.
  while (static_cast<const ShPrimitiveAppData*>(session.grips()[top]->appData)->index != 5)
    ++top;
  session.pick(top);
  for (int i = 1; i <= 10; ++i)
  {
    // The reset inside the loop makes the check hold for each single sample and not just for their
    // sum.
    ImpCountedCube::built = 0;
    EXPECT_EQ(session.drag({0, 0, double(i)}), 0);
    EXPECT_EQ(ImpCountedCube::built, 1);
  }
  EXPECT_EQ(session.commit(), 0);
  // The samples are offsets from where the grip was picked and do not add up. The last one raises
  // the top by 10, which gives 10 · 10 · 20 = 2000.
  EXPECT_NEAR(volumeAt(cube), 2000, 1e-6);
}

TEST_F(Evaluations, noneForTheWhole)
{
  const VxDbObjectId all = countedCube();
  for (int i = 1; i < 20; ++i)
  {
    const VxDbObjectId next = countedCube();
    // Each cube is 10 wide and moved by a multiple of 20, so gaps of 10 remain and the united
    // bodies never touch.
    VxDbObjectPointer<VxDb3dSolid>(next, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({20.0 * i, 0, 0}));
    ASSERT_EQ(combine(all, VxDb::kBoolUnite, next), 0);
  }
  VxGripSession session(all, &view);
  ASSERT_EQ(session.grips().length(), 1);
  session.pick(0);
  // Building the solid has evaluated the cubes, so counting starts only here. It covers the drag
  // and the commit: moving the whole solid must not build any step again.
  ImpCountedCube::built = 0;
  EXPECT_EQ(session.drag({0, 0, 1}), 0);
  EXPECT_EQ(session.commit(), 0);
  EXPECT_EQ(ImpCountedCube::built, 0);
}

}   // namespace
