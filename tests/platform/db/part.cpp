/*
 * Adds a size to the fields of an entity and records or disturbs what the database does with it. A
 * change through grow goes to the undo filer as class, code and amount, and applyPartialUndo reads
 * these back in the same order. addPart enrolls the class first if needed and returns the new part
 * closed.
 */
#include "part.h"

#include "dbFiler.h"

VXDB_DEFINE_CLASS_WITH_IMP(Part, ImpPart)

static constexpr Int16 growCode = 1;
int ImpPart::filingsUntilOutOfMemory = -1;

Velt::ErrorStatus ImpPart::dwgOutFields(VxDbDwgFiler* filer)
{
  VxDbImpEntity::dwgOutFields(filer);
  // Starting from 1, the first filing succeeds and leaves 0. The second fails and leaves -1, which
  // lifts the limit again.
  if (filingsUntilOutOfMemory >= 0 && filingsUntilOutOfMemory-- == 0)
    return Velt::OutOfMemory;
  return filer->writeInt32(size);
}

Velt::ErrorStatus ImpPart::dwgInFields(VxDbDwgFiler* filer)
{
  VxDbImpEntity::dwgInFields(filer);
  size = 0;
  if (filingsUntilOutOfMemory >= 0 && filingsUntilOutOfMemory-- == 0)
    return Velt::OutOfMemory;
  return filer->readInt32(size);
}

void ImpPart::grow(int by)
{
  assertWriteEnabled(false, true);
  if (VxDbDwgFiler* filer = undoFiler())
  {
    filer->writeAddress(Part::desc());
    filer->writeInt16(growCode);
    filer->writeInt32(by);
  }
  size += by;
}

Velt::ErrorStatus ImpPart::applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass)
{
  if (recordClass != Part::desc())
    return VxDbImpEntity::applyPartialUndo(filer, recordClass);
  Int16 code = 0;
  filer->readInt16(code);
  if (code == VxDbRevisionGuid::kUndoCode)
    return revision.applyPartialUndo(self(), filer);
  Int32 by = 0;
  filer->readInt32(by);
  // Going through grow records the opposite change too, if there is an undo filer.
  grow(-by);
  return filer->filerStatus();
}

Velt::ErrorStatus ImpPart::subClose()
{
  ++closes;
  flagsAtClose = flags();
  if (!openInClose.isNull())
    VxDbObjectPointer<Part>(openInClose, VxDb::kForWrite).close();
  return VxDbImpEntity::subClose();
}

Velt::ErrorStatus ImpPart::subErase(bool erasing)
{
  return eraseAnswer ? eraseAnswer : VxDbImpEntity::subErase(erasing);
}

void registerPart()
{
  vxdbStartHost();
  if (!Part::desc())
    newVxRxClass(
      L"Part", L"VxDbEntity", 19, 0, 0, [] { return static_cast<VxRxObject*>(new Part); }, L"PART", L"Tests", nullptr);
}

VxDbObjectId addPart(VxDbDatabase& database, int size)
{
  registerPart();
  Part* part = new Part;
  part->setSize(size);
  VxDbObjectId id;
  database.addVxDbObject(part, id);
  part->close();
  return id;
}
