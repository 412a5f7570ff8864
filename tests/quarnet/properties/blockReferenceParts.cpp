// Tests of items of arrays and attributes of block references, opened as parts of the entity that shows them.
#include "../assoc/followedCurves.h"

#include "assocArray.h"
#include "dbBlockReference.h"
#include "dbColor.h"
#include "partObject.h"

namespace {

// Gives each test a drawing with an empty block, of which the tests make arrays or references.
// Their items and attributes are then opened as parts, by number, through the entity that shows
// them. Changes made to a part are checked on the block reference behind it, and changes made
// behind the part are checked by reading the part again.
class BlockReferenceParts : public FollowedCurves
{
protected:
  // The fixture below must be set up first, as the block goes into its drawing. Adding the record
  // fills in the block's id, and the new record stays open until it is closed here.
  void SetUp() override
  {
    FollowedCurves::SetUp();
    auto* record = new VxDbBlockTableRecord;
    record->setName(L"Chair");
    VxDbObjectPointer<VxDbBlockTable>(drawing.blockTableId(), VxDb::kForWrite)->add(record, block);
    record->close();
  }

  VxDbObjectId block;
};

// Numbers count from 1, row by row in arrays.
VxDbSubentId partOf(int number)
{
  return {VxDb::kClassSubentType, number};
}

// The tolerance allows for the rounding errors of rotations.
void expectPoint(const VxGePoint3d& found, const VxGePoint3d& expected)
{
  EXPECT_LT(found.distanceTo(expected), 1e-9) << found.x << ' ' << found.y << ' ' << found.z;
}

}   // namespace

TEST_F(BlockReferenceParts, ItemsAreMovedTurnedAndScaledAlone)
{
  VxDbObjectId array, action;
  // Two columns 10 apart and three rows 5 apart, so item 4 starts at (10, 5, 0).
  ASSERT_EQ(VxDbAssocArrayActionBody::createInstance(block, drawing.modelSpaceId(), 2, 3, 10, 5, array, action), 0);
  const VxDbObjectId bodyId = VxDbAssocAction::actionBody(action);
  // Looks the reference up anew on each call instead of keeping an id from before a change.
  const auto referenceOf = [&](int number) {
    const VxDbObjectPointer<VxDbAssocArrayActionBody> body(bodyId);
    return body->getItemAt(VxDbFullSubentPath(array, VxDb::kClassSubentType, number))->blockReference();
  };
  const auto transformOf = [&](int number) {
    return VxDbObjectPointer<VxDbBlockReference>(referenceOf(number))->blockTransform();
  };
  // Sets an item's transform behind the back of its members. The number becomes a column and a row
  // that count from 0: 4 gives {1, 1}.
  const auto place = [&](int number, const VxGeMatrix3d& transform) {
    const VxDbObjectPointer<VxDbAssocArrayActionBody> body(bodyId, VxDb::kForWrite);
    EXPECT_EQ(static_cast<VxDbImpAssocArrayActionBody*>(body->imp())
                ->setRelativeTransform({(number - 1) % 2, (number - 1) / 2}, transform),
              0);
  };

  const VxDbObjectPointer<VxDbEntity> opened(array, VxDb::kForWrite);
  const PartObject item(*opened.object(), partOf(4));   // second item of the second row
  ASSERT_EQ(item.status, 0);
  for (const wchar_t* name : {L"OffsetX", L"OffsetY", L"OffsetZ", L"Rotation"})
    EXPECT_EQ(get<double>(*item, name), 0);
  EXPECT_EQ(get<double>(*item, L"Scale"), 1);
  EXPECT_EQ(set(*item, L"OffsetY", 2.0), 0);
  // Only item 4 has moved, by 2 in y. Its neighbour in the same row stays where it was.
  expectPoint(transformOf(4) * VxGePoint3d(), {10, 7, 0});
  expectPoint(transformOf(3) * VxGePoint3d(), {0, 5, 0});

  place(4, VxGeMatrix3d::rotation(-M_PI_2, VxGeVector3d::kZAxis, {}));
  // A turn by -pi / 2 is reported as the positive angle 3 * pi / 2.
  EXPECT_NEAR(get<double>(*item, L"Rotation"), 3 * M_PI_2, 1e-12);
  EXPECT_EQ(set(*item, L"OffsetX", 1.0), 0);
  // The transform set by place has replaced the earlier offset in y. The point (1, 0, 0) turns to
  // (0, -1, 0), and the item now stands at (11, 5, 0).
  expectPoint(transformOf(4) * VxGePoint3d(1, 0, 0), {11, 4, 0});
  EXPECT_EQ(set(*item, L"Rotation", M_PI), 0);
  // The rotation replaces the former one instead of adding to it, and keeps the offset of 1: the
  // point turns to (-1, 0, 0) and lands at 11 - 1 = 10.
  expectPoint(transformOf(4) * VxGePoint3d(1, 0, 0), {10, 5, 0});

  // Scales the axes differently, to show that a refused value changes none of them and that an
  // accepted one sets all three.
  place(4, VxGeScale3d(1, 3, 3).getMatrix());
  for (const double refused : {0.0, -1.0})
    EXPECT_EQ(set(*item, L"Scale", refused), Velt::SizeOutOfRange);
  expectPoint(transformOf(4) * VxGePoint3d(1, 1, 1), {11, 8, 3});
  EXPECT_EQ(set(*item, L"Scale", 2.0), 0);
  expectPoint(transformOf(4) * VxGePoint3d(1, 1, 1), {12, 7, 2});

  VxRxValue value;
  // The array has 2 * 3 = 6 items, so there is no seventh.
  EXPECT_EQ(get(*PartObject(*opened.object(), partOf(7)), L"Scale", value), Velt::NullOutput);
  expectTexts(L"VxDbArraySubEntity");
}

