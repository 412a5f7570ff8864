// Tests that colours and materials of faces survive every change of the steps of a solid.
#include "../modelledSolids.h"
#include "dbAdaptors.h"
#include "dbClone.h"
#include "dbDictionary.h"
#include "dbStyle.h"
#include "dbUndo.h"
#include "giMapper.h"
#include "kelAttribs.h"
#include "recordedSolids.h"
#include "solhist/primitiveIndex.h"
#include "throughFile.h"

namespace {

// Paints faces of recorded solids or gives them materials and mappers, then changes steps,
// rebuilds, undoes, copies or saves the solids and checks the same faces again. Such a look is
// kept either in an explicit body or in a step of its own, so the tests compare the number of
// steps as well as the result. A rebuild makes the body anew from the steps, which is why most
// checks follow one: it shows that the look was recorded and not only set on the body. Faces are
// looked up again by direction or position after a change instead of by a stored id.
const VxGeVector3d up(0, 0, 1);
// This cannot be mistaken for the index of a colour, because setColorIndex already refuses 257.
constexpr UInt16 none = 999;

// The helpers open the solid themselves and close it on return, so a test can call them one after
// another but should not hold the solid open for writing meanwhile.
class ColoursAndMaterials : public RecordedSolids
{
protected:
  // Returns the colours of all faces with this normal, or `none` for faces without a colour of their own.
  static std::vector<UInt16> colorsTowards(const VxDbObjectId& id, const VxGeVector3d& side)
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id);
    std::vector<UInt16> colors;
    // A zero vector as the side gives the faces of all directions. The order follows facesTowards,
    // so tests that expect several colours sort them first.
    const auto faces = facesTowards(*solid.object(), side);
    for (int i = 0; i < faces.count(); ++i)
    {
      VxCmColor color;
      colors.push_back(solid->getSubentColor(faces[i], color) ? none : color.colorIndex());
    }
    return colors;
  }
  // Paints just the first face that looks up. Where a solid has several, paintFace selects one by
  // a point.
  static Velt::ErrorStatus paintTop(const VxDbObjectId& id, UInt16 color)
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    return solid->setSubentColor(facesTowards(*solid.object(), up)[0], VxCmColor::fromIndex(color));
  }
  // The point must lie on the wanted face. For a box of height 10 around the origin, the top is at
  // z = 5.
  static Velt::ErrorStatus paintFace(const VxDbObjectId& id, const VxGePoint3d& at, UInt16 color)
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    return solid->setSubentColor(faceAt(*solid.object(), at), VxCmColor::fromIndex(color));
  }
  // A mapper whose projection is 0 would look like none, so the tests use 3 and 4.
  static int projection(const VxDbObjectId& id)   // of the mapper on the top face, or 0 if there is none
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id);
    VxGiMapper mapper;
    return solid->getSubentMaterialMapper(facesTowards(*solid.object(), up)[0], mapper) ? 0 : int(mapper.projection);
  }
  // The names must differ if a test needs two materials at once, since the name is the key in the
  // dictionary.
  VxDbObjectId newMaterial(const wchar_t* name = L"Oak")
  {
    auto* const material = new VxDbMaterial;
    VxDbObjectId id;
    const VxDbObjectPointer<VxDbDictionary> materials(drawing->materialDictionaryId(), VxDb::kForWrite);
    EXPECT_EQ(materials->setAt(name, material, id), 0);
    // The new material is closed here so that tests can open it again by its id, for example to
    // erase it.
    material->close();
    return id;
  }
  // Step 0 must be a box. The temporary pointer closes the step at the end of its statement,
  // before the rebuild needs it.
  static void setHeight(const VxDbObjectId& id, double height)
  {
    VxDbObjectPointer<VxDbShBox>(stepsOf(id)[0], VxDb::kForWrite)->setHeight(height);
    EXPECT_EQ(rebuild(id), 0);
  }
};

using Colors = std::vector<UInt16>;

