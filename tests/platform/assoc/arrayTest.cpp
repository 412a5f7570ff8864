/*
 * Builds an array of a block, 3 by 2 items at distances of 10 and 5, and follows its last item
 * through a move and an undo. The item is reached in two ways, by locator and by subentity path,
 * and both must lead to the same one.
 */
#include "assocArray.h"
#include "dbBlockReference.h"
#include "dbUndo.h"
#include "words.h"

#include <gtest/gtest.h>

TEST(AssocArray, ItemsMoveAgainstTheirPlace)
{
  Writers::enroll();
  VxDbDatabase drawing;
  VxDbObjectId block, array, action;
  auto* record = new VxDbBlockTableRecord;
  record->setName(L"Chair");
  VxDbObjectPointer<VxDbBlockTable>(drawing.blockTableId(), VxDb::kForWrite)->add(record, block);
  record->close();
  ASSERT_EQ(VxDbAssocArrayActionBody::createInstance(block, drawing.modelSpaceId(), 3, 2, 10, 5, array, action),
            Velt::Ok);

  const VxDbObjectPointer<VxDbEntity> entity(array);
  EXPECT_TRUE(VxDbAssocArrayActionBody::isAssociativeArray(entity.object()));
  EXPECT_FALSE(VxDbAssocArrayActionBody::isAssociativeArray(VxDbObjectPointer<Word>(Word::add(drawing, L"")).object()));
  // Locators count from 0, so {2, 1} is the last of 3 by 2 items and {3, 1} lies outside.
  const VxDbItemLocator last{2, 1}, beyond{3, 1};
  EXPECT_TRUE(VxDbAssocArrayActionBody::getControllingActionBody(entity.object(), &beyond).isNull());
  const VxDbObjectPointer<VxDbAssocArrayActionBody> body(
    VxDbAssocArrayActionBody::getControllingActionBody(entity.object(), &last), VxDb::kForWrite);
  ASSERT_TRUE(body);
  // Path indices count from 1: the 6 items end at index 6, and 7 finds nothing.
  EXPECT_EQ(body->getItemAt(VxDbFullSubentPath(array, 1, 7)), nullptr);
  const VxDbAssocArrayItem* item = body->getItemAt(VxDbFullSubentPath(array, 1, 6));
  ASSERT_TRUE(item);
  EXPECT_EQ(item->locator(), last);
  EXPECT_EQ(item->relativeTransform(), nullptr);
  const auto place = [&] { return VxDbObjectPointer<VxDbBlockReference>(item->blockReference())->position(); };
  // The place follows from the locator: 2 * 10 and 1 * 5.
  EXPECT_EQ(place(), VxGePoint3d(20, 5, 0));

  vxdbBeginUndoGroup(&drawing);
  EXPECT_EQ(static_cast<VxDbImpAssocArrayActionBody*>(body->imp())
              ->setRelativeTransform(last, VxGeMatrix3d::translation(VxGeVector3d(0, 1, 0))),
            Velt::Ok);
  vxdbEndUndoGroup(&drawing);
  // The item is fetched anew after the change and again after the undo, rather than relying on the
  // earlier pointer.
  item = body->getItemAt(VxDbFullSubentPath(array, 1, 6));
  ASSERT_TRUE(item->relativeTransform());
  // The relative transform is added to the place in the grid: 5 + 1 gives 6.
  EXPECT_EQ(place(), VxGePoint3d(20, 6, 0));
  ASSERT_EQ(vxdbUndo(&drawing), Velt::Ok);
  item = body->getItemAt(VxDbFullSubentPath(array, 1, 6));
  // Undo takes away the transform itself; it does not leave an identity behind.
  EXPECT_EQ(item->relativeTransform(), nullptr);
  EXPECT_EQ(place(), VxGePoint3d(20, 5, 0));
}
