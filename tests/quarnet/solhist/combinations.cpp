// Tests of histories with many booleans, which are combined into few operations.
#include "costs.h"
#include "giGripSession.h"
#include "kelAttribs.h"
#include "kernel/kelOwner.h"
#include "kernelJournal.h"
#include "naming/dbAssocPersSubentManager.h"
#include "recordedSolids.h"

namespace {

constexpr int rows = 2, toolsPerRow = 3;

class Combinations : public RecordedSolids
{
protected:
  // Returns a plate with a row of pins, a row of holes, and a groove through the top of the first pin. The first tool of each row
  // is painted.
  VxDbObjectId plate()
  {
    const VxDbObjectId plate = box(100, 100, 10);
    const auto put = [&](const VxDbObjectId& tool, const VxGeVector3d& place, VxDb::BoolOperType operation) {
      VxDbObjectPointer<VxDb3dSolid>(tool, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation(place));
      EXPECT_EQ(combine(plate, operation, tool), 0);
    };
    for (int i = 0; i < rows * toolsPerRow; ++i)
    {
      const VxDbObjectId tool = box(4, 4, 14);
      if (i % 3 == 0)
        VxDbObjectPointer<VxDb3dSolid>(tool, VxDb::kForWrite)->setColorIndex(1, false);
      put(tool, {i % toolsPerRow * 20.0 - 30, i / toolsPerRow * 20.0 - 30, 1},
          i / toolsPerRow % 2 ? VxDb::kBoolSubtract : VxDb::kBoolUnite);
    }
    put(box(2, 200, 2), {-30, 0, 8}, VxDb::kBoolSubtract);
    return plate;
  }
  // Returns a part with bosses. After each boss there are a bore through it, a wider one in its top, and a rib to the next boss.
  VxDbObjectId bosses()
  {
    const VxDbObjectId part = box(100, 20, 10);
    const auto put = [&](const VxGeVector3d& size, const VxGeVector3d& place, VxDb::BoolOperType operation) {
      const VxDbObjectId tool = box(size.x, size.y, size.z);
      VxDbObjectPointer<VxDb3dSolid>(tool, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation(place));
      EXPECT_EQ(combine(part, operation, tool), 0);
    };
    for (double x = -40; x < 40; x += 16)
    {
      put({8, 8, 14}, {x, 0, 8}, VxDb::kBoolUnite);
      put({4, 4, 40}, {x, 0, 0}, VxDb::kBoolSubtract);
      put({6, 6, 4}, {x, 0, 14}, VxDb::kBoolSubtract);
      put({9, 2, 6}, {x + 8, 0, 7}, VxDb::kBoolUnite);
    }
    return part;
  }
  // Returns ten overlapping boxes, united one by one.
  VxDbObjectId row()
  {
    const VxDbObjectId all = box(1, 1, 1);
    for (int i = 1; i < 10; ++i)
    {
      const VxDbObjectId next = box(1, 1, 1);
      VxDbObjectPointer<VxDb3dSolid>(next, VxDb::kForWrite)
        ->transformBy(VxGeMatrix3d::translation({0.5 * i, i % 2 * 0.5, 0}));
      EXPECT_EQ(combine(all, VxDb::kBoolUnite, next), 0);
    }
    return all;
  }
  static KelOwner<BODY> built(VxDbShHistory& history, VxDbShEvaluateCallback* listener)
  {
    BODY* body = nullptr;
    EXPECT_EQ(history.reevaluate(body, true, listener), 0);
    return KelOwner<BODY>(body);
  }
  // Picks the grip at this point of the step with this index, and returns the session.
  std::unique_ptr<VxGripSession> sideOf(const VxDbObjectId& solid, int step, const VxGePoint3d& place)
  {
    const VxDbEvalNodeId node = VxDbObjectPointer<VxDbShHistoryNode>(stepsOf(solid)[step])->nodeId();
    VxArray<VxDbFullSubentPath> paths;
    paths.append(VxDbFullSubentPath(solid, VxDbSubentId(VxDb::kClassSubentType, node, VxDbShHistoryNode::desc())));
    auto session = std::make_unique<VxGripSession>(paths, &m_view);
    int side = 0;
    while (side < session->grips().length() && !session->grips()[side]->point.isEqualTo(place))
      ++side;
    EXPECT_EQ(session->pick(side), 0);
    return session;
  }
  // Returns the position, the colour and the naming steps of each face, in the order of the body.
  static std::vector<std::string> facesOf(const BODY* body)
  {
    std::vector<std::string> faces;
    for (const auto& face : VxModeler::Topo::VxKelBody(body).getFaces())
    {
      VxGePoint3d point;
      VxGeVector3d normal;
      VxCmColor color;
      VxArray<UInt32> steps;
      face.isPlanar(&point, &normal);
      VxDbKel::getColor(face.entity(), color);
      VxDbAssocPersSubentManager::getStepIdsFromEntity(face.entity(), true, steps);
      std::string text = std::to_string(std::lround(normal.dotProduct(point.asVector()) * 1e3)) + " colour " +
                         std::to_string(color.colorIndex()) + " steps";
      for (const UInt32 step : steps)
        text += " " + std::to_string(step);
      faces.push_back(text);
    }
    return faces;
  }

private:
  const VxGiViewport m_view = VxGiViewport::along({1, 1, 1}, {0, 0, 1}, 0.01);
};

// A listener must be notified of each step, so the steps are made one by one. Without a listener, as during a drag, they are
// combined. The result must be the same.
TEST_F(Combinations, AreTheSameAsOneByOneInLessTime)
{
  const VxDbObjectId solid = plate(), first = stepsOf(solid)[0];
  const VxDbObjectPointer<VxDbShHistory> history(historyOf(solid), VxDb::kForWrite);
  EvaluationLog log;
  const KelOwner<BODY> together = built(*history.object(), nullptr), oneByOne = built(*history.object(), &log);
  EXPECT_NEAR(::volumeOf(together.get()), ::volumeOf(oneByOne.get()), 1e-6);
  EXPECT_EQ(facesOf(together.get()), facesOf(oneByOne.get()));
  const auto grow = [&] {
    const VxDbObjectPointer<VxDbShBox> box(first, VxDb::kForWrite);
    box->setLength(box->length() + 1e-3);
  };
  const auto booleans = [&](VxDbShEvaluateCallback* listener) {
    grow();
    return timesAsked("boolean", [&] { built(*history.object(), listener); });
  };
  EXPECT_LT(booleans(nullptr), booleans(&log));
}

// Booleans of bosses with bores are combined into a few operations. The result must be the same as one by one, also if a boss ends
// in the plane of another face.
TEST_F(Combinations, AreTheSameAsOneByOneWhereTheyOverlap)
{
  const VxDbObjectId solid = bosses();
  const VxDbObjectPointer<VxDbShHistory> history(historyOf(solid), VxDb::kForWrite);
  const VxArray<VxDbObjectId> steps = stepsOf(solid);
  EvaluationLog log;
  const auto grow = [&](int step, double by) {
    const VxDbObjectPointer<VxDbShBox> box(steps[step], VxDb::kForWrite);
    box->setWidth(box->width() + by);
  };
  const auto booleans = [&](VxDbShEvaluateCallback* listener) {
    grow(0, 1e-3);
    return timesAsked("boolean", [&] { built(*history.object(), listener); });
  };
  EXPECT_LT(2 * booleans(nullptr), booleans(&log));
  for (const double by : {0.0, 1.0, 11.0, 3.0})   // 1: flush with the plate; then wider
  {
    grow(1, by);
    const KelOwner<BODY> together = built(*history.object(), nullptr), oneByOne = built(*history.object(), &log);
    EXPECT_EQ(facesOf(together.get()), facesOf(oneByOne.get())) << by;
    EXPECT_NEAR(::volumeOf(together.get()), ::volumeOf(oneByOne.get()), 1e-6);
  }
}

// Two cuts remove the first box completely before a box elsewhere is united with it. The solid must then have no body.
TEST_F(Combinations, NothingIsUnitedWithNothing)
{
  const VxDbObjectId solid = box(2, 2, 2);
  const auto put = [&](double length, double x, VxDb::BoolOperType operation) {
    const VxDbObjectId tool = box(length, 3, 3);
    VxDbObjectPointer<VxDb3dSolid>(tool, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({x, 0, 0}));
    EXPECT_EQ(combine(solid, operation, tool), 0);
  };
  put(1, 0.75, VxDb::kBoolSubtract);
  put(1.5, 0, VxDb::kBoolSubtract);
  put(1, 9, VxDb::kBoolUnite);
  for (const VxDbObjectId& step : stepsOf(solid))
    if (const VxDbObjectPointer<VxDbShBox> cut(step, VxDb::kForWrite); cut && cut->length() == 1.5)
      cut->setLength(3);
  EXPECT_EQ(rebuild(solid), Velt::NoFinalBody);
}

// When a size changes, only the steps that it affects are computed again. The result must be the same as one by one, whichever step
// has changed.
TEST_F(Combinations, ChangedSizesCountInEveryStep)
{
  const VxDbObjectId solid = plate();
  const VxDbObjectId steps = historyOf(solid);
  int boxes = 0;
  for (const VxDbObjectId& step : stepsOf(solid))
  {
    double length = 0;
    if (const VxDbObjectPointer<VxDbShBox> box(step, VxDb::kForWrite); box)
      box->setLength(length = box->length() + 1);
    if (length == 0)
      continue;
    ++boxes;
    ASSERT_EQ(rebuild(solid), 0);
    const double together = volumeAt(solid);
    const VxDbObjectPointer<VxDbShHistory> history(steps, VxDb::kForWrite);
    EvaluationLog log;
    const KelOwner<BODY> again = built(*history.object(), nullptr), oneByOne = built(*history.object(), &log);
    EXPECT_NEAR(together, ::volumeOf(oneByOne.get()), 1e-6);
    EXPECT_EQ(facesOf(again.get()), facesOf(oneByOne.get()));
  }
  EXPECT_EQ(boxes, rows * toolsPerRow + 2);
}

// During a drag each sample has another size, but most of the solid is unchanged, wherever the step is in its history. So a sample
// must take fewer booleans than making all steps one by one.
TEST_F(Combinations, DragsReuseUnchangedSteps)
{
  const VxDbObjectId chain = row(), other = row();
  const std::unique_ptr<VxGripSession> session = sideOf(chain, 0, {-0.5, 0, -0.5});
  double growth = 0, length = 1;
  const auto drag = [&] { EXPECT_EQ(session->drag({growth -= 1e-3, 0, 0}), 0); };
  const auto rebuildAll = [&] {
    EvaluationLog log;
    VxDbObjectPointer<VxDbShBox>(stepsOf(other)[0], VxDb::kForWrite)->setLength(length += 1e-3);
    EXPECT_EQ(rebuild(other, &log), 0);
  };
  drag();
  EXPECT_LE(2 * timesAsked("boolean", drag), timesAsked("boolean", rebuildAll));
  const double shown = shapeOf(*static_cast<VxDb3dSolid*>(const_cast<VxDbEntity*>(session->image()))).volume;
  const double before = volumeAt(chain);
  ASSERT_EQ(session->commit(), 0);
  EXPECT_NEAR(volumeAt(chain), shown, 1e-9);
  EXPECT_NEAR(shown, before - growth, 1e-9);
}

// The steps before the one that is dragged must not be computed again for each sample.
TEST_F(Combinations, DragsBeginAtTheirStep)
{
  const VxDbObjectId solid = box(200, 20, 10);
  for (int i = 0; i < 12; ++i)
  {
    const VxDbObjectId pin = box(4, 4, 14);
    VxDbObjectPointer<VxDb3dSolid>(pin, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({i * 15.0 - 90, 0, 5}));
    EXPECT_EQ(combine(solid, VxDb::kBoolUnite, pin), 0);
  }
  const VxArray<VxDbObjectId> steps = stepsOf(solid);
  int last = steps.length() - 1;
  while (!VxDbObjectPointer<VxDbShBox>(steps[last]))
    --last;
  const std::unique_ptr<VxGripSession> plate = sideOf(solid, 0, {-100, 0, -5}), pin = sideOf(solid, last, {73, 0, -2});
  double growth = 0;
  const auto drag = [&growth](VxGripSession& session) { EXPECT_EQ(session.drag({growth -= 1e-3, 0, 0}), 0); };
  EXPECT_TRUE(takesAtMost(
    0.7, [&] { drag(*pin); }, [&] { drag(*plate); }));
}

}   // namespace