TEST_F(ColoursAndMaterials, faceKeepsItsColour)
{
  const VxDbObjectId cube = box(10, 10, 10);
  ASSERT_EQ(paintTop(cube, 1), 0);
  // The steps are the box and the colour. Painting the same face again below replaces the colour
  // instead of adding a third step.
  EXPECT_EQ(stepsOf(cube).length(), 2);
  setHeight(cube, 20);
  EXPECT_EQ(colorsTowards(cube, up), Colors{1});
  EXPECT_EQ(colorsTowards(cube, -up), Colors{none});
  ASSERT_EQ(paintTop(cube, 5), 0);
  EXPECT_EQ(stepsOf(cube).length(), 2);
  EXPECT_EQ(colorsTowards(cube, up), Colors{5});

  const VxDbObjectId tool = box(4, 20, 4);
  // With the height 20 the cube ends at z = 10, and the tool spans z = 8 to 12 and more than the
  // whole depth. It cuts a slot that splits the top in two.
  VxDbObjectPointer<VxDb3dSolid>(tool, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({0, 0, 10}));
  ASSERT_EQ(combine(cube, VxDb::kBoolSubtract, tool), 0);
  for (const bool rebuilt : {false, true})
  {
    // The first pass checks the body that the boolean left, the second the one made again from the
    // steps.
    if (rebuilt)
    {
      EXPECT_EQ(rebuild(cube), 0);
    }
    Colors colors = colorsTowards(cube, up);
    std::sort(colors.begin(), colors.end());
    // Both halves of the top inherit 5, and the floor of the slot comes from the unpainted tool.
    // Sorting puts `none` last.
    EXPECT_EQ(colors, (Colors{5, 5, none}));
  }
  for (const bool isText : {false, true})
  {
    VxDbDatabase read(false);
    const VxString path = file(isText ? "looks.dxf" : "looks.dwg");
    ASSERT_EQ(throughFile(*drawing, path, isText, read), 0);
    const VxDbObjectId there = counterpart(read, cube);
    // Rebuilding the solid that was read shows that the file holds the colour in the steps and not
    // merely on the body.
    EXPECT_EQ(rebuild(there), 0);
    Colors colors = colorsTowards(there, up);
    std::sort(colors.begin(), colors.end());
    EXPECT_EQ(colors, (Colors{5, 5, none}));
  }
}

// Painting a face also paints its edges. An edge between two faces has the colour that was set last, also after a face
// was painted again.
TEST_F(ColoursAndMaterials, lastColourStays)
{
  const VxDbObjectId cube = box(10, 10, 10);
  const VxGePoint3d right(5, 0, 0), back(0, 5, 0), between(5, 5, 0);
  for (const auto& [face, color] : {std::pair(right, 1), {back, 2}, {right, 3}})
    ASSERT_EQ(paintFace(cube, face, color), 0);
  // There is one step for the box and one for each painted face, so the third painting replaced
  // the first. It must still count as the latest: kept in its old place, it would be followed by
  // the colour of the back, and the edge would get 2.
  EXPECT_EQ(stepsOf(cube).length(), 3);
  // The height 10 rebuilds without a change. With 20 the edge still passes through the same point,
  // because the box grows evenly in both directions.
  for (const double height : {10, 20})
  {
    setHeight(cube, height);
    const VxDbObjectPointer<VxDb3dSolid> solid(cube);
    VxCmColor color;
    EXPECT_EQ(solid->getSubentColor(edgesAt(*solid.object(), &between)[0], color), 0);
    EXPECT_EQ(color.colorIndex(), 3);
  }
}

// The floors of two pockets keep their colours, also while both lie in the same plane.
TEST_F(ColoursAndMaterials, floorsOfPocketsKeepTheirs)
{
  const VxDbObjectId block = box(10, 10, 10);
  for (const double side : {-1, 1})
  {
    // The tools have the heights 4 and 6 and are centred on z = 5, so the floors are at z = 3 for
    // x from -2 to 0 and at z = 2 for x from 0 to 2.
    const VxDbObjectId tool = box(2, 4, 5 + side);
    VxDbObjectPointer<VxDb3dSolid>(tool, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({side, 0, 5}));
    ASSERT_EQ(combine(block, VxDb::kBoolSubtract, tool), 0);
  }
  ASSERT_EQ(paintFace(block, {-1, 0, 3}, 1), 0);
  ASSERT_EQ(paintFace(block, {1, 0, 2}, 5), 0);
  for (const double height : {4, 6, 4})
  {
    // Step 3 is the second tool, after the block, the first tool and the first boolean. With the
    // height 4 its floor rises to z = 3 and lies beside the other in one plane, and with 6 it goes
    // back to z = 2.
    VxDbObjectPointer<VxDbShBox>(stepsOf(block)[3], VxDb::kForWrite)->setHeight(height);
    EXPECT_EQ(rebuild(block), 0);
    Colors colors = colorsTowards(block, up);
    std::sort(colors.begin(), colors.end());
    // `none` is the rest of the top of the block around the pockets.
    EXPECT_EQ(colors, (Colors{1, 5, none})) << height;
  }
}

