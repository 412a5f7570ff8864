// A small class of objects and one of entities, made as modules make theirs: an implementation behind the public
// object. The implementation notes what the database does with it.
#pragma once

#include "dbDatabase.h"
#include "dbImpEntity.h"
#include "dbOpen.h"
#include "dbRevision.h"

class ImpPart : public VxDbImpEntity
{
public:
  explicit ImpPart(VxDbEntity* self) : VxDbImpEntity(self) {}

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass) override;
  Velt::ErrorStatus subClose() override;
  Velt::ErrorStatus subErase(bool erasing) override;

  int size = 0;
  VxDbRevisionGuid revision;
  int closes = 0;
  UInt32 flagsAtClose = 0;
  VxDbObjectId openInClose;   // opened for write and closed again by subClose
  Velt::ErrorStatus eraseAnswer = Velt::Ok;
  static int filingsUntilOutOfMemory;   // filings until memory runs out in the middle of one; negative: never

  void grow(int by);   // records only this change for undo
};

class Part : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(Part)
public:
  Part() { makeImp<ImpPart>(this); }

  ImpPart* part() const { return static_cast<ImpPart*>(imp()); }
  int size() const { return part()->size; }
  void setSize(int size)
  {
    assertWriteEnabled();
    part()->size = size;
  }
  void grow(int by) { part()->grow(by); }
};

// Registers the class above; called by the fixture.
void registerPart();

// A new part in the database, closed.
VxDbObjectId addPart(VxDbDatabase& database, int size = 0);
