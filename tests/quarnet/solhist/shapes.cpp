// Tests of every primitive as a step of a history: made, changed, saved and moved.
#include "recordedSolids.h"

#include "dbFile.h"
#include "dbResbuf.h"
#include "solhist/nodes/dbShChamfer.h"
#include "solhist/nodes/dbShCylinder.h"
#include "solhist/nodes/dbShFillet.h"
#include "solhist/nodes/dbShLoft.h"
#include "solhist/nodes/dbShPyramid.h"
#include "solhist/nodes/dbShRevolve.h"
#include "solhist/nodes/dbShSphere.h"
#include "solhist/nodes/dbShSubentDisplay.h"
#include "solhist/nodes/dbShSweep.h"
#include "solhist/nodes/dbShTorus.h"
#include "solhist/nodes/dbShWedge.h"

#include <functional>

namespace {

template<class Node, class Value>
std::function<void(VxDbObject&)> change(Velt::ErrorStatus (Node::*set)(Value), Value value)
{
  return [=](VxDbObject& node) {
    Node* const typed = Node::cast(&node);
    // A history whose first step is of another class ends the change here.
    ASSERT_NE(typed, nullptr);
    EXPECT_EQ((typed->*set)(value), 0);
  };
}

// One row of the table: how the solid is made, its volume, the change to its first step, and the
// volume that must follow from it.
struct Shape
{
  const char* name;
  std::function<Velt::ErrorStatus(VxDb3dSolid&)> make;
  double volume;
  std::function<void(VxDbObject&)> change;
  double changed;
};

// The volumes follow from the usual formulas. The cone has 10 * pi / 3 * (16 + 8 + 4) = 293.215,
// and with its top shrunk to a point 10 * pi / 3 * 16 = 167.552. The base of the pyramid is a
// square with corners at radius 5, so 50 * 10 / 3 = 166.667; with 64 sides it comes close to a
// cone.
const Shape shapes[] = {
  {"box", [](VxDb3dSolid& s) { return s.createBox(10, 4, 2); }, 80, change(&VxDbShBox::setLength, 20.0), 160},
  {"wedge", [](VxDb3dSolid& s) { return s.createWedge(10, 4, 2); }, 40, change(&VxDbShWedge::setXLength, 20.0), 80},
  {"mirrored wedge", [](VxDb3dSolid& s) { return s.createWedge(-10, 4, 2); }, 40,
   change(&VxDbShWedge::setXLength, 20.0), 80},
  {"cylinder", [](VxDb3dSolid& s) { return s.createFrustum(10, 3, 3, 3); }, 282.743,
   change(&VxDbShCylinder::setHeight, 5.0), 141.372},
  {"elliptic cylinder", [](VxDb3dSolid& s) { return s.createFrustum(10, 3, 2, 3); }, 188.496,
   change(&VxDbShCylinder::setXRadius, 6.0), 376.991},
  {"cone", [](VxDb3dSolid& s) { return s.createFrustum(10, 4, 4, 2); }, 293.215,
   change(&VxDbShCone::setTopXRadius, 0.0), 167.552},
  {"sphere", [](VxDb3dSolid& s) { return s.createSphere(3); }, 113.097, change(&VxDbShSphere::setRadius, 1.0), 4.18879},
  {"torus", [](VxDb3dSolid& s) { return s.createTorus(5, 2); }, 394.784, change(&VxDbShTorus::setMinorRadius, 1.0),
   98.696},
  {"lemon", [](VxDb3dSolid& s) { return s.createTorus(-1, 3); }, 42.944, change(&VxDbShTorus::setMajorRadius, 5.0),
   888.264},
  {"pyramid", [](VxDb3dSolid& s) { return s.createPyramid(10, 4, 5, 0); }, 166.667,
   change(&VxDbShPyramid::setSides, 64), 261.379},
};

}   // namespace

TEST_F(RecordedSolids, ShapesAreRebuiltFromTheirNumbers)
{
  const VxString path = file("drawing");
  for (const Shape& shape : shapes)
  {
    SCOPED_TRACE(shape.name);
    // The volumes in the table are rounded to about six digits, so the tolerance is relative.
    const auto near = [](double volume) { return volume * 1e-5; };
    const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
    {
      const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
      solid->setRecordHistory(true);
      ASSERT_EQ(shape.make(*solid.object()), 0);
    }
    EXPECT_NEAR(volumeAt(id), shape.volume, near(shape.volume));
    // Changes the first step and rebuilds, so the new volume can only come from the recorded
    // history.
    const auto changeAndRebuild = [&](const VxDbObjectId& solid) {
      shape.change(*VxDbObjectPointer<VxDbObject>(stepsOf(solid)[0], VxDb::kForWrite).object());
      EXPECT_EQ(rebuild(solid), 0);
      EXPECT_NEAR(volumeAt(solid), shape.changed, near(shape.changed));
    };
    // Only the copies that were read are changed here. The drawing keeps the original shape for
    // the second format and for the scaling below.
    for (const bool isText : {false, true})
    {
      ASSERT_EQ(isText ? drawing->saveDxf(path) : drawing->saveDrawing(path), 0);
      VxDbDatabase read(false);
      host().setWorkingDatabase(&read);
      ASSERT_EQ(isText ? read.readDxf(path) : read.readDrawing(path), 0);
      changeAndRebuild(counterpart(read, id));
      // Comes before the end of the block, which destroys the drawing that was read.
      host().setWorkingDatabase(drawing.get());
    }
    EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->transformBy(VxGeMatrix3d::scaling(2)), 0);
    // A rebuild must keep the scale, although the numbers in the step may be those of the unscaled
    // shape: twice the size gives 8 times the volume.
    EXPECT_EQ(rebuild(id), 0);
    EXPECT_NEAR(volumeAt(id), 8 * shape.volume, near(8 * shape.volume));
    // Back to the original size, so that the changed volume of the table applies again.
    EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->transformBy(VxGeMatrix3d::scaling(0.5)), 0);
    changeAndRebuild(id);
  }
}