// A colour on a face of a step is stored in the step if it is an explicit body, and otherwise as a new step right after
// it.
TEST_F(ColoursAndMaterials, facesOfSteps)
{
  const VxDbObjectId cube = box(10, 10, 10), pin = box(4, 4, 20, false);
  // This gives three steps: the box, the explicit body of the pin and the boolean.
  ASSERT_EQ(combine(cube, VxDb::kBoolUnite, pin), 0);
  const VxDbSubentId top = facesTowards(*::box(4, 4, 20), up)[0];   // the same for any box
  // The place counts steps from 1, so 1 is the box and 2 the pin.
  const auto paint = [&](int place, UInt16 color) {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    return solid->setSubentColor(PrimitiveIndex::with(top, place), VxCmColor::fromIndex(color));
  };
  const auto expectColors = [&](Colors expected, int steps) {
    Colors colors = colorsTowards(cube, up);
    std::sort(colors.begin(), colors.end());
    EXPECT_EQ(colors, expected);
    EXPECT_EQ(stepsOf(cube).length(), steps);
  };
  // Place 3 is the boolean, whose faces cannot be painted this way.
  EXPECT_EQ(paint(3, 1), Velt::InvalidInput);
  EXPECT_EQ(paint(2, 1), 0);
  // The two faces that look up are the end of the pin at z = 10 and the top of the cube around it.
  // The count stays at 3 because the explicit body keeps the colour itself.
  expectColors({1, none}, 3);
  setHeight(cube, 12);
  expectColors({1, none}, 3);
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_EQ(paint(2, 3), 0);
  expectColors({3, none}, 3);
  // This takes back the colour 3 in the explicit body. The rebuild then shows that the step itself
  // has 1 again, not just the solid.
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_EQ(rebuild(cube), 0);
  expectColors({1, none}, 3);

  EXPECT_EQ(paint(1, 5), 0);
  // The box is no explicit body, so its colour becomes a fourth step.
  expectColors({1, 5}, 4);
  // The height 8 puts the top of the cube at z = 4. The point (4, 0, 4) used below lies on it and
  // outside the pin, which ends at x = 2.
  setHeight(cube, 8);
  expectColors({1, 5}, 4);
  EXPECT_EQ(paint(1, 6), 0);
  expectColors({1, 6}, 4);
  {
    // The block closes the solid again before the next painting opens it for writing.
    const VxDbObjectPointer<VxDb3dSolid> solid(cube);
    VxCmColor color;
    EXPECT_EQ(solid->getSubentColor(PrimitiveIndex::with(top, 1), color), 0);
    EXPECT_EQ(color.colorIndex(), 6);
  }
  // Painting the corresponding face of the solid replaces this colour.
  EXPECT_EQ(paintFace(cube, {4, 0, 4}, 7), 0);
  expectColors({1, 7}, 4);
  // Painting the face of the step wins in turn over the colour set through the solid, again
  // without another step.
  EXPECT_EQ(paint(1, 8), 0);
  expectColors({1, 8}, 4);
  EXPECT_EQ(rebuild(cube), 0);
  expectColors({1, 8}, 4);
}

// The top of the pin is not part of the solid. Its side is the wall of the hole, so it has the colour of this wall.
TEST_F(ColoursAndMaterials, facesOfExplicitBodies)
{
  const VxDbObjectId cube = box(10, 10, 10), pin = box(4, 4, 20, false);
  ASSERT_EQ(combine(cube, VxDb::kBoolSubtract, pin), 0);
  // Gives a face of the pin as a face of step 2, whether or not it survives in the solid.
  const auto ofPin = [](const VxGeVector3d& side) {
    return PrimitiveIndex::with(facesTowards(*::box(4, 4, 20), side)[0], 2);
  };
  // The point is on the wall of the hole, as the pin reaches from x = -2 to 2. This call comes
  // first because paintFace opens the solid itself, while the pointer below keeps it open to the
  // end.
  EXPECT_EQ(paintFace(cube, {2, 0, 0}, 5), 0);
  const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
  EXPECT_EQ(solid->setSubentColor(ofPin(up), VxCmColor::fromIndex(1)), 0);
  // The top gives back the colour 1 that was set on it although the boolean removed it. The side
  // was never painted as such and gets its 5 from the wall.
  for (const auto& [face, expected] : {std::pair(ofPin(up), 1), {ofPin({1, 0, 0}), 5}})
  {
    VxCmColor color;
    EXPECT_EQ(solid->getSubentColor(face, color), 0);
    EXPECT_EQ(color.colorIndex(), expected);
  }
}

