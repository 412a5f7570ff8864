// Rows of booleans, worked out together where their tools stand apart.
#include "costs.h"
#include "kelAttribs.h"
#include "kernel/kelOwner.h"
#include "naming/dbAssocPersSubentManager.h"
#include "recordedSolids.h"

namespace {

constexpr int rows = 2, toolsPerRow = 3;

class Combinations : public RecordedSolids
{
protected:
  // A plate with pins and holes in turn, row by row, and a groove through all of them. Every third pin is painted.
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
  static KelOwner<BODY> built(VxDbShHistory& history, VxDbShEvaluateCallback* listener)
  {
    BODY* body = nullptr;
    EXPECT_EQ(history.reevaluate(body, true, listener), 0);
    return KelOwner<BODY>(body);
  }
  // Where each face lies, its colour and the steps that made it, in the order of the body.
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
};

// Who listens hears of each step on its own. Dragging a size, where nobody does, builds the solid anew for every sample.
TEST_F(Combinations, AreTheSameAsOneByOneInLessTime)
{
  const VxDbObjectPointer<VxDbShHistory> history(historyOf(plate()), VxDb::kForWrite);
  Heard heard;
  const KelOwner<BODY> together = built(*history.object(), nullptr), oneByOne = built(*history.object(), &heard);
  EXPECT_NEAR(::volumeOf(together.get()), ::volumeOf(oneByOne.get()), 1e-6);
  EXPECT_EQ(facesOf(together.get()), facesOf(oneByOne.get()));
  EXPECT_TRUE(takesAtMost(
    0.8, [&] { built(*history.object(), nullptr); }, [&] { built(*history.object(), &heard); }));
}

}   // namespace
