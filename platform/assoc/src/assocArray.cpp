/*
 * Builds and maintains a rectangular array of block references. The items live in an anonymous
 * block, and one reference to that block is the array seen in the drawing; a write dependency ties
 * it to the action. Each item keeps its column and row, its reference and perhaps a transform of
 * its own. place() turns these and the spacings into a position, and it serves the first build, a
 * change to one item and each evaluation, so all three agree.
 */
#include "assocArray.h"

#include "dbBlockReference.h"
#include "dbDatabase.h"
#include "dbUndo.h"
#include "writeAccess.h"

#include <algorithm>

using Velt::ErrorStatus;

VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocArrayActionBody, VxDbImpAssocArrayActionBody)

namespace {
const VxDbImpAssocArrayActionBody& impOf(const VxDbAssocArrayActionBody* body)
{
  return *static_cast<VxDbImpAssocArrayActionBody*>(body->imp());
}
}   // namespace

VxDbAssocArrayActionBody::VxDbAssocArrayActionBody(VxDbAssocCreateImpObject create)
  : VxDbAssocActionBody(kVxDbAssocDoNotCreateImpObject)
{
  if (create == kVxDbAssocCreateImpObject)
    makeImp<VxDbImpAssocArrayActionBody>(this);
}

ErrorStatus VxDbAssocArrayActionBody::createInstance(const VxDbObjectId& block, const VxDbObjectId& space, int columns,
                                                     int rows, double columnSpacing, double rowSpacing,
                                                     VxDbObjectId& array, VxDbObjectId& action)
{
  array.setNull();
  action.setNull();
  constexpr int kMostItems = 100000;
  VxDbDatabase* const database = space.database();
  // Dividing avoids the overflow that columns * rows could cause, and rows is known to be at least
  // 1 by then. With 300 rows the limit is 100000 / 300 = 333 columns: 333 give 99900 items and
  // pass, 334 would give 100200 and fail.
  if (!database || block.database() != database || columns < 1 || rows < 1 || columns > kMostItems / rows)
    return Velt::InvalidInput;

  const VxDbObjectPointer<VxDbBlockTableRecord> owner(space, VxDb::kForWrite);
  if (!owner)
    return owner.status();
  // One undo takes back the block, the reference and the action together. From here on errors are
  // kept in status instead of returned at once, so that the group is always ended.
  vxdbBeginUndoGroup(database);
  VxDbObjectId items, bodyId;
  auto* record = new VxDbBlockTableRecord;
  record->setName(L"*U");
  VxDbObjectPointer<VxDbBlockTable>(database->blockTableId(), VxDb::kForWrite)->add(record, items);
  record->close();
  auto* reference = new VxDbBlockReference(VxGePoint3d(), items);
  owner->appendVxDbEntity(array, reference);
  reference->close();

  // The reference must be in the space by now, because its owner decides which network gets the
  // action.
  ErrorStatus status = createActionAndActionBodyAndPostToDatabase(desc(), array, action, bodyId);
  if (status == Velt::Ok)
  {
    const VxDbObjectPointer<VxDbAssocArrayActionBody> body(bodyId, VxDb::kForWrite);
    VxDbObjectId dependency;
    // Writes but does not read: the array is the result of the action, not an input.
    // getArrayEntity finds it through this dependency.
    body->addDependency(nullptr, nullptr, false, true, VxDbAssocDependency::kFirst, dependency);
    VxDbObjectPointer<VxDbAssocDependency>(dependency, VxDb::kForWrite)->attachToObject(array);
    status = static_cast<VxDbImpAssocArrayActionBody*>(body->imp())
               ->build(block, items, columns, rows, columnSpacing, rowSpacing);
    // The items are already in place, so the changedDirectly that the action got when it was made
    // is taken back.
    body->setStatus(VxDbAssocStatus::upToDate);
  }
  vxdbEndUndoGroup(database);
  return status;
}

VxDbObjectId VxDbAssocArrayActionBody::getControllingActionBody(const VxDbEntity* entity, const VxDbItemLocator* item)
{
  const VxDbObjectId id = VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(entity);
  const VxDbObjectPointer<VxDbAssocArrayActionBody> body(id);
  // An entity made by another kind of action does not open as an array body and gives a null id.
  // If an item is named, it must exist in the array as well.
  return body && (!item || impOf(body.object()).getItemAt(*item)) ? id : VxDbObjectId();
}

bool VxDbAssocArrayActionBody::isAssociativeArray(const VxDbEntity* entity)
{
  return !getControllingActionBody(entity).isNull();
}

VxDbObjectId VxDbAssocArrayActionBody::getArrayEntity() const
{
  VxArray<VxDbObjectId> ids;
  getDependencies(false, true, ids);
  // The first write dependency is taken as the array, which fits createInstance, as it adds just
  // one.
  return ids.isEmpty() ? VxDbObjectId() : VxDbObjectPointer<VxDbAssocDependency>(ids[0])->dependentOnObject();
}

const VxDbAssocArrayItem* VxDbAssocArrayActionBody::getItemAt(const VxDbFullSubentPath& path) const
{
  return impOf(this).getItemAt(path);
}

// --- items