TEST_F(ColoursAndMaterials, materialsOfFacesOfSteps)
{
  const VxDbObjectId oak = newMaterial(), cube = box(10, 10, 10), pin = box(4, 4, 20, false);
  ASSERT_EQ(combine(cube, VxDb::kBoolUnite, pin), 0);
  const VxDbSubentId top = facesTowards(*::box(4, 4, 20), up)[0];   // the same for any box
  VxGiMapper round;
  round.projection = 3;
  // Each step first gets a material and a mapper and then loses both through a null id and the
  // identity. Place 1 is a box and place 2 an explicit body, so both ways of storing are covered.
  for (const int place : {1, 2})
    for (const auto& [material, mapper] : {std::pair(oak, round), {VxDbObjectId(), VxGiMapper::kIdentity}})
    {
      SCOPED_TRACE(place);
      const VxDbSubentId face = PrimitiveIndex::with(top, place);
      {
        const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
        EXPECT_EQ(solid->setSubentMaterial(face, material), 0);
        EXPECT_EQ(solid->setSubentMaterialMapper(face, mapper), 0);
      }
      EXPECT_EQ(rebuild(cube), 0);
      const VxDbObjectPointer<VxDb3dSolid> solid(cube);
      VxDbObjectId found;
      VxGiMapper foundMapper;
      // The statuses are ignored because after the removal there may be nothing to return. What
      // counts is that the variables then still hold a null id and a plain mapper.
      solid->getSubentMaterial(face, found);
      solid->getSubentMaterialMapper(face, foundMapper);
      EXPECT_EQ(found, material);
      EXPECT_TRUE(foundMapper == mapper);
    }
  // The steps that held the look of the box must be gone after its removal, which leaves the box,
  // the pin and the boolean.
  EXPECT_EQ(stepsOf(cube).length(), 3);
}

// The whole top gets the first material, stored on an explicit body or as a step. Then it is removed from one half.
TEST_F(ColoursAndMaterials, materialOfHalfAFaceGoes)
{
  // Here `none` is a null id that hides the constant of the same name. Setting it removes a
  // material.
  const VxDbObjectId oak = newMaterial(), ash = newMaterial(L"Ash"), none;
  for (const bool records : {false, true})
  {
    const VxDbObjectId cube = box(10, 10, 10, records);
    const auto give = [&](const VxGePoint3d& place, const VxDbObjectId& material) {
      const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
      return solid->setSubentMaterial(faceAt(*solid.object(), place), material);
    };
    const auto materialAt = [&](double x) {
      const VxDbObjectPointer<VxDb3dSolid> solid(cube);
      VxDbObjectId found;
      solid->getSubentMaterial(faceAt(*solid.object(), {x, 0, 5}), found);
      return found;
    };
    EXPECT_EQ(give({0, 0, 5}, oak), 0);
    // The tool is 2 wide and longer than the cube in the other directions, so it cuts the cube
    // apart. The points at x = 3 and x = -3 then lie on different halves of the former top.
    ASSERT_EQ(combine(cube, VxDb::kBoolSubtract, box(2, 20, 20)), 0);
    // The last removal repeats the one before, when there is nothing left to remove. The rebuild
    // must not bring oak back to this half, although the other half still gets it.
    for (const VxDbObjectId& material : {ash, none, none})
    {
      EXPECT_EQ(give({3, 0, 5}, material), 0);
      EXPECT_EQ(materialAt(3), material);
      EXPECT_EQ(rebuild(cube), 0);
      EXPECT_EQ(materialAt(3), material);
      EXPECT_EQ(materialAt(-3), oak);
    }
    const int steps = stepsOf(cube).length();
    // This side had no material before, so after giving and removing one the number of steps must
    // be as before.
    for (const VxDbObjectId& material : {ash, none})
      EXPECT_EQ(give({5, 0, 0}, material), 0);
    EXPECT_EQ(stepsOf(cube).length(), steps) << "a side that never had another";
  }
}