TEST_F(BlockReferenceParts, ItemsHaveTheirOwnColor)
{
  VxDbObjectId array, action;
  ASSERT_EQ(VxDbAssocArrayActionBody::createInstance(block, drawing.modelSpaceId(), 2, 1, 10, 5, array, action), 0);
  const VxCmColor red = VxCmColor::fromIndex(1), byBlock = VxCmEntityColor(VxCmEntityColor::kByBlock);
  const VxDbObjectPointer<VxDbEntity> opened(array, VxDb::kForWrite);
  // The array gets a color that differs from the red of the item, so that it can be told which of
  // the two is shown.
  opened->setColor(VxCmColor::fromIndex(3));
  const PartObject item(*opened.object(), partOf(1)), other(*opened.object(), partOf(2));
  EXPECT_EQ(set(*item, L"Color", red), 0);
  EXPECT_EQ(get<VxCmColor>(*item, L"Color"), red);
  EXPECT_FALSE(get<VxCmColor>(*other, L"Color") == red);
  EXPECT_EQ(set(*item, L"Color", byBlock), 0);
  // An item colored by block shows the color of the array.
  EXPECT_EQ(get<VxCmColor>(*item, L"Color"), VxCmColor::fromIndex(3));

  const VxDbObjectId reference = VxDbObjectPointer<VxDbAssocArrayActionBody>(VxDbAssocAction::actionBody(action))
                                   ->getItemAt(VxDbFullSubentPath(array, VxDb::kClassSubentType, 1))
                                   ->blockReference();
  // Erases the reference while the part is still held. Reading and setting must then report this
  // instead of using the erased object.
  VxDbObjectPointer<VxDbEntity>(reference, VxDb::kForWrite)->erase();
  VxRxValue value;
  EXPECT_EQ(get(*item, L"Color", value), Velt::Erased);
  EXPECT_EQ(set(*item, L"Color", red), Velt::Erased);
}

TEST_F(BlockReferenceParts, AttributesAreOpenedByTheirPlace)
{
  const VxDbObjectId id = post(drawing, new VxDbBlockReference({}, block));
  for (const wchar_t* tag : {L"A", L"B", L"C"})
  {
    auto* const attribute = new VxDbAttribute({}, L"text", tag);
    EXPECT_EQ(VxDbObjectPointer<VxDbBlockReference>(id, VxDb::kForWrite)->appendAttribute(attribute), 0);
    // The erased attribute comes first, so counting it would shift the places of both others.
    if (*tag == L'A')
      attribute->erase();
    attribute->close();
  }
  // Places count from 1 and pass over the erased A: B is 1 and C is 2. Both neighbours of this
  // range are refused.
  const struct
  {
    int place;
    Velt::ErrorStatus status;
    const wchar_t* tag;
  } cases[] = {{0, Velt::InvalidInput, L""}, {1, Velt::Ok, L"B"}, {2, Velt::Ok, L"C"}, {3, Velt::InvalidInput, L""}};
  const VxDbObjectPointer<VxDbEntity> opened(id);
  for (const auto& c : cases)
  {
    const PartObject part(*opened.object(), partOf(c.place));
    EXPECT_EQ(part.status, c.status);
    const auto* const attribute = vxrxCast<VxDbAttribute>(part.get());
    // Refused places give no attribute, which compares as an empty tag.
    EXPECT_EQ(attribute ? attribute->tag() : VxString(), c.tag);
  }
}
