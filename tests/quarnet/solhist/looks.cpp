// Colours and materials that survive every change of a solid's steps.
#include "../modelledSolids.h"
#include "dbDictionary.h"
#include "dbStyle.h"
#include "dbUndo.h"
#include "recordedSolids.h"
#include "solhist/primitiveIndex.h"

namespace {

// Paints faces of recorded box solids or gives them a material, then changes their steps and
// checks that each face still looks as expected. The tests paint through paintTop or a local
// lambda, change the first step with setHeight, which also rebuilds, and read the result back by
// face direction with colorsTowards. Cuts, unions, undo and a round trip through drawing files
// come in between.
const VxGeVector3d up(0, 0, 1);
// Larger than the colour indices used here, so it comes last in a sorted list, as in {5, 5, none}.
constexpr UInt16 none = 999;

class Looks : public RecordedSolids
{
protected:
  // Of all faces towards a side, each once; `none` for those without a colour of their own.
  static std::vector<UInt16> colorsTowards(const VxDbObjectId& id, const VxGeVector3d& side)
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id);
    std::vector<UInt16> colors;
    const auto faces = facesTowards(*solid.object(), side);
    for (int i = 0; i < faces.count(); ++i)
    {
      VxCmColor color;
      // A nonzero status means that the face has no colour of its own, and `color` is then not
      // read.
      colors.push_back(solid->getSubentColor(faces[i], color) ? none : color.colorIndex());
    }
    return colors;
  }
  static Velt::ErrorStatus paintTop(const VxDbObjectId& id, UInt16 color)
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    // Takes the first face found, so the solid needs at least one face on top, and a divided top
    // is painted only in part.
    return solid->setSubentColor(facesTowards(*solid.object(), up)[0], VxCmColor::fromIndex(color));
  }
  static void setHeight(const VxDbObjectId& id, double height)
  {
    // The first step must be the box. The temporary pointer lets go of it at the end of this
    // statement, before the rebuild.
    VxDbObjectPointer<VxDbShBox>(stepsOf(id)[0], VxDb::kForWrite)->setHeight(height);
    EXPECT_EQ(rebuild(id), 0);
  }
};

using Colors = std::vector<UInt16>;

TEST_F(Looks, faceKeepsItsColour)
{
  const VxDbObjectId cube = box(10, 10, 10);
  ASSERT_EQ(paintTop(cube, 1), 0);
  EXPECT_EQ(stepsOf(cube).length(), 2);
  setHeight(cube, 20);
  EXPECT_EQ(colorsTowards(cube, up), Colors{1});
  EXPECT_EQ(colorsTowards(cube, -up), Colors{none});
  ASSERT_EQ(paintTop(cube, 5), 0);
  // The second colour goes into the step that the first one added, so the count stays at 2.
  EXPECT_EQ(stepsOf(cube).length(), 2);
  EXPECT_EQ(colorsTowards(cube, up), Colors{5});

  const VxDbObjectId tool = box(4, 20, 4);
  // The cube now reaches up to z = 10 and the tool spans z = 8 to 12, so it cuts a groove along y.
  // Two strips of the painted top remain, and the floor at z = 8 comes from the unpainted tool:
  // {5, 5, none}.
  VxDbObjectPointer<VxDb3dSolid>(tool, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({0, 0, 10}));
  ASSERT_EQ(combine(cube, VxDb::kBoolSubtract, tool), 0);
  for (const bool rebuilt : {false, true})
  {
    if (rebuilt)
    {
      EXPECT_EQ(rebuild(cube), 0);
    }
    Colors colors = colorsTowards(cube, up);
    std::sort(colors.begin(), colors.end());
    EXPECT_EQ(colors, (Colors{5, 5, none}));
  }
  for (const bool isText : {false, true})
  {
    VxDbDatabase read(false);
    const VxString path = file(isText ? "looks.dxf" : "looks.dwg");
    ASSERT_EQ(isText ? drawing->saveDxf(path) : drawing->saveDrawing(path), 0);
    ASSERT_EQ(isText ? read.readDxf(path) : read.readDrawing(path), 0);
    const VxDbObjectId there = counterpart(read, cube);
    // Makes the colours depend on the steps that were read, not just on the finished body in the
    // file.
    EXPECT_EQ(rebuild(there), 0);
    Colors colors = colorsTowards(there, up);
    std::sort(colors.begin(), colors.end());
    EXPECT_EQ(colors, (Colors{5, 5, none}));
  }
}