TEST_F(ColoursAndMaterials, mapperStaysAndGoes)
{
  const VxDbObjectId cube = box(10, 10, 10);
  VxGiMapper round;
  round.projection = 3;
  const auto map = [&](const VxGiMapper& mapper) {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    return solid->setSubentMaterialMapper(facesTowards(*solid.object(), up)[0], mapper);
  };
  EXPECT_EQ(map(round), 0);
  EXPECT_EQ(stepsOf(cube).length(), 2);
  setHeight(cube, 20);
  EXPECT_EQ(projection(cube), 3);
  round.projection = 4;
  EXPECT_EQ(map(round), 0);
  // Another mapper on the same face replaces the first in its step.
  EXPECT_EQ(stepsOf(cube).length(), 2);
  for (const bool isText : {false, true})
  {
    VxDbDatabase read(false);
    const VxString path = file(isText ? "mapped.dxf" : "mapped.dwg");
    ASSERT_EQ(throughFile(*drawing, path, isText, read), 0);
    EXPECT_EQ(rebuild(counterpart(read, cube)), 0);
    EXPECT_EQ(projection(counterpart(read, cube)), 4);
  }
  EXPECT_EQ(map(VxGiMapper::kIdentity), 0);
  // The identity removes the step instead of recording a mapper without effect, which leaves the
  // box alone.
  EXPECT_EQ(stepsOf(cube).length(), 1);
  setHeight(cube, 5);
  EXPECT_EQ(projection(cube), 0);
}

// Earlier releases store colours of explicit bodies as steps after them, and material mappers only on the solid.
// Reading must convert both.
TEST_F(ColoursAndMaterials, tidyAfterReading)
{
  const VxDbObjectId painted = box(10, 10, 10, false), cube = box(10, 10, 10), pin = box(4, 4, 4, false);
  for (const VxDbObjectId& id : {painted, pin})
  {
    {
      const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
      EXPECT_EQ(solid->setRecordHistory(true), 0);
      const VxDbObjectPointer<VxDbShHistory> history(historyOf(id), VxDb::kForWrite);
      // Records the body of the solid as its first step. The body stays locked for this call and
      // is released right after it.
      EXPECT_EQ(history->createBrep(VxCmColor(), VxDbObjectId(), solid->getLockedKELBody()), 0);
      solid->unlockKELBody();
    }
    ASSERT_EQ(paintTop(id, 1), 0);
    // Painting through the solid puts the colour in a step of its own after the explicit body,
    // which is the old arrangement that the test needs.
    EXPECT_EQ(stepsOf(id).length(), 2);
  }
  // The pin is moved to x = 8 to 12, clear of the cube, so that both tops stay whole in the union.
  VxDbObjectPointer<VxDb3dSolid>(pin, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({10, 0, 0}));
  ASSERT_EQ(combine(cube, VxDb::kBoolUnite, pin), 0);
  // The steps are the box, the explicit body, its colour and the boolean.
  EXPECT_EQ(stepsOf(cube).length(), 4);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    VxGiMapper round;
    round.projection = 3;
    const VxDbSubentId top = faceAt(*solid.object(), {0, 0, 5});
    // Sets the mapper directly on the body, past the steps, so that the history knows nothing of
    // it until the file is read.
    VxModeler::BodySubentIds parts(solid->getLockedWritableKELBody());
    EXPECT_EQ(VxDbKel::setMaterialMapper(parts.kelSubentPtr(top), round), 0);
    solid->commitWritableKELBody();
  }
  VxDbDatabase read(false);
  const VxString path = file("old.dwg");
  ASSERT_EQ(drawing->saveDrawing(path, VxDb::VxDbDwgVersion(29)), 0);
  ASSERT_EQ(read.readDrawing(path), 0);
  const VxDbObjectId there = counterpart(read, cube);
  // The colour has moved into the body, and no history is needed for a single explicit body.
  EXPECT_EQ(stepsOf(counterpart(read, painted)).length(), 0);
  EXPECT_EQ(colorsTowards(counterpart(read, painted), up), Colors{1});
  // The colour step of the pin is gone and a step for the mapper has come, so the count is 4 as
  // before. The rebuild below then keeps both looks.
  EXPECT_EQ(stepsOf(there).length(), 4) << "one look less, one mapper more";
  EXPECT_EQ(rebuild(there), 0);
  Colors colors = colorsTowards(there, up);
  std::sort(colors.begin(), colors.end());
  EXPECT_EQ(colors, (Colors{1, none}));
  EXPECT_EQ(projection(there), 3);
}