ErrorStatus VxDbImpAssocArrayActionBody::build(const VxDbObjectId& block, const VxDbObjectId& items, int columns,
                                               int rows, double columnSpacing, double rowSpacing)
{
  const VxDbObjectPointer<VxDbBlockTableRecord> record(items, VxDb::kForWrite);
  if (!record)
    return record.status();
  const VxDbAssocWriteAccess writing(*self());
  m_columnSpacing = columnSpacing;
  m_rowSpacing = rowSpacing;
  // Goes row by row, so an item has the index row * columns + column. With 4 columns, column 1 of
  // row 2 is at index 9, which getItemAt knows as subentity number 10.
  for (int row = 0; row < rows; ++row)
    for (int column = 0; column < columns; ++column)
    {
      VxDbAssocArrayItem item;
      item.m_locator = {column, row};
      auto* reference = new VxDbBlockReference(VxGePoint3d(), block);
      if (const ErrorStatus status = record->appendVxDbEntity(item.m_reference, reference))
      {
        // A reference that was not appended has no owner, so it is deleted here. Items appended
        // before it stay.
        delete reference;
        return status;
      }
      reference->close();
      place(item);
      m_items.append(item);
    }
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocArrayActionBody::place(const VxDbAssocArrayItem& item) const
{
  // With spacings 5 and 3, column 2 of row 1 lies at (10, 3, 0). A negative spacing makes the
  // array grow the other way.
  const VxGeVector3d place(item.m_locator.column * m_columnSpacing, item.m_locator.row * m_rowSpacing, 0);
  // The item's own transform acts first, about the item's origin, and then the item moves to its
  // cell. In the other order a rotation would also swing the offset of the cell.
  const VxGeMatrix3d matrix = VxGeMatrix3d::translation(place) * (item.m_relative ? *item.m_relative : VxGeMatrix3d());
  const VxDbObjectPointer<VxDbBlockReference> reference(item.m_reference, VxDb::kForWrite);
  if (!reference)
    return reference.status();
  // An item that is already in place is not set again, so an evaluation without changes does not
  // modify it.
  return reference->blockTransform() == matrix ? Velt::Ok : reference->setBlockTransform(matrix);
}

const VxDbAssocArrayItem* VxDbImpAssocArrayActionBody::getItemAt(const VxDbFullSubentPath& path) const
{
  const Int64 number = path.subentId().index();
  const auto* body = static_cast<VxDbAssocArrayActionBody*>(self());
  // Subentity numbers start at 1. The range is checked on the 64-bit number, before the conversion
  // to int could cut it off.
  return path.leafId() == body->getArrayEntity() && number >= 1 && number <= m_items.length()
           ? &m_items[int(number) - 1]
           : nullptr;
}

const VxDbAssocArrayItem* VxDbImpAssocArrayActionBody::getItemAt(const VxDbItemLocator& locator) const
{
  // The pointer returned leads into m_items and is valid only until that list changes.
  const auto found = std::find_if(m_items.begin(), m_items.end(),
                                  [&](const VxDbAssocArrayItem& item) { return item.m_locator == locator; });
  return found == m_items.end() ? nullptr : found;
}

ErrorStatus VxDbImpAssocArrayActionBody::setRelativeTransform(const VxDbItemLocator& locator,
                                                              const VxGeMatrix3d& matrix)
{
  const VxDbAssocArrayItem* found = getItemAt(locator);
  if (!found)
    return Velt::OutOfRange;
  // The new transform is tried on a copy, so if placing fails, the stored item keeps its old one.
  VxDbAssocArrayItem moved = *found;
  moved.m_relative = matrix;
  if (const ErrorStatus status = place(moved))
    return status;
  const VxDbAssocWriteAccess writing(*self());
  m_items[int(found - m_items.begin())] = moved;
  return Velt::Ok;
}

void VxDbImpAssocArrayActionBody::evaluateOverride()
{
  // Without the array entity there is nothing left to control, so the action gives itself up
  // instead of reporting an error.
  if (publicSelf()->hasAnyErasedOrBrokenDependencies())
  {
    publicSelf()->setStatus(VxDbAssocStatus::toErase);
    return;
  }
  // The first failure ends the evaluation with the status failed; items before it are already
  // placed.
  for (const VxDbAssocArrayItem& item : m_items)
    if (reportEvaluationError(place(item)))
      return;
  publicSelf()->setStatus(VxDbAssocStatus::upToDate);
}

void VxDbImpAssocArrayActionBody::listFields(VxDbFields& fields)
{
  VxDbImpAssocActionBody::listFields(fields);
  fields.beginClass(L"VxDbAssocArrayActionBody");
  fields.version(90, 1);
  fields.value(40, m_columnSpacing);
  fields.value(40, m_rowSpacing);
  fields.list(90, m_items, [&](VxDbAssocArrayItem& item) {
    fields.value(90, item.m_locator.column);
    fields.value(90, item.m_locator.row);
    fields.value(330, item.m_reference);
    VxArray<double> relative;
    // Stored row by row: number 7 is row 1, column 3. An item without a transform stores an empty
    // list.
    for (int i = 0; item.m_relative && i < 16; ++i)
      relative.append((*item.m_relative)(i / 4, i % 4));
    fields.list(90, 40, relative);
    // Runs when writing too, where the matrix is rebuilt unchanged from the same 16 numbers. When
    // reading, a list of any other length leaves the item without a transform.
    item.m_relative.reset();
    if (relative.length() == 16)
    {
      item.m_relative.emplace();
      for (int i = 0; i < 16; ++i)
        (*item.m_relative)(i / 4, i % 4) = relative[i];
    }
  });
}
