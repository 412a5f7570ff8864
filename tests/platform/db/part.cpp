#include "part.h"

VXDB_DEFINE_CLASS_WITH_IMP(Part, ImpPart)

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
    newVxRxClass(L"Part", L"VxDbEntity", 19, 0, 0, [] { return static_cast<VxRxObject*>(new Part); }, L"PART", L"Tests",
                 nullptr);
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