// Each face keeps the colour of the solid that it comes from, also after changes, in files and in copies.
TEST_F(ColoursAndMaterials, combinedSolidsKeepTheirs)
{
  // The drill is 30 long, so it still passes through the block at its greatest height of 25 and
  // the number of faces stays the same.
  const VxDbObjectId block = post(*drawing, new VxDb3dSolid), drill = box(4, 4, 30);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(block, VxDb::kForWrite);
    // The colour belongs to the solid as a whole, and no face is painted in this test. The boolean
    // has to give it to the faces.
    EXPECT_EQ(solid->setColorIndex(1), 0);
    EXPECT_EQ(solid->setRecordHistory(true), 0);
    EXPECT_EQ(solid->createBox(10, 10, 10), 0);
  }
  VxDbObjectPointer<VxDb3dSolid>(drill, VxDb::kForWrite)->setColorIndex(5);
  ASSERT_EQ(combine(block, VxDb::kBoolSubtract, drill), 0);
  const auto expectBoth = [](const VxDbObjectId& id) {
    // The zero vector asks for faces of all directions: 6 of the block with 1 and 4 walls of the
    // hole with 5.
    Colors colors = colorsTowards(id, {});
    std::sort(colors.begin(), colors.end());
    EXPECT_EQ(colors, (Colors{1, 1, 1, 1, 1, 1, 5, 5, 5, 5}));
  };
  expectBoth(block);
  // Changing the step and rebuilding are separate changes, so the group lets one undo and one redo
  // cover both.
  vxdbBeginUndoGroup(drawing.get());
  setHeight(block, 20);
  vxdbEndUndoGroup(drawing.get());
  expectBoth(block);
  for (const auto& back : {vxdbUndo, vxdbRedo})
  {
    EXPECT_EQ(back(drawing.get()), 0);
    expectBoth(block);
  }
  EXPECT_EQ(rebuild(block), 0);
  expectBoth(block);
  for (const bool isText : {false, true})
  {
    VxDbDatabase read(false);
    const VxString path = file(isText ? "both.dxf" : "both.dwg");
    ASSERT_EQ(throughFile(*drawing, path, isText, read), 0);
    setHeight(counterpart(read, block), 15);
    expectBoth(counterpart(read, block));
  }
  VxArray<VxDbObjectId> ids;
  ids.append(block);
  VxDbIdMapping mapping;
  ASSERT_EQ(drawing->deepClone(ids, drawing->modelSpaceId(), mapping), 0);
  // The pair starts with the id of the original, and compute fills in the id of its copy. The next
  // change goes to the copy's own first step.
  VxDbIdPair copy(block);
  ASSERT_TRUE(mapping.compute(copy));
  setHeight(copy.value(), 25);
  expectBoth(copy.value());
  // A new colour of the solid as a whole does not change its faces, because each has the colour of the solid that it
  // came from.
  VxDbObjectPointer<VxDb3dSolid>(block, VxDb::kForWrite)->setColorIndex(3, false);
  setHeight(block, 10);
  expectBoth(block);
}

TEST_F(ColoursAndMaterials, colourOfTheWhole)
{
  const VxDbObjectId cube = box(10, 10, 10);
  ASSERT_EQ(paintTop(cube, 5), 0);
  // With false the colour of the whole changes but the painted face keeps its own, also after a
  // rebuild. With true, further below, the colours of the faces are dropped as well.
  VxDbObjectPointer<VxDb3dSolid>(cube, VxDb::kForWrite)->setColorIndex(3, false);
  setHeight(cube, 5);
  EXPECT_EQ(colorsTowards(cube, up), Colors{5});
  VxDbObjectPointer<VxDb3dSolid>(cube, VxDb::kForWrite)->setColorIndex(3, true);
  setHeight(cube, 6);
  EXPECT_EQ(colorsTowards(cube, {}), Colors(6, none)) << "so they follow the next colour of the whole";
}

TEST_F(ColoursAndMaterials, refused)
{
  const VxDbObjectId cube = box(10, 10, 10);
  const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
  EXPECT_EQ(solid->setSubentColor({VxDb::kVertexSubentType, 1}, VxCmColor::fromIndex(1)), Velt::InvalidInput);
  EXPECT_EQ(solid->setSubentMaterialMapper({VxDb::kEdgeSubentType, 1}, VxGiMapper()), Velt::InvalidInput);
  // A box has 6 faces, so number 99 does not exist. That gives another status than a kind of part
  // that cannot be painted at all.
  EXPECT_EQ(solid->setSubentColor({VxDb::kFaceSubentType, 99}, VxCmColor::fromIndex(1)), Velt::NoObject);
  EXPECT_EQ(solid->setColorIndex(257, true), Velt::OutOfRange);
  // 256 is the largest index accepted. Neither this call nor the refused ones may add a step.
  EXPECT_EQ(solid->setColorIndex(256, true), 0);
  EXPECT_EQ(stepsOf(cube).length(), 1);
}