// Which carry the colour themselves; parts of other steps have none of their own.
TEST_F(Looks, facesOfExplicitBodies)
{
  const VxDbObjectId cube = box(10, 10, 10), pin = box(4, 4, 20, false);
  ASSERT_EQ(combine(cube, VxDb::kBoolUnite, pin), 0);
  const auto paintTopOf = [&](int place, UInt16 color) {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    // A box of the pin's size in memory supplies the index of the top face, to which the place of
    // the step is then added.
    const VxDbSubentId onPin = facesTowards(*::box(4, 4, 20), up)[0];
    return solid->setSubentColor(PrimitiveIndex::with(onPin, place), VxCmColor::fromIndex(color));
  };
  EXPECT_EQ(paintTopOf(1, 1), 150);
  EXPECT_EQ(paintTopOf(2, 1), 0);
  // Box, pin and union; the colour adds no step here, unlike in paintTop.
  EXPECT_EQ(stepsOf(cube).length(), 3);
  const auto expectColors = [&](Colors expected) {
    Colors colors = colorsTowards(cube, up);
    std::sort(colors.begin(), colors.end());
    EXPECT_EQ(colors, expected);
  };
  expectColors({1, none});
  // The cube's top rises only to z = 6, so the pin, which ends at z = 10, still has its own top
  // face.
  setHeight(cube, 12);
  expectColors({1, none});
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_EQ(paintTopOf(2, 3), 0);
  expectColors({3, none});
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  // After the rebuild, colour 1 can only come from the pin's step, so undo must have restored it
  // there too.
  EXPECT_EQ(rebuild(cube), 0);
  expectColors({1, none});
}

TEST_F(Looks, colourOfTheWhole)
{
  const VxDbObjectId cube = box(10, 10, 10);
  ASSERT_EQ(paintTop(cube, 5), 0);
  VxDbObjectPointer<VxDb3dSolid>(cube, VxDb::kForWrite)->setColorIndex(3, false);
  setHeight(cube, 5);
  EXPECT_EQ(colorsTowards(cube, up), Colors{5});
  VxDbObjectPointer<VxDb3dSolid>(cube, VxDb::kForWrite)->setColorIndex(3, true);
  setHeight(cube, 6);
  // Faces may take the new colour or lose their own, but the earlier 5 must not return with the
  // rebuild.
  for (const UInt16 color : colorsTowards(cube, {}))
    EXPECT_TRUE(color == 3 || color == none) << color;
}

TEST_F(Looks, materialComesAndGoes)
{
  auto* material = new VxDbMaterial;
  VxDbObjectId oak;
  {
    VxDbObjectPointer<VxDbDictionary> materials(drawing->materialDictionaryId(), VxDb::kForWrite);
    // The dictionary takes over the material and fills in its id, so the pointer is afterwards
    // closed, not deleted.
    ASSERT_EQ(materials->setAt(L"Oak", material, oak), 0);
    material->close();
  }
  const VxDbObjectId cube = box(10, 10, 10);
  const auto coverTop = [&](const VxDbObjectId& with) {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    return solid->setSubentMaterial(facesTowards(*solid.object(), up)[0], with);
  };
  const auto ofTop = [&] {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube);
    VxDbObjectId found;
    // The status is ignored: `found` starts as null, which stands for a face without a material.
    solid->imp()->getSubentMaterial(facesTowards(*solid.object(), up)[0], found);
    return found;
  };
  ASSERT_EQ(coverTop(oak), 0);
  setHeight(cube, 5);
  EXPECT_EQ(ofTop(), oak);
  EXPECT_EQ(stepsOf(cube).length(), 2);
  ASSERT_EQ(coverTop({}), 0);
  // Taking the material away also removes the step that was added for it, leaving the box alone.
  EXPECT_EQ(stepsOf(cube).length(), 1);
  setHeight(cube, 6);
  EXPECT_TRUE(ofTop().isNull());
  EXPECT_NEAR(volumeAt(cube), 600, 1e-9);
}

}   // namespace