// A block that was drilled by a cylinder must follow when the cylinder becomes elliptical.
TEST_F(RecordedSolids, DrilledBlock)
{
  const VxDbObjectId block = box(10, 10, 10), drill = post(*drawing, new VxDb3dSolid);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(drill, VxDb::kForWrite);
    solid->setRecordHistory(true);
    ASSERT_EQ(solid->createFrustum(20, 2, 2, 2), 0);
  }
  // The drill is longer than the block, so the hole goes through: 1000 - pi * 2 * 2 * 10 =
  // 874.336. With one radius set to 3 it is 1000 - pi * 3 * 2 * 10 = 811.504.
  ASSERT_EQ(combine(block, VxDb::kBoolSubtract, drill), 0);
  EXPECT_NEAR(volumeAt(block), 874.336, 1e-3);
  // Step 0 is the block, step 1 the cylinder that was subtracted from it.
  EXPECT_EQ(VxDbObjectPointer<VxDbShCylinder>(stepsOf(block)[1], VxDb::kForWrite)->setXRadius(3), 0);
  EXPECT_EQ(rebuild(block), 0);
  EXPECT_NEAR(volumeAt(block), 811.504, 1e-3);
}

// The major and minor radius are found by their lengths, whichever axis they belong to. The top of a cone keeps its
// proportion to the base.
TEST(ConeNode, RadiiByAxis)
{
  VxDbShCone cone;
  cone.setXRadius(4);
  cone.setYRadius(2);
  cone.setTopXRadius(2);
  // The top is half as wide as the base along x, so along y it is half of 2.
  EXPECT_EQ(cone.topMinorRadius(), 1);
  // The larger radius is the one along x. It grows from 4 to 6 and the top with it from 2 to 3,
  // while the y axis keeps its values.
  cone.setMajorRadius(6);
  EXPECT_EQ(cone.topXRadius(), 3);
  EXPECT_EQ(cone.topMinorRadius(), 1);
  cone.setBaseRadius(5);
  EXPECT_FALSE(cone.isElliptical());
  VxDbShCylinder cylinder;
  cylinder.setXRadius(4);
  cylinder.setYRadius(4);
  // With equal radii the one along y counts as the major one, so x keeps its 4.
  cylinder.setMajorRadius(6);
  EXPECT_EQ(cylinder.xRadius(), 4);
  EXPECT_EQ(cylinder.yRadius(), 6);
}

TEST(ShapeNodes, RecordsLackNothing)
{
  // Writes a node, takes one group out of the chain and reads the rest into a new node of the same
  // class. Returns the status of the reader and hands out its message.
  const auto readWithout = [](const VxDbObject& node, int code, VxString& complaint) {
    VxLyDxfOutFiler out(nullptr);
    EXPECT_EQ(node.dxfOutFields(&out), 0);
    resbuf* const chain = out.getResbuf();
    resbuf* last = nullptr;   // last group with this code
    // Looks one item ahead and so remembers the item in front of the last match, which is the one
    // needed to unlink it.
    for (resbuf* item = chain; item && item->next; item = item->next)
      if (item->next->type == code)
        last = item;
    EXPECT_NE(last, nullptr);
    resbuf* const gone = last->next;
    last->next = gone->next;
    // Cut loose from the rest, so that each of the two releases below frees its own items only.
    gone->next = nullptr;
    VxLyDxfInFiler in(nullptr, chain);
    const std::unique_ptr<VxDbObject> read(static_cast<VxDbObject*>(node.isA()->create()));
    read->dxfInFields(&in);
    complaint = in.errorText();
    vxutRelRb(gone);
    vxutRelRb(chain);
    return in.filerStatus();
  };
  const VxDbShCylinder cylinder;
  const VxDbShPyramid pyramid;
  const VxDbShCone cone;
  const VxDbShFillet fillet;
  const VxDbShChamfer chamfer;
  const VxDbShSubentColor color;
  const VxDbShSweep sweep;
  const VxDbShRevolve revolve;
  const VxDbShLoft loft;
  // The loft appears three times, because three of its groups are tried one after the other.
  for (const auto& [node, code] : {std::pair<const VxDbObject*, int>(&cylinder, 43),
                                   {&pyramid, 92},
                                   {&cone, 100},
                                   {&fillet, 96},
                                   {&chamfer, 42},
                                   {&color, 92},
                                   {&sweep, 93},
                                   {&revolve, 41},
                                   {&loft, 92},
                                   {&loft, 95},
                                   {&loft, 98}})
  {
    VxString complaint;
    EXPECT_EQ(readWithout(*node, code, complaint), Velt::MissingGroup);
    // The message must name the missing code, except for code 100, where only the status is
    // checked.
    EXPECT_TRUE(code == 100 || vxToUtf8(complaint.c_str()).find(std::to_string(code)) != std::string::npos);
  }
}