// If no step can keep the colour or material of a face, it is set on the body itself. A rebuild would lose it, so the steps go,
// and the solid no longer records any. Only a material leaves a history that has no steps as it is.
TEST_F(ColoursAndMaterials, endAHistoryThatDoesNotRecordThem)
{
  const VxDbObjectId oak = newMaterial();
  for (const bool hasSteps : {true, false})
    for (const bool isMaterial : {true, false})
    {
      SCOPED_TRACE(hasSteps * 10 + isMaterial);
      const VxDbObjectId cube = box(10, 10, 10, hasSteps);
      const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
      // Solids with steps stop recording here and solids without steps start, so no case can
      // simply record the look as another step.
      ASSERT_EQ(solid->setRecordHistory(!hasSteps), 0);
      const VxDbSubentId top = facesTowards(*solid.object(), up)[0];
      EXPECT_EQ(isMaterial ? solid->setSubentMaterial(top, oak) : solid->setSubentColor(top, VxCmColor::fromIndex(1)),
                0);
      EXPECT_EQ(stepsOf(cube).length(), 0);
      // Recording stays on in just one of the four cases, a material on a solid without steps.
      // With steps it was already switched off above.
      EXPECT_EQ(solid->recordHistory(), isMaterial && !hasSteps);
    }
}

TEST_F(ColoursAndMaterials, materialComesAndGoes)
{
  const VxDbObjectId oak = newMaterial(), cube = box(10, 10, 10);
  const auto coverTop = [&](const VxDbObjectId& with) {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    return solid->setSubentMaterial(facesTowards(*solid.object(), up)[0], with);
  };
  const auto ofTop = [&] {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube);
    VxDbObjectId found;
    solid->imp()->getSubentMaterial(facesTowards(*solid.object(), up)[0], found);
    return found;
  };
  const VxDbDatabase other;
  // A material of another drawing is refused both for a solid with steps and for one without.
  for (const VxDbObjectId& id : {cube, box(1, 1, 1, false)})
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    EXPECT_EQ(solid->setSubentMaterial(facesTowards(*solid.object(), up)[0], other.globalMaterial()),
              Velt::InvalidInput);
  }
  ASSERT_EQ(coverTop(oak), 0);
  setHeight(cube, 5);
  EXPECT_EQ(ofTop(), oak);
  EXPECT_EQ(stepsOf(cube).length(), 2);
  // The rebuild continues without a material that was erased.
  VxDbObjectPointer<VxDbObject>(oak, VxDb::kForWrite)->erase();
  // The step of the material is still there but points to an erased object. The box must be
  // rebuilt to 10 * 10 * 7 = 700 with no material on its top.
  setHeight(cube, 7);
  EXPECT_NEAR(volumeAt(cube), 700, 1e-9);
  EXPECT_TRUE(ofTop().isNull());
  VxDbObjectPointer<VxDbObject>(oak, VxDb::kForWrite, true)->erase(false);
  const VxDbObjectId none, another = drawing->globalMaterial();
  // The null pointer stands for removing the material from the face itself. The two others set the
  // material of the whole, once to none and once to another, with true so that the faces lose
  // theirs.
  for (const VxDbObjectId* const ofWhole : {static_cast<const VxDbObjectId*>(nullptr), &none, &another})
  {
    ASSERT_EQ(coverTop(oak), 0);
    ASSERT_EQ(
      ofWhole ? VxDbObjectPointer<VxDb3dSolid>(cube, VxDb::kForWrite)->setMaterial(*ofWhole, true) : coverTop({}), 0);
    // In each of the three ways the step of the material goes and the box remains.
    EXPECT_EQ(stepsOf(cube).length(), 1);
    setHeight(cube, 6);
    EXPECT_TRUE(ofTop().isNull());
    EXPECT_NEAR(volumeAt(cube), 600, 1e-9);
  }
}

// The faces of a solid in a boolean keep the colour and material of the whole, whether these were set in memory or in
// the drawing, with a history or after a blend.
TEST_F(ColoursAndMaterials, ofTheWholeStaysInABoolean)
{
  const VxDbObjectId oak = newMaterial(), usualMaterial = drawing->cmaterial();
  const VxCmColor usualColor = drawing->cecolor();
  using Change = std::function<void(VxDb3dSolid&)>;
  const Change give = [&](VxDb3dSolid& solid) {
    EXPECT_EQ(solid.setColorIndex(1, false), 0);
    EXPECT_EQ(solid.setMaterial(oak, false), 0);
  };
  // Lets the solid take colour and material from the current settings of the drawing. These are
  // put back afterwards, so that solids made later do not get them too.
  const Change giveCurrent = [&](VxDb3dSolid& solid) {
    drawing->setCecolor(VxCmColor::fromIndex(1));
    drawing->setCmaterial(oak);
    solid.setDatabaseDefaults(drawing.get());
    drawing->setCecolor(usualColor);
    drawing->setCmaterial(usualMaterial);
  };
  const Change cover = [&](VxDb3dSolid& solid) { EXPECT_EQ(solid.setMaterial(drawing->globalMaterial(), false), 0); };
  // Blends the edge at x = 5, z = 5 with the radius 1. The top becomes narrower but still has a
  // flat face for the checks.
  const Change round = [](VxDb3dSolid& solid) {
    const VxGePoint3d edge(5, 0, 5);
    VxArray<double> radii, none;
    radii.append(1);
    EXPECT_EQ(solid.filletEdges(edgesAt(solid, &edge), radii, none, none), 0);
  };
  // The changes in the first list are made before the solid joins the drawing and those in the
  // second after it. In the fifth case the oak given last must win over the first material, and in
  // the last case nothing is given, so the faces must have nothing of their own.
  const struct
  {
    std::vector<Change> inMemory, inDrawing;
    bool isGiven = true;
  } cases[] = {{{give}, {}},      {{giveCurrent}, {}},      {{}, {giveCurrent}},
               {{give}, {round}}, {{cover}, {round, give}}, {{}, {}, false}};
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    auto* const cube = new VxDb3dSolid;
    // Recording must be on before the box is made, or the box would not become a step.
    EXPECT_EQ(cube->setRecordHistory(true), 0);
    EXPECT_EQ(cube->createBox(10, 10, 10), 0);
    for (const Change& change : one.inMemory)
      change(*cube);
    const VxDbObjectId id = post(*drawing, cube);
    for (const Change& change : one.inDrawing)
      change(*VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite).object());
    ASSERT_EQ(combine(id, VxDb::kBoolSubtract, box(4, 4, 20)), 0);
    for (const bool isRebuilt : {false, true})
    {
      EXPECT_EQ(isRebuilt ? rebuild(id) : Velt::Ok, 0);
      EXPECT_EQ(colorsTowards(id, up), Colors{one.isGiven ? UInt16(1) : none});
      const VxDbObjectPointer<VxDb3dSolid> solid(id);
      VxDbObjectId found;
      solid->getSubentMaterial(facesTowards(*solid.object(), up)[0], found);
      EXPECT_EQ(found, one.isGiven ? oak : VxDbObjectId());
    }
  }
}

// Other modules can set the material of a single step.
TEST_F(ColoursAndMaterials, materialOfAStep)
{
  const VxDbObjectId oak = newMaterial(), cube = box(10, 10, 10);
  ASSERT_EQ(combine(cube, VxDb::kBoolSubtract, box(4, 4, 20)), 0);
  IVxDbCore2dKelHost& modules = *VxDbCore2dKelServices::host();
  // The id must be that of a step. The solid itself is refused.
  EXPECT_EQ(modules.setPrimitiveNodeMaterialId(cube, oak), Velt::WrongClass) << "no step";
  // Step 1 is the tool, so after the rebuild the material appears on the wall of the hole at x =
  // 2, while the top of the cube has none.
  EXPECT_EQ(modules.setPrimitiveNodeMaterialId(stepsOf(cube)[1], oak), 0);
  EXPECT_EQ(rebuild(cube), 0);
  const VxDbObjectPointer<VxDb3dSolid> solid(cube);
  for (const auto& [place, expected] : {std::pair(VxGePoint3d(2, 0, 0), oak), {{4, 4, 5}, VxDbObjectId()}})
  {
    VxDbObjectId found;
    solid->getSubentMaterial(faceAt(*solid.object(), place), found);
    EXPECT_EQ(found, expected);
  }
}

}   // namespace
